// Whether a unit may take one step, and what the step costs a route. Asked for every link of every search.
import { gameConfig } from '../config/gameConfig';
import type { Country } from '../countries/Country';
import { type UnitCategory, unitCategories } from '../kinds';
import { detMat } from '../maths/detMat';
import type { Province } from '../provinces/Province';
import type { Unit } from '../units/Unit';
import { isEnemyOf, isFriendOf } from '../wars/allegiance';
import { hasPort, isLand, isWater } from './terrain';

const { LAND, AIR, WATER } = unitCategories;

const NEUTRAL_AIRSPACE_COST = 3;
const EXILE_THROUGH_FOREIGN_LAND_COST = 5;
const COST_PRECISION = 100000;

/**
 * The trip that a step belongs to. It repeats the unit's owner and category because units come in many classes,
 * which makes reading their fields several times dearer than reading these.
 */
export class Journey {
  owner: Country;
  category: UnitCategory;

  constructor(
    public unit: Unit,
    public start: Province,
    public end: Province,
    /** Landing craft in a sea open every coast of it. */
    readonly usesLandingCraft = true,
    readonly forbidsEmbarking = false,
  ) {
    this.owner = unit.ownerCountry;
    this.category = unit.category;
  }

  /** Becomes another unit's: one journey for every marching unit in every tick would be an eighth of all garbage. */
  passTo(unit: Unit, start: Province, end: Province): this {
    this.unit = unit;
    this.start = start;
    this.end = end;
    this.owner = unit.ownerCountry;
    this.category = unit.category;
    return this;
  }
}

/** Ships and aircraft keep to their range, unless they are retreating or exiled. */
export function isBeyondReach(unit: Unit, province: Province): boolean {
  return isOutOfBounds(unit, unit.category, unit.ownerCountry, province);
}

function isOutOfBounds(unit: Unit, category: UnitCategory, owner: Country, province: Province): boolean {
  return category !== LAND && !isInRange(unit, category, owner, province) && !unit.isForcedRetreat && !unit.isExiled;
}

function isInRange(unit: Unit, category: UnitCategory, owner: Country, province: Province): boolean {
  if (category === WATER) return owner.provincesWithinNavalRangeSet.has(province);
  if (unit.carrierId === null) return owner.provincesWithinAircraftRangeSet.has(province);
  return !unit.gameProcessor.checkIfCarrierFighterIsOutOfRange(unit, province);
}

/** A ship that was left outside its range may sail back through the waters between. */
function leavesBounds({ unit, category, owner, start }: Journey, from: Province, to: Province): boolean {
  if (!isOutOfBounds(unit, category, owner, to)) return false;
  return category === AIR || isInRange(unit, category, owner, start) || isInRange(unit, category, owner, from);
}

export function isStepBlocked(journey: Journey, from: Province, to: Province): boolean {
  const { unit, category, owner } = journey;
  if (to.isImpassable && category !== AIR) return true;
  if (category === LAND ? isClosedToTroops(journey, from, to) : leavesBounds(journey, from, to)) return true;
  if (category === WATER && isClosedToShips(from, to)) return true;
  if (to.isRiverCanal && isCanalClosedTo(owner, to)) return true;
  if (!to.isOwnable) return false;
  if (unit.isBarredFrom(to)) return true;

  const holder = to.ownerCountry;
  if (holder === null || holder === owner) return false;
  if (owner.isAtWarWith(holder)) return category !== AIR && isAttackForbidden(journey, from, holder);
  return !owner.isAlliedWith(holder) && !mayEnterNeutralLand(unit, holder);
}

/** Ships go from the sea into a port and back out the same way, never over land. */
function isClosedToShips(from: Province, to: Province): boolean {
  if (isLand(from)) return to !== from.portWaterProvince;
  return isLand(to) && from !== to.portWaterProvince;
}

function isClosedToTroops(journey: Journey, from: Province, to: Province): boolean {
  if (isLand(to)) return isWater(from) && !mayLand(journey, from, to);
  if (isLand(from) && (journey.forbidsEmbarking || to !== from.portWaterProvince || !hasPort(from))) return true;
  return isSeaTooDangerous(journey, to);
}

/** Computer players do not set out over waters where they have met the enemy. */
function isSeaTooDangerous({ unit, owner, start }: Journey, sea: Province): boolean {
  if (owner.isHuman || isWater(start) || !owner.aiActor?.waterDangerMap.isDangerous(sea.id)) return false;
  return !unit.aiReservedNavalInvasion && !unit.isForcedRetreat && !unit.isExiled;
}

function mayLand({ unit, owner, usesLandingCraft }: Journey, sea: Province, coast: Province): boolean {
  if (usesLandingCraft) {
    for (const other of sea.unitSet) {
      if (other.ownerCountry === owner && other.type === 'landingCraft') return true;
    }
  }
  if (!hasPort(coast)) return false;
  if (isFleeingHome(unit)) return true;
  return isFriendOf(owner, coast.ownerCountry) || mayEnterAsVolunteer(unit, coast.ownerCountry);
}

function isCanalClosedTo(country: Country, canal: Province): boolean {
  const isHostile = ({ ownerCountry }: Province) =>
    isEnemyOf(country, ownerCountry) || hasEmbargoWith(country, ownerCountry);
  return canal.linksLandProvinces?.some(isHostile) ?? false;
}

function isAttackForbidden({ unit, owner, category, end }: Journey, from: Province, enemy: Country): boolean {
  // The retreat would break off at the border.
  if (isFleeingHome(unit)) return true;
  const base = from.ownerCountry;
  const isFromThirdCountry = base !== null && base !== enemy && !base.isAtWarWith(enemy);
  if (isFromThirdCountry) return true;

  // Computer armies enter enemy land only to stay there, and take one province at a time.
  if (owner.isHuman || category !== LAND) return false;
  return base === enemy || !isEnemyOf(owner, end.ownerCountry);
}

function mayEnterNeutralLand(unit: Unit, neutral: Country): boolean {
  if (unit.category === AIR && (gameConfig.airUnitsCanFlyInNeutralTerritory || unit.isForcedRetreat)) return true;
  if (isFleeingHome(unit)) return true;
  return mayEnterAsVolunteer(unit, neutral) || (unit.hostCountry?.isAtWarWith(neutral) ?? false);
}

function mayEnterAsVolunteer(unit: Unit, host: Country | null): boolean {
  const agreement = host && unit.ownerCountry.volunteersSentMap.get(host.id);
  if (!agreement) return false;
  return unit.volunteerForCountryId === host.id || agreement.currentVolunteers < agreement.divisionCount;
}

function isFleeingHome(unit: Unit): boolean {
  return unit.isExiled && unit.isForcedRetreat;
}

function hasEmbargoWith(country: Country, other: Country | null): boolean {
  return other !== null && country.countriesEmbargoingSet.has(other);
}

export interface StepMultipliers {
  _landToWaterMultiplier: number;
  _waterToLandMultiplier: number;
  _enemyTerritoryMultiplier: number;
  /** A player's troops that are only relocating keep out of enemy land if they can. */
  _relocationEnemyTerritoryMultiplier: number;
}

/** Never less than `length`, which keeps the straight line a safe estimate. */
export function getStepCost(
  journey: Journey,
  from: Province,
  to: Province,
  length: number,
  multipliers: StepMultipliers,
): number {
  const { unit, owner, category, end } = journey;
  const holder = to.ownerCountry;
  let cost = length;
  let penalty = 0;

  if (category !== AIR && from.type !== to.type) {
    const isEmbarking = isLand(from);
    cost *= isEmbarking ? multipliers._landToWaterMultiplier : multipliers._waterToLandMultiplier;
    penalty = gameConfig.seaTransitionPathPenalty;
    if (!isEmbarking && !hasPort(to)) penalty += gameConfig.unportedLandingPathPenalty;
  }
  if (holder && !isFriendOf(owner, holder)) {
    const isEnemyLand = owner.isAtWarWith(holder);
    if (category === LAND && isEnemyLand) {
      cost *= multipliers._enemyTerritoryMultiplier;
      if (owner.isHuman && !isEnemyOf(owner, end.ownerCountry)) cost *= multipliers._relocationEnemyTerritoryMultiplier;
    }
    if (category === AIR && !isEnemyLand) cost *= NEUTRAL_AIRSPACE_COST;
    if (unit.isExiled) cost *= EXILE_THROUGH_FOREIGN_LAND_COST;
  }

  cost = detMat.round((cost + penalty) * COST_PRECISION) / COST_PRECISION;
  if (!Number.isNaN(cost)) return cost;
  console.warn('Pathfinder province weights not found');
  return 1;
}
