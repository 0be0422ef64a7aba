/*
 * Feeds scenario documents to `loadMapConfiguration` in small test worlds and checks the
 * countries, land, relations and events that come out. The first block deals with well-formed
 * documents: order of steps, ids, dates and the relations that a war sets off. The second deals
 * with malformed, excessive or contradictory ones, which must either load with the unsound parts
 * left out or be refused with an exact message. Small builders make the documents, so that a case
 * states just what is special about it.
 */
import { afterEach, describe, expect, it, vi } from 'vitest';
import { describeRelations } from '@/rules/testing/relations';
import type { GameProcessor } from '../GameProcessor';
import { readBuiltInMap, readBuiltInScenario } from '../testing/builtInWorld';
import { createTestScenario, provinceAt } from '../testing/testMap';
import { createEmptyWorld, createTestWorld, present, runTicks } from '../testing/testWorld';

// A spy on the console outlives the test that set it, so without this a later test could inherit a
// silenced `console.warn` or its recorded calls.
afterEach(() => vi.restoreAllMocks());

const HOME = provinceAt(0, 0);
const pair = (country1: number, country2: number) => ({ country1, country2 });
const directed = (countryTakingActionId: number, targetCountryId: number) => ({
  countryTakingActionId,
  targetCountryId,
});
const puppet = (masterCountryId: number, puppetCountryId: number) => ({ masterCountryId, puppetCountryId });

/**
 * Errors from loading pass straight through, which the refusal cases at the end rely on.
 */
function load(source: unknown, keepEmptyCountries = false): GameProcessor {
  const game = createEmptyWorld();
  game.loadMapConfiguration(source, keepEmptyCountries);
  return game;
}

describe('loading a scenario', () => {
  it.each(['1936', 'modern'] as const)('takes all of the built-in %s without a warning or a change to it', (name) => {
    const warn = vi.spyOn(console, 'warn');
    const scenario = readBuiltInScenario(name);
    const game = createEmptyWorld(readBuiltInMap());
    game.loadMapConfiguration(scenario);

    expect(warn).not.toHaveBeenCalled();
    expect(scenario).toEqual(readBuiltInScenario(name));
    // Countries that list no land are left out of the expected count, because they capitulate
    // during the load. The equality also fails if a country loses its whole land to a later entry.
    expect(game.COUNTRIES.getCount()).toBe(scenario.countries.filter((entry) => entry.provincesIdList?.length).length);
    expect(game.gameEventProcessor.registeredEvents).toMatchObject(scenario.events ?? []);
  });

  it('sets up treaties without news, and a war with its calls to arms', () => {
    const game = createEmptyWorld();
    const announced: unknown[] = [];
    for (const name of [
      'onAddAlliance',
      'onAddNonAggressionPact',
      'onAddGuarantee',
      'onAddPuppet',
      'onAddEmbargo',
    ] as const) {
      // Handlers must be attached before the load, as the events fire during it. A silent event is
      // let through unrecorded, so an empty list means that no treaty was announced; the
      // assertions on country 103 show that the treaties were made.
      game.events.on(name, ({ isSilent }) => isSilent || announced.push(name));
    }
    game.loadMapConfiguration(
      createTestScenario({
        alliances: [pair(102, 103)],
        nonAggressionPacts: [pair(101, 103)],
        guarantees: [directed(103, 104)],
        puppets: [puppet(101, 104)],
        embargoes: [directed(103, 101)],
        wars: [{ attackingCountryId: 101, defendingCountryId: 102 }],
      }),
    );

    expect(announced).toEqual([]);
    // Country 103 is an ally of the attacked 102, so the war reaches it as a proposal naming 101
    // as the attacker, not as a war of its own.
    expect(game.COUNTRIES.get(103)?.serialize()).toMatchObject({
      countriesAlliedWithIdList: [102],
      nonAggressionPactList: [[101, -1]],
      countriesGuaranteeingIdList: [104],
      countriesEmbargoingIdList: [101],
      diplomaticProposalsMapArray: [[10, { countryAttackingAllyId: 101, tickReceived: -1 }]],
    });
    // 104 is in the war as the puppet of 101. This works because treaties are set up before wars;
    // in the reverse order 101 would have no puppet yet when its war begins.
    expect(game.COUNTRIES.get(102)?.serialize().countriesAtWarWithIdList).toEqual([101, 104]);
  });

  // A, B and C are 101, 102 and 103, with A as master of both others. B is the one to leave in all
  // three cases: as the defender when its master attacks, and as the attacker in the other two.
  // One expected text therefore fits them all.
  it.each([
    ['the master who attacks it', 101, 102],
    ['the master whom it attacks', 102, 101],
    ["its master's other puppet", 102, 103],
  ])('frees a puppet at war with %s', (_, attackingCountryId, defendingCountryId) => {
    const { game } = createTestWorld({
      puppets: [puppet(101, 102), puppet(101, 103)],
      wars: [{ attackingCountryId, defendingCountryId }],
    });
    expect(describeRelations(game)).toBe('war AB, war BC, alliance AC, embargo AB, embargo BC, puppet AC');
  });

  // The puppet 102 attacks 104, an ally of its master 101. The two sides share no master, so the
  // puppet stays a puppet, and a call to arms would set 101 against its own puppet.
  it('calls no master to arms against his own puppet', () => {
    const { a } = createTestWorld({
      alliances: [pair(101, 104)],
      puppets: [puppet(101, 102)],
      wars: [{ attackingCountryId: 102, defendingCountryId: 104 }],
    });
    expect(a.diplomaticProposalsMap.size).toBe(0);
  });

  // A population of 2 gives 2 × 500,000 = 1,000,000 people, of whom 20,000 are manpower and
  // 980,000 recruitable. Two provinces halve that to 10,000 and 490,000, and their sum is the base
  // population.
  it('spreads the people over the land, and settles land without an owner', () => {
    const game = load({ countries: [{ name: 'A', population: 2, provincesIdList: [HOME, provinceAt(1, 0)] }] });
    expect(game.PROVINCES.get(HOME)).toMatchObject({
      manpower: 10_000,
      recruitablePopulation: 490_000,
      basePopulation: 500_000,
    });
    // Neither of these provinces has an owner. The first is passable land and gets the configured
    // population; the second is not, so `settleUnownedLand` leaves it at zero.
    expect(game.PROVINCES.get(provinceAt(2, 0))?.basePopulation).toBe(100_000);
    expect(game.PROVINCES.get(provinceAt(6, 4))?.basePopulation).toBe(0);
  });

  // `readFlag` passes texts of whatever length and content, so it is `createFlagData` that turns a
  // name with a path in it, or one of 81 characters, into null.
  it('keeps the pictures of a flag within their folder', () => {
    const flagData = { iconName: 'icon_plus', underIconName: '../ui/logo', historicalFlagName: 'x'.repeat(81) };
    const game = load({ countries: [{ name: 'A', provincesIdList: [HOME], flagData }] });
    expect(present([...game.COUNTRIES][0]).flagData).toMatchObject({
      iconName: 'icon_plus',
      underIconName: null,
      historicalFlagName: null,
    });
  });

  // The second 150 is taken, so that country becomes 151, yet its formable entry keeps the written
  // 150. The lists of the union merge to 3, 1, 2 without the repeated 1. Its id of 400 pushes the
  // next free id to 401, which the later country receives.
  it('gives a repeated id a fresh one, capitulates the landless, and keeps clear of the ids of formables', () => {
    const scenario = {
      countries: [
        { id: 150, name: 'First', provincesIdList: [HOME] },
        { id: 150, name: 'Landless' },
      ],
      formableCountries: [{ id: 400, name: 'Union', provincesIdList: [3, 1], coreProvinceIdList: [1, 2] }],
    };
    const game = load(scenario);
    expect([...game.CAPITULATED_COUNTRIES.keys()]).toEqual([151]);
    expect(game.formableCountries.map(({ id, coreProvinceIdList }) => [id, coreProvinceIdList])).toEqual([
      [150, []],
      [150, []],
      [400, [3, 1, 2]],
    ]);
    expect([...game.proclaimableFormableIdSet]).toEqual([400]);
    expect(game.addNewCountry({ name: 'Later' }).id).toBe(401);
    // The same object is loaded a second time, which works because loading leaves its source
    // unchanged. With empty countries kept, the landless one stays among the living.
    expect(load(scenario, true).COUNTRIES.getCount()).toBe(2);
  });

  it('capitulates a country whose only land the document gives to a later one as well', () => {
    const countries = ['Earlier', 'Later'].map((name) => ({ name, provincesIdList: [HOME] }));
    expect(Array.from(load({ countries }).COUNTRIES, ({ name }) => name)).toEqual(['Later']);
  });

  // 1970-01-01 is 0 in milliseconds and must not be taken for a missing date. A missing day or a
  // year beyond the range of `Date` falls back to the default as a whole. Year 44 must stay 44,
  // although `Date.UTC` reads years from 0 to 99 as 1900 to 1999.
  it.each([
    [{ startingYear: 1970, startingMonth: 1, startingDay: 1 }, '1970-01-01'],
    [{ startingYear: 2020, startingMonth: 3, startingDay: undefined }, '1936-07-17'],
    [{ startingYear: 1e9 }, '1936-07-17'],
    [{ startingYear: 44, startingMonth: 3, startingDay: 15 }, '0044-03-15'],
  ])('starts %j on %s', (date, expected) => {
    expect(new Date(createTestWorld(date).game.startDateMs).toISOString()).toBe(`${expected}T00:00:00.000Z`);
  });
});

describe('a document from a stranger', () => {
  const country = (changes: object) => ({ countries: [{ id: 101, name: 'A', provincesIdList: [HOME], ...changes }] });
  const placed = (...levels: unknown[]) => levels.map((level) => ({ provinceId: HOME, level }));
  // The countries all claim the same province. That is enough for the size checks, which run
  // before land is handed out and so go by what the document lists.
  const landed = (length: number, changes?: object) => ({
    countries: Array.from({ length }, (_, i) => ({ id: 1 + i, name: 'A', provincesIdList: [HOME], ...changes })),
  });
  // Countries 1 and 2 are the masters, and the others become their puppets in turn: 3 goes to 1, 4
  // to 2, and so on. With a size of 50 each side has 50 members, which makes 50 × 50 = 2500 wars.
  const twoEmpiresAtWar = (size: number) => ({
    ...landed(2 * size),
    puppets: Array.from({ length: 2 * size - 2 }, (_, i) => puppet(1 + (i % 2), 3 + i)),
    wars: [{ attackingCountryId: 1, defendingCountryId: 2 }],
  });
  const scripted = (count: number, effect: object) => ({
    events: [{ choices: [{ effects: Array(count).fill(effect) }] }],
  });

  // `toString` is a name that plain objects inherit, so a careless lookup would find something
  // under it. Two placements of 2 hubs share one maximum of 3: the second adds just 1. A level of
  // 2.9 counts as 2, while the negative, NaN and text levels add nothing.
  it.each([
    ['a unit among the buildings', { infantry: placed(1e9), toString: placed(1) }, {}],
    ['levels beyond the maximum', { fort: placed(1e9), supplyHub: placed(2, 2) }, { fort: 10, supplyHub: 3 }],
    ['odd levels', { fort: placed(2.9, -4, Number.NaN, '5'), city: 'many', port: [null] }, { fort: 2 }],
  ])('builds only what is sound from %s', (_what, buildings, expected) => {
    expect(load({ ...createTestScenario(), buildings }).PROVINCES.get(HOME)?.buildings).toEqual(expected);
  });

  // Wrong types and non-finite numbers are left out, whereas finite ones are clamped: an economy
  // of 1e308 becomes 1000 and a military industry of -1e308 becomes 0, but an infinite population
  // disappears.
  it.each([
    ['no lists at all', {}],
    [
      'lists that are none',
      { countries: 5, wars: 'all', alliances: {}, events: 1, buildings: [], formableCountries: null },
    ],
    ['entries that are none', { countries: [null, 7, []], wars: [null], puppets: [{}], events: [null, 3] }],
    [
      'texts for numbers',
      country({ economy: 'rich', population: {}, aiAggressiveness: '1', ideology: 9, landColor: {} }),
    ],
    ['endless numbers', country({ economy: 1e308, population: Infinity, militaryIndustry: -1e308, money: Number.NaN })],
    [
      'fields of a saved country',
      country({ loans: 5, buildItemQueueList: 1, stats: { moneyGain: 'x' }, _isHuman: true }),
    ],
    ['odd settings', { ...country({}), defaultAiAggressiveness: 1e308, gameStartCooldownMonths: 'soon' }],
  ])('yields a world that runs on finite numbers, given %s', (_what, source) => {
    const game = load(source);
    // A bad value may surface only after the rules have calculated with it, so the world runs for
    // a while before it is inspected.
    runTicks(game, 150);
    // `JSON.stringify` would write NaN and Infinity as null, so the replacer has to catch them
    // first. It must return the value, or the walk would not go deeper.
    JSON.stringify(game.serializeFullGameState(), (key, value) => {
      if (typeof value === 'number' && !Number.isFinite(value)) expect.fail(`${key} is ${value}`);
      return value;
    });
    // `_isHuman` is set in one of the documents; `recordOf` copies just the fields it has readers
    // for, so it never reaches a country.
    expect([...game.COUNTRIES].some((entry) => entry._isHuman)).toBe(false);
  });

  // An emoji takes two code units, so the single letter in front makes an even limit fall in the
  // middle of one. At a limit of 50, x and 24 emojis take 49 units, and the half that follows is
  // removed. The first letters also keep the two long event names apart.
  it("cuts what is shown to the editor's limits, and nowhere through an emoji, but leaves the events' own names", () => {
    const long = '😀'.repeat(2000);
    const name = `x${long}`;
    const texts = { title: name, description: name, choices: [{ label: name }], effects: [] };
    const rising = { type: 'startCivilWar', countryId: 101, displayName: name };
    const game = load({
      countries: [{ id: 101, name, baseName: name, adjName: 'half \ud83d', provincesIdList: [HOME] }],
      events: [
        { name, targetCountryId: 101, ...texts },
        { name: `y${long}`, targetCountryId: 101, choices: [{ effects: [rising] }] },
      ],
    });
    // Firing uses the full names, so an event whose name had been cut would not be found here.
    for (const event of game.gameEventProcessor.registeredEvents) game.gameEventProcessor.fireEventByName(event.name);

    const cut = (emojis: number, first = 'x') => first + '😀'.repeat(emojis);
    const country = present(game.COUNTRIES.get(101));
    expect(country).toMatchObject({ name: cut(24), baseName: cut(24), adjName: 'half ' });
    expect([...country.storyEventsMap.values()]).toMatchObject([
      { eventName: name, title: cut(29), description: cut(499), choices: [{ label: cut(29) }] },
      { title: cut(29, 'y'), choices: [{ effects: [{ displayName: cut(24) }] }] },
    ]);
  });

  // The first puppet entry holds. The second would close a ring between 101 and 102, and the third
  // would give 102 another master, so both are skipped. The war with 999 leaves just a warning,
  // which is silenced here because it is expected.
  it('skips relations with oneself, with nobody, and rings of masters', () => {
    const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
    const { game, a, b, c } = createTestWorld({
      alliances: [pair(103, 103), pair(103, 999)],
      puppets: [puppet(101, 102), puppet(102, 101), puppet(103, 102)],
      wars: [
        {
          attackingCountryId: 103,
          defendingCountryId: 999,
          attackingCountryName: 'Cassia',
          defendingCountryName: 'Atlantis',
        },
      ],
    });
    expect([a.puppetMasterCountry, present(b.puppetMasterCountry).id]).toEqual([null, a.id]);
    expect([c.countriesAlliedWithSet.size, game.WARS.getCount()]).toEqual([0, 0]);
    expect(warn).toHaveBeenCalledWith('Cannot find attacking or defending country for war: Cassia vs Atlantis');
  });

  // Most rows exceed a limit narrowly, to pin where it lies. In the row with 201 effects, a unit
  // count of 1e9 counts as 100, which gives 201 × 100 = 20,100. The script limits are checked
  // after the events are registered, so those loads fail late.
  it.each([
    ['a text', 'it is not a scenario document'],
    [{ countries: Array(3001).fill({}) }, 'it has 3001 countries, and 3000 is the limit'],
    [country({ id: 70_000 }), 'the country id 70000 is above 60000'],
    [landed(501), 'it has 501 countries with land, and 500 is the limit'],
    [
      landed(21, { startingLandUnits: 500, militaryIndustry: 500 }),
      'it has 21000 starting units and points of military industry, and 20000 is the limit',
    ],
    [twoEmpiresAtWar(50), 'it has 2500 wars with those of the puppets, and 2000 is the limit'],
    [scripted(201, { type: 'addUnits', unitCount: 1e9 }), 'it has 20100 units in its events, and 20000 is the limit'],
    [scripted(101, { type: 'startCivilWar' }), 'it has 101 civil wars in its events, and 100 is the limit'],
  ])('is refused with a reason (%#)', (source, reason) => {
    expect(() => load(source)).toThrow(`This scenario cannot be loaded: ${reason}.`);
  });
});
