// Events name countries by the ids of the scenario, and proclaimed nations have changed what those ids mean.
import type { Country } from '@/simulation/countries/Country';
import type { GameProcessor } from '@/simulation/GameProcessor';

/** A formed nation's id means the country that proclaimed it, whose own id then means nothing. */
export function resolveEventCountryId(game: GameProcessor, reference: number | undefined): number | undefined {
  if (reference === undefined) return undefined;
  const formers = game.formedFormableCountryIdMap;
  return formers.get(reference) ?? ([...formers.values()].includes(reference) ? undefined : reference);
}

/** Capitulated countries count as missing. */
export function resolveEventCountry(game: GameProcessor, reference: number | undefined): Country | undefined {
  return game.COUNTRIES.get(resolveEventCountryId(game, reference));
}
