/*
 * Each test builds a small world, whose countries are handed out as a, b, c and d, changes it by
 * direct calls on the game or by player actions, and then reads the countries' state back. The
 * civil war tests look up the rebels after the split and compare both sides' land, forces, wars
 * and names. A second group ends such a war at once to see what becomes of the loser's puppet. The
 * last two groups send ideology reforms and nation proclamations through the same action
 * processing that orders use, including ones that must be refused.
 */
import { describe, expect, it } from 'vitest';
import { getEnglishStrings } from '@/localisation/languages';
import type { Country } from '@/simulation/countries/Country';
import { getLocalizedCountryName } from '@/simulation/countries/countryNaming';
import { idsOf } from '@/simulation/foundations/values';
import type { GameProcessor } from '@/simulation/GameProcessor';
import { ideologies } from '@/simulation/kinds';
import { actionTypes, type GameAction } from '@/simulation/orders/actions';
import type { Province } from '@/simulation/provinces/Province';
import { recruit, startWar } from '@/simulation/testing/testForces';
import { provinceAt } from '@/simulation/testing/testMap';
import { createTestWorld, present, runTicks } from '@/simulation/testing/testWorld';

const { Democratic, Communist, Fascist } = ideologies;

/**
 * Relies on a newly made country being iterated last. Call it straight after the split whose
 * rebels are wanted, because a later split puts other rebels at the end.
 */
const newest = (game: GameProcessor) => present([...game.COUNTRIES].at(-1));

describe('a civil war', () => {
  it('splits land, men and stockpiles, and sets the rebels against the government', () => {
    const { game, a } = createTestWorld();
    // The odd sum shows the rounding: at a support of 0.5 the rebels get 500 of 1001 and the
    // government keeps 501, so nothing is lost.
    Object.assign(a, { money: 1001, science: 500 });
    const { manpower } = a;
    game.techProcessor.applyTechToCountry(a, game.techProcessor.getTech(101));

    game.startCivilWarFromEvent(a, Communist, 0.5);

    const rebels = newest(game);
    expect([rebels.ideology, a.ideology]).toEqual([Communist, Democratic]);
    // Half of the six provinces change hands, but the rebels have a core claim on all six. Their
    // cores must also form one connected blob.
    expect([rebels.provinceSet.size, rebels.coreProvinceSet.size, game.findCoreBlobs(rebels).length]).toEqual([
      3, 6, 1,
    ]);
    expect([rebels.money, a.money, rebels.science]).toEqual([500, 501, 250]);
    expect([rebels.manpower, a.manpower]).toEqual([manpower / 2, manpower / 2]);
    // The rebels' half of the manpower is spread evenly over their three provinces, which makes a
    // sixth of the old total in each.
    expect([...rebels.provinceSet].map((province) => province.manpower)).toEqual(Array(3).fill(manpower / 6));
    expect([...rebels.techsUnlockedIdSet]).toEqual([101]);
    expect(rebels.aiActor).not.toBeNull();
    expect([...game.WARS].map((war) => [war.attackingCountry.id, war.isCivilWar])).toEqual([[rebels.id, true]]);
  });

  it.each([
    [undefined, "People's Republic of Arland"],
    ['Paris Commune', 'Paris Commune'],
  ])('whose event names the rebels %j brings forth the %s', (rebelName, expected) => {
    const { game, a } = createTestWorld();
    // The case with an event name also gives the parent country a name key, so the event's name
    // has to win over it. With neither, the name is built from the ideology and the parent's name.
    a.nameKey = rebelName ? 'france' : null;
    game.startCivilWarFromEvent(a, Communist, 0.5, { rebelName, rebelTemplateIndex: 0 });
    const rebels = newest(game);
    expect(getLocalizedCountryName(rebels, getEnglishStrings())).toBe(expected);
    expect(rebels.aiName).toBe(rebelName ?? a.name);
  });

  it('gives a fallen country that rises again the technologies of the land it rises in', () => {
    const { game, a, d } = createTestWorld();
    game.techProcessor.applyTechToCountry(a, game.techProcessor.getTech(101));
    // The country must have fallen before the split, so that passing its id revives it instead of
    // creating a new one. It then takes over the technology of a, in whose land it rises.
    game.destroyCountry(d);
    game.startCivilWarFromEvent(a, Communist, 0.5, { rebelCountryId: d.id });
    expect([d.isCapitulated, [...d.techsUnlockedIdSet]]).toEqual([false, [101]]);
  });

  it('sets later rebels against the earlier ones too', () => {
    const { game, a } = createTestWorld();
    // A tiny support leaves the government enough land to be split a second time.
    game.startCivilWarFromEvent(a, Communist, 0.01);
    const first = newest(game);
    game.startCivilWarFromEvent(a, Fascist, 0.01);
    expect(idsOf(newest(game).countriesAtWarWithSet)).toEqual([a.id, first.id]);
  });

  // Ranks 1 to 5 are the near units and 6 to 10 the far ones. A support of 0.8 asks for eight
  // units: the first pass takes 1, 3, 5, 7 and 9, and a second pass takes every second one of the
  // remaining 2, 4, 6, 8 and 10, which gives 2, 6 and 10.
  it.each([
    [0.5, [1, 3, 5, 7, 9]],
    [0.8, [1, 3, 5, 7, 9, 2, 6, 10]],
  ])('takes every second unit at a support of %d, nearest first', (support, ranks) => {
    const { game, a, b, at } = createTestWorld();
    const far = Array.from({ length: 5 }, () => recruit(a, 'infantry', at(1, 2)));
    const near = Array.from({ length: 5 }, () => recruit(a, 'infantry', at(0, 0)));
    // The far units are passed first, so the expected order can come about only if the split sorts
    // by distance.
    game.splitUnitsForCivilWar([...far, ...near], support, at(0, 0), b);
    expect([...b.unitSet].map((unit) => [...near, ...far].indexOf(unit) + 1)).toEqual(ranks);
  });

  it.each([
    ['the rebels', 0.01],
    ['the government', 0.99],
  ])('leaves %s their only province, whose garrison joins them', (_, support) => {
    const { game, a } = createTestWorld();
    a._isHuman = true;
    // With three units everywhere, the count of 3 at the end proves that the garrison goes with
    // the land: one per cent of 18 units would not even be one.
    for (const province of a.provinceSet) for (let i = 0; i < 3; i++) recruit(a, 'infantry', province);
    game.startCivilWarFromEvent(a, Communist, support, { playerJoinsRebels: false });
    // Sorting by size picks the side with the single province, whether that is the rebels or the
    // government.
    const [small] = [a, newest(game)].sort((one, other) => one.provinceSet.size - other.provinceSet.size);
    expect([small?.provinceSet.size, small?.unitSet.size, small?.isCapitulated]).toEqual([1, 3, false]);
  });

  it('keeps a fighter with its carrier', () => {
    const { game, a, at } = createTestWorld();
    recruit(a, 'aircraftCarrier', at(0, 3));
    game.startCivilWarFromEvent(a, Communist, 0.5);
    // One recruited carrier brings its fighter along as a second unit. Half of two would be one,
    // so the pair has to be moved as a whole.
    expect([...newest(game).unitSet].map(({ type }) => type)).toEqual(['aircraftCarrier', 'carrierFighter']);
  });

  it('calls the rebels’ troops home from the government’s allies, but for those that have no way there', () => {
    const { game, a, b, d, at } = createTestWorld();
    for (const ally of [b, d]) game.diplomacyProcessor.addNewAlliance(a, ally);
    a._isHuman = true;
    const [guest, islander] = [recruit(a, 'infantry', at(3, 0)), recruit(a, 'infantry', at(1, 4))];
    game.startCivilWarFromEvent(a, Communist, 0.8);
    const rebels = newest(game);
    runTicks(game, 2000);
    expect([guest, islander].map((unit) => [unit.ownerCountry.id, unit.isAlive, unit.isExiled])).toEqual(
      Array(2).fill([rebels.id, true, false]),
    );
    // The guest has walked back to rebel land. The islander still stands in d's province, alive
    // and not exiled, since being unable to leave must not cost the unit.
    expect([guest, islander].map((unit) => unit.currentProvince.ownerCountry?.id)).toEqual([rebels.id, d.id]);
  });

  it('may swallow a small computer-run country, but never the last province of a player', () => {
    const computer = createTestWorld();
    computer.game.startCivilWarFromEvent(computer.d, Fascist, 0.9);
    expect([computer.d.isCapitulated, computer.game.WARS.getCount()]).toEqual([true, 0]);

    const { game, d } = createTestWorld();
    Object.assign(d, { isHuman: true, name: 'Player' });
    game.startCivilWarFromEvent(d, Fascist, 0.9);
    // The player moves over to the rebels and takes his name with him, while the remnant is
    // computer-run again under its own name.
    expect([d.provinceSet.size, d.isHuman, d.name]).toEqual([1, false, 'Dunmore']);
    expect([newest(game).isHuman, newest(game).name]).toEqual([true, 'Player']);
  });

  it('is a peaceful change in a country too small to split', () => {
    const { game, a, d, at } = createTestWorld();
    game.changeProvinceOwner(at(1, 4), a);
    // Colour 0 is a valid choice, so the flag data must not be treated as missing because the
    // value is falsy.
    game.startCivilWarFromEvent(d, Fascist, 0.5, { flagData: { firstColor: 0 } });
    expect([d.ideology, d.flagData.firstColor, game.WARS.getCount()]).toEqual([Fascist, 0, 0]);
  });

  it('is fought to its end, and the winner inherits the fleet, the puppets and the conquests', () => {
    const { game, a, d, at } = createTestWorld({ puppets: [{ masterCountryId: 101, puppetCountryId: 104 }] });
    game.changeProvinceOwner(at(6, 0), a);
    game.startCivilWarFromEvent(a, Communist, 0.5);
    const rebels = newest(game);
    // Without an AI the rebel army moves on the orders given below and on nothing else.
    game.removeCountryAiActor(rebels);
    const ship = recruit(a, 'warship', at(0, 3));
    // The defender is there so that at least one battle has to be won on the way.
    recruit(a, 'infantry', present([...a.provinceSet][0]));
    const army = Array.from({ length: 4 }, () => recruit(rebels, 'tank', present([...rebels.provinceSet][0])));

    // The tick limit turns a stalemate into a failed expectation instead of an endless loop.
    while (!a.isCapitulated && game.gameTickCounter < 20_000) {
      const isOnFront = (province: Province) =>
        province.connectingProvinces.some((next) => next.ownerCountry === rebels);
      const target = [...a.provinceSet].find(isOnFront);
      // Units still on the march keep their target; a new order goes to those that have arrived.
      const idle = army.filter((unit) => !unit.targetProvince);
      const order = { type: actionTypes.UNIT_MOVE, countryTakingActionId: rebels.id, unitsIdList: idsOf(idle) };
      runTicks(game, 200, target ? [{ ...order, targetProvinceId: target.id }] : []);
    }

    // Seven provinces are the six original ones plus the conquest at (6, 0).
    expect([a.isCapitulated, rebels.provinceSet.size, game.WARS.getCount()]).toEqual([true, 7, 0]);
    expect(rebels.gameplayStats.battlesWon).toBeGreaterThan(0);
    expect([ship.ownerCountry.id, d.puppetMasterCountry?.id]).toEqual([rebels.id, rebels.id]);
  });
});

describe('a puppet that the winner of a civil war inherits', () => {
  /** The puppet is at war with Borvia and Cassia, the rebels only with the first. */
  function winCivilWar(prepare: (rebels: Country, puppet: Country) => void = () => {}) {
    const { game, a, b, c, d } = createTestWorld({ puppets: [{ masterCountryId: 101, puppetCountryId: 104 }] });
    game.startCivilWarFromEvent(a, Communist, 0.5);
    const rebels = newest(game);
    startWar(rebels, b);
    for (const enemy of [b, c]) game.diplomacyProcessor.addSideWar(enemy, d);
    // Runs after the wars are set up and before the loser capitulates, so a test can add a last
    // condition that the inheritance has to respect.
    prepare(rebels, d);
    game.capitulateCivilWarLoser(rebels, a);
    return { rebels, b, c, d };
  }

  it('keeps only the wars and embargoes that its new master shares, since he alone can end them', () => {
    const { rebels, b, d } = winCivilWar();
    expect(d.puppetMasterCountry?.id).toBe(rebels.id);
    expect([idsOf(d.countriesAtWarWithSet), idsOf(d.countriesEmbargoingSet)]).toEqual([[b.id], [b.id]]);
  });

  it('goes free with all its wars if it has fought him', () => {
    // startWar fits the callback as it is: it is called with the rebels and the puppet, and so
    // makes the two enemies.
    const { rebels, b, c, d } = winCivilWar(startWar);
    expect([d.puppetMasterCountry, idsOf(d.countriesAtWarWithSet)]).toEqual([null, idsOf([b, c, rebels])]);
  });
});

describe('an ideology reform', () => {
  const begin = (countryTakingActionId: number, targetIdeology: number): GameAction => ({
    type: actionTypes.BEGIN_IDEOLOGY_REFORM,
    countryTakingActionId,
    targetIdeology,
  });

  // All cases share a world in which 101 is the master and 104 its puppet, so the first three are
  // refused for their target and the last for its sender.
  it.each([
    ['to the same ideology', 101, Democratic],
    ['to ideology 0', 101, 0],
    ['to ideology 5', 101, 5],
    ['by a puppet', 104, Fascist],
  ])('is refused %s', (_why, id, target) => {
    const { game } = createTestWorld({ puppets: [{ masterCountryId: 101, puppetCountryId: 104 }] });
    game.processActions([begin(id, target)]);
    expect(game.COUNTRIES.get(id)?.ideologyReform).toBeNull();
  });

  it('can be cut short by a civil war, whose rebels fly the chosen flag', () => {
    const { game, a } = createTestWorld();
    const colors = { flagFirstColor: 0, flagSecondColor: 2, flagThirdColor: 3, flagFourthColor: 4 };
    const images = {
      flagUnderIconName: '',
      flagIconName: 'icon_plus',
      flagOverIconName: '',
      flagHistoricalFlagName: '',
    };
    // The reform has to begin first in the batch, because the flag is stored for a reform under
    // way.
    game.processActions([
      begin(a.id, Fascist),
      { type: actionTypes.SET_IDEOLOGY_REFORM_FLAG, countryTakingActionId: a.id, ...colors, ...images },
    ]);
    const reform = present(a.ideologyReform);
    expect(reform.ticksElapsed).toBeGreaterThanOrEqual(72);
    // Progress is set by hand to save the ticks. At three quarters the rebels are expected to hold
    // four of the six provinces.
    reform.ticksElapsed = 0.75 * reform.totalTicks;

    game.processActions([{ type: actionTypes.START_CIVIL_WAR, countryTakingActionId: a.id }]);

    expect([a.ideologyReform, newest(game).provinceSet.size]).toEqual([null, 4]);
    expect(newest(game).flagData).toMatchObject({ firstColor: 0, underIconName: null, iconName: 'icon_plus' });
  });
});

describe('a formable nation', () => {
  const provincesIdList = [0, 1, 2].flatMap((row) => [0, 1, 2].map((column) => provinceAt(column, row)));
  const union = { id: 300, name: 'Union', landColor: '#112233', ideology: Democratic, provincesIdList };
  const proclaim = (formableId: number): GameAction[] => [
    { type: actionTypes.FORM_NATION, countryTakingActionId: 101, formableId },
  ];

  // Four fifths of nine provinces are 7.2, so eight are needed. Country a starts with six of them:
  // the first proclamation comes at seven and fails, the later one at eight succeeds.
  it('is proclaimed once, by a country of its ideology that holds four fifths of it', () => {
    const { game, a, at } = createTestWorld({ formableCountries: [union, { ...union, id: 301, ideology: Fascist }] });
    game.changeProvinceOwner(at(2, 0), a);
    game.processActions(proclaim(300));
    game.changeProvinceOwner(at(2, 1), a);
    // Enough land is held by now, so these two fail for other reasons: 301 belongs to another
    // ideology, and the country's own id names no formable nation.
    game.processActions([...proclaim(301), ...proclaim(a.id)]);
    expect(game.formedFormableIdSet.size).toBe(0);

    game.processActions([...proclaim(300), ...proclaim(300)]);

    expect([a.id, a.name, a.landColor, at(0, 0).devastation]).toEqual([101, 'Union', 0x112233, 0.25]);
    // The new nation's whole area becomes core land, but the record of the starting cores stays at
    // six.
    expect([a.coreProvinceSet.size, a.startingCoreProvinceIdSet.size]).toEqual([9, 6]);
  });
});
