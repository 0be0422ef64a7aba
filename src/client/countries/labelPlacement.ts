import concaveman from 'concaveman';
import polylabel from 'polylabel';
import type { Country } from '@/simulation/countries/Country';
import { sumOf } from '@/simulation/foundations/collections';
import type { Point } from '@/simulation/maths/geometry';
import type { Province } from '@/simulation/provinces/Province';
import type { MapPoint } from '@/simulation/provinces/worldData';
import { isPointInPolygon } from '../map/labelGeometry';

const OUTLINE_POINT_STRIDE = 4;
const HULL_CONCAVITY = 2;
/** Follows the border far into its bays. */
const TIGHT_HULL_CONCAVITY = 0.5;
const MOST_FOREIGN_PROVINCES_SPANNED = 3;
/** In world units. */
const HULL_EDGE_THRESHOLD = 75;
const POLE_PRECISION = 10;
const CENTRAL_POINT_COUNT = 3;
const TINY = 0.000001;

/** The country's connected territories, largest first. */
export function findCountryProvinceBlobs(country: Country): Province[][] {
  const reached = new Set<Province>();
  const blobs: Province[][] = [];
  for (const first of country.provinceSet) {
    const blob: Province[] = [];
    const waiting = [first];
    for (let province = waiting.pop(); province; province = waiting.pop()) {
      if (reached.has(province)) continue;
      reached.add(province);
      blob.push(province);
      waiting.push(...province.connectingProvinces.filter((next) => next.ownerCountry === country).reverse());
    }
    if (blob.length > 0) blobs.push(blob);
  }
  return blobs.sort((a, b) => b.length - a.length);
}

/** The largest territory that holds a core of the country: its home, even where a colony is larger. */
export function findHomeBlob(country: Country, blobs: readonly Province[][]): Province[] | undefined {
  return blobs.find((blob) => blob.some((province) => province.coreCountryIdSet.has(country.id))) ?? blobs[0];
}

export interface LabelRoom {
  /** The outline that the name must stay within. */
  hull: MapPoint[];
  /** Where the name is best centred. On bent land this can lie at the edge or outside; the pole never does. */
  centre: MapPoint;
  pole: MapPoint;
  /** The middles of the neighbours' provinces, to be left to their names: an enclave's lies inside the hull. */
  foreign: MapPoint[];
}

export function findLabelRoom(blob: readonly Province[]): LabelRoom | null {
  const inside = new Set<number | null>(blob.map((province) => province.id));
  const outline = blob
    .flatMap((province) => province.borderPolylines)
    .filter((border) => !inside.has(border.neighbor_province_id))
    .flatMap(({ points }) =>
      points.filter((_, i) =>
        points.length > OUTLINE_POINT_STRIDE ? i % OUTLINE_POINT_STRIDE === 0 : i === 0 || i === points.length - 1,
      ),
    );
  if (outline.length < 3) return null;
  const foreign = findForeignMiddles(blob);
  const hull = findHull(outline, foreign);
  const [poleX = 0, poleY = 0] = polylabel([hull], POLE_PRECISION);
  const heart = findCentralWeightedPoint(blob.map((province) => province.centerPos));
  return { hull, pole: [poleX, poleY], centre: [(poleX + heart.x) / 2, (poleY + heart.y) / 2], foreign };
}

function findForeignMiddles(blob: readonly Province[]): MapPoint[] {
  const neighbours = blob.flatMap(({ connectingProvinces, ownerCountry }) =>
    connectingProvinces.filter((next) => next.ownerCountry && next.ownerCountry !== ownerCountry),
  );
  return [...new Set(neighbours)].map(({ centerPos: { x, y } }) => [x, y]);
}

/** A loose hull lets the name span bays. Where it would span a neighbour's land as well, a tight one serves. */
function findHull(outline: MapPoint[], foreign: readonly MapPoint[]): MapPoint[] {
  const hullOf = (concavity: number) =>
    concaveman(outline, concavity, HULL_EDGE_THRESHOLD).map(([x = 0, y = 0]): MapPoint => [x, y]);
  const loose = hullOf(HULL_CONCAVITY);
  const spanned = foreign.filter((point) => isPointInPolygon(point, loose));
  return spanned.length > MOST_FOREIGN_PROVINCES_SPANNED ? hullOf(TIGHT_HULL_CONCAVITY) : loose;
}

/** The mean of the few points that lie most central and in the densest company. */
function findCentralWeightedPoint(points: readonly Point[]): Point {
  const centroid = weightedMean(points.map((point) => ({ point, weight: 1 })));
  if (points.length === 1) return centroid;
  const closeness = (a: Point, b: Point) => 1 / (Math.sqrt((a.x - b.x) ** 2 + (a.y - b.y) ** 2) + TINY);
  const scored = points.map((point) => {
    const density = sumOf(points, (other) => (other === point ? 0 : closeness(point, other)));
    return { point, weight: density * closeness(point, centroid) };
  });
  return weightedMean(scored.sort((a, b) => b.weight - a.weight).slice(0, CENTRAL_POINT_COUNT));
}

export function weightedMean(entries: readonly { point: Point; weight: number }[]): Point {
  const total = sumOf(entries, ({ weight }) => weight);
  const mean = (axis: keyof Point) => sumOf(entries, ({ point, weight }) => point[axis] * weight) / total;
  return { x: mean('x'), y: mean('y') };
}
