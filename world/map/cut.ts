// Cut the regions and the ocean into cells, the provinces to be.

import { groupBy, sumOf } from '@/simulation/foundations/collections';
import { bestOf } from '../lists';
import type { City } from '../sources/cities';
import { cornerOf, isPolar } from './coasts';
import { type Density, europeanness, measureDensities } from './density';
import { distance } from './geometry';
import { valueNoise } from './noise';
import { type Point, unproject, WIDTH } from './projection';
import {
  bordersOf,
  createRaster,
  findPieces,
  labelAt,
  mainNeighbour,
  type Piece,
  paint,
  type Raster,
  samplePoints,
} from './raster';
import { isLand, WATERS } from './regions';
import { nearestSeed, placeSeeds } from './seeds';

const LAND_SEEDS = 1700;
const SEA_SEEDS = 455;
const GREAT_CITY_POPULATION = 400_000;
/** A part that a bay or a peninsula cuts off from its seed stands alone from this share of the main part. */
const SEVERED_SHARE = 0.4;
/** Every island that stands alone is dealt a port, ships and a garrison, so only Europe is cut this finely. */
const ISLANDS = {
  europe: { ownProvincePx: 800, reachPx: 40 },
  elsewhere: { ownProvincePx: 2600, reachPx: 150 },
  polar: { ownProvincePx: 12_000, reachPx: 160 },
};

type Wave = [amplitudePx: number, wavelengthPx: number];
const SMALL_WAVES: Wave[] = [
  [11, 48],
  [5, 20],
  [1.5, 9],
];
const BROAD_WAVE: Wave = [24, 130];
const SEA_WAVES: Wave[] = [
  [34, 280],
  [8, 90],
];

export class Cells {
  readonly raster = createRaster();
  /** The region label of each cell, by the cell's own label. */
  readonly regionLabels: number[] = [];

  add(regionLabel: number): number {
    return this.regionLabels.push(regionLabel) - 1;
  }

  regionOf(cell: number): number {
    return this.regionLabels[cell] ?? WATERS.sea;
  }
}

export function cutCells(regionRaster: Raster, cities: City[]): Cells {
  const density = measureDensities(regionRaster, cities);
  const pieces = findPieces(regionRaster);
  const land = pieces.filter((piece) => isLand(piece.label));
  const massOf = (piece: Piece) => sumOf(samplePoints(piece.runs, 4), density.land);
  const seedsPerMass = LAND_SEEDS / sumOf(land, massOf);
  const greatCities = cities.filter((city) => city.population >= GREAT_CITY_POPULATION);
  const cells = new Cells();
  for (const piece of pieces) {
    if (piece.label === WATERS.sea) divide(cells, piece, placeSeeds(piece, SEA_SEEDS, density.sea));
    // Small countries get a little more than their share, so that they can be fought over.
    const count = isLand(piece.label) ? Math.round(1.38 * (massOf(piece) * seedsPerMass) ** 0.92) : 0;
    const ownCities = greatCities.filter((city) => labelAt(regionRaster, city.position) === piece.label);
    if (count > 1) divide(cells, piece, leanTowardsCities(placeSeeds(piece, count, density.land), ownCities));
    else if (piece.label !== WATERS.sea) paint(cells.raster, piece.runs, cells.add(piece.label));
  }
  mendSeveredParts(cells);
  joinIslands(cells);
  return cells;
}

/** Cuts each of the given cells in two. */
export function splitCells(cells: Cells, labels: Set<number>): void {
  const even: Density = () => 1;
  const pieces = findPieces(cells.raster);
  const piecesByCell = groupBy(pieces, (piece) => piece.label);
  const firstNewCell = cells.regionLabels.length;
  for (const label of labels) {
    const [main, ...islands] = piecesByCell.get(label) ?? [];
    if (!main) continue;
    divide(cells, { ...main, label: cells.regionOf(label) }, placeSeeds(main, 2, even));
    for (const island of islands) paint(cells.raster, island.runs, cells.add(cells.regionOf(label)));
  }
  mendSeveredParts(cells, firstNewCell);
  joinIslands(cells, firstNewCell);
}

/** Moves each seed halfway to its greatest city, so that Paris or Chicago does not end up on a border. */
function leanTowardsCities(seeds: Point[], cities: City[]): Point[] {
  const citiesBySeed = groupBy(cities, (city) => nearestSeed(seeds, city.position).index);
  return seeds.map((seed, index) => {
    const city = bestOf(citiesBySeed.get(index) ?? [], ({ population }) => population);
    if (!city || distance(seed, city.position) > 80) return seed;
    return [(seed[0] + city.position[0]) / 2, (seed[1] + city.position[1]) / 2];
  });
}

/** Gives each pixel to the seed nearest to its position as shifted by noise, which makes the borders wander. */
function divide(cells: Cells, piece: Piece, seeds: Point[]): void {
  const labels = seeds.map(() => cells.add(piece.label));
  const waves = wavesFor(piece);
  for (const { y, from, to } of piece.runs) {
    for (let x = from; x < to; ) {
      const { index, lead } = nearestSeed(seeds, [x + shift(waves, x, y), y + shift(waves, y + WIDTH, x)]);
      // No other seed can catch up within this stretch, however the noise shifts it.
      const end = Math.min(to, x + Math.max(1, Math.floor(lead / 5)));
      cells.raster.fill(labels[index]!, y * WIDTH + x, y * WIDTH + end);
      x = end;
    }
  }
}

function wavesFor(piece: Piece): Wave[] {
  if (!isLand(piece.label)) return SEA_WAVES;
  const middle = piece.runs[piece.runs.length >> 1]!;
  const isFinelyCut = piece.area < 30_000 || europeanness(unproject([middle.from, middle.y])) > 0.3;
  return isFinelyCut ? SMALL_WAVES : [BROAD_WAVE, ...SMALL_WAVES];
}

function shift(waves: Wave[], x: number, y: number): number {
  let sum = 0;
  for (const wave of waves) sum += wave[0] * valueNoise(x / wave[1], y / wave[1]);
  return sum;
}

function mendSeveredParts(cells: Cells, firstCell = 0): void {
  const pieces = findPieces(cells.raster).filter((piece) => piece.label >= firstCell);
  const strays = new Map<number, Piece>();
  for (const [label, [main, ...severed]] of groupBy(pieces, (piece) => piece.label)) {
    for (const part of severed) {
      const cell = cells.add(cells.regionOf(label));
      paint(cells.raster, part.runs, cell);
      if (part.area < SEVERED_SHARE * main!.area) strays.set(cell, part);
    }
  }
  for (let before = Infinity; strays.size < before; ) {
    before = strays.size;
    for (const [cell, part] of strays) {
      const isHost = (other: number) => cells.regionOf(other) === cells.regionOf(cell) && !strays.has(other);
      const host = mainNeighbour(cells.raster, part, isHost);
      if (host === undefined) continue;
      paint(cells.raster, part.runs, host);
      strays.delete(cell);
    }
  }
}

/** A small island joins the nearest larger cell of its region, if one is in reach. */
function joinIslands(cells: Cells, firstCell = 0): void {
  const shores: { cell: number; points: Point[] }[] = [];
  for (const piece of findPieces(cells.raster)) {
    const region = cells.regionOf(piece.label);
    if (!isLand(region)) continue;
    const points = piece.runs
      .filter((run) => run.y % 3 === 0)
      .flatMap(({ y, from, to }): Point[] => [
        [from, y],
        [to, y],
      ]);
    const { ownProvincePx, reachPx } = islandRuleAt(cornerOf(piece));
    const isLoose = piece.label >= firstCell && piece.area < ownProvincePx && isIsland(cells, piece);
    const gaps = (isLoose ? shores : [])
      .filter(({ cell }) => cells.regionOf(cell) === region)
      .map((shore) => ({ cell: shore.cell, gap: gapBetween(points, shore.points) }))
      .filter(({ gap }) => gap <= reachPx);
    const cell = bestOf(gaps, ({ gap }) => -gap)?.cell ?? piece.label;
    paint(cells.raster, piece.runs, cell);
    shores.push({ cell, points });
  }
}

function islandRuleAt(point: Point) {
  if (isPolar(point)) return ISLANDS.polar;
  return europeanness(unproject(point)) > 0 ? ISLANDS.europe : ISLANDS.elsewhere;
}

function isIsland(cells: Cells, piece: Piece): boolean {
  return [...bordersOf(cells.raster, piece).keys()].every((cell) => cells.regionOf(cell) <= WATERS.lake);
}

function gapBetween(first: Point[], second: Point[]): number {
  let gap = Infinity;
  for (const [ax, ay] of first) {
    for (const [bx, by] of second) gap = Math.min(gap, (ax - bx) ** 2 + (ay - by) ** 2);
  }
  return Math.sqrt(gap);
}
