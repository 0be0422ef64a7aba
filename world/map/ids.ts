import { hashTexts } from '@/simulation/maths/hash';
import type { Rgb } from '@/simulation/provinces/worldData';
import type { Atlas, Tract } from './Atlas';
import type { Place } from './names';
import { centreOf } from './outlines';
import type { LonLat } from './projection';
import { WATERS } from './regions';

/** The rules know the canals by these ids. */
const CANAL_IDS = { [WATERS.suez]: 11001560, [WATERS.panama]: 11189725 };
/** The tutorial starts its army in the first four, and marches it to the last two on the Belgian border. */
const TUTORIAL_PROVINCES: [id: number, place: LonLat][] = [
  [16405074, [2.35, 48.85]],
  [2814364, [1.1, 49.44]],
  [15642397, [1.9, 47.9]],
  [14671631, [4.08, 48.3]],
  [1613963, [3.06, 50.6]],
  [11212747, [4.72, 49.72]],
];
const LARGEST_ID = 0xffffff;

/** A land province's id comes from its name, so that most ids outlive a change to the map. */
export function assignIds(atlas: Atlas, places: Map<Tract, Place>): Map<Tract, number> {
  const ids = new Map<Tract, number>(TUTORIAL_PROVINCES.map(([id, place]) => [atlas.landAt(place), id]));
  if (ids.size < TUTORIAL_PROVINCES.length) throw new Error('Two places of the tutorial lie in one province');
  const taken = new Set([0, ...ids.values(), ...Object.values(CANAL_IDS)]);
  for (const tract of atlas.tracts.filter((other) => !ids.has(other))) {
    const name = tract.region && places.get(tract)?.name;
    let id = hashTexts([name ?? centreOf(tract).join()]) & LARGEST_ID;
    while (taken.has(id)) id = (id + 1) & LARGEST_ID;
    taken.add(id);
    ids.set(tract, CANAL_IDS[tract.regionLabel] ?? id);
  }
  return ids;
}

export function colorOf(id: number): Rgb {
  return [id & 255, (id >> 8) & 255, id >> 16];
}
