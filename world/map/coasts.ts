// Make the painted world fit to play on. Seams between the sources close, the straits open, and
// whatever is too small to click goes.

import { readLakes } from '../sources/shapes';
import { parsePlaces, readTable } from '../tables';
import { HEIGHT, type LonLat, type Point, parallelScale, project, unproject, WIDTH } from './projection';
import { areaOf, findPieces, mainNeighbour, type Piece, paint, type Raster, runsAlong } from './raster';
import { isCanal, isLand, type RegionMap, runsOfPolygon, WATERS } from './regions';

const WIDEST_CLOSED_WATER_PX = 3;
const SMALLEST_LAKE_PX = 1800;
const SMALLEST_SCRAP_PX = 260;
const SMALLEST_ISLAND_PX = 110;
const SMALLEST_POLAR_ISLAND_PX = 1100;
const CASPIAN: LonLat = [51, 42];
const CANAL_RADIUS_PX = 3.5;
const CANALS = [
  { label: WATERS.suez, course: parsePlaces('32.33 31.25, 32.3 30.6, 32.42 30.28, 32.57 30.1, 32.54 29.9') },
  { label: WATERS.panama, course: parsePlaces('-79.95 9.35, -79.85 9.15, -79.68 9.08, -79.55 8.92') },
];

/**
 * The order matters. Thin water closes first, or it could close the carved channels again.
 * Channels are carved before landlocked water is filled, so that a sea reached only through a
 * strait stays sea.
 */
export function cleanCoasts({ raster, outposts }: RegionMap): void {
  for (let y = 0; y < HEIGHT; y++) closeThinWater(raster, y * WIDTH, 1, WIDTH);
  for (let x = 0; x < WIDTH; x++) closeThinWater(raster, x, WIDTH, HEIGHT);
  paintLakes(raster);
  carveChannels(raster);
  fillLandlockedWater(raster);
  const isOutpost = (piece: Piece) => outposts.some((outpost) => contains(piece, outpost));
  dropIslets(raster, isOutpost);
  mergeScraps(raster, isOutpost);
}

/** Whether a place lies in the thinly settled far north or south, where less detail is kept. */
export function isPolar(point: Point): boolean {
  const [lon, lat] = unproject(point);
  const isEurope = lon > -26 && lon < 32 && lat < 72;
  return !isEurope && parallelScale(lat) < parallelScale(lat > 0 ? 57 : 44);
}

/**
 * The start of the first run, a pixel that belongs to the piece, rather than the corner of its
 * bounding box.
 */
export function cornerOf({ runs: [first] }: Piece): Point {
  return [first!.from, first!.y];
}

function contains({ runs }: Piece, [x, y]: Point): boolean {
  return runs.some((run) => run.y === Math.floor(y) && run.from <= x && x < run.to);
}

/**
 * Walks one row or column and fills short gaps with the label of the land after them. With shores
 * at 10 and 14, the 3 pixels between are filled; with 10 and 15, the 4 stay sea. The infinite
 * start keeps water before the first shore open.
 */
function closeThinWater(raster: Raster, start: number, stride: number, length: number): void {
  let shore = -Infinity;
  for (let i = 0; i < length; i++) {
    const label = raster[start + i * stride]!;
    if (label === WATERS.sea) continue;
    if (i - shore - 1 <= WIDEST_CLOSED_WATER_PX) {
      for (let gap = shore + 1; gap < i; gap++) raster[start + gap * stride] = label;
    }
    shore = i;
  }
}

function paintLakes(raster: Raster): void {
  for (const lake of readLakes()) {
    // Only the first ring is used, so any further rings affect neither the size test nor the
    // painting.
    const runs = runsOfPolygon(lake.slice(0, 1));
    if (areaOf(runs) >= SMALLEST_LAKE_PX) paint(raster, runs, WATERS.lake);
  }
}

function carveChannels(raster: Raster): void {
  for (const { course, radius } of readTable('channels', ['name', 'radius', 'course'])) {
    paint(raster, runsAlong(parsePlaces(course).map(project), Number(radius)), WATERS.sea);
  }
  // Canals come after the channels, so they keep their own label where the two overlap.
  for (const { label, course } of CANALS) {
    paint(raster, runsAlong(course.map(project), CANAL_RADIUS_PX), label);
  }
}

function fillLandlockedWater(raster: Raster): void {
  // Relies on findPieces listing the open ocean first; every other piece of sea counts as
  // landlocked. The Caspian becomes a lake, while the rest take the label of their main neighbour.
  const [, ...landlocked] = findPieces(raster).filter((piece) => piece.label === WATERS.sea);
  for (const piece of landlocked) {
    const filling = contains(piece, project(CASPIAN)) ? WATERS.lake : mainNeighbour(raster, piece, () => true);
    paint(raster, piece.runs, filling ?? WATERS.lake);
  }
}

function dropIslets(raster: Raster, isOutpost: (piece: Piece) => boolean): void {
  // Labels are reduced to 1 for land and 0 for the rest, so an island shared by several regions is
  // measured as a whole. One of 900 pixels stays in most places but goes in polar ones.
  for (const island of findPieces(raster, (label) => Number(isLand(label)))) {
    const smallest = isPolar(cornerOf(island)) ? SMALLEST_POLAR_ISLAND_PX : SMALLEST_ISLAND_PX;
    if (!island.label || island.area >= smallest || isOutpost(island)) continue;
    paint(raster, island.runs, mainNeighbour(raster, island, (label) => !isLand(label)) ?? WATERS.sea);
  }
}

/** A scrap may first join another scrap, hence the second round. */
function mergeScraps(raster: Raster, isOutpost: (piece: Piece) => boolean): void {
  // Pieces are found anew each round, so the second sees the sizes after merging. Small water
  // pieces also turn into neighbouring land, while canals, outposts and scraps with no land beside
  // them stay.
  for (let round = 0; round < 2; round++) {
    for (const piece of findPieces(raster).reverse()) {
      if (piece.area >= SMALLEST_SCRAP_PX || isCanal(piece.label)) continue;
      const neighbour = isOutpost(piece) ? undefined : mainNeighbour(raster, piece, isLand);
      if (neighbour !== undefined) paint(raster, piece.runs, neighbour);
    }
  }
}
