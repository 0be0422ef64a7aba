import type { SimulationEvents } from '../events';
import { GameProcessor } from '../GameProcessor';
import { createRandom } from '../maths/random';
import type { GameAction } from '../orders/actions';
import type { WorldData } from '../provinces/worldData';
import type { MapConfiguration } from '../scenario/MapConfiguration';
import { createTestMap, createTestScenario, provinceAt, testCountryIds } from './testMap';

/** A world with its map and nothing on it. */
export function createEmptyWorld(map: WorldData = createTestMap(), seed = 'test'): GameProcessor {
  const game = new GameProcessor(createRandom(seed).quick);
  game.loadProvinces(map);
  return game;
}

export function present<T>(value: T | null | undefined): T {
  if (value == null) throw new Error('Expected something to be there');
  return value;
}

/** The four countries of the test map, without buildings, units or computer players. */
export function createTestWorld(scenarioChanges: Partial<MapConfiguration> = {}, seed = 'test') {
  const game = createEmptyWorld(createTestMap(), seed);
  game.loadMapConfiguration(createTestScenario(scenarioChanges));
  const country = (letter: keyof typeof testCountryIds) => present(game.resolveCountry(testCountryIds[letter]));
  return {
    game,
    a: country('A'),
    b: country('B'),
    c: country('C'),
    d: country('D'),
    at: (column: number, row: number) => present(game.PROVINCES.get(provinceAt(column, row))),
  };
}

export type TestWorld = ReturnType<typeof createTestWorld>;

/** The actions go into the first of the ticks. */
export function runTicks(game: GameProcessor, count: number, actions: GameAction[] = []): void {
  for (let i = 0; i < count; i++) game.onTick(i === 0 ? actions : []);
}

/** A list that fills with the payloads of one event. */
export function listen<Name extends keyof SimulationEvents>(game: GameProcessor, name: Name): SimulationEvents[Name][] {
  const payloads: SimulationEvents[Name][] = [];
  game.events.on(name, (payload) => payloads.push(payload));
  return payloads;
}
