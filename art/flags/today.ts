/*
 * Finds the picture of a present-day flag by its name, in a frame of 500 by 300. A flag drawn here
 * wins; otherwise the name is turned into a code and the collection's drawing is used. Those
 * drawings are 4:3, so they have to be fitted to 5:3, either by cropping above and below or by
 * widening the finished pixels. A name found in neither place throws.
 */
import { imageOf, type Picture, picture, pixelsOf } from '../drawing/picture';
import {
  band,
  circle,
  group,
  move,
  paint,
  path,
  place,
  rect,
  type Svg,
  star,
  times,
  transform,
  turn,
} from '../drawing/svg';
import { crown, hammerAndSickle } from './charges';
import { FLAG_HEIGHT, FLAG_WIDTH, field, level, middle, nordicCross, unionFlag } from './cloth';
import { COLLECTION_HEIGHT, COLLECTION_WIDTH, codeOf, drawingOf } from './collection';
import { widen } from './widen';

const WHITE = '#fff';
const RED = '#d21f2b';
const YELLOW = '#fcd116';

/**
 * `count` is the number of rows and of places in a row, and must be even because half the places
 * are filled. Odd rows start one place to the right. With 14, 70 and 52 the pattern covers 980 by
 * 728, enough to be turned and skewed over the flag.
 */
const chequers = (count: number, width: number, height: number, colour: string) =>
  times(count, (row) =>
    times(count / 2, (i) => rect((i * 2 + (row % 2)) * width, row * height, width, height, colour)),
  );

/** The flags that the collection lacks, or that look better drawn at 5:3 from the start. */
const DRAWN: Record<string, Svg> = {
  alsace: level(RED, WHITE),
  andalusia: level('#007a3d', WHITE, '#007a3d'),
  baden: level(YELLOW, RED, YELLOW),
  bavaria: field(WHITE) + transform('rotate(24) skewX(-18) translate(-210 -312)', chequers(14, 70, 52, '#2f9ad6')),
  bohemia: level(WHITE, RED),
  chechnya: group(
    level(['#2f8a3b', 65], [WHITE, 10], [RED, 25]),
    rect(0, 0, 75, 300, WHITE),
    times(4, (i) => star(37, 42 + i * 72, 32, '#d9a921', 4, 0.5)),
  ),
  crimea: level('#1646a5', [WHITE, 4], RED),
  franconia: field(WHITE) + path('M0 0H500V190L417 100 333 190 250 100 167 190 83 100 0 190z', RED),
  great_britain: unionFlag(),
  hesse: level(RED, WHITE),
  kurdistan: level('#ed2024', WHITE, '#278e43') + star(250, 150, 76, '#febd11', 21, 0.52),
  moravia: level(YELLOW, RED),
  saxony: level(WHITE, '#0a8a42'),
  scania: field(RED) + nordicCross(56, YELLOW),
  silesia: level(YELLOW, '#1658b0'),
  switzerland: field('#da291c') + middle(band('M0-94V94M-94 0H94', 56, WHITE)),
  tatarstan: level(['#0a9246', 7], WHITE, [RED, 7]),
  texas: group(level(WHITE, '#bf0a30'), rect(0, 0, 167, 300, '#002868'), star(83, 152, 60, WHITE)),
  transnistria:
    level([RED, 3], ['#0a9246', 2], [RED, 3]) + paint(YELLOW, place(62, 70, 0.3, hammerAndSickle), star(62, 24, 13)),
  tyrol: level(WHITE, RED),
  valencia: group(
    field(YELLOW),
    times(4, (i) => rect(0, 33.3 + i * 66.7, 500, 33.3, RED)),
    rect(0, 0, 120, 300, '#1468c0'),
    move(70, 150, turn(90, paint(YELLOW, place(0, 0, 0.6, crown)))),
  ),
  yakutia: level(['#2f9ad6', 12], WHITE, RED, ['#1a8a45', 2]) + circle(250, 112, 60, WHITE),
  zanzibar:
    level('#00a3dd', '#111', '#1eb53a') +
    place(
      0,
      0,
      0.3,
      path('M0 0H500L0 300z', '#1eb53a'),
      path('M500 0V300H0z', '#00a3dd'),
      path('M0 300V215L360 0H500V85L140 300z', YELLOW),
      path('M0 300V240L400 0H500V60L100 300z', '#111'),
    ),
};

/** Flags with a round figure and no plain column: they lose a little above and below instead. */
const CROPPED = new Set(['bi', 'bt', 'mk', 'gd', 'lk']);

function fromCollection(code: string): Picture {
  if (CROPPED.has(code)) {
    const scale = FLAG_WIDTH / COLLECTION_WIDTH;
    // The scale is 500 / 640 = 0.78125, which makes the drawing 375 high. Its top goes to (300 -
    // 375) / 2 = -37.5, so that equal strips are lost above and below.
    return picture(
      FLAG_WIDTH,
      FLAG_HEIGHT,
      place(0, (FLAG_HEIGHT - COLLECTION_HEIGHT * scale) / 2, scale, drawingOf(code)),
    );
  }
  const scale = FLAG_HEIGHT / COLLECTION_HEIGHT;
  // At 300 / 480 = 0.625 the drawing is 400 wide, 100 short of the frame. The white field shows
  // wherever the drawing itself paints nothing.
  const narrow = picture(COLLECTION_WIDTH * scale, FLAG_HEIGHT, field(WHITE), place(0, 0, scale, drawingOf(code)));
  return {
    width: FLAG_WIDTH,
    height: FLAG_HEIGHT,
    // Widening works on pixels, so the narrow picture has to be rendered first. That happens when
    // `draw` is called, which lets this function return at once.
    draw: async () => imageOf(widen(await pixelsOf(narrow), FLAG_WIDTH)),
  };
}

export function flagOfToday(name: string): Picture {
  // Looked up before the collection, so `great_britain` is the drawing above although it has a
  // code as well.
  const drawn = DRAWN[name];
  if (drawn) return picture(FLAG_WIDTH, FLAG_HEIGHT, drawn);
  const code = codeOf(name);
  if (!code) throw new Error(`There is no flag for "${name}"`);
  return fromCollection(code);
}
