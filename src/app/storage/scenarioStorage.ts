import { isRecord } from '@/simulation/foundations/values';
import type { MapConfiguration } from '@/simulation/scenario/MapConfiguration';
import { type ScenarioBackend, uniqueSuffix } from './backends';
import { platformStorage } from './platformStorage';

/** A scenario document with what storage and the online library know of it. Times are in ms since 1970. */
export interface StoredScenario extends MapConfiguration {
  /** Kept when the scenario is overwritten, published or downloaded again. */
  scenarioId?: string | null;
  authorId?: string | null;
  publishedAt?: number | null;
  savedAt?: number;
  downloadedAt?: number | null;
  lastPlayedAt?: number;
}

export type ListedScenario = StoredScenario & { saveName: string };

/** A scenario on its way out of the editor, which keeps events that the game would refuse. */
export interface DraftScenario extends Omit<StoredScenario, 'events'> {
  events?: { titleKey?: string; descriptionKey?: string; choices?: { labelKey?: string }[] }[];
}

interface StoredAs {
  saveName: string;
  scenarioId: string | null;
}

type Ownership = Pick<StoredScenario, 'authorId' | 'publishedAt' | 'downloadedAt'>;

/** What was neither published nor downloaded is the player's own, whichever account he had when he saved it. */
export const isDraft = ({ publishedAt, downloadedAt }: Ownership): boolean => !publishedAt && !downloadedAt;

/** Whether an account may replace the copy by work of its own. */
export const belongsTo = (accountId: string | null | undefined, stored: Ownership): boolean =>
  isDraft(stored) || !stored.authorId || stored.authorId === accountId;

const isStoredScenario = (value: unknown): value is StoredScenario => isRecord(value);
const isListedScenario = (value: unknown): value is ListedScenario =>
  isRecord(value) && typeof value.saveName === 'string';
const newSaveName = (): string => `scenario_${uniqueSuffix(4)}`;

/** When the copy last got a new content. */
export const changeTimeOf = ({ savedAt, downloadedAt }: Pick<StoredScenario, 'savedAt' | 'downloadedAt'>): number =>
  Math.max(savedAt ?? 0, downloadedAt ?? 0);

const recencyOf = (stored: StoredScenario): number => Math.max(changeTimeOf(stored), stored.lastPlayedAt ?? 0);

/** A version-4 UUID, also on pages that are not served securely and so lack `randomUUID`. */
export function generateUuid(): string {
  if (crypto.randomUUID) return crypto.randomUUID();
  const bytes = crypto.getRandomValues(new Uint8Array(16));
  bytes[6] = (bytes[6]! & 0x0f) | 0x40;
  bytes[8] = (bytes[8]! & 0x3f) | 0x80;
  const hex = Array.from(bytes, (byte) => byte.toString(16).padStart(2, '0')).join('');
  return hex.replace(/^(.{8})(.{4})(.{4})(.{4})/, '$1-$2-$3-$4-');
}

/** The loader passes over what is unsound in a stranger's document, so storing it must not fail on that either. */
const recordsIn = (list: unknown) => (Array.isArray(list) ? list.filter(isRecord) : []);

function stripEventKeys(record: DraftScenario): void {
  for (const event of recordsIn(record.events)) {
    delete event.titleKey;
    delete event.descriptionKey;
    for (const choice of recordsIn(event.choices)) delete choice.labelKey;
  }
}

/** Removes, in place, every reference to the string tables: a player's scenario shows the texts he wrote. */
export function prepareForUserExport(record: DraftScenario): void {
  stripEventKeys(record);
  for (const country of record.countries ?? []) {
    delete country.nameKey;
    delete country.nameOverrideKey;
  }
  for (const formable of record.formableCountries ?? []) delete formable.nameKey;
}

/** The keys are stripped from a copy, since the caller's document may be a built-in one. */
const copyOf = (record: DraftScenario): StoredScenario => JSON.parse(JSON.stringify(record));

/** The player's own scenarios: those he made, downloaded or published. */
export class ScenarioStorage {
  constructor(private readonly backend: ScenarioBackend) {}

  async saveScenario(
    mapConfiguration: DraftScenario,
    settings: Partial<StoredScenario>,
    existingName: string | null,
    authorId: string | null,
  ): Promise<StoredAs & { authorId: string | null }> {
    const existing = existingName ? await this.loadScenario(existingName) : null;
    if (existing && !belongsTo(authorId, existing)) {
      throw new Error('Cannot override a scenario owned by a different user');
    }
    const saveName = existingName || newSaveName();
    const scenarioId = existing?.scenarioId || generateUuid();
    const publishedAt = existing?.publishedAt ?? null;
    const record = copyOf({ ...settings, scenarioId, publishedAt, authorId, savedAt: Date.now(), ...mapConfiguration });
    prepareForUserExport(record);
    await this.backend.save(saveName, record);
    return { saveName, scenarioId, authorId };
  }

  /** With a name it replaces that copy, unless the player has worked on it: then his work stays beside it. */
  async saveDownloadedScenario(scenario: DraftScenario, existingName?: string | null): Promise<StoredAs> {
    if (existingName) await this.keepOwnWork(existingName);
    return this.storeFromLibrary(scenario, existingName);
  }

  /** Replaces the author's local copy by the one that the library has accepted. */
  async persistPublishedScenario(record: DraftScenario): Promise<StoredAs> {
    if (!record.scenarioId) throw new Error('persistPublishedScenario requires a scenarioId');
    record.publishedAt = Date.now();
    const localCopy = await this.findOwnCopy(record.scenarioId, record.authorId);
    return this.storeFromLibrary(record, localCopy?.saveName);
  }

  /** The copy that an account's new version of a scenario replaces. */
  async findOwnCopy(scenarioId: string, accountId?: string | null): Promise<ListedScenario | undefined> {
    return (await this.listScenarios()).find(
      (stored) => stored.scenarioId === scenarioId && belongsTo(accountId, stored),
    );
  }

  /** The most recently saved, downloaded or played first. */
  async listScenarios(): Promise<ListedScenario[]> {
    return (await this.backend.list()).filter(isListedScenario).sort((a, b) => recencyOf(b) - recencyOf(a));
  }

  async markScenarioPlayed(saveName: string | null | undefined): Promise<void> {
    if (!saveName) return;
    try {
      await this.backend.save(saveName, { ...(await this.loadScenario(saveName)), lastPlayedAt: Date.now() });
    } catch (error) {
      console.warn('Failed to mark scenario as played:', error);
    }
  }

  async loadScenario(saveName: string): Promise<StoredScenario> {
    const record = await this.backend.load(saveName);
    if (!isStoredScenario(record)) throw new Error('The stored data is not a scenario.');
    return record;
  }

  /** The built-in scenarios are made with the map, and no platform lets the editor write to them. */
  canSaveBuiltIn(): boolean {
    return false;
  }

  async listBuiltInScenarios(): Promise<ListedScenario[]> {
    return [];
  }

  async saveBuiltInScenario(): Promise<never> {
    throw new Error('Saving into the built-in scenarios is not available.');
  }

  deleteScenario(saveName: string): Promise<void> {
    return this.backend.delete(saveName);
  }

  private async keepOwnWork(existingName: string): Promise<void> {
    const stored = (await this.listScenarios()).find((scenario) => scenario.saveName === existingName);
    if (!stored?.savedAt) return;
    const saveName = newSaveName();
    const asDraft = { saveName, scenarioId: generateUuid(), publishedAt: null, downloadedAt: null };
    await this.backend.save(saveName, { ...stored, ...asDraft });
  }

  private async storeFromLibrary(scenario: DraftScenario, existingName?: string | null): Promise<StoredAs> {
    const saveName = existingName || newSaveName();
    const record = copyOf({ ...scenario, downloadedAt: Date.now() });
    stripEventKeys(record);
    await this.backend.save(saveName, record);
    return { saveName, scenarioId: scenario.scenarioId ?? null };
  }
}

export const scenarioStorage = new ScenarioStorage(platformStorage.scenarios);
