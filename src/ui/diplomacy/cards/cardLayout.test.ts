/*
 * Checks the layout of cards by plain numbers, without a page. Most cards are built with the same
 * wish, so they would lie on top of each other unless the layout parts them. The tests then look
 * at which cards are folded, which lie on the screen and what they touch.
 */
import { expect, it } from 'vitest';
import { type Box, type CardWish, hold, layOutCards, type Obstacle } from './cardLayout';

const card = (changes: Partial<CardWish> = {}): CardWish => ({
  ...{ left: 350, top: 200, width: 260, height: 200, headingHeight: 40 },
  ...{ isSettled: false, isUrgent: true, isRaised: false },
  ...changes,
});
const cards = (count: number, changes?: Partial<CardWish>) => Array.from({ length: count }, () => card(changes));
/**
 * Edges that merely touch do not count as meeting.
 */
const meet = (a: Box, b: Box) =>
  Math.max(a.left, b.left) < Math.min(a.left + a.width, b.left + b.width) &&
  Math.max(a.top, b.top) < Math.min(a.top + a.height, b.top + b.height);
const PHONE = { width: 844, height: 390 };

// The settled card is placed first and takes 200 to 400. Below it the newcomer starts at 200 + 200
// + 4 = 404, which is 164 from its wish, and every other free place is farther.
it('gives a newcomer the nearest free place, and moves no card that is there already', () => {
  const wishes = [card({ top: 240 }), card({ isSettled: true })];
  expect(layOutCards(wishes, [], { width: 1000, height: 800 })).toMatchObject([
    { left: 350, top: 404, isFolded: false },
    { left: 350, top: 200, isFolded: false },
  ]);
});

// On the phone three cards of 260 fit side by side, but two of 200 do not fit above each other in
// 390. Forty headings find no room even edge to edge, three across and nine down, so none opens
// and the rest wait below.
it.each([
  ['a large screen', { width: 1920, height: 1080 }, 6, 6],
  ['a phone', PHONE, 6, 3],
  ['a flood', PHONE, 40, 0],
])('on %s no card covers another, and the last are folded', (_, screen, count, openCount) => {
  const places = layOutCards(cards(count), [], screen);
  const shown = places.filter(({ top }) => top < screen.height);
  expect(places.map(({ isFolded }) => isFolded)).toEqual(places.map((_place, index) => index >= openCount));
  // Without this the two checks below would pass on an empty screen.
  expect(shown.length).toBeGreaterThanOrEqual(6);
  expect(shown.filter((a) => shown.some((b) => a !== b && meet(a, b)))).toEqual([]);
  expect(shown.filter((box) => box.left + box.width > screen.width || box.top + box.height > screen.height)).toEqual(
    [],
  );
});

it('keeps news out of the middle, folds all but the first, and lets those without room wait', () => {
  const screen = { width: 1280, height: 720 };
  const places = layOutCards([card(), ...cards(12, { isUrgent: false })], [], screen);
  const news = places.slice(1);
  expect(news.map(({ isFolded }) => isFolded)).toEqual(news.map((_place, index) => index > 0));
  expect(news.filter(({ top }) => top < screen.height)).toHaveLength(4);
  // The middle third of 1280 runs from about 427 to 853, and this strip lies just inside it.
  expect(news.filter((box) => meet(box, { left: 430, top: 0, width: 420, height: 720 }))).toEqual([]);
});

// The obstacle fills the screen, so a card either covers it or waits, folded, below. The frame
// gives way in the last resort, where a raised card heeds no obstacle.
it.each([
  ['an urgent card', 'PANEL', {}, true],
  ['an urgent card', 'CONTROLS', {}, false],
  ['a raised card', 'CONTROLS', { isRaised: true }, true],
  ['a raised card', 'FRAME', { isRaised: true }, true],
] as const)('for want of room %s covers what has the hold %s', (_, kind, changes, isCovering) => {
  const obstacle: Obstacle = { left: 0, top: 0, ...PHONE, hold: hold[kind] };
  const [place] = layOutCards([card(changes)], [obstacle], PHONE);
  expect([place?.isFolded, place && meet(place, obstacle)]).toEqual([!isCovering, isCovering]);
});
