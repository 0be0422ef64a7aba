// The map is worked out on one label a pixel and traced afterwards: gaps between the sources vanish, and
// neighbours share their borders by construction. With 110 million pixels, everything here goes by runs.

import { bestOf } from '../lists';
import { boxOf, distance, distanceToLine } from './geometry';
import { HEIGHT, type Point, WIDTH } from './projection';

export type Raster = Uint16Array;

/** The pixels of row `y` from `from` up to, but without, `to`. */
export interface Run {
  y: number;
  from: number;
  to: number;
}

/** Pixels of one label that hang together by their sides. */
export interface Piece {
  label: number;
  runs: Run[];
  area: number;
}

export function createRaster(): Raster {
  return new Uint16Array(WIDTH * HEIGHT);
}

export function labelAt(raster: Raster, [x, y]: Point): number {
  return raster[Math.floor(y) * WIDTH + Math.floor(x)] ?? 0;
}

export function paint(raster: Raster, runs: Run[], label: number): void {
  for (const { y, from, to } of runs) raster.fill(label, y * WIDTH + from, y * WIDTH + to);
}

export function repaint(raster: Raster, runs: Run[], replace: (label: number) => number): void {
  for (const { y, from, to } of runs) {
    for (let i = y * WIDTH + from; i < y * WIDTH + to; i++) raster[i] = replace(raster[i]!);
  }
}

export function areaOf(runs: Run[]): number {
  return runs.reduce((area, run) => area + run.to - run.from, 0);
}

/** The pixels whose centres lie inside an odd number of the rings. */
export function runsInside(rings: Point[][]): Run[] {
  const crossings: number[][] = [];
  for (const ring of rings) {
    for (const [i, [ax, ay]] of ring.entries()) {
      const [bx, by] = ring[(i + 1) % ring.length]!;
      const end = Math.min(HEIGHT, Math.round(Math.max(ay, by)));
      for (let y = Math.max(0, Math.round(Math.min(ay, by))); y < end; y++) {
        crossings[y] ??= [];
        crossings[y]!.push(Math.round(ax + ((y + 0.5 - ay) * (bx - ax)) / (by - ay)));
      }
    }
  }
  const runs: Run[] = [];
  crossings.forEach((xs, y) => {
    xs.sort((a, b) => a - b);
    for (let i = 0; i < xs.length; i += 2) runs.push({ y, from: xs[i]!, to: xs[i + 1]! });
  });
  return runs;
}

/** The pixels within `radius` of a line. */
export function runsAlong(line: Point[], radius: number): Run[] {
  const { left, top, right, bottom } = boxOf(line);
  const runs: Run[] = [];
  for (let y = Math.floor(top - radius); y <= bottom + radius; y++) {
    for (let x = Math.floor(left - radius); x <= right + radius; x++) {
      if (distanceToLine([x + 0.5, y + 0.5], line) <= radius) runs.push({ y, from: x, to: x + 1 });
    }
  }
  return runs;
}

/** The pixels of the runs that lie on a square grid. */
export function samplePoints(runs: Run[], step: number): Point[] {
  const points: Point[] = [];
  for (const { y, from, to } of runs) {
    if (y % step) continue;
    for (let x = Math.ceil(from / step) * step; x < to; x += step) points.push([x, y]);
  }
  return points;
}

/** The pixel nearest to a point, within `reach`, whose label is accepted. */
export function nearestPixel(raster: Raster, point: Point, reach: number, accept: (label: number) => boolean) {
  if (accept(labelAt(raster, point))) return point;
  const pixels = samplePoints(runsAlong([point], reach), 1).filter((pixel) => accept(labelAt(raster, pixel)));
  return bestOf(pixels, (pixel) => -distance(pixel, point));
}

/** All pieces of the raster, largest first. Labels of one class count as one label. */
export function findPieces(raster: Raster, classOf = (label: number) => label): Piece[] {
  const runs: (Run & { label: number })[] = [];
  const parents: number[] = [];
  const rootOf = (run: number): number => {
    let root = run;
    while (parents[root] !== root) root = parents[root] = parents[parents[root]!]!;
    return root;
  };
  for (let y = 0, above = 0; y < HEIGHT; y++) {
    const rowStart = runs.length;
    const row = raster.subarray(y * WIDTH, (y + 1) * WIDTH);
    for (let from = 0, to = 0; from < WIDTH; from = to) {
      const pixel = row[from]!;
      while (to < WIDTH && row[to] === pixel) to++;
      const [index, label] = [runs.length, classOf(pixel)];
      parents.push(from > 0 && runs[index - 1]!.label === label ? index - 1 : index);
      runs.push({ y, from, to, label });
      while (above < rowStart && runs[above]!.to <= from) above++;
      for (let i = above; i < rowStart && runs[i]!.from < to; i++) {
        if (runs[i]!.label === label) parents[rootOf(index)] = rootOf(i);
      }
    }
    above = rowStart;
  }
  const pieces = new Map<number, Piece>();
  for (const [index, run] of runs.entries()) {
    const piece = pieces.get(rootOf(index)) ?? { label: run.label, runs: [], area: 0 };
    pieces.set(rootOf(index), piece);
    piece.runs.push(run);
    piece.area += run.to - run.from;
  }
  return [...pieces.values()].sort((a, b) => b.area - a.area);
}

/** The labels around a piece, each with the length of the shared border. */
export function bordersOf(raster: Raster, { runs }: Piece): Map<number, number> {
  const lengths = new Map<number, number>();
  for (const { y, from, to } of runs) {
    const own = raster[y * WIDTH + from];
    const count = (pixel: number) => {
      const label = raster[pixel];
      if (label !== undefined && label !== own) lengths.set(label, (lengths.get(label) ?? 0) + 1);
    };
    if (from > 0) count(y * WIDTH + from - 1);
    if (to < WIDTH) count(y * WIDTH + to);
    for (let pixel = y * WIDTH + from; pixel < y * WIDTH + to; pixel++) {
      count(pixel - WIDTH);
      count(pixel + WIDTH);
    }
  }
  return lengths;
}

/** The accepted label with which a piece shares its longest border. */
export function mainNeighbour(raster: Raster, piece: Piece, accept: (label: number) => boolean): number | undefined {
  const borders = [...bordersOf(raster, piece)].filter(([label]) => accept(label));
  return bestOf(borders, ([, length]) => length)?.[0];
}
