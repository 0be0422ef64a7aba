/*
 * Draws one icon for each kind of relation between countries. A few inked building blocks, such as
 * the treaty, the shield and the helmet, are combined with signs that tell how the relation
 * stands: a cross for ended, a tick for lifted, and arrows for its direction. The table of
 * relations is turned into pictures at the end, and its keys live on as file names.
 */
import { inked } from '../drawing/filters';
import { colours } from '../drawing/palette';
import { mapValues, type Pictures } from '../drawing/picture';
import { diagonalCross, icon, inkedSymbol, SHIELD, withSign } from '../drawing/signs';
import { band, circle, group, leftAndRight, line, paint, path, place, rect, ring, star, turn } from '../drawing/svg';
import { symbol } from '../drawing/symbols';

const { white, paper, slate, dark, olive, green, gold, red, wood, blue, violet } = colours;

const ended = inked(paint(red, diagonalCross));
const lifted = inked(line('M-40 2-12 32 42-34', 24, green));
const thickArrow = path('M-54-20H4V-48L58 0 4 48V20H-54z');
const outgoing = inked(paint(gold, thickArrow));
/**
 * The same arrow turned half round, so it points left where the outgoing one points right.
 */
const incoming = inked(paint(green, turn(180, thickArrow)));

/**
 * The sword is built upright and turned inside `inked`, so the ink is applied to the finished,
 * slanted shape. Mirroring it gives the crossed pair.
 */
const sword = inked(
  turn(45, path('M0-72 10-56V28H-10V-56z', red), line('M-20 33H20', 9, gold), line('M0 42V58', 11, wood)),
);
const shield = (colour: string) => inked(path(SHIELD, colour), star(0, -2, 26, white));
const treaty = inked(path('M-40-52H22L40-34V52H-40z', paper), line('M-26-30H14M-26-14H26M-26 2H26M-26 18H0', 5, dark));
const cargo = inked(rect(-42, -38, 84, 76, wood, 3), line('M-30-26H30V26H-30zM-30 26 30-26', 5, '#6f4f28'));
const helmet = inked(path('M-40 14C-42-50 42-50 40 14L56 26Q0 42-56 26z', olive), line('M-39 13Q0 22 39 13', 4, dark));

/**
 * Drawings within an entry paint in the order given. In the embargo the cargo is shrunk to 0.76,
 * which puts its corners about 43 from the centre, within the ring of radius 49 that goes over it.
 */
const RELATIONS = {
  atwar: leftAndRight(sword),
  peace: inkedSymbol('peace-dove', white),
  casusbelli: withSign(treaty, leftAndRight(sword)),
  puppet: group(
    line('M-40-34-34 14M40-34 34 14M0-40V-14', 3, white),
    inked(line('M-44-34 44-50M-44-50 44-34', 9, wood)),
    inked(paint(violet, circle(0, -4, 14), line('M-34 14-18 24H18L34 14M0 18V36M-16 52 0 36 16 52', 11))),
  ),
  overlord: inked(
    path('M-44 26-54-30-24-4 0-44 24-4 54-30 44 26z', gold),
    rect(-44, 30, 88, 15, gold, 3),
    circle(0, 8, 8, red),
  ),
  alliances: inkedSymbol('shaking-hands', blue),
  allianceBroken: withSign(inkedSymbol('shaking-hands', slate), ended),
  guaranteeing: withSign(shield(blue), outgoing),
  guaranteed: withSign(shield(green), incoming),
  guaranteeStopped: withSign(shield(slate), ended),
  nonaggression: withSign(treaty, inked(circle(0, 0, 54, green), symbol('peace-dove', 84, white))),
  embargo: place(0, 0, 0.76, cargo) + inked(paint(red, ring(0, 0, 49, 12), band('M-35-35 35 35', 12))),
  embargoEnded: withSign(cargo, lifted),
  surrender: turn(
    10,
    inked(line('M-36-48V54', 8, wood)),
    inked(path('M-30-44C-4-58 14-26 48-40V14C14 28-4-4-30 10z', white)),
  ),
  liberated: inkedSymbol('breaking-chain', gold),
  sendingVolunteers: withSign(helmet, outgoing),
  receivingVolunteers: withSign(helmet, incoming),
};

export const diplomacyIcons: Pictures = mapValues(RELATIONS, (drawing) => icon(96, drawing));
