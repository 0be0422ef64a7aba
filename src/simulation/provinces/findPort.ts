/*
 * Chooses where a province's port stands and which water it opens on. It measures every usable
 * border, keeps the longest, then walks half its length along the line; null means that no border
 * qualifies.
 */
import { distanceBetweenPoints, type Point } from '../maths/geometry';
import type { Province } from './Province';
import type { MapPoint } from './worldData';

/** A port lies half-way along the province's longest border with passable water. */
export function findPort(province: Province): { position: Point; water: Province } | null {
  let longest: { points: MapPoint[]; length: number; water: Province } | null = null;
  for (const { neighbor_province_id, points } of province.borderPolylines) {
    const water = province.gameProcessor.PROVINCES.get(neighbor_province_id);
    // A line of fewer than two points has no segment, and `pointAlong` relies on there being one.
    if (!water?.isPassableWater || points.length < 2) continue;
    const length = lengthOf(points);
    // On equal lengths the earlier border stays.
    if (!longest || length > longest.length) longest = { points, length, water };
  }
  return longest && { position: pointAlong(longest.points, longest.length / 2), water: longest.water };
}

/** The length of the segment that ends at `points[end]`. */
function segmentLength(points: MapPoint[], end: number): number {
  return distanceBetweenPoints(...points[end - 1]!, ...points[end]!);
}

function lengthOf(points: MapPoint[]): number {
  let length = 0;
  for (let end = 1; end < points.length; end++) length += segmentLength(points, end);
  return length;
}

function pointAlong(points: MapPoint[], distance: number): Point {
  let walked = 0;
  let end = 1;
  // Stops at the last segment at the latest, so rounding in the sums cannot carry `end` past the
  // points.
  while (end < points.length - 1 && walked + segmentLength(points, end) < distance) {
    walked += segmentLength(points, end++);
  }
  const length = segmentLength(points, end);
  // Repeated points make a segment of no length; without the test, 0 / 0 would give NaN
  // coordinates.
  const fraction = length > 0 ? (distance - walked) / length : 0;
  const [fromX, fromY] = points[end - 1]!;
  const [toX, toY] = points[end]!;
  return { x: fromX + (toX - fromX) * fraction, y: fromY + (toY - fromY) * fraction };
}
