// Coats of arms of the historical flags, reduced to what can be told at the size of a flag on screen.

import { outlined } from '../drawing/filters';
import {
  band,
  circle,
  cut,
  each,
  edged,
  ellipse,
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
  star,
  times,
  turn,
  within,
} from '../drawing/svg';
import { symbol } from '../drawing/symbols';
import { crown, doubleEagle, SHIELD, walkingLion, wreath } from './charges';

export const GOLD = '#f2c230';
export const WHITE = '#fff';
export const BLACK = '#151515';
export const RED = '#cd1f2d';
const OLD_GOLD = '#b9851a';
const BLUE = '#1f4a9e';
const GREEN = '#237a3c';

/**
 * Bearings may overrun the outline, since within clips them. The black edge is drawn afterwards,
 * unclipped, and covers the seam.
 */
const shield = (...bearings: Svg[]) => within(path(SHIELD), ...bearings) + line(SHIELD, 4, BLACK);
/**
 * The figure's parts are joined before the outline is made, so parts that touch in one call get no
 * dark line between them. Separate calls do get one.
 */
const lined = (colour: string, ...figure: Svg[]) => outlined(2, paint(colour, ...figure));
/**
 * The red lining lies underneath and shows where the crown leaves it open.
 */
const goldCrown = path('M-60 38C-104-34-46-56 0-40 46-56 104-34 60 38z', '#a3161f') + lined(GOLD, crown);
/**
 * In reading order, with centres at 38 and 45 from the middle. The lower two must be drawn last,
 * because the upper fields reach below the middle.
 */
const quarters = (first: Svg, second: Svg, third: Svg, fourth: Svg) =>
  group(move(-38, -45, first), move(38, -45, second), move(-38, 45, third), move(38, 45, fourth));
/**
 * The field runs from -45 to 60 about its own centre. An upper one thus spans -90 to 15, and its
 * last 15 are covered by the lower one, which spans 0 to 105 to fill the point of the shield.
 */
const quarter = (colour: string, ...bearing: Svg[]) => rect(-38, -45, 76, 105, colour) + group(...bearing);
/**
 * The shift y is in the units of the surrounding drawing, not scaled with the lion.
 */
const lion = (colour: string, scale: number, y = 0) => place(0, y, scale, paint(colour, walkingLion));

/**
 * The blue shield is the same shape at 1.13 times the size, so it shows as a rim around the red
 * one. Using within directly leaves out the black edge of shield.
 */
export const savoy = group(
  place(0, 22, 1.13, path(SHIELD, '#3f63ad')),
  move(0, 22, within(path(SHIELD), path(SHIELD, RED), band('M0-100V110M-80-8H80', 34, WHITE))),
  place(0, -122, 0.62, goldCrown),
);

/**
 * White bars cover the left half alone, 24 high at steps of 48, so the red between them is as
 * high. The cross on the crown is turned before it is moved, so it leans about its foot. The five
 * stones alternate, starting and ending with red.
 */
export const hungary = group(
  move(
    0,
    25,
    shield(
      rect(-80, -95, 160, 200, RED),
      times(4, (i) => rect(-80, -66 + i * 48, 80, 24, WHITE)),
      path('M0 60Q8 42 20 54 36 22 52 52 66 40 76 56V110H0z', GREEN),
      band('M37-70V36M21-46H53M13-18H61', 10, WHITE),
      rect(24, 28, 26, 12, GOLD),
      band('M0-90V102', 2.5, BLACK),
    ),
  ),
  lined(GOLD, path('M-46-70V-96C-46-134 46-134 46-96V-70z'), move(0, -122, turn(-14, band('M0 0V-32M-11-20H11', 6)))),
  times(5, (i) => circle(i * 18 - 36, -81, 4.5, i % 2 ? GREEN : RED)),
  line('M-46-93H46M-9-94V-123M9-94V-123', 2, BLACK),
);

/** The two-headed eagle with a halo behind each head. */
export const haloedEagle =
  leftAndRight(circle(30, -76, 27, '#fbe68a'), ring(30, -76, 27, 2.5, '#b5171f')) + doubleEagle(BLACK);

/**
 * The small shield comes last, to lie on the eagle. Its edge shrinks with it, from 4 to 1.2.
 */
export const austria =
  haloedEagle + place(0, -4, 0.3, shield(rect(-80, -95, 160, 200, RED), rect(-80, -30, 160, 60, WHITE)));

/**
 * The fields are painted over a white ground, which stays visible at the bottom behind the leaves.
 * The three small lions stand at -78, -61 and -44, so the middle one is level with the single lion
 * opposite. The three stems meet at (0, 86).
 */
export const canada = shield(
  rect(-80, -95, 160, 200, WHITE),
  rect(-75, -90, 75, 58, RED),
  times(3, (i) => move(-38, i * 17 - 78, lion(GOLD, 0.13))),
  rect(0, -90, 75, 58, GOLD),
  move(38, -61, lion(RED, 0.28)),
  rect(-75, -32, 150, 58, BLUE),
  line('M-54-20Q-36-12-22-22L-34 18zM-44-14-38 6M-34-16-35 4', 4, GOLD),
  each(
    [
      [20, -15],
      [56, -15],
      [38, 8],
    ] as const,
    ([x, y]) => star(x, y, 13, GOLD, 4),
  ),
  band('M0-32V26', 2, BLACK),
  each(
    [
      [-30, 52],
      [30, 52],
      [0, 50],
    ] as const,
    ([x, y]) => star(x, y, 19, GREEN, 7, 0.55) + line(`M${x} ${y}L0 86`, 3, GREEN),
  ),
);

/**
 * The notches between the 26 rays reach in to radius 72, which leaves a gold margin around the
 * blue disc of 56.
 */
export const starOfIndia = group(
  star(0, 0, 100, GOLD, 26, 0.72),
  circle(0, 0, 56, '#8fc1ea'),
  ring(0, 0, 56, 3, WHITE),
  circle(0, 0, 38, GOLD),
  edged('#777', 1.5, star(0, 0, 37, WHITE)),
);

/**
 * The four red bars start at -29, -12, 5 and 22, leaving gaps of 9 between them and margins of 9
 * and 8 in a field 76 wide. The white wedge is drawn after the quarters to cover the lower seam,
 * and the shield clips it.
 */
const castileAndLeon = shield(
  quarters(
    quarter(RED, symbol('white-tower', 62, GOLD)),
    quarter(WHITE, lion('#7d2a6b', 0.33)),
    quarter(
      GOLD,
      times(4, (i) => rect(i * 17 - 29, -45, 8, 105, RED)),
    ),
    quarter(RED, place(0, -12, 1, line('M-26-24H26V24H-26zM-26-24 26 24M26-24-26 24M0-24V24M-26 0H26', 3.5, GOLD))),
  ),
  path('M0 62 30 104H-30z', WHITE),
  circle(0, 86, 7, RED),
);

/**
 * Drawn once at 128 to the right and mirrored. Shaft, cap and foot meet edge to edge at -70 and
 * 80, and the red ribbon goes over them last.
 */
const pillars = leftAndRight(
  move(
    128,
    10,
    lined('#e9e9e9', rect(-10, -70, 20, 150)),
    lined(GOLD, rect(-17, -82, 34, 12), rect(-19, 80, 38, 14)),
    line('M-24-14Q0 8 24-6M-22 22Q0 36 22 20', 10, RED),
  ),
);
/**
 * The relative steps lead from x -66 to 66 and back to the height of -140, so the crown is
 * symmetrical. Its base from -56 to 56 at -96 is that of openCrown too, which lets either sit on
 * the same arms.
 */
const muralCrown = lined(OLD_GOLD, path('M-56-96-66-140h20v12h16v-14h20v14h20v-14h20v14h16v-12h20L56-96z'));
const openCrown = lined(OLD_GOLD, path('M-56-96-72-140-40-120-26-146-12-122 0-150 12-122 26-146 40-120 72-140 56-96z'));

/**
 * This and the next differ in the crown alone; a change to the shield or pillars reaches both.
 */
export const spanishRepublic = group(castileAndLeon, pillars, muralCrown);
export const spanishNationalists = group(castileAndLeon, pillars, openCrown);

/**
 * Staff and ribbons come before the lion, which therefore covers them where they cross. The
 * ribbons step down by 7, their own width, so they lie edge to edge, and left by 4 to follow the
 * slope of the staff.
 */
export const lionOfJudah = group(
  line('M-108 10 -18 -124', 7, '#4a2a0c'),
  move(-18, -124, turn(30, lined(GOLD, band('M0 4V-24M-10-12H10', 6)))),
  each([GREEN, GOLD, RED], (colour, i) => line(`M${-24 - i * 4} ${-112 + i * 7}q22-6 40 4t34 2`, 7, colour)),
  lined('#b9772a', walkingLion),
  place(-48, -78, 0.2, lined(GOLD, crown)),
);

/**
 * The sun is drawn first so that the lion stands in front of it. The ground line shares the lion's
 * call to lined, and so its outline.
 */
export const lionAndSun = group(
  move(12, -26, lined(GOLD, star(0, 0, 66, undefined, 20, 0.58)), ring(0, 0, 33, 2, '#8a5d12')),
  lined('#e0a522', walkingLion, line('M-70 84H98', 6)),
  lined('#dfe3e6', path('M-94-26Q-108-66-84-104-96-62-86-28z'), line('M-102-26-78-30', 5)),
);

/**
 * The shapes given here have no colour, so they take that of the paint around them. The doorway
 * and the slit are real holes that show the ground behind; they too must stay uncoloured, or the
 * mask would not open fully.
 */
export const mosque = group(
  wreath,
  cut(
    path('M-34 44V-12H-26C-26-34-8-38 0-54 8-38 26-34 26-12H34V44z'),
    path('M-13 44V10Q0-10 13 10V44z'),
    band('M-34-9H34', 3),
  ),
  leftAndRight(path('M39 44V-30L44-46 49-30V44z')),
  rect(-54, 48, 108, 7),
  star(0, -78, 17, undefined, 12, 0.5),
);

/**
 * The rim starts at 22, where the dome ends, and juts out 4 on either side; one call to lined
 * outlines them as a single piece.
 */
export const skanderbegHelmet = lined(
  GOLD,
  path('M-30 22C-30-16 30-16 30 22z'),
  rect(-34, 22, 68, 8),
  path('M-6-6-8-22-22-20-20-28-6-36 8-28 8-6z'),
  line('M-4-34Q10-54 30-42', 5),
);

/**
 * The disc reaches from 13 to 63, and the curve cut through it starts and ends exactly there, so
 * it parts the disc in two. The side bars run from -22 to 100, the full height between the upper
 * and lower triangles.
 */
export const soyombo = group(
  path('M0-104Q10-90 5-82 12-84 13-92 22-70 0-68-22-70-13-92-12-84-5-82-10-90 0-104z'),
  circle(0, -52, 13),
  path('M-21-48A21 21 0 0 0 21-48 24 30 0 0 1-21-48z'),
  path('M-24-22H24L0-6zM-24 84H24L0 100z'),
  rect(-24, -2, 48, 9),
  rect(-24, 69, 48, 9),
  cut(circle(0, 38, 25), line('M0 13A12 12 0 0 1 0 38 12 12 0 0 0 0 63', 3), circle(0, 26, 4), circle(0, 50, 4)),
  leftAndRight(rect(30, -22, 20, 122)),
);

/**
 * outlined is used directly because the lion has two colours, where lined would offer one. Its
 * width of 3 shrinks to about 1.4 with the scale of 0.46. The blue half is laid over a whole gold
 * disc.
 */
export const snowLions = group(
  leftAndRight(
    place(
      62,
      22,
      0.46,
      outlined(
        3,
        paint(WHITE, walkingLion),
        path('M-40-68-20-60-8-42-4-20-8 0-22 16-42 22-40-8-36-36z', '#1a9a62'),
        circle(82, -76, 13, '#1a9a62'),
      ),
    ),
  ),
  lined('#e8632a', path('M0-58Q24-30 16-16H-16Q-24-30 0-58z')),
  each(
    [
      [-7, -23, BLUE],
      [7, -23, GREEN],
      [0, -34, GOLD],
    ] as const,
    ([x, y, colour]) => circle(x, y, 7, colour),
  ),
  circle(0, 34, 13, GOLD),
  path('M0 21A13 13 0 0 1 0 47 6 6 0 0 1 0 34 6 6 0 0 0 0 21z', BLUE),
);

/**
 * Hammer and compass are lined separately, so a dark line parts them where they cross. The three
 * stripes, 7 high at 78, 85 and 92, join without gaps over the edge of the disc.
 */
export const hammerAndCompass = group(
  circle(0, 0, 84, '#dd0000'),
  lined(GOLD, wreath),
  lined(GOLD, rect(-6, -44, 12, 108), rect(-26, -58, 52, 22)),
  lined(GOLD, leftAndRight(path('M0-44 8-44 50 52 44 54z')), circle(0, -42, 9), line('M-28 6Q0 20 34 2', 4)),
  each([BLACK, '#dd0000', GOLD], (colour, i) => rect(-30, 78 + i * 7, 60, 7, colour)),
);

const polishEagle = quarter(RED, symbol('eagle-emblem', 68, WHITE));
const lithuanianRider = quarter(RED, move(0, -4, flip(symbol('mounted-knight', 66, WHITE))));

/**
 * Equal quarters stand diagonally opposite. The gold cross hides their seams, and the gold outline
 * of 7 covers the black one of 4 that shield has drawn.
 */
export const commonwealth = group(
  move(
    0,
    20,
    shield(quarters(polishEagle, lithuanianRider, lithuanianRider, polishEagle), band('M0-90V102M-75 0H75', 3, GOLD)),
    line(SHIELD, 7, GOLD),
  ),
  place(0, -112, 0.56, goldCrown),
);

/**
 * The nine strands start 9 apart and end 15 apart, so they fan out. The middle one, i = 4, hangs
 * straight to (0, 72); the first ends at (-60, 48), as each step from the middle takes 6 off the
 * length.
 */
export const horseTailStandard = group(
  line('M0-60V125', 7),
  path('M0-128Q10-100 3-80 20-86 20-110 36-76 6-68H-6Q-36-76-20-110-20-86-3-80-10-100 0-128z'),
  ellipse(0, -58, 44, 9),
  times(9, (i) =>
    path(
      `M${i * 9 - 40} -50h8Q${i * 13 - 44} 10 ${i * 15 - 60} ${72 - Math.abs(i - 4) * 6}Q${i * 12 - 56} 10 ${i * 9 - 40} -50z`,
    ),
  ),
);
