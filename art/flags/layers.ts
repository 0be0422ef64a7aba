// The shapes from which players and generated countries compose flags. Only shape counts: the game tints them.

import { silhouette } from '../drawing/filters';
import { lettering } from '../drawing/lettering';
import { mapValues, named } from '../drawing/picture';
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
  type Point,
  path,
  place,
  polar,
  rect,
  ring,
  type Svg,
  star,
  times,
  turn,
} from '../drawing/svg';
import { symbol } from '../drawing/symbols';
import {
  anchor,
  cogwheel,
  crescent,
  crescentAndStar,
  crown,
  doubleEagle,
  eagle,
  hammerAndSickle,
  ringOfStars,
  SHIELD,
  spearsAndShield,
  sun,
  sword,
  trigrams,
  walkingLion,
  wheatEar,
  wreath,
} from './charges';
import { cross, middle, nordicCross, saltire } from './cloth';
import { figureOf } from './collection';

/**
 * Spans are a top and a height, not a top and a bottom: [80, 14] covers y 80 to 94.
 */
const rows = (...spans: Point[]) => each(spans, ([top, height]) => rect(0, top, 500, height));
/**
 * Here too the second number is a size: [333, 167] covers x 333 to 500.
 */
const columns = (...spans: Point[]) => each(spans, ([left, width]) => rect(left, 0, width, 300));
/**
 * `first` is the index of the first row drawn. With 13 and 0 this gives 7 rows, including the top
 * and bottom ones; with 7 and 1 it gives rows 1, 3 and 5 and leaves the outer ones free.
 */
const everyOtherRow = (count: number, first: number) =>
  times(Math.ceil((count - first) / 2), (i) => rows([((first + i * 2) * 300) / count, 300 / count]));
const stars = (size: number, ...points: Point[]) => each(points, ([x, y]) => star(x, y, size));
/**
 * The line has the slope of the flag's diagonal and passes through both corners. Its ends lie
 * beyond the frame, so the square ends of the band don't show.
 */
const rising = (width: number) => band('M-50 330 550-30', width);
/** A figure 200 across, at 60 % of the flag's height. */
const emblem = (...figure: Svg[]) => place(250, 150, 0.9, ...figure);
const collected = (name: string, degrees = 0) => symbol(name, 210, undefined, degrees);
/**
 * The head reaches down to y -62 and the handle up to -70, so the two overlap and no gap can open
 * between them.
 */
const hammer = group(rect(-7, -70, 14, 175), rect(-36, -98, 72, 36, undefined, 4));

/**
 * Coordinates are those of the whole flag, so these shapes need no placing. `center_vertical`
 * covers x 166 to 334 and thus overlaps `side_left`, which ends at 167, and `side_right`, which
 * starts at 333, by one unit. Layers in use together therefore show no seam.
 */
const FIELDS = {
  angled_y: band('M-25-15 215 150-25 315M215 150H500', 60),
  bottom_only: rows([200, 100]),
  center_horizontal: rows([100, 100]),
  center_vertical: columns([166, 168]),
  cross_left: nordicCross(56),
  diagonal: path('M500 0V300H0z'),
  half: rows([150, 150]),
  half_top: rows([0, 150]),
  half_vertical: columns([250, 250]),
  left_triangle: path('M0 0 225 150 0 300z'),
  quarter_topleft: rect(0, 0, 220, 162),
  side_left: columns([0, 167]),
  side_right: columns([333, 167]),
  stripes: everyOtherRow(13, 0),
  top_only: rows([0, 100]),
};

/**
 * Each sign places itself, because some belong in the middle and others in the upper left corner.
 * `quarter_stars` has 5 columns and 4 rows, with centres from (28, 25) to (192, 139), which fits
 * the 220 by 162 of `quarter_topleft`.
 */
const SIGNS = {
  hammer_sickle: emblem(hammerAndSickle),
  lightning: emblem(path('M4-105H58L16-24H62L-44 108-10 12H-54z')),
  plus: middle(band('M0-75V75M-75 0H75', 46)),
  quarter_communist_stars: star(75, 78, 45) + stars(15, [150, 30], [180, 60], [180, 104], [150, 134]),
  quarter_hammer_sickle: place(100, 98, 0.48, hammerAndSickle) + star(100, 28, 18),
  quarter_stars: times(20, (i) => star(28 + (i % 5) * 41, 25 + Math.floor(i / 5) * 38, 14)),
  round_stars: middle(ringOfStars(10, 88, 21)),
  spqr_laurels: place(250, 146, 1.15, wreath, lettering('SPQR', 'heavy', 46)),
  star_center: star(250, 158, 92),
};

/**
 * Figures about the origin, not yet placed; `asEmblems` does that for the whole table, so an entry
 * that called `emblem` itself would be shifted twice. In '095' the half starts at x -1, so that it
 * overlaps its mirror image and leaves no line down the middle. In '104' a slot 68 wide is cut
 * from the wheel's upper half to make room for the ear of wheat.
 */
const NUMBERED = {
  '001': path(SHIELD),
  '006': place(0, 18, 1.15, crown),
  '008': anchor,
  '009': group(ring(0, -62, 30, 16), rect(-8, -30, 16, 130), path('M0 48H48V64H32V78H48V94H0z'), line('M-18-14H18', 9)),
  '010': collected('open-book'),
  '015': collected('white-tower'),
  '016': collected('caravel'),
  '019': wheatEar,
  '021': sword,
  '023': group(
    path('M0-82C48-82 50-30 56 10 60 40 82 48 84 66H-84C-82 48-60 40-56 10-50-30-48-82 0-82z'),
    ring(0, -88, 11, 8),
    path('M-22 74A22 24 0 0 0 22 74z'),
  ),
  '024': collected('magic-lamp'),
  '025': leftAndRight(turn(42, place(0, 0, 1.15, sword))),
  '032': collected('horse-head'),
  '035': eagle,
  '036': collected('peace-dove'),
  '039': collected('olive'),
  '044': collected('palm-tree'),
  '049': cut(path('M-125 80-62-26-38 6 10-88 125 80z'), line('M-20-20-4-6 10-26 26-4 44-28', 7)),
  '050': collected('waves'),
  '051': group(
    path('M4-106C8-78 44-70 36-36 32-22 18-18 0-18-36-18-46-50-24-76-22-60-12-58-10-68-8-84-8-92 4-106z'),
    path('M-40-10H40L26 14H-26zM-18 20H18L8 104H-8z'),
  ),
  '053': collected('scales'),
  '064': collected('heraldic-sun'),
  '066': turn(-30, crescent),
  '068': collected('lotus'),
  '070': collected('oak-leaf'),
  '071': wreath,
  '072': ring(0, 0, 93, 14) + star(0, 0, 80),
  '077': collected('lion'),
  '079': collected('elephant'),
  '081': spearsAndShield,
  '084': silhouette('#000', place(0, 0, 0.5, figureOf('gb-wls', 2))),
  '091': doubleEagle('#000'),
  '095': group(leftAndRight(path('M-1-44H34C70-44 78-66 72-100 106-60 92-20 48-16L82-4Q66 16 44 6L26 62Q36 98-1 98z'))),
  '096': collected('salmon'),
  '103': cogwheel + circle(0, 0, 22),
  '104': cut(cogwheel, rect(-34, -110, 68, 110)) + place(0, -28, 0.8, wheatEar),
  '105': group(
    line('M-104-62-76-56-14 48M-84-18-56-22M-44-6Q30-44 100-12M76-20V40', 11),
    path('M-44 26Q-6 44 16 22 24 56 58 76H-40z'),
    ring(78, 50, 22, 9),
  ),
  '106': turn(-42, hammer) + turn(42, rect(-7, -90, 14, 195), path('M-70-62Q0-132 70-62 0-92-70-62z')),
  '107': leftAndRight(symbol('lee-enfield', 230)),
  '108': collected('wolf-head'),
  '109': collected('polar-bear'),
  '113': collected('winged-sword'),
  '114': collected('mailed-fist', -20),
};

/**
 * `fimbriated_center` is symmetric about y 150: edges at 80 to 94 and 206 to 220, the stripe at
 * 108 to 192, and gaps of 14 as wide as the edges.
 */
const STRIPES = {
  center_vertical_thin: columns([220, 60]),
  center_wide: rows([75, 150]),
  double_horizontal: rows([60, 60], [180, 60]),
  fimbriated_center: rows([80, 14], [108, 84], [206, 14]),
  five_horizontal: everyOtherRow(5, 0),
  left_and_right_narrow: columns([0, 90], [410, 90]),
  seven_horizontal: everyOtherRow(7, 1),
  third_top: rows([50, 50]),
  top_and_bottom_narrow: rows([0, 50], [250, 50]),
  two_vertical: columns([100, 100], [300, 100]),
};

/**
 * All start in the upper left corner. `half_width` is half the flag both ways, and `tall` is a
 * third of the width by two thirds of the height.
 */
const CANTONS = {
  half_width: rect(0, 0, 250, 150),
  square: rect(0, 0, 150, 150),
  tall: rect(0, 0, 167, 200),
  triangle: path('M0 0H250L0 200z'),
};

/**
 * In `band_fimbriated`, 130 less 102 leaves two edges of 14, and the inner band of 76 keeps a gap
 * of 13 on either side. In `stripes`, a step of 200 sideways is about 103 across the slope, so
 * bands of 52 and the gaps between them look equal.
 */
const DIAGONALS = {
  band: rising(90),
  band_fimbriated: cut(rising(130), rising(102)) + rising(76),
  band_narrow: rising(42),
  band_reverse: band('M-50-30 550 330', 90),
  corner_bottomright: path('M500 90V300H150z'),
  corner_topleft: path('M0 0H350L0 210z'),
  cross_quarters: path('M0 0 500 300V0L0 300z'),
  half_reverse: path('M0 0V300H500z'),
  rays: path('M0 300 167 0H333zM0 300 500 0V100zM0 300 500 200V300z'),
  split_y: band('M-20-20 250 150 520-20M250 150V300', 56),
  stripes: times(5, (i) => move(i * 200 - 400, 0, rising(52))),
};

/**
 * The edges that are made of steps have to add up to the flag's height. In `serrated_hoist` five
 * teeth of 30 + 30 give 300; in `stepped_hoist` the steps are three of 43, one of 42 and three of
 * 43, again 300. A change to one step needs another to make up for it.
 */
const TRIANGLES = {
  bottom: path('M0 300 250 110 500 300z'),
  center_lozenge: path('M42 150 250 28 458 150 250 272z'),
  double_hoist: path('M0 0 190 75 0 150 190 225 0 300z'),
  fly: path('M500 0 275 150 500 300z'),
  hoist_fimbriated: path('M0 42 165 150 0 258z') + band('M-20-13 230 150-20 313', 20),
  hoist_short: path('M0 0 130 150 0 300z'),
  serrated_hoist: path(`M0 0H120${'l65 30-65 30'.repeat(5)}H0z`),
  stepped_hoist: path('M0 0H60V43h45v43h45v43h45v42h-45v43h-45v43H60V300H0z'),
  top: path('M0 0 250 190 500 0z'),
  trapezoid_hoist: path('M0 0 150 100V200L0 300z'),
};

/**
 * `nordic_field` is what `cross_left` leaves free, as both use a width of 56; change them
 * together. `nordic_fimbriated` is two edges of 20 with a channel of 44 between them, in which
 * `nordic_thin`, 30 wide, fits with 7 to spare on each side.
 */
const CROSSES = {
  centered: cross(62),
  centered_thin: cross(28),
  couped: middle(band('M0-105V105M-105 0H105', 62)),
  nordic_field: cut(rows([0, 300]), nordicCross(56)),
  nordic_fimbriated: cut(nordicCross(84), nordicCross(44)),
  nordic_thin: nordicCross(30),
  patty: emblem(around(4, path('M-12 0Q-14-62-48-100H48Q14-62 12 0z'))),
  saltire: saltire(58),
  saltire_thin: saltire(26),
  union: cross(58) + saltire(32),
};

/**
 * The hole is given in the flag's coordinates, the figure in its own about the origin; `middle`
 * brings them together. The hole's radius is 100, so a disc of 80 keeps a gap of 20 to the stripe.
 */
const brokenStripe = (...figure: Svg[]) => cut(rows([115, 70]), circle(250, 150, 100)) + middle(...figure);

/**
 * A five-pointed star standing on two points reaches its full size above its centre but about 0.81
 * of it below. Centres therefore lie slightly under the line on which the star should seem to
 * stand, such as 153 for a size of 42. The six-pointed star is the same above and below and stays
 * at 150. Its 0.577, 1 / √3, makes its edges those of two crossed triangles.
 */
const STARS = {
  arc: move(
    250,
    245,
    times(7, (i) => star(...polar(145, i * 20 - 60), 21)),
  ),
  canton_four: stars(25, [60, 48], [150, 48], [60, 118], [150, 118]),
  column: stars(34, [83, 62], [83, 152], [83, 242]),
  diagonal_row: times(5, (i) => star(90 + i * 80, 248 - i * 48, 27)),
  five_cluster: stars(27, [250, 152], [170, 102], [330, 102], [170, 202], [330, 202]),
  four_corners: stars(32, [62, 60], [438, 60], [62, 246], [438, 246]),
  large_fly: star(380, 156, 74),
  row: times(5, (i) => star(90 + i * 80, 152, 29)),
  seven_pointed: star(250, 153, 92, undefined, 7, 0.45),
  six_pointed: star(250, 150, 92, undefined, 6, 0.577),
  southern_cross: stars(24, [370, 55], [305, 135], [435, 115], [370, 248]) + star(402, 168, 13),
  three: stars(42, [145, 153], [250, 153], [355, 153]),
  twelve_ring: middle(ringOfStars(12, 100, 17)),
};

/**
 * The crescent's hollow is centred at x 26, so the star of `center_star` sits at 30 and not at the
 * origin. `up` turns the horns, which open to the right, towards the top.
 */
const CRESCENTS = {
  center_star: emblem(crescent, star(30, 0, 44)),
  hoist: place(110, 150, 0.65, crescent),
  large: place(260, 150, 1.2, crescent),
  star: place(215, 150, 0.78, crescentAndStar),
  up: emblem(turn(-90, crescent)),
};

/**
 * `half_bottom` has its centre on the lower edge, so the frame cuts off its lower half. The rays
 * of `sixteen_rays` start at the centre beneath the disc and are 320 long, enough to pass the
 * corners about 292 away. In `eight_rays` and `disc_rays` they start outside the disc and leave a
 * gap of 8 and 14.
 */
const SUNS = {
  center: emblem(sun(12)),
  disc_rays: middle(circle(0, 0, 52), around(24, line('M0-66V-100', 7))),
  eight_rays: middle(circle(0, 0, 46), around(8, path('M-20-54 0-108 20-54z'))),
  half_bottom: place(250, 300, 1.9, sun(20)),
  hoist: place(110, 150, 0.72, sun(12)),
  plain_face: emblem(
    cut(
      star(0, 0, 108, undefined, 16, 0.64),
      ring(0, 0, 58, 5),
      leftAndRight(ellipse(21, -14, 9, 5)),
      line('M0-8V12M-20 26Q0 40 20 26', 5),
    ),
  ),
  sixteen_rays: middle(circle(0, 0, 62), around(16, path('M0 0-32-320H32z'))),
};

/**
 * `half` is the upper half of a disc, with its flat side on y 150. `split` loses y 141 to 159,
 * equally much above and below the middle. In `three` the centres are 115 apart and the radii 44,
 * which leaves gaps of 27.
 */
const CIRCLES = {
  center: circle(250, 150, 90),
  center_small: circle(250, 150, 50),
  fly: circle(370, 150, 72),
  half: path('M155 150A95 95 0 0 1 345 150z'),
  hoist: circle(130, 150, 72),
  ring: ring(250, 150, 80, 32),
  ring_thin: ring(250, 150, 92, 11),
  split: cut(circle(250, 150, 92), rows([141, 18])),
  three: times(3, (i) => circle(135 + i * 115, 150, 44)),
};

/**
 * Figures about the origin, placed later by `asEmblems`. The cross cut out of `shield` runs past
 * its outline on every side, for example to x 80 where the shield ends at 75, so that four
 * separate quarters remain.
 */
const HERALDRY = {
  crown: collected('queen-crown'),
  eagle: collected('hawk-emblem'),
  key: leftAndRight(turn(140, place(0, 0, 1.1, NUMBERED['009']))),
  lion: place(0, 0, 1.25, walkingLion),
  shield: cut(path(SHIELD), band('M0-100V110M-80-18H80', 22)),
  tower: collected('stone-tower'),
};

/**
 * Placed by `asEmblems` like the heraldry. In `wheel` the spokes end at 90, close to the rim's
 * radius of 92, so they run into it.
 */
const EMBLEMS = {
  anchor: collected('anchor'),
  cogwheel: collected('big-gear'),
  lotus: collected('lotus') + line('M-70 108H70', 9),
  maple_leaf: silhouette(
    '#000',
    path(
      'M0-104 20-66 44-76 32-12 62-42 68-24 100-30 88 8 102 16 48 58 54 78 4 70 5 108H-5L-4 70-54 78-48 58-102 16-88 8-100-30-68-24-62-42-32-12-44-76-20-66z',
    ),
  ),
  palm: leftAndRight(move(-46, 0, symbol('palm-tree', 170))),
  scales: ring(0, 0, 104, 9) + symbol('scales', 150),
  spear_shield: turn(90, place(0, 0, 1.25, spearsAndShield)),
  tree: collected('oak'),
  trigrams,
  wheel: group(ring(0, 0, 92, 16), circle(0, 0, 20), around(16, path('M0 0-6-40 0-90 6-40z'))),
};

/**
 * The rectangle removes the wheel's left half and the circle widens its hole from 52 to 60, which
 * leaves a thinner rim of 20. The cuts come before the turn, so the opening turns with the wheel.
 */
const macheteAndStar = group(
  turn(-35, cut(cogwheel, rect(-110, -110, 110, 220), circle(0, 0, 60))),
  path('M-78-22C-60 20 6 52 56 78L48 92C-14 70-84 40-78-22z'),
  line('M56 86 82 102', 16),
  star(-14, -34, 36),
);

/**
 * The arrow function passes on the figure alone: `emblem` takes any number of drawings and would
 * treat a further argument as one more.
 */
const asEmblems = (figures: Record<string, Svg>) => mapValues(figures, (figure) => emblem(figure));

/**
 * Keys are the full picture names that files.ts looks up, so renaming an entry in a table above
 * renames its picture. `NUMBERED` gets no prefix. Entries written out here have names that do not
 * fit their group's prefix, such as `07_crescent`, or stand alone in their group.
 */
export const layers: Record<string, Svg> = {
  base: emblem(path('M0-104C22-56 68-12 68 36A68 68 0 0 1-68 36C-68-12-22-56 0-104z')),
  ...named('flag_', FIELDS),
  ...named('icon_', SIGNS),
  ...asEmblems(NUMBERED),
  ...named('01_stripe_', STRIPES),
  ...named('02_canton_', CANTONS),
  ...named('03_diagonal_', DIAGONALS),
  '04_stripe_border_frame': band('M0 0H500V300H0z', 64),
  ...named('04_triangle_', TRIANGLES),
  ...named('05_cross_', CROSSES),
  '05_stripe_center_disc': brokenStripe(circle(0, 0, 80)),
  '05_stripe_center_star': brokenStripe(star(0, 4, 86)),
  '05_stripe_center_wreath': brokenStripe(place(0, 0, 0.82, wreath)),
  ...named('06_star_', STARS),
  '07_crescent': emblem(crescent),
  ...named('07_crescent_', CRESCENTS),
  ...named('08_sun_', SUNS),
  ...named('09_circle_', CIRCLES),
  '10_communist_machete_and_star': emblem(macheteAndStar),
  ...named('11_heraldry_', asEmblems(HERALDRY)),
  ...named('12_emblem_', asEmblems(EMBLEMS)),
};
