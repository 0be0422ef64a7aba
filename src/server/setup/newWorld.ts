// Turns a scenario into a playable world. This runs once, on the server, by true chance: the others get the result.
import type { GameProcessor } from '@/simulation/GameProcessor';
import type { Difficulty } from '@/simulation/kinds';
import type { Draw } from '@/simulation/maths/random';
import type { MapConfiguration } from '@/simulation/scenario/MapConfiguration';
import { addCountryEconomy } from './economy';
import { addCountryMilitary } from './military';

export interface NewWorldOptions {
  mapConfiguration: MapConfiguration;
  difficulty?: Difficulty | null;
  disableScenarioEvents?: boolean;
  isTutorial?: boolean;
}

export function setUpNewWorld(game: GameProcessor, options: NewWorldOptions, chance: Draw): void {
  const entries = game.loadMapConfiguration(options.mapConfiguration);
  if (options.disableScenarioEvents || options.isTutorial) game.gameEventProcessor.disabled = true;
  // Before the armies, which are mixed to each computer player's taste.
  game.initializeAllAiActors();

  for (const entry of entries) {
    const country = game.COUNTRIES.get(entry.id);
    if (!country) continue;
    addCountryEconomy(country, entry, chance);
    addCountryMilitary(country, entry, options.difficulty, chance);
  }

  for (const country of game.COUNTRIES) {
    game.calculateCountryAircraftReachableProvinceSet(country);
    game.calculateCountryNavalReachableProvinceSet(country);
    game.refreshAllAirUnitAirports(country);
  }
  game.countriesNeedingAircraftRangeRecalculation.clear();
  game.countriesNeedingNavalRangeRecalculation.clear();
  for (const country of game.COUNTRIES) game.calculateInitialVisibilityForCountry(country);
  // Players who join before the start get the analysis that the host will have at the start.
  game.globalAi.onTick(true);
  game.events.emit('onNewGameWorldCreated');
}
