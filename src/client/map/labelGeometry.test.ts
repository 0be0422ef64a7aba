/*
 * Checks the fitting of a 30 by 10 text into plain rectangles of land, with tolerances wider than
 * the steps in which scales and angles are tried.
 */
import { expect, it } from 'vitest';
import type { MapPoint } from '@/simulation/provinces/worldData';
import { findBestTextRotationAndScale, getRotatedRectangle } from './labelGeometry';

const fitInto = (land: MapPoint[], centre: MapPoint, keptFree?: MapPoint[]) =>
  findBestTextRotationAndScale(land, 30, 10, centre, keptFree);

it('lays a name level even where the land stands on end, and none outside it', () => {
  const upright = getRotatedRectangle([10, 100], 20, 200, 0, 1);
  // Land 20 wide caps the scale at 20 / 30, whichever way the text is turned.
  expect(fitInto(upright, [10, 100])).toMatchObject({ rotation: 0, scale: expect.closeTo(2 / 3, 1) });
  expect(fitInto(upright, [50, 100])).toMatchObject({ scale: 0, rectangle: null });
});

it('turns a name along slanting land, to the left as readily as to the right', () => {
  const [right, left] = [0.55, -0.55].map((angle) => fitInto(getRotatedRectangle([0, 0], 200, 24, angle, 1), [0, 0]));
  expect(right!.rotation).toBeCloseTo(0.55, 1);
  // Rotations run from 0 up to π, so a tilt of -0.55 comes back as π - 0.55.
  expect(left!.rotation).toBeCloseTo(Math.PI - 0.55, 1);
  expect(left!.scale).toBeCloseTo(right!.scale);
});

it('ends a name before the middle of an enclave', () => {
  const land = getRotatedRectangle([0, 0], 200, 100, 0, 1);
  expect(fitInto(land, [0, 0]).scale).toBeGreaterThan(6);
  // Half the text's width is 15 times the scale, so it reaches the point at x = 60 when the scale
  // is 4.
  expect(fitInto(land, [0, 0], [[60, 0]])).toMatchObject({ rotation: 0, scale: expect.closeTo(4, 0) });
});
