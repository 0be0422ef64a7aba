// Hot code: this runs for every unit in every tick. Units come in many classes, which makes their fields dear to
// read, so each is read once and handed on, and the province is asked first wherever it knows the answer.
import type { Country } from '../countries/Country';
import { idsOf } from '../foundations/values';
import type { GameProcessor } from '../GameProcessor';
import { type UnitCategory, unitCategories } from '../kinds';
import { detMat } from '../maths/detMat';
import type { Province } from '../provinces/Province';
import { modPresence } from '../registries';
import type { Unit } from '../units/Unit';
import { LandingCraftUnit } from '../units/unitTypes';
import { isEnemyOf, isFriendOf } from '../wars/allegiance';
import { Journey } from './stepRules';
import { hasPort, isLand, isWater } from './terrain';

const { LAND, AIR, WATER } = unitCategories;

/** Every unit's tick: it digs in, leaves where it must not stay, or advances along its path. */
export class Movement {
  updateUnitMovement(this: GameProcessor): void {
    const isEntrenchmentWrapped = this.updateUnitEntrenchment !== Movement.prototype.updateUnitEntrenchment;
    let journey: Journey | undefined;
    for (const unit of this.UNITS.items.values()) {
      const { ownerCountry: owner, currentProvince: here, category, targetProvince } = unit;
      if (owner.isCapitulated) {
        this.destroyUnit(unit);
        continue;
      }
      if (isEntrenchmentWrapped) this.updateUnitEntrenchment(unit);
      else if (category === LAND) digIn(unit, here, targetProvince !== null);

      const mayBeMisplaced = category === AIR || (!targetProvince && here.ownerCountry !== owner);
      if (mayBeMisplaced && !checkPosition(this, unit, category, owner, here)) continue;
      const next = mayBeMisplaced ? unit.targetProvince : targetProvince;
      if (!next || unit.attackingBattle) continue;
      // Where the path ends matters only for a step into enemy land, and to a mod.
      const needsEnd = modPresence.isAnyEnabled || isEnemyOf(owner, next.ownerCountry);
      const end = (needsEnd && unit.targetPath?.at(-1)) || next;
      journey = journey?.passTo(unit, here, end) ?? new Journey(unit, here, end);
      travel(this, journey, next);
    }
  }

  updateUnitEntrenchment(unit: Unit): void {
    if (unit.category === LAND) digIn(unit, unit.currentProvince, !unit.isStationary);
  }

  updateUnitMovementProgress(this: GameProcessor, steps: number, unit: Unit): void {
    const progress = detMat.round(unit.travelProgress + this.getUnitMovementSpeed(unit) * steps);
    unit.travelProgress = progress;
    if (progress >= unit.getTravelProgressToComplete()) this.onUnitCompleteMove(unit);
  }
}

/** Troops dig in while left in peace, keep their trenches under attack and lose them on the move. */
function digIn(unit: Unit, here: Province, isMoving: boolean): void {
  if (isMoving || isWater(here)) {
    unit.entrenchment = 0;
    unit.fullyEntrenchedFor = null;
    return;
  }
  const { attackModifiers } = unit;
  if (unit.fullyEntrenchedFor === attackModifiers && !modPresence.isAnyEnabled) return;
  // What is stored has been rounded to 32 bits, and the maximum has not.
  if (unit.entrenchment === Math.fround(attackModifiers.maxEntrenchment)) {
    unit.fullyEntrenchedFor = attackModifiers;
    return;
  }
  const isContested = here.bombingBattle !== null || here.battleSet.size > 0;
  if (isContested && (unit.bombingBattle || unit.attackingBattle || unit.defendingBattleSet.size > 0)) return;
  unit.entrench();
}

/** Sends the unit away from where it may not stay. Returns whether it is still alive. */
function checkPosition(game: GameProcessor, unit: Unit, category: UnitCategory, owner: Country, here: Province) {
  if (category === AIR && !checkAirPosition(game, unit, owner, here)) return false;
  const holder = here.ownerCountry;
  if (isFriendOf(owner, holder) || unit.targetPath) return true;

  const isTrespassing = category === LAND ? isEnemyOf(owner, holder) : category === WATER && holder !== null;
  if (isTrespassing && !retreat(game, unit)) return false;
  return !unit.isExiled || retreat(game, unit);
}

function checkAirPosition(game: GameProcessor, unit: Unit, owner: Country, here: Province): boolean {
  if (isEnemyOf(owner, here.ownerCountry)) game.checkIfUnitEntersBombingBattle(unit);
  if (!owner.provincesWithinAircraftRangeSet.has(here) && !unit.isCarrierBased && !retreat(game, unit)) return false;
  if (unit.pendingAirTargetProvinceId !== null) flyOnFromStagingAirport(game, unit);
  return unit.carrierId === null || !game.checkIfCarrierFighterIsOutOfRange(unit, here) || retreat(game, unit);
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

function travel(game: GameProcessor, journey: Journey, next: Province): void {
  const { unit, owner, category } = journey;
  if (category === LAND && next.ownerCountry !== owner && unit.isForcedRetreat && !isRefuge(unit, next)) {
    // The lost path must not outlive a retreat that finds no way on.
    unit.resetTravel();
    game.unitForceRetreat(unit);
    return;
  }
  if (!secureStep(game, journey, next)) {
    game.unitCancelMove(unit);
    return;
  }
  const mayMeetEnemy = category === LAND && (owner.isAtWar || unit.volunteerForCountryId !== null);
  if (mayMeetEnemy && attackIfHeld(game, unit, next)) return;
  game.updateUnitMovementProgress(1, unit);
}

function isRefuge(unit: Unit, { ownerCountry: holder }: Province): boolean {
  if (!holder || isFriendOf(unit.ownerCountry, holder) || holder.id === unit.volunteerForCountryId) return true;
  return unit.isExiled && !unit.ownerCountry.isAtWarWith(holder);
}

/** Whether the step is still open. A landing away from a port takes up a landing craft for this tick. */
function secureStep(game: GameProcessor, journey: Journey, next: Province): boolean {
  const { unit, owner, category, start: here } = journey;
  if (game.pathfinder.blocksStep(journey, here, next)) return false;
  if (category === AIR) return true;

  const strait = here.hasStraits && here.waterLinkMap.get(next);
  if (strait && game.getEnemyUnitListInProvince(owner, strait, WATER).length > 0) return false;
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
  // Those who hold the province against this unit may have had no quarrel with the other attackers.
  for (const defender of defenders) game.addUnitToBattleDefender(battle, defender);
  return true;
}
