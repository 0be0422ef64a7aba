/*
 * Brings an invasion from the decision to its launch. Each pass walks through the same steps:
 * target land, size of the force, port, enough landing craft, troops and craft in port, target
 * sea, fleet in port. Results are stored in the plan, so finished steps are not redone and a pass
 * stops at the first one still open. Null means to try again at the next pass, and a text gives
 * the invasion up. When the last step is done the state changes to in progress, and the crossing
 * takes over from the next tick.
 */
import type { Blob } from '@/simulation/analysis/blobs';
import type { Country } from '@/simulation/countries/Country';
import { groupBy } from '@/simulation/foundations/collections';
import { findHighest, lowestFirst } from '@/simulation/foundations/ordering';
import { idsOf } from '@/simulation/foundations/values';
import { detMat } from '@/simulation/maths/detMat';
import { distanceBetween } from '@/simulation/movement/terrain';
import type { Province } from '@/simulation/provinces/Province';
import type { Unit } from '@/simulation/units/Unit';
import { filterOwnUnits, isLandingCraft } from '../../ownUnits';
import { hasShips } from '../fleets';
import { hasRoute } from './crossing';
import type { NavalInvasionAi } from './NavalInvasionAi';
import { type Ending, navalInvasionStates } from './plan';

const LARGEST_SHARE_OF_ARMY = 0.5;

/** From the decision to invade until troops, landing craft and a fleet lie in one port. */
export class InvasionPreparation {
  /** Every pass starts from the top, and goes on for as long as the steps are done. */
  prepForNavalInvasion(this: NavalInvasionAi, enemy: Country): Ending {
    const plan = this.navalInvasionPrepStats;
    this.navalInvasionState = navalInvasionStates.preparing;
    // With the target stored, `onTick` keeps returning here instead of rating enemies again.
    plan.targetCountry = enemy;
    if (this.navalInvasionPrepTimer <= 0) return 'Prep timed out';
    if (!this.country.isAtWarWith(enemy)) return 'No longer at war with target';

    // The first land found is kept for the whole invasion. If none is found the search is repeated
    // at each pass, without using up preparation time.
    plan.targetBlob ??= this.getHighestStrategicValueBlob(enemy);
    if (!plan.targetBlob) return wait(this, 'No valid target blob found');
    // Zero stands for not yet calculated, so a country without available troops is counted again
    // at the next pass.
    if (plan.landTroopRequiredCount === 0) _prepCalculateTroopCount(this, enemy, plan.targetBlob);
    plan.startingPortProvince ??= this.getStartingPort(plan.targetBlob);
    const port = plan.startingPortProvince;
    if (!port) return wait(this, 'No valid starting port found');
    if (port.ownerCountry !== this.country) return 'Starting port captured during prep';
    // The count includes only craft with a way to the port, so the port has to be set first. The
    // required number may be 4.5, which 4 craft miss and 5 meet.
    const hasLandingCraft = this.calculateLandingCraftCount() >= plan.minimumLandingCraftRequiredCount;
    return hasLandingCraft ? gatherTroops(this, port, plan.targetBlob) : null;
  }

  reserveLandUnitsForInvasion(this: NavalInvasionAi, port: Province): void {
    const { troopsAi } = this.ai;
    const plan = this.navalInvasionPrepStats;
    // Troops are taken only from the stretch of land that holds the port. If the port belongs to
    // no known blob, nobody is a candidate.
    const base = troopsAi.blobOf(port);
    const candidates = [...troopsAi.getAvailableLandUnitSet(this.country)].filter((unit) =>
      base?.has(unit.currentProvince),
    );
    const troops = takeNearest(candidates, port, plan.landTroopRequiredCount);
    for (const unit of troops) unit.aiAssignedProvince = null;
    plan.reservedLandUnitIds = reserve(troops);
  }

  reserveLandingCraftsForInvasion(this: NavalInvasionAi, port: Province): void {
    const plan = this.navalInvasionPrepStats;
    const crafts = takeNearest(this.findLandingCrafts(), port, plan.minimumLandingCraftRequiredCount);
    plan.reservedLandingCraftIds = reserve(crafts);
  }

  /** Those that can come to the port, once there is one: the others would count, and never arrive. */
  findLandingCrafts(this: NavalInvasionAi): Unit[] {
    // Before a port is chosen there is nothing to measure a route against, so all craft of the
    // country count.
    const port = this.navalInvasionPrepStats.startingPortProvince;
    const crafts = filterOwnUnits(this.country, isLandingCraft);
    return port ? findThoseWithRoute(crafts, port) : crafts;
  }

  reserveNavyFleetForInvasion(this: NavalInvasionAi, port: Province): void {
    const plan = this.navalInvasionPrepStats;
    // A fleet may include ships of other owners, and only the country's own are considered.
    const fleets = this.ai.navalUnitsAi.fleetsArray
      .map((ships) => ships.filter((ship) => ship.ownerCountry === this.country))
      .filter(hasShips);
    // Both lists are needed: `fleets` tells whether the country has warships at all, `escorts`
    // which of them can come. Ships without a route are left out of their fleet singly, so part of
    // a fleet may serve.
    const escorts = fleets.map((ships) => findThoseWithRoute(ships, port)).filter(hasShips);
    // The first ship stands for the position of its whole fleet.
    const nearest = findHighest(escorts, ([leader]) => -distanceBetween(leader.currentProvince, port));
    plan.reservedNavyFleetIds = reserve(nearest ?? []);
    const goal = plan.targetWaterProvince;
    const isSafe = goal !== null && !this.ai.waterDangerMap.isDangerous(goal.id);
    // Having no warships at all is not the same as having them elsewhere: then this stays false
    // and the preparation is given up. An unset target sea never counts as safe.
    plan.sailsAlone = !nearest && fleets.length > 0 && isSafe;
  }
}

function wait(planner: NavalInvasionAi, reason: string): Ending {
  planner.log(reason);
  return null;
}

function _prepCalculateTroopCount(planner: NavalInvasionAi, enemy: Country, target: Blob): void {
  const spare = LARGEST_SHARE_OF_ARMY * planner.ai.troopsAi.countAvailableLandUnits(planner.country);
  const count = detMat.min(planner.calculateInvasionTroopsCount(enemy, target), spare);
  planner.navalInvasionPrepStats.landTroopRequiredCount = count;
  // One landing craft is planned for each land unit. With 9 available troops the cap is 4.5, and
  // both numbers keep the fraction.
  planner.navalInvasionPrepStats.minimumLandingCraftRequiredCount = count;
}

function gatherTroops(planner: NavalInvasionAi, port: Province, target: Blob): Ending {
  const plan = planner.navalInvasionPrepStats;
  if (plan.reservedLandUnitIds.length === 0) planner.reserveLandUnitsForInvasion(port);
  // Craft have to be reserved before the target sea is chosen below, because that choice tests the
  // reach of one of them.
  if (plan.reservedLandingCraftIds.length === 0) planner.reserveLandingCraftsForInvasion(port);
  if (plan.reservedLandUnitIds.length === 0) return 'No land units could be reserved';
  _prepMoveUnitsToPort(planner, port);

  // The sea is chosen before the fleet is called, since its danger decides whether the force may
  // sail alone.
  plan.targetWaterProvince ??= planner.chooseProvincesToInvade(target);
  if (!plan.targetWaterProvince) return 'No coastal provinces within naval range';
  const isGathered = awaitInPort(planner, [...planner.reservedLandUnits, ...planner.reservedLandingCrafts], port);
  return isGathered ? gatherFleet(planner, port) : null;
}

/** The fleet is called last, and goes about its business until then. */
function gatherFleet(planner: NavalInvasionAi, port: Province): Ending {
  const plan = planner.navalInvasionPrepStats;
  if (plan.reservedNavyFleetIds.length === 0) planner.reserveNavyFleetForInvasion(port);
  if (plan.reservedNavyFleetIds.length === 0 && !plan.sailsAlone) return 'No fleet available - aborting';
  _prepMoveUnitsToPort(planner, port);
  // For a force that sails alone the fleet list is empty and counts as arrived, so it launches in
  // this same pass.
  if (!awaitInPort(planner, planner.reservedNavyFleet, port)) return null;

  planner.log('All stages complete - launching invasion');
  planner.navalInvasionState = navalInvasionStates.inProgress;
  planner.navalInvasionInProgressTicks = 0;
  return null;
}

function _prepMoveUnitsToPort(planner: NavalInvasionAi, port: Province): void {
  // Units already in port get no new order.
  const absent = planner.reservedUnits.filter((unit) => unit.currentProvince !== port);
  if (absent.length > 0) planner.moveUnits(absent, port);
}

/** Whether all are there. Only this waiting uses up the time allowed for the preparation. */
function awaitInPort(planner: NavalInvasionAi, units: Unit[], port: Province): boolean {
  const haveArrived = units.every((unit) => unit.currentProvince === port);
  if (!haveArrived) planner.navalInvasionPrepTimer -= planner.tickFrequency;
  return haveArrived;
}

/** A ship that has no way to the port would keep the whole force waiting there. */
function findThoseWithRoute(ships: Unit[], port: Province): Unit[] {
  // Ships in the same province share one path search, made for the first of them, and its result
  // holds for the whole group. Ships already in the port pass without a search.
  return [...groupBy(ships, (ship) => ship.currentProvince)].flatMap(([here, [leader, ...others]]) =>
    leader && (here === port || hasRoute(leader, port)) ? [leader, ...others] : [],
  );
}

function takeNearest(units: Unit[], port: Province, count: number): Unit[] {
  // Sorting by id first gives units at equal distance a fixed order, provided the second sort
  // leaves ties as they are. A count of 4.5 takes 5 units.
  const byId = lowestFirst(units, (unit) => unit.id);
  return lowestFirst(byId, (unit) => distanceBetween(unit.currentProvince, port)).slice(0, Math.ceil(count));
}

/**
 * The flag and the list of ids belong together: the reset finds units by id, so a flagged unit
 * missing from the list would stay reserved.
 */
function reserve(units: Unit[]): number[] {
  for (const unit of units) unit.aiReservedNavalInvasion = true;
  return idsOf(units);
}
