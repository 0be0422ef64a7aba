/*
 * Takes a launched invasion over the sea and ashore. Each call first checks whether the invasion
 * may go on, then releases troops that have landed, and then gives the next movement order. The
 * force gathers in the water off its port, sails to the target sea, and lands once it is all
 * there. Null means that it continues, and a text ends it and makes the caller reset the plan.
 */
import { idsOf } from '@/simulation/foundations/values';
import { unitCategories } from '@/simulation/kinds';
import { pickRandom } from '@/simulation/maths/random';
import { isLand } from '@/simulation/movement/terrain';
import type { Province } from '@/simulation/provinces/Province';
import type { Unit } from '@/simulation/units/Unit';
import { isEnemyOf, isFriendOf } from '@/simulation/wars/allegiance';
import type { NavalInvasionAi } from './NavalInvasionAi';
import type { Ending } from './plan';

const MORALE_FOR_CONTESTED_LANDING = 0.9;
const PORT_WITHOUT_SEA = 'Starting port has no portWaterProvince';

/** From the port to the beach. */
export class InvasionCrossing {
  processOngoingNavalInvasion(this: NavalInvasionAi): Ending {
    const { country, navalInvasionPrepStats: plan } = this;
    if (!isEnemyOf(country, plan.targetCountry)) return 'No longer at war with target';
    // The clock stands still while any reserved unit is in battle, so a long fight does not use up
    // the time limit.
    if (!this.reservedUnits.some(isFighting)) this.navalInvasionInProgressTicks += this.tickFrequency;
    if (this.navalInvasionInProgressTicks > this.inProgressMaxTicks) return 'Timed out in progress';

    const { startingPortProvince: port, targetWaterProvince: goal } = plan;
    const groups = [plan.reservedLandUnitIds, plan.reservedLandingCraftIds];
    // A force that sails alone has an empty fleet list by design, so that list is checked only for
    // an escorted one. Otherwise the loss of all troops, all craft or all escorts ends the
    // invasion.
    if (!plan.sailsAlone) groups.push(plan.reservedNavyFleetIds);
    if (!port || !goal || groups.some((ids) => ids.length === 0)) return 'Reset: missing required state';
    // Once the force has gathered at sea it no longer needs the port, and losing it then does not
    // matter.
    if (!plan.haveUnitsDisembarked && port.ownerCountry !== country) return 'Reset: starting port lost';

    // Landed troops have to leave the list before the sailing step. There they would make the
    // force look scattered, and the next order would send them back to the sea.
    this.checkIfLandUnitsAreOnEnemyLand(port);
    if (plan.reservedLandUnitIds.length === 0) return 'All troops are ashore';
    return sail(this, port, goal);
  }

  /** Troops that have landed go back to the army. */
  checkIfLandUnitsAreOnEnemyLand(this: NavalInvasionAi, port: Province): void {
    // The port is land as well, so troops still waiting in it must not be taken for landed.
    const hasLanded = ({ currentProvince }: Unit) => isLand(currentProvince) && currentProvince !== port;
    const troops = this.reservedLandUnits;
    for (const unit of troops.filter(hasLanded)) unit.aiReservedNavalInvasion = false;
    this.navalInvasionPrepStats.reservedLandUnitIds = idsOf(troops.filter((unit) => !hasLanded(unit)));
  }

  /** Onto the enemy's shore, or a friendly one if he has lost it meanwhile. Tired troops avoid a fight. */
  moveLandUnitsOntoLand(this: NavalInvasionAi, sea: Province): Ending {
    const { country, gameProcessor, reservedLandUnits: troops } = this;
    const coast = sea.connectingProvinces.filter(isLand);
    const hostile = coast.filter(({ ownerCountry }) => isEnemyOf(country, ownerCountry));
    const shore = hostile.length > 0 ? hostile : coast.filter(({ ownerCountry }) => isFriendOf(country, ownerCountry));
    if (shore.length === 0) return 'No shore to land on';

    const isUndefended = (beach: Province) =>
      gameProcessor.getEnemyUnitListInProvince(country, beach, unitCategories.LAND).length === 0;
    // A single unit with enough morale opens the whole shore to all the troops. Otherwise only
    // beaches without enemy land units remain, and if there are none the troops stay aboard and
    // try again at the next step.
    const beaches = troops.some(hasMoraleForContestedLanding) ? shore : shore.filter(isUndefended);
    for (const unit of troops) {
      // Units already on their way keep their target. Each of the others draws its own beach, so
      // the force may land in several places.
      const beach = !unit.targetProvince && beaches.length > 0 && pickRandom(beaches, gameProcessor.aiRandom.quick);
      if (beach) this.moveUnits([unit], beach);
    }
    return null;
  }
}

/** The force meets off its port first, so that it crosses as one. */
function sail(planner: NavalInvasionAi, { portWaterProvince: roads }: Province, goal: Province): Ending {
  const plan = planner.navalInvasionPrepStats;
  const force = [...planner.reservedNavyFleet, ...planner.reservedLandingCrafts, ...planner.reservedLandUnits];
  const isGatheredIn = (sea: Province | null) => force.every((unit) => unit.currentProvince === sea);
  // Once set, this stays true, so a force that strings out during the crossing is not called back
  // to its port.
  plan.haveUnitsDisembarked ||= isGatheredIn(roads);

  if (plan.haveUnitsDisembarked) {
    if (isGatheredIn(goal)) return planner.moveLandUnitsOntoLand(goal);
    if (!planner.country.provincesWithinNavalRangeSet.has(goal))
      return 'Target water province no longer within naval range';
    // Craft under way are left out, and one stationary craft away from the goal is enough to test
    // the route.
    const waiting = planner.reservedLandingCrafts.find((craft) => craft.isStationary && craft.currentProvince !== goal);
    if (waiting && !hasRoute(waiting, goal)) return 'No way to the target water province';
  }
  const next = plan.haveUnitsDisembarked ? goal : roads;
  if (!next) {
    console.error(PORT_WITHOUT_SEA);
    return PORT_WITHOUT_SEA;
  }
  planner.moveUnits(force, next);
  return null;
}

/**
 * An empty path means that there is no way. Both callers deal with a ship that is already at its
 * goal before they ask.
 */
export function hasRoute(ship: Unit, goal: Province): boolean {
  return ship.gameProcessor.pathfinder.findPath(ship, ship.currentProvince, goal, 'navalInvasion').length > 0;
}

function isFighting(unit: Unit): boolean {
  return Boolean(unit.attackingBattle || unit.navalBattle || unit.airBattle || unit.bombingBattle);
}

function hasMoraleForContestedLanding({ morale, maxMorale, strengthFraction }: Unit): boolean {
  // Morale is measured against what the unit's present strength allows: at a maximum of 100 and
  // half strength that is 50, so 45 is enough. A full value of 0 never qualifies, although 0 >= 0
  // would pass.
  const fullMorale = maxMorale * strengthFraction;
  return fullMorale > 0 && morale >= MORALE_FOR_CONTESTED_LANDING * fullMorale;
}
