/*
 * Reads the world and the 1936 scenario from assets/world and turns provinces into SVG path data.
 * Outlines are closed rings for filling; borders are open lines, fit for strokes. Each call of a
 * reader parses its file anew, so callers should pass the result on.
 */
import { readFileSync } from 'node:fs';
import { provinceTypes } from '@/simulation/kinds';
import type { WorldMap, WorldMapProvince } from '@/simulation/provinces/worldData';

const read = (file: string) => JSON.parse(readFileSync(new URL(`../../assets/world/${file}`, import.meta.url), 'utf8'));

export const readWorld = (): WorldMap => read('world.json');

/** What the pictures need of a scenario's country. */
export interface Realm {
  landColor: string;
  provincesIdList: number[];
}

export const readRealmsOf1936 = (): Realm[] => read('builtInScenario1936.json').countries;

export const isLand = (province: WorldMapProvince) => province.provinceType === provinceTypes.LAND;

/** A province's outline as path data. */
export const outlineOf = (province: WorldMapProvince) =>
  province.contourPolygons.map((ring) => `M${ring.join(' ')}z`).join('');

export const landOutline = (world: WorldMap) => world.provinces.filter(isLand).map(outlineOf).join('');

/** The border around a set of provinces, as path data. */
export function borderOf(provinces: WorldMapProvince[]): string {
  // Null is allowed in the type because a border may have no neighbour. The set itself holds no
  // null, so such a border counts as an outer one.
  const ids = new Set<number | null>(provinces.map(({ id }) => id));
  const borders = provinces.flatMap(({ borderPolylines }) =>
    borderPolylines.filter((border) => !ids.has(border.neighbor_province_id)),
  );
  return borders.map(({ points }) => `M${points.join(' ')}`).join('');
}

export const coastline = (world: WorldMap) => borderOf(world.provinces.filter(isLand));
