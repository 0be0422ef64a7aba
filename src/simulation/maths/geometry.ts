import polylabel from 'polylabel';
import type { MapPoint } from '../provinces/worldData';
import { detMat } from './detMat';

export interface Point {
  x: number;
  y: number;
}

export interface Rectangle extends Point {
  width: number;
  height: number;
}

export interface Edges {
  left: number;
  right: number;
  top: number;
  bottom: number;
}

const LABEL_PRECISION_PIXELS = 0.1;
const FULL_TURN = 2 * Math.PI;

export function calculateAngle(from: Point, to: Point): number {
  return detMat.atan2(to.y - from.y, to.x - from.x);
}

/** The smaller angle between two directions, each given from -pi to pi. */
export function angleDifference(a: number, b: number): number {
  const normalise = (angle: number) => ((angle + detMat.PI) % FULL_TURN) - detMat.PI;
  const difference = detMat.abs(normalise(a) - normalise(b));
  return difference > detMat.PI ? FULL_TURN - difference : difference;
}

export function rotateVector({ x, y }: Point, angle: number): Point {
  const cos = detMat.cos(angle);
  const sin = detMat.sin(angle);
  return { x: x * cos - y * sin, y: x * sin + y * cos };
}

/** Straight across the map, never over its seam. */
export function distanceBetweenPoints(x1: number, y1: number, x2: number, y2: number): number {
  return detMat.sqrt((x1 - x2) * (x1 - x2) + (y1 - y2) * (y1 - y2));
}

export function squaredDistanceBetweenPoints(a: Point, b: Point): number {
  return (a.x - b.x) * (a.x - b.x) + (a.y - b.y) * (a.y - b.y);
}

/** The edges count as inside. */
export function rectangleContains({ x, y }: Point, rect: Rectangle): boolean {
  return rect.x <= x && x <= rect.x + rect.width && rect.y <= y && y <= rect.y + rect.height;
}

export function isInsideCircle(centerX: number, centerY: number, radius: number, x: number, y: number): boolean {
  return (x - centerX) * (x - centerX) + (y - centerY) * (y - centerY) <= radius * radius;
}

/** Touching counts. */
export function doRectanglesIntersect(a: Edges, b: Edges): boolean {
  return !(b.left > a.right || b.right < a.left || b.top > a.bottom || b.bottom < a.top);
}

/** Where two segments cross; null when they are parallel, false when they miss each other or one has no length. */
export function findLineIntersectPoint(
  [x1, y1]: MapPoint,
  [x2, y2]: MapPoint,
  [x3, y3]: MapPoint,
  [x4, y4]: MapPoint,
): Point | null | false {
  if ((x1 === x2 && y1 === y2) || (x3 === x4 && y3 === y4)) return false;
  const denominator = (y4 - y3) * (x2 - x1) - (x4 - x3) * (y2 - y1);
  if (denominator === 0) return null;
  const alongFirst = ((x4 - x3) * (y1 - y3) - (y4 - y3) * (x1 - x3)) / denominator;
  const alongSecond = ((x2 - x1) * (y1 - y3) - (y2 - y1) * (x1 - x3)) / denominator;
  if (alongFirst < 0 || alongFirst > 1 || alongSecond < 0 || alongSecond > 1) return false;
  return { x: x1 + alongFirst * (x2 - x1), y: y1 + alongFirst * (y2 - y1) };
}

/**
 * The label goes to the point of the first ring that is farthest from its edge. The centre of a province in one
 * piece lies half-way between that point and (x, y), the centre of its bounding box.
 */
export function calculateProvinceCenterPos(
  x: number,
  y: number,
  rings: MapPoint[][],
): { centerPos: Point; approxRadius: number; labelPos: MapPoint } {
  const pole = polylabel(rings.slice(0, 1), LABEL_PRECISION_PIXELS);
  const [poleX = x, poleY = y] = pole;
  const centerPos =
    rings.length === 1
      ? { x: detMat.round((poleX + x) / 2), y: detMat.round((poleY + y) / 2) }
      : { x: poleX, y: poleY };
  return { centerPos, approxRadius: pole.distance, labelPos: [poleX, poleY] };
}
