// @vitest-environment happy-dom
import { flushPromises } from '@vue/test-utils';
import { beforeEach, describe, expect, it } from 'vitest';
import type { ArmyPanelUnit, SerializedArmyState } from '@/app/snapshots/armies';
import type { CountryStatsRow } from '@/app/snapshots/statistics';
import type { SelectedUnitData } from '@/app/snapshots/units';
import { store } from '@/app/store/store';
import { unitCategories } from '@/simulation/kinds';
import { beginEachInGame, countryNamed, heard, press, pressEscape, show, tell, textsOf } from '../testing/screen';
import ArmyAssignmentPanel from './armies/ArmyAssignmentPanel.vue';
import NavalInvasionWarning from './NavalInvasionWarning.vue';
import SelectedUnitsPanel from './SelectedUnitsPanel.vue';
import SpectatorPanel from './SpectatorPanel.vue';
import { figureColumns, sortCountries } from './statsColumns';

const { LAND, AIR } = unitCategories;

beginEachInGame();

describe('the army panel', () => {
  // Unit 3 is of category AIR, yet the names expected below place it under "Naval Res.", for no
  // other unit could bring up that button.
  const units: ArmyPanelUnit[] = [
    { id: 1, type: 'infantry', category: LAND },
    { id: 2, type: 'tank', category: LAND },
    { id: 3, type: 'carrierFighter', category: AIR },
  ];
  let screen: ReturnType<typeof show>;
  const names = () => textsOf(screen, '.army_name');

  beforeEach(async () => {
    screen = show(ArmyAssignmentPanel);
    await tell('army-panel-update', { units });
  });

  // Selects the given units and right-clicks the land button. Units of another category may be
  // among them, to test that they are passed over.
  async function raiseArmy(...unitIds: number[]): Promise<void> {
    store.commit('selectedUnitIds', [unitIds]);
    await screen.get('.new_army_button.army_button_land').trigger('contextmenu');
  }

  it('raises armies from the selected units of their kind, and drops those that are empty', async () => {
    // An air unit alone raises no land army and uses up no number, so the next one is still Army
    // 1.
    await raiseArmy(3);
    await raiseArmy(1, 3);
    expect(names()).toEqual(['Reserves', 'Army 1', 'Naval Res.']);
    // Sends the selected unit 1 back to the reserves. That leaves Army 1 empty, and it is gone
    // after the update.
    await press(screen, 'Reserves', 'contextmenu');
    await tell('army-panel-update', { units });
    await raiseArmy(2);
    // The number 1 is not used again, although its army no longer exists.
    expect(names()).toEqual(['Reserves', 'Army 2', 'Naval Res.']);
  });

  it('takes what a mod leaves out of its events for empty', async () => {
    await raiseArmy(1);
    // Reflect.apply gets round the parameter types of tell, so that events can be sent without the
    // data they normally carry.
    const tellUnchecked = (...args: unknown[]) => Reflect.apply(tell, null, args);
    for (const event of [
      'army-state-restore',
      'army-country-selected',
      'bordering-countries-update',
      'stranded-armies-update',
    ]) {
      await tellUnchecked(event);
    }
    // Events without data change nothing: even a restore without a state leaves the army in place.
    expect(names()).toContain('Army 1');
    // An empty object, by contrast, is a state without armies. Unit 1 falls back to the reserves,
    // and its army disappears.
    await tellUnchecked('army-state-restore', {});
    expect(names()).toEqual(['Reserves', 'Naval Res.']);
    // Without units there is nothing to count, so even the buttons of the reserves go.
    await tellUnchecked('army-panel-update', {});
    expect(names()).toEqual([]);
  });

  it('takes a target from the map, and lets only a bordering one be attacked', async () => {
    const updates = heard('army-assignments-updated');
    await raiseArmy(1);
    await press(screen, 'Assign');
    await tell('army-country-selected', { countryData: countryNamed('Poland', 120) });
    // No bordering countries have been reported yet, so a target alone does not bring up the
    // choice of attack.
    expect([screen.get('.target_warning').text(), screen.find('.attack_mode_row').exists()]).toEqual(['', false]);
    // Marks the army by its id, and only now does the warning appear.
    await tell('stranded-armies-update', ['land_army_1']);
    expect(screen.get('.target_warning').text()).toBe('!');

    // Opens the choice of a target again, and Escape leaves it. Italy, selected after that, must
    // not reach the army: the last update still has 120.
    await press(screen, 'Poland');
    pressEscape();
    await flushPromises();
    await tell('army-country-selected', { countryData: countryNamed('Italy', 114) });
    // Now Poland counts as bordering, which brings up the row clicked next. The click turns the
    // initial "pause" into "fast".
    await tell('bordering-countries-update', [120]);
    await screen.get('.attack_mode_row').trigger('click');
    // Only the last update counts here, as earlier steps may have sent their own. Unit 1 is the
    // only one assigned; those in the reserves have no entry.
    expect(updates.at(-1)).toEqual({
      armies: [{ id: 'land_army_1', assignedCountryId: 120, attackMode: 'fast', useAlliedTerritory: false }],
      airArmies: [],
      unitAssignments: new Map([[1, 'land_army_1']]),
    });
  });

  it('never gives a new army the id of a restored one', async () => {
    const army = { id: 'land_army_4', name: 'Army 4', attackMode: 'fast', useAlliedTerritory: true } as const;
    // The saved counter of 0 is of no use, so the id land_army_4 has to raise it to 5.
    await tell('army-state-restore', {
      armies: { [LAND]: [{ ...army, assignedCountry: countryNamed('Poland', 120) }] },
      nextIdByCategory: { [LAND]: 0 },
      unitAssignments: [[1, army.id]],
    });
    await raiseArmy(2);
    let saved: SerializedArmyState | undefined;
    // The state comes back through the callback, not as a result of the event.
    await tell('army-state-serialize-request', { respond: (state) => (saved = state) });
    // The new army took 5 and left the counter at 6. The country was restored as an object and is
    // saved as its id alone.
    expect(saved).toMatchObject({
      armies: { [LAND]: [{ ...army, assignedCountryId: 120 }, { id: 'land_army_5' }] },
      nextIdByCategory: { [LAND]: 6 },
    });
  });
});

it('disbands the unit that was asked about, and forgets the question with the selection', async () => {
  // Replaces the whole selection; called without ids, it empties it.
  const select = (...ids: number[]) =>
    tell(
      'selected-units-data',
      ids.map((id) => ({ id, type: 'tank', moraleFraction: 1, strengthFraction: 1 }) as SelectedUnitData),
    );
  const disbanded = heard('unit-control-disband');
  const screen = show(SelectedUnitsPanel);
  await select(1);
  await screen.get('.trash_button').trigger('click');
  // The question is still about unit 1, so Yes must disband 1 and not the newly selected 2.
  await select(2);
  await press(screen, 'Yes');
  await screen.get('.trash_button').trigger('click');
  // An empty selection drops the open question about unit 2, and selecting unit 3 must not bring
  // it back.
  await select();
  await select(3);
  // One order to disband was heard, for unit 1, and no question is left on the screen.
  expect([disbanded, screen.find('.notification_box').exists()]).toEqual([[[1]], false]);

  // An event without data counts as an empty selection.
  await Reflect.apply(tell, null, ['selected-units-data']);
  expect(screen.find('.trash_button').exists()).toBe(false);
});

it('a warning of invasion leads to its sea, and is made anew only when its level changes', async () => {
  const screen = show(NavalInvasionWarning);
  const visited = heard('camera-move-to-province');
  const warn = async (level: 'yellow' | 'red') => {
    await tell('naval-invasion-warning', [{ level, provinceName: 'Calais', waterProvinceId: 7 }]);
    return screen.get(`.naval_warning.${level}`).element;
  };
  // Compares the elements themselves: the same level keeps its element, while the change from
  // yellow to red makes a new one.
  const [first, repeated, raised] = [await warn('yellow'), await warn('yellow'), await warn('red')];
  expect([repeated === first, raised === first]).toEqual([true, false]);
  // The button names the province on land, but the camera is sent to the water province, 7.
  await press(screen, 'Calais');
  await tell('naval-invasion-warning', []);
  expect([visited, screen.text()]).toEqual([[7], '']);
});

it('a spectator picks a country, and roams freely again when it is gone', async () => {
  const screen = show(SpectatorPanel);
  const picks = heard('spectator-enter-pick-mode');
  const shown = () => textsOf(screen, '.free_roam, .spectated_name, .menu_button');
  await press(screen, 'Switch country');
  // While a choice is awaited, the button's text asks for a click on a country.
  expect([picks.length, shown()]).toEqual([1, ['Free roam', 'Click a country']]);
  // The event below carries only a number, so the name is put into the store first.
  store.commit('ownCountryData', countryNamed('Poland', 120));
  await tell('spectator-country-changed', 120);
  expect(shown()).toEqual(['Poland', 'Switch country']);
  await tell('spectator-country-changed', null);
  expect(shown()).toEqual(['Free roam', 'Switch country']);
});

describe('the statistics', () => {
  // Income is in hundredths: 99_990 is 999.9 and stays below the limit for the short form, while
  // 100_000 is exactly 1000 and reaches it.
  it.each([
    ['grossIncome', 99_990, '999.9'],
    ['grossIncome', 100_000, '1.0K'],
    ['troopsDied', 999, '999'],
    ['troopsDied', 1_250_000, '1.25M'],
    ['kdRatio', Number.POSITIVE_INFINITY, '∞'],
  ])('write %s of %d as %s', (key, value, text) => {
    expect(figureColumns.find((column) => column.key === key)?.format(value)).toBe(text);
  });

  it('keep equal rows in their order in both directions, infinite ratios too', () => {
    // The index serves as the id. Ids 1 and 3 are both infinite and must stay in that order either
    // way, which reversing a sorted list would not achieve.
    const rows = [2, Infinity, 0, Infinity].map((kdRatio, id) => ({ id, kdRatio }) as CountryStatsRow);
    const order = (isAscending: boolean) => sortCountries(rows, 'kdRatio', isAscending).map(({ id }) => id);
    expect([order(false), order(true)]).toEqual([
      [1, 3, 0, 2],
      [2, 0, 1, 3],
    ]);
  });
});
