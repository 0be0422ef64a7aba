import { expect, it } from 'vitest';
import { picture, pixelsOf } from '../drawing/picture';
import { circle, range, rect, type Svg } from '../drawing/svg';
import { widen } from './widen';

const RED = '#f00';

/** The first red column of a row and the number of red pixels in it, once a 400 x 300 flag has become 500 wide. */
async function redSpan(figure: Svg, row: number) {
  const { data, width } = widen(await pixelsOf(picture(400, 300, rect(0, 0, 400, 300, '#fff'), figure)), 500);
  const red = range(width).filter((x) => data[(row * width + x) * 4 + 1]! < 128);
  return { start: red[0], length: red.length };
}

it.each([
  ['a disc stays round and central', circle(200, 150, 90, RED), 150, 160, 180],
  ['an upright stripe keeps its share', rect(100, 0, 200, 300, RED), 10, 125, 250],
  ['the arm of a cross keeps its width', rect(170, 0, 60, 300, RED) + rect(0, 120, 400, 60, RED), 10, 220, 60],
])('%s', async (_name, figure, row, start, length) => {
  expect(await redSpan(figure, row)).toEqual({
    start: expect.closeTo(start, -0.6),
    length: expect.closeTo(length, -0.6),
  });
});
