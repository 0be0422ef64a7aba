/*
 * Decides how many land units each blob should have and then which units those are. Threat scores
 * are turned into counts, with the most threatened blob first, and the counts are softened so that
 * small surpluses stay put. Units are then drafted from a shared pool in that same order, which is
 * why the insertion order of the maps matters. Reachability is looked up in a cache kept on the
 * TroopsAi, and crossings between blobs are limited by a counter that is reset once per
 * assignment.
 */
import type { Blob } from '@/simulation/analysis/blobs';
import { groupBy, sumOf } from '@/simulation/foundations/collections';
import { findHighest } from '@/simulation/foundations/ordering';
import { squaredDistanceBetween } from '@/simulation/movement/terrain';
import type { Province } from '@/simulation/provinces/Province';
import type { Unit } from '@/simulation/units/Unit';
import { heaviestFirst, shareOut, type Weighted } from '../quotas';
import type { TroopsAi } from './TroopsAi';
import { findCommonEnemies } from './threats';

/**
 * The whole cache is dropped at once: emptied at tick 100, it is kept at 399 and emptied again at
 * 400.
 */
const REACHABILITY_REMEMBERED_TICKS = 300;

/** Shares the army out over the separate pieces of the country's land, and of its allies'. */
export class Allocation {
  /** The most threatened blob comes first. */
  calculateBlobTroopCountAllocation(this: TroopsAi, extraUnits = 0): Map<Blob, number> {
    const unitCount = this.countAvailableLandUnits(this.country) + extraUnits;
    // An empty map means that nobody gets assigned, and so nothing is deployed.
    if (this.ownBlobs.length === 0 || unitCount <= 0) return new Map();

    const scored = this.calculateAllBlobThreatScores([...this.ownBlobs, ...findAlliedBlobsInNeed(this)]).map(
      ({ blob, scoreBreakdown }): Weighted<Blob> => [blob, scoreBreakdown.total],
    );
    const ranked = heaviestFirst(scored);
    const totalThreat = sumOf(scored, ([, threat]) => threat);
    // With a minimum of 2 and 3 blobs, 10 units set aside 6 and share out 4 by threat. With 6
    // units the test 6 > 6 fails, the minimum falls to 0 and all 6 go by threat.
    const least = unitCount > ranked.length * this.minimumTroopsPerBlob ? this.minimumTroopsPerBlob : 0;
    const shares = shareOut(unitCount - ranked.length * least, ranked, totalThreat);
    return new Map(ranked.map(([blob]) => [blob, least + (shares.get(blob) ?? 0)]));
  }

  /** Where one more land unit would be sent, once those on order have come. */
  predictNextTroopBlob(this: TroopsAi, plannedUnits = 0): Blob | null {
    // Runs the allocation twice, one unit apart, and looks for the blob that gained.
    const before = this.calculateBlobTroopCountAllocation(plannedUnits);
    const after = this.calculateBlobTroopCountAllocation(plannedUnits + 1);
    const countBefore = (blob: Blob) => before.get(blob) ?? 0;
    const growth = (blob: Blob) => (after.get(blob) ?? 0) - countBefore(blob);
    // Only own blobs are candidates, although allied ones take part in both allocations and may be
    // the ones to gain the unit.
    return findHighest(this.ownBlobs, growth, -1) ?? findHighest(this.ownBlobs, countBefore) ?? null;
  }

  /** A blob keeps a few more units than it needs, so that armies do not shuttle to and fro. */
  settleBlobTroopCounts(this: TroopsAi, wanted: Map<Blob, number>): Map<Blob, number> {
    // Goes by the province a unit was last posted to, so units still marching count for their
    // destination.
    const assigned = this.getTroopsAssignedToBlobs();
    const settled = new Map(wanted);
    for (const [blob, count] of wanted) {
      const assignedCount = assigned.get(blob)?.length ?? 0;
      // With nobody assigned the surplus is zero or negative, so the odd result of dividing by
      // zero below has no effect.
      const surplus = assignedCount - count;
      const isSlight =
        surplus / assignedCount < this.blobReassignmentThreshold &&
        surplus <= this.blobReassignmentThresholdUnitCountMax;
      // 20 assigned and 19 wanted gives 1/20 = 0.05, so 20 stay. 10 assigned and 9 wanted gives
      // exactly 0.1, which is not below the threshold, so the count is 9. Raised counts can add up
      // to more than the army has, and then blobs late in the order go short.
      if (surplus > 0 && isSlight) settled.set(blob, assignedCount);
    }
    return settled;
  }

  calculateTroopsToCurrentBlobMap(this: TroopsAi): Map<Blob, Unit[]> {
    return groupBy(this.getAvailableLandUnitSet(this.country), (unit) => this.blobOf(unit.currentProvince));
  }

  getTroopsAssignedToBlobs(this: TroopsAi): Map<Blob, Unit[]> {
    return groupBy(this.getAvailableLandUnitSet(this.country), (unit) => this.blobOf(unit.aiAssignedProvince));
  }

  /** Empties the pool of all who have a quota to fill: first those who are there or on their way, then anybody. */
  assignUnitsToBlobs(this: TroopsAi, counts: Map<Blob, number>, pool: Set<Unit>): Map<Blob, Unit[]> {
    forgetOldReachability(this);
    this.ai.waterDangerMap.resetTransitCounter();
    // A blob with a count of 0 gets its empty list too, so that leftovers can still be placed
    // there.
    const assigned = new Map(Array.from(counts.keys(), (blob): [Blob, Unit[]] => [blob, []]));
    // Appends to the blob's list across several calls, so the quota covers them all together.
    const draft = (blob: Blob, units: Unit[], candidates: Iterable<Unit> = []) => {
      const quota = counts.get(blob) ?? 0;
      for (const unit of candidates) {
        if (units.length >= quota) return;
        // The grouped lists were made before drafting began and may name units that are already
        // taken; the pool has the last word.
        if (!pool.has(unit) || !this.canUnitReachBlob(unit, blob)) continue;
        units.push(unit);
        pool.delete(unit);
      }
    };

    const standing = groupBy(pool, (unit) => this.blobOf(unit.currentProvince));
    const underWay = groupBy(pool, (unit) => this.blobOf(unit.aiAssignedProvince));
    // This pass ends for all blobs before strangers are drafted, so a threatened blob does not
    // strip another of units that it can use itself.
    for (const [blob, units] of assigned) {
      draft(blob, units, standing.get(blob));
      draft(blob, units, underWay.get(blob));
    }
    for (const [blob, units] of assigned) draft(blob, units, pool);
    // Leftovers may push a blob above its count. A unit that reaches no blob gets no assignment in
    // this run.
    for (const unit of pool) findPlaceForLeftover(this, unit, assigned)?.push(unit);
    return assigned;
  }

  /** Leaving one blob for another counts as a sea crossing, of which only so many are planned at a time. */
  canUnitReachBlob(this: TroopsAi, unit: Unit, blob: Blob): boolean {
    if (blob.has(unit.currentProvince)) return true;
    const { waterDangerMap } = this.ai;
    const origin = this.blobOf(unit.currentProvince);
    // A unit that stands in no blob is exempt: it is neither refused here nor counted or cached
    // below.
    if (origin && waterDangerMap.isWaterTransitLimitReached()) return false;
    const goal = firstProvinceOf(blob);
    if (!goal) return false;
    if (!origin) return hasRoute(unit, goal);

    const key = `${firstProvinceOf(origin)?.id}_${goal.id}`;
    // A remembered false is kept too, since only a missing entry falls through to the path search.
    // The first unit asked thus answers for its whole blob.
    const isReachable = this._blobReachabilityCache.get(key) ?? hasRoute(unit, goal);
    this._blobReachabilityCache.set(key, isReachable);
    if (isReachable) waterDangerMap.incrementTransitCounter();
    return isReachable;
  }
}

/**
 * Takes in all blobs of a qualifying ally, even those far from the enemy; calculateBlobThreatScore
 * gives these a total of 0.
 */
function findAlliedBlobsInNeed({ country, gameProcessor, neighbourThreatScoreMap }: TroopsAi): Blob[] {
  return [...country.countriesAlliedWithSet]
    .filter((ally) => findCommonEnemies(country, ally).some((enemy) => neighbourThreatScoreMap.get(enemy.id)))
    .flatMap((ally) => gameProcessor.globalAi.countryBlobsMap.get(ally) ?? []);
}

function forgetOldReachability(troops: TroopsAi): void {
  const tick = troops.gameProcessor.gameTickCounter;
  if (tick - troops._blobReachabilityCacheTick < REACHABILITY_REMEMBERED_TICKS) return;
  troops._blobReachabilityCache.clear();
  troops._blobReachabilityCacheTick = tick;
}

/** The units of the blob it stands in, or else of the nearest one that it can reach. */
function findPlaceForLeftover(troops: TroopsAi, unit: Unit, assigned: Map<Blob, Unit[]>): Unit[] | undefined {
  const here = troops.blobOf(unit.currentProvince);
  let nearest = here && assigned.get(here);
  if (nearest) return nearest;

  let shortest = Infinity;
  for (const [blob, units] of assigned) {
    const goal = firstProvinceOf(blob);
    const distance = goal ? squaredDistanceBetween(unit.currentProvince, goal) : Infinity;
    // The distance is compared first, which spares a path search and keeps farther blobs from
    // using up the crossing limit. A blob without provinces has an infinite distance and is
    // skipped here.
    if (distance >= shortest || !troops.canUnitReachBlob(unit, blob)) continue;
    nearest = units;
    shortest = distance;
  }
  return nearest;
}

/**
 * One province stands for the whole blob, both as a goal and in cache keys.
 */
function firstProvinceOf(blob: Blob): Province | undefined {
  return blob.values().next().value;
}

function hasRoute(unit: Unit, goal: Province): boolean {
  return unit.gameProcessor.pathfinder.findPath(unit, unit.currentProvince, goal, 'canUnitReachBlob').length > 0;
}
