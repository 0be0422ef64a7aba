import type { Draw } from '@/simulation/random';

/** Should rounding leave nothing picked, it is the last entry. */
export function pickWeighted<T extends { weight: number }>(entries: readonly T[], draw: Draw): T {
  let rest = draw() * entries.reduce((sum, { weight }) => sum + weight, 0);
  for (const entry of entries) {
    rest -= entry.weight;
    if (rest <= 0) return entry;
  }
  return entries[entries.length - 1]!;
}
