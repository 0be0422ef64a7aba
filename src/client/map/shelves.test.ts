/*
 * Packs six small items under a limit of 100 and compares their positions, the page sizes and the
 * rejects.
 */
import { expect, it } from 'vitest';
import { packOnShelves } from './shelves';

it('packs the tallest first, with a margin, onto new shelves and pages, and leaves out what cannot fit', () => {
  // With 8 pixels of margin on both sides, 84 wide fills the limit of 100 exactly, while 85 makes
  // 101.
  const sizes = { low: [40, 10], tall: [40, 30], beside: [12, 20], widest: [84, 5], tooWide: [85, 5], last: [84, 5] };
  const items = Object.entries(sizes).map(([name, [width = 0, height = 0]]) => ({ name, width, height }));
  const { pages, tooLarge } = packOnShelves(items, 100);

  expect(pages.map(({ places }) => places.map(({ item, x, y }) => `${item.name} ${x},${y}`))).toEqual([
    ['tall 8,8', 'beside 64,8', 'low 8,54', 'widest 8,80'],
    ['last 8,8'],
  ]);
  expect(pages).toMatchObject([
    { width: 100, height: 93 },
    { width: 100, height: 21 },
  ]);
  expect(tooLarge).toMatchObject([{ name: 'tooWide' }]);
});
