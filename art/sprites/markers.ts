// Labels, battle markers and route arrows. Most are white and grey, because the game tints them.

import { INK, inked, outlined } from '../drawing/filters';
import { colours } from '../drawing/palette';
import { type Pictures, picture } from '../drawing/picture';
import { diagonalCross, icon } from '../drawing/signs';
import {
  band,
  circle,
  downward,
  leftAndRight,
  line,
  outward,
  paint,
  path,
  place,
  range,
  rect,
  rightward,
  ring,
  star,
  times,
  turn,
  within,
} from '../drawing/svg';
import { bomb, trefoil } from './unitShapes';

const WHITE = '#fff';
/**
 * The shaft and the head of the route arrow share these two greys, so they match where they meet.
 */
const ARROW = '#f6f6f6';
const ARROW_EDGE = '#bdbdbd';

const emptyCrate = (colour: string) =>
  icon(
    76,
    inked(
      path('M-50-6-34-44H34L50-6z', colour),
      path('M-38-10-28-35H28L38-10z', '#2a1c16'),
      rect(-52, -4, 104, 54, colour, 4),
      rect(-7, 4, 14, 24, INK, 3),
      circle(0, 38, 7, INK),
    ),
  );

const calmDisc = (radius: number) => circle(0, 0, radius, outward([0, '#d2d2d2'], [0.75, '#dcdcdc'], [1, WHITE]));
/**
 * Drawn upright with its tip at the top, then turned. It has no colour, since `swords` paints it
 * and mirrors it to make the crossed pair.
 */
const sword = turn(45, path('M0-82 10-66V44H-10V-66z'), line('M-19 48H19', 9), line('M0 50V72', 11));

/**
 * The first rectangle is a mask, not a backdrop. It is solid down to 0.62 of the height, about y
 * 119, and clear by 0.97, about y 186, where the slopes end, so the foot of the mountain melts
 * into the map without a hard edge. The paths go from the light face to the darker ones, with the
 * ridge line last.
 */
const mountain = within(
  rect(0, 0, 256, 192, downward([0.62, WHITE], [0.97, WHITE, 0])),
  path('M4 186 58 104 76 114 126 10 170 88 188 76 252 186z', '#f4f4f4'),
  path('M126 10 170 88 188 76 252 186H150L128 132 140 96 120 62zM58 104 76 114 92 186H66L54 142z', '#8e8e8e'),
  path('M188 76 176 128 194 186H170L162 124 170 88z', '#c4c4c4'),
  line('M4 186 58 104 76 114 126 10 170 88 188 76 252 186', 5, '#6a6a6a'),
);

/**
 * There are eleven frames, from `arrow_fill_0`, which is empty, to `arrow_fill_10`, which is full.
 * The picture stays 10 wide throughout and the white part grows by one pixel a step, so
 * `arrow_fill_3` is white over its first 3 pixels.
 */
const arrowFills = range(11).map((tenths) => [`arrow_fill_${tenths}`, picture(10, 4, rect(0, 0, tenths, 4, WHITE))]);

/**
 * The contrast test samples `unitLabel` at 37, 10, so its dark field must go on covering that
 * pixel. The `arrow` shaft has an edge one pixel deep above and below a core of 4.
 */
export const markers: Pictures = {
  unitLabel: picture(
    48,
    20,
    rect(0, 0, 48, 20, '#222', 2),
    rect(1, 1, 46, 18, downward([0, WHITE], [0.1, '#e6e6e6'], [0.88, '#bcbcbc'], [1, '#8c8c8c']), 1),
    // The type's symbol is tinted nearly as the plate is, and needs a dark field to stand out.
    rect(26, 1, 21, 18, '#505050', 1),
  ),
  flagUi_empty: picture(32, 20, band('M.5.5H31.5V19.5H.5z', 1, INK)),
  flagBackground: picture(
    128,
    80,
    rect(0, 0, 128, 80, rightward([0, '#f2f2f2'], [0.25, WHITE], [0.5, '#ececec'], [0.75, WHITE], [1, '#eee'])),
  ),
  lackOfSupplyHigh: emptyCrate('#e8402f'),
  lackOfSupplyMedium: emptyCrate('#f5a12c'),
  barbedWire: icon(
    76,
    outlined(
      4,
      paint(
        WHITE,
        times(
          3,
          (i) =>
            ring(i * 30 - 30, 0, 23, 8) +
            line(`M${i * 30 - 38} -34l16 16m0-16-16 16M${i * 30 - 38} 18l16 16m0-16-16 16`, 5),
        ),
      ),
    ),
  ),
  cross: icon(76, inked(paint('#e8402f', diagonalCross))),
  bombingIcon: icon(14, circle(0, 0, 63, INK), place(0, 0, 0.9, turn(-35, paint(colours.white, bomb)))),
  nuclearBombingIcon: icon(14, circle(0, 0, 63, INK), circle(0, 0, 55, colours.gold), paint(INK, trefoil(48))),
  swords: icon(128, outlined(4, paint(WHITE, leftAndRight(sword))), outlined(4, calmDisc(39))),
  battle: icon(128, outlined(4, star(0, 0, 60, WHITE, 14, 0.8)), ring(0, 0, 42, 3, '#777'), calmDisc(41)),
  battle_arrow: icon(128, outlined(6, path('M-40-52 54 0-40 52-22 0z', WHITE))),
  arrow: picture(13, 6, rect(0, 0, 13, 6, ARROW_EDGE), rect(0, 1, 13, 4, ARROW)),
  arrowhead: picture(112, 128, path('M0 0 112 64 0 128z', ARROW_EDGE), path('M0 14 88 64 0 114z', ARROW)),
  ...Object.fromEntries(arrowFills),
  black: picture(128, 64, rect(0, 0, 128, 64, '#000')),
  mountain: picture(256, 192, mountain),
};
