import type { PointData } from 'pixi.js';
import { gameConfig } from '@/simulation/config/gameConfig';
import { unitCategories } from '@/simulation/kinds';
import { isLand, isWater } from '@/simulation/movement/terrain';
import type { Province } from '@/simulation/provinces/Province';
import type { Unit } from '@/simulation/units/Unit';
import { nearestCopyX, shortestStepX } from '../map/wrap';
import { FRAMES_PER_TURN, isTurnOf } from './turns';
import type { UnitLabel } from './UnitLabel';

/** Shares of the way to the next province: where a stack stands when a step begins, and how far it creeps on. */
const STEP_START = 0.2;
const STEP_CREEP = 0.2;

/** Troops that go ashore keep their course through the naval battle around them. */
export function isLanding(unit: Unit): boolean {
  if (unit.category !== unitCategories.LAND || !unit.navalBattle || !unit.targetProvince) return false;
  return isWater(unit.currentProvince) && isLand(unit.targetProvince);
}

export function standsInBattleLine(unit: Unit): boolean {
  return unit.airBattle !== null || (unit.navalBattle !== null && !isLanding(unit));
}

/** Where a unit rests in a province: ships, and fighters aboard their carrier, lie at the port. */
export function restingPoint(unit: Unit, province: Province): PointData {
  if (!province.portPosition || !isLand(province)) return province.centerPos;
  const isAboard = unit.isCarrierBased && unit.gameProcessor.isCarrierFighterAtCarrierProvince(unit);
  return isAboard || unit.category === unitCategories.WATER ? province.portPosition : province.centerPos;
}

/** Left behind in the middle of the province, an idle fighter would hide the fleet that sails away below it. */
function carrierUnder(unit: Unit): Unit | null {
  const isIdle = unit.isCarrierBased && !unit.targetProvince && !standsInBattleLine(unit);
  return isIdle && unit.gameProcessor.isCarrierFighterAtCarrierProvince(unit) ? unit.carrier : null;
}

/** Units jump from province to province; their labels glide. One that rests or is not seen looks up only now and then. */
export class LabelMotion {
  updateWorldPosition(this: UnitLabel, frameMs: number): void {
    const isTurn = isTurnOf(this.id, this.game.ticksElapsed);
    if (!isTurn && !this.isSelected && (this.hasArrived || this.isCulled)) return;
    const deltaMs = this.isCulled && !this.isSelected ? FRAMES_PER_TURN * frameMs : frameMs;
    const { gameUnit: unit, controller } = this;
    if (unit.currentProvince !== this.stack.province) followUnit(this);
    if (isTurn && hasScattered(this)) controller.markUnitsForRegroup(this.unitList);

    const home = restingPoint(unit, unit.currentProvince);
    const mover = carrierUnder(unit) ?? unit;
    if (mover.targetProvince && mover.travelProgress >= 0 && !standsInBattleLine(mover)) {
      const next = restingPoint(mover, mover.targetProvince);
      const share = STEP_START + STEP_CREEP * (mover.travelProgress / mover.getTravelProgressToComplete() || 0);
      const x = home.x + share * shortestStepX(home.x, next.x, this.game.mapWidth);
      moveTowardTarget(this, x, home.y + share * (next.y - home.y), deltaMs);
      this.hasArrived = false;
    } else if (!this.hasArrived || !this.standsAt(home.x, home.y)) {
      moveTowardTarget(this, home.x, home.y, deltaMs);
      this.hasArrived = this.standsAt(home.x, home.y);
      if (this.hasArrived) controller.markUnitsForRegroup(this.unitList);
    }
  }

  standsAt(this: UnitLabel, x: number, y: number): boolean {
    return this.baseWorldPosition.x === x && this.baseWorldPosition.y === y;
  }
}

function followUnit(label: UnitLabel): void {
  const { controller, stack, gameUnit } = label;
  const { graphics } = controller.stackIn(gameUnit.currentProvince);
  controller.moveLabelToProvince(label, stack.graphics, graphics);
  label.unitSprite?.onProvinceChanged(stack.graphics, graphics);
}

function hasScattered({ unitList, gameUnit }: UnitLabel): boolean {
  return unitList.length > 1 && unitList.some((unit) => unit.currentProvince !== gameUnit.currentProvince);
}

function moveTowardTarget(label: UnitLabel, x: number, y: number, deltaMs: number): void {
  if (label.standsAt(x, y)) return;
  const { baseWorldPosition: position, game } = label;
  const speed = gameConfig.unitScreenMovementSpeed * gameConfig.unitScreenMovementMultiplier;
  const step = speed * Math.max(1, game.gameProcessor.gameSpeed) * deltaMs;
  const fromX = nearestCopyX(position.x, x, game.mapWidth);
  const dx = x - fromX;
  const dy = y - position.y;
  const share = step / Math.sqrt(dx * dx + dy * dy);
  position.x = share < 1 ? fromX + share * dx : x;
  position.y = share < 1 ? position.y + share * dy : y;
  label.stack.hasMovement = true;
}
