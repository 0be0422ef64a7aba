// @vitest-environment happy-dom
import { flushPromises } from '@vue/test-utils';
import { expect, it, onTestFinished } from 'vitest';
import { store } from '@/app/store/store';
import { ideologies } from '@/simulation/kinds';
import { provinceAt, testCountryIds } from '@/simulation/testing/testMap';
import { present } from '@/simulation/testing/testWorld';
import { press, pressEscape, tell, textsOf } from '../testing/screen';
import type { RelationKey } from './relations/relationKinds';
import { completeScenario, openEditor } from './testing/openEditor';

const { A, B, C, D } = testCountryIds;

/**
 * Sent from the body even while a field has the focus, so the painting test depends on the focused
 * element and not on the event's target.
 */
const pressSpace = () => document.body.dispatchEvent(new KeyboardEvent('keydown', { code: 'Space', bubbles: true }));

it('keeps typed numbers within their ranges, and the day within its month', async () => {
  const { screen, editor } = await openEditor(completeScenario({ startingMonth: 1, startingDay: 31 }));
  // The rows run on one editor, each building on the last. Year 4 is a leap year, so February cuts
  // the day from 31 to 29; 1900 is not, being a century that 400 does not divide, so the day drops
  // to 28.
  for (const [name, typed, kept, day] of [
    ['startingYear', '3500', 2999, 31],
    ['startingYear', '', 1, 31],
    ['startingYear', '4', 4, 31],
    ['startingMonth', '2', 2, 29],
    ['startingYear', '1900', 1900, 28],
    ['gameStartCooldownMonths', '80', 72, 28],
  ] as const) {
    const field = screen.get<HTMLInputElement>(`[name="${name}"]`);
    await field.setValue(typed);
    const settings = editor.scenarioSettings;
    expect([settings[name], field.element.value, settings.startingDay]).toEqual([kept, String(kept), day]);
  }
});

it('lists a country by the name that is saved, under any ideology', async () => {
  const [reich, ...others] = completeScenario().countries;
  // This country is A; changing it from Fascist to Democratic must alter neither its row nor the
  // name in the written file.
  const countries = [{ ...present(reich), nameKey: 'germany', ideology: ideologies.Fascist }, ...others];
  const { screen, written } = await openEditor(completeScenario({ countries }));
  await press(screen, 'German Reich');
  await press(screen, 'Democratic');
  const listed = screen.get(`[data-country-id="${A}"] .row_name`).text();
  expect([listed, (await written()).countries[0]?.name]).toEqual(['German Reich', 'German Reich']);
});

it("sorts buildings by their owners' names in the player's language", async () => {
  onTestFinished(() => store.commit('setLanguage', 'en'));
  // Set before the editor opens. France gets its fort first and would also come first in English;
  // in German Deutsches Reich precedes Frankreich.
  store.commit('setLanguage', 'de');
  const [first, second, ...others] = completeScenario().countries;
  const countries = [{ ...present(first), nameKey: 'france' }, { ...present(second), nameKey: 'germany' }, ...others];
  const { screen, editor } = await openEditor(completeScenario({ countries }));
  for (const x of [0, 2]) await tell('editor-add-building', { provinceId: provinceAt(x, 0), buildingType: 'fort' });
  editor.switchRightTab('buildings');
  await flushPromises();
  expect(textsOf(screen, '.building_row .owner')).toEqual(['Deutsches Reich', 'Frankreich']);
});

it('shows a formable nation only while it is selected, and writes the real world from under it', async () => {
  const union = { id: 200, name: 'Union', provincesIdList: [provinceAt(0, 0)] };
  const { screen, editor, at, written } = await openEditor(completeScenario({ formableCountries: [union] }));
  const owner = () => at(0, 0).gameProvince.ownerCountry?.id;
  editor.switchRightTab('formables');
  await flushPromises();
  await press(screen, 'Union');
  const { countries, formableCountries } = await written();
  // The union holds province 0,0 on the map while it is selected, yet the written countries keep
  // their own 6, 6, 6 and 2, and the map is still the union's after writing.
  expect(countries.map(({ provincesIdList }) => provincesIdList?.length)).toEqual([6, 6, 6, 2]);
  expect([formableCountries[0]?.provincesIdList, owner()]).toEqual([union.provincesIdList, 200]);
  editor.switchRightTab('countries');
  // Leaving the tab hands the province back to A at once, without a flush.
  expect([owner(), editor.selectedCountry, editor.activeTab]).toEqual([A, null, 'scenario']);
});

it('gives Space to painting, unless nothing is selected or something else has the screen', async () => {
  const { screen, editor, game } = await openEditor();
  const paintsAfterSpace = () => {
    pressSpace();
    return game.editorPaintMode;
  };
  expect(paintsAfterSpace()).toBe(false);
  await tell('cavas-map-editor-select-country', B);
  screen.get<HTMLElement>('[name="name"]').element.focus();
  expect(paintsAfterSpace()).toBe(false);
  screen.get<HTMLElement>('[name="name"]').element.blur();
  // Picking a country has the screen. Escape ends the pick but keeps the selection, so the next
  // Space paints for B and a further Escape stops painting.
  editor.startPickingCountry('A');
  expect(paintsAfterSpace()).toBe(false);
  pressEscape();
  expect([paintsAfterSpace(), game.editorPaintCountryId]).toEqual([true, B]);
  pressEscape();
  expect(game.editorPaintMode).toBe(false);
});

// A country can be named directly, in a condition, or deep inside an effect of a choice; each must
// be found before D is deleted.
it.each([
  { targetCountryIds: [A, D] },
  { conditions: [{ type: 'countryIsAtWarWith', countryId: A, targetCountryId: D }] },
  { choices: [{ effects: [{ type: 'startCustomCivilWar', countryId: A, rebelCountryId: D }] }] },
])('keeps a country that an event names: %j', async (naming) => {
  const { screen, editor } = await openEditor(
    completeScenario({ events: [{ name: 'calm' }, { name: 'storm', ...naming }] }),
  );
  await screen.get(`[data-country-id="${D}"] .trash_button`).trigger('click', { ctrlKey: true });
  // Events are counted from 1, and calm, which does not name D, is missing from the list.
  expect(screen.get('.notification_message').text()).toMatch(/^"Dunmore" is referenced.*\n\n#2 storm$/);
  expect(editor.countries).toHaveLength(4);
});

it('refuses a relation that exists, deletes the row that is shown, and drops those of a deleted country', async () => {
  const { screen, editor, written, at } = await openEditor();
  // Fills in the form's fields and reports whether the relation was accepted; an empty error means
  // it was.
  const add = (diploAction: RelationKey, diploCountryA: number, diploCountryB: number) => {
    Object.assign(editor, { diploAction, diploCountryA, diploCountryB });
    editor.addDiploRelation();
    return editor.diploAddError === '';
  };
  const kinds = ['war', 'alliance', 'nonAggressionPact', 'guarantee', 'embargo', 'puppet'] as const;
  expect(kinds.filter((kind) => add(kind, C, B))).toEqual(kinds);
  expect(kinds.filter((kind) => add(kind, C, B))).toEqual([]);
  // The other way round, just guarantee and puppet count as new; the other four are the same
  // relation from either side, so C and B already have them.
  expect(kinds.filter((kind) => add(kind, B, C))).toEqual(['guarantee', 'puppet']);
  expect([add('puppet', A, B), add('war', D, A), add('war', A, C)]).toEqual([false, true, true]);

  editor.switchRightTab('diplomacy');
  await flushPromises();
  const wars = () => textsOf(screen, '[data-list="wars"] .editor_line').join(' ');
  expect(wars()).toBe('Arland Cassia Cassia Borvia Dunmore Arland');
  // Rows are shown by name, not in the order added, which was C-B, D-A, A-C. The first button must
  // therefore delete A-C, the last one added.
  await screen.get('[data-list="wars"] .trash_button').trigger('click');
  expect(wars()).toBe('Cassia Borvia Dunmore Arland');

  editor.confirmDeleteCountry(present(editor.countries.find(({ id }) => id === B)));
  const none = { alliances: [], nonAggressionPacts: [], guarantees: [], embargoes: [], puppets: [] };
  // The relations other than wars were all between B and C, so deleting B empties those lists; of
  // the wars just D-A is left.
  expect(await written()).toMatchObject({ wars: [{ attackingCountryId: D, defendingCountryId: A }], ...none });
  expect(at(2, 0).gameProvince.ownerCountry).toBeNull();
});
