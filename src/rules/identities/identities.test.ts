/*
 * Pins down the random parts of a country's identity. Seeded generators or a fixed list supply the
 * draws, so a failure repeats on the next run. The first two tests look at colours alone, and the
 * last builds whole looks and compares their image names with the known flag images.
 */
import { expect, it } from 'vitest';
import { flagConstructorIcon } from '@/app/assets/flagImages';
import { ideologies } from '@/simulation/kinds';
import { createRandom } from '@/simulation/maths/random';
import { generateCountryColorFromFlagColors, generateCountryLook } from './countryLook';
import { FlagColorPicker } from './FlagColorPicker';
import { FLAG_COLOR_GROUPS } from './flagColors';

it('deals from every colour group once before it repeats one', () => {
  const { quick } = createRandom('colours');
  const picker = new FlagColorPicker(ideologies.Fascist, () => 0.9 * quick());
  // A colour outside all the groups gives undefined here, which makes the set comparisons fail.
  const groupOf = (color: number) =>
    FLAG_COLOR_GROUPS.find((group) => group.variations.some((shade) => shade.color === color));
  const groups = Array.from({ length: 22 }, () => groupOf(picker.getNewColor()));
  expect(new Set(groups.slice(0, 11))).toEqual(new Set(FLAG_COLOR_GROUPS));
  expect(new Set(groups.slice(11))).toEqual(new Set(FLAG_COLOR_GROUPS));
});

it.each([
  ['#f00', 0xb32626],
  ['ffffff', 0xb3b3b3],
  [0, 0x262626],
])('tones the flag colour %s down for the map', (first, expected) => {
  // Every channel of 0 becomes 0x26 and every 255 becomes 0xb3, so #f00 turns into 0xb32626.
  const draws = [0, 0.5];
  expect(generateCountryColorFromFlagColors(first, 1, 2, () => draws.shift() ?? 0)).toBe(expected);
});

it.each(Object.values(ideologies))(
  'never makes a plain flag for ideology %d, nor one with an unknown image',
  (ideology) => {
    const { quick } = createRandom('flags');
    for (let i = 0; i < 500; i++) {
      const { underIconName, iconName, overIconName } = generateCountryLook(ideology, quick).flagData;
      // Only the two upper images may be empty; the lowest is required.
      expect(flagConstructorIcon).toEqual(
        expect.arrayContaining([underIconName, ...[iconName, overIconName].filter(Boolean)]),
      );
    }
  },
);
