// Each sign is a list of outlines on a grid of 100 about the origin, with y downward.

import type { Point } from '../drawing/svg';

/**
 * The points may run either way round, since the font writer reverses them where `isHole` demands
 * it. The last point is joined to the first without being repeated.
 */
export interface Outline {
  points: Point[];
  isHole: boolean;
}

const ROUND_CORNERS = 32;

/**
 * Takes x and y in turn: even positions start a point and odd ones yield nothing. An odd count
 * would give the last point a y of 0.
 */
function shape(...coordinates: number[]): Outline {
  const points = coordinates.flatMap((x, i): Point[] => (i % 2 ? [] : [[x, coordinates[i + 1] ?? 0]]));
  return { points, isHole: false };
}

const hole = (outline: Outline): Outline => ({ ...outline, isHole: true });
const box = (x: number, y: number, width: number, height: number) =>
  shape(x, y, x + width, y, x + width, y + height, x, y + height);
const mapped = (outline: Outline, to: (point: Point) => Point): Outline => ({
  ...outline,
  points: outline.points.map(to),
});
const mirrored = (outline: Outline) => mapped(outline, ([x, y]) => [-x, y]);

/** Corners around a centre, clockwise from the top. */
function around(x: number, y: number, corners: number, radiusOf: (corner: number) => number): Outline {
  const points = Array.from({ length: corners }, (_, corner): Point => {
    const angle = (2 * Math.PI * corner) / corners;
    // Corner 0 has angle 0 and so lies straight above the centre, as y grows downward. `radiusOf`
    // is asked twice per corner and must give the same answer both times.
    return [x + radiusOf(corner) * Math.sin(angle), y - radiusOf(corner) * Math.cos(angle)];
  });
  return { points, isHole: false };
}

const disc = (x: number, y: number, radius: number) => around(x, y, ROUND_CORNERS, () => radius);
/**
 * The lower tips of a five-pointed star reach down just 0.81 of its radius, so the centre is moved
 * to y 4. With radius 52 it then spans -48 to 46.
 */
const star = (radius: number) => around(0, 4, 10, (corner) => (corner % 2 ? 0.45 * radius : radius));
/**
 * Raising y to the power 1.7 while keeping its sign flattens the disc near its left and right ends
 * and makes them pointed: half the height becomes about 0.31 of it.
 */
const lens = (width: number, height: number) =>
  mapped(disc(0, 0, 1), ([x, y]) => [x * width, y * Math.abs(y) ** 0.7 * height]);

const pinHead = disc(0, -16, 32);
/**
 * The points below y 3 are all moved to the tip at 50. They coincide there, which adds no area,
 * and the two points next to them give the straight sides.
 */
const pin: Outline = { ...pinHead, points: pinHead.points.map(([x, y]) => (y > 3 ? [0, 50] : [x, y])) };

/**
 * The second row is the first with x and y swapped and the order reversed, which makes the sword
 * symmetrical about its diagonal. Change both rows together.
 */
const sword = shape(
  ...[-48, -48, -30, -43, 23, 13, 33, 3, 40, 10, 32, 21, 49, 39],
  ...[39, 49, 21, 32, 10, 40, 3, 33, 13, 23, -43, -30],
);
const cuff = shape(-50, -26, -34, -32, -38, 12, -50, 10);

/**
 * A key's first code point becomes the character of the glyph, so a key should be a single
 * character. Holes follow the area they are cut from; in the eye, a smaller disc then fills part
 * of the hole again. The gear's 32 corners alternate two far and two near, which gives eight
 * teeth.
 */
export const signs: Record<string, Outline[]> = {
  '👑': [shape(-48, -28, -22, -2, 0, -42, 22, -2, 48, -28, 38, 22, -38, 22), box(-38, 29, 76, 13)],
  '⭐': [star(52)],
  '★': [star(52)],
  '☆': [star(52), hole(star(34))],
  '👁': [lens(50, 32), hole(disc(0, 0, 22)), disc(0, 0, 12)],
  '⚔': [sword, mirrored(sword)],
  '🤝': [
    cuff,
    mirrored(cuff),
    shape(30, -26, 4, -32, -20, -12, -13, -4, 2, -14, 33, 10),
    shape(-30, -25, -12, -27, -28, -13, -14, 4, 2, -7, 31, 16, 26, 24, 18, 23, 14, 32, 6, 30, 0, 38, -10, 35, -34, 11),
  ],
  '📍': [pin, hole(disc(0, -16, 13))],
  '📰': [
    box(-46, -40, 92, 80),
    ...[box(-36, -31, 72, 14), box(-36, -8, 30, 38)].map(hole),
    ...[-8, 7, 22].map((y) => hole(box(3, y, 33, 8))),
  ],
  '⚙': [around(0, 0, ROUND_CORNERS, (corner) => (corner % 4 < 2 ? 49 : 36)), hole(disc(0, 0, 16))],
  '⤷': [shape(-36, -40, -24, -40, -24, 8, 10, 8, 10, -10, 42, 14, 10, 38, 10, 20, -36, 20)],
  'ⓘ': [disc(0, 0, 48), hole(disc(0, 0, 39)), disc(0, -20, 8), box(-6, -6, 12, 33)],
};
