import type { PointData } from 'pixi.js';
import { nearestCopyX } from '../map/wrap';

const TENSION = 0.4;

/** Moves each point to the copy of the world nearest the one before it, so that a line never jumps at the seam. */
export function joinAcrossSeam(points: readonly PointData[], mapWidth: number): PointData[] {
  const joined: PointData[] = [];
  for (const { x, y } of points) joined.push({ x: nearestCopyX(x, joined.at(-1)?.x ?? x, mapWidth), y });
  return joined;
}

/** A cardinal spline: point `i` of the input is point `i * samplesPerLeg` of the result. */
export function getCurvePoints(points: readonly PointData[], samplesPerLeg: number): PointData[] {
  const curve = points.slice(0, 1);
  for (const [index, from] of points.entries()) {
    const to = points[index + 1];
    if (!to) break;
    const before = points[index - 1] ?? from;
    const after = points[index + 2] ?? to;
    for (let sample = 1; sample <= samplesPerLeg; sample++) {
      const along = (axis: 'x' | 'y') =>
        hermite(before[axis], from[axis], to[axis], after[axis], sample / samplesPerLeg);
      curve.push({ x: along('x'), y: along('y') });
    }
  }
  return curve;
}

function hermite(before: number, from: number, to: number, after: number, t: number): number {
  const [t2, t3] = [t * t, t * t * t];
  const ends = (2 * t3 - 3 * t2 + 1) * from + (3 * t2 - 2 * t3) * to;
  return ends + TENSION * ((t3 - 2 * t2 + t) * (to - before) + (t3 - t2) * (after - from));
}
