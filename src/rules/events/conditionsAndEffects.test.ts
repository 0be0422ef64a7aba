// One scenario holds an event for every condition and every effect.

import { describe, expect, it, vi } from 'vitest';
import { copyThroughBytes } from '@/server/testing/ResumeCheck';
import type { CountryRecord } from '@/simulation/countries/Country';
import type {
  EventCondition,
  EventConditionType,
  EventEffect,
  EventEffectType,
} from '@/simulation/scenario/MapConfiguration';
import { findWorldDifference } from '@/simulation/state/compareState';
import { createTestMap, createTestScenario, provinceAt, testCountryIds } from '@/simulation/testing/testMap';
import { createEmptyWorld, present, runTicks } from '@/simulation/testing/testWorld';
import { EFFECTS } from './effects';

const { A, B, C, D } = testCountryIds;
/**
 * These two are in the scenario with an id and a name but no land. Conditions treat them as
 * missing until an effect gives them provinces, so they serve as rebels and as heirs.
 */
const DORMANT = 105;
const ALSO_DORMANT = 106;
/**
 * A owns this province at the start, which the ownership conditions and the effects on land rely
 * on.
 */
const HOME = provinceAt(0, 0);
const IMPASSABLE = provinceAt(6, 4);

type ConditionFields = Omit<EventCondition, 'type'>;
const one = (countryId: number, more?: ConditionFields) => ({ countryId, ...more });
const two = (countryId: number, targetCountryId: number) => ({ countryId, targetCountryId });
/**
 * The first tick falls on or after 17 July 1936 and before 18 July, so day 17 holds and day 18
 * fails.
 */
const date = (day: number) => ({ date: { year: 1936, month: 7, day } });
/**
 * The value is left undefined for isSet and isNotSet, which don't read it.
 */
const variable = (variableName: string, operator: ConditionFields['operator'], value?: ConditionFields['value']) => ({
  variableName,
  operator,
  value,
});
const home = { provinceId: HOME };

// After the prologue A is at war with B, D is the puppet of C, C guarantees A, and the variable "n" is the text "10".
const conditionCases: Record<EventConditionType, { holds: ConditionFields[]; fails: ConditionFields[] }> = {
  dateAtLeast: { holds: [date(1), date(17)], fails: [date(18)] },
  countryExists: { holds: [one(A)], fails: [one(DORMANT), {}] },
  countryDoesNotExist: { holds: [one(DORMANT)], fails: [one(A)] },
  countryIsAtWarWith: { holds: [two(B, A)], fails: [two(A, C)] },
  countryIsNotAtWarWith: { holds: [two(A, C)], fails: [two(A, B), two(A, DORMANT)] },
  countryIsAtWar: { holds: [one(B)], fails: [one(C)] },
  countryIsNotAtWar: { holds: [one(C)], fails: [one(B), one(DORMANT)] },
  countryHasNoAllies: { holds: [one(B)], fails: [one(A), one(C)] },
  countryIsAlliedWith: { holds: [two(C, D)], fails: [two(C, A)] },
  countryHasIdeology: { holds: [one(A, { ideology: 1 })], fails: [one(A, { ideology: 2 }), one(A)] },
  countryOwnsProvince: { holds: [one(A, home)], fails: [one(B, home)] },
  countryDoesNotOwnProvince: { holds: [one(B, home)], fails: [one(A, home), one(B, { provinceId: 1 })] },
  countryProvinceCountAtLeast: { holds: [one(A, { count: 6 })], fails: [one(A, { count: 7 }), one(A)] },
  countryIsPuppet: { holds: [one(D)], fails: [one(C)] },
  checkVariable: {
    holds: [
      variable('n', 'equals', '10'),
      variable('n', 'notEquals', 10),
      variable('n', 'isSet'),
      variable('other', 'isNotSet'),
      variable('n', 'greaterThan', '9'),
      variable('n', 'greaterOrEqual', 10),
      variable('n', 'lessOrEqual', ' 10 '),
    ],
    fails: [
      variable('n', 'equals', 10),
      variable('n', 'lessThan', '10'),
      variable('other', 'lessThan', 1),
      variable('n', undefined),
    ],
  },
};

type Stage = ReturnType<typeof createStage>;
type EffectFields = Omit<EventEffect, 'type'>;

/**
 * The fixture runs the "before" effects, looks, runs the effect itself and looks again. The second
 * look must equal "becomes" and the first must not.
 */
interface EffectCase {
  /**
   * Needed where the effect undoes something, such as removeAlliance, which has nothing to end in
   * a fresh world.
   */
  before?: EventEffect[];
  fields: EffectFields;
  /** Looked at before and after the effect. */
  watch(stage: Stage): unknown;
  becomes: unknown;
}

const aToC = { countryId: A, targetCountryId: C };
const aToB = { countryId: A, targetCountryId: B };
/**
 * Reads the serialized record rather than the live object, so the expected values are ids and
 * plain lists.
 */
const field = (id: number, key: keyof CountryRecord) => (stage: Stage) => stage.record(id)[key];
/**
 * Counts provinces, cores and units, in that order. After annexing B, A has [12, 6, 0], then [12,
 * 12, 0] with cores and [12, 12, 1] with B's tank as well.
 */
const holdings = (id: number) => (stage: Stage) => {
  const { provincesIdList, coreProvinceIdList, unitList } = stage.record(id);
  return [provincesIdList.length, coreProvinceIdList.length, unitList.length];
};
const variables = ({ game }: Stage) => [...game.gameEventProcessor.variables];
/**
 * Follows one province of A's as a sample for the effects that touch the whole country.
 */
const devastation = ({ game }: Stage) => game.PROVINCES.get(provinceAt(1, 2))?.devastation;

/**
 * Several amounts lie beyond a limit, so the expected value is the limit: devastation 7 ends at 1,
 * aggressiveness 9 at 2, port level 1e9 at 3 and 250 units at 100. The devastation amounts 0.75
 * and 0.25 are exact in binary, so their difference is exactly 0.5.
 */
const effectCases: Record<EventEffectType, EffectCase> = {
  setNextInvasionTarget: {
    fields: aToC,
    watch: ({ game }) => game.AI_ACTORS.get(A)?.diplomacyAi.nextInvasionTargetCountryId,
    becomes: C,
  },
  addCasusBelli: {
    fields: { ...aToC, casusBelliIndex: 2 },
    watch: field(A, 'casusBelliMapList'),
    becomes: [[C, [{ casusBelliIndex: 2, endTick: 74_056 }]]],
  },
  resetRelationsWithCountry: {
    before: [
      { type: 'formAlliance', ...aToC },
      { type: 'addGuarantee', ...aToC },
    ],
    fields: aToC,
    // Goodwill is read from C's side, which shows that the reset works in both directions. The
    // alliance made beforehand had raised it to about 0.3.
    watch: ({ a, c }) => [a.isAlliedWith(c), a.countriesGuaranteeingSet.size, c.countryRelationsTickerMap.get(A)],
    becomes: [false, 0, 0],
  },
  setVariable: { fields: { variableName: 'x', value: 0 }, watch: variables, becomes: [['x', 0]] },
  triggerEvent: { fields: { eventName: 'other' }, watch: variables, becomes: [['other', true]] },
  annexCountry: { fields: aToB, watch: holdings(A), becomes: [12, 6, 0] },
  annexCountryWithCores: { fields: aToB, watch: holdings(A), becomes: [12, 12, 0] },
  annexCountryWithCoresAndMilitary: { fields: aToB, watch: holdings(A), becomes: [12, 12, 1] },
  makePuppet: { fields: aToB, watch: field(A, 'puppetCountryIdList'), becomes: [D, B] },
  transferPuppet: {
    fields: { countryId: A, targetCountryId: D },
    watch: field(D, 'puppetMasterCountryId'),
    becomes: A,
  },
  releasePuppet: { fields: { countryId: D }, watch: field(B, 'puppetCountryIdList'), becomes: [] },
  removeAlliance: {
    before: [{ type: 'formAlliance', ...aToC }],
    fields: aToC,
    watch: field(C, 'countriesAlliedWithIdList'),
    becomes: [],
  },
  removeGuarantee: {
    before: [{ type: 'addGuarantee', ...aToC }],
    fields: aToC,
    watch: field(A, 'countriesGuaranteeingIdList'),
    becomes: [],
  },
  addGuarantee: { fields: aToC, watch: field(A, 'countriesGuaranteeingIdList'), becomes: [C] },
  addDevastationToCountry: { fields: { countryId: A, amount: 7 }, watch: devastation, becomes: 1 },
  removeDevastationFromCountry: {
    before: [{ type: 'addDevastationToCountry', countryId: A, amount: 0.75 }],
    fields: { countryId: A, amount: 0.25 },
    watch: devastation,
    becomes: 0.5,
  },
  setAiAggressiveness: { fields: { countryId: A, amount: 9 }, watch: field(A, 'aiAggressiveness'), becomes: 2 },
  startCivilWar: {
    fields: { countryId: A, ideology: 3, supportPercentage: 33, displayName: 'Reds' },
    // The rebels get a country that the test has no id for, so they are found as the enemy A now
    // has. Of A's 6 provinces 33 percent is 1.98, and 2 go over.
    watch: ({ a }) => [...a.countriesAtWarWithSet].map(({ name, provinceSet }) => [name, provinceSet.size]),
    becomes: [['Reds', 2]],
  },
  startCustomCivilWar: {
    fields: { countryId: A, rebelCountryId: DORMANT, ideology: 3, supportPercentage: 100 },
    watch: holdings(DORMANT),
    becomes: [5, 6, 0],
  },
  gainProvincesAndCores: {
    fields: { countryId: C, provinceIds: [HOME, IMPASSABLE] },
    watch: holdings(C),
    becomes: [7, 7, 0],
  },
  gainProvinces: {
    fields: { countryId: DORMANT, provinceIds: [HOME] },
    // The capitulated flag is watched too: a dormant country must come back to life with its first
    // province, even though it gains no core.
    watch: (stage) => [stage.record(DORMANT).isCapitulated, ...holdings(DORMANT)(stage)],
    becomes: [false, 1, 0, 0],
  },
  declareWar: {
    before: [2, 0].map((casusBelliIndex) => ({ type: 'addCasusBelli', ...aToC, casusBelliIndex })),
    fields: aToC,
    // A holds justifications 2 and 0. The declaration spends the lowest index, 0, and leaves 2.
    // They are added in descending order, so taking the first one held would give a different
    // result.
    watch: ({ a, c }) => [a.isAtWarWith(c), a.casusBelliMap.get(C)?.map(({ casusBelliIndex }) => casusBelliIndex)],
    becomes: [true, [2]],
  },
  makePeace: {
    before: [{ type: 'declareWar', ...aToB }],
    fields: aToB,
    watch: field(A, 'countriesAtWarWithIdList'),
    becomes: [],
  },
  changeIdeology: { fields: { countryId: A, ideology: 4 }, watch: field(A, 'ideology'), becomes: 4 },
  addResources: { fields: { countryId: A, resource: 'science', amount: 2 }, watch: field(A, 'science'), becomes: 2000 },
  addBuilding: {
    fields: { countryId: A, buildingType: 'port', level: 1e9 },
    // The province is drawn at random, so the test asks whether it lies on the coast instead of
    // naming it.
    watch: ({ a }) => [...a.portProvinceSet].map((province) => [province.isCoastalProvince, province.buildings.port]),
    becomes: [[true, 3]],
  },
  addUnits: { fields: { countryId: A, unitCount: 250 }, watch: holdings(A), becomes: [6, 6, 100] },
  formAlliance: {
    fields: aToC,
    // Goodwill comes back in single precision, hence Math.fround: a plain 0.3 would not be equal
    // to it.
    watch: ({ a, c }) => [a.isAlliedWith(c), c.countryRelationsTickerMap.get(A)],
    becomes: [true, Math.fround(0.3)],
  },
  addNonAggressionPact: { fields: aToC, watch: field(C, 'nonAggressionPactList'), becomes: [[A, -1]] },
  addEmbargo: {
    fields: { countryId: B, targetCountryId: A },
    watch: field(A, 'countriesEmbargoingIdList'),
    becomes: [B, D],
  },
  removeEmbargo: {
    before: [{ type: 'addEmbargo', ...aToC }],
    fields: aToC,
    watch: field(A, 'countriesEmbargoingIdList'),
    becomes: [],
  },
};

/**
 * Fired events are told apart by name, so the name carries the fields. JSON keeps the text "10"
 * and the number 10 distinct and drops undefined values.
 */
const nameOf = (type: string, fields: ConditionFields) => `${type} ${JSON.stringify(fields)}`;

/**
 * D starts as B's puppet, so C needs transferPuppet here; makePuppet passes over a country that
 * already has a master.
 */
const PROLOGUE: EventEffect[] = [
  { type: 'transferPuppet', countryId: C, targetCountryId: D },
  { type: 'declareWar', ...aToB },
  { type: 'addGuarantee', countryId: C, targetCountryId: A },
  { type: 'setVariable', variableName: 'n', value: '10' },
];

/**
 * The prologue stands first because the conditions after it are judged in the world it leaves
 * behind. The events without conditions do not fire at a tick but wait to be called by name. One
 * of them, "other", sets its variable without a value, which is stored as true.
 */
const scenario = {
  ...createTestScenario(),
  countries: [...createTestScenario().countries, ...[DORMANT, ALSO_DORMANT].map((id) => ({ id, name: 'Dormant' }))],
  puppets: [{ masterCountryId: B, puppetCountryId: D }],
  events: [
    { name: 'prologue', conditions: [{ type: 'countryExists', countryId: A }], effects: PROLOGUE },
    ...Object.entries(conditionCases).flatMap(([type, { holds, fails }]) =>
      [...holds, ...fails].map((fields) => ({ name: nameOf(type, fields), conditions: [{ type, ...fields }] })),
    ),
    ...Object.entries(effectCases).flatMap(([type, { before, fields }]) => [
      { name: `before ${type}`, effects: before },
      { name: type, effects: [{ type, ...fields }] },
    ]),
    { name: 'other', effects: [{ type: 'setVariable', variableName: 'other' }] },
  ],
};

/**
 * Builds a new world at each call, so what one case changes cannot reach the next.
 */
function loadScenario() {
  const game = createEmptyWorld();
  game.loadMapConfiguration(scenario);
  return game;
}

/** The scenario before its first tick, with computer players and one unit of B's. */
function createStage() {
  const game = loadScenario();
  // Needed by the effects that go through a computer player: setNextInvasionTarget stores its
  // target there, and addUnits takes its mix of types from there.
  game.initializeAllAiActors();
  // This tank is the one unit that tells annexing with the military from annexing without it.
  game.addNewUnit({ type: 'tank', ownerCountryId: B, currentProvinceId: provinceAt(2, 0) });
  const events = game.gameEventProcessor;
  // Uses the game's own lookup, which also finds dormant countries; the one for events would treat
  // them as missing.
  const country = (id: number) => present(game.resolveCountry(id));
  return {
    game,
    a: country(A),
    c: country(C),
    // Serializes anew at each call, so a reading taken before an effect is not altered by it,
    // unlike the live objects a and c.
    record: (id: number) => country(id).serialize(),
    fire: (name: string) => events.fireEventByName(name),
    /** Effects that the scenario lacks. They too come in through the door. */
    run(...effects: object[]) {
      // The effects passed together form one list of one event. The tests on wiped-out countries
      // and repeated splits depend on that, as they are about what effects in the same list do to
      // each other.
      events.loadEvents([{ name: 'extra', effects }]);
      events.fireEventByName('extra');
    },
  };
}

it('fires, at the first tick, exactly the events whose conditions hold', () => {
  const game = loadScenario();
  runTicks(game, 1);
  const holding = Object.entries(conditionCases).flatMap(([type, { holds }]) =>
    holds.map((fields) => nameOf(type, fields)),
  );
  // A set keeps the order of insertion, so this checks the order of firing as well. A failing case
  // that fired would show up as an extra name.
  expect([...game.gameEventProcessor.firedOnceEvents]).toEqual(['prologue', ...holding]);
});

describe('an effect', () => {
  it.each(Object.entries(effectCases))(
    '%s changes the world, in a way that can be saved',
    (type, { watch, becomes }) => {
      const stage = createStage();
      // Each effect has such an event, even where it has no preparations; then there are simply no
      // effects to run.
      stage.fire(`before ${type}`);
      // Without this, a case whose world matched from the start would pass even if the effect did
      // nothing.
      expect(watch(stage)).not.toEqual(becomes);
      stage.fire(type);
      expect(watch(stage)).toEqual(becomes);
      // Sends the changed world through bytes into a second one and compares them, so state that
      // an effect sets but saving loses is caught here. Null means no difference.
      expect(findWorldDifference(stage.game, copyThroughBytes(stage.game, createTestMap()))).toBeNull();
    },
  );

  // Both lists drawn from EFFECTS leave out triggerEvent, which works on an event name and not on
  // a country. Effects on a single country also run in the case of A with itself; there they lack
  // the amount, type or count they need, as with addResources.
  it.each<[string, object[]]>([
    [
      'a country that does not exist',
      Object.keys(EFFECTS)
        .filter((type) => type !== 'triggerEvent')
        .map((type) => ({ type, countryId: 999, targetCountryId: A })),
    ],
    [
      'a country and itself',
      Object.keys(EFFECTS)
        .filter((type) => type !== 'triggerEvent')
        .map((type) => ({ type, countryId: A, targetCountryId: A })),
    ],
    [
      'an ideology that is none',
      ['changeIdeology', 'startCivilWar'].map((type) => ({ type, countryId: A, ideology: 7 })),
    ],
    [
      'devastation that is no number, or below nothing',
      ['much', Infinity, Number.NaN, -5].map((amount) => ({ type: 'addDevastationToCountry', countryId: A, amount })),
    ],
    ['a field for a resource', [{ type: 'addResources', countryId: A, resource: 'id', amount: 1 }]],
    ['a unit for a building', [{ type: 'addBuilding', countryId: A, buildingType: 'tank' }]],
    ['the alliance of a master and his puppet', [{ type: 'removeAlliance', countryId: D, targetCountryId: B }]],
    ["a neighbour's province", [{ type: 'addBuilding', countryId: B, buildingType: 'fort', provinceId: HOME }]],
    [
      'land that nobody can own',
      [{ type: 'gainProvinces', countryId: DORMANT, provinceIds: [IMPASSABLE, provinceAt(4, 0)] }],
    ],
    ['rebels that are alive', [{ type: 'startCustomCivilWar', countryId: A, rebelCountryId: C, ideology: 3 }]],
  ])('does nothing when it names %s', (_what, effects) => {
    const [stage, untouched] = [createStage(), createStage()];
    // The two worlds have ids of their own, which would otherwise count as a difference.
    untouched.game.gameId = stage.game.gameId;
    stage.run(...effects);
    // Loads and fires the same event with an empty list, so the traces of firing are equal in both
    // worlds and only the effects could make them differ.
    untouched.run();
    expect(findWorldDifference(stage.game, untouched.game)).toBeNull();
  });

  it('skips a country that an earlier effect of the list has wiped out', () => {
    const { run, a, c } = createStage();
    run(
      { type: 'annexCountry', ...aToC },
      { type: 'declareWar', ...aToC },
      { type: 'addUnits', countryId: C, unitCount: 3 },
    );
    // C's object was fetched before the annexation and can still be read. A war or a unit here
    // would mean that a later effect had acted on the fallen country.
    expect([a.warMap.size, c.unitSet.size]).toEqual([0, 0]);
  });

  it('measures two splits in one list against the nation as it was', () => {
    const { run, record } = createStage();
    const split = (rebelCountryId: number) => ({
      type: 'startCustomCivilWar',
      countryId: A,
      rebelCountryId,
      ideology: 3,
      supportPercentage: 33,
    });
    run(split(DORMANT), split(ALSO_DORMANT));
    // Each split takes 33 percent of the original 6 provinces, 1.98, and so 2. Measured against
    // the 4 left after the first, the second share would be about 1.3.
    expect([A, DORMANT, ALSO_DORMANT].map((id) => record(id).provincesIdList.length)).toEqual([2, 2, 2]);
  });

  it('keeps a stockpile finite and above nothing', () => {
    const { run, a, c } = createStage();
    const money = (countryId: number, amount: number) => ({
      type: 'addResources',
      countryId,
      resource: 'money',
      amount,
    });
    // Money is held at 100 for each one shown, so 1e308 overflows to Infinity during the
    // conversion, and its negative to -Infinity. The first must still end as a finite stock and
    // the second at 0.
    run(money(A, 1e308), money(C, -1e308));
    expect([Number.isFinite(a.money), c.money]).toEqual([true, 0]);
  });

  it('grants a justification without a duration for ever', () => {
    const { run, a } = createStage();
    // Type 3 has no duration in the configuration, unlike type 2 in the table above, so its end is
    // -1 instead of a tick.
    run({ type: 'addCasusBelli', ...aToC, casusBelliIndex: 3 });
    expect(a.casusBelliMap.get(C)).toEqual([{ casusBelliIndex: 3, endTick: -1 }]);
  });

  it('warns of a trigger that names no event', () => {
    // Swallows one call, which keeps the expected warning out of the test output.
    const warn = vi.spyOn(console, 'warn').mockImplementationOnce(() => {});
    createStage().run({ type: 'triggerEvent', eventName: 'typo' });
    expect(warn).toHaveBeenCalledWith('[EventProcessor] Cannot find event "typo" to trigger');
  });
});
