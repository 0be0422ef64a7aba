/*
 * Checks the text helpers, language detection, the English table and the wording of durations. The
 * table is loaded once and shared, so a case that needs other words spreads it into a new object
 * and leaves the shared one as it was.
 */
import { afterEach, describe, expect, it, vi } from 'vitest';
import { formatMonthsDuration } from './durations';
import { findTextOrDefault } from './englishDefaults';
import { detectLanguageId } from './languageList';
import { getEnglishStrings } from './languages';
import { fillText, segmentText, splitText } from './placeholders';
import { findText } from './StringTable';

const english = getEnglishStrings();

describe('placeholders', () => {
  // Values that look like placeholders or replacement patterns must come out unread, and 0 counts
  // as a value while the absent second one leaves "{1}" standing.
  it.each([
    ['{1} before {0}', ['a', 'b'], 'b before a'],
    ['{0} attacks {1}', ['{1}', '$&'], '{1} attacks $&'],
    ['{0} of {1}', [0], '0 of {1}'],
  ])('fills %j with %j', (text, values, expected) => {
    expect(fillText(text, ...values)).toBe(expected);
  });

  it('splits around one placeholder, or puts the whole text first', () => {
    expect(splitText('costs {0} for {1} days', 1)).toEqual({ before: 'costs {0} for ', after: ' days' });
    expect(splitText('Declared War on ')).toEqual({ before: 'Declared War on ', after: '' });
  });

  it('makes chips of countries and drops a placeholder without a value', () => {
    const country = { id: 10 };
    expect(segmentText('{1} gains {0}{2}!', [5, country])).toEqual([
      { country },
      { text: ' gains ' },
      { text: '5' },
      { text: '!' },
    ]);
  });
});

describe('languages', () => {
  // Puts the real navigator back, so that a stubbed device does not reach later tests.
  afterEach(() => {
    vi.unstubAllGlobals();
  });

  // "nb" is not in the list, so "DE_at", lowercased and cut at the underscore, gives "de". An
  // empty list falls back to the single language.
  it.each([
    [{ languages: ['nb-NO', 'DE_at', 'en-US'] }, 'de'],
    [{ languages: [], language: 'de-DE' }, 'de'],
    [{ languages: ['sv-SE'] }, 'en'],
    [{}, 'en'],
  ])('detects the language of %j', (device, expected) => {
    vi.stubGlobal('navigator', device);
    expect(detectLanguageId()).toBe(expected);
  });
});

describe('the English table', () => {
  it('numbers the placeholders of every text from 0 without a gap, and has no empty text', () => {
    const faulty = Object.entries(english).filter(([key, text]) => {
      // A repeated number is a fault too: 0, 0 puts 0 at position 1.
      const numbers = [...text.matchAll(/\{(\d)\}/g)].map((match) => Number(match[1])).sort();
      return !findText(english, key) || numbers.some((number, position) => number !== position);
    });
    expect(faulty).toEqual([]);
  });

  it('knows no text for a stored key that only objects in general have', () => {
    expect(findText(english, 'constructor')).toBeUndefined();
  });

  it('stands in for one of the few texts that a mod must not leave empty', () => {
    expect(findTextOrDefault({ ...english, confirmYes: '' }, 'confirmYes')).toBe('Yes');
    expect(findTextOrDefault({ ...english, confirmYes: 'Ja' }, 'confirmYes')).toBe('Ja');
  });

  it('words durations', () => {
    const words = { ...english, yearSingular: 'year', yearPlural: 'years', monthSingular: 'month' };
    expect([0, 12, 25].map((months) => formatMonthsDuration(words, months))).toEqual(['', '1 year', '2 years 1 month']);
  });
});
