/*
 * Spreads the units of one blob over its border provinces and then sends orders for them. Borders
 * and neighbour threats become an influence for each border province, influences become unit
 * counts, and counts become posts stored in aiAssignedProvince. Marching orders follow from those
 * posts, and attacks are decided last. At the end of a run, the numbers assigned to the blobs and
 * standing in them also tell whether the next invasion can begin.
 */
import type { Blob } from '@/simulation/analysis/blobs';
import {
  addLandBorders,
  type BorderMap,
  isCountry,
  keyOf,
  type Neighbour,
  startBorderMap,
} from '@/simulation/analysis/borders';
import type { Country } from '@/simulation/countries/Country';
import { sumOf } from '@/simulation/foundations/collections';
import { detMat } from '@/simulation/maths/detMat';
import { findNearest, squaredDistanceBetween } from '@/simulation/movement/terrain';
import type { Province } from '@/simulation/provinces/Province';
import type { Unit } from '@/simulation/units/Unit';
import { fillQuotas, heaviestFirst, shareOut } from '../quotas';
import type { TroopsAi } from './TroopsAi';
import { decideTroopAttacks } from './troopAttacks';

/** Inside one blob: the units line its borders, thickest where the threat is greatest, and attack from there. */
export class Placement {
  deployInBlob(this: TroopsAi, blob: Blob, units: Unit[]): void {
    if (units.length === 0) return;
    const influences = this.computeInfluenceMap(blob, units.length);
    // Has to come before the move step, which reads the aiAssignedProvince that is written here.
    this.assignUnitsToProvinces(units, this.calculateDesiredUnitCountPerProvince(influences, units.length));
    this.moveTroopsToAssignedBorderSegments(units);
    this.attackWithTroops(units);
  }

  getBorderProvinceMap(this: TroopsAi, blob: Blob): BorderMap {
    // The owner may be an ally. Land of any other owner then counts as a border, the commanding
    // country's own included.
    const blobOwner = this.gameProcessor.globalAi.blobToCountryMap.get(blob);
    const borders = startBorderMap([...blob].filter((province) => province.isCoastalProvince));
    addLandBorders(borders, blob, (owner) => owner !== blobOwner);
    return borders;
  }

  /** Forts stay manned against anybody but allies and dwarfs. */
  doesNeighbourJustifyFortMinimum(this: TroopsAi, neighbour: Neighbour): boolean {
    // The coastline and unowned land are no countries, so a fort facing nothing else earns no
    // extra influence.
    if (!isCountry(neighbour) || this.country.isAlliedWith(neighbour)) return false;
    const ownPower = this.country.stats.countryPowerScore;
    // With an own power of 100, a neighbour of 20 still counts (20 * 5 = 100), while one of 19
    // does not.
    return neighbour.stats.countryPowerScore * this.weakNeighbourFortMinimumPowerRatio >= ownPower;
  }

  /** How much each border province needs troops: as much as the worst that it faces. */
  computeInfluenceMap(this: TroopsAi, blob: Blob, unitCount: number): Map<Province, number> {
    const { country } = this;
    const isOwn = this.gameProcessor.globalAi.blobToCountryMap.get(blob) === country;
    const influences = new Map<Province, number>();
    const garrisons: Province[] = [];
    const borders = this.getBorderProvinceMap(blob);
    this.blobToBorderProvinceMap.set(blob, borders);
    for (const [neighbour, provinces] of borders) {
      // On an ally's land only borders with the country's enemies carry a threat.
      const isOurConcern = isOwn || (isCountry(neighbour) && country.isAtWarWith(neighbour));
      const threat = isOurConcern ? (this.neighbourThreatScoreMap.get(keyOf(neighbour)) ?? 0) : 0;
      const mansForts = this.doesNeighbourJustifyFortMinimum(neighbour);
      for (const province of provinces) {
        const fort = mansForts ? (province.buildings.fort ?? 0) : 0;
        // A threat of 45 weighs 13.5 on a province that the country does not own itself.
        const need = province.ownerCountry === country ? threat : threat * this.allyHelpModifier;
        // A province that touches several neighbours turns up once for each. The highest value
        // wins and they are not added up: 5 and 12 give 12.
        influences.set(province, Math.max(influences.get(province) ?? 0, need, getFortInfluence(fort)));
        // A fort can be listed more than once, which changes nothing, as its floor is applied with
        // a maximum.
        if (fort >= this.minFortLevelForGarrison) garrisons.push(province);
      }
    }
    // The check on unitCount prevents a division by zero, since the debug notes may ask about a
    // blob that wants no troops.
    if (isOwn && unitCount > 0) secureGarrisons(this, influences, garrisons, unitCount);
    return influences;
  }

  calculateDesiredUnitCountPerProvince(influences: Map<Province, number>, unitCount: number): Map<Province, number> {
    return shareOut(unitCount, heaviestFirst(influences));
  }

  /** Uses the counts up. A unit for which none is left keeps the province it had. */
  assignUnitsToProvinces(this: TroopsAi, units: readonly Unit[], counts: Map<Province, number>): void {
    const post = (unit: Unit, province: Province) => {
      unit.aiAssignedProvince = province;
    };
    // The search for the nearest post reads the keys of the same map that fillQuotas is given, so
    // it sees what has been changed there in the meantime.
    fillQuotas(units, counts, post, { nearestPostOf: (unit) => this.findClosestProvince(unit, counts) });
  }

  findClosestProvince(this: TroopsAi, unit: Unit, counts: Map<Province, number>): Province | null {
    return findNearest(unit.currentProvince, counts.keys(), (a, b) => this.calculateDistanceSquared(a, b));
  }

  /**
   * Squares order the same way as the distances themselves, which is enough to find the nearest.
   */
  calculateDistanceSquared(a: Province, b: Province): number {
    return squaredDistanceBetween(a, b);
  }

  moveTroopsToAssignedBorderSegments(this: TroopsAi, units: readonly Unit[]): void {
    for (const { id, aiAssignedProvince, currentProvince } of units) {
      // A unit already at its post gets no order, so it is not disturbed.
      if (aiAssignedProvince && aiAssignedProvince !== currentProvince) this.moveTroops([id], aiAssignedProvince.id);
    }
  }

  /** @param side whose wars they fight, and on whose supplies. */
  attackWithTroops(this: TroopsAi, units: readonly Unit[], side: Country = this.country): void {
    // Enemies and supplies come from the given side, but the orders still go out through this AI.
    decideTroopAttacks({
      troopsArray: units,
      enemyCountriesSet: side.countriesAtWarWithSet,
      ownCountry: side,
      sendMoveOrder: (unitIds, provinceId) => this.moveTroops(unitIds, provinceId),
      sendSupportOrder: (unitIds, provinceId) => this.supportAttack(unitIds, provinceId),
      rng: this.gameProcessor.aiRandom.quick,
    });
  }

  /** Ready when no blob that faces the next victim is still waiting for troops. */
  checkTroopsReadyForInvasion(this: TroopsAi): void {
    const { plannedTarget, ownBlobs } = this;
    // Compares numbers, not the units themselves: 5 assigned and 3 standing there means that the
    // blob is waiting.
    const isWaitingForTroops = (blob: Blob) =>
      (this.troopsAssignedToBlobMap.get(blob)?.length ?? 0) > (this.troopsToCurrentBlobMap.get(blob)?.length ?? 0);
    // False without a target or without own land. The borders are worked out only for blobs that
    // are waiting.
    this.troopsReadyForNextInvasion =
      plannedTarget !== undefined &&
      ownBlobs.length > 0 &&
      !ownBlobs.some((blob) => isWaitingForTroops(blob) && this.getBorderProvinceMap(blob).has(plannedTarget));
  }
}

/**
 * Level 1 gives 3.2 and level 10 about 16. A neighbour country that is no ally scores at least 5,
 * so a fort of level 1 does not outweigh one, while level 2 at about 5.2 can.
 */
function getFortInfluence(level: number): number {
  return level > 0 ? 3.2 * detMat.pow(level, 0.7) : 0;
}

/** A strong fort weighs at least a little more than one unit's share of the whole border. */
function secureGarrisons(troops: TroopsAi, influences: Map<Province, number>, forts: Province[], unitCount: number) {
  // An influence of 60 in all and 12 units make 5 per unit, so a strong fort gets at least 6.5.
  // The sum is taken before any fort is raised.
  const perUnit = sumOf(influences.values(), (influence) => influence) / unitCount;
  const least = perUnit * troops.fortGarrisonInfluenceMultiplier;
  for (const fort of forts) influences.set(fort, Math.max(influences.get(fort) ?? 0, least));
}
