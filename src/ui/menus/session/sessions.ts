/*
 * Builds the session a game starts from, out of a chosen scenario, the tutorial's map or a save.
 * The functions only arrange the values they are given; nothing is loaded or checked here.
 */
import type { SaveMetadata } from '@/app/storage/SaveMetadata';
import type { GameSession, SavedGameState } from '@/server/session';
import { DIFFICULTY } from '@/simulation/kinds';
import type { MapConfiguration } from '@/simulation/scenario/MapConfiguration';
import type { ScenarioChoice } from '../scenarios/scenarioList';

/**
 * The chosen entry itself becomes `scenario`, and its document is passed on by reference, not
 * copied.
 */
export function sessionOfScenario(choice: ScenarioChoice, isSingleplayer: boolean): GameSession {
  return { isSingleplayer, difficulty: choice.difficulty, mapConfiguration: choice.mapConfiguration, scenario: choice };
}

/** `displayName` is what its saves are listed under. */
export function sessionOfTutorial(mapConfiguration: MapConfiguration, displayName: string): GameSession {
  return {
    map: 'world',
    isSingleplayer: true,
    isTutorial: true,
    difficulty: DIFFICULTY.EASY,
    mapConfiguration,
    scenario: { displayName },
  };
}

/**
 * Carries `saveData` where the other two carry a map configuration. A save without
 * `scenarioIsUserScenario` counts as a user scenario; only an explicit false does not.
 */
export function sessionOfSave(save: SaveMetadata, saveData: SavedGameState, isSingleplayer: boolean): GameSession {
  return {
    map: save.scenarioMap,
    isSingleplayer,
    difficulty: save.scenarioDifficulty,
    saveData,
    loadedCountryId: save.ownCountryId,
    scenario: {
      displayName: save.scenarioDisplayName,
      scenarioId: save.scenarioId || null,
      authorId: save.scenarioAuthorId ?? null,
      isUserScenario: save.scenarioIsUserScenario !== false,
    },
  };
}
