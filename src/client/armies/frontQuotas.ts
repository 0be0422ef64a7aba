// How many units each province of a front should hold.
import { heaviestFirst, shareOut } from '@/ai/quotas';
import { detMat } from '@/simulation/maths/detMat';
import { spreadFrom } from '@/simulation/movement/terrain';
import type { Province } from '@/simulation/provinces/Province';
import type { Front } from './fronts';

function distributeCountByWeight<Part>(count: number, parts: readonly Part[], weigh: (part: Part) => number) {
  const shares = shareOut(count, heaviestFirst(parts.map((part) => [part, weigh(part)])));
  return parts.map((part) => [part, shares.get(part) ?? 0] as const);
}

/** The connected pieces of a front, each in order from one of its ends. */
function splitIntoSegments(provinces: readonly Province[]): Province[][] {
  const remaining = new Set(provinces);
  const isRemaining = (province: Province) => remaining.has(province);
  const segments: Province[][] = [];
  for (const start of remaining) {
    const farEnd = [...spreadFrom(start, isRemaining)].at(-1) ?? start;
    const segment = [...spreadFrom(farEnd, isRemaining)];
    for (const province of segment) remaining.delete(province);
    segments.push(segment);
  }
  return segments;
}

/** What does not divide evenly is spaced out along the segment. */
function spreadAlong(segment: readonly Province[], count: number): [Province, number][] {
  const { length } = segment;
  const spare = count % length;
  const reinforced = new Set(Array.from({ length: spare }, (_, k) => Math.floor(((k + 0.5) * length) / spare)));
  return segment.map((province, place) => [province, Math.floor(count / length) + Number(reinforced.has(place))]);
}

/** A front counts by its threat and by the root of its length. Provinces that get nothing are not listed. */
export function calculateProvinceUnitDistribution(unitCount: number, fronts: readonly Front[]): Map<Province, number> {
  const quotas = distributeCountByWeight(
    unitCount,
    fronts,
    (front) => front.threat * detMat.sqrt(front.provinces.length),
  )
    .flatMap(([front, count]) =>
      distributeCountByWeight(count, splitIntoSegments(front.provinces), ({ length }) => length),
    )
    .flatMap(([segment, count]) => spreadAlong(segment, count));
  return new Map(quotas.filter(([, count]) => count > 0));
}
