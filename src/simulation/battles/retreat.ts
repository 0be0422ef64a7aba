import { gameConfig } from '../config/gameConfig';
import type { Country } from '../countries/Country';
import { someOf } from '../foundations/collections';
import type { GameProcessor } from '../GameProcessor';
import { unitCategories } from '../kinds';
import { pickRandom } from '../maths/random';
import { isBeyondReach, Journey } from '../movement/stepRules';
import { findNearest, hasPort, isLand, isWater } from '../movement/terrain';
import type { Province } from '../provinces/Province';
import type { Unit } from '../units/Unit';
import { isEnemyOf, isFriendOf, withAllies } from '../wars/allegiance';

/** Where a beaten or misplaced unit goes, and what becomes of one that has nowhere to go. */
export class Retreat {
  unitForceRetreat(this: GameProcessor, unit: Unit): void {
    if (!unit.isAlive) return;
    const { currentProvince: here, ownerCountry: owner } = unit;
    if (countAttempt(this, unit) > gameConfig.maxConsecutiveForcedRetreatAttempts) {
      console.warn(
        `[unitForceRetreat] Destroying ${owner.name} ${unit.type} (id ${unit.id}) stuck in a retreat loop at ${here.name}`,
      );
      this.destroyUnit(unit);
      return;
    }
    rememberLostProvince(this, unit);

    if (unit.category === unitCategories.LAND) retreatOverLand(this, unit);
    else if (unit.category === unitCategories.WATER) retreatOverSea(this, unit);
    else if (unit.carrierId === null) retreatTo(this, unit, findSafeAirfield(this, unit));
    else if (unit.carrier) retreatTo(this, unit, findRefugeAroundCarrier(this, unit, unit.carrier));
    else this.destroyUnit(unit);
  }

  /** Sends a unit home from where it has no right to be, through neutral land if need be. */
  exileUnit(this: GameProcessor, unit: Unit): void {
    unit.isExiled = true;
    this.unitForceRetreat(unit);
  }

  /** As `exileUnit`, but troops that have no way home stay where they are instead of perishing. */
  callTroopsHome(this: GameProcessor, unit: Unit): void {
    unit.isExiled = true;
    if (marchHome(this, unit)) return;
    unit.isExiled = false;
    unit.isForcedRetreat = false;
  }

  /** For ships that have lost the port or the ally whose waters they sail. */
  exileShipsOutOfRange(this: GameProcessor, country: Country): void {
    const range = country.provincesWithinNavalRangeSet;
    for (const unit of [...country.unitSet]) {
      const isShip = unit.category === unitCategories.WATER;
      if (isShip && !unit.isExiled && !range.has(unit.currentProvince)) this.exileUnit(unit);
    }
  }

  /** The unit fights on whatever its morale, until it is given a way out or dies. */
  setUnitFinalStand(this: GameProcessor, unit: Unit): void {
    if (unit.isFinalStand) return;
    unit.setFinalStand();
    for (const battle of unit.getFightingBattles()) battle.setUnitFinalStandEngaged(unit);
    this.events.emit('onUnitFinalStand', unit);
  }
}

/** In how many ticks running the unit has now tried to leave this province. */
function countAttempt({ gameTickCounter: tick }: GameProcessor, unit: Unit): number {
  const isSameProvince = unit.lastProvinceIdForcedRetreatedFrom === unit.currentProvince.id;
  if (unit.lastForcedRetreatAttemptTick === tick - 1 && isSameProvince) unit.consecutiveForcedRetreatAttempts++;
  else if (unit.lastForcedRetreatAttemptTick !== tick) unit.consecutiveForcedRetreatAttempts = 1;
  unit.lastForcedRetreatAttemptTick = tick;
  return unit.consecutiveForcedRetreatAttempts;
}

function rememberLostProvince({ gameTickCounter: tick }: GameProcessor, unit: Unit): void {
  const { id } = unit.currentProvince;
  unit.lastProvinceIdForcedRetreatedFrom = id;
  if (unit.lastForcedRetreatTick + gameConfig.ticksBeforeCanRetreatAgainToSameProvinces < tick) {
    unit.previousForcedRetreatProvinceIds = [];
  }
  if (!unit.previousForcedRetreatProvinceIds.includes(id)) unit.previousForcedRetreatProvinceIds.push(id);
}

function retreatOverLand(game: GameProcessor, unit: Unit): void {
  // An exile at sea needs a port, and not the nearest coast.
  const fallbacks = unit.isExiled && isWater(unit.currentProvince) ? [] : findFallbacks(unit);
  const quiet = fallbacks.filter((province) => province.battleSet.size === 0);
  const target = fallbacks.length > 0 && drawFrom(game, quiet.length > 0 ? quiet : fallbacks);

  if (target) {
    game.removeUnitFromAllBattles(unit);
    game.setUnitsPath([unit], [target], true);
  } else if (unit.currentProvince.ownerCountry === unit.ownerCountry) {
    unit.isExiled = false;
    game.setUnitFinalStand(unit);
  } else if (!unit.isExiled || !marchHome(game, unit)) {
    game.destroyUnit(unit);
  }
}

/** The friendly neighbours that the unit has not lost lately. A host that is also an ally counts twice. */
function findFallbacks(unit: Unit): Province[] {
  const { ownerCountry: owner, hostCountry: host } = unit;
  const isHosted = host !== null && owner.volunteersSentMap.has(host.id);
  const fallbacks: Province[] = [];
  for (const neighbour of unit.currentProvince.connectingProvinces) {
    if (unit.previousForcedRetreatProvinceIds.includes(neighbour.id)) continue;
    if (isFriendOf(owner, neighbour.ownerCountry)) fallbacks.push(neighbour);
    if (isHosted && neighbour.ownerCountry === host) fallbacks.push(neighbour);
  }
  return fallbacks;
}

/** Returns whether the exile has a way to friendly land. */
function marchHome(game: GameProcessor, unit: Unit): boolean {
  // Raised before the search, as in `breakAwayTowards`.
  unit.beginForcedRetreat();
  const home = findNearestHome(game, unit);
  const path = home ? breakAwayTowards(game, unit, home, 'exile-home') : [];
  if (path.length > 0) game.setUnitsPath([unit], path, true);
  return path.length > 0;
}

/** The nearest friendly land that the exile can get to: an island without a port is no refuge. */
function findNearestHome({ pathfinder }: GameProcessor, unit: Unit): Province | null {
  const { currentProvince: here, ownerCountry: owner } = unit;
  const journey = new Journey(unit, here, here);
  const reached = new Set([here]);
  for (const province of reached) {
    if (province !== here && isFriendOf(owner, province.ownerCountry)) return province;
    for (const next of province.connectingProvinces) {
      if (!isEnemyOf(owner, next.ownerCountry) && !pathfinder.blocksStep(journey, province, next)) reached.add(next);
    }
  }
  return null;
}

/** The flag is raised before the search, because a retreat may take steps that an order may not. */
function breakAwayTowards(game: GameProcessor, unit: Unit, target: Province, caller: string): Province[] {
  game.removeUnitFromAllBattles(unit);
  unit.beginForcedRetreat();
  return game.pathfinder.findPath(unit, unit.currentProvince, target, caller);
}

function retreatOverSea(game: GameProcessor, ship: Unit): void {
  if (!ship.isExiled || isLand(ship.currentProvince)) retreatTo(game, ship, findHarbour(game, ship));
  else if (!sailHome(game, ship)) endExileAtSea(game, ship);
}

/** Returns whether the exile has a way to the nearest friendly port. */
function sailHome(game: GameProcessor, ship: Unit): boolean {
  const port = game.getNearestFriendlyPort(ship);
  const path = port ? game.pathfinder.findPath(ship, ship.currentProvince, port, 'retreat') : [];
  if (path.length === 0) return false;
  game.removeUnitFromAllBattles(ship);
  game.setUnitsPath([ship], path, true);
  return true;
}

/** The ship stays, and takes orders back into its range. This was no retreat, so it does not count as an attempt. */
function endExileAtSea(game: GameProcessor, ship: Unit): void {
  ship.isExiled = false;
  ship.consecutiveForcedRetreatAttempts = 0;
  const goal = ship.targetPath?.at(-1);
  if (goal && isBeyondReach(ship, goal)) game.unitCancelMove(ship);
}

/** For ships and air wings. A ship without a route still makes for open water. */
function retreatTo(game: GameProcessor, unit: Unit, target: Province | null): void {
  const here = unit.currentProvince;
  if (target === here) console.warn('Unit retreat failed, selected province is the same as the current province');
  if (!target || target === here) {
    game.setUnitFinalStand(unit);
    return;
  }

  const path = breakAwayTowards(game, unit, target, 'retreat');
  if (path.length > 0) {
    game.setUnitsPath([unit], path, true);
  } else if (unit.category === unitCategories.AIR) {
    unit.isForcedRetreat = false;
    game.setUnitFinalStand(unit);
  } else {
    const openWater = here.connectingProvinces.find(isWater);
    if (openWater) game.setUnitsPath([unit], [openWater], true);
    else game.destroyUnit(unit);
  }
}

function findHarbour(game: GameProcessor, ship: Unit): Province | null {
  const here = ship.currentProvince;
  if (isLand(here) && hasPort(here)) return here.portWaterProvince;
  const port = game.getNearestFriendlyPort(ship);
  if (port) return port;

  const openWater = here.connectingProvinces.find(isWater);
  return drawFrom(game, openWater ? [openWater] : []);
}

function findSafeAirfield(game: GameProcessor, wing: Unit): Province | null {
  const { currentProvince: here, ownerCountry: owner } = wing;
  const isSafe = (province: Province) =>
    province !== here && province.airBattleSet.size === 0 && !province.bombingBattle;
  const airports = withAllies(owner).flatMap((country) => [...country.airportProvinceSet]);
  return (
    findNearest(here, airports.filter(isSafe)) ??
    game.findClosestProvinceByCondition(here, (each) => isSafe(each) && isFriendOf(owner, each.ownerCountry))
  );
}

/** Back to the deck, unless that is where the trouble is. */
function findRefugeAroundCarrier(game: GameProcessor, fighter: Unit, carrier: Unit): Province | null {
  const { currentProvince: here, ownerCountry: owner } = fighter;
  const isClear = (province: Province) => !someOf(province.unitSet, (unit) => isEnemyOf(owner, unit.ownerCountry));
  if (carrier.currentProvince !== here && isClear(carrier.currentProvince)) return carrier.currentProvince;

  const inRange = [...game.getCarrierFighterRangeProvinceSet(carrier)].filter((province) => province !== here);
  const clear = inRange.filter(isClear);
  return drawFrom(game, clear.length > 0 ? clear : inRange);
}

/** Takes one draw, however few there are to choose from. */
function drawFrom(game: GameProcessor, provinces: Province[]): Province | null {
  return pickRandom(provinces, game.random.quick) ?? null;
}
