/*
 * Saves, lists, loads and deletes games by joining a backend, which keeps bytes under a name, to a
 * codec, which turns a state into bytes. A save is described first, then compressed and stored,
 * and what it replaces is cleared away last. Loading runs the same path backwards and checks the
 * shape of the result. A failed write reaches the caller in every case, but is reported as a crash
 * only if space was not the cause.
 */
import type { SavedGameState } from '@/server/session';
import { isRecord } from '@/simulation/foundations/values';
import type { GameProcessor } from '@/simulation/GameProcessor';
import { getShownDate } from '@/simulation/maths/time';
import { gameVersion } from '@/simulation/version';
import { errorText } from '../formatting/errorText';
import { reportCrash } from '../reporting/crashReporter';
import type { Store } from '../store/store';
import { type SaveBackend, uniqueSuffix } from './backends';
import { platformStorage } from './platformStorage';
import { isSaveMetadata, type SaveMetadata } from './SaveMetadata';
import type { SaveCodec } from './saveFormat';
import { findUncloneablePath } from './uncloneablePath';
import { WorkerCodec } from './workerCodec';

type SavedWorld = Pick<GameProcessor, 'gameId' | 'gameTickCounter' | 'startDateMs'>;

/**
 * Reads the world and the store without awaiting anything, so the description belongs to the same
 * tick as the state that is compressed right after it.
 */
function describeSave(kind: 'save' | 'autosave', world: SavedWorld, store: Store): SaveMetadata {
  const { gameSession, ownCountryData: country, modHash } = store.state;
  const scenario = gameSession?.scenario;
  // An empty display name also falls through to the id, and an empty id to "unknown".
  const scenarioDisplayName = scenario?.displayName || scenario?.id || 'unknown';
  const ownCountryName = country.name || 'Unknown';
  return {
    scenarioMap: gameSession?.map || 'unknown',
    scenarioDisplayName,
    scenarioDifficulty: gameSession?.difficulty ?? null,
    scenarioId: scenario?.scenarioId ?? null,
    scenarioAuthorId: scenario?.authorId ?? null,
    scenarioIsUserScenario: scenario?.isUserScenario !== false,
    ownCountryName,
    ownCountryId: country.id ?? null,
    ownCountryFlag: country.flagData ? { flagData: { ...country.flagData } } : null,
    gameDate: getShownDate(world.gameTickCounter, world.startDateMs).toISOString(),
    gameTick: world.gameTickCounter,
    gameId: world.gameId,
    version: gameVersion,
    modHash,
    saveName: `${kind}_${world.gameId}_${uniqueSuffix(6)}`,
    savedAt: Date.now(),
    title: `${ownCountryName} - ${scenarioDisplayName}`,
  };
}

/** Enough to tell a world from some other file. A world that is broken further in fails when it is rebuilt. */
function isSavedGameState(value: unknown): value is SavedGameState {
  if (!isRecord(value) || !Array.isArray(value.countries)) return false;
  // A world needs at least one country, while its list of provinces may be empty.
  return value.countries.length > 0 && Array.isArray(value.provinces);
}

/** A save is never changed in place: the new one is stored under a new name, and only then the old one is deleted. */
export class SaveManager {
  constructor(
    private readonly backend: SaveBackend,
    private readonly codec: SaveCodec,
  ) {}

  async saveGame(state: object, world: SavedWorld, store: Store, replacedName?: string | null): Promise<SaveMetadata> {
    const metadata = describeSave('save', world, store);
    await this.store(metadata, state);
    if (replacedName) await this.deleteSave(replacedName).catch(warnOfLeftover);
    return metadata;
  }

  /** Each run of the client game keeps one autosave of each type. */
  async autosave(
    state: object,
    world: SavedWorld,
    store: Store,
    autosaveType: string,
    autosaveSessionId: string,
  ): Promise<SaveMetadata> {
    const metadata = { ...describeSave('autosave', world, store), autosaveType, autosaveSessionId };
    await this.store(metadata, state);
    await this.deleteEarlierAutosaves(metadata).catch(warnOfLeftover);
    return metadata;
  }

  /** Newest first. */
  async listSaves(): Promise<SaveMetadata[]> {
    const saves = (await this.backend.listSaves()).filter(isSaveMetadata);
    return saves
      .map((save) => ({ ...save, isIncompatible: this.isSaveIncompatible(save) }))
      .sort((a, b) => (b.savedAt || 0) - (a.savedAt || 0));
  }

  async loadSave(saveName: string): Promise<SavedGameState> {
    const state = await this.codec.decompress(await this.backend.load(saveName));
    // Decompressing proves only that the bytes are intact, not that they hold a world.
    if (!isSavedGameState(state)) throw new Error('The saved data is not a game.');
    return state;
  }

  deleteSave(saveName: string): Promise<void> {
    return this.backend.deleteSave(saveName);
  }

  /**
   * Only the very same version is compatible. Missing metadata or a missing version counts as
   * incompatible.
   */
  isSaveIncompatible(metadata: { version?: string } | null | undefined): boolean {
    return metadata?.version !== gameVersion;
  }

  haveModsChanged(metadata: { modHash?: unknown }, currentModHash: string | null): boolean {
    // Anything but text counts as no mods. A save without a hash matches a current null, while
    // "abc" against null is a change.
    return (typeof metadata.modHash === 'string' ? metadata.modHash : null) !== currentModHash;
  }

  isOutOfSpaceError(error: unknown): boolean {
    // Both parts are searched, since a full disk shows as ENOSPC in the message of a file error,
    // and a full browser store in the name of its error. A thrown value that is no record is
    // turned into text first.
    const { name, message } = isRecord(error) ? error : { name: '', message: errorText(error) };
    return /ENOSPC|QuotaExceededError/.test(`${name} ${message}`);
  }

  /** Nothing may be awaited on the way to the codec: the state is good only until the world's next tick. */
  private async store(metadata: SaveMetadata, state: object): Promise<void> {
    try {
      // The compression is finished before the backend is called, so a state that cannot be packed
      // leaves nothing behind in storage.
      await this.backend.save(metadata.saveName, metadata, await this.codec.compress(state));
    } catch (error) {
      if (!this.isOutOfSpaceError(error)) reportFailedSave(error, state);
      throw error;
    }
  }

  private async deleteEarlierAutosaves(latest: SaveMetadata): Promise<void> {
    // The latest autosave is already stored and so is in this list; it is spared by its name. A
    // new "6mo" autosave removes earlier "6mo" ones of its session, but not a "last" one or those
    // of other sessions. If a deletion fails the loop ends, and the next autosave of the series
    // tries the rest again.
    for (const save of await this.listSaves()) {
      const isSameSeries =
        save.autosaveSessionId === latest.autosaveSessionId && save.autosaveType === latest.autosaveType;
      if (isSameSeries && save.saveName !== latest.saveName) await this.deleteSave(save.saveName);
    }
  }
}

function reportFailedSave(error: unknown, state: object): void {
  // The packer throws this error when it meets a function. The state is searched for the culprit
  // only then; for other errors the path stays undefined in the report.
  const isUncloneable = isRecord(error) && error.name === 'DataCloneError';
  const uncloneablePath = isUncloneable ? findUncloneablePath(state) : undefined;
  if (isUncloneable) console.error('[saveManager] First uncloneable path:', uncloneablePath);
  reportCrash(error, { extra: { uncloneablePath } });
}

/** The new save is safe by now: an old one that will not go does not make it a failure. */
function warnOfLeftover(error: unknown): void {
  console.warn('[saveManager] Could not delete the replaced save:', error);
}

export const saveManager = new SaveManager(platformStorage.saves, new WorkerCodec());
