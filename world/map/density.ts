// How finely each part of the world is cut. Provinces are small where people live and where the
// wars of 1936 are fought, and large in deserts, tundra and the open ocean.

import { clamp } from '@/app/clamp';
import type { City } from '../sources/cities';
import { ramp } from './geometry';
import { HEIGHT, type LonLat, type Point, parallelScale, unproject, WIDTH } from './projection';
import { labelAt, type Raster } from './raster';
import { isLand } from './regions';

/** Provinces per area at a point, in no particular unit. */
export type Density = (point: Point) => number;

const CELL_PX = 20;
const COLUMNS = WIDTH / CELL_PX;
const ROWS = HEIGHT / CELL_PX;
const BLUR_RADIUS_CELLS = 3;
const LARGEST_COUNTED_CITY = 1_000_000;
const CROWDED_PEOPLE_PER_CELL = 150_000;

export function measureDensities(raster: Raster, cities: City[]): { land: Density; sea: Density } {
  const people = new Float64Array(COLUMNS * ROWS);
  for (const city of cities) people[cellOf(city.position)]! += Math.min(city.population, LARGEST_COUNTED_CITY);
  const landShare = blur(people.map((_, cell) => Number(isLand(labelAt(raster, centreOf(cell))))));
  const land = blur(people).map((count, cell) =>
    landDensity(count / Math.max(landShare[cell]!, 0.15), unproject(centreOf(cell))),
  );
  const sea = landShare.map((share, cell) => seaDensity(share, unproject(centreOf(cell))));
  return { land: (point) => land[cellOf(point)]!, sea: (point) => sea[cellOf(point)]! };
}

/** 1 in Europe, fading to 0 towards the Urals, the Arctic and the Sahara. */
export function europeanness([lon, lat]: LonLat): number {
  return ramp(lon, -16, -11) * ramp(lon, 54, 24) * ramp(lat, 72, 57) * ramp(lat, 31, 37);
}

function eastAsianness([lon, lat]: LonLat): number {
  return ramp(lon, 98, 106) * ramp(lon, 150, 146) * ramp(lat, 8, 20) * ramp(lat, 50, 44);
}

function landDensity(peoplePerCell: number, place: LonLat): number {
  const emptiest = 0.1 - 0.06 * ramp(place[1], 52, 62);
  const settled = clamp((peoplePerCell / CROWDED_PEOPLE_PER_CELL) ** 0.42, emptiest, 1);
  const abroad = settled * (1 + 0.6 * eastAsianness(place));
  const inEurope = Math.max(1.1, 2.3 * Math.sqrt(settled)) * (parallelScale(place[1]) / 0.68) ** 0.8;
  return abroad + (inEurope - abroad) * europeanness(place);
}

function seaDensity(landShare: number, place: LonLat): number {
  const coastal = ramp(landShare, 0, 0.2) * (1 - 0.8 * ramp(place[1], 60, 70));
  return (1 + 6 * coastal) * (1 + (3 + 5 * coastal) * europeanness(place) + eastAsianness(place));
}

function cellOf([x, y]: Point): number {
  return clamp(Math.floor(y / CELL_PX), 0, ROWS - 1) * COLUMNS + clamp(Math.floor(x / CELL_PX), 0, COLUMNS - 1);
}

function centreOf(cell: number): Point {
  return [((cell % COLUMNS) + 0.5) * CELL_PX, (Math.floor(cell / COLUMNS) + 0.5) * CELL_PX];
}

/** Three box blurs each way come close to a Gaussian one. */
function blur(grid: Float64Array): Float64Array {
  return [1, COLUMNS, 1, COLUMNS, 1, COLUMNS].reduce(boxBlur, grid);
}

function boxBlur(grid: Float64Array, stride: number): Float64Array {
  return grid.map((_, cell) => {
    let sum = 0;
    for (let step = -BLUR_RADIUS_CELLS; step <= BLUR_RADIUS_CELLS; step++) sum += grid[cell + step * stride] ?? 0;
    return sum / (2 * BLUR_RADIUS_CELLS + 1);
  });
}
