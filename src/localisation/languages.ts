import type { StringTable } from './StringTable';
import english from './texts/en.json';

export interface LanguageEntry {
  /** ISO 639-1 code. */
  id: string;
  /** BCP 47 tag that numbers and dates are formatted with. */
  locale: string;
  nativeName: string;
  /** Address of the picture beside the name. */
  flag: string;
  strings: StringTable;
}

export const DEFAULT_LANGUAGE_ID = 'en';

const ENGLISH: LanguageEntry = {
  id: DEFAULT_LANGUAGE_ID,
  locale: 'en-US',
  nativeName: 'English',
  flag: 'assets/sprites/ui/historicalFlags/great_britain_modern.png',
  strings: english,
};

/** The interface languages, in menu order. */
export const LANGUAGES: LanguageEntry[] = [ENGLISH];

/** The language with exactly this id, else English. */
export function getLanguage(id?: string | null): LanguageEntry {
  return LANGUAGES.find((language) => language.id === id) ?? ENGLISH;
}

export function getEnglishStrings(): StringTable {
  return ENGLISH.strings;
}

/** The first of the device's preferred languages that the game speaks, else English. */
export function detectLanguageId(): string {
  if (typeof navigator === 'undefined') return DEFAULT_LANGUAGE_ID;
  const preferred = navigator.languages?.length ? navigator.languages : [navigator.language];
  const ids = preferred.filter((tag) => typeof tag === 'string').map((tag) => tag.toLowerCase().split(/[-_]/)[0]);
  return ids.find((id) => LANGUAGES.some((language) => language.id === id)) ?? DEFAULT_LANGUAGE_ID;
}
