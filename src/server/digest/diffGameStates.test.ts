/*
 * Feeds small pairs of worlds to the comparison and checks the text that comes back: first how one
 * difference is classed, then how several are grouped and ordered, then how a long report is cut.
 * Entries are matched by their wording, so a changed separator or label breaks these cases.
 */
import { expect, it } from 'vitest';
import { diffGameStates } from './diffGameStates';

// 100 lies between 2 ** 6 and 2 ** 7, so its last place is worth 2 ** (6 - 52) and the first pair
// is exactly one unit apart. 1 + 2 ** -23 survives rounding to 32 bits and 1 + 1e-7 does not,
// which parts f32 from drift.
it.each<[unknown, unknown, string]>([
  [100, 100 + 2 ** -46, 'x|ulp=1|s=100|c=100.00000000000001|d=1.4210854715202004e-14'],
  [1, 1 + 2 ** -23, 'x|f32|'],
  [1, 1 + 1e-7, 'x|drift|'],
  [3, 5, 'x|discrete|s=3|c=5|d=2'],
  [2.5, 7.1, 'x|diverged|'],
  [[1, 2, 3], [3, 2, 1], 'x|order|s=3|c=3'],
  [[1, 2], [1, 2, 3], 'x.length|length|s=2|c=3'],
  ['a'.repeat(41), 'b', `x|value|s="${'a'.repeat(40)}"~|c="b"`],
  [null, [], 'x|type|s="null"|c="array"'],
  [{}, { key: { n: 1 } }, 'x.key|missing|s=(absent)|c={"n":1}'],
])('tells %j from %j', (server, client, seed) => {
  expect(diffGameStates({ x: server }, { x: client }).seeds).toEqual([expect.stringContaining(seed)]);
});

it('groups differences by shape and puts the mildest first', () => {
  const server = {
    name: 'a',
    countries: { 12: { money: 1 }, 40: { money: 2 } },
    units: [{ morale: 9 }, { morale: 1 }],
  };
  const client = {
    name: 'b',
    countries: { 12: { money: 6 }, 40: { money: 7 } },
    units: [{ morale: 4.5 }, { morale: 1 + 1e-9 }],
  };
  const { summary, paths, worst } = diffGameStates(server, client, { src: 'join' });
  expect(paths).toEqual(['drift|2|units[*].morale', 'discrete|2|countries.*.money|allD=5', 'value|1|name']);
  expect(worst).toContain('units[0].morale|diverged|s=9|c=4.5|d=-4.5');
  expect(summary).toMatchObject({ src: 'join', leaves: 5, seedShape: 'units[*].morale', entities: { countries: 2 } });
  expect(diffGameStates(server, structuredClone(server)).summary).toMatchObject({ leaves: 0, seedClass: 'none' });
});

it('stays short however much differs, and keeps both ends of its lists', () => {
  const world = (value: boolean) => Object.fromEntries(Array.from({ length: 300 }, (_, i) => [`field${i}`, value]));
  const { summary, samples } = diffGameStates(world(true), world(false));
  expect(JSON.stringify(samples).length).toBeLessThanOrEqual(1800);
  // field0 to field7 went to the seeds, and the very last entry is the count of what was cut.
  expect([samples[0], samples.at(-2)].map((entry) => entry?.split('|')[0])).toEqual(['field8', 'field299']);
  expect(samples.at(-1)).toBe(`+${300 - 8 - (samples.length - 1)} more`);
  expect(summary).not.toHaveProperty('byKey');
});
