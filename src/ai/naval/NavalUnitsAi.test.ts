/*
 * Runs the naval AI on a small test world and checks the orders its ships receive, as well as the
 * retreat log and the map of dangerous seas. Most tests build one navy at war, change the world by
 * hand, run a planning pass and read where a ship is bound.
 */
import { expect, test } from 'vitest';
import { buildBase, order, recruit, startWar } from '@/simulation/testing/testForces';
import { createTestWorld } from '@/simulation/testing/testWorld';
import { fixDraws, recruitMany, takeCommand, takeDestinations } from '../testing/commanders';
import type { Fleet } from './fleets';
import { RetreatLog } from './RetreatLog';

function createNavy() {
  const world = createTestWorld();
  const { game, a, d, at } = world;
  const port = at(1, 2);
  buildBase('port', port);
  startWar(a, d);
  const ship = recruit(a, 'warship', at(0, 3));
  const { navalUnitsAi, waterDangerMap } = takeCommand(a);
  // With draws fixed at 0.5, a fleet at war leaves port from a mean strength of 0.6 + 0.4 × 0.5 =
  // 0.8.
  fixDraws(game, 0.5);
  const command = (unit = ship) => {
    navalUnitsAi.command();
    return takeDestinations(game).get(unit)?.id;
  };
  return { ...world, port, ship, navalUnitsAi, waterDangerMap, command };
}

test('a fleet hunts a convoy that it can see, and goes home when it is damaged', () => {
  const { a, d, at, port, ship, command } = createNavy();
  recruit(d, 'infantry', at(3, 3));
  // The convoy is already at sea here. Only its visibility changes before the next pass.
  expect(command()).not.toBe(at(3, 3).id);
  a.visibleProvincesSet.add(at(3, 3));
  expect(command()).toBe(at(3, 3).id);
  ship.killManpower(ship.maxManpower / 2);
  expect(command()).toBe(port.id);
});

test('a fleet meets troops where they will put to sea, and a stray landing craft is sent home', () => {
  const { game, a, at, port, command } = createNavy();
  const craft = recruit(a, 'landingCraft', at(5, 3));
  game.changeProvinceOwner(at(2, 4), a);
  buildBase('port', at(2, 4));
  order(recruit(a, 'infantry', at(0, 0)), at(2, 4));
  expect(command()).toBe(port.portWaterProvince?.id);
  expect(command(craft)).toBe(at(2, 4).id);
});

test('home waters call for a patrol until a fleet has been there', () => {
  const { at, navalUnitsAi, command } = createNavy();
  const influenceAt = (column: number) => navalUnitsAi.patrolInfluenceMap.get(at(column, 3).id);
  for (let pass = 0; pass < 1000; pass++) command();
  // One pass of growth at the coast is 0.005 × 1.5 = 0.0075, and column 1 holds twice that.
  expect(influenceAt(0)).toBeCloseTo(0.0075, 5);
  expect(influenceAt(1)).toBeCloseTo(0.015, 5);
  // A thousand passes at 0.005 would add 5 even without the coastal factor, so the value has
  // stopped at its maximum of 4.
  expect(influenceAt(2)).toBe(4);
  expect(influenceAt(5)).toBeUndefined();
});

test('a ship that has fled rests in port, and a sunk one leaves its fleet', () => {
  const { game, a, port, ship, navalUnitsAi, command } = createNavy();
  const other = recruit(a, 'warship', port);
  // Deals both ships into a fleet, so that the sunk one has a fleet to leave.
  command();
  game.destroyUnit(ship);
  expect(navalUnitsAi.serialize().fleetsArray).toEqual([[other.id]]);
  expect(command(other)).toBeDefined();
  other.onFinishForcedRetreat();
  expect(command(other)).toBeUndefined();
});

test('a fleet that waits in port for its strength calls in those of its ships that lie at sea', () => {
  const { game, a, at, port, ship, command } = createNavy();
  // Recruited before the straggler so that it leads, since a fleet waits only if its leader is on
  // land. The mean strength of (0.1 + 1) / 2 = 0.55 is below the 0.8 needed to sail.
  recruit(a, 'warship', port, { strengthFraction: 0.1 });
  const straggler = recruit(a, 'warship', at(0, 3));
  game.destroyUnit(ship);
  expect(command(straggler)).toBe(port.id);
});

test('the rest grows with the square of retreats in a row', () => {
  const { ship } = createNavy();
  const log = new RetreatLog();
  const restAfterRetreatAt = (tick: number) => {
    log.record(ship, tick);
    return (log.serialize()[0]?.[1].cooldownUntilTick ?? 0) - tick;
  };
  // The base rest of 20 days is 1020 ticks, the window of 60 days 3060. A gap of 3059 makes a
  // second retreat (4 × 1020), one of 941 a third (9 × 1020), and one of exactly 3060 starts the
  // count again.
  expect([0, 3059, 4000, 7060].map(restAfterRetreatAt)).toEqual([1020, 4080, 9180, 1020]);
});

test('of two fleets that want one sea the nearer gets it, and the other takes its second choice', () => {
  const { game, a, at, ship, navalUnitsAi } = createNavy();
  const far: Fleet = [ship];
  const near: Fleet = [recruit(a, 'warship', at(4, 3)), ...recruitMany(3, a, 'warship', at(4, 3))];
  // Built afresh for each fleet, because losing a sea lowers the station's influence in place.
  const stations = () => [
    { province: at(5, 3), influence: 2 },
    { province: at(2, 3), influence: 1.5 },
  ];
  // The four near ships take 4 × 0.25 = 1 from the sea they win. For the far fleet it drops from 2
  // to 1, below the 1.5 of its second choice.
  navalUnitsAi.assignFleetsIteratively([far, near].map((fleet) => ({ fleet, stations: stations() })));
  const destinations = takeDestinations(game);
  expect(near.map((each) => destinations.get(each))).toEqual(near.map(() => at(5, 3)));
  expect(destinations.get(ship)).toBe(at(2, 3));
});

test.each([
  { strength: 0.59, marked: [] },
  { strength: 0.61, marked: [0, 1, 2, 3, 4] },
])('an enemy of $strength times the navy’s strength marks the seas $marked', ({ strength, marked }) => {
  const { game, d, at, waterDangerMap, command } = createNavy();
  // Fills the fleets. Without them the navy's strength would count as 0 and even the weaker enemy
  // would mark the seas.
  command();
  recruit(d, 'warship', at(1, 3), { strengthFraction: strength });
  game.gameTickCounter = 200;
  waterDangerMap.onTick();
  const findMarked = () => [0, 1, 2, 3, 4, 5].filter((column) => waterDangerMap.isDangerous(at(column, 3).id));
  // Marks set at tick 200 still hold 2313 ticks later and end on the next. No further scan runs,
  // so the comparison in isDangerous ends them, not the clean-up.
  game.gameTickCounter += 2313;
  expect(findMarked()).toEqual(marked);
  game.gameTickCounter++;
  expect(findMarked()).toEqual([]);
});
