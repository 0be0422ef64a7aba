import type english from './texts/en.json';

export type TextKey = keyof typeof english;

/** One language's texts. They are plain text, never markup, and blanks at their ends belong to them. */
export type StringTable = Record<TextKey, string>;

type AnyTexts = Readonly<Record<string, string | undefined>>;

/**
 * The text of a key that is built from an id or stored in a record, which the table need not know.
 * An empty text, or one that only repeats its key, counts as absent.
 */
export function findText(strings: AnyTexts, key: string | null | undefined): string | undefined {
  if (!key || !Object.hasOwn(strings, key)) return undefined;
  const text = strings[key];
  return text && text !== key ? text : undefined;
}
