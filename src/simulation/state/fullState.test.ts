/*
 * Checks that a world written to a plain record and rebuilt from it is the same world and plays on
 * the same. The save tests build a small world by script, or the 1936 scenario, resume it from its
 * record and compare the two by their records, texts and hashes. The field tests watch through a
 * proxy which fields are read when saving and when building, so a forgotten field shows up by
 * name. The others change saved figures to see them come back, and pin down when the state hash
 * changes and how a first difference is worded. Each test makes its own worlds, because ticks and
 * orders change them for good.
 */
import { afterEach, describe, expect, it, vi } from 'vitest';
import { setUpNewWorld } from '@/server/setup/newWorld';
import { copyThroughBytes, ResumeCheck } from '@/server/testing/ResumeCheck';
import { Battle } from '../battles/Battle';
import { Country } from '../countries/Country';
import { ideologies } from '../kinds';
import { createRandom } from '../maths/random';
import { actionTypes, type GameAction } from '../orders/actions';
import { readBuiltInMap, readBuiltInScenario } from '../testing/builtInWorld';
import { addBuilding, order, recruit, startWar } from '../testing/testForces';
import { createTestMap } from '../testing/testMap';
import { createEmptyWorld, createTestWorld, listen, present, runTicks } from '../testing/testWorld';
import { Unit } from '../units/Unit';
import { War } from '../wars/War';
import { findFirstDifference, findWorldDifference } from './compareState';
import type { FullGameState } from './fullState';
import { rebuildWorld } from './rebuild';

// One test mutes console.error. Left in place, the mock would hide the errors of every test after
// it.
afterEach(() => vi.restoreAllMocks());

/** A battle, a turncoat, volunteers, a fallen country, an open question and the traces of a script. */
function createBusyWorld() {
  const world = createTestWorld({
    wars: [{ attackingCountryId: 101, defendingCountryId: 102 }],
    guarantees: [{ countryTakingActionId: 103, targetCountryId: 101 }],
    events: [
      {
        conditions: [{ type: 'countryExists', countryId: 101 }],
        effects: [{ type: 'setVariable', variableName: '7' }],
      },
      { conditions: [{ type: 'countryExists', countryId: 101 }], targetCountryId: 101, choices: [{ label: 'Yes' }] },
    ],
  });
  const { game, a, b, c, d, at } = world;
  game.initializeAllAiActors();
  for (const country of game.COUNTRIES) country.isHuman = true;
  const attackers = [recruit(a, 'infantry', at(1, 0)), recruit(a, 'tank', at(1, 0))];
  // Recruited before b's own infantry but handed over after it, so it comes first of the two among
  // all units and last in b's set. A rebuild that followed the list of units alone would turn this
  // order round.
  const turncoat = recruit(c, 'infantry', at(5, 0));
  recruit(b, 'infantry', at(2, 0));
  game.transferUnitToCountry(turncoat, b);
  game.diplomacyProcessor.addVolunteerAgreement(c, a, 1);
  game.techProcessor.applyTechToCountry(a, game.techProcessor.getTech(101));
  game.destroyCountry(d);
  // An empty modData is left out of the record, so it takes an entry to test that it comes back.
  // The nested list would also show a copy that is only one level deep.
  game.modData = { notes: [1, 2] };
  const unitsIdList = attackers.map(({ id }) => id);
  // Sends both attackers into the province where b's infantry stands. After 60 ticks the battle
  // has begun and is not yet decided, which the tests below rely on.
  runTicks(game, 60, [
    { type: actionTypes.UNIT_MOVE, countryTakingActionId: a.id, unitsIdList, targetProvinceId: at(2, 0).id },
  ]);
  // As after an order in a pause: the new range is not worked out yet.
  addBuilding(at(0, 0), 'airport');
  return world;
}

describe('a saved world', () => {
  it('comes back through its bytes in the middle of a battle, and runs on the same', () => {
    const { game, a, c } = createBusyWorld();
    // Makes sure that there is a battle to save; without one the comparisons below would pass and
    // prove nothing about battles.
    expect(game.BATTLES.getCount()).toBe(1);
    // The record does not hold the map, so the copy is given a new one of its own.
    const resumed = copyThroughBytes(game, createTestMap());

    // Unlike toEqual, this also counts the order of keys, as the state hash does, and it names the
    // path of the first field that differs.
    expect(findFirstDifference(game.serializeFullGameState(), resumed.serializeFullGameState())).toBeNull();
    const sent = resumed.COUNTRIES.get(c.id)?.volunteersSentMap.get(a.id);
    // It has to be the same object and not an equal one, since a change made through the sender
    // must be seen by the receiver. Rebuilding fills the receiver's map from the sender's.
    expect(present(sent)).toBe(resumed.COUNTRIES.get(a.id)?.volunteersReceivedMap.get(c.id));
    // The rebuild fills this map itself instead of waiting for the actor's next step. Without a
    // itself and the fallen d, two countries are left.
    expect(resumed.AI_ACTORS.get(a.id)?.diplomacyAi.countryRelationsMap.size).toBe(2);
    // From tick 60 this runs past tick 2000, where the first full hash is ready, so the hashes
    // compared below are no longer the 0 that a world starts with.
    for (const world of [game, resumed]) runTicks(world, 2500);
    expect(findWorldDifference(game, resumed)).toBeNull();
    // The hash is not part of the text that findWorldDifference compares, so it needs a check of
    // its own.
    expect(resumed.gameHash).toBe(game.gameHash);
  });

  it('keeps the order in which a defender was drawn into its battles', () => {
    const { game, a, b, at } = createTestWorld();
    startWar(a, b);
    // Gives a second province beside the defender to a, so that the two attacks below come from
    // different sides and put the defender into two battles.
    game.changeProvinceOwner(at(2, 1), a);
    const defender = recruit(b, 'infantry', at(2, 0));
    for (const base of [at(1, 0), at(2, 1)]) order(recruit(a, 'infantry', base), at(2, 0));
    runTicks(game, 1);
    const [older, newer] = [...defender.defendingBattleSet];
    // Taking the defender out of the older battle and adding it again moves that battle to the end
    // of its set. The set now reads newer, older, while the world still lists the older battle
    // first, so restoring the battles in turn is not enough to get the order back.
    game.removeUnitFromBattle(present(older), defender);
    game.addUnitToBattleDefender(present(older), defender);
    const resumed = copyThroughBytes(game, createTestMap()).UNITS.get(defender.id);
    expect(resumed?.serialize().defendingBattleIdList).toEqual([newer?.id, older?.id]);
  });

  it('shares nothing with the world that wrote it or with the one built from it', () => {
    const { game } = createBusyWorld();
    const state = game.serializeFullGameState();
    const asWritten = JSON.stringify(state);
    const resumed = createEmptyWorld();
    rebuildWorld(resumed, state);
    // A list or record still shared with either world would change during these ticks, and the
    // text of the state with it.
    for (const world of [game, resumed]) runTicks(world, 600);
    expect(JSON.stringify(state)).toBe(asWritten);
  });

  it('reports what it cannot find and builds the rest, also without the optional fields', () => {
    // Keeps the expected reports out of the test output and records them for the check below.
    const error = vi.spyOn(console, 'error').mockImplementation(() => {});
    const { game } = createBusyWorld();
    // Takes four optional fields out of the state. None of them is in the text compared at the
    // end, so the rebuilt world must still count as equal.
    const { randomPosition, aiRandomPosition, pendingNavalRangeIdList, _partialHashes, ...state } =
      game.serializeFullGameState();
    present(state.countries[0]).countriesAlliedWithIdList.push(999);
    // The unknown province goes first, so the real ones are reached only if the rebuild carries on
    // after reporting it.
    state.provinces.unshift({ ...present(state.provinces[0]), id: 5 });

    const resumed = createEmptyWorld();
    rebuildWorld(resumed, state);

    // Countries are linked before provinces are restored, which gives this order. The list must
    // match exactly, so the fields left out above may not cause a report.
    expect(error.mock.calls.map(([line]) => line.split(' is missing')[0])).toEqual([
      '[JOIN] country 101 countriesAlliedWithIdList: country 999',
      '[JOIN] provinces: province 5',
    ]);
    expect(findWorldDifference(game, resumed)).toBeNull();
  });

  it('equals the running one in 1936, paused or not', { timeout: 120_000 }, () => {
    const game = createEmptyWorld(readBuiltInMap());
    // The fixed seed gives the same starting world in each run, so a failure can be repeated.
    setUpNewWorld(game, { mapConfiguration: readBuiltInScenario('1936') }, createRandom('resume').quick);
    const check = new ResumeCheck(game, readBuiltInMap());
    const run = (ticks: number) => {
      for (let i = 0; i < ticks; i++) check.onTick();
    };
    const risings = listen(game, 'onCivilWarStarted');
    const [france, germany, russia] = [108, 109, 123];
    // A civil war draws from the generator and marks ranges, once before the save and once after it.
    const revolt: GameAction[] = [
      { type: actionTypes.BEGIN_IDEOLOGY_REFORM, countryTakingActionId: russia, targetIdeology: ideologies.Fascist },
      { type: actionTypes.START_CIVIL_WAR, countryTakingActionId: russia },
    ];

    // Starts a war in the first tick, so that both saves are taken from a world that has been at
    // war for hundreds of ticks.
    check.onTick([
      { type: actionTypes.DECLARE_WAR, countryTakingActionId: germany, targetCountryId: france, casusBelliIndex: -1 },
    ]);
    run(330);
    check.saveAndResume();
    run(300);
    check.saveAndResumePaused(revolt);
    run(300);

    expect(() => check.compare()).not.toThrow();
    // Had either revolt failed to break out, the paused save would have passed without testing
    // what it is there for. Only the risings in this one country count, as others might have their
    // own.
    expect(risings.filter(({ originalCountry }) => originalCountry.id === russia)).toHaveLength(2);
  });

  it('is caught by the resume check when something that matters is not saved', () => {
    const { game, a } = createTestWorld();
    game.initializeAllAiActors();
    const check = new ResumeCheck(game, createTestMap());
    // Changes a field that the save leaves out on purpose. The rebuilt country works out its usual
    // gain, so the two worlds agree when saved and part over money in the first tick, which is why
    // onTick throws and saveAndResume does not.
    present(a.simpleGainableResources[0]).baseCountryGain += 50;
    check.saveAndResume();
    expect(() => check.onTick()).toThrow(/differs at tick 0 in countries[.]101[.]money/);
  });
});

/** Fields that a save leaves out: the map, what the rest tells, and caches. Any other must be in the record. */
const UNSAVED_FIELDS = {
  GameProcessor: `mapWidth mapHeight provincesByIndex provinceMaskWordCount navalPortRangeMaskCache
    airportRangeMaskCache provinceRangeScratchMask isSingleplayer isScenarioEditor spectatedCountryId events
    aiActionQueue techProcessor buildProcessor diplomacyProcessor`,
  Country: `gameProcessor darkerLandColor unitModelSprites aircraftRangeBlobsByIndex warMap weightedBasePopulation
    devastationRepairSpeedFraction economyConfigVersion ideologyNonCoreProductionModifier
    ideologyDevastationRecoveryModifier unitAttackModifiers buildableItems simpleGainableResources aiActor`,
  Unit: `category attackModifiers fullyEntrenchedFor measuredFrom measuredTo measuredDistance gameProcessor maxManpower
    maxSupply isSecondBattleLineUnit receivedDamageMultiplier baseMoneyCost baseManpowerCost baseSupplyCostPercent
    moraleRegainRate maxMovementSpeed maxWaterMovementSpeed isCarrierBased carrierId carrierFighterId`,
  Province: `index type isOwnable isImpassable isMountains isRiverCanal hasStraits connectingProvinces
    connectingProvincesDistances gameProcessor name x y contourPolygons borderPolylines centerPos approxRadius labelPos
    isBorderingEndOfMap waterLinkMap linksLandProvinces isCoastalProvince portPosition portWaterProvince
    _economyBuildingsDirty _cachedBaseGains _cachedBuildingGains _cachedBuildingUpkeep _cachedPopulationMod
    _cachedIsCore _cachedOwnerId _cachedConfigVersion _aiStrategicValueDirty _aiStrategicValue`,
  War: 'gameProcessor isCountryRestored onProvinceChangeOwnership',
  Battle: `gameProcessor isFoughtInsideProvince isAirBattle isNavalBattle isBombingBattle
    maxUnitsPerSideUntilOvercrowdingStarts overcrowdingPenaltyMultiplier previousProgress maxProgressHistory
    attackersMorale defendersMorale`,
};

/**
 * Splits at spaces and line breaks alike, so the lists may be wrapped freely. Where match finds no
 * name it returns null, and a Set made from null is empty.
 */
const fieldSets = (lists: Record<string, string>) =>
  Object.fromEntries(Object.entries(lists).map(([name, fields]) => [name, new Set(fields.match(/\S+/g))]));

/**
 * Starts from the object's own keys and strikes out each one that is read through the proxy. For
 * an object with the keys a and b, a reader that touches only a leaves b. Reads inside nested
 * objects are not followed, and spreading the whole object counts as reading every key.
 */
function findUnreadFields<T extends object>(object: T, read: (object: T) => unknown): Set<string> {
  const unread = new Set(Object.keys(object));
  const get = (target: T, key: string | symbol, receiver: unknown) => {
    unread.delete(String(key));
    // Passing the receiver on makes getters run with the proxy as their this, so the fields they
    // read are struck out as well.
    return Reflect.get(target, key, receiver);
  };
  read(new Proxy(object, { get }));
  return unread;
}

it('leaves no field of the world out of a save unnoticed', () => {
  const { game, a, at } = createBusyWorld();
  const unsaved = {
    GameProcessor: findUnreadFields(game, (world) => world.serializeFullGameState()),
    Country: findUnreadFields(a, (country) => country.serialize()),
    Unit: findUnreadFields(present([...a.unitSet][0]), (unit) => unit.serialize()),
    Province: findUnreadFields(at(0, 0), (province) => province.serialize()),
    War: findUnreadFields(present([...game.WARS][0]), (war) => war.serialize()),
    Battle: findUnreadFields(present([...game.BATTLES][0]), (battle) => battle.serialize()),
  };
  // The sets must match both ways. A new field that no serialize method reads fails here until it
  // is saved or listed, and so does a listed field that has since been saved or removed.
  expect(unsaved).toEqual(fieldSets(UNSAVED_FIELDS));
});

it('builds each part of the world from every field of its record', () => {
  const { game, a, at } = createBusyWorld();
  const { scienceNeededForNewTech: _unsaved, ...modifiers } = a.getTechDerivedModifiers();
  const [unit, province] = [present([...a.unitSet][0]), at(0, 0)];
  for (const { modData } of [unit, province]) modData.note = 'A mod was here';
  // This time the record is watched and not the object. What is never read here would be lost in a
  // rebuild, unless a later step picks it up.
  const unread = {
    Country: findUnreadFields(a.serialize(), (record) => new Country(createEmptyWorld(), record)),
    Unit: findUnreadFields(unit.serialize(), (record) => new Unit(game, record)),
    Province: findUnreadFields(province.serialize(), (record) => game.addNetworkProvinceData(record)),
    War: findUnreadFields(present([...game.WARS][0]).serialize(), (record) => new War(game, record)),
    Battle: findUnreadFields(present([...game.BATTLES][0]).serialize(), (record) => new Battle(game, record)),
  };
  // The rebuilding of the world links the parts once all are there; technologies give the modifiers.
  const readElsewhere = {
    Country: `unitList puppetMasterCountryId puppetCountryIdList countriesAlliedWithIdList countriesAtWarWithIdList
      countriesGuaranteeingIdList countriesGuaranteeingThisCountryIdList countriesEmbargoingIdList
      ${Object.keys(modifiers).join(' ')}`,
    Unit: 'attackingBattleId defendingBattleIdList bombingBattleId airBattleId navalBattleId moraleFraction',
    Province: '',
    War: '',
    Battle: 'battleType attackingCountrySetIdList defendingCountrySetIdList attackingUnitTypesArray',
  };
  // A listed field needs another way back: linkCountries takes the lists of related countries,
  // orderUnitSets the unitList, and orderDefendedBattles the defendingBattleIdList.
  expect(unread).toEqual(fieldSets(readElsewhere));
});

it('reads back every figure and flag that a save holds', () => {
  const { game, a } = createBusyWorld();
  const workedOut = ['moraleFraction', ...Object.keys(a.getTechDerivedModifiers())];
  // Moves every value off what was saved, so that a default cannot pass for a value read back:
  // false becomes true, and 0 becomes 1.
  const change = (value: unknown) => (typeof value === 'boolean' ? !value : Number(value) + 1);
  // Ids and ideologies stay as they are, because a changed one would name something else: 101 plus
  // 1 is another country. Figures that the rebuild works out anew are left out too, as their
  // changed values would not come back.
  const isFigure = ([key, value]: [string, unknown]) =>
    (typeof value === 'number' || typeof value === 'boolean') &&
    !/^id$|Id$|ideology/.test(key) &&
    !workedOut.includes(key);
  const figuresOf = (record: object) => Object.fromEntries(Object.entries(record).filter(isFigure));
  // Both sides of the comparison list their records in this order, so a record is compared with
  // its own counterpart.
  const recordsOf = ({ units, countries, provinces, wars, battles }: FullGameState) => [
    ...units,
    ...countries,
    ...provinces,
    ...wars,
    ...battles.map(({ data }) => data),
  ];

  const state = game.serializeFullGameState();
  for (const record of recordsOf(state)) {
    for (const [key, value] of Object.entries(figuresOf(record))) Object.assign(record, { [key]: change(value) });
  }
  const resumed = createEmptyWorld();
  rebuildWorld(resumed, state);
  // Compares with the changed state and not with the running world, which still has the old
  // figures.
  expect(recordsOf(resumed.serializeFullGameState()).map(figuresOf)).toEqual(recordsOf(state).map(figuresOf));
});

describe('the state hash', () => {
  it('changes only when all five phases are taken, and then tells worlds apart', () => {
    const [same, twin, other] = [createTestWorld(), createTestWorld(), createTestWorld()];
    other.at(0, 0).addBuilding('fort');
    const hashesAfter = (ticks: number) =>
      [same, twin, other].map(({ game }) => {
        runTicks(game, ticks);
        return game.gameHash;
      });
    // Ticks count from 0, so 2000 of them end with tick 1999, and the fifth phase falls in tick
    // 2000. Until then the hash stays 0, even for the world with the fort.
    expect(hashesAfter(2000)).toEqual([0, 0, 0]);
    const hashes = hashesAfter(1);
    expect(hashes[1]).toBe(hashes[0]);
    expect(hashes[2]).not.toBe(hashes[0]);
    // That makes 4500 ticks in all, still within the second round of phases, so the hashes of the
    // first round must stand.
    expect(hashesAfter(2499)).toEqual(hashes);
  });

  it('is the tick number in single player', () => {
    const { game } = createTestWorld();
    game.isSingleplayer = true;
    runTicks(game, 700);
    // After 700 ticks the hash still holds 500, the tick at which it was last set, and no phase
    // has been taken.
    expect([game.gameHash, game._hashPhase]).toEqual([500, 0]);
  });
});

// The rows cover a value deep inside, a key that only one side has, a list against a record, and
// equal fields in another order. In the second row the missing b is quoted as nothing, which keeps
// it apart from a real null.
it.each([
  [{ a: [1, { b: 2 }] }, { a: [1, { b: 3 }] }, 'a.1.b: 2 against 3'],
  [{ a: {} }, { a: { b: null } }, 'a.b: nothing against null'],
  [{ a: [] }, { a: {} }, 'a: [] against {}'],
  [{ a: { x: 1, y: 2 } }, { a: { y: 2, x: 1 } }, 'a: keys in the order x,y against y,x'],
])('names the first difference between %j and %j', (a, b, expected) => {
  expect(findFirstDifference(a, b)).toBe(expected);
});
