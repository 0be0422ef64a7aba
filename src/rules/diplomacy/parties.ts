import type { Country } from '@/simulation/countries/Country';
import type { GameProcessor } from '@/simulation/GameProcessor';
import type { Province } from '@/simulation/provinces/Province';
import type { DirectedRelation } from '@/simulation/scenario/MapConfiguration';

export interface Parties {
  actor: Country;
  target: Country;
}

/** The two countries named, if both are alive and they are not one and the same. */
export function findParties(game: GameProcessor, ids: DirectedRelation): Parties | undefined {
  const actor = game.COUNTRIES.get(ids.countryTakingActionId);
  const target = game.COUNTRIES.get(ids.targetCountryId);
  return actor && target && actor !== target ? { actor, target } : undefined;
}

/** As `findParties`, for the many dealings that are closed to a puppet. */
export function findSovereignParties(game: GameProcessor, ids: DirectedRelation): Parties | undefined {
  const parties = findParties(game, ids);
  return parties?.actor.puppetMasterCountry ? undefined : parties;
}

export const areEnemies = (a: Country, b: Country): boolean => a.isAtWarWith(b) || b.isAtWarWith(a);

/** Those of the named provinces that the country owns, in the order named. */
export function findOwnedProvinces(country: Country, provinceIds: Iterable<number>): Province[] {
  return country.gameProcessor.findProvinces(provinceIds).filter((province) => province.ownerCountry === country);
}
