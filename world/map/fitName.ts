import { calculateLetterSpacing } from '@/client/map/labelGeometry';
import { bestOf } from '../lists';
import type { Point } from './projection';

/** The size of a name in the map's font at scale 1. */
const LETTER_WIDTH_PX = 25;
const LINE_HEIGHT_PX = 70;
const LARGEST_SCALE = 1.1;
const ANGLES = 17;
/** A slight tilt looks like a slip: a name is turned only if that makes it clearly larger. */
const LEVEL_BONUS = 1.15;

type Outline = readonly Readonly<Point>[];

/** How to lay a name around the centre: as large as it fits into the outline along its whole length, and rather level. */
export function fitName(name: string, outline: Outline, centre: Point) {
  const width = name.length * LETTER_WIDTH_PX + (name.length - 1) * calculateLetterSpacing(name.length);
  const fits = Array.from({ length: ANGLES }, (_, step) => {
    const rotation = (step / ANGLES) * Math.PI;
    const scale = scaleToEdge(outline, centre, rotation, width / 2, LINE_HEIGHT_PX / 2);
    return { rotation, scale: Math.min(scale, LARGEST_SCALE) };
  });
  return bestOf(fits, ({ rotation, scale }) => scale * (rotation ? Math.cos(rotation) ** 2 : LEVEL_BONUS));
}

/** The scale at which a box that is turned about the centre touches the outline. */
function scaleToEdge(outline: Outline, centre: Point, rotation: number, halfWidth: number, halfHeight: number): number {
  const [cos, sin] = [Math.cos(rotation), Math.sin(rotation)];
  // In units of the box, which makes it a square: a point touches it at the scale of its larger coordinate.
  const points = outline.map(([x, y]): Point => {
    const [dx, dy] = [x - centre[0], y - centre[1]];
    return [(dx * cos + dy * sin) / halfWidth, (dy * cos - dx * sin) / halfHeight];
  });
  return Math.min(...points.map((point, i) => leastReach(point, points[(i + 1) % points.length]!)));
}

/** Along a segment, the larger coordinate is least at an end, on an axis or on a diagonal. */
function leastReach([x1, y1]: Point, [x2, y2]: Point): number {
  const [dx, dy] = [x2 - x1, y2 - y1];
  const places = [0, 1, -x1 / dx, -y1 / dy, (y1 - x1) / (dx - dy), -(x1 + y1) / (dx + dy)];
  const reaches = places
    .filter((place) => place >= 0 && place <= 1)
    .map((place) => Math.max(Math.abs(x1 + place * dx), Math.abs(y1 + place * dy)));
  return Math.min(...reaches);
}
