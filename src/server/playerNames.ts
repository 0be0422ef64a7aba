/*
 * Turns whatever was given as a name into a usable one: a text is shortened and then censored,
 * anything else becomes a numbered player.
 */
import { censorProfanity } from '@/simulation/content/censorProfanity';
import type { Draw } from '@/simulation/maths/random';

export const MAX_NAME_LENGTH = 32;
const ANONYMOUS_NAME_COUNT = 30;
/** One character as wide as a sentence. */
const WIDE_LIGATURE = '\uFDFD';

export function validatePlayerName(name: unknown, chance: Draw = Math.random): string {
  // A chance of 0.5 gives Player 16.
  if (typeof name !== 'string') return `Player ${1 + Math.floor(chance() * ANONYMOUS_NAME_COUNT)}`;
  const shortened = name.slice(0, MAX_NAME_LENGTH);
  return shortened.includes(WIDE_LIGATURE) ? '' : censorProfanity(shortened);
}
