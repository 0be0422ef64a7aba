import { expect, it } from 'vitest';
import { type Box, type CardWish, layOutCards } from './cardLayout';

const card = (changes: Partial<CardWish> = {}): CardWish => ({
  ...{ left: 350, top: 200, width: 300, height: 200, headingHeight: 40, isSettled: false },
  ...changes,
});
const meet = (a: Box, b: Box) =>
  Math.max(a.left, b.left) < Math.min(a.left + a.width, b.left + b.width) &&
  Math.max(a.top, b.top) < Math.min(a.top + a.height, b.top + b.height);

it('gives a newcomer the nearest free place, and moves no card that is there already', () => {
  const cards = [card({ top: 240 }), card({ isSettled: true })];
  expect(layOutCards(cards, [[]], { width: 1000, height: 800 })).toMatchObject([
    { left: 350, top: 404, isFolded: false },
    { left: 350, top: 200, isFolded: false },
  ]);
});

it.each([
  ['a large screen', 1920, 1080, 6, 6],
  ['a phone', 844, 390, 6, 2],
  ['a flood', 844, 390, 40, 1],
])('on %s no card covers another, and the last are folded', (_, width, height, count, openCount) => {
  const cards = Array.from({ length: count }, () => card());
  const places = layOutCards(cards, [[]], { width, height });
  const shown = places.filter(({ top }) => top < height);
  expect(places.map(({ isFolded }) => isFolded)).toEqual(cards.map((_card, index) => index >= openCount));
  expect(shown.length).toBeGreaterThanOrEqual(6);
  expect(shown.filter((a) => shown.some((b) => a !== b && meet(a, b)))).toEqual([]);
  expect(shown.filter((box) => box.left + box.width > width || box.top + box.height > height)).toEqual([]);
});

it('covers a panel only for want of room, and even then not its heading', () => {
  const panel = { left: 200, top: 50, width: 440, height: 250 };
  const heading = { ...panel, height: 30 };
  const placeOn = (height: number) => layOutCards([card({ top: 0 })], [[panel], [heading]], { width: 844, height });
  expect([placeOn(600), placeOn(390)].flat().map(({ top }) => top)).toEqual([304, 84]);
});
