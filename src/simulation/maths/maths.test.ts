/*
 * Pins time conversion, segment crossing and angle difference to worked numbers.
 */
import { expect, it } from 'vitest';
import { angleDifference, findLineIntersectPoint } from './geometry';
import { getTickTimeForSpeed, monthsToTicks, yearsToTicks } from './time';

it('converts time, rounding only once', () => {
  expect([0.5, 1, 3, 4].map(monthsToTicks)).toEqual([771, 1542, 4628, 6171]);
  expect([0.5, 2].map(yearsToTicks)).toEqual([9385, 37542]);
  // Speeds 0, 2 and 7 have no pace of their own and fall back to 1.
  expect([0, 1, 2, 3, 4, 5, 7].map(getTickTimeForSpeed)).toEqual([100, 200, 100, 50, 10, 5, 100]);
});

it('tells crossing, parallel and missing segments apart, and measures angles the short way', () => {
  expect(findLineIntersectPoint([0, 0], [2, 2], [2, 2], [4, 0])).toEqual({ x: 2, y: 2 });
  expect(findLineIntersectPoint([0, 0], [2, 0], [0, 1], [2, 1])).toBeNull();
  // The lines would meet at (3, 3), past the first segment's end.
  expect(findLineIntersectPoint([0, 0], [1, 1], [3, 0], [3, 9])).toBe(false);
  // The plain difference is 6, more than half a turn.
  expect(angleDifference(3, -3)).toBeCloseTo(2 * Math.PI - 6);
});
