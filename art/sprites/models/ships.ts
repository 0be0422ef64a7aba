/*
 * Draws the warships, the cargo ship, the landing craft and a separate turret, seen from above
 * with the bow towards positive x. Small builders for funnels, boats, gun tubs, hatches and deck
 * markings return SVG strings that the ship constants stack from the waterline upwards. Both
 * carriers go through `carrier`, which fixes the hull, side guns and arrester wires and takes the
 * deck and its fittings as arguments. The finished stacks become pictures in the table at the end,
 * where `model` adds the outline and weathering.
 */
import { INK } from '../../drawing/filters';
import { lettering } from '../../drawing/lettering';
import type { Pictures } from '../../drawing/picture';
import {
  band,
  bothSides,
  circle,
  each,
  ellipse,
  fade,
  group,
  line,
  move,
  path,
  place,
  rect,
  ring,
  type Svg,
  times,
  transform,
  turn,
  within,
} from '../../drawing/svg';
import { parkedAircraft } from './aircraft';
import { GUNMETAL, grille, hatch, model, part, seams, TIMBER, tube } from './parts';

const HULL = '#98a3ab';
const DECK = '#626f7a';
const UPPERWORKS = '#b4bdc3';
const MARKING = '#f1eee2';
/** Where the game stands the destroyer's turrets. */
const TURRET_BASES_X = [360, 200, -265, -370];

/**
 * The 24 lines lie 9 apart from y = -108 to 99 and are far longer than needed; clipping to the
 * outline trims them. An outline wider than that range would have bare strips at its edges.
 */
const planks = (outline: string) =>
  within(
    path(outline),
    fade(
      0.16,
      times(24, (i) => rect(-512, i * 9 - 108, 1024, 1.5, INK)),
    ),
  );
/**
 * The deck is the same outline shrunk about the origin, which leaves a rim of hull: a side at y =
 * 68 has its deck edge at about 59. The outline must therefore be centred on the origin, or the
 * rim becomes lopsided.
 */
const hull = (outline: string, deck: string) =>
  part(HULL, 6, path(outline)) + transform('scale(.984 .87)', path(outline, deck), planks(outline));
/**
 * `length` and `width` are half-sizes, since they serve as ellipse radii: 30 and 22 draw a funnel
 * 60 by 44. The bar is 1.32 times `width` long, twice 0.66, so it just spans the dark opening.
 */
const funnel = (x: number, y: number, length: number, width: number) =>
  part(UPPERWORKS, 12, ellipse(x, y, length, width)) +
  ellipse(x - 2, y, length * 0.72, width * 0.66, '#1b1c1e') +
  line(`M${x - 2} ${y - width * 0.66}v${width * 1.32}`, 2, DECK);
const lifeboat = (x: number, y: number) =>
  part(MARKING, 4, path(`M${x - 28} ${y}q6-10 28-10t30 10q-8 10-30 10t-28-10z`)) + ellipse(x, y, 20, 5, TIMBER);
/**
 * The sign of `y` points the two barrels away from the centre line: a tub at y = 47 has them end
 * at 67. At y = 0 the sign is 0 and no barrels would show.
 */
const gunTub = (x: number, y: number) =>
  part(UPPERWORKS, 4, circle(x, y, 14)) +
  circle(x, y, 10, DECK) +
  line(`M${x - 3} ${y}v${Math.sign(y) * 20}m6 0V${y}`, 2.5, INK);
/**
 * `yard` is half the length of the crosspiece, which runs from -yard to yard.
 */
const mast = (x: number, yard: number) => part(UPPERWORKS, 6, line(`M${x} ${-yard}V${yard}`, 5), circle(x, 0, 8));
const anchorChains = (from: number, to: number) =>
  bothSides(line(`M${from} 12 ${to} 7`, 3, '#2b2f33'), circle(from, 12, 6, GUNMETAL));

/**
 * The turret bases are drawn empty, because the turrets are a picture of their own. The last line
 * makes two banks of four tubes, at y = -13.5, -4.5, 4.5 and 13.5, fitted fore and aft of the
 * second funnel.
 */
const destroyer = group(
  hull(
    'M502 0C420-44 280-66 80-68H-220C-360-66-470-52-492-34Q-502 0-492 34C-470 52-360 66-220 68H80C280 66 420 44 502 0z',
    DECK,
  ),
  anchorChains(420, 468),
  bothSides(grille(-482, 14, 54, 13, 5)),
  part('#87939c', 6, rect(-306, -38, 548, 76, undefined, 34)),
  each(TURRET_BASES_X, (x) => part('#77848e', 3, circle(x, 0, 33)) + fade(0.4, ring(x, 0, 26, 2, INK))),
  bothSides(lifeboat(20, 50), gunTub(-130, 47), gunTub(-180, 44)),
  part(UPPERWORKS, 10, path('M66-44H126Q156-34 156 0T126 44H66z')),
  line('M130-30Q146-20 146 0T130 30', 6, '#27353f'),
  hatch(108, 0, 19, HULL),
  mast(62, 52),
  funnel(20, 0, 30, 22),
  funnel(-104, 0, 30, 22),
  each([-42, -170], (x) => times(4, (i) => move(x, i * 9 - 13.5, tube(-28, 28, 8, HULL, 4)))),
);

/**
 * Four seams divide the cover into five equal panels, so the panel width follows `length`: 92
 * gives panels of 18.4.
 */
const cargoHatch = (x: number, length: number) =>
  part('#5c6247', 6, rect(x - length / 2, -40, length, 80, undefined, 3)) +
  times(4, (i) => seams(`M${x - length / 2 + ((i + 1) * length) / 5} -38V38`, 2));
const derricks = (x: number) =>
  bothSides(part('#d4c49a', 7, line(`M${x - 56} 24 ${x} 10 ${x + 56} 24`, 5))) + mast(x, 34);

/**
 * Only the hatch at 342 lies beyond x = 300. It gets the shorter length and spans 304 to 380,
 * where the hull already tapers.
 */
const cargoShip = group(
  hull('M492 0C450-56 380-82 290-84H-340C-440-82-490-44-490 0S-440 82-340 84H290C380 82 450 56 492 0z', '#8a7660'),
  anchorChains(412, 456),
  each([342, 212, 96, -196, -326], (x) => cargoHatch(x, x > 300 ? 76 : 92)),
  bothSides(each([200, 236, -210, -310], (x) => part('#b79860', 3, rect(x - 14, 50, 28, 18)))),
  each([280, 154, -261], derricks),
  part(UPPERWORKS, 8, rect(-126, -70, 156, 140, undefined, 8)),
  bothSides(lifeboat(-88, 56), gunTub(10, 62)),
  part('#d3d8da', 9, rect(-84, -40, 108, 80, undefined, 8)),
  line('M16-32V32', 6, '#27353f'),
  funnel(-42, 0, 25, 22),
  part(UPPERWORKS, 6, circle(-428, 0, 30)),
  tube(-478, -420, 8, GUNMETAL),
);

const lift = (x: number, size: number) =>
  fade(0.18, rect(x - size / 2, -size / 2, size, size, INK)) +
  seams(`M${x - size / 2} ${-size / 2}h${size}v${size}h${-size}z`, 2.5);
/**
 * Each dash is 34 long with a gap of 22, so `count` dashes cover 56 * count - 22 units; 16 from
 * -450 end at 424.
 */
const dashes = (y: number, from: number, count: number) =>
  times(count, (i) => rect(from + i * 56, y - 2.5, 34, 5, MARKING));
const arresterWires = times(6, (i) => seams(`M${i * 24 - 400} -66V66`, 2));
const deckPark = (colour: string, ...spots: [x: number, y: number][]) =>
  each(spots, ([x, y]) => place(x, y, 0.2, parkedAircraft(colour)));
const CARRIER_HULL =
  'M504 0C440-50 340-76 200-78H-300C-420-76-500-44-502 0-500 44-420 76-300 78H200C340 76 440 50 504 0z';

/**
 * The gun tubs are drawn before the flight deck, which covers their inner edges so that they seem
 * to stick out from under it. Fittings come last and in the caller's order, so lifts and markings
 * must precede aircraft parked on them.
 */
function carrier(deckOutline: string, deckColour: string, ...fittings: Svg[]): Svg {
  return group(
    hull(CARRIER_HULL, DECK),
    bothSides(each([-380, -344, -120, 270, 306], (x) => gunTub(x, 86))),
    part(deckColour, 8, path(deckOutline)),
    planks(deckOutline),
    arresterWires,
    ...fittings,
  );
}

/**
 * The island spans y = 56 to 102 and overhangs the deck edge at 80. Its tiers and funnel follow it
 * in the list, so that they stand on top.
 */
const islandCarrier = carrier(
  'M-474-66-440-80H380L462-56V56L380 80H-440L-474 66z',
  '#9c7c52',
  each([330, 20, -220], (x) => lift(x, 64)),
  dashes(0, -450, 16),
  bothSides(dashes(62, -420, 14)),
  move(416, 0, turn(90, lettering('5', 'heavy', 70, MARKING))),
  deckPark('#4f6f94', [-380, -36], [-380, 38], [-300, 0]),
  part(HULL, 10, rect(20, 56, 190, 46, undefined, 16)),
  part(UPPERWORKS, 8, rect(140, 61, 56, 36, undefined, 12)),
  funnel(82, 79, 44, 16),
);

/**
 * Seven stripes of 16 cover y = -56 to 56. Even indices are red, so both outer stripes are red.
 * The small island sits at negative y and the funnel at the opposite edge.
 */
const flushCarrier = carrier(
  'M-484-58-380-82H240L470-44V44L240 82H-380L-484 58z',
  '#cfb682',
  each([220, -30, -250], (x) => lift(x, 58)),
  band('M-420 0H466', 5, MARKING),
  bothSides(line('M-380 68H238L456 34M440 0 370 30', 3.5, MARKING)),
  times(7, (i) => rect(-478, i * 16 - 56, 54, 16, i % 2 ? MARKING : '#b8352c')),
  ring(330, 0, 30, 5, MARKING),
  deckPark('#d8d9c8', [-340, -38], [-340, 38], [-170, 34]),
  part(HULL, 10, rect(-10, -102, 84, 36, undefined, 12)),
  hatch(44, -84, 12, UPPERWORKS),
  funnel(70, 94, 48, 15),
);

/**
 * Twelve figures stand in two rows: half the index, rounded down, picks one of six columns 30
 * apart, and its parity picks the row at y = -14 or 14.
 */
const landingCraft = group(
  part(HULL, 4, path('M-144-30Q-144-39-130-40H110L128-34V34L110 40H-130Q-144 39-144 30z')),
  rect(-78, -31, 198, 62, '#3c444a'),
  times(12, (i) => part('#7f8a56', 3, circle(Math.floor(i / 2) * 30 - 56, i % 2 ? 14 : -14, 10))),
  part('#7d8992', 4, path('M118-34H145V34H118z')),
  grille(123, -30, 21, 60, 3),
  bothSides(hatch(-108, 19, 13, DECK)),
  grille(-138, -14, 14, 28, 2),
);

/**
 * The turret is drawn about its own origin, so that point is what belongs on a turret base. Its
 * barrel ends at 52, 3 units inside the picture's half-width of 55.
 */
export const shipModels: Pictures = {
  fletcher_class_destroyer: model(1024, 240, destroyer),
  fletcher_cannon: model(
    110,
    60,
    tube(10, 52, 9, GUNMETAL),
    part(UPPERWORKS, 5, path('M-28-18-22-23H12L25-13V13L12 23H-22L-28 18z')),
    hatch(-10, -8, 6, HULL),
  ),
  liberty_transport_ship: model(1024, 240, cargoShip),
  uss_yorktow_cv5_carrier: model(1024, 240, islandCarrier),
  akagi_carrier: model(1024, 240, flushCarrier),
  higgins_landing_craft: model(302, 92, landingCraft),
};
