// The interface languages without their texts, for a page that wants to load one table only.

export interface Language {
  /** ISO 639-1 code. */
  id: LanguageId;
  /** BCP 47 tag that numbers and dates are formatted with. */
  locale: string;
  nativeName: string;
  /** Address of the picture beside the name. */
  flag: string;
}

const ROWS = [
  ['en', 'en-US', 'English', 'great_britain'],
  ['es', 'es-ES', 'Español', 'spain'],
  ['de', 'de-DE', 'Deutsch', 'germany'],
  ['fr', 'fr-FR', 'Français', 'france'],
  ['pl', 'pl-PL', 'Polski', 'poland'],
  ['pt', 'pt-BR', 'Português (Brasil)', 'brazil'],
  ['tr', 'tr-TR', 'Türkçe', 'turkey'],
  ['lt', 'lt-LT', 'Lietuvių', 'lithuania'],
  ['uk', 'uk-UA', 'Українська', 'ukraine'],
  ['zh', 'zh-CN', '简体中文', 'china'],
  ['ja', 'ja-JP', '日本語', 'japan'],
] as const;

export type LanguageId = (typeof ROWS)[number][0];

export const DEFAULT_LANGUAGE_ID = 'en';

/** In menu order. */
export const LANGUAGE_LIST: readonly Language[] = ROWS.map(([id, locale, nativeName, country]) => ({
  id,
  locale,
  nativeName,
  flag: `assets/sprites/ui/historicalFlags/${country}_modern.png`,
}));

export function isLanguageId(id: unknown): id is LanguageId {
  return LANGUAGE_LIST.some((language) => language.id === id);
}

/** The first of the device's preferred languages that the game speaks, else English. */
export function detectLanguageId(): LanguageId {
  if (typeof navigator === 'undefined') return DEFAULT_LANGUAGE_ID;
  const preferred = navigator.languages?.length ? navigator.languages : [navigator.language];
  const ids = preferred.filter((tag) => typeof tag === 'string').map((tag) => tag.toLowerCase().split(/[-_]/)[0]);
  return ids.find(isLanguageId) ?? DEFAULT_LANGUAGE_ID;
}
