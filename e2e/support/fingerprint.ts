import { setUpNewWorld } from '@/server/setup/newWorld';
import { hashTexts } from '@/simulation/maths/hash';
import { createRandom } from '@/simulation/maths/random';
import type { WorldData } from '@/simulation/provinces/worldData';
import type { MapConfiguration } from '@/simulation/scenario/MapConfiguration';
import { createEmptyWorld, runTicks } from '@/simulation/testing/testWorld';

/** What must come out alike in every engine. The world's hash covers all of it once 2,000 ticks have passed. */
export function fingerprint(map: WorldData, mapConfiguration: MapConfiguration) {
  const game = createEmptyWorld(map);
  setUpNewWorld(game, { mapConfiguration }, createRandom('set-up').quick);
  runTicks(game, 2001);
  return { firstDraw: createRandom('hello.').quick(), textHash: hashTexts(['abc']), worldHash: game.gameHash };
}
