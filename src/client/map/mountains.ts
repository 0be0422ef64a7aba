import { Container, Sprite, type Texture } from 'pixi.js';
import { clamp } from '@/app/clamp';
import type { Rectangle } from '@/simulation/maths/geometry';
import type { MapPoint } from '@/simulation/provinces/worldData';
import type { Ring } from './grownShape';
import { isPointInPolygon } from './labelGeometry';

const AREA_PER_MOUNTAIN = 2000;
const FEWEST = 5;
const MOST = 25;
const TRIES_PER_MOUNTAIN = 60;
const SCALE = { least: 0.08, spread: 0.1 };
/** What is left of a mountain's size at its last try, so that narrow provinces get their symbols too. */
const LAST_TRY_SHARE = 0.3;
/** As shares of the symbol's width, measured from its centre. */
const LEAST_DISTANCE = 0.3;
const SILHOUETTE = [
  [0, -0.36],
  [0.26, -0.1],
  [0.46, 0.3],
  [0, 0.3],
  [-0.46, 0.3],
  [-0.3, 0],
] as const;

/**
 * Strews mountain symbols over a shape, clear of its name. None juts out: the country's border would bulge around the
 * peak.
 */
export function strewMountains(
  rings: readonly Ring[],
  box: Rectangle,
  texture: Texture,
  name: Container | null,
): Container<Sprite> {
  const count = clamp(Math.floor((box.width * box.height) / AREA_PER_MOUNTAIN), FEWEST, MOST);
  const peaks: Sprite[] = [];
  const isOnName = name ? coverOf(name) : () => false;
  const hasRoom = (x: number, y: number, size: number) =>
    peaks.every((peak) => Math.hypot(peak.x - x, peak.y - y) >= LEAST_DISTANCE * size) &&
    SILHOUETTE.every(([dx, dy]) => rings.some((ring) => isPointInPolygon([x + dx * size, y + dy * size], ring))) &&
    !isOnName(SILHOUETTE.map(([dx, dy]) => [x + dx * size, y + dy * size]));

  for (let i = 0; i < count; i++) {
    const fullScale = SCALE.least + SCALE.spread * Math.random();
    for (let attempt = 0; attempt < TRIES_PER_MOUNTAIN; attempt++) {
      const scale = fullScale * (1 - ((1 - LAST_TRY_SHARE) * attempt) / TRIES_PER_MOUNTAIN);
      const x = box.x + Math.random() * box.width;
      const y = box.y + Math.random() * box.height;
      if (!hasRoom(x, y, texture.width * scale)) continue;
      peaks.push(new Sprite({ texture, anchor: 0.5, scale, x, y }));
      break;
    }
  }
  // Southern peaks stand in front of northern ones.
  return new Container({ children: peaks.sort((a, b) => a.y - b.y) });
}

/** Tells whether a shape reaches into the line of a text, which turns about its middle. */
function coverOf(text: Container): (shape: readonly MapPoint[]) => boolean {
  const { width, height } = text.getLocalBounds();
  text.updateLocalTransform();
  const isAcross = (places: number[], reach: number) => Math.max(...places) > -reach && Math.min(...places) < reach;
  return (shape) => {
    const points = shape.map(([x, y]) => text.localTransform.applyInverse({ x, y }));
    const [xs, ys] = [points.map((point) => point.x), points.map((point) => point.y)];
    return isAcross(xs, width / 2) && isAcross(ys, height / 2);
  };
}
