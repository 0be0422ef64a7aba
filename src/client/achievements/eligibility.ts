/*
 * Decides whether a game may unlock achievements and, if not, names a single reason. The reasons
 * are the keys of the text table, so a new one cannot be returned before it has a text to show.
 */
import type { TextKey } from '@/localisation/StringTable';
import { DIFFICULTY, type Difficulty } from '@/simulation/kinds';

/**
 * `satisfies` checks the values yet keeps the literal keys; a plain `Record` annotation would
 * widen the reason type to string.
 */
export const achievementDisabledTextKeys = {
  unsupportedMode: 'achievementsDisabledUnsupportedMode',
  modded: 'achievementsDisabledModded',
  customScenario: 'achievementsDisabledCustomScenario',
  difficultyTooLow: 'achievementsDisabledDifficulty',
  multiplayer: 'achievementsDisabledMultiplayer',
} satisfies Record<string, TextKey>;

export type AchievementIneligibleReason = keyof typeof achievementDisabledTextKeys;

interface KindOfGame {
  isSingleplayer: boolean;
  isUserScenario?: boolean;
  difficulty?: Difficulty | null;
  isTutorial?: boolean;
  isScenarioEditor?: boolean;
  isModded?: boolean;
}

/** Null for a game in which achievements may unlock. A scenario of unknown origin counts as a player's. */
export function getAchievementIneligibleReason(game: KindOfGame): AchievementIneligibleReason | null {
  // The order decides which reason is reported when several apply: a modded tutorial gives
  // `unsupportedMode`.
  if (game.isTutorial || game.isScenarioEditor) return 'unsupportedMode';
  if (game.isModded) return 'modded';
  if (!game.isSingleplayer) return 'multiplayer';
  if (game.isUserScenario !== false) return 'customScenario';
  // A missing difficulty is refused like one that is too low.
  if (!game.difficulty || game.difficulty < DIFFICULTY.NORMAL) return 'difficultyTooLow';
  return null;
}
