/*
 * Plays journeys on the full built-in map with the 1936 scenario, where straits, long sea routes
 * and canals occur with their real neighbours. Each test looks up provinces by condition or name,
 * adds the bases the route needs, and lets travel carry a unit to its target. The returned way is
 * then checked for the kind of provinces it crosses.
 */
import { beforeEach, expect, it } from 'vitest';
import type { GameProcessor } from '../GameProcessor';
import { type Province, RIVER_CANAL_IDS } from '../provinces/Province';
import { readBuiltInMap, readBuiltInScenario } from '../testing/builtInWorld';
import { buildBase, order, recruit, runUntil, startWar } from '../testing/testForces';
import { createEmptyWorld, present } from '../testing/testWorld';
import type { Unit } from '../units/Unit';
import { distanceBetween, isWater } from './terrain';

let game: GameProcessor;

beforeEach(() => {
  game = createEmptyWorld(readBuiltInMap());
  game.loadMapConfiguration({ ...readBuiltInScenario('1936'), events: [], enableRandomCivilWars: false });
  for (const country of game.COUNTRIES) country.isHuman = true;
});

const britain = () => present([...game.COUNTRIES].find(({ name }) => name === 'United Kingdom'));
const findProvince = (condition: (province: Province) => unknown) => present(game.provincesByIndex.find(condition));

/** Orders the unit there, waits until it has arrived and returns the way it took. */
function travel(unit: Unit, target: Province): Province[] {
  order(unit, target);
  // Copied before the clock runs, because arrival shifts every finished step off the unit's own
  // targetPath.
  const path = [...present(unit.targetPath)];
  runUntil(game, () => unit.isStationary);
  expect(unit.currentProvince.name).toBe(target.name);
  return path;
}

it('an army crosses a strait on foot', () => {
  // The keys of waterLinkMap are the opposite shores. Asking for the same owner keeps war and
  // foreign borders out of the test.
  const acrossFrom = (shore: Province) =>
    [...shore.waterLinkMap.keys()].find((other) => other.ownerCountry === shore.ownerCountry);
  const shore = findProvince((province) => province.ownerCountry && acrossFrom(province));
  const target = present(acrossFrom(shore));
  // The path holds just the far shore: the water between is looked up in waterLinkMap and is not a
  // step.
  expect(travel(recruit(present(shore.ownerCountry), 'infantry', shore), target)).toEqual([target]);
});

it('an army sails, and an air wing is ferried, from Britain to a distant colony', () => {
  const home = findProvince(({ name }) => name === 'London');
  const colony = findProvince(
    (each) => each.ownerCountry === britain() && each.isCoastalProvince && distanceBetween(home, each) > 2000,
  );
  const harbour = present(
    game.findClosestProvinceByCondition(home, (each) => each.isOwnable && each.isCoastalProvince),
  );
  // Without a port at the colony, troops stepping ashore would need a landing craft to be
  // reserved.
  buildBase('port', harbour, colony);
  buildBase('airport', home, colony);

  expect(travel(recruit(britain(), 'tank', home), colony).filter(isWater).length).toBeGreaterThan(3);
  const wing = recruit(britain(), 'fighter', home);
  travel(wing, colony);
  expect([wing.airportProvince?.name, wing.isExiled]).toEqual([colony.name, false]);
});

it.each(RIVER_CANAL_IDS)('a fleet passes canal %i unless an enemy holds its bank', (id) => {
  const canal = present(game.PROVINCES.get(id));
  const seas = canal.connectingProvinces.filter(isWater);
  const start = present(seas[0]);
  // The two seas must not touch, or the fleet could go from one to the other without the canal.
  const end = present(seas.find((sea) => sea !== start && !sea.connectingProvinces.includes(start)));
  const [bank, otherBank] = present(canal.linksLandProvinces);
  game.changeProvinceOwner(bank, britain());
  buildBase('port', bank);
  const ship = recruit(britain(), 'warship', start);
  expect(travel(ship, end).includes(canal)).toBe(true);

  const enemy = present([...game.COUNTRIES].find(({ name }) => name === 'Italy'));
  // The enemy gets one bank while Britain keeps the other, so a single hostile bank has to be
  // enough to close the canal.
  game.changeProvinceOwner(otherBank, enemy);
  startWar(enemy, britain());
  // The ship now lies at the far end, so the search starts there and asks for the canal itself; an
  // empty path means no way in.
  expect(game.pathfinder.findPath(ship, end, canal)).toEqual([]);
});
