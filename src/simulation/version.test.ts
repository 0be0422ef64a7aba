import { expect, it } from 'vitest';
import { buildableItems } from './config/buildableItems';
import { hashTexts } from './maths/hash';
import { actionTable } from './orders/actions';
import { readBuiltInMap } from './testing/builtInWorld';
import { gameVersion } from './version';

/**
 * What two builds must share to play together, and what a saved game must find again. Whoever changes a fingerprint
 * raises `gameVersion` too, once for each release.
 */
const PUBLISHED = { gameVersion: '1.6.0', orders: 383094674, items: 1704273464, provinces: 2516555593 };

it('is raised when orders, buildable items or the ids of provinces change', () => {
  const fingerprint = (form: unknown) => hashTexts([JSON.stringify(form)]);
  expect({
    gameVersion,
    orders: fingerprint(actionTable),
    items: fingerprint(buildableItems.map(({ value }) => value)),
    provinces: fingerprint(readBuiltInMap().world.provinces.map(({ id }) => id)),
  }).toEqual(PUBLISHED);
});
