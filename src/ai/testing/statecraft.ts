import { afterEach } from 'vitest';
import { gameConfig } from '@/simulation/config/gameConfig';
import type { Country } from '@/simulation/countries/Country';
import type { MapConfiguration } from '@/simulation/scenario/MapConfiguration';
import { createTestWorld, present } from '@/simulation/testing/testWorld';

export const actorOf = ({ id, gameProcessor }: Country) => present(gameProcessor.AI_ACTORS.get(id));

/** The test world at a given tick, analysed and with computer players, all four countries equally strong. */
export function createPlannedWorld(tick = 10_000, changes: Partial<MapConfiguration> = {}) {
  const world = createTestWorld(changes);
  const { game } = world;
  game.gameTickCounter = tick;
  game.gameStartCooldownMonths = 0;
  for (const country of game.COUNTRIES) {
    country.stats.countryPowerScore = 100;
    country.aiAggressiveness = 0.5;
    country.maxProvincesCount = country.provinceSet.size;
    country.countryRelationsTickerMap.clear();
  }
  game.globalAi.onTick(true);
  game.initializeAllAiActors();
  return { ...world, takeOrders: () => game.aiActionQueue.splice(0) };
}

export type PlannedWorld = ReturnType<typeof createPlannedWorld>;

/** Call once in a test file whose tests change `gameConfig`. */
export function restoreConfigAfterEach(): void {
  const original = { ...gameConfig };
  afterEach(() => {
    Object.assign(gameConfig, original);
  });
}
