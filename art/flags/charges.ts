// The figures that flags bear. Each is centred on the origin and about 200 across.

import { silhouette } from '../drawing/filters';
import {
  around,
  band,
  circle,
  cut,
  each,
  ellipse,
  group,
  leftAndRight,
  line,
  move,
  path,
  place,
  rect,
  ring,
  type Svg,
  star,
  times,
  turn,
} from '../drawing/svg';
import { symbol } from '../drawing/symbols';
import { figureOf } from './collection';

/**
 * Raw path data, not a drawing, so users pass it to `path` themselves. It spans x -75 to 75 and y
 * -90 to 102.
 */
export const SHIELD = 'M-75-90H75V10C75 60 35 85 0 102-35 85-75 60-75 10z';

/**
 * The cutting circle reaches x 26 + 81 = 107, past the disc's edge at 100, so the horns open to
 * the right. At the left the body is 45 thick, from -100 to -55.
 */
export const crescent = cut(circle(0, 0, 100), circle(26, 0, 81));
export const crescentAndStar = group(move(-25, 0, crescent), move(68, 0, turn(-90, star(0, 0, 46))));
/**
 * The ring cut out just outside `disc` parts the disc from the rays. By default it lies at 53,
 * just inside the valleys between the rays at 0.56 × 100 = 56, so a much larger `disc` would move
 * the gap out into the rays.
 */
export const sun = (rays: number, disc = 50) => cut(star(0, 0, 100, undefined, rays, 0.56), ring(0, 0, disc + 3, 7));
/**
 * The teeth start at 74, inside the disc of radius 80, so they join it without a seam. The hole of
 * 52 leaves a rim 28 thick.
 */
export const cogwheel = cut(circle(0, 0, 80) + around(12, path('M-15-74-10-100H10L15-74z')), circle(0, 0, 52));
export const doubleEagle = (colour: string) => silhouette(colour, place(0, 0, 0.62, figureOf('al', 1)));

/**
 * The crown runs from y -100 to 66, so its middle lies at -17 and not at the origin. Whoever wants
 * it centred has to shift it down.
 */
export const crown = group(
  cut(
    path('M-62 38C-118-38-50-66 0-44 50-66 118-38 62 38z'),
    leftAndRight(path('M11 20V-26Q26-36 40-35 46-10 30 20zM46 20Q62-8 57-32 86-22 55 20z')),
  ),
  rect(-64, 44, 128, 22, undefined, 5),
  circle(0, -56, 12),
  band('M0-64V-100M-14-86H14', 9),
);

/**
 * No part sets a colour, so the `paint` around the figure decides it.
 */
export const hammerAndSickle = group(
  path('M8-98C70-82 108-12 66 48 36 86-18 86-50 54L-36 38C-8 62 32 58 52 28 78-14 56-70 8-98z'),
  line('M-48 52-82 88', 19),
  band('M-38-34 84 90', 19),
  path('M-84-16-32-68-6-62 2-54-60 8z'),
);

export const sword = group(
  path('M0-104 12-82V42H-12V-82z'),
  line('M-36 48H36', 12),
  rect(-7, 50, 14, 38),
  circle(0, 92, 12),
);

export const wheatEar = group(
  line('M0 100V-50', 6),
  ellipse(0, -78, 10, 24),
  times(5, (i) => leftAndRight(move(19, i * 27 - 52, turn(36, ellipse(0, 0, 10, 22))))),
);

/** Two sprays of leaves that meet at the foot. */
export const wreath = leftAndRight(
  line('M-16 99Q84 80 86-4', 4),
  times(8, (i) =>
    turn(160 - i * 18, move(0, -86, turn(-62, ellipse(0, -13, 6.5, 17)), turn(-122, ellipse(0, -13, 6.5, 17)))),
  ),
);

export const anchor = group(
  ring(0, -80, 15, 10),
  line('M0-62V90M-42-44H42', 14),
  leftAndRight(line('M0 92Q62 86 76 34', 14), path('M84 4 96 52 52 38z')),
);

/**
 * The spears are cut with a lens larger than the shield, 104 against 92 at the tips, which leaves
 * a gap of 12 there between spears and shield.
 */
export const spearsAndShield = group(
  cut(
    leftAndRight(turn(36, line('M0 116V-76', 7), path('M0-126Q18-92 0-70-18-92 0-126z'))),
    path('M0-104Q104 0 0 104-104 0 0-104z'),
  ),
  cut(
    path('M0-92Q88 0 0 92-88 0 0-92z'),
    line('M0-62V62', 5),
    times(4, (i) => leftAndRight(rect(9, i * 20 - 34, 16, 7))),
  ),
);

/** A lion walking towards the hoist, one forepaw raised to (-92, -22). */
export const walkingLion = group(
  path(
    'M-48-22C-10-6 22-14 50-16 76-16 82 8 76 26L88 48 86 78H62L64 70 74 68 72 52 50 32 42 50 44 78H20L22 70 32 68 28 46 32 22C12 26-6 36-24 34L-28 58-26 78H-52L-50 70-40 68-46 28z',
  ),
  line('M-46 12-74 6-90-20', 13),
  line('M70-8C104-18 98-46 74-46S48-70 70-74', 6),
  path('M66-74Q80-90 96-72 80-64 66-74z'),
  cut(
    path(
      'M-52-66-40-72-34-64-20-62-20-52-8-44-12-34-2-22-10-16-6 0-18 2-20 18-32 12-42 26-50 10-62 8-60-12-66-22-76-24-74-29-64-31-66-35-80-35-81-47-66-55z',
    ),
    circle(-61, -47, 2.6),
    line('M-48-56Q-38-36-54-20M-34-48Q-24-26-38-6', 2),
  ),
);

export const eagle = symbol('eagle-emblem', 210);

/**
 * Bit `i` of `broken` splits bar `i`, counted outwards from the disc. For 0b101 the inner and
 * outer bars are split and the middle one is whole. A split bar is 24 + 8 + 24 = 56 long, the same
 * as a whole one.
 */
export const trigrams = group(
  cut(circle(0, 0, 52), path('M0-46A23 23 0 0 0 0 0 23 23 0 0 1 0 46 46 46 0 0 0 0-46z')),
  each(
    [
      [-58, 0b000],
      [58, 0b101],
      [122, 0b111],
      [238, 0b010],
    ] as const,
    ([degrees, broken]) =>
      turn(
        degrees,
        times(3, (i) => band(broken & (1 << i) ? `M-28 ${-82 - i * 17}h24m8 0h24` : `M-28 ${-82 - i * 17}h56`, 11)),
      ),
  ),
);

/** Stars on a circle about the origin, all upright. */
export const ringOfStars = (count: number, radius: number, size: number): Svg =>
  times(count, (i) => turn((i * 360) / count, move(0, -radius, turn((-i * 360) / count, star(0, 0, size)))));
