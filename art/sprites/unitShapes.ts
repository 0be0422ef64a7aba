// The thirteen unit types as one-colour shapes, 120 across and centred. The same shapes serve the build menu and,
// at a sixth of their size, the labels on the map, so nothing in them is finer than 5.

import {
  bothSides,
  circle,
  cut,
  each,
  ellipse,
  group,
  line,
  move,
  path,
  place,
  rect,
  type Svg,
  times,
  turn,
} from '../drawing/svg';

/**
 * The hub is a real hole and not a second colour, so the background shows through; radius 20
 * leaves a hole of radius 6.8.
 */
const wheel = (x: number, y: number, radius: number) => cut(circle(x, y, radius), circle(x, y, radius * 0.34));
/** A body with a gap around each of its wheels. */
const onWheels = (body: Svg, y: number, radius: number, ...axles: number[]) =>
  cut(
    body,
    each(axles, (x) => circle(x, y, radius + 4)),
  ) + each(axles, (x) => wheel(x, y, radius));

/**
 * Drawn with the nose towards positive x; the unit shapes turn it, by -45 degrees to point up and
 * right or by -90 to point straight up.
 */
const aircraft = group(
  path('M58 0C52-8 36-8 16-8L-52-2.5V2.5L16 8C36 8 52 8 58 0z'),
  bothSides(path('M28 0 19-50Q12-60 5-50L-6 0zM-36 0-44-21H-53L-52 0z')),
);

/**
 * The engine pods are mirrored together with the wings, and span y = 31 to 43 on each side.
 */
const twinEngined = group(
  path('M46 0C44-8 32-8 20-8L-46-3V3L20 8C32 8 44 8 46 0z'),
  bothSides(path('M20 0 11-57Q4-62-1-56L-6 0zM-32 0-37-24H-48L-46 0z'), rect(0, -31, 34, 12, undefined, 6)),
);

/**
 * It falls nose down. The body and the tail are separate paths with 4 units of space between them,
 * which marks the joint in a single colour.
 */
export const bomb = group(
  path('M0 58C-24 50-24 4-9-24H9C24 4 24 50 0 58z'),
  path('M-8-28-20-40V-58L0-46 20-58V-40L8-28z'),
);

/**
 * The sign is drawn at radius 50 and scaled, so 27 gives a factor of 0.54 for the blades and the
 * central dot alike. Turns of 60, 180 and 300 degrees put one blade straight down and two pointing
 * up.
 */
export const trefoil = (radius: number) =>
  place(
    0,
    0,
    radius / 50,
    circle(0, 0, 8),
    times(3, (i) => turn(i * 120 + 60, path('M-7-12-25-43A50 50 0 0 1 25-43L7-12Q0-16-7-12z'))),
  );

export const unitShapes = {
  infantry: group(
    path('M-34-26C-36-68 24-68 22-32L32-26Q-6-24-40-14z'),
    path('M-26-12Q-4-19 18-21V-8C16 12-22 14-26-12z'),
    cut(path('M-54 56C-54 26-44 18-24 12Q-4 22 14 12C34 18 42 26 42 56z'), line('M4 64 54-20', 21)),
    path('M2 56 30 8 38 13 20 56z'),
    line('M30 16 56-34', 7.5),
  ),
  motorized: onWheels(
    cut(
      group(rect(-58, -36, 68, 44, undefined, 9), rect(-58, 12, 116, 14), path('M15-24H34L41-4H54Q58-4 58 2V20H15z')),
      path('M21-18H30L35-4H21z'),
    ),
    27,
    13,
    -32,
    36,
  ),
  tank: group(
    path('M-32-12-27-30Q-25-34-20-34H6L16-26V-12z'),
    rect(10, -27, 50, 8),
    path('M-52 6-46-8H32L50 6z'),
    cut(
      rect(-58, 10, 114, 28, undefined, 14),
      times(5, (i) => circle(i * 21 - 43, 24, 6.5)),
    ),
  ),
  artillery: onWheels(
    group(move(0, 10, turn(-38, rect(-26, -11, 56, 20, undefined, 3), rect(20, -10, 48, 14))), line('M0 22-54 42', 10)),
    26,
    20,
    2,
  ),
  antiAir: group(
    move(-8, 6, turn(-55, rect(-14, -17, 34, 34, undefined, 4), bothSides(rect(16, 4, 50, 8), rect(56, 2, 13, 12)))),
    path('M-22 28H4L10 40H-28z'),
    line('M-48 50-36 43H22L34 50', 9),
  ),
  antiTank: onWheels(
    group(
      rect(-26, -10, 80, 10),
      rect(48, -13, 12, 16),
      rect(-32, -12, 30, 14),
      path('M-16-38H-2L15 14H-1z'),
      line('M-12 14-55 31', 9),
    ),
    20,
    15,
    -8,
  ),
  fighter: turn(-45, place(0, 0, 1.05, aircraft)),
  carrierFighter: group(
    move(0, -12, turn(-90, place(0, 0, 0.84, aircraft))),
    line('M-50 48q12-11 25 0t25 0 25 0 25 0', 8),
  ),
  bomber: turn(-90, twinEngined),
  atomicBomb: cut(
    group(ellipse(14, 0, 45, 36), path('M-24-12-42-30H-58V30H-42L-24 12z')),
    move(15, 0, trefoil(27)),
    line('M-33-30V30', 4),
  ),
  warship: group(
    path('M-60 14H30L62 8 48 34H-54z'),
    path('M-28 10V-4H-22L-24-20H-12L-9-4H-2V-22H3V-40H9V-22H16V-4H20V10z'),
    path('M25 9V-3H38L42 6z'),
    line('M36-1 55-9M-44 3-58-3', 5),
    path('M-33 10V0H-44L-47 10z'),
  ),
  aircraftCarrier: group(
    rect(-61, 0, 122, 9),
    path('M-52 13H56L42 36H-46z'),
    path('M6-4V-22H13V-38H19V-22H30V-4z'),
    path('M-52-24H-46L-41-17H-16Q-8-13-16-9H-48z'),
  ),
  landingCraft: group(
    path('M-58-2H28L38 18 28 32H-50z'),
    path('M33-4 52-26 60-20 42 14z'),
    rect(-56, -20, 16, 16),
    times(3, (i) => path(`M${i * 20 - 33} -7a8.5 11 0 0 1 17 0z`)),
  ),
};
