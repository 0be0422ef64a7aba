// Follow the edges between pixels of different cells, from junction to junction.

import { HEIGHT, type Point, WIDTH } from './projection';
import type { Raster } from './raster';

/** A stretch of border between two cells, with `right` on the right hand of one who walks its points. */
export interface Arc {
  left: number;
  right: number;
  points: Point[];
  firstHeading: number;
  lastHeading: number;
}

/** What lies above and below the map. */
export const OUTSIDE = -1;
/** Added to the label of a cell that is seen across the seam. */
export const ACROSS_SEAM = 1 << 16;

/** Headings east, south, west and north: one more is a turn to the right. */
const STEPS: Point[] = [
  [1, 0],
  [0, 1],
  [-1, 0],
  [0, -1],
];
/** The pixel on the right of the edge that leaves a corner on each heading; that of the heading before is on its left. */
const RIGHT_PIXELS: Point[] = [
  [0, 0],
  [-1, 0],
  [-1, -1],
  [0, -1],
];
const HEADINGS = [0, 1, 2, 3];
const SOUTH = 1;

export function traceArcs(raster: Raster): Arc[] {
  const tracer = new Tracer(raster);
  const corners = cornersOnUprightEdges(raster);
  const arcs: Arc[] = [];
  for (const corner of corners) {
    const headings = tracer.headingsFrom(corner);
    if (headings.length > 2) arcs.push(...headings.flatMap((heading) => tracer.follow(corner, heading) ?? []));
  }
  // What is left has no junction: the coast of an island that lies in a single sea.
  for (const corner of corners) {
    const loop = tracer.headingsFrom(corner).includes(SOUTH) && tracer.follow(corner, SOUTH);
    if (loop) arcs.push(loop);
  }
  return arcs;
}

/** Both ends of every upright edge. Three edges cannot meet without one of these. */
function cornersOnUprightEdges(raster: Raster): Point[] {
  const corners: Point[] = [];
  for (let y = 0; y < HEIGHT; y++) {
    for (let x = 0, pixel = y * WIDTH; x <= WIDTH; x++, pixel++) {
      if (x === 0 || x === WIDTH || raster[pixel] !== raster[pixel - 1]) corners.push([x, y], [x, y + 1]);
    }
  }
  return corners;
}

class Tracer {
  /** For each corner, a bit for every heading that has been walked. */
  private readonly walked = new Uint8Array((WIDTH + 1) * (HEIGHT + 1));

  constructor(private readonly raster: Raster) {}

  headingsFrom(corner: Point): number[] {
    return HEADINGS.filter((heading) => this.rightOf(corner, heading + 3) !== this.rightOf(corner, heading));
  }

  /** Nothing when that edge belongs to an arc already, or leads off the map. */
  follow(start: Point, firstHeading: number): Arc | undefined {
    if (this.walked[indexOf(start)]! & (1 << firstHeading)) return undefined;
    const [left, right] = [this.rightOf(start, firstHeading + 3), this.rightOf(start, firstHeading)];
    if (!isOnMap(left) && !isOnMap(right)) return undefined;
    const points = [start];
    for (let corner = start, heading = firstHeading; ; ) {
      const back = (heading + 2) % 4;
      this.walked[indexOf(corner)]! |= 1 << heading;
      corner = [corner[0] + STEPS[heading]![0], corner[1] + STEPS[heading]![1]];
      this.walked[indexOf(corner)]! |= 1 << back;
      points.push(corner);
      const onward = this.headingsFrom(corner).filter((other) => other !== back);
      if (onward.length > 1 || indexOf(corner) === indexOf(start)) {
        return { left, right, points, firstHeading, lastHeading: heading };
      }
      heading = onward[0]!;
    }
  }

  private rightOf(corner: Point, heading: number): number {
    const [dx, dy] = RIGHT_PIXELS[heading % 4]!;
    const [x, y] = [corner[0] + dx, corner[1] + dy];
    if (y < 0 || y >= HEIGHT) return OUTSIDE;
    if (x < 0 || x >= WIDTH) return ACROSS_SEAM + this.raster[y * WIDTH + ((x + WIDTH) % WIDTH)]!;
    return this.raster[y * WIDTH + x]!;
  }
}

export function isOnMap(side: number): boolean {
  return side !== OUTSIDE && side < ACROSS_SEAM;
}

export function indexOf([x, y]: Point): number {
  return y * (WIDTH + 1) + x;
}
