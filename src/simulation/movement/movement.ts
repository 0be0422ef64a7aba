// Hot code: this runs for every unit in every tick.
import { detMat } from '../detMat';
import type { GameProcessor } from '../GameProcessor';
import { unitCategories } from '../kinds';
import type { Province } from '../provinces/Province';
import type { Unit } from '../units/Unit';
import { LandingCraftUnit } from '../units/unitTypes';
import { idsOf } from '../utilFuncs/values';
import { isEnemyOf, isFriendOf } from '../wars/allegiance';
import { hasPort, isLand, isWater } from './terrain';

const { LAND, AIR, WATER } = unitCategories;

/** Every unit's tick: it digs in, leaves where it must not stay, or advances along its path. */
export class Movement {
  updateUnitMovement(this: GameProcessor): void {
    for (const unit of this.UNITS.items.values()) {
      if (unit.ownerCountry.isCapitulated) {
        this.destroyUnit(unit);
        continue;
      }
      this.updateUnitEntrenchment(unit);
      if (!checkPosition(this, unit)) continue;
      const next = unit.targetProvince;
      if (next && !unit.attackingBattle) travel(this, unit, next);
    }
  }

  /** Troops dig in while left in peace, keep their trenches under attack and lose them on the move. */
  updateUnitEntrenchment(unit: Unit): void {
    if (unit.category !== LAND) return;
    if (unit.targetPath || isWater(unit.currentProvince)) unit.entrenchment = 0;
    else if (unit.defendingBattleSet.size === 0 && !unit.attackingBattle && !unit.bombingBattle && !unit.airBattle) {
      unit.entrench();
    }
  }

  updateUnitMovementProgress(this: GameProcessor, steps: number, unit: Unit): void {
    const progress = detMat.round(unit.travelProgress + this.getUnitMovementSpeed(unit) * steps);
    unit.travelProgress = progress;
    if (progress >= unit.getTravelProgressToComplete()) this.onUnitCompleteMove(unit);
  }
}

/** Sends the unit away from where it may not stay. Returns whether it is still alive. */
function checkPosition(game: GameProcessor, unit: Unit): boolean {
  const { category, ownerCountry: owner, currentProvince: here } = unit;
  const holder = here.ownerCountry;
  if (category === AIR && !checkAirPosition(game, unit)) return false;
  if (holder === owner || unit.targetPath) return true;

  const isTrespassing = category === LAND ? isEnemyOf(owner, holder) : category === WATER && isDockedAbroad(unit);
  if (isTrespassing && !retreat(game, unit)) return false;
  const isStranded = unit.isExiled && unit.isStationary && !isFriendOf(owner, holder);
  return !isStranded || retreat(game, unit);
}

function checkAirPosition(game: GameProcessor, unit: Unit): boolean {
  const { ownerCountry: owner, currentProvince: here } = unit;
  if (isEnemyOf(owner, here.ownerCountry)) game.checkIfUnitEntersBombingBattle(unit);
  if (!unit.isCarrierBased && !owner.provincesWithinAircraftRangeSet.has(here) && !retreat(game, unit)) return false;
  if (unit.pendingAirTargetProvinceId !== null) flyOnFromStagingAirport(game, unit);
  return unit.carrierId === null || !game.checkIfCarrierFighterIsOutOfRange(unit, here) || retreat(game, unit);
}

function isDockedAbroad({ ownerCountry, currentProvince }: Unit): boolean {
  return currentProvince.ownerCountry !== null && !isFriendOf(ownerCountry, currentProvince.ownerCountry);
}

/** Starts a retreat unless one is under way. Returns whether the unit survived it. */
function retreat(game: GameProcessor, unit: Unit): boolean {
  if (unit.isForcedRetreat) return true;
  game.unitForceRetreat(unit);
  return unit.isAlive;
}

function flyOnFromStagingAirport(game: GameProcessor, unit: Unit): void {
  if (unit.isExiled || unit.isForcedRetreat || unit.targetProvince) return;
  const target = game.PROVINCES.get(unit.pendingAirTargetProvinceId);
  unit.pendingAirTargetProvinceId = null;
  if (target && target !== unit.currentProvince && unit.ownerCountry.provincesWithinAircraftRangeSet.has(target)) {
    game.onUnitMoveOrder([unit], target, false);
  }
}

function travel(game: GameProcessor, unit: Unit, next: Province): void {
  const isLandUnit = unit.category === LAND;
  if (isLandUnit && unit.isForcedRetreat && !isRefuge(unit, next)) {
    game.unitForceRetreat(unit);
    return;
  }
  if (!secureStep(game, unit, next)) {
    game.unitCancelMove(unit);
    return;
  }
  if (isLandUnit && attackIfHeld(game, unit, next)) return;
  game.updateUnitMovementProgress(1, unit);
}

function isRefuge(unit: Unit, { ownerCountry: holder }: Province): boolean {
  if (!holder || isFriendOf(unit.ownerCountry, holder) || holder.id === unit.volunteerForCountryId) return true;
  return unit.isExiled && !unit.ownerCountry.isAtWarWith(holder);
}

/** Whether the step is still open. A landing away from a port takes up a landing craft for this tick. */
function secureStep(game: GameProcessor, unit: Unit, next: Province): boolean {
  const { category, currentProvince: here } = unit;
  const destination = unit.targetPath?.at(-1) ?? next;
  if (game.pathfinder.isUnitMovementBlocked(unit, here, destination, next, here, null, true)) return false;
  if (category === AIR) return true;

  const strait = here.waterLinkMap.size > 0 && here.waterLinkMap.get(next);
  if (strait && game.getEnemyUnitListInProvince(unit.ownerCountry, strait, WATER).length > 0) return false;
  const needsLandingCraft = category === LAND && isWater(here) && isLand(next) && !hasPort(next);
  return !needsLandingCraft || reserveLandingCraft(game, unit);
}

function reserveLandingCraft({ gameTickCounter }: GameProcessor, unit: Unit): boolean {
  for (const craft of unit.currentProvince.unitSet) {
    if (!(craft instanceof LandingCraftUnit) || craft.ownerCountry !== unit.ownerCountry) continue;
    if (craft.reservedForGameTick === gameTickCounter) continue;
    craft.reservedForGameTick = gameTickCounter;
    return true;
  }
  return false;
}

/** Opens a battle for a province that the enemy holds, or joins it on catching up. Returns whether the unit attacks. */
function attackIfHeld(game: GameProcessor, unit: Unit, next: Province): boolean {
  if (next.unitSet.size === 0 || isWater(next)) return false;
  const defenders = game.getLandUnitsOpposing(unit, next);
  if (defenders.length === 0 || unit.isDefendingAgainstAttackFrom(next)) return false;

  const here = unit.currentProvince;
  const battle = [...next.battleSet].find(({ attackingProvince }) => attackingProvince === here);
  if (!battle) {
    game.addNewLandBattle({
      attackingUnitsIdList: [unit.id],
      defendingUnitsIdList: idsOf(defenders),
      attackingProvinceId: here.id,
      defendingProvinceId: next.id,
    });
    return true;
  }

  const frontLine = battle.attackingUnitMovementProgress;
  if (unit.travelProgress < frontLine) return false;
  unit.travelProgress = frontLine;
  game.addUnitToBattleAttacker(battle, unit);
  return true;
}
