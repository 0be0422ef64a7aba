/*
 * Composes the icons for buildings, units, resources and combat values from small vector drawings.
 * Drawings are strings centred on the origin and reach roughly 60 to each side; joining them with
 * `+` or `group` lays later ones over earlier ones. Simple things such as the parcel, shells and
 * tools are built first and then reused, scaled down, inside larger scenes. These constants are
 * evaluated in order at import, so a part must stand above whatever uses it. The export at the end
 * frames each drawing at its pixel size and gives it its folder.
 */
import { INK, inked } from '../drawing/filters';
import { lettering } from '../drawing/lettering';
import { colours } from '../drawing/palette';
import { centred, mapValues, named, type Pictures } from '../drawing/picture';
import { arrow, icon, inkedSymbol, plus, SHIELD, withSign } from '../drawing/signs';
import {
  band,
  circle,
  cut,
  each,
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
} from '../drawing/svg';
import { symbol } from '../drawing/symbols';
import { bomb, trefoil, unitShapes } from './unitShapes';

const { white, paper, steel, slate, dark, olive, green, gold, orange, brick, red, wood, blue } = colours;

/**
 * Units not listed here turn olive. The keys are plain strings, so a misspelt name raises no type
 * error and simply falls back to olive.
 */
const UNIT_COLOURS: Record<string, string> = {
  fighter: steel,
  carrierFighter: blue,
  bomber: steel,
  atomicBomb: gold,
  warship: blue,
  aircraftCarrier: blue,
  landingCraft: blue,
};

/**
 * The shape is painted and scaled before `inked` sees it, so the ink is not scaled with it.
 */
const unitIcon = (shape: Svg, colour: string) => inked(place(0, 0, 0.94, paint(colour, shape)));
const units = mapValues(unitShapes, (shape, name) => unitIcon(shape, UNIT_COLOURS[name] ?? olive));

/**
 * Windows are counted row by row: with three across, number 4 falls in column 1 of row 1, at `x +
 * step` and `y + 16`. `step` changes the spacing across but not the spacing down.
 */
const windows = (x: number, y: number, across: number, down: number, step = 14) =>
  times(across * down, (i) => rect(x + (i % across) * step, y + Math.floor(i / across) * 16, 7, 9, dark));

/**
 * The rim and the lettering scale with the radius. At radius 50 the ring lies at 40 with a width
 * of 3, and the sign has size 60.
 */
const coin = (x: number, y: number, radius: number) =>
  inked(
    circle(x, y, radius, gold),
    ring(x, y, radius * 0.8, radius * 0.06, '#a87b1e'),
    move(x, y, lettering('$', 'heavy', radius * 1.2, '#7a5510')),
  );

const crate = inked(
  rect(-48, -44, 96, 88, wood, 3),
  rect(-35, -31, 70, 62, '#8a6436'),
  band('M-36 30 36-30', 14, wood),
  line('M-35-31H35V31H-35z', 3, INK),
);
/**
 * The shells stand 36 apart and are 30 wide at the base, which leaves a gap of 6. Each is inked by
 * itself.
 */
const shells = group(
  times(3, (i) =>
    move(
      i * 36 - 36,
      0,
      inked(path('M-12-14Q-12-40 0-54 12-40 12-14z', brick), rect(-13, -12, 26, 58, gold), rect(-15, 44, 30, 9, gold)),
    ),
  ),
);
/**
 * The side faces stop at x -2 and 2, so a strip 4 wide marks the edge between them.
 */
const parcel = inked(
  path('M0-50 50-28 0-4-50-28z', paper),
  path('M-50-24-2-1V54L-50 28z', '#d9b57c'),
  path('M50-24 2-1V54L50 28z', '#b38c52'),
  band('M-25-39 25-16V8', 10, red),
);
/**
 * Handle and head are inked separately but turned by the same angle about the origin, which keeps
 * the head square on the handle.
 */
const hammer =
  inked(turn(40, rect(-7, -30, 14, 90, wood, 4))) + inked(turn(40, path('M-30-50H18L34-36V-27H-30z', steel)));
/**
 * `cut` takes the jaw opening and the small hole out of the joined head and handle. The colour
 * comes from `paint` outside, so the handle's own fill stays `undefined`, there just to reach the
 * corner radius.
 */
const spanner = inked(
  turn(
    -42,
    paint(
      orange,
      cut(circle(0, -40, 22) + rect(-9, -30, 18, 92, undefined, 9), rect(-9, -66, 18, 28), circle(0, 50, 4)),
    ),
  ),
);
const tools = place(0, 2, 0.94, spanner, hammer);
const flask = inked(
  path('M-17-52H17V-44H12V-16L46 40Q50 52 38 52H-38Q-50 52-46 40L-12-16V-44H-17z', white),
  path('M-22 10H22L40 41Q42 46 36 46H-36Q-42 46-40 41z', '#48a8e0'),
  circle(-8, 30, 5, white),
  circle(10, 22, 3.5, white),
);
const bust = (colour: string) => inked(paint(colour, circle(0, -24, 20), path('M-34 48C-38-12 38-12 34 48z')));
/**
 * The slate pair is drawn first, so that the paler figure in front overlaps it.
 */
const people = group(leftAndRight(place(30, -8, 0.76, bust(slate))), move(0, 6, bust(paper)));
const banknote = inked(
  rect(-52, -28, 104, 56, green, 3),
  line('M-43-20H43V20H-43z', 3, '#35662a'),
  circle(0, 0, 15, '#35662a'),
);

const works = path('M-54 48V-54H-36L-33-8-6-28V-8L22-28V-8L50-28V48z');

/** A works, with what it makes standing before it. */
const factory = (colour: string, product: Svg) =>
  group(inked(paint(colour, works), windows(-44, 8, 3, 1)), place(22, 22, 0.62, product));

/**
 * The keys become picture names, so renaming one changes the name under which its icon is found.
 */
const buildings = {
  constructionFactory: factory(orange, inked(symbol('cog', 112, steel))),
  goodsFactory: factory(steel, parcel),
  suppliesFactory: factory(olive, shells),
  city: group(
    inked(path('M-20 52V-36H-12V-46H-3L0-58 3-46H12V-36H20V52z', paper), windows(-11, -28, 2, 4, 15)),
    inked(rect(-54, -8, 34, 60, brick), windows(-48, 2, 2, 3, 15)),
    inked(path('M18 52V4L36-14 54 4V52z', steel), windows(25, 10, 2, 2, 15)),
  ),
  supplyHub: group(
    inked(path('M-48 50V-14H48V50z', paper), rect(-32, -2, 64, 52, dark)),
    inked(path('M-56-12 0-50 56-12z', olive)),
    place(0, 28, 0.5, crate),
  ),
  port: inked(
    paint(
      blue,
      ring(0, -42, 9, 8),
      line('M0-32V48M-22-20H22', 11),
      leftAndRight(line('M0 49Q34 46 42 18', 11), path('M48-2 55 30 26 20z')),
    ),
  ),
  fort: inked(
    path('M-48 50-42-14H-50V-46H-28V-32H-11V-46H11V-32H28V-46H50V-14H42L48 50z', '#b9b6a8'),
    path('M-14 50V22A14 14 0 0 1 14 22V50z', dark),
    line('M-42-14H42', 3, INK),
    leftAndRight(rect(24, -3, 6, 16, dark)),
  ),
  airport: group(
    inked(circle(0, 0, 53, '#4c7fae')),
    inked(turn(-45, place(0, 0, 0.76, paint(white, turn(45, unitShapes.fighter))))),
  ),
  researchLab: group(
    inked(path('M-52 50V-6H52V50z', paper), path('M-48-10A36 40 0 0 1 24-10z', blue), windows(-42, 6, 3, 2)),
    place(26, 18, 0.66, flask),
  ),
  nuclearPlant: group(
    inked(paint(white, circle(-8, -42, 13), circle(12, -44, 11), circle(28, -47, 8))),
    inked(
      path('M-44 53Q-22 10-28-32H28Q22 10 44 53z', steel),
      circle(0, 20, 24, gold),
      move(0, 20, paint(INK, trefoil(21))),
    ),
  ),
};

const resources = { money: coin(0, 0, 50), supplies: shells, construction: tools, manpower: people };

/**
 * In the market's awning each stripe is 18 wide at the top and 22 at the bottom, so it flares from
 * 90 to 110 across. Stripes alternate by index, and with five of them both ends are red.
 */
const subjects = {
  ...resources,
  science: flask,
  goods: parcel,
  goodsDemand: withSign(parcel, bust(white)),
  marketAccess: inked(
    rect(-44, -10, 88, 60, wood),
    rect(-34, -10, 68, 32, dark),
    times(5, (i) => path(`M${i * 18 - 45} -48h18L${i * 22 - 33} -12a11 11 0 0 1-22 0z`, i % 2 ? white : red)),
  ),
  devastation: group(
    inked(
      path(
        'M8-56C8-36 26-36 28-20 34-24 38-30 38-38 56-14 52 14 40 34H-16C-30 10-26-14-18-34-14-26-10-24-6-24-8-38-2-48 8-56z',
        orange,
      ),
      path('M12-20C14-4 34 0 28 30H-4C-12 6 8-2 12-20z', gold),
    ),
    inked(path('M-52 52V-24L-34-12-26 0-12-4-4 16 14 10 24 26 40 14 52 24V52z', slate), windows(-43, 8, 2, 2, 16)),
  ),
  time: inked(
    path('M-30-44H30C30-14 8-10 8 0S30 14 30 44H-30C-30 14-8 10-8 0S-30-14-30-44z', white),
    path('M-20-24H20L0-2zM-26 44 0 20 26 44z', orange),
    rect(-38, -54, 76, 11, wood, 3),
    rect(-38, 43, 76, 11, wood, 3),
  ),
  building: inked(paint(steel, works), windows(-40, 12, 5, 1, 18)),
  plus: inked(paint(white, plus)),
  trading:
    inked(move(4, -25, paint(green, place(0, 0, 0.9, arrow)))) +
    inked(move(-4, 25, turn(180, paint(gold, place(0, 0, 0.9, arrow))))),
  government: inked(
    paint(
      paper,
      path('M-54-22 0-52 54-22z'),
      rect(-48, -18, 96, 8),
      times(4, (i) => rect(i * 25 - 44, -6, 13, 40)),
      rect(-54, 38, 108, 13),
    ),
  ),
  map: inked(
    path('M-52-36-18-46 18-36 52-46V38L18 48-18 38-52 48z', paper),
    path('M-18-46 18-36V48L-18 38z', '#c9b787'),
    line('M-38 26Q-24-12 0 6T28-12', 6, red),
    line('M26-28 40-14M40-28 26-14', 6, red),
  ),
  takeLoan: move(0, 8, inkedSymbol('receive-money', paper)) + coin(2, -24, 29),
  printMoney: group(move(0, -20, turn(-10, banknote)), banknote, move(0, 22, turn(6, banknote))),
  moneyActions: move(0, -16, turn(-10, banknote)) + coin(20, 20, 33),
  landUnits: unitIcon(unitShapes.tank, olive),
  airUnits: unitIcon(unitShapes.fighter, steel),
  waterUnits: unitIcon(unitShapes.warship, blue),
  slash: inked(line('M-48 48 48-48', 15, '#fff')),
};

/**
 * The ticks run from 57 to 39 from the centre, across the ring at 44. The target is drawn last and
 * lies over the sights.
 */
const inSights = (target: Svg, colour: string) =>
  inked(
    paint(
      red,
      ring(0, 0, 44, 8),
      times(4, (i) => turn(i * 90, rect(-4, -57, 8, 18))),
    ),
  ) + inked(place(0, 0, 0.68, paint(colour, target)));

/**
 * The sandbags of `entrenchment` lie in rows of two, three and two. They are 38 wide but 36 apart,
 * so each overlaps its left neighbour by 2, and they are inked singly to keep their outlines
 * distinct.
 */
const combatValues = {
  morale:
    inked(line('M-40-52V54', 8, wood)) +
    inked(path('M-34-46C-6-60 14-28 52-42V14C14 28-6-4-34 10z', blue), star(8, -16, 17, white)),
  landAttack: inSights(move(0, -3, unitShapes.tank), olive),
  airAttack: inSights(unitShapes.fighter, white),
  waterAttack: inSights(move(0, -4, unitShapes.warship), blue),
  armorPiercing:
    inked(path('M-2-54H22V-24L8-16-2-22zM-2 54H22V24L8 16-2 22z', steel)) +
    inked(path('M-54-12H18Q44-10 57 0 44 10 18 12H-54z', gold), rect(-42, -12, 8, 24, brick)),
  armor: inked(
    path(SHIELD, steel),
    path('M0-54Q22-42 46-42C48 10 34 38 0 55z', slate),
    leftAndRight(circle(33, -30, 4, dark), circle(27, 14, 4, dark)),
  ),
  bombing: inked(turn(-35, paint(orange, bomb))),
  entrenchment: each(
    [
      [-18, -26],
      [18, -26],
      [-36, 0],
      [0, 0],
      [36, 0],
      [-18, 26],
      [18, 26],
    ] as const,
    ([x, y]) => inked(rect(x - 19, y - 13, 38, 26, '#d2b981', 11)),
  ),
};

const nuclearFuel = inked(
  rect(-36, -52, 72, 104, green, 7),
  band('M-39-30H39M-39 30H39', 5, '#3d7330'),
  circle(0, 0, 24, gold),
  paint(INK, trefoil(21)),
);

/**
 * Units, buildings and subjects share one folder, so a repeated key would silently replace the
 * earlier drawing. The label icons use `centred` with their own scale: a shape reaching 60 from
 * the centre comes to 36, within the 38 available. They are plain white and not inked.
 */
export const icons: Pictures = {
  ...named(
    'buildingIcons128px/',
    mapValues({ ...units, ...buildings, ...subjects }, (drawing) => icon(128, drawing)),
  ),
  ...named(
    'resourceIcons/',
    mapValues({ ...resources, nuclearFuel }, (drawing) => icon(128, drawing)),
  ),
  ...named(
    'statsIcons/',
    mapValues(combatValues, (drawing) => icon(96, drawing)),
  ),
  ...named(
    'unitLabelIcons76px/',
    mapValues(unitShapes, (shape) => centred(76, 76, place(0, 0, 0.6, paint('#fff', shape)))),
  ),
};
