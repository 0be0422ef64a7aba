// The form of a language file: one table as a script of its own. The build writes them, and the launcher loads one.

import type { LanguageId } from './languageList';
import type { StringTable } from './StringTable';

/** The file number names the file, and the registration number the table inside it. */
export const LANGUAGE_FILES: Record<LanguageId, { fileNumber: number; registrationNumber: number }> = {
  en: { fileNumber: 361, registrationNumber: 23361 },
  es: { fileNumber: 894, registrationNumber: 1894 },
  de: { fileNumber: 625, registrationNumber: 83625 },
  fr: { fileNumber: 774, registrationNumber: 53774 },
  pl: { fileNumber: 630, registrationNumber: 26630 },
  pt: { fileNumber: 582, registrationNumber: 11582 },
  tr: { fileNumber: 124, registrationNumber: 12124 },
  lt: { fileNumber: 786, registrationNumber: 98786 },
  uk: { fileNumber: 118, registrationNumber: 15118 },
  zh: { fileNumber: 112, registrationNumber: 58112 },
  ja: { fileNumber: 631, registrationNumber: 55631 },
};

type TableFactory = (module: { exports?: StringTable }) => void;
type LoadedFile = [fileNumbers: number[], factories: Record<number, TableFactory | undefined>];

declare global {
  /** Every language file that the page evaluates appends itself here, and does nothing else. */
  var kestrovaLoadedFiles: LoadedFile[] | undefined;
}

/** Relative to the page. */
export function languageFilePath(id: LanguageId): string {
  return `languages/${LANGUAGE_FILES[id].fileNumber}.js`;
}

export function writeLanguageFile(id: LanguageId, table: StringTable): string {
  const { fileNumber, registrationNumber } = LANGUAGE_FILES[id];
  const factory = `(module) => { module.exports = ${JSON.stringify(table)}; }`;
  return `(globalThis.kestrovaLoadedFiles ??= []).push([[${fileNumber}], { ${registrationNumber}: ${factory} }]);\n`;
}

/** The table of a language whose file the page has evaluated. */
export function takeLoadedTable(id: LanguageId): StringTable {
  const { registrationNumber } = LANGUAGE_FILES[id];
  const module: { exports?: StringTable } = {};
  for (const [, factories] of globalThis.kestrovaLoadedFiles ?? []) factories[registrationNumber]?.(module);
  if (!module.exports) throw new Error(`${languageFilePath(id)} holds no table`);
  return module.exports;
}
