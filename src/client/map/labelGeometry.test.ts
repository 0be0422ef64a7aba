import { expect, it } from 'vitest';
import type { MapPoint } from '@/simulation/provinces/worldData';
import { findBestTextRotationAndScale } from './labelGeometry';

it('lays a name along a narrow country, and none outside it', () => {
  const upright: MapPoint[] = [
    [0, 0],
    [20, 0],
    [20, 200],
    [0, 200],
  ];
  expect(findBestTextRotationAndScale(upright, 30, 10, [10, 100]).scale).toBeCloseTo(2 / 3);
  expect(findBestTextRotationAndScale(upright, 30, 10, [10, 100]).rotation).toBeGreaterThan(0.5);
  expect(findBestTextRotationAndScale(upright, 30, 10, [50, 100])).toEqual({ rotation: 0, scale: 0, rectangle: null });
});
