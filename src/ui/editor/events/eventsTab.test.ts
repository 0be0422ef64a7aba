// @vitest-environment happy-dom
import { flushPromises } from '@vue/test-utils';
import { afterEach, describe, expect, it, vi } from 'vitest';
import { scenarioStorage } from '@/app/storage/scenarioStorage';
import { provinceAt, testCountryIds } from '@/simulation/testing/testMap';
import { present } from '@/simulation/testing/testWorld';
import { press, pressEscape, tell, textsOf } from '../../testing/screen';
import { completeScenario, openEditor } from '../testing/openEditor';

const { A, B, D } = testCountryIds;

it('hands the form only the kind of click that it waits for, and nothing after Escape', async () => {
  // The building has no province yet, so the button for it reads "Random province", and the test
  // presses it by that text.
  const events = [{ name: 'works', effects: [{ type: 'addBuilding', countryId: A, buildingType: 'fort' }] }];
  const { screen, editor } = await openEditor(completeScenario({ events }));
  editor.switchRightTab('events');
  editor.switchTab('scenario');
  await flushPromises();
  await screen.get('.event_card').trigger('click');
  await flushPromises();
  // Reports a click on a province in the way the map does. Each step uses a different column, so
  // the result at the end shows which click was accepted.
  const clickProvince = (column: number) =>
    tell('canvas-map-editor-select-province', { provinceId: provinceAt(column, 0), provinceName: null });
  // The list is empty when no pick is waiting, because the overlay is then gone.
  const hint = () => textsOf(screen, '.diplo_picking_overlay > span');

  await screen.get('.event_row .country_pick_map_button').trigger('click');
  // A province click while a country is awaited must not end the pick, so the hint has to stay.
  await clickProvince(0);
  expect(hint()).toEqual(['Click a country on the map to select']);
  await tell('cavas-map-editor-select-country', B);

  await press(screen, 'Random province');
  // The reverse case: A must not replace the country B that was picked before.
  await tell('cavas-map-editor-select-country', A);
  expect(hint()).toEqual(['Click a province on the map to select']);
  await clickProvince(1);

  await screen.get('.event_province_button').trigger('click');
  // Escape drops the pick, so the click on column 2 that follows has nothing to answer.
  pressEscape();
  await clickProvince(2);
  expect(hint()).toEqual([]);
  await press(screen, 'Update Event');
  // B and column 1 came in at the right moment. Finding A, or column 0 or 2, would mean that a
  // click had been taken that should have been ignored.
  expect(editor.events[0]?.effects).toMatchObject([{ countryId: B, provinceId: provinceAt(1, 0) }]);
});

describe('the event that is being written', () => {
  afterEach(() => void vi.restoreAllMocks());

  // Carries no id, yet the messages below speak of #1 and #2: the numbers follow the order of the
  // list.
  const notice = (name: string, title: string) => ({ name, title, targetCountryId: A });

  async function openWriter() {
    // Lets the list of saves open empty, without reading any real storage.
    vi.spyOn(scenarioStorage, 'listScenarios').mockResolvedValue([]);
    const events = [notice('calm', 'Calm'), notice('storm', 'Storm')];
    const opened = await openEditor(completeScenario({ events }));
    const { screen, editor } = opened;
    editor.switchRightTab('events');
    await flushPromises();
    return {
      ...opened,
      async clickCard(index: number) {
        await present(screen.findAll('.event_card')[index]).trigger('click');
        await flushPromises();
      },
      type: (field: string, text: string) => screen.get(`.event_form ${field}`).setValue(text),
      // Reads the stored list and not the form, so it tells whether a change has really been taken
      // over.
      titles: () => editor.events.map(({ title }) => title),
      // Saves from the scenario tab, away from the form, and returns the text of the message that
      // appears. An empty string means that the save met no objection.
      async pressSave() {
        editor.switchTab('scenario');
        await flushPromises();
        await press(screen, 'Save Scenario');
        return textsOf(screen, '.notification_message').join();
      },
    };
  }

  it('is saved from another tab, edited or new', async () => {
    const { clickCard, type, titles, pressSave, screen } = await openWriter();
    await clickCard(1);
    await type('[placeholder="Event title..."]', 'Thunder');
    expect(await pressSave()).toBe('');
    expect([titles(), screen.find('.scenario_saves').exists()]).toEqual([['Calm', 'Thunder'], true]);
    // Closes the list of saves, which would otherwise stay open and spoil the second check.
    pressEscape();

    // Leaves the edited event, so that what is typed next becomes a new one. The check box then
    // makes it a broadcast, which gives it the audience it needs to be valid.
    await press(screen, 'Cancel');
    await screen.get('.event_form .editor_check input').setValue(true);
    await type('.event_name_input', 'dawn');
    await type('[placeholder="Event title..."]', 'Dawn');
    expect(await pressSave()).toBe('');
    expect(titles()).toEqual(['Calm', 'Thunder', 'Dawn']);
  });

  // The two names fail for different reasons: one is empty, the other belongs to the first event.
  it.each(['', 'calm'])('is left out of a save only with consent while it is named "%s"', async (name) => {
    const { clickCard, type, titles, pressSave, screen } = await openWriter();
    await clickCard(1);
    await type('[placeholder="Event title..."]', 'Thunder');
    await type('.event_name_input', name);
    expect(await pressSave()).toMatch(`Event #2 ${name || '(unnamed)'} cannot be saved yet`);
    await press(screen, 'Cancel');
    expect(screen.find('.scenario_saves').exists()).toBe(false);
    await pressSave();
    await press(screen, 'Yes');
    // With consent the save goes on with the event as it was last stored, hence "Storm". The form
    // must still hold the unsaved title afterwards, so nothing typed is lost.
    expect([titles(), screen.find('.scenario_saves').exists()]).toEqual([['Calm', 'Storm'], true]);
    expect(screen.get('[placeholder="Event title..."]').element).toHaveProperty('value', 'Thunder');
  });

  it('gives way to another only with consent, and not to its own card', async () => {
    const { clickCard, type, screen } = await openWriter();
    const title = () => screen.get<HTMLInputElement>('[placeholder="Event title..."]').element.value;
    await clickCard(0);
    // Nothing has been typed yet, so the form may change events without asking.
    await clickCard(1);
    expect(title()).toBe('Storm');
    await type('[placeholder="Event title..."]', 'Thunder');
    // A click on its own card must neither ask nor load the event anew; loading would turn the
    // title back into "Storm". Only the click on the other card brings up the question.
    await clickCard(1);
    await clickCard(0);
    expect([title(), screen.get('.notification_message').text()]).toEqual([
      'Thunder',
      expect.stringContaining('#2 storm'),
    ]);
    await press(screen, 'Yes');
    expect(title()).toBe('Calm');
  });

  it('keeps the countries that it names', async () => {
    const { clickCard, editor, screen } = await openWriter();
    await clickCard(0);
    await screen.get('.event_targets .country_pick_map_button').trigger('click');
    // The country is picked but the event is not updated, so only the unsaved form refers to D.
    // That has to be enough to stop its removal.
    await tell('cavas-map-editor-select-country', D);
    editor.switchRightTab('countries');
    await flushPromises();
    await screen.get(`[data-country-id="${D}"] .trash_button`).trigger('click', { ctrlKey: true });
    expect(screen.get('.notification_message').text()).toMatch(/^"Dunmore" is referenced.*\n\n#1 calm$/);
    // All four countries are still there, so the message was a refusal and not just a notice.
    expect(editor.countries).toHaveLength(4);
  });
});
