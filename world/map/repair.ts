// Mend the cells that would make poor provinces, and trace again until none is left.

import { groupBy } from '@/simulation/foundations/collections';
import { type Cells, splitCells } from './cut';
import { centreOf, describePlace, drawOutlines, type Outline } from './outlines';
import { bordersOf, findPieces, labelAt, mainNeighbour, type Piece, paint, runsAlong, samplePoints } from './raster';
import { isLand, WATERS } from './regions';

type Flaw = 'tooThin' | 'hidesEnclave' | 'centreAstray';

/**
 * A mend can spoil a neighbour, so each round draws afresh. If the tenth drawing still shows a
 * flaw, the last mending goes untraced and an error follows.
 */
const MOST_ROUNDS = 10;
const CLICKABLE_RADIUS_PX = 4.5;
/** Halves of anything slimmer would be too thin to click. */
const SPLITTABLE_RADIUS_PX = 9;
/** Armies and fleets stand on a province's centre, so it keeps this far from the border. */
const CENTRE_MARGIN_PX = 2.5;

/**
 * Repairs paint into the raster of `cells` itself, so the caller's cells are changed too. The
 * outlines returned are those of a round in which none was flawed.
 */
export function drawSoundOutlines(cells: Cells): Outline[] {
  for (let round = 0; round < MOST_ROUNDS; round++) {
    const outlines = drawOutlines(cells);
    const flawed = outlines.filter((outline) => flawOf(cells, outline));
    if (flawed.length === 0) return outlines;
    const report = flawed.map((outline) => `${flawOf(cells, outline)} ${describePlace(outline.centre.labelPos)}`);
    console.log(`Mending ${report.join(', ')}`);
    mend(cells, flawed);
  }
  throw new Error('Some provinces cannot be mended');
}

/**
 * Tests run in order and the first hit counts, so a thin cell is never split. Waters other than
 * the sea pass untested, and the sea may have holes, since islands lie in it.
 */
function flawOf(cells: Cells, outline: Outline): Flaw | undefined {
  const region = cells.regionOf(outline.cell);
  if (!isLand(region) && region !== WATERS.sea) return undefined;
  if (outline.centre.approxRadius < CLICKABLE_RADIUS_PX) return 'tooThin';
  if (isLand(region) && outline.hasHoles) return 'hidesEnclave';
  const surroundings = samplePoints(runsAlong([centreOf(outline)], CENTRE_MARGIN_PX), 1);
  return surroundings.every((pixel) => labelAt(cells.raster, pixel) === outline.cell) ? undefined : 'centreAstray';
}

function mend(cells: Cells, flawed: Outline[]): void {
  const piecesOf = groupBy(findPieces(cells.raster), (piece) => piece.label);
  const toSplit = new Set<number>();
  for (const outline of flawed) {
    const { cell, centre } = outline;
    // Judged again because the painting for an earlier outline may have changed the pixels around
    // this centre.
    const flaw = flawOf(cells, outline);
    if (flaw === 'tooThin') dissolve(cells, piecesOf.get(cell) ?? []);
    if (flaw === 'hidesEnclave' && !fillEnclosedLakes(cells, outline, piecesOf)) toSplit.add(cell);
    if (flaw !== 'centreAstray') continue;
    // Land of radius 6 is painted over its centre, while land of radius 9 or more, and sea of
    // whatever size, is split.
    if (isLand(cells.regionOf(cell)) && centre.approxRadius < SPLITTABLE_RADIUS_PX) growOverCentre(cells, outline);
    else toSplit.add(cell);
  }
  // Splitting waits until the painting is done, and takes all the cells at once.
  if (toSplit.size > 0) splitCells(cells, toSplit);
}

/** A sliver goes to its own region if it can, else to other land, and a thin island sinks. */
function dissolve(cells: Cells, pieces: Piece[]): void {
  for (const piece of pieces) {
    const region = cells.regionOf(piece.label);
    const heir =
      mainNeighbour(cells.raster, piece, (cell) => cells.regionOf(cell) === region) ??
      mainNeighbour(cells.raster, piece, (cell) => isLand(cells.regionOf(cell))) ??
      mainNeighbour(cells.raster, piece, () => true);
    // A piece without a neighbour keeps its label.
    if (heir !== undefined) paint(cells.raster, piece.runs, heir);
  }
}

/**
 * Tells whether a lake was filled. If not, something else causes the hole, and `mend` has the cell
 * split.
 */
function fillEnclosedLakes(cells: Cells, { cell, borders }: Outline, piecesOf: Map<number, Piece[]>): boolean {
  const lakes = borders
    .flatMap(({ neighbour }) => (neighbour === undefined ? [] : (piecesOf.get(neighbour) ?? [])))
    .filter((piece) => cells.regionOf(piece.label) === WATERS.lake && bordersOf(cells.raster, piece).size === 1);
  for (const lake of lakes) paint(cells.raster, lake.runs, cell);
  return lakes.length > 0;
}

/** Fills the hollow of a slim crescent. */
function growOverCentre(cells: Cells, outline: Outline): void {
  // The band's radius of 4.5 exceeds the 2.5 that `flawOf` tests around the centre.
  const hollow = runsAlong([centreOf(outline), outline.centre.labelPos], CLICKABLE_RADIUS_PX);
  paint(cells.raster, hollow, outline.cell);
}
