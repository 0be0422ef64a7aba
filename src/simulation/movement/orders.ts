/*
 * Turns player actions into paths on units, and takes those paths away again. An action is first
 * reduced to units its country owns, then split into groups that share a province; each group gets
 * one route, found for a leader and copied to the rest. When no route exists, an air wing may get
 * a transfer flight, which travels as a forced retreat with the unit marked as exiled. Everything
 * ends in setUnitsPath or unitCancelMove, so the travel state on the unit is what the tick later
 * works from.
 */
import { groupBy } from '../foundations/collections';
import { findByIds } from '../foundations/values';
import type { GameProcessor } from '../GameProcessor';
import { unitCategories } from '../kinds';
import type { ActionOf } from '../orders/actions';
import type { Province } from '../provinces/Province';
import type { Unit } from '../units/Unit';
import { isFriendOf } from '../wars/allegiance';
import { mayFlyTransfer } from './Pathfinder';
import { hasPort, isWater } from './terrain';

const { LAND, AIR, WATER } = unitCategories;

type MoveAction = ActionOf<'UNIT_MOVE' | 'UNIT_MOVE_APPEND_PATH' | 'UNIT_SUPPORT_ATTACK'>;

/** The orders that units take, and the paths they are given. */
export class UnitOrders {
  /** Units that stand in the same province travel as a group, but land-based wings find their own way. */
  processUnitMoveAction(this: GameProcessor, action: MoveAction, isAppending = false, isSupportAttack = false): void {
    const target = this.PROVINCES.get(action.targetProvinceId);
    if (!target) return;

    const groups = groupBy(findOrderedUnits(this, action), (unit) => unit.currentProvince);
    for (const group of [...groups.values()].flatMap(setWingsApart)) {
      this.onUnitMoveOrder(group, target, isAppending, isSupportAttack, action.moveFlags ?? 0);
    }
  }

  processUnitHaltAction(this: GameProcessor, action: ActionOf<'UNIT_HALT'>): void {
    for (const unit of findOrderedUnits(this, action)) {
      // Cleared before the check for beaten units, so that no halted wing flies on later from its
      // staging airport.
      unit.pendingAirTargetProvinceId = null;
      // A transfer is flown as a forced retreat too, so isForcedRetreat alone cannot tell it from
      // a flight of beaten units.
      const isTransfer = isLandBasedWing(unit) && unit.isExiled;
      // Beaten troops must not hold out in a province that they have lost.
      if (unit.isForcedRetreat && !isTransfer) continue;
      // A wing turns back as often as it is halted, which is no retreat loop.
      if (isTransfer) unit.consecutiveForcedRetreatAttempts = 0;
      // Over friendly land the exile is over and the wing may stay. Elsewhere the mark remains,
      // and the next tick's position check sends the wing off again.
      if (isTransfer && isFriendOf(unit.ownerCountry, unit.currentProvince.ownerCountry)) unit.isExiled = false;
      this.unitCancelMove(unit);
    }
  }

  processUnitDisbandAction(this: GameProcessor, action: ActionOf<'UNIT_DISBAND'>): void {
    for (const unit of findOrderedUnits(this, action)) this.destroyUnit(unit);
  }

  /** The route is found for one leader and given to all; a unit that may not take some step of it stops there. */
  onUnitMoveOrder(
    this: GameProcessor,
    units: Unit[],
    target: Province,
    isAppending: boolean,
    isSupportAttack = false,
    moveFlags = 0,
  ): void {
    for (const unit of units) {
      if (hasOrder(unit, target, isSupportAttack)) this.events.emit('onUnitOrderRepeated', { unit, moveFlags });
    }
    const group = units.filter((unit) => takesOrder(unit, target, isSupportAttack));
    // A carrier's fighter leads only when nobody else is there to do it.
    const leader = group.find((unit) => unit.carrierId === null) ?? group[0];
    if (!leader) return;
    // A wing halted on a transfer flight is no longer on its way home: it would turn back from its new target.
    for (const unit of group.filter(isLandBasedWing)) unit.isExiled = false;

    const path = findOrderPath(this, leader, target, isAppending, moveFlags);
    // Stands before battles are left and paths replaced, so a refused order lets the units carry
    // on with what they were doing. Without the limit, repeated appending could lengthen a path
    // forever.
    if (path.length > this.PROVINCES.getCount()) return;
    for (const unit of group.toReversed()) dropOtherBusiness(this, unit, target);

    // An empty path without a transfer goes on to setUnitsPath, which then cancels the move.
    const transfer = path.length === 0 ? findAirTransfer(this, leader, target) : null;
    if (!transfer) {
      this.setUnitsPath(group, path, false, isSupportAttack, moveFlags);
      return;
    }

    for (const unit of group) {
      unit.isExiled = true;
      unit.forgetEndedBan();
    }
    this.setUnitsPath(group, transfer.path, true, isSupportAttack, moveFlags);
    // Set last, because dropOtherBusiness clears this field. On reaching the airport, the tick
    // reads it and orders the second flight.
    for (const unit of transfer.isStaging ? group : []) {
      if (isLandBasedWing(unit)) unit.pendingAirTargetProvinceId = target.id;
    }
  }

  /** The group keeps the pace of its slowest unit; aircraft wait only for each other, or for their carrier. */
  setUnitsPath(
    this: GameProcessor,
    units: Unit[],
    path: Province[],
    isForced: boolean,
    isSupportAttack = false,
    moveFlags = 0,
  ): void {
    const [firstStep] = path;
    if (!firstStep) {
      for (const unit of units) this.unitCancelMove(unit);
      return;
    }

    // Land and water pace are taken separately, so two different units can set them.
    const groupPace = getSlowestPace(units);
    const airPace = getSlowestPace(units.filter((unit) => unit.category === AIR));
    const hasCarrierWithFighter = units.some(({ carrier }) => carrier && units.includes(carrier));
    const isMixed =
      hasCarrierWithFighter || [LAND, WATER].every((category) => units.some((unit) => unit.category === category));

    for (const unit of units) {
      // Read before the travel state is replaced. A unit 1500 into a step keeps that 1500 if the
      // new path begins with the same province, and starts from 0 otherwise.
      const progress = unit.targetProvince === firstStep ? unit.travelProgress : 0;
      // A fighter ordered along with infantry keeps its own 175 instead of the infantry's 50,
      // unless it is based on a carrier and a carrier and its fighter are both in the group.
      const fliesAhead = unit.category === AIR && !(unit.isCarrierBased && hasCarrierWithFighter);
      const pace = fliesAhead ? airPace : groupPace;
      unit.resetTravel();
      // Each unit needs its own copy, because arrival shifts steps off the array.
      unit.targetPath = [...path];
      unit.targetProvince = firstStep;
      unit.travelProgress = progress;
      unit.movementSpeed = pace.land;
      unit.waterMovementSpeed = pace.water;
      unit.isInMixedGroup = isMixed;
      if (isForced) unit.beginForcedRetreat();
      unit.isSupportAttack = isSupportAttack;
      this.events.emit('onUnitPathSet', { unit, moveFlags });
    }
  }

  /**
   * Also ends an attack the unit was making, then lets it join a battle where it stands. The event
   * is sent even if the unit had no target.
   */
  unitCancelMove(this: GameProcessor, unit: Unit): void {
    if (unit.targetProvince) unit.resetTravel();
    if (unit.attackingBattle) this.removeUnitFromBattle(unit.attackingBattle, unit);
    this.checkIfUnitEntersBattleInsideProvince(unit);
    this.events.emit('onUnitMoveCancelled', unit);
  }
}

/** The listed units that exist and belong to whoever gave the order. */
function findOrderedUnits(game: GameProcessor, action: { countryTakingActionId: number; unitsIdList: number[] }) {
  const country = game.COUNTRIES.get(action.countryTakingActionId);
  // A malformed list or an unknown country gives no units, so the action does nothing.
  if (!country || !Array.isArray(action.unitsIdList)) return [];
  return findByIds(game.UNITS, action.unitsIdList).filter((unit) => unit.ownerCountry === country);
}

/**
 * Returns one or two groups, since the key is a boolean.
 */
function setWingsApart(units: Unit[]): Unit[][] {
  return [...groupBy(units, isLandBasedWing).values()];
}

function isLandBasedWing(unit: Unit): boolean {
  return unit.category === AIR && !unit.isCarrierBased;
}

function hasOrder(unit: Unit, target: Province, isSupportAttack: boolean): boolean {
  return unit.targetPath?.at(-1) === target && unit.isSupportAttack === isSupportAttack;
}

function takesOrder(unit: Unit, target: Province, isSupportAttack: boolean): boolean {
  if (unit.isForcedRetreat || hasOrder(unit, target, isSupportAttack) || unit.isBarredFrom(target)) return false;
  if (unit.category !== WATER || isWater(target)) return true;
  // A ship may be sent to land only where a friendly coastal province has a port.
  return target.isCoastalProvince && hasPort(target) && isFriendOf(unit.ownerCountry, target.ownerCountry);
}

function dropOtherBusiness(game: GameProcessor, unit: Unit, target: Province): void {
  for (const battle of [unit.attackingBattle, unit.bombingBattle]) {
    // A battle for the target itself goes on, so repeating an attack in another form does not
    // break it off.
    if (battle && battle.defendingProvince !== target) game.removeUnitFromBattle(battle, unit);
  }
  unit.pendingAirTargetProvinceId = null;
}

function findOrderPath(game: GameProcessor, leader: Unit, target: Province, isAppending: boolean, moveFlags: number) {
  const kept = (isAppending && leader.targetPath) || [];
  const last = kept.at(-1);
  if (!last) return game.pathfinder.findPath(leader, leader.currentProvince, target, 'moveOrder', moveFlags);
  // If nothing leads on from the last kept step, the result is the kept path unchanged and not an
  // empty one.
  return [...kept, ...game.pathfinder.findPath(leader, last, target, 'moveOrder-append', moveFlags)];
}

/** A flight beyond the range: straight to a friendly target, or else to the airport from which it can be reached. */
function findAirTransfer(game: GameProcessor, leader: Unit, target: Province) {
  const { ownerCountry: owner, currentProvince: here } = leader;
  if (!mayFlyTransfer(leader, here, target)) return null;

  if (isFriendOf(owner, target.ownerCountry)) {
    const path = findPathAsExile(game, leader, target, 'airTransfer');
    // A failed direct flight falls through to the search for a staging airport.
    if (path.length > 0) return { path, isStaging: false };
  }

  if (game.getAircraftRangeBlob(owner, here) === game.getAircraftRangeBlob(owner, target)) return null;
  const airport = game.findAirStagingProvince(owner, target);
  const path = airport ? findPathAsExile(game, leader, airport, 'airStaging') : [];
  return path.length > 0 ? { path, isStaging: true } : null;
}

function findPathAsExile(game: GameProcessor, unit: Unit, target: Province, caller: string): Province[] {
  // Raised for the search alone and left false whatever the result; onUnitMoveOrder marks the
  // whole group once a transfer is certain.
  unit.isExiled = true;
  const path = game.pathfinder.findPath(unit, unit.currentProvince, target, caller);
  unit.isExiled = false;
  return path;
}

/**
 * For an empty list both values are Infinity. That happens to the air pace of a group without
 * aircraft, where no unit uses it.
 */
function getSlowestPace(units: Unit[]) {
  return {
    land: Math.min(...units.map((unit) => unit.maxMovementSpeed)),
    water: Math.min(...units.map((unit) => unit.maxWaterMovementSpeed)),
  };
}
