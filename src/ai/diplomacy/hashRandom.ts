import { createRandom } from '@/simulation/maths/random';

/** A number in [0, 1) that belongs to one decision, whatever else the tick has drawn. */
export function hashRandom(seed: string, ...parts: (string | number)[]): number {
  return createRandom([seed, ...parts].join(':')).quick();
}
