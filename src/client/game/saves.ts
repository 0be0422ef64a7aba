import { showErrorToast } from '@/app/components/toasts';
import { errorText } from '@/app/formatting/errorText';
import { dispatchModEvent } from '@/app/mods/modEvents';
import { uniqueSuffix } from '@/app/storage/backends';
import type { SaveOutcome } from '@/app/storage/SaveMetadata';
import { saveManager } from '@/app/storage/saveManager';
import type { SavedGameState } from '@/server/session';
import { gameConfig } from '@/simulation/config/gameConfig';
import { getShownDate } from '@/simulation/maths/time';
import type { ClientGame } from './ClientGame';

/** Of a player whose game is over, with a storage that does not answer. Any phone saves faster. */
const FAREWELL_PATIENCE_MS = 20_000;

export interface AutosaveState {
  /** The game's month at the last check, as 12 x year + month. */
  lastMonth: number | null;
  isAutoSaving: boolean;
  /** Whether the player knows of a failure that may last as long as the game. */
  isFailureShown: boolean;
  /** Each run of the game replaces only its own autosaves. */
  sessionId: string;
}

export function createAutosaveState(): AutosaveState {
  return { lastMonth: null, isAutoSaving: false, isFailureShown: false, sessionId: uniqueSuffix(6) };
}

/** The world is written down and packed at once; compressing and storing it go on beside the game. */
export class Saves {
  /** It shares records with the world, so it has to be packed before the next tick. */
  getSerializedGameStateForSave(this: ClientGame): SavedGameState {
    const session = {
      gameState: this.$store.state.gameState,
      timeElapsed: this.serverElapsedTime,
      difficulty: gameConfig.difficulty,
      allowCustomPuppets: gameConfig.creatingCustomPuppetsAllowed,
    };
    const world = this.gameProcessor.serializeFullGameState(session, true);
    return { ...world, playerArmyState: this.armyController.getSerializedArmyState() };
  }

  /** Returns the present month. */
  rememberAutosaveMonth(this: ClientGame): number {
    const { gameTickCounter, startDateMs } = this.gameProcessor;
    const date = getShownDate(gameTickCounter, startDateMs);
    this._autosaveState.lastMonth = 12 * date.getUTCFullYear() + date.getUTCMonth();
    return this._autosaveState.lastMonth;
  }

  checkAutosave(this: ClientGame): void {
    const { isAutoSaving, lastMonth } = this._autosaveState;
    if (isAutoSaving || this.gameProcessor.gameSpeed === 0) return;
    const month = this.rememberAutosaveMonth();
    if (lastMonth === null || month === lastMonth) return;
    const dueIntervals = gameConfig.autosaveIntervalMonths.filter((interval) => month % interval === 0);
    if (dueIntervals.length > 0) void this.performAutosave(dueIntervals);
  }

  performAutosave(this: ClientGame, intervalsInMonths: readonly number[]): Promise<void> {
    return writeAutosaves(
      this,
      intervalsInMonths.map((months) => `${months}mo`),
    );
  }

  /** When others have taken the game over. Its type is its own, so that it deletes no autosave and none deletes it. */
  async saveLastCopy(this: ClientGame): Promise<void> {
    const patience = new Promise<void>((resolve) => setTimeout(resolve, FAREWELL_PATIENCE_MS));
    await Promise.race([writeAutosaves(this, ['last']), patience]);
  }

  async manualSaveGame(this: ClientGame, replacedName: string | null, report?: (outcome: SaveOutcome) => void) {
    let outcome: SaveOutcome;
    try {
      const state = this.getSerializedGameStateForSave();
      const metadata = await saveManager.saveGame(state, this.gameProcessor, this.$store, replacedName);
      dispatchModEvent('onClientGameSaved', { metadata, isAutosave: false });
      outcome = { success: true, metadata };
    } catch (error) {
      console.error('Save failed:', error);
      outcome = { success: false, error: errorText(error), isOutOfSpace: saveManager.isOutOfSpaceError(error) };
    }
    report?.(outcome);
  }
}

async function writeAutosaves(game: ClientGame, types: readonly string[]): Promise<void> {
  const { _autosaveState: autosave, gameProcessor, $store } = game;
  autosave.isAutoSaving = true;
  try {
    for (const type of types) {
      const state = game.getSerializedGameStateForSave();
      const metadata = await saveManager.autosave(state, gameProcessor, $store, type, autosave.sessionId);
      dispatchModEvent('onClientGameSaved', { metadata, isAutosave: true });
    }
  } catch (error) {
    console.error('Autosave failed:', error);
    const { saveMenuSaveFailed, saveMenuSaveFailedMsg, saveMenuOutOfSpaceMsg } = $store.state.localizedStrings;
    if (saveManager.isOutOfSpaceError(error)) showErrorToast(saveMenuSaveFailed, saveMenuOutOfSpaceMsg);
    else if (!autosave.isFailureShown) {
      autosave.isFailureShown = true;
      showErrorToast(saveMenuSaveFailed, saveMenuSaveFailedMsg + errorText(error));
    }
  } finally {
    autosave.isAutoSaving = false;
  }
}
