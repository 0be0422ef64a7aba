import { Container, Sprite, type Texture } from 'pixi.js';
import { isPointInPolygon } from '@/simulation/labelGeometry';
import type { Rectangle } from '@/simulation/utilFuncs/geometry';
import type { Ring } from './grownShape';

const AREA_PER_MOUNTAIN = 2000;
const FEWEST = 5;
const MOST = 25;
const TRIES_PER_MOUNTAIN = 30;
/** Both as shares of the mountain's size. */
const LEAST_DISTANCE = 0.3;
const FOOT_REACH = 0.6;
const FOOT_POINTS = [
  [0, 0],
  [-1, 0],
  [1, 0],
  [0, -1],
  [0, 1],
] as const;
const LEAST_FOOT_POINTS_INSIDE = 4;

/** Strews mountain symbols over a shape; one that finds no room is left out. */
export function strewMountains(rings: readonly Ring[], box: Rectangle, texture: Texture): Container<Sprite> {
  const count = Math.min(Math.max(FEWEST, Math.floor((box.width * box.height) / AREA_PER_MOUNTAIN)), MOST);
  const peaks: Sprite[] = [];
  for (let i = 0; i < count; i++) {
    const scale = 0.08 + 0.1 * Math.random();
    const position = findRoom(rings, box, Math.max(texture.width, texture.height) * scale, peaks);
    if (position) peaks.push(new Sprite({ texture, anchor: 0.5, scale, position }));
  }
  // Southern peaks stand in front of northern ones.
  return new Container({ children: peaks.sort((a, b) => a.y - b.y) });
}

function findRoom(rings: readonly Ring[], box: Rectangle, size: number, peaks: readonly Sprite[]) {
  const reach = FOOT_REACH * size;
  for (let attempt = 0; attempt < TRIES_PER_MOUNTAIN; attempt++) {
    const x = box.x + Math.random() * box.width;
    const y = box.y + Math.random() * box.height;
    if (peaks.some((peak) => Math.hypot(peak.x - x, peak.y - y) < LEAST_DISTANCE * size)) continue;
    const inside = FOOT_POINTS.filter(([dx, dy]) =>
      rings.some((ring) => isPointInPolygon([x + dx * reach, y + dy * reach], ring)),
    );
    if (inside.length >= LEAST_FOOT_POINTS_INSIDE) return { x, y };
  }
  return null;
}
