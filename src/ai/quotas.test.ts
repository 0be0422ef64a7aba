/*
 * Covers both steps of posting units: `shareOut` splits a number by weight, and `fillQuotas`
 * spends such quotas on units. The quota map is compared as text, so the order of its places
 * counts too.
 */
import { expect, test } from 'vitest';
import { createTestWorld } from '@/simulation/testing/testWorld';
import { fillQuotas, heaviestFirst, shareOut } from './quotas';
import { recruitMany } from './testing/commanders';

test.each([
  { count: 11, weights: { a: 100, b: 300, c: 100 }, shares: 'b7 a2 c2' },
  { count: 4, weights: { a: 3, b: 3, c: 3 }, shares: 'a2 b1 c1' },
  { count: 2, weights: { a: 1, b: 1, c: 1 }, shares: 'a1 b1' },
  { count: 5, weights: { a: 0, b: 0 }, shares: '' },
])('$count units are shared by weight, the rest going to the heaviest: $shares', ({ count, weights, shares }) => {
  // In the first row b gets floor(6.6) = 6, a and c floor(2.2) = 2 each, and the one unit left
  // makes b 7.
  const quotas = shareOut(count, heaviestFirst(Object.entries(weights)));
  expect([...quotas].map((quota) => quota.join('')).join(' ')).toBe(shares);
});

test('a unit keeps the post it stands on against one that comes earlier, and the others take the nearest', () => {
  const { a, at } = createTestWorld();
  const units = [...recruitMany(3, a, 'infantry', at(0, 0)), ...recruitMany(1, a, 'infantry', at(1, 0))];
  // Listed against the expected choice: taking the first free post would send the first unit to
  // (1, 2).
  const quotas = new Map([at(1, 2), at(1, 1), at(1, 0)].map((province) => [province, 1]));
  const posts = new Map();
  fillQuotas(units, quotas, (unit, province) => posts.set(unit, province.id));
  expect(units.map((unit) => posts.get(unit))).toEqual([at(1, 1).id, at(1, 2).id, undefined, at(1, 0).id]);
});
