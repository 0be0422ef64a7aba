// The game page carries every table, so that a change of language needs no download and mods can add to any.

import { LANGUAGE_LIST, type Language, type LanguageId } from './languageList';
import type { StringTable, TextKey } from './StringTable';
import de from './texts/de.json';
import en from './texts/en.json';
import es from './texts/es.json';
import fr from './texts/fr.json';
import ja from './texts/ja.json';
import lt from './texts/lt.json';
import pl from './texts/pl.json';
import pt from './texts/pt.json';
import tr from './texts/tr.json';
import uk from './texts/uk.json';
import zh from './texts/zh.json';

export interface LanguageEntry extends Language {
  strings: StringTable;
}

/** A name for the compiler's error, which then says whose table lacks a text. */
type TableOf<_Id extends LanguageId> = { [Key in TextKey]: string };

const TABLES: { [Id in LanguageId]: TableOf<Id> } = { en, es, de, fr, pl, pt, tr, lt, uk, zh, ja };

/** The interface languages, in menu order. */
export const LANGUAGES: LanguageEntry[] = LANGUAGE_LIST.map((language) => ({
  ...language,
  strings: TABLES[language.id],
}));

/** The language with exactly this id, else English, which comes first. */
export function getLanguage(id?: string | null): LanguageEntry {
  return LANGUAGES.find((language) => language.id === id) ?? LANGUAGES[0]!;
}

export function getEnglishStrings(): StringTable {
  return en;
}
