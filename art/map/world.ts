import { readFileSync } from 'node:fs';
import { provinceTypes } from '@/simulation/kinds';
import type { WorldMap, WorldMapProvince } from '@/simulation/provinces/worldData';

export function readWorld(): WorldMap {
  return JSON.parse(readFileSync(new URL('../../assets/world/world.json', import.meta.url), 'utf8'));
}

export const isLand = (province: WorldMapProvince) => province.provinceType === provinceTypes.LAND;

/** A province's outline as path data. */
export const outlineOf = (province: WorldMapProvince) =>
  province.contourPolygons.map((ring) => `M${ring.join(' ')}z`).join('');

export const landOutline = (world: WorldMap) => world.provinces.filter(isLand).map(outlineOf).join('');

/** Every border between land and water, as path data. */
export function coastline(world: WorldMap): string {
  const land = world.provinces.filter(isLand);
  const landIds = new Set<number | null>(land.map(({ id }) => id));
  const coasts = land.flatMap(({ borderPolylines }) =>
    borderPolylines.filter((border) => !landIds.has(border.neighbor_province_id)),
  );
  return coasts.map(({ points }) => `M${points.join(' ')}`).join('');
}
