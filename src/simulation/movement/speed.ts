/*
 * Works out how far a unit gets in one tick by choosing a base speed for its category and step,
 * then multiplying in factors for straits, retreat and battles. Land units take their base from
 * the marching rules, all others from the cruising rules. Nothing is stored: the result follows
 * from the current state of the unit and its two provinces.
 */
import { gameConfig } from '../config/gameConfig';
import { unitCategories } from '../kinds';
import type { Province } from '../provinces/Province';
import type { Unit } from '../units/Unit';
import { isEnemyOf } from '../wars/allegiance';
import { isLand, isWater } from './terrain';

export class MovementSpeed {
  /** The progress that the unit makes in one tick of its current step. */
  getUnitMovementSpeed(unit: Unit): number {
    const { currentProvince: from, targetProvince: to, category } = unit;
    // Without a target there is no step to judge, so the plain speed is returned without factors.
    if (!to) return unit.movementSpeed;

    const isLandUnit = category === unitCategories.LAND;
    const isShip = category === unitCategories.WATER;
    let speed = isLandUnit ? getMarchingSpeed(unit, from, to) : getCruisingSpeed(unit, isShip, from, to);
    if (from.hasStraits && from.waterLinkMap.has(to)) speed *= gameConfig.unitThroughWaterLinkSpeedMod;
    // Leaving here skips the battle factors below, so a forced retreat is never pinned to zero;
    // the strait factor still counts.
    if (unit.isForcedRetreat) return speed * gameConfig.forcedMovementSpeedMod;

    // The province is asked first: it is the cheaper to read.
    if (from.battleSet.size > 0 && unit.defendingBattleSet.size > 0) {
      // A zero survives the multiplications below, so a pinned unit stays put whatever else
      // applies.
      speed *= isPinnedFrom(unit, to) ? 0 : gameConfig.movingThroughBattleSpeedMod;
    }
    if (isLandUnit && from.bombingBattle && unit.bombingBattle) speed *= gameConfig.movingThroughBombingBattleSpeedMod;
    if (category === unitCategories.AIR && unit.airBattle) speed *= gameConfig.movingThroughBattleSpeedMod;
    if (isWater(from) && unit.navalBattle) speed *= gameConfig.movingThroughBattleSpeedMod;
    return speed;
  }
}

function getMarchingSpeed(unit: Unit, from: Province, to: Province): number {
  if (isWater(from) && isWater(to)) return unit.waterMovementSpeed;

  let speed = unit.movementSpeed;
  const host = unit.hostCountry;
  if (isEnemyOf(unit.ownerCountry, to.ownerCountry) || (host && isEnemyOf(host, to.ownerCountry))) {
    speed *= gameConfig.enemyTerritoryMovementSpeedMod;
  }
  if (to.isMountains) speed *= gameConfig.mountainMovementSpeedMod;
  // Crossing from mountain to mountain applies the factor twice: 0.5 would leave a quarter of the
  // speed.
  if (from.isMountains) speed *= gameConfig.mountainMovementSpeedMod;

  if (from.type === to.type) return speed;
  // In a mixed group the harbour factors replace the land unit's own embarking and landing
  // factors.
  if (unit.isInMixedGroup) return speed * getHarbourFactor(from);
  return speed * (isLand(from) ? gameConfig.landToWaterMovementSpeedMod : gameConfig.waterToLandMovementSpeedMod);
}

function getCruisingSpeed(unit: Unit, isShip: boolean, from: Province, to: Province): number {
  // Aircraft that are not carrier-based always leave here; ships and carrier-based units do so
  // only between two land provinces.
  if ((!isShip && !unit.isCarrierBased) || (isLand(from) && isLand(to))) return unit.movementSpeed;
  const passesHarbour = from.type !== to.type && (isShip || unit.isInMixedGroup);
  return passesHarbour ? unit.waterMovementSpeed * getHarbourFactor(from) : unit.waterMovementSpeed;
}

function getHarbourFactor(from: Province): number {
  return isLand(from) ? gameConfig.waterUnitUndockingSpeed : gameConfig.waterUnitDockingSpeed;
}

/** A defender cannot walk into the very attack that it is holding off. */
function isPinnedFrom(unit: Unit, to: Province): boolean {
  // All three must hold, so stepping into an own or empty province is slowed but not stopped.
  return to.ownerCountry !== unit.ownerCountry && to.unitSet.size > 0 && unit.isDefendingAgainstAttackFrom(to);
}
