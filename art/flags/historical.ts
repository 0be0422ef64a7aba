/*
 * Draws whole flags of the past in their own colours, in a frame of 500 by 300. Most are built
 * from stripes or a plain field, on which figures centred on the origin are then placed and
 * scaled. Drawings are strings, so `+` stacks them much as `group` does, and what comes later
 * covers what came before. The flags sit in two tables, which are joined at the end under the
 * names that files.ts looks up. Everything is built when the module loads, including the figures
 * read from the flag collection.
 */
import { named } from '../drawing/picture';
import {
  around,
  band,
  circle,
  each,
  edged,
  group,
  line,
  move,
  paint,
  path,
  place,
  rect,
  type Svg,
  star,
  times,
  turn,
  within,
} from '../drawing/svg';
import * as arms from './arms';
import { BLACK, GOLD, RED, WHITE } from './arms';
import { crescent, crescentAndStar, doubleEagle, hammerAndSickle, ringOfStars, sun } from './charges';
import { cross, field, level, middle, nordicCross, unionFlag, upright } from './cloth';
import { figureOf } from './collection';

const germanTricolour = level(BLACK, WHITE, '#dd0b15');
/**
 * `x` and `y` give the upper left corner. The clip is needed because the saltire's ends run past
 * the flag, from -50 to 550, and would otherwise spill onto the flag around it.
 */
const smallUnionFlag = (x: number, y: number, scale: number) =>
  place(x, y, scale, within(rect(0, 0, 500, 300), unionFlag()));
/**
 * At scale 0.5 the small flag fills the upper left quarter, 250 by 150. The badge comes already
 * placed; x 375 is the middle of the free half.
 */
const redEnsign = (badge: Svg) => group(field('#c8102e'), smallUnionFlag(0, 0, 0.5), badge);

/**
 * Three little flags around the flag's middle, with gaps of 14: x 178 to 222, 236 to 264 and 278
 * to 322. The coordinates are those of the full frame, so enlarging them needs a matching shift:
 * at scale 1.3 the middle stays put with -75 and -45, since 250 × 1.3 - 75 = 250 and 150 × 1.3 -
 * 45 = 150.
 */
const boerFlags = group(
  smallUnionFlag(178, 137, 0.088),
  edged('#999', 0.6, rect(236, 127, 28, 46, WHITE)),
  times(3, (i) => rect(240 + i * 8, 127, 4, 46, '#f07f1a')),
  each([RED, WHITE, '#1b3a8c'], (colour, i) => rect(236 + i * 4, 127, 4, 16, colour)),
  place(278, 137, 0.088, level(RED, '#f2f2f2', '#1b3a8c'), rect(0, 0, 130, 300, '#0a7a3d')),
);

/**
 * A ray is about 20.2 degrees wide and the step is 40.4, so rays and gaps are equal. They are 400
 * long, more than the 292 from the middle to a corner, hence the clip. The white mountain has to
 * come after them to cover their lower ends, and the border is open on the right.
 */
const tibet = group(
  field('#29166f'),
  within(
    rect(0, 0, 500, 300),
    move(
      250,
      150,
      times(6, (i) => turn(i * 40.4 - 121, path('M0 0V-400L138-375z', '#da251d'))),
    ),
  ),
  star(250, 148, 62, '#f6d41c', 24, 0.68),
  path('M0 300 250 145 500 300z', WHITE),
  place(250, 226, 1, arms.snowLions),
  band('M500 6H6V294H500', 12, '#f6d41c'),
);

/**
 * The flag is not a rectangle, so its outline stands on a white ground that fills the frame.
 */
const nepal = group(
  field(WHITE),
  edged('#003893', 11, path('M146 14 368 150H222L364 290H146z', '#dc143c')),
  paint(
    WHITE,
    place(200, 110, 0.3, turn(-90, crescent)),
    star(200, 110, 17, undefined, 12, 0.65),
    star(202, 224, 40, undefined, 12, 0.64),
  ),
);

/**
 * Keys here lack the `_1936` ending, which is added when the tables are joined. A stripe without a
 * number counts as one share: `siam` has 1 + 1 + 2 + 1 + 1 = 6 shares, so its stripes are 50, 50,
 * 100, 50 and 50 high. The number given to `figureOf` is how many leading paths to drop so that
 * the field drawn here shows instead.
 */
const OF_1936 = {
  afghanistan: upright(BLACK, '#be0000', '#007a36') + place(250, 150, 1.02, paint(WHITE, arms.mosque)),
  albania: group(
    field('#d4151c'),
    place(250, 178, 1.02, doubleEagle(BLACK)),
    place(250, 56, 0.8, arms.skanderbegHelmet),
  ),
  austria: level('#d8202f', WHITE, '#d8202f') + place(250, 150, 1.02, arms.austria),
  bhutan: group(field('#f5c327'), path('M500 0V300H0z', '#b81c24'), place(250, 150, 0.66, figureOf('bt', 2))),
  british_raj: redEnsign(place(375, 160, 0.82, arms.starOfIndia)),
  canada: redEnsign(place(375, 165, 0.8, arms.canada)),
  china: group(field('#de1a20'), rect(0, 0, 250, 150, '#0a1a8c'), place(125, 75, 0.58, paint(WHITE, sun(12)))),
  egypt:
    field('#0b7a3b') +
    paint(WHITE, place(235, 150, 0.95, crescent), star(250, 110, 24), star(250, 192, 24), star(315, 151, 24)),
  ethiopia: level('#12893c', '#fcd81c', '#d8141c') + place(250, 166, 0.95, arms.lionOfJudah),
  german_reich: germanTricolour,
  greece: field('#12459a') + cross(60, WHITE),
  haiti: level('#00209f', '#d21034') + place(250, 150, 0.8, figureOf('ht', 2)),
  hungary: level('#cd2a3e', WHITE, '#436f4d') + place(250, 158, 0.72, arms.hungary),
  iran: level('#239f40', WHITE, '#da0000') + place(250, 154, 0.74, arms.lionAndSun),
  iraq: group(
    level(BLACK, WHITE, '#007a3d'),
    path('M0 0 150 100V200L0 300z', '#ce1126'),
    star(70, 112, 27, WHITE, 7, 0.48),
    star(70, 188, 27, WHITE, 7, 0.48),
  ),
  italy: upright('#009246', WHITE, '#ce2b37') + place(250, 166, 0.66, arms.savoy),
  manchuko:
    field('#fcd116') + each(['#d8141c', '#1b3a9c', WHITE, BLACK], (colour, i) => rect(0, i * 30, 185, 30, colour)),
  mexico: upright('#006847', WHITE, '#ce1126') + place(250, 150, 0.84, figureOf('mx', 3)),
  mongolia: field('#cc1a22') + place(250, 152, 1.15, paint(GOLD, arms.soyombo)),
  nationalist_spain: level('#b5171f', ['#f6c415', 2], '#b5171f') + place(250, 162, 0.52, arms.spanishNationalists),
  nepal,
  republican_spain: level('#da121a', '#fcdd09', '#6b2a6e') + place(250, 158, 0.44, arms.spanishRepublic),
  saudi_arabia: field('#0a6b35') + place(250, 150, 0.68, figureOf('sa', 1)),
  siam: level('#b5172d', WHITE, ['#262a63', 2], WHITE, '#b5172d'),
  south_africa: level('#f07f1a', WHITE, '#1b3a8c') + place(-75, -45, 1.3, boerFlags),
  soviet_union:
    field('#cc0000') +
    paint('#ffd700', place(98, 104, 0.46, hammerAndSickle), star(98, 36, 21), star(98, 36, 12, '#cc0000')),
  tibet,
  united_states: group(
    field(WHITE),
    times(7, (i) => rect(0, (i * 600) / 13, 500, 300 / 13, '#b22234')),
    rect(0, 0, 216, 161.5, '#33356e'),
    times(48, (i) => star(17 + (i % 8) * 26, 17 + Math.floor(i / 8) * 25.6, 9.5, WHITE)),
  ),
  yemen:
    field('#ce1126') +
    paint(
      WHITE,
      path('M84 132Q200 162 366 142V160Q190 184 84 132z'),
      line('M368 128V174M368 151H408q12 2 8 16', 10),
      each(
        [
          [100, 62],
          [400, 62],
          [100, 244],
          [400, 244],
          [250, 84],
        ] as const,
        ([x, y]) => star(x, y, 26),
      ),
    ),
  yugoslavia: level('#0b3b94', WHITE, '#de1018'),
};

/**
 * Drawn in the field's own green over the white star, so that it looks like a hole in it.
 */
const AFRICA = 'M-34-62-8-66 2-56 32-56 50-16 66-16 44 14 44 36 22 70 6 72-6 36-4 16-14-2-44-2-62-22-56-44z';

/**
 * These keys are already the full picture names. In `japan_rising_sun` the rays need no clip: they
 * are 400 long, the farthest corner is about 335 away, and the surplus falls outside the picture.
 */
const OF_OTHER_TIMES = {
  african_union:
    field('#2f7238') +
    middle(
      star(0, 0, 106, WHITE, 53, 0.66),
      place(0, 0, 0.9, path(AFRICA, '#2f7238')),
      paint(GOLD, ringOfStars(36, 124, 8)),
    ),
  east_germany: level(BLACK, '#dd0000', '#ffce00') + place(250, 148, 0.86, arms.hammerAndCompass),
  german_empire: germanTricolour,
  holy_roman_empire: field('#f6cc1e') + place(250, 156, 1.25, arms.haloedEagle),
  japan_rising_sun:
    field(WHITE) + move(200, 150, paint('#bc002d', circle(0, 0, 75), around(16, path('M0 0-39-400H39z')))),
  kalmar_union: field('#f8ce1b') + nordicCross(52, '#d8141c'),
  mongol_empire: field('#f6f3ea') + place(250, 152, 1, paint('#23283a', arms.horseTailStandard)),
  ottoman_empire: field('#d50a17') + place(225, 150, 0.85, paint(WHITE, crescentAndStar)),
  polish_lithuanian_commonwealth: level(RED, WHITE, RED) + place(250, 164, 0.84, arms.commonwealth),
};

/**
 * `albania` becomes `albania_1936`, while the second table keeps its keys.
 */
export const historical: Record<string, Svg> = { ...named('', OF_1936, '_1936'), ...OF_OTHER_TIMES };
