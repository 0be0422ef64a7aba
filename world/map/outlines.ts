// Join the traced arcs into each cell's rings.

import { groupBy } from '@/simulation/foundations/collections';
import { calculateProvinceCenterPos } from '@/simulation/maths/geometry';
import { addTo, required } from '../lists';
import { isPolar } from './coasts';
import type { Cells } from './cut';
import { europeanness } from './density';
import { type Box, boxOf, signedArea } from './geometry';
import { type Point, unproject } from './projection';
import { isCanal, isLand } from './regions';
import { simplifyArcs } from './simplify';
import { ACROSS_SEAM, type Arc, indexOf, isOnMap, OUTSIDE, traceArcs } from './trace';

export interface Outline {
  cell: number;
  /** Largest first. The map's format has no holes. */
  rings: Point[][];
  hasHoles: boolean;
  box: Box;
  centre: ReturnType<typeof calculateProvinceCenterPos>;
  /** No neighbour along the top and bottom of the map. */
  borders: { neighbour?: number; points: Point[] }[];
  touchesMapEdge: boolean;
}

const ISLET_COAST_PX = 120;
const FINEST_TOLERANCE_PX = 1.1;
const TOLERANCES_PX = {
  coast: { europe: 1.15, elsewhere: 2.1, polar: 4 },
  inland: { europe: 1.6, elsewhere: 3.1, polar: 5.5 },
  sea: { europe: 2, elsewhere: 3.6, polar: 5 },
};

export function drawOutlines(cells: Cells): Outline[] {
  return assemble(simplifyArcs(traceArcs(cells.raster), (arc) => toleranceOf(cells, arc)));
}

export function centreOf({ centre: { centerPos } }: Outline): Point {
  return [centerPos.x, centerPos.y];
}

/** As the tables write places. */
export function describePlace(point: Point): string {
  return unproject(point)
    .map((degrees) => degrees.toFixed(2))
    .join(' ');
}

function toleranceOf(cells: Cells, { left, right, points }: Arc): number {
  const [first, second] = [cells.regionOf(left), cells.regionOf(right)];
  const isIslet = points.length < ISLET_COAST_PX && indexOf(points[0]!) === indexOf(points.at(-1)!);
  if (isIslet || isCanal(first) || isCanal(second)) return FINEST_TOLERANCE_PX;
  const kind = first !== second ? 'coast' : isLand(first) ? 'inland' : 'sea';
  const middle = points[points.length >> 1]!;
  if (europeanness(unproject(middle)) > 0.2) return TOLERANCES_PX[kind].europe;
  return TOLERANCES_PX[kind][isPolar(middle) ? 'polar' : 'elsewhere'];
}

function assemble(arcs: Arc[]): Outline[] {
  const arcsByCell = new Map<number, Arc[]>();
  for (const arc of arcs.flatMap((forward) => [forward, reversed(forward)])) {
    if (isOnMap(arc.right)) addTo(arcsByCell, arc.right, arc);
  }
  return [...arcsByCell].map(([cell, own]) => outlineOf(cell, own));
}

function reversed({ left, right, points, firstHeading, lastHeading }: Arc): Arc {
  return {
    left: right,
    right: left,
    points: points.toReversed(),
    firstHeading: (lastHeading + 2) % 4,
    lastHeading: (firstHeading + 2) % 4,
  };
}

function outlineOf(cell: number, arcs: Arc[]): Outline {
  const loops = chain(arcs).sort((a, b) => signedArea(b) - signedArea(a));
  const rings = loops.filter((loop) => signedArea(loop) > 0);
  const box = boxOf(rings.flat());
  return {
    cell,
    rings,
    hasHoles: rings.length < loops.length,
    box,
    centre: calculateProvinceCenterPos((box.left + box.right) / 2, (box.top + box.bottom) / 2, rings),
    borders: arcs.map(({ left, points }) => ({ neighbour: left === OUTSIDE ? undefined : left % ACROSS_SEAM, points })),
    touchesMapEdge: arcs.some((arc) => !isOnMap(arc.left)),
  };
}

/** Where a cell touches itself across a corner, two arcs leave it: the turn to the right stays on the same side. */
function chain(arcs: Arc[]): Point[][] {
  const leaving = groupBy(arcs, (arc) => indexOf(arc.points[0]!));
  const successorOf = ({ points, lastHeading }: Arc) => {
    const options = leaving.get(indexOf(points.at(-1)!)) ?? [];
    return required(options.find((arc) => arc.firstHeading === (lastHeading + 1) % 4) ?? options[0], 'the next arc');
  };
  const open = new Set(arcs);
  const loops: Point[][] = [];
  for (const first of open) {
    const loop: Point[] = [];
    for (let arc = first; open.delete(arc); arc = successorOf(arc)) loop.push(...arc.points.slice(1));
    loops.push(loop);
  }
  return loops;
}
