import type { Country } from '@/simulation/countries/Country';
import type { GameProcessor } from '@/simulation/GameProcessor';
import { actionTypes } from '@/simulation/orders/actions';
import type { Province } from '@/simulation/provinces/Province';
import { recruit } from '@/simulation/testing/testForces';
import { present } from '@/simulation/testing/testWorld';
import type { Unit } from '@/simulation/units/Unit';
import type { AiActor } from '../AiActor';

/** Hands the country to the computer, which knows the world as it stands now. */
export function takeCommand(country: Country): AiActor {
  const game = country.gameProcessor;
  game.initializeCountryAiActor(country);
  game.calculateCountryAircraftReachableProvinceSet(country);
  game.calculateCountryNavalReachableProvinceSet(country);
  game.calculateInitialVisibilityForCountry(country);
  game.globalAi.onTick(true);
  return present(game.AI_ACTORS.get(country.id));
}

export function recruitMany(count: number, country: Country, type: string, province: Province): Unit[] {
  return Array.from({ length: count }, () => recruit(country, type, province));
}

/** Empties the computer players' queue, and tells where each unit was last sent. */
export function takeDestinations(game: GameProcessor): Map<Unit, Province> {
  const destinations = new Map<Unit, Province>();
  for (const action of game.aiActionQueue.splice(0)) {
    if (action.type !== actionTypes.UNIT_MOVE) continue;
    const target = present(game.PROVINCES.get(action.targetProvinceId));
    for (const id of action.unitsIdList) destinations.set(present(game.UNITS.get(id)), target);
  }
  return destinations;
}

/** The computer players draw this number from now until the next tick. */
export function fixDraws(game: GameProcessor, draw: number): void {
  game.aiRandom = { ...game.aiRandom, quick: () => draw };
}
