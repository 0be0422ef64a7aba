import { expect, it } from 'vitest';
import { fitName } from './fitName';
import type { Point } from './projection';

const boxOf = (width: number, height: number): Point[] => [
  [0, 0],
  [width, 0],
  [width, height],
  [0, height],
];

it('keeps a name clear of an inlet anywhere along it', () => {
  const inlet: Point[] = [
    [120, 0],
    [125, 45],
    [130, 0],
  ];
  const [corner, ...others] = boxOf(400, 100);
  // Half of the name is 110 wide at scale 1, and the inlet's tip lies 75 from the centre.
  expect(fitName('Metz', [corner!, ...inlet, ...others], [200, 50])?.scale).toBeCloseTo(75 / 110, 1);
});

it('lays a name level, even in a tall province', () => {
  expect(fitName('Metz', boxOf(300, 200), [150, 100])).toEqual({ rotation: 0, scale: 1.1 });
  expect(Math.abs(Math.tan(fitName('Metz', boxOf(60, 400), [30, 200])?.rotation ?? 0))).toBeLessThan(1);
});
