import { markRaw } from 'vue';
import type { StoredScenario } from '@/app/storage/scenarioStorage';
import type { StringTable } from '@/localisation/StringTable';
import type { PublishedScenarioEntry } from '@/server/protocol/library';
import type { Difficulty } from '@/simulation/kinds';
import type { MapConfiguration } from '@/simulation/scenario/MapConfiguration';

/** One scenario as the lists, the details dialog and the start of a game see it. */
export interface ScenarioListEntry {
  id: string;
  /** The document itself, shared and never copied. */
  mapConfiguration: MapConfiguration;
  displayName: string;
  shortDescription: string;
  longDescription: string;
  author: string;
  authorId: string | null;
  startingYear: number | null;
  scenarioId: string | null;
  isUserScenario: boolean;
  scenarioVersion: number | null;
  /** The storage key of a custom scenario. */
  saveName: string | null;
  publishedAt: number | null;
  downloadedAt: number | null;
  savedAt: number | null;
  /** The library has a later version. */
  updateAvailable: boolean;
  /** Only the built-in scenarios have a picture. */
  thumbnailImage?: string;
}

export type ScenarioChoice = ScenarioListEntry & { difficulty: Difficulty };

/** What a row or a dialog can show: an entry of a list, a stored scenario or a published one. */
export type ShownScenario = Partial<
  ScenarioListEntry & Pick<PublishedScenarioEntry, 'ratingAvg' | 'ratingCount' | 'downloadsTotal'>
>;

export function isHeldLocally(entry: ScenarioListEntry | PublishedScenarioEntry | null): entry is ScenarioListEntry {
  return entry !== null && 'mapConfiguration' in entry;
}

/** Kept raw, so that the document never ends up in reactive state by way of its entry. */
export function buildScenarioListEntry(
  id: string,
  scenario: StoredScenario & { saveName?: string },
  overrides: Partial<ScenarioListEntry> = {},
): ScenarioListEntry {
  return markRaw({
    id,
    mapConfiguration: scenario,
    displayName: scenario.displayName || 'Untitled',
    shortDescription: scenario.shortDescription ?? '',
    longDescription: scenario.longDescription ?? '',
    author: scenario.author ?? '',
    authorId: scenario.authorId || null,
    startingYear: scenario.startingYear || null,
    scenarioId: scenario.scenarioId || null,
    isUserScenario: scenario.isUserScenario !== false,
    scenarioVersion: scenario.scenarioVersion || null,
    saveName: scenario.saveName ?? null,
    publishedAt: scenario.publishedAt || null,
    downloadedAt: scenario.downloadedAt || null,
    savedAt: scenario.savedAt || null,
    updateAvailable: false,
    ...overrides,
  });
}

export function scenarioPictureUrl(thumbnailImage: string): string {
  return `assets/sprites/ui/scenarioPics/${thumbnailImage}.jpg`;
}

const BUILT_IN = [
  { id: 'europe_1936', file: 'builtInScenario1936', texts: 'scenarioWorld1936', thumbnailImage: '1936' },
  { id: 'modern', file: 'builtInScenarioModernDay', texts: 'scenarioModernDay', thumbnailImage: '2010' },
] as const;

export type BuiltInScenario = (typeof BUILT_IN)[number] & { scenario: MapConfiguration };

async function fetchBuiltIn(row: (typeof BUILT_IN)[number]): Promise<BuiltInScenario> {
  const response = await fetch(`assets/world/${row.file}.json`);
  if (!response.ok) throw new Error(`${response.url} answered ${response.status}`);
  return markRaw({ ...row, scenario: await response.json() });
}

let builtInScenarios: Promise<BuiltInScenario[]> | null = null;

/** Fetched once for the life of the page, or again after a failure. */
export function loadBuiltInScenarios(): Promise<BuiltInScenario[]> {
  builtInScenarios ??= Promise.all(BUILT_IN.map(fetchBuiltIn)).catch((error) => {
    builtInScenarios = null;
    throw error;
  });
  return builtInScenarios;
}

/** The built-in scenarios speak the language of the interface. */
export function builtInEntry(
  { id, scenario, texts, thumbnailImage }: BuiltInScenario,
  strings: StringTable,
): ScenarioListEntry {
  return buildScenarioListEntry(id, scenario, {
    displayName: strings[`${texts}DisplayName`],
    shortDescription: strings[`${texts}ShortDescription`],
    longDescription: strings[`${texts}LongDescription`],
    thumbnailImage,
  });
}
