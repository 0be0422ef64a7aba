// @vitest-environment happy-dom
import { flushPromises } from '@vue/test-utils';
import { afterEach, describe, expect, it, onTestFinished, vi } from 'vitest';
import type { ScenarioBackend } from '@/app/storage/backends';
import { platformStorage } from '@/app/storage/platformStorage';
import { prepareForUserExport, scenarioStorage } from '@/app/storage/scenarioStorage';
import { store } from '@/app/store/store';
import { checkScenario } from '@/rules/checkScenario';
import { getLocalizedCountryName, type NamedCountry } from '@/simulation/countries/countryNaming';
import { createFlagData } from '@/simulation/countries/FlagData';
import { idsOf } from '@/simulation/foundations/values';
import { GameProcessor } from '@/simulation/GameProcessor';
import { hexStringToNumber } from '@/simulation/maths/colorUtils';
import type { MapConfiguration } from '@/simulation/scenario/MapConfiguration';
import { readBuiltInMap, readBuiltInScenario } from '@/simulation/testing/builtInWorld';
import { provinceAt, testCountryIds } from '@/simulation/testing/testMap';
import { press, pressEscape } from '../../testing/screen';
import type { EditorEffect } from '../events/EditorEvent';
import { completeScenario, openEditor } from '../testing/openEditor';
import { cleanEffect } from './writeContent';

const { A, B } = testCountryIds;

// Spies on shared objects such as the storage backend would otherwise reach into the next test.
afterEach(() => void vi.restoreAllMocks());

/** What a game makes of a document, but for the order of provinces and the texts of events. */
function worldOf(document: unknown) {
  // Every call builds its own game, and the map's provinces are loaded before the configuration
  // that assigns them.
  const game = new GameProcessor();
  game.loadProvinces(readBuiltInMap());
  const entries = game.loadMapConfiguration(document);
  const nameOf = (country: NamedCountry) => getLocalizedCountryName(country, store.state.localizedStrings);
  // Used as a JSON replacer, where undefined drops the key. An event with an empty list of
  // conditions thus equals one without the field, and texts are left out whether given directly or
  // by key.
  const withoutTexts = (key: string, value: unknown) =>
    /^(title|description|label)(Key)?$/.test(key) || (Array.isArray(value) && value.length === 0) ? undefined : value;
  // Countries are reduced to ids, so that two separate games can be compared by value. For
  // formables, colour and flag pass through the same conversions on both sides, and a Set makes
  // the order of provinces irrelevant.
  return {
    settings: [game.startDateMs, game.defaultAiAggressiveness, game.gameStartCooldownMonths],
    figures: entries.map((entry) => [
      entry.id,
      entry.population,
      entry.economy,
      entry.militaryIndustry,
      entry.aiAggressiveness,
    ]),
    land: [...game.PROVINCES].map((land) => [land.ownerCountry?.id, land.coreCountryIdSet, land.buildings]),
    countries: [...game.COUNTRIES].map((country) => ({
      looks: [nameOf(country), country.landColor, country.flagData, country.ideology],
      ties: [
        country.countriesAtWarWithSet,
        country.countriesAlliedWithSet,
        country.countriesGuaranteeingSet,
        country.countriesEmbargoingSet,
        country.puppetCountriesSet,
      ].map(idsOf),
      pacts: [...country.nonAggressionPactMap.keys()],
    })),
    formables: game.formableCountries.map(({ id, landColor, flagData, ideology, provincesIdList }) => [
      id,
      hexStringToNumber(landColor),
      createFlagData(flagData),
      ideology,
      new Set(provincesIdList),
    ]),
    events: game.gameEventProcessor.registeredEvents.map((event) => JSON.stringify(event, withoutTexts)),
  };
}

/**
 * Opens a document, checks that nothing required is missing and returns what the editor writes
 * without any edit. The export step works on the saved object itself. The JSON round trip then
 * leaves only what a file could hold.
 */
async function saveUntouched(document: MapConfiguration) {
  const { editor, written, close } = await openEditor(completeScenario(document), readBuiltInMap());
  expect(editor.validateRequiredFields()).toBe(true);
  const saved = await written();
  close();
  prepareForUserExport(saved);
  return JSON.parse(JSON.stringify(saved));
}

it.each(['1936', 'modern'] as const)(
  'the built-in scenario %s is the same world once saved, and the same document when saved again',
  { timeout: 120_000 },
  async (name) => {
    const original = readBuiltInScenario(name);
    const saved = await saveUntouched(original);
    // Compared with a fresh reading, to show that opening and saving did not alter the document
    // handed in.
    expect(original).toEqual(readBuiltInScenario(name));
    expect(worldOf(saved)).toEqual(worldOf(original));
    // worldOf ignores texts, so titles are counted separately: every event must have one that is
    // not empty after saving.
    expect(saved.events.filter(({ title }: { title?: string }) => title)).toHaveLength(original.events?.length ?? 0);
    // The first save may bring fields into another form, so only the second has to match exactly.
    expect(await saveUntouched(saved)).toEqual(saved);
  },
);

describe('a broken document', () => {
  // The entry 'x' is no province id, and the expected lists contain only the real one.
  const formable = (id: unknown) => ({ id, name: 'Union', provincesIdList: [provinceAt(0, 0), 'x'] });

  // Each row gives a name, the faulty fields and the part of the written document that must
  // result; fields not listed there are not compared. Numbers are brought into range: a cooldown
  // of 100 becomes 72, and a text of 99 characters is cut to 80. Day 31 in month 2.5 of year 1e9
  // becomes 28 February 2999, since 2999 is no leap year. Of the formables, the one with id 300
  // keeps it, while the taken and the absent id become 301 and 302. Unknown effect types and extra
  // fields of events survive.
  it.each([
    [
      'settings of the wrong kind',
      {
        displayName: 7,
        shortDescription: 'x'.repeat(99),
        scenarioId: {},
        publishedAt: 'now',
        gameStartCooldownMonths: 100,
      },
      {
        displayName: '',
        shortDescription: 'x'.repeat(80),
        scenarioId: null,
        publishedAt: null,
        gameStartCooldownMonths: 72,
      },
    ],
    [
      'a day that never was',
      { startingYear: 1e9, startingMonth: 2.5, startingDay: 31 },
      { startingYear: 2999, startingMonth: 2, startingDay: 28 },
    ],
    [
      'an identity in a built-in one',
      { isUserScenario: false, scenarioId: 's', authorId: 'a', authoringLanguage: 'de' },
      { isUserScenario: true, scenarioId: null, authorId: null, authoringLanguage: 'de' },
    ],
    [
      'lists that are none',
      { wars: 'all', alliances: [null, { country1: A }, { country1: A, country2: 9 }], events: {}, buildings: [1] },
      { wars: [], alliances: [{ country1: A, country2: 9 }], events: [], buildings: {} },
    ],
    [
      'countries without id, land or colour',
      { countries: [null, { name: '<b>', landColor: 'red', economy: '9' }, { id: 10, provincesIdList: [1] }] },
      {
        countries: [
          { id: 10, name: '<b>', landColor: '#000000', economy: 0 },
          { id: 11, provincesIdList: [] },
        ],
      },
    ],
    [
      'formable nations with no id or a taken one',
      { formableCountries: [formable(A), formable(null), formable(300)] },
      { formableCountries: [301, 302, 300].map((id) => ({ id, provincesIdList: [provinceAt(0, 0)] })) },
    ],
    [
      'events with no number or a taken one',
      { events: [{}, { id: 2 }, 'text', { id: 2 }, { id: 'x' }] },
      { events: [{ id: 1 }, { id: 2 }, { id: 3 }, { id: 4 }] },
    ],
    [
      'events that the game would drop',
      { events: [{ note: 1, conditions: [null, { type: 'dateAtLeast' }], effects: [{ type: 'quake', force: 9 }] }] },
      { events: [{ note: 1, conditions: [{}, { type: 'dateAtLeast' }], effects: [{ type: 'quake', force: 9 }] }] },
    ],
  ])('with %s opens with what is sound in it', async (_what, faults, expected) => {
    vi.spyOn(console, 'warn').mockImplementation(() => {});
    const document = completeScenario(faults);
    // The result is not used; the call only has to get through the broken document without
    // throwing.
    checkScenario(document);
    const { editor, screen, written } = await openEditor(document);
    // Each tab is rendered in turn, so that a missing value shows up as text such as "undefined"
    // or "NaN" in whichever tab reads it.
    for (const tab of ['buildings', 'diplomacy', 'formables', 'events', 'countries'] as const) {
      editor.switchRightTab(tab);
      await flushPromises();
      expect(screen.text()).not.toMatch(/undefined|NaN|\[object/);
    }
    // Written only after all those tabs were visited, so a tab that changes data merely by being
    // opened would be noticed as well.
    expect(await written()).toMatchObject(expected);
  });
});

// Each pair is an effect as the form holds it and as it is written. Fields foreign to the type
// disappear, such as provinceName, and missing ones are filled in: level 1 for a building, 50
// percent support for a civil war. A support of 0 is a real value and stays. NaN becomes 0, a null
// value is kept, and names are trimmed.
it.each<[EditorEffect, EditorEffect]>([
  [
    { type: 'addBuilding', countryId: A, targetCountryId: B, buildingType: 'fort', provinceId: 5, provinceName: 'Ys' },
    { type: 'addBuilding', countryId: A, buildingType: 'fort', level: 1, provinceId: 5 },
  ],
  [
    { type: 'startCivilWar', displayName: ' Reds ' },
    { type: 'startCivilWar', displayName: 'Reds', supportPercentage: 50 },
  ],
  [
    { type: 'startCustomCivilWar', supportPercentage: 0, displayName: 'Reds' },
    { type: 'startCustomCivilWar', supportPercentage: 0 },
  ],
  [
    { type: 'addResources', amount: Number.NaN },
    { type: 'addResources', amount: 0 },
  ],
  [
    { type: 'setVariable', variableName: 'v', value: null, amount: 1 },
    { type: 'setVariable', variableName: 'v', value: null },
  ],
])('an effect is written with the fields of its type: %j', (held, expected) => {
  expect(cleanEffect(held)).toEqual(expected);
});

describe('saving', () => {
  // Replaces the four storage operations by a Map for the length of a test. Saving stores a
  // shallow copy under its name, so fields set later on the caller's object do not reach the
  // stored record. Loading an unknown name gives undefined.
  function storeInMemory(): ScenarioBackend {
    const backend = platformStorage.scenarios;
    const records = new Map<string, object>();
    vi.spyOn(backend, 'save').mockImplementation(async (saveName, record) => {
      records.set(saveName, { ...record, saveName });
    });
    vi.spyOn(backend, 'load').mockImplementation(async (saveName) => records.get(saveName));
    vi.spyOn(backend, 'list').mockImplementation(async () => [...records.values()]);
    vi.spyOn(backend, 'delete').mockImplementation(async (saveName) => void records.delete(saveName));
    return backend;
  }

  it("makes a scenario of one's own from a stranger's, and loses nothing when the storage fails", async () => {
    const backend = storeInMemory();
    const foreign = completeScenario({ scenarioId: 'theirs', authorId: 'stranger', publishedAt: 5 });
    await scenarioStorage.saveDownloadedScenario(foreign, 'download');
    const { screen, editor } = await openEditor(foreign);
    // The downloaded scenario keeps its author, so filtering for records without one leaves the
    // player's own.
    const ownNames = async () =>
      (await scenarioStorage.listScenarios()).filter(({ authorId }) => !authorId).map(({ displayName }) => displayName);
    // Renames the open scenario, then clicks the first row of the save list and agrees to replace
    // it. The list must already be open.
    const overwriteAs = async (displayName: string) => {
      editor.scenarioSettings.displayName = displayName;
      await screen.get('.scenario_saves .scenario_row').trigger('click');
      await flushPromises();
      await press(screen, 'Yes');
    };

    await press(screen, 'Save Scenario');
    // The downloaded copy is in the storage, yet it is not offered as a place to save to.
    expect(screen.text()).toContain('No saved scenarios yet.');
    await press(screen, 'Save as New');
    expect(editor.scenarioSettings).toMatchObject({ authorId: null, publishedAt: null });
    await press(screen, 'Ok');
    await press(screen, 'Save Scenario');

    vi.spyOn(console, 'error').mockImplementation(() => {});
    // Only the next save fails; later ones reach the Map again.
    vi.mocked(backend.save).mockRejectedValueOnce(new Error('The disk is full'));
    await overwriteAs('Second');
    expect(screen.text()).toContain('Scenario saving failed: The disk is full');
    // The failed overwrite must leave the former record readable under its old name.
    expect(await ownNames()).toEqual(['Test world']);
    await press(screen, 'Ok');
    // The list is still open after the failure, so a second attempt works without pressing the
    // save button again.
    await overwriteAs('Third');
    expect(await ownNames()).toEqual(['Third']);

    pressEscape();
    await press(screen, 'Save Scenario');
    await screen.get('.scenario_saves .trash_button').trigger('click');
    await press(screen, 'Yes');
    // Deleting the player's own scenario leaves the downloaded one in place.
    expect((await scenarioStorage.listScenarios()).map(({ saveName }) => saveName)).toEqual(['download']);
  });

  it('warns before it replaces what another tab has stored since, but not what was only played', async () => {
    storeInMemory();
    // Restoring mocks does not bring back the real clock, so this test does it itself, even when
    // it fails.
    onTestFinished(() => void vi.useRealTimers());
    let minutes = 0;
    // Moves the clock on by a minute. The warning needs a stored time strictly later than the
    // editor's, so two saves at the same moment could not be told apart. Only the date is mocked,
    // and real timers keep running.
    const later = () => vi.setSystemTime(++minutes * 60_000);
    later();
    const { saveName } = await scenarioStorage.saveScenario(completeScenario(), {}, null, null);
    const stored = await scenarioStorage.loadScenario(saveName);
    const { screen, editor } = await openEditor(completeScenario(stored));
    const warnings: boolean[] = [];
    const noteQuestion = () => warnings.push(screen.get('.notification_message').text().includes('another tab'));
    const overwrite = async () => {
      later();
      await press(screen, 'Save Scenario');
      await screen.get('.scenario_saves .scenario_row').trigger('click');
      await flushPromises();
      // Has to be read before the answer, which closes the question.
      noteQuestion();
      await press(screen, 'Yes');
      await press(screen, 'Ok');
    };

    await overwrite();
    later();
    // Playing touches the stored record but must not count as a change to it.
    await scenarioStorage.markScenarioPlayed(saveName);
    await overwrite();
    later();
    // Goes past the editor straight to the storage, as another tab would.
    await scenarioStorage.saveScenario(completeScenario(), {}, saveName, null);
    editor.openPublishDialog();
    await flushPromises();
    noteQuestion();
    // Cancelling replaces nothing, so the stored copy is still newer and the next overwrite warns
    // again.
    await press(screen, 'Cancel');
    await overwrite();
    await overwrite();
    // In order: the first overwrite, the one after playing, the publish question, the overwrite of
    // the newer copy, and a last one. That last one is silent because the overwrite before it
    // brought the editor up to date.
    expect(warnings).toEqual([false, false, true, true, false]);
  });

  it('is refused for a blank name, then for a nation without an adjective, which is shown', async () => {
    const { screen, editor } = await openEditor(
      completeScenario({ displayName: '  ', formableCountries: [{ id: 200, name: 'Union' }] }),
    );
    await press(screen, 'Save Scenario');
    expect(screen.text()).toContain('This field is required');
    await screen.get('[name="displayName"]').setValue('Mine');
    // Typing a name clears the message at once, without another attempt to save.
    expect(screen.text()).not.toContain('This field is required');
    await press(screen, 'Save Scenario');
    expect(screen.text()).toContain('Cannot Save Scenario');
    // The second refusal also leads to the gap: it switches to the formables tab and selects
    // nation 200.
    expect([editor.rightPanelTab, editor.activeTab, editor.selectedCountry?.id]).toEqual(['formables', 'country', 200]);
  });

  it('is refused for a war that the loader would refuse, though the puppets have no land', async () => {
    // Ids 200 to 287 split evenly by parity, giving 44 puppets to each side. With the masters that
    // makes 45 against 45, and 45 × 45 is the 2025 wars of the message.
    const vassals = Array.from({ length: 88 }, (_, index) => ({ id: 200 + index, name: 'Vassal', adjName: 'Low' }));
    const { screen, editor } = await openEditor(
      completeScenario({
        countries: [...completeScenario().countries, ...vassals],
        puppets: vassals.map(({ id }) => ({ masterCountryId: id % 2 ? A : B, puppetCountryId: id })),
      }),
    );
    // The war is added in the open editor, so it is the check on saving that has to catch it.
    editor.wars.push({ attackingCountryId: A, defendingCountryId: B });
    await press(screen, 'Save Scenario');
    expect(screen.get('.notification_box').text()).toMatch(/Cannot Save Scenario.*2025 wars/s);
    expect(screen.find('.scenario_saves').exists()).toBe(false);
  });
});
