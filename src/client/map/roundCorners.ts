import type { MapPoint } from '@/simulation/provinces/worldData';
import type { Ring } from './grownShape';

type ReadonlyPoint = Readonly<MapPoint>;

/** In world units, one cut after the other. The first is wide enough to turn a stair of pixels into a slope. */
const CUTS = [3, 1];
/** A line that turns by less than 20 degrees looks round already. */
const GENTLE_TURN_COSINE = Math.cos(Math.PI / 9);

/**
 * A province's outline without its corners. Points where borders meet stay, and each corner is cut the same way from
 * either side, so that neighbours remain flush.
 */
export function roundOutline(rings: readonly Ring[], borders: readonly { points: Ring }[]): Ring[] {
  const meetings = borders.flatMap(({ points }) => {
    const ends = [points[0]!, points.at(-1)!];
    return isSamePoint(ends[0]!, ends[1]!) ? [] : ends;
  });
  return rings.map((ring) => roundCorners(ring, meetings));
}

/** The same for the border between two provinces. */
export function roundBorder(points: Ring): Ring {
  return roundCorners(points, [points[0]!, points.at(-1)!]);
}

function roundCorners(ring: Ring, kept: readonly ReadonlyPoint[]): Ring {
  return CUTS.reduce((rounded, cut) => cutCorners(rounded, kept, cut), ring);
}

function cutCorners(ring: Ring, kept: readonly ReadonlyPoint[], cut: number): Ring {
  const points: ReadonlyPoint[] = [];
  let before = ring[ring.length - 1]!;
  for (let i = 0; i < ring.length; i++) {
    const corner = ring[i]!;
    const after = ring[i + 1] ?? ring[0]!;
    if (isGentle(before, corner, after) || kept.some((point) => isSamePoint(point, corner))) {
      points.push(corner);
    } else {
      const first = stepTowards(corner, before, cut);
      if (points.length === 0 || !isSamePoint(first, points[points.length - 1]!)) points.push(first);
      points.push(stepTowards(corner, after, cut));
    }
    before = corner;
  }
  if (isSamePoint(points[0]!, points[points.length - 1]!)) points.pop();
  return points;
}

/** Stops in the middle, where it meets the step from the other end. */
function stepTowards(from: ReadonlyPoint, to: ReadonlyPoint, length: number): ReadonlyPoint {
  const dx = to[0] - from[0];
  const dy = to[1] - from[1];
  const distance = Math.sqrt(dx * dx + dy * dy);
  if (distance <= 2 * length) return [(from[0] + to[0]) / 2, (from[1] + to[1]) / 2];
  return [from[0] + (dx * length) / distance, from[1] + (dy * length) / distance];
}

function isGentle(before: ReadonlyPoint, corner: ReadonlyPoint, after: ReadonlyPoint): boolean {
  const x1 = corner[0] - before[0];
  const y1 = corner[1] - before[1];
  const x2 = after[0] - corner[0];
  const y2 = after[1] - corner[1];
  return x1 * x2 + y1 * y2 >= GENTLE_TURN_COSINE * Math.sqrt((x1 * x1 + y1 * y1) * (x2 * x2 + y2 * y2));
}

function isSamePoint(a: ReadonlyPoint, b: ReadonlyPoint): boolean {
  return a[0] === b[0] && a[1] === b[1];
}
