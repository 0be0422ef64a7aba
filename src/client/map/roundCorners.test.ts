import { expect, it } from 'vitest';
import type { MapPoint } from '@/simulation/provinces/worldData';
import { roundBorder, roundOutline } from './roundCorners';

/** From north to south, with land on both sides. */
const stairs: MapPoint[] = [
  [20, 0],
  [20, 4],
  [24, 4],
  [24, 8],
  [28, 8],
  [28, 12],
];

function roundRing(...ring: MapPoint[]): string {
  const [rounded] = roundOutline([ring], [{ points: stairs }]);
  // Twice, as a border can lie across the ring's first point.
  return [rounded, rounded].join();
}

it('turns a stair of pixels into a slope', () => {
  const slope = roundBorder(stairs).slice(3, -3);
  expect(slope.map(([x, y]) => x - y)).toEqual(slope.map(() => 18));
});

it('gives neighbours the same border, whichever way their rings run and wherever they start', () => {
  const border = roundBorder(stairs);
  const [south, ...north] = stairs.toReversed();
  expect(roundRing([0, 0], ...stairs, [0, 12])).toContain(border.join());
  expect(roundRing(...north, [60, 0], [60, 12], south!)).toContain(border.toReversed().join());
});
