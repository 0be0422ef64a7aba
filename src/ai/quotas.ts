// How a number of units is shared out over places, and which unit goes where.

import { sumOf } from '@/simulation/foundations/collections';
import { highestFirst } from '@/simulation/foundations/ordering';
import { detMat } from '@/simulation/maths/detMat';
import { findNearest } from '@/simulation/movement/terrain';
import type { Province } from '@/simulation/provinces/Province';
import type { Unit } from '@/simulation/units/Unit';

export type Weighted<Place> = readonly [place: Place, weight: number];

export function heaviestFirst<Place>(places: Iterable<Weighted<Place>>): Weighted<Place>[] {
  return highestFirst(places, ([, weight]) => weight);
}

/** Each place gets its whole share and the first ones the rest. A place that gets nothing is not listed. */
export function shareOut<Place>(
  count: number,
  ranked: readonly Weighted<Place>[],
  totalWeight = sumOf(ranked, ([, weight]) => weight),
): Map<Place, number> {
  const quotas = new Map<Place, number>();
  if (totalWeight === 0) return quotas;
  let rest = count;
  for (const [place, weight] of ranked) {
    const share = detMat.floor(count * (weight / totalWeight));
    if (share > 0) quotas.set(place, share);
    rest -= share;
  }
  for (const [place] of ranked.slice(0, Math.max(0, rest))) quotas.set(place, (quotas.get(place) ?? 0) + 1);
  return quotas;
}

interface Posting {
  lastPostOf?: (unit: Unit) => Province | null;
  nearestPostOf?: (unit: Unit) => Province | null;
}

/**
 * Uses the quotas up. Who stands where he is wanted stays, and who is still wanted at his last post keeps it; the
 * others take the nearest free post, while any is left.
 */
export function fillQuotas(
  units: readonly Unit[],
  quotas: Map<Province, number>,
  post: (unit: Unit, province: Province) => void,
  { lastPostOf, nearestPostOf = (unit) => findNearest(unit.currentProvince, quotas.keys()) }: Posting = {},
): void {
  const take = (unit: Unit, province: Province | null) => {
    const quota = province && quotas.get(province);
    if (!quota) return false;
    if (quota > 1) quotas.set(province, quota - 1);
    else quotas.delete(province);
    post(unit, province);
    return true;
  };
  const movers = units
    .filter((unit) => !take(unit, unit.currentProvince))
    .filter((unit) => !lastPostOf || !take(unit, lastPostOf(unit)));
  for (const unit of movers) take(unit, nearestPostOf(unit));
}
