// What a player sees when his game begins: his homeland, from near enough to tell his stacks apart.

import { gameConfig } from '@/simulation/config/gameConfig';
import type { Country } from '@/simulation/countries/Country';
import { countOf, sumOf } from '@/simulation/foundations/collections';
import { unitCategories } from '@/simulation/kinds';
import { type Point, type Rectangle, rectangleContains } from '@/simulation/maths/geometry';
import type { Province } from '@/simulation/provinces/Province';
import { findHomeBlob, weightedMean } from '../countries/labelPlacement';
import { FLAG_WIDTH, LABEL_HEIGHT, PLATE_WIDTH } from '../units/LabelAtlas';
import type { ClientGame } from './ClientGame';

/** The share of the screen's width and height that the bars and panels leave free. */
const FREE_SHARE = 0.8;
/** A few piles may touch: the two nearest neighbours of a large country should not decide its view. */
const CLEAR_SHARE = 0.85;
/** In screen pixels, around a label. */
const LABEL_MARGIN = 4;
/** A small country is not enlarged beyond this zoom just to fill the screen. */
const NEAREST_FILLING_ZOOM = 2;

interface Size {
  width: number;
  height: number;
}

/** The country's labels in one province. */
interface Pile {
  point: Point;
  rows: number;
  /** A fleet lies in a single port, and counts as one unit so that it does not draw the view away from the army. */
  weight: number;
}

export function findHomeland({ countryController }: ClientGame, country: Country): Province[] | undefined {
  return findHomeBlob(country, countryController.findCountryProvinceBlobs(country));
}

export function meanCentreOf(provinces: readonly Province[]): Point {
  return weightedMean(provinces.map((province) => ({ point: province.centerPos, weight: 1 })));
}

export function showFirstView(game: ClientGame, country: Country): void {
  const { camera } = game;
  const homeland = findHomeland(game, country);
  if (!homeland) return;
  const piles = homeland.flatMap((province) => findPile(province, country) ?? []);
  const middle = meanCentreOf(homeland);
  const { width, height } = camera.game.renderer.screen;
  const free = { width: FREE_SHARE * width, height: FREE_SHARE * height };
  // Scales are in screen pixels to the world unit.
  const scaleAtZoomOne = camera.game.stage.scale.x;
  const fitting = findFittingScale(homeland, middle, free);
  const scale = Math.max(
    Math.min(fitting, NEAREST_FILLING_ZOOM * scaleAtZoomOne),
    findPartingScale(piles),
    gameConfig.zoomSpriteLODThreshold * Math.max(1, scaleAtZoomOne),
  );
  const view = { width: free.width / scale, height: free.height / scale };
  const { x, y } = scale > fitting && piles.length > 0 ? findBusiestPart(piles, view) : middle;
  camera.zoomAtScreenPoint(camera.screenCenter, scale / scaleAtZoomOne);
  camera.setPosition(x, y);
}

function findPile(province: Province, country: Country): Pile | undefined {
  const units = [...province.unitSet].filter((unit) => unit.ownerCountry === country && !unit.isCarrierBased);
  if (units.length === 0) return undefined;
  const ships = countOf(units, (unit) => unit.category === unitCategories.WATER);
  const rows = new Set(units.map((unit) => unit.type)).size;
  return { point: province.centerPos, rows, weight: units.length - ships + Math.sign(ships) };
}

/** The largest scale at which every province's centre is in view. */
function findFittingScale(provinces: Province[], middle: Point, screen: Size): number {
  const scaleFor = ({ centerPos: { x, y } }: Province) =>
    Math.min(screen.width / 2 / Math.abs(x - middle.x), screen.height / 2 / Math.abs(y - middle.y));
  return Math.min(...provinces.map(scaleFor));
}

/** The smallest scale at which nearly all piles stand clear of the others. */
function findPartingScale(piles: Pile[]): number {
  const scales = piles.map((pile) =>
    Math.max(...piles.map((other) => (other === pile ? 0 : partingScale(pile, other)))),
  );
  return scales.sort((a, b) => a - b)[Math.ceil(CLEAR_SHARE * piles.length) - 1] ?? 0;
}

/** Piles grow upward, so the height that counts is the lower one's. */
function partingScale(first: Pile, second: Pile): number {
  const { rows } = first.point.y > second.point.y ? first : second;
  return Math.min(
    (FLAG_WIDTH + PLATE_WIDTH + LABEL_MARGIN) / Math.abs(first.point.x - second.point.x),
    (rows * LABEL_HEIGHT + LABEL_MARGIN) / Math.abs(first.point.y - second.point.y),
  );
}

/** The middle of the most units that a view of this size can hold. */
function findBusiestPart(piles: Pile[], view: Size): Point {
  const weightOf = (part: Pile[]) => sumOf(part, ({ weight }) => weight);
  const within = (frame: Rectangle) => piles.filter(({ point }) => rectangleContains(point, frame));
  // A best frame can always be slid until a pile lies just inside its left edge, and one inside its top.
  const parts = piles.flatMap((left) =>
    piles.map((top) => within({ x: left.point.x - 1, y: top.point.y - 1, ...view })),
  );
  const busiest = parts.reduce((best, part) => (weightOf(part) > weightOf(best) ? part : best));
  const midway = (axis: keyof Point) => {
    const places = busiest.map(({ point }) => point[axis]);
    return (Math.min(...places) + Math.max(...places)) / 2;
  };
  return { x: midway('x'), y: midway('y') };
}
