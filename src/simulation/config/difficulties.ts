/*
 * Maps each difficulty level to its factors for computer-run countries and to an English name.
 * Both tables are keyed by the full Difficulty type, so a new level does not compile until it has
 * an entry in each.
 */
import { DIFFICULTY, type Difficulty, isDifficulty } from '../kinds';

/** Factors on what computer-run countries gain, and on their appetite for war against a human. */
export interface DifficultyModifiers {
  aiMoneyGain: number;
  aiSuppliesGain: number;
  aiResearchGain: number;
  /**
   * Below 1 on the two easy levels and exactly 1 from Normal up, so the harder levels raise gains,
   * not this appetite.
   */
  aiWarTargetHumanScore: number;
}

export const allDifficultyModifiers: Record<Difficulty, DifficultyModifiers> = {
  [DIFFICULTY.VERY_EASY]: { aiMoneyGain: 0.85, aiSuppliesGain: 0.85, aiResearchGain: 1, aiWarTargetHumanScore: 0.7 },
  [DIFFICULTY.EASY]: { aiMoneyGain: 0.93, aiSuppliesGain: 0.93, aiResearchGain: 1, aiWarTargetHumanScore: 0.85 },
  [DIFFICULTY.NORMAL]: { aiMoneyGain: 1, aiSuppliesGain: 1, aiResearchGain: 1, aiWarTargetHumanScore: 1 },
  [DIFFICULTY.HARD]: { aiMoneyGain: 1.07, aiSuppliesGain: 1.07, aiResearchGain: 1.1, aiWarTargetHumanScore: 1 },
  [DIFFICULTY.EXTREME]: { aiMoneyGain: 1.15, aiSuppliesGain: 1.15, aiResearchGain: 1.25, aiWarTargetHumanScore: 1 },
};

const difficultyNames: Record<Difficulty, string> = {
  [DIFFICULTY.VERY_EASY]: 'Very Easy',
  [DIFFICULTY.EASY]: 'Easy',
  [DIFFICULTY.NORMAL]: 'Normal',
  [DIFFICULTY.HARD]: 'Hard',
  [DIFFICULTY.EXTREME]: 'Extreme',
};

/**
 * Accepts any value, and one that isDifficulty rejects gives 'Unknown'.
 */
export function getDifficultyName(difficulty: unknown): string {
  return isDifficulty(difficulty) ? difficultyNames[difficulty] : 'Unknown';
}
