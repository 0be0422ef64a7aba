// Fits a name into a territory. This only places drawings, so plain trigonometry will do.
import type { MapPoint } from '@/simulation/provinces/worldData';

type ReadonlyPoint = Readonly<MapPoint>;

const ANGLES = 17;
const SCALE_STEPS = 32;
/** A slight tilt looks like a slip: a name is turned only if that makes it clearly larger. */
const LEVEL_BONUS = 1.25;

/** Even-odd test. */
export function isPointInPolygon([x, y]: ReadonlyPoint, polygon: readonly ReadonlyPoint[]): boolean {
  let isInside = false;
  for (let i = 0, j = polygon.length - 1; i < polygon.length; j = i++) {
    const a = polygon[i]!;
    const b = polygon[j]!;
    if (a[1] > y !== b[1] > y && x < ((b[0] - a[0]) * (y - a[1])) / (b[1] - a[1]) + a[0]) isInside = !isInside;
  }
  return isInside;
}

export function calculateLetterSpacing(
  length: number,
  shortLength = 4,
  longLength = 10,
  longSpacing = 15,
  shortSpacing = 40,
): number {
  if (length <= shortLength) return shortSpacing;
  if (length >= longLength) return longSpacing;
  return shortSpacing + ((length - shortLength) / (longLength - shortLength)) * (longSpacing - shortSpacing);
}

export function getRotatedRectangle(
  centre: ReadonlyPoint,
  width: number,
  height: number,
  angle: number,
  scale: number,
): MapPoint[] {
  const [halfWidth, halfHeight] = [(width * scale) / 2, (height * scale) / 2];
  const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
  const corner = (x: number, y: number): MapPoint => [x * cos - y * sin + centre[0], x * sin + y * cos + centre[1]];
  return [
    corner(-halfWidth, -halfHeight),
    corner(halfWidth, -halfHeight),
    corner(halfWidth, halfHeight),
    corner(-halfWidth, halfHeight),
  ];
}

function meanOf(points: readonly ReadonlyPoint[]): MapPoint {
  const mean = (axis: 0 | 1) => points.reduce((sum, point) => sum + point[axis], 0) / points.length;
  return [mean(0), mean(1)];
}

/** Judged by the corners, the middle of each edge and the centre. */
export function isRectangleInsidePolygon(
  corners: readonly ReadonlyPoint[],
  polygon: readonly ReadonlyPoint[],
): boolean {
  const isInside = (point: ReadonlyPoint) => isPointInPolygon(point, polygon);
  return (
    corners.every(isInside) &&
    corners.every((corner, i) => isInside(meanOf([corner, corners[(i + 1) % corners.length]!]))) &&
    isInside(meanOf(corners))
  );
}

export interface TextFit {
  rotation: number;
  scale: number;
  /** Compares fits: the scale, weighted by how level the text lies. */
  score: number;
  rectangle: MapPoint[] | null;
}

/** As large as the text fits without lying on a point that is kept free, and rather level. Scale 0 when nothing fits. */
export function findBestTextRotationAndScale(
  polygon: readonly ReadonlyPoint[],
  width: number,
  height: number,
  centre: ReadonlyPoint,
  keptFree: readonly ReadonlyPoint[] = [],
): TextFit {
  const extent = (values: number[]) => Math.max(...values) - Math.min(...values);
  const largest = Math.min(extent(polygon.map(([x]) => x)) / width, extent(polygon.map(([, y]) => y)) / height);
  let best: TextFit = { rotation: 0, scale: 0, score: 0, rectangle: null };
  for (let i = 0; i < ANGLES; i++) {
    const rotation = (i / ANGLES) * Math.PI;
    const weight = rotation ? Math.cos(rotation) ** 2 : LEVEL_BONUS;
    for (let j = SCALE_STEPS; j > 0; j--) {
      const scale = (j / SCALE_STEPS) * largest;
      const score = scale * weight;
      if (score <= best.score) break;
      const rectangle = getRotatedRectangle(centre, width, height, rotation, scale);
      if (!isRectangleInsidePolygon(rectangle, polygon)) continue;
      if (keptFree.some((point) => isPointInPolygon(point, rectangle))) continue;
      best = { rotation, scale, score, rectangle };
    }
  }
  return best;
}
