/*
 * Pairs the difficulty ids with the string keys of their labels, ordered from the easiest to the
 * hardest.
 */
import { DIFFICULTY } from '@/simulation/kinds';

export const DIFFICULTY_LEVELS = [
  { id: DIFFICULTY.VERY_EASY, labelKey: 'difficultyVeryEasy' },
  { id: DIFFICULTY.EASY, labelKey: 'difficultyEasy' },
  { id: DIFFICULTY.NORMAL, labelKey: 'difficultyNormal' },
  { id: DIFFICULTY.HARD, labelKey: 'difficultyHard' },
  { id: DIFFICULTY.EXTREME, labelKey: 'difficultyExtreme' },
] as const;
