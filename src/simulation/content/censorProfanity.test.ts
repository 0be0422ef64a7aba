/*
 * Checks both ways the word filter can err: masking harmless text, tried on the game's own strings
 * in each language, and sparing profanity that contains a harmless part, tried on pairs of input
 * and result.
 */
import { expect, it } from 'vitest';
import { LANGUAGES } from '@/localisation/languages';
import { censorProfanity } from './censorProfanity';

/** Plain words in Spanish, Portuguese and French, but no less profane in English. */
const AMBIGUOUS = /\b(negro|retard)\b/gi;

it.each(LANGUAGES)("masks nothing in the game's own texts in $id", ({ strings }) => {
  const texts = Object.values(strings).map((text) => text.replace(AMBIGUOUS, ''));
  expect(texts.filter((text) => censorProfanity(text) !== text)).toEqual([]);
});

// The part "kanal" is harmless alone but must not shield "suckanal", which is masked whole.
it.each([
  ['Der Kanal! Rückkanal, KANAL', 'Der Kanal! Rückkanal, KANAL'],
  ['Kanal anal, suckanal', 'Kanal ****, ********'],
  ['Cumhuriyet cum cumplir', 'Cumhuriyet *** cumplir'],
  ['assezfuck, assez ass', 'assez****, assez ***'],
  ['Вороги, porn', 'Вороги, ****'],
])('turns "%s" into "%s"', (text, masked) => {
  expect(censorProfanity(text)).toBe(masked);
});
