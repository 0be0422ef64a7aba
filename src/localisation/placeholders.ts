/**
 * The ways in which "{0}", "{1}", ... in a text are filled. Values go in by number, never by position, and are
 * never read again: "$&" or "{1}" in a name is just a name.
 */

const PLACEHOLDER = /\{(\d+)\}/g;

/** Replaces each placeholder by its value. One without a value is left standing. */
export function fillText(text: string, ...values: (string | number | undefined)[]): string {
  return text.replace(PLACEHOLDER, (placeholder, index: string) => String(values[Number(index)] ?? placeholder));
}

/**
 * The pieces before and after one placeholder, for a reader that draws something of its own between them.
 * Without that placeholder the whole text comes before, which is how a news line stands between its two countries.
 */
export function splitText(text: string, index = 0): { before: string; after: string } {
  const placeholder = `{${index}}`;
  const at = text.indexOf(placeholder);
  if (at < 0) return { before: text, after: '' };
  return { before: text.slice(0, at), after: text.slice(at + placeholder.length) };
}

export type TextSegment<Country> = { text: string; country?: undefined } | { country: Country; text?: undefined };

/** Cuts a text into plain pieces and country chips. A placeholder without a value yields nothing. */
export function segmentText<Country extends object>(
  text: string,
  values: readonly (string | number | Country | null | undefined)[],
): TextSegment<Country>[] {
  return text.split(PLACEHOLDER).flatMap((piece, position): TextSegment<Country>[] => {
    const isPlaceholder = position % 2 === 1;
    const value = isPlaceholder ? values[Number(piece)] : piece;
    if (value === undefined || value === null || value === '') return [];
    return [typeof value === 'object' ? { country: value } : { text: String(value) }];
  });
}
