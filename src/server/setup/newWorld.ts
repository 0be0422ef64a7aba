// Turns a scenario into a playable world. This runs once, on the server, by true chance: the others get the result.
import { include } from '@/simulation/foundations/include';
import type { GameProcessor } from '@/simulation/GameProcessor';
import type { Difficulty } from '@/simulation/kinds';
import { type Draw, shuffle } from '@/simulation/maths/random';
import type { MapConfiguration } from '@/simulation/scenario/MapConfiguration';
import { refuseScenario } from '@/simulation/scenario/readScenario';
import { BotCountries } from './botCountries';
import { StartingEconomy } from './economy';
import { StartingMilitary } from './military';

export interface NewWorldOptions {
  mapConfiguration: MapConfiguration;
  difficulty?: Difficulty | null;
  disableScenarioEvents?: boolean;
  isTutorial?: boolean;
}

export interface WorldSetUp extends StartingEconomy, StartingMilitary, BotCountries {}

/** The base of `ServerGame`, where mods find its steps. Each step calls the next by name, so that any can be wrapped. */
export class WorldSetUp {
  constructor(
    readonly gameProcessor: GameProcessor,
    readonly gameSession: Omit<NewWorldOptions, 'mapConfiguration'>,
    readonly chance: Draw,
  ) {}

  setUpNewWorld(mapConfiguration: MapConfiguration): void {
    const { gameProcessor: game, gameSession: options } = this;
    const entries = game.loadMapConfiguration(mapConfiguration);
    if (game.COUNTRIES.getCount() === 0) refuseScenario('no country in it has land');
    if (options.disableScenarioEvents || options.isTutorial) game.gameEventProcessor.disabled = true;
    // Before the armies, which are mixed to each computer player's taste.
    game.initializeAllAiActors();

    for (const entry of entries) {
      this.addCountryEconomy(entry);
      this.addCountryMilitary(entry);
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

  unsafeRandomShuffleArray<Item>(list: Item[]): void {
    shuffle(list, this.chance);
  }
}

include(WorldSetUp, StartingEconomy, StartingMilitary, BotCountries);

/** For a world without a server. */
export function setUpNewWorld(game: GameProcessor, options: NewWorldOptions, chance: Draw): void {
  new WorldSetUp(game, options, chance).setUpNewWorld(options.mapConfiguration);
}
