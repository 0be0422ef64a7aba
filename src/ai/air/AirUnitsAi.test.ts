/*
 * Tests how aircraft are chosen, shared out and grounded, on small worlds with an airport at (1,
 * 1). Most tests take command of a country and call the planner's methods directly, then compare
 * the destinations or the planner's sets with hand-worked values. The last one builds the planner
 * from plain objects, as for a player's air army, and also checks that the serialised game stays
 * the same.
 */
import { expect, test } from 'vitest';
import { countOf } from '@/simulation/foundations/collections';
import { idsOf } from '@/simulation/foundations/values';
import { buildBase, recruit, runUntil, startWar } from '@/simulation/testing/testForces';
import { createTestWorld } from '@/simulation/testing/testWorld';
import { fixDraws, recruitMany, takeCommand, takeDestinations } from '../testing/commanders';
import { AirUnitsAi } from './AirUnitsAi';

function createAirfield() {
  const world = createTestWorld();
  buildBase('airport', world.at(1, 1));
  return { ...world, airfield: world.at(1, 1) };
}

test('fighters spread over the enemy’s troops by their numbers; the shaken and the reserved stay', () => {
  const { game, a, b, at, airfield } = createAirfield();
  const front = [at(2, 0), at(2, 1), at(2, 2)];
  for (const [place, province] of front.entries()) recruitMany([5, 3, 2][place] ?? 0, b, 'infantry', province);
  recruitMany(7, a, 'fighter', airfield);
  recruit(a, 'fighter', airfield, { morale: 1 });
  recruit(a, 'fighter', airfield, { aiReservedNukeEscort: true });
  startWar(a, b);
  const { airUnitsAi } = takeCommand(a);
  // Pinned because the constructor draws it from 1 up to 1.5. With 1.2, seven fighters get ceil(7
  // × 1.2 / 3) = 3 places; 1.4 would already give 4.
  airUnitsAi.unitSpreadOutFactor = 1.2;

  airUnitsAi.assignAvailableAirUnits(a.unitSet);
  const destinations = [...takeDestinations(game).values()];
  // Exact shares of 7 by 5, 3 and 2 would be 3.5, 2.1 and 1.4, which have to come out as whole
  // wings.
  expect(front.map((province) => countOf(destinations, (each) => each === province))).toEqual([4, 2, 1]);
});

test('bombers go for industry, and shun it where they see it defended', () => {
  const { game, a, b, at, airfield } = createAirfield();
  at(2, 0).buildings.goodsFactory = 4;
  at(3, 1).buildings.goodsFactory = 3;
  const bomber = recruit(a, 'bomber', airfield);
  startWar(a, b);
  const { airUnitsAi } = takeCommand(a);
  const chooseTarget = () => {
    airUnitsAi.assignAvailableAirUnits(a.unitSet);
    return takeDestinations(game).get(bomber)?.id;
  };
  expect(chooseTarget()).toBe(at(2, 0).id);
  // Both sites get the same number of guns, so the case turns on which of them the bombers' side
  // can see.
  for (const province of [at(2, 0), at(3, 1)]) recruitMany(3, b, 'antiAir', province);
  expect(chooseTarget()).toBe(at(3, 1).id);
});

test('bombing ranks a neighbour before a stronger enemy, and each rank weighs half', () => {
  const { a, b, c, d } = createAirfield();
  const actor = takeCommand(a);
  // Set by hand, as no diplomacy step runs here to fill it.
  actor.neighbourSet = new Set([b]);
  d.stats.countryPowerScore = 10;
  // The weights come back in the order of the input: c is ranked third, d second and the neighbour
  // b first.
  expect(actor.airUnitsAi.getBomberTargetCountryWeights([c, d, b]).map(([, weight]) => weight)).toEqual([0.25, 0.5, 1]);
});

test('a battered wing is grounded after its retreat until it is mended, and the rest draw together', () => {
  const { game, a, at, airfield } = createAirfield();
  const wing = recruit(a, 'fighter', at(0, 1));
  const { airUnitsAi } = takeCommand(a);
  // Uses up the planner's first walk over all units. Unless mods are enabled, the later retreat is
  // then found only if the planner is told of it.
  airUnitsAi.processRepairingUnits();
  // Leaves about 0.3 of its strength, under the 0.4 below which a returning wing is grounded
  // whatever the draw.
  wing.killManpower(0.7 * wing.maxManpower);
  game.setUnitsPath([wing], [airfield], true);
  runUntil(game, () => airUnitsAi.repairingUnitSet.has(wing));
  // One returned wing costs 0.12. The matcher's default tolerance of 0.005 leaves room for a
  // single recovery of 0.004.
  expect(airUnitsAi.unitSpreadOutFactor).toBeCloseTo(airUnitsAi.unitSpreadOutMax - 0.12);

  // A draw of 0.5 puts the release at 1 - 0.2 × 0.5 = 0.9 of full strength, between the two values
  // tried. The lower must come first, since a released wing is not put back.
  fixDraws(game, 0.5);
  const isGroundedAt = (strength: number) => {
    wing.strengthFraction = strength;
    airUnitsAi.processRepairingUnits();
    return airUnitsAi.repairingUnitSet.has(wing);
  };
  expect([isGroundedAt(0.89), isGroundedAt(0.91)]).toEqual([true, false]);
});

test('a player’s air army plans against its one target, and leaves no trace in the world', () => {
  const { game, a, b, at, airfield } = createAirfield();
  at(3, 1).buildings.goodsFactory = 3;
  const bombers = recruitMany(1, a, 'bomber', airfield);
  const orders: unknown[] = [];
  const automation = new AirUnitsAi(
    { gameProcessor: game, country: a, constructionRng: { quick: () => 0.5 } },
    { moveTroops: (...order) => orders.push(order) },
  );
  const before = JSON.stringify(game.serializeFullGameState());

  // The own country as target means defence, which gives bombers nothing to attack.
  automation.assignUnitsForCountry(bombers, a);
  expect(orders).toEqual([]);
  // No war is declared: b counts as the enemy only for the length of this pass.
  automation.assignUnitsForCountry(bombers, b);
  expect(orders).toEqual([[idsOf(bombers), at(3, 1).id]]);
  // Would fail if the pass drew from the game's saved generators instead of its own.
  expect(JSON.stringify(game.serializeFullGameState())).toBe(before);
});
