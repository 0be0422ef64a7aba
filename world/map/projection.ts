// Miller's projection, squeezed north of 60 degrees so that the Arctic does not take a third of the map.

import type { MapPoint } from '@/simulation/provinces/worldData';

export type LonLat = [lon: number, lat: number];
export type Point = MapPoint;

export const WIDTH = 15800;
export const HEIGHT = 7000;

/** The map's two edges meet in the Bering Strait. */
const SEAM_LON = -168.4;
const EQUATOR_Y = 3980;
const MILLER_RADIUS = (1.25 * WIDTH) / (2 * Math.PI);
const RADIANS = Math.PI / 180;
const SQUEEZE_LAT = 60;
const SQUEEZE_PX = 1400;
/** Miller's own scale at the squeeze, so that the two parts join without a kink. */
const SQUEEZE_PX_PER_DEGREE = 65.6;
const SQUEEZE_Y = millerY(SQUEEZE_LAT);

function millerY(lat: number): number {
  return EQUATOR_Y - MILLER_RADIUS * Math.log(Math.tan((45 + 0.4 * lat) * RADIANS));
}

export function project([lon, lat]: LonLat): Point {
  const x = (((lon - SEAM_LON + 360) % 360) * WIDTH) / 360;
  if (lat <= SQUEEZE_LAT) return [x, millerY(lat)];
  return [x, SQUEEZE_Y + SQUEEZE_PX * Math.expm1((-SQUEEZE_PX_PER_DEGREE * (lat - SQUEEZE_LAT)) / SQUEEZE_PX)];
}

export function unproject([x, y]: Point): LonLat {
  const lon = (((x * 360) / WIDTH + SEAM_LON + 180) % 360) - 180;
  if (y >= SQUEEZE_Y) return [lon, (Math.atan(Math.exp((EQUATOR_Y - y) / MILLER_RADIUS)) / RADIANS - 45) / 0.4];
  return [lon, SQUEEZE_LAT - (SQUEEZE_PX * Math.log1p((y - SQUEEZE_Y) / SQUEEZE_PX)) / SQUEEZE_PX_PER_DEGREE];
}

/** The length of a degree of longitude, as a share of its length at the equator. */
export function parallelScale(lat: number): number {
  return Math.cos(lat * RADIANS);
}
