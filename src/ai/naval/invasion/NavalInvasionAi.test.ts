/*
 * These tests play landings from the sea in a small test world and check what the invasion planner
 * decides, reserves and releases. Two builders set the scene: one makes a country strong enough to
 * want an invasion, the other splits its ports between two seas. The first test runs the whole
 * course through game ticks, while the others call single planner steps directly or write the
 * plan's fields by hand. Random draws are fixed wherever a score or a pick would otherwise vary.
 */
import { expect, test } from 'vitest';
import { ResumeCheck } from '@/server/testing/ResumeCheck';
import { buildBase, recruit, startWar } from '@/simulation/testing/testForces';
import { createTestMap } from '@/simulation/testing/testMap';
import { createTestWorld } from '@/simulation/testing/testWorld';
import { fixDraws, recruitMany, takeCommand } from '../../testing/commanders';
import { navalInvasionStates } from './plan';

/** One country holds the whole mainland, and is at war with the island. */
function createEmpire({ troops = 9, landingCraft = 5 } = {}) {
  // The planner refuses a country with fewer than 15 provinces, without a port, without a war or
  // without landing craft unlocked, so the set-up has to meet all four conditions.
  const world = createTestWorld();
  const { game, a, b, c, d, at } = world;
  for (const province of [...b.provinceSet, ...c.provinceSet]) game.changeProvinceOwner(province, a);
  const port = at(1, 2);
  buildBase('port', port);
  a.supplies = a.manpower = a.money = 1e6;
  for (const item of a.buildableItems) if (item.value === 'landingCraft') item.isTechUnlocked = true;
  recruitMany(troops, a, 'infantry', at(0, 1));
  recruitMany(landingCraft, a, 'landingCraft', port);
  recruitMany(4, a, 'warship', at(4, 3));
  startWar(a, d);
  // With the troop target equal to the troops recruited, the troop factor can reach 1, and a naval
  // score of 1 keeps the navy factor from lifting the rating above 1.
  Object.assign(a.stats, { targetLandTroops: troops, countryNavalPowerScore: 1 });
  const { navalInvasionAi } = takeCommand(a);
  const countReserved = () => [...a.unitSet].filter((unit) => unit.aiReservedNavalInvasion).length;
  return { ...world, port, planner: navalInvasionAi, countReserved };
}

/** One country has ports on two seas, and no way from the one to the other. */
function createPartedSeas() {
  const world = createTestWorld();
  const { game, a, at } = world;
  const [port, farPort] = [at(0, 2), at(5, 0)];
  // So small a range leaves ships in one port no way to the other, and the tests below rely on
  // that.
  a.navalRangeModifier = 0.01;
  game.changeProvinceOwner(farPort, a);
  buildBase('port', port, farPort);
  return { ...world, port, farPort };
}

test('an island is invaded from preparation to landing, alike in a world saved at every turn of it', () => {
  const { game, a, d, at, planner, countReserved } = createEmpire();
  recruit(d, 'infantry', at(1, 4));
  // Against an enemy score of 1 or less the odds are 4, whose root of 2 is clamped to 1.5. The
  // wish then no longer hangs on noise of at most 0.05.
  a.stats.countryNavalPowerScore = 4;
  takeCommand(d);
  const check = new ResumeCheck(game, createTestMap());
  const stages: string[] = [];
  // The tick limit ends the loop if the invasion stalls, and the comparison of stages then fails
  // instead of hanging.
  while (game.gameTickCounter < 20000 && stages.length < 4) {
    check.onTick();
    // The state number alone would not show the moment when the force has gathered off its port,
    // because the state stays 2 from launch to landing.
    const stage = `${planner.navalInvasionState}${planner.navalInvasionPrepStats.haveUnitsDisembarked ? ' at sea' : ''}`;
    if (stage === stages.at(-1)) continue;
    stages.push(stage);
    check.saveAndResume();
  }
  // The list opens with '1', so preparation has to start within the first tick. The last entry has
  // lost ' at sea' because the reset swaps in a blank plan.
  expect(stages).toEqual(['1', '2', '2 at sea', '0']);
  expect([at(1, 4), at(2, 4)].map((province) => province.ownerCountry)).toContain(a);
  expect(countReserved()).toBe(0);
});

test('with all else equal the lot decides, and a failure cools the wish for half a year', () => {
  const { game, d, planner } = createEmpire();
  // A draw of 0.49 adds 0.1 * (0.49 - 0.5) = -0.001 to the score and 0.51 adds +0.001. With a
  // rating of 1 this alone settles which side of the threshold the score falls on.
  const wantsTo = (draw: number) => {
    fixDraws(game, draw);
    return planner.evaluateShouldDoNavalInvasion() === d;
  };
  game.gameTickCounter = 0;
  expect([wantsTo(0.49), wantsTo(0.51)]).toEqual([false, true]);
  // Preparing sets the target country, and resetting while the target land is still the enemy's
  // records a failure at tick 0.
  planner.prepForNavalInvasion(d);
  planner.resetNavalInvasion();
  // Tick 8000 is still inside the timeout, and even a draw of 0.99, worth about +0.049, does not
  // make up for the squared timeout factor.
  game.gameTickCounter = 8000;
  expect(wantsTo(0.99)).toBe(false);
  game.gameTickCounter = 9257;
  expect(wantsTo(0.51)).toBe(true);
});

test('at most half the army goes, and waiting for its landing craft costs no time', () => {
  const { game, a, d, at, port, planner, countReserved } = createEmpire({ landingCraft: 4 });
  recruitMany(3, d, 'infantry', at(1, 4));
  fixDraws(game, 0.5);
  planner.prepForNavalInvasion(d);
  // Half of 9 troops is 4.5, which caps the larger number that three defenders would call for.
  expect(planner.navalInvasionPrepStats.minimumLandingCraftRequiredCount).toBe(4.5);
  // Four craft are fewer than 4.5, so the pass ends before it reserves anything or touches the
  // timer.
  expect([countReserved(), planner.navalInvasionPrepTimer]).toEqual([0, planner.maxPrepTime]);

  recruit(a, 'landingCraft', port);
  planner.prepForNavalInvasion(d);
  // Five craft satisfy 4.5, which is rounded up to 5 troops and 5 craft, 10 units in all. The
  // infantry is not yet in port, so this pass uses up one tick period.
  expect([countReserved(), planner.navalInvasionPrepTimer]).toEqual([10, planner.maxPrepTime - planner.tickFrequency]);
});

test.each<[string, (empire: ReturnType<typeof createEmpire>) => unknown]>([
  ['its port is lost', ({ game, port, d }) => game.changeProvinceOwner(port, d)],
  ['the war ends', ({ a }) => a.countriesAtWarWithSet.clear()],
  ['time runs out', ({ planner }) => Object.assign(planner, { navalInvasionPrepTimer: 0 })],
])('a preparation lets its units go when %s', (_, mishap) => {
  const empire = createEmpire();
  const { game, d, planner, countReserved } = empire;
  planner.prepForNavalInvasion(d);
  // With no defenders the force is the minimum of 4, below the cap of 4.5, so 4 troops and 4 craft
  // are reserved. The fleet is not called until these have gathered.
  expect(countReserved()).toBe(8);
  mishap(empire);
  // The planner has to be due at this tick, or onTick would return before it notices the mishap.
  game.gameTickCounter = 0;
  planner.onTick();
  expect([planner.navalInvasionState, countReserved()]).toEqual([navalInvasionStates.notStarted, 0]);
});

test('a sea that only an ally’s port brings into range is no goal unless the landing craft find a way there', () => {
  const { game, a, b, c, at } = createTestWorld();
  buildBase('port', at(1, 2), at(3, 2));
  game.diplomacyProcessor.addNewAlliance(a, b);
  startWar(a, c);
  const force = ['infantry', 'landingCraft', 'warship'].map((type) => recruit(a, type, at(1, 3)));
  const { navalInvasionAi: planner } = takeCommand(a);
  // The names follow the order of the recruited types, so each unit lands in its own list. All
  // three lists must be filled, or the crossing ends for missing state.
  const [reservedLandUnitIds, reservedLandingCraftIds, reservedNavyFleetIds] = force.map(({ id }) => [id]);
  const plan = { reservedLandUnitIds, reservedLandingCraftIds, reservedNavyFleetIds, targetCountry: c };
  Object.assign(planner.navalInvasionPrepStats, plan, {
    startingPortProvince: at(1, 2),
    targetWaterProvince: at(4, 2),
  });

  // The check inside holds for both modifiers: the target sea stays in range each time. What
  // changes between 1 and 0.06 is therefore the way there and not the range.
  const seeWay = (rangeModifier: number) => {
    a.navalRangeModifier = rangeModifier;
    game.calculateCountryNavalReachableProvinceSet(a);
    expect(a.provincesWithinNavalRangeSet).toContain(at(4, 2));
    return [planner.chooseProvincesToInvade(c.provinceSet) !== null, planner.processOngoingNavalInvasion() === null];
  };
  expect(seeWay(1)).toEqual([true, true]);
  expect(seeWay(0.06)).toEqual([false, false]);
});

test('a force may cross every sea beside its port', () => {
  const { game, b, c, d, at } = createTestWorld();
  buildBase('port', at(3, 2));
  const craft = recruit(b, 'landingCraft', at(3, 2));
  const { navalInvasionAi: planner } = takeCommand(b);
  // The choice of a beach needs a reserved landing craft, since its reach decides which seas are
  // open, and the port tells where it sets out.
  const plan = { reservedLandingCraftIds: [craft.id], startingPortProvince: at(3, 2) };
  Object.assign(planner.navalInvasionPrepStats, plan);
  fixDraws(game, 0);
  const goals = [c, d].map(({ provinceSet }) => planner.chooseProvincesToInvade(provinceSet));
  expect(goals).toEqual([at(4, 0), at(1, 3)]);
});

test('an invasion neither counts nor awaits vessels that have no way to its port', () => {
  const { a, at, port, farPort } = createPartedSeas();
  const places = [farPort, port, at(0, 3)];
  // The leading comma drops the vessel in the far port, so the lists hold just the two that can
  // reach the port.
  const [, ...ships] = places.map((province) => recruit(a, 'warship', province));
  const [, ...crafts] = places.map((province) => recruit(a, 'landingCraft', province));
  const { navalInvasionAi: planner, navalUnitsAi } = takeCommand(a);
  // Fleets are read from the naval units planner, so it has to form them before any can be
  // reserved.
  navalUnitsAi.command();
  // Three craft are asked for although two can come, so the missing third is due to its route and
  // not to the cut at the required number.
  const plan = { startingPortProvince: port, minimumLandingCraftRequiredCount: 3 };
  Object.assign(planner.navalInvasionPrepStats, plan);
  expect(planner.calculateLandingCraftCount()).toBe(2);
  planner.reserveLandingCraftsForInvasion(port);
  planner.reserveNavyFleetForInvasion(port);
  expect([planner.reservedLandingCrafts, planner.reservedNavyFleet]).toEqual([crafts, ships]);
});

test('a force sails alone while all warships lie in other seas, but not into danger', () => {
  const { game, a, d, at, port, farPort } = createPartedSeas();
  startWar(a, d);
  const [troops, craft, ship] = ['infantry', 'landingCraft', 'warship'].map((type) =>
    recruit(a, type, type === 'warship' ? farPort : port),
  );
  const { navalInvasionAi: planner, navalUnitsAi } = takeCommand(a);
  const plan = { reservedLandUnitIds: [troops!.id], reservedLandingCraftIds: [craft!.id], targetCountry: d };
  Object.assign(planner.navalInvasionPrepStats, plan, { startingPortProvince: port, targetWaterProvince: at(0, 3) });
  // Each call forms the fleets anew and decides again whether the force may go without escort. If
  // it may not, the empty fleet list ends the crossing with a reason.
  const setsOut = () => {
    navalUnitsAi.command();
    planner.reserveNavyFleetForInvasion(port);
    return planner.processOngoingNavalInvasion() === null;
  };
  expect(setsOut()).toBe(true);
  // A unit lost in the target sea marks that water as dangerous, which rules out sailing alone
  // until the danger has lapsed.
  game.destroyUnit(recruit(a, 'infantry', at(0, 3)));
  expect(setsOut()).toBe(false);
  game.gameTickCounter += planner.navalInvasionTimeoutTicks;
  expect(setsOut()).toBe(true);
  // Sailing alone requires that warships exist somewhere. Without this last ship the country has
  // no fleet at all, and the force stays.
  game.destroyUnit(ship!);
  expect(setsOut()).toBe(false);
});
