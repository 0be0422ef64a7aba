/*
 * Picks the provinces with special terrain by matching the traced tracts with hand-written tables.
 * Mountains and wastes are chosen alike: each candidate gets a score, and `highest` keeps a fixed
 * number of them. Lakes are read off the region label, and straits are pairs of land tracts that
 * are checked against their neighbours. A table row that does not fit the map stops the work with
 * an error.
 */
import { isPointInPolygon } from '@/client/map/labelGeometry';
import { sumOf } from '@/simulation/foundations/collections';
import type { City } from '../sources/cities';
import { parsePlace, parsePlaces, readTable } from '../tables';
import type { Atlas, LandTract, Tract } from './Atlas';
import { distanceToLine } from './geometry';
import type { Place } from './names';
import { centreOf } from './outlines';
import { type Point, project } from './projection';
import { WATERS } from './regions';

const MOUNTAIN_PROVINCES = 280;
const MOUNTAIN_SAMPLES = 120;

/** The provinces that lie most fully within a range. */
export function findMountains(atlas: Atlas): LandTract[] {
  const ranges = readTable('ranges', ['name', 'reach', 'ridge']).map(({ reach, ridge }) => ({
    reach: Number(reach),
    ridge: parsePlaces(ridge).map(project),
  }));
  // Each range has its own reach to either side of its ridge, and lying near one ridge is enough.
  const isHigh = (point: Point) => ranges.some(({ reach, ridge }) => distanceToLine(point, ridge) <= reach);
  const highShareOf = ({ samples }: LandTract) => {
    // With 1000 samples the stride is 9 and 112 are tested; with 120 or fewer, all are.
    const stride = Math.ceil(samples.length / MOUNTAIN_SAMPLES);
    const taken = samples.filter((_, index) => index % stride === 0);
    return taken.filter(isHigh).length / taken.length;
  };
  return highest(atlas.land, highShareOf, MOUNTAIN_PROVINCES);
}

/** The emptiest provinces of each waste, which all bear its name. */
export function findWastes(atlas: Atlas, citiesOf: Map<LandTract, City[]>): Map<Tract, Place> {
  // The added 20,000 keeps the divisor above zero where there is no city. At 600 samples an empty
  // tract scores 0.03, and one with 40,000 townspeople 0.01.
  const emptinessOf = (tract: LandTract) =>
    tract.samples.length / (20_000 + sumOf(citiesOf.get(tract) ?? [], (city) => city.population));
  const wastes = readTable('wastes', ['name', 'provinces', 'ring']).flatMap(({ name, provinces, ring }) => {
    const outline = parsePlaces(ring).map(project);
    // A tract belongs to the ring if its centre does, even when its border sticks out.
    const inside = atlas.land.filter((tract) => isPointInPolygon(centreOf(tract), outline));
    if (inside.length < Number(provinces)) throw new Error(`${name} has only ${inside.length} provinces`);
    return highest(inside, emptinessOf, Number(provinces)).map((tract) => ({ tract, name }));
  });
  // Where two wastes claim the same tract, the later row of the table names it.
  return new Map(wastes.map(({ tract, name }) => [tract, { name, position: centreOf(tract) }]));
}

export function findLakes(atlas: Atlas): Tract[] {
  return atlas.tracts.filter((tract) => tract.regionLabel === WATERS.lake);
}

export function findStraits(atlas: Atlas): [LandTract, LandTract][] {
  return readTable('straits', ['name', 'from', 'to']).map(({ name, from, to }) => {
    const [near, far] = [atlas.landAt(parsePlace(from)), atlas.landAt(parsePlace(to))];
    const [nearSide, farSide] = [atlas.neighboursOf(near), atlas.neighboursOf(far)];
    // A tract without a region is water, and one such tract must touch both banks.
    const sharesWater = nearSide.some((tract) => !tract.region && farSide.includes(tract));
    // Refuses banks that fall in one province, that touch by land or that share no water.
    if (near === far || nearSide.includes(far) || !sharesWater) throw new Error(`${name} does not part its banks`);
    return [near, far];
  });
}

/**
 * Scores each item once, and leaves the given array in its order. Equal scores keep that order
 * too.
 */
function highest<T>(items: T[], scoreOf: (item: T) => number, count: number): T[] {
  return items
    .map((item) => ({ item, score: scoreOf(item) }))
    .sort((a, b) => b.score - a.score)
    .slice(0, count)
    .map(({ item }) => item);
}
