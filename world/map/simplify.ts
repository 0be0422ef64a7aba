/*
 * Thins traced borders to fewer points while keeping them from crossing or touching except at
 * shared ends. Every arc is first thinned at its own tolerance, then all the lines are laid into a
 * grid of squares, where only segments that share a square are compared. Arcs that clash are
 * thinned again from their original points at a smaller tolerance, and the check is repeated over
 * all lines.
 */
import { addTo } from '../lists';
import { boxOf, distanceToSegment } from './geometry';
import type { Point } from './projection';
import { type Arc, indexOf } from './trace';

interface Segment {
  arc: number;
  from: Point;
  to: Point;
}

const GRID_PX = 32;
/**
 * A tolerance of 2 becomes 1.3 for the second try and 0.845 for the third.
 */
const TIGHTENING = 0.65;

/** Thins out each arc once, for both of its sides. Arcs that come to cross are redone more finely until none does. */
export function simplifyArcs(arcs: Arc[], toleranceOf: (arc: Arc) => number): Arc[] {
  const tolerances = arcs.map(toleranceOf);
  const lines: Point[][] = [];
  // The first pass takes every arc, later ones only those that clashed. The search still covers
  // all lines, since a redone arc may hit one that was left alone.
  for (let open = new Set(arcs.keys()); open.size > 0; open = findCrossingArcs(lines)) {
    for (const arc of open) {
      lines[arc] = simplifyLine(arcs[arc]!.points, tolerances[arc]!);
      tolerances[arc]! *= TIGHTENING;
    }
  }
  return arcs.map((arc, index) => ({ ...arc, points: lines[index]! }));
}

/** Douglas and Peucker's method. */
function simplifyLine(points: Point[], tolerance: number): Point[] {
  const between = (first: number, last: number): Point[] => {
    // `farthest` stays at `first` unless some point lies farther off than the tolerance, and then
    // the whole stretch becomes one straight segment.
    let [farthest, greatest] = [first, tolerance];
    for (let i = first + 1; i < last; i++) {
      const offset = distanceToSegment(points[i]!, points[first]!, points[last]!);
      if (offset > greatest) [farthest, greatest] = [i, offset];
    }
    return farthest === first ? [] : [...between(first, farthest), points[farthest]!, ...between(farthest, last)];
  };
  return [points[0]!, ...between(0, points.length - 1), points.at(-1)!];
}

function findCrossingArcs(lines: Point[][]): Set<number> {
  const crossing = new Set<number>();
  const grid = new Map<number, Segment[]>();
  for (const [arc, line] of lines.entries()) {
    for (let i = 1; i < line.length; i++) {
      const segment = { arc, from: line[i - 1]!, to: line[i]! };
      // A closed arc can shrink to its start and end, which are the same corner, so it must be
      // redone.
      if (indexOf(segment.from) === indexOf(segment.to)) crossing.add(arc);
      for (const square of squaresUnder(segment)) {
        // The segment is filed only after this comparison, so it never meets itself.
        for (const other of grid.get(square) ?? []) if (clash(segment, other)) crossing.add(arc).add(other.arc);
        addTo(grid, square, segment);
      }
    }
  }
  return crossing;
}

function* squaresUnder({ from, to }: Segment): Generator<number> {
  const { left, top, right, bottom } = boxOf([from, to]);
  for (let row = Math.floor(top / GRID_PX); row * GRID_PX <= bottom; row++) {
    // Both edges count: a segment from x 30 to x 64 falls in columns 0, 1 and 2.
    for (let column = Math.floor(left / GRID_PX); column * GRID_PX <= right; column++) yield indexOf([column, row]);
  }
}

/** Whether two segments have more in common than one end. */
function clash(a: Segment, b: Segment): boolean {
  const ends = new Set([a.from, a.to, b.from, b.to].map(indexOf));
  // Two segments over the same two corners would enclose nothing, as when a loop is thinned to a
  // line there and back.
  if (ends.size === 2) return true;
  if (sideOf(a, b.from) * sideOf(a, b.to) < 0 && sideOf(b, a.from) * sideOf(b, a.to) < 0) return true;
  return passesThrough(a, b.from) || passesThrough(a, b.to) || passesThrough(b, a.from) || passesThrough(b, a.to);
}

/**
 * Positive on one side of the segment's line, negative on the other and zero on it. Corners have
 * whole coordinates, so the test for zero is exact.
 */
function sideOf({ from, to }: Segment, [x, y]: Point): number {
  return (to[0] - from[0]) * (y - from[1]) - (to[1] - from[1]) * (x - from[0]);
}

function passesThrough(segment: Segment, point: Point): boolean {
  const { from, to } = segment;
  const [x, y] = point;
  // The product is negative only strictly between the ends, so a shared end does not count.
  return sideOf(segment, point) === 0 && (from[0] - x) * (to[0] - x) + (from[1] - y) * (to[1] - y) < 0;
}
