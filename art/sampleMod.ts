// Makes the pictures of the sample mod. They are committed, since a mod is passed on as its folder.
//   npx tsx art/sampleMod.ts

import { writeFile } from 'node:fs/promises';
import { inked } from './drawing/filters';
import { pictureFiles } from './drawing/output';
import { colours } from './drawing/palette';
import { centred } from './drawing/picture';
import { icon } from './drawing/signs';
import { band, bothSides, circle, each, ellipse, line, outward, paint, path, rect } from './drawing/svg';
import { GUNMETAL, grille, hatch, model, part, seams, tube, tyre } from './sprites/models/parts';

const { white, steel, slate, dark, gold, orange } = colours;
const SAND = '#bfa875';
const LIGHT_SAND = '#d3bf8f';
/**
 * The last two stops share a colour and differ in their third value, which falls to 0, so a puff
 * thins out at its rim instead of ending in an edge.
 */
const PUFF = outward([0, '#e3d3ac', 0.9], [0.55, '#d3bf8f', 0.6], [1, '#d3bf8f', 0]);
/**
 * The tip is at y -54 and the half circle of radius 38 about y 18 ends at 56, so the drop is
 * nearly centred on the origin.
 */
const DROP = 'M0-54C14-28 38-6 38 18A38 38 0 0 1-38 18C-38-6-14-28 0-54z';

const oil = icon(128, inked(path(DROP, orange), line('M-22 16A22 22 0 0 0-4 38', 7, white)));

const oilWell = icon(
  128,
  inked(band('M-30 44-8-34H8L30 44M-24 22 18 0-12-20M24 22-18 0 12-20M-24 22 28 42M24 22-28 42', 7, steel)),
  inked(rect(-48, 42, 96, 13, slate, 2), rect(-16, -42, 32, 11, slate, 2)),
  inked(path('M0-60C6-54 12-50 10-44H-10C-12-50-6-54 0-60z', gold)),
);

// The label tints its icon, so it is kept light.
const armouredCar = icon(
  128,
  inked(paint(white, rect(12, -27, 40, 6), path('M-22-12-16-34H12L20-12z'), path('M-56 20V0L-44-12H26L56 4V20z'))),
  each([-32, 32], (x) => inked(circle(x, 22, 17, steel), circle(x, 22, 6, dark))),
);

/**
 * Later parts paint over earlier ones, so they are listed from the ground up, with the tube before
 * the LIGHT_SAND part that overlaps it.
 */
const armouredCarModel = model(
  440,
  240,
  bothSides(each([-112, 112], (x) => tyre(x, 76, 84, 34))),
  bothSides(each([-112, 112], (x) => part('#9b8860', 4, rect(x - 34, 50, 68, 32, undefined, 8)))),
  part(SAND, 9, path('M-186-34-130-66H70L184-36V36L70 66H-130L-186 34z')),
  seams('M70-66V66M70-30 184-18M70 30 184 18M-130-66V66'),
  grille(-176, -26, 40, 52, 5),
  tube(10, 150, 12, GUNMETAL),
  part(LIGHT_SAND, 12, path('M-78-24-50-48H4L36-22V22L4 48H-50L-78 24z')),
  hatch(-30, 0, 22, SAND),
);

/**
 * The ellipses span x -80 to 80, the full width of the picture, so a wider one would be cut off.
 */
const dust = centred(
  160,
  110,
  ellipse(-26, 0, 54, 52, PUFF),
  bothSides(ellipse(18, 26, 40, 26, PUFF), ellipse(56, 34, 24, 15, PUFF)),
);

// The keys become the file names, so renaming a constant renames its picture. The target folder
// has to exist, since writeFile creates none.
for (const [name, make] of Object.entries(pictureFiles({ oil, oilWell, armouredCar, armouredCarModel, dust }))) {
  await writeFile(new URL(`../mods/oil-and-armour/${name}.png`, import.meta.url), await make());
}
