export const MIN_SEARCH_QUERY_LENGTH = 3;
export const MIN_NON_LATIN_SEARCH_QUERY_LENGTH = 2;
export const MAX_SEARCH_QUERY_LENGTH = 60;
export const MAX_SEARCH_TOKENS = 5;

const NON_LATIN_LETTER = /(?!\p{Script=Latin})\p{L}/u;

/** The search that a text asks for, or null when it is too short to be one. */
export function normalizeSearchQuery(value: unknown): { phrase: string; tokens: string[] } | null {
  if (typeof value !== 'string') return null;
  const phrase = value
    .normalize('NFC')
    .toLowerCase()
    .replace(/[\p{Cc}\s]+/gu, ' ')
    .trim()
    .slice(0, MAX_SEARCH_QUERY_LENGTH);
  const shortest = NON_LATIN_LETTER.test(phrase) ? MIN_NON_LATIN_SEARCH_QUERY_LENGTH : MIN_SEARCH_QUERY_LENGTH;
  if (phrase.length < shortest) return null;
  return { phrase, tokens: phrase.split(' ').filter(Boolean).slice(0, MAX_SEARCH_TOKENS) };
}
