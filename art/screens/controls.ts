/*
 * Draws the mouse cursors and the small control pictures as vector shapes and exports them as two
 * maps from file name to picture. Shapes are kept apart from their finish: the flat symbols get a
 * single colour from `plain`, while orders, keys and mice carry their own colours and ink. The
 * keys of the symbol tables are prefixed with a folder when `controls` is put together, so they
 * are part of the output paths.
 */
import { INK, inked } from '../drawing/filters';
import { colours } from '../drawing/palette';
import { mapValues, named, type Pictures, picture } from '../drawing/picture';
import { arrow, diagonalCross, icon } from '../drawing/signs';
import {
  around,
  band,
  circle,
  cut,
  downward,
  flip,
  group,
  leftAndRight,
  line,
  move,
  paint,
  path,
  place,
  rect,
  ring,
  type Svg,
  turn,
  within,
} from '../drawing/svg';
import { symbol } from '../drawing/symbols';

const { white, steel, dark, orange, green, red, olive } = colours;

/**
 * The shape is given without a colour of its own and without ink, so one drawing can serve several
 * tints, as `pause` does in white and orange.
 */
const plain = (size: number, shape: Svg, colour = '#fff') => icon(size, paint(colour, shape));

/**
 * Just the right bar is drawn, from x 10 to 38; its mirror image leaves a gap of 20 between the
 * two.
 */
const pause = leftAndRight(rect(10, -46, 28, 92, undefined, 4));
const resume = path('M-34-50 50 0-34 50z');

const WHITE_SYMBOLS = {
  trashcan: group(
    cut(path('M-36-24H36L30 56H-30z'), line('M-15-8-13 40M0-8V40M15-8 13 40', 7)),
    line('M-42-37H42M-14-40V-52H14V-40', 10),
  ),
  download: group(move(0, -14, turn(90, place(0, 0, 0.8, arrow))), line('M-48 24V50H48V24', 12)),
  refresh: around(2, band('M-43-8A44 44 0 0 1 30-32', 14), path('M52-52V-6H6z')),
  attack: symbol('crossed-swords', 120),
  attack_going: group(move(-20, 0, symbol('crossed-swords', 86)), line('M34-26 56 0 34 26', 12)),
  warning: cut(path('M0-50 54 46H-54z') + line('M0-50 54 46H-54z', 12), line('M0-20V14', 13), circle(0, 34, 8)),
  incognito: group(
    path('M-34-14-24-52Q-12-54 0-46 12-54 24-52L34-14z'),
    line('M-54-4H54M-8 28Q0 22 8 28', 9),
    leftAndRight(ring(27, 32, 17, 9)),
  ),
};

/**
 * The diagonals stay 3 inside the box. For counter(31, 32, 46) the box starts at x 8, so the line
 * runs from 11,18 to 51,46, jumps up to 51,18 without drawing and returns to 11,46.
 */
const counter = (x: number, y: number, width: number) =>
  inked(
    rect(x - width / 2, y - 17, width, 34, olive, 3),
    line(`M${x - width / 2 + 3} ${y - 14}l${width - 6} 28m0-28l${6 - width} 28`, 3.5, dark),
  );

const UNIT_ORDERS = {
  split: group(
    leftAndRight(counter(31, 32, 46)),
    inked(paint(white, leftAndRight(line('M0-50V-36L24-14', 12), path('M38 2 10-4 34-28z')))),
  ),
  one: counter(0, 34, 56) + inked(line('M-16-36 3-50V0', 15, white)),
  halt: inked(path('M-22-53H22L53-22V22L22 53H-22L-53 22V-22z', red), rect(-34, -10, 68, 20, white, 2)),
};

/**
 * The insets are fixed and do not scale with the width, so the wide key keeps the same rim and
 * corners: the face is 72 wide on a key of 96 and 232 on one of 256. The face sits 4 below the top
 * of the body but 12 above its bottom, which makes the key look raised.
 */
const keyCap = (width: number) =>
  picture(
    width,
    96,
    rect(2, 2, width - 4, 92, INK, 14),
    rect(5, 5, width - 10, 86, '#2f363c', 11),
    rect(12, 9, width - 24, 70, downward([0, '#66717a'], [1, '#4a545c']), 8),
  );

const MOUSE = rect(-36, -54, 72, 108, undefined, 34);

/**
 * The lit area is clipped to the outline of the mouse, so callers can pass a plain rectangle that
 * spills over its rounded edge. The dividing lines are painted after it and cover its inner
 * border.
 */
const mouse = (lit: Svg, wheel = dark) =>
  inked(
    within(MOUSE, rect(-40, -60, 80, 120, steel), paint(orange, lit), band('M0-56V-4M-40-4H40', 4, INK)),
    rect(-9, -44, 18, 32, INK, 9),
    rect(-6, -41, 12, 26, wheel, 6),
  );

const bubble = path('M-34-34H34Q44-34 44-24V12Q44 22 34 22H-8L-30 42V22H-34Q-44 22-44 12V-24Q-44-34-34-34z');

/**
 * The ink line is painted first and the filled shape over it, which hides the inner half of the
 * stroke and leaves a rim of 1.3. Details come last, or the fill would cover them.
 */
const cursor = (shape: string, ...details: Svg[]) =>
  picture(32, 32, line(shape, 2.6, INK), path(shape, downward([0, '#fbf3d8'], [1, '#d2ad55'])), ...details);

export const cursors: Pictures = {
  cursor_default: cursor('M1.5 1.5 19 16.5 11.5 17.2 15.5 26 12 27.5 8 18.8 1.5 24z'),
  cursor_pointer: cursor(
    'M2 2Q4 .5 6 3L11 10Q13 6.5 16 9 18.5 6 21 9 24 7 26 11L29 18 29.5 22 19 29 15 25.5 6 22Q3 19 7 18L11 19 2 5.500z',
    line('M11 10l3 4M16 9l2.5 3.500M21 9l2 3', 1, INK),
  ),
};

/**
 * In the picture of two bubbles, a copy enlarged to 1.18 is cut out of the rear one before the
 * front one is drawn. This leaves a clear gap between them, without which two white shapes would
 * merge.
 */
export const controls: Pictures = {
  cross: plain(64, diagonalCross),
  back_navigation: plain(128, line('M50 0H-46M-8-40-48 0-8 40', 18)),
  ...named(
    'misc/',
    mapValues(WHITE_SYMBOLS, (shape) => plain(64, shape)),
  ),
  'socials/discord': plain(
    96,
    cut(place(18, 20, 0.9, flip(bubble)), place(-14, -14, 1.18, bubble)) + move(-14, -16, bubble),
  ),
  ...named(
    'unitControlIcons/',
    mapValues(UNIT_ORDERS, (drawing) => icon(96, drawing)),
  ),
  'timerControls/pause': plain(64, pause),
  'timerControls/pause_orange': plain(64, pause, orange),
  'timerControls/resume': plain(64, resume),
  'timerControls/resume_green': plain(64, resume, green),
  'controlButtons/keyboard': keyCap(96),
  'controlButtons/keyboard_space': keyCap(256),
  'controlButtons/mouse_left': icon(96, mouse(rect(-40, -60, 40, 56))),
  'controlButtons/mouse_right': icon(96, mouse(rect(0, -60, 40, 56))),
  'controlButtons/mouse_middle_move': icon(
    96,
    place(0, 0, 0.9, mouse('', orange)),
    inked(leftAndRight(path('M43-14 58 0 43 14z', orange))),
  ),
};
