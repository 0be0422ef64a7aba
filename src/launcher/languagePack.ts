/*
 * Gets the texts of one language by adding a script element to the page and then taking the table
 * that the script has left behind. loadLanguagePack chooses the language and falls back to the
 * default one once, while loadLanguageFile does the loading for both attempts.
 */
import { loadStartingLanguageId } from '@/app/store/settings';
import { languageFilePath, takeLoadedTable } from '@/localisation/languageFiles';
import { DEFAULT_LANGUAGE_ID, type LanguageId } from '@/localisation/languageList';
import type { StringTable } from '@/localisation/StringTable';

export interface LanguagePack {
  languageId: LanguageId;
  strings: StringTable;
}

/** The language that the game would start in, or English if that one's file cannot be loaded. */
export async function loadLanguagePack(): Promise<LanguagePack> {
  const wanted = loadStartingLanguageId();
  try {
    return await loadLanguageFile(wanted);
  } catch (error) {
    // With the default language itself failing there is nothing left to try, so the caller gets
    // the error.
    if (wanted === DEFAULT_LANGUAGE_ID) throw error;
    console.warn('[language] Going on in English:', error);
    return loadLanguageFile(DEFAULT_LANGUAGE_ID);
  }
}

async function loadLanguageFile(languageId: LanguageId): Promise<LanguagePack> {
  const src = languageFilePath(languageId);
  // A script's load event comes after it has run, so the table can be taken only once this promise
  // has resolved.
  await new Promise((onload, reject) => {
    const onerror = () => reject(new Error(`Could not load ${src}`));
    document.head.append(Object.assign(document.createElement('script'), { src, onload, onerror }));
  });
  return { languageId, strings: takeLoadedTable(languageId) };
}
