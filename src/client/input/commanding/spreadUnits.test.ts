/*
 * Checks how spreadUnits shares units out by number, by type and by distance.
 */
import { expect, it } from 'vitest';
import { spreadUnits } from './spreadUnits';

/** Each letter is a unit of that type, standing at the position of the letter. Places lie at 0, 1, 2... */
function spread(types: string, placeCount: number) {
  const units = [...types].map((type, position) => ({ type, position }));
  const chain = Array.from({ length: placeCount }, (_, place) => place);
  return spreadUnits(units, chain, (unit, place) => Math.abs(unit.position - place)).map((post) => post.units);
}

// In the first row, seven units over five places give one each and two extras, set floor(5 / 2) =
// 2 places apart: on places 0 and 2.
it.each([
  ['iiiiiii', 5, ['ii', 'i', 'ii', 'i', 'i']],
  ['ii', 5, ['i', '', 'i', '', '']],
  ['tiii', 2, ['ii', 'it']],
  ['tttiiiiii', 3, ['iit', 'iit', 'iit']],
  ['', 2, ['', '']],
])('spreads "%s" over %i provinces as %j', (types, placeCount, expected) => {
  expect(spread(types, placeCount).map((units) => units.map((unit) => unit.type).join(''))).toEqual(expected);
});

// The units are listed out of order, so dealing them in list order would fail.
it('sends like units to their nearest places', () => {
  const units = [2, 0, 1].map((position) => ({ type: 'infantry', position }));
  const posts = spreadUnits(units, [0, 1, 2], (unit, place) => Math.abs(unit.position - place));
  expect(posts.map((post) => post.units[0]?.position)).toEqual([0, 1, 2]);
});
