// The worlds that the tools run without a screen.
import { setUpNewWorld } from '@/server/setup/newWorld';
import { ManualEnvironment } from '@/server/testing/ManualEnvironment';
import { gameConfig } from '@/simulation/config/gameConfig';
import type { GameProcessor } from '@/simulation/GameProcessor';
import type { WorldData } from '@/simulation/provinces/worldData';
import type { MapConfiguration } from '@/simulation/scenario/MapConfiguration';
import { readBuiltInMap, readBuiltInScenario } from '@/simulation/testing/builtInWorld';
import { createTestMap, createTestScenario } from '@/simulation/testing/testMap';
import { createEmptyWorld } from '@/simulation/testing/testWorld';

export interface Scenario {
  map: WorldData;
  mapConfiguration: MapConfiguration;
}

/**
 * Both built-in scenarios share one map and differ only in configuration. The fixture brings its
 * own map. Any other name throws instead of falling back to a default.
 */
export function readScenario(name: string): Scenario {
  if (name === 'fixture') return { map: createTestMap(), mapConfiguration: createTestScenario() };
  if (name === '1936' || name === 'modern')
    return { map: readBuiltInMap(), mapConfiguration: readBuiltInScenario(name) };
  throw new Error(`--scenario must be fixture, 1936 or modern, not "${name}"`);
}

/** Set up as the server does it for a single player. The seed fixes every source of chance. */
export function startWorld({ map, mapConfiguration }: Scenario, seed: string): GameProcessor {
  // `gameConfig` is shared by the whole process, so the setting outlives this call. It is made
  // before the setup, which may read it.
  gameConfig.creatingCustomPuppetsAllowed = true;
  const game = createEmptyWorld(map, seed);
  // Fills `game` in place. The same seed goes to the empty world and to the chance used here, so
  // both must stay tied to it for a run to be repeatable.
  setUpNewWorld(game, { mapConfiguration }, new ManualEnvironment(seed).chance);
  return game;
}
