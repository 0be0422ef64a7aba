/*
 * Pins exact results of the shared helpers for random draws, hashing, 32-bit rounding and colours,
 * then checks event delivery, text cleaning and JSON comparison. The numeric cases compare
 * exactly, without tolerance, because participants must agree to the last bit.
 */
import MurmurHash3 from 'imurmurhash';
import { describe, expect, it } from 'vitest';
import { sanitizeIdentifier } from '../content/contentLimits';
import { normalizeSearchQuery } from '../content/searchQueryRules';
import {
  blendColors,
  clampColor,
  darkenColorByAmount,
  generatePuppetColor,
  hexStringToNumber,
  rgbToHsl,
  shiftHue,
} from '../maths/colorUtils';
import { detMat } from '../maths/detMat';
import { hashTexts } from '../maths/hash';
import { createRandom } from '../maths/random';
import { Emitter } from './Emitter';
import { deepEqualsJsonValue } from './values';

describe('what every participant must compute alike', () => {
  it('draws the fixed stream, and takes it up again from a count of draws', () => {
    const random = createRandom('hello.');
    expect(random.quick()).toBe(0.9282578795682639);
    // The count is read before the right-hand `quick()` runs, so both sides yield the second draw.
    expect(createRandom('hello.', random.drawCount).quick()).toBe(random.quick());
  });

  it('hashes texts as if they were joined', () => {
    expect(hashTexts(['abc'])).toBe(3017643002);
    const pieces = ['', '7', '{"id":12,"name":"Lodz"}', 'Ł', 'ódź 東京 and more', 'ab', '한', 'plain again', '🏳'];
    for (let from = 0; from < pieces.length; from++) {
      // Starting `to` at `from` includes the empty run, and the shifting starts put multi-byte
      // characters at different offsets in the hash.
      for (let to = from; to <= pieces.length; to++) {
        const texts = pieces.slice(from, to);
        expect(hashTexts(texts), texts.join('|')).toBe(new MurmurHash3(texts.join('')).result());
      }
    }
  });

  it('rounds results to 32 bits', () => {
    // 32-bit floats near 16777219 are 2 apart, so it becomes 16777220. The half in -2.5 rounds
    // upwards, to -2.
    expect([detMat.max(0.1, 0.2), detMat.floor(16777219), detMat.round(-2.5), detMat.clamp(5, 9, 1)]).toEqual([
      0.20000000298023224, 16777220, -2, 1,
    ]);
  });

  // Channels are capped singly: 0xf0 * 1.15 is 276, hence 0xff. `shiftHue` counts in hundredths of
  // the circle, so 50 turns red into cyan, whereas `rgbToHsl` gives degrees.
  it.each([
    [darkenColorByAmount(0x808080, 0.65), 0x535353],
    [darkenColorByAmount(0xf0f0f0, 1.15), 0xffffff],
    [blendColors(0xff0000, 0x0000ff, 0.5), 0x800080],
    [shiftHue(0xff0000, 50), 0x00ffff],
    [clampColor(0x1234567), 0xff4567],
    [clampColor(Number.NaN), 0],
    [hexStringToNumber(' #00ff00 '), 0x00ff00],
    [rgbToHsl(255, 128, 0).h, 30.11764705882353],
    [generatePuppetColor(0xff0000, 1), 0xe54c2e],
  ])('mixes colour %#', (actual, expected) => expect(actual).toBe(expected));
});

it('delivers an event to the handlers that were there when it began, the general ones last', () => {
  const emitter = new Emitter<{ bell: number }>();
  const heard: string[] = [];
  const second = () => heard.push('second');
  emitter.on('*', (name, count) => heard.push(`${name} ${count}`));
  // Removal replaces the list, so the first emission still reaches `second` from the old one; the
  // second emission does not.
  emitter.on('bell', () => emitter.off('bell', second));
  emitter.on('bell', second);
  emitter.emit('bell', 1);
  emitter.emit('bell', 2);
  expect(heard).toEqual(['second', 'bell 1', 'bell 2']);
});

it('cleans what players type', () => {
  expect(sanitizeIdentifier('Łódź uprising_2!')).toBe('Łódźuprising_2');
  expect(normalizeSearchQuery('  Cold\tWAR  a b c d')).toEqual({
    phrase: 'cold war a b c d',
    tokens: ['cold', 'war', 'a', 'b', 'c'],
  });
  // Length alone does not decide: both queries have two characters, yet only the Latin one is
  // refused.
  expect([normalizeSearchQuery('ww'), normalizeSearchQuery('日本')?.tokens]).toEqual([null, ['日本']]);
});

it('compares JSON values by structure', () => {
  expect(deepEqualsJsonValue({ a: [1], b: null }, { b: null, a: [1] })).toBe(true);
  // Both sides have one key and read undefined for it, so only the check for an own key tells them
  // apart.
  expect(deepEqualsJsonValue({ a: undefined }, { b: undefined })).toBe(false);
  expect(deepEqualsJsonValue([], {})).toBe(false);
});
