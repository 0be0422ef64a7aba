// The countries that geography singles out as targets of war.

import { findCountryBlobs, findNeighbourCountries } from '@/simulation/analysis/blobs';
import type { Country } from '@/simulation/countries/Country';
import { findHighest } from '@/simulation/foundations/ordering';
import { isFriendOf } from '@/simulation/wars/allegiance';

export interface Surroundings {
  /** Their conquest would join separate parts of the country. */
  blobConnectors: Set<Country>;
  /** They lie between the country and an ally that it does not border. */
  allyConnectors: Set<Country>;
  biggestThreat: Country | undefined;
  /** They can be reached over an ally's border. */
  allyNeighbours: Set<Country>;
}

export function surveySurroundings(own: Country, neighbours: Set<Country>): Surroundings {
  const allyConnectors = new Set<Country>();
  const allyNeighbours = new Set<Country>();
  for (const ally of own.countriesAlliedWithSet) {
    for (const country of findNeighbourCountries(ally)) {
      if (isFriendOf(own, country)) continue;
      if (!neighbours.has(country)) allyNeighbours.add(country);
      else if (!neighbours.has(ally)) allyConnectors.add(country);
    }
  }
  return {
    blobConnectors: findCountriesThatWouldConnectOwnSeperateBlobs(own),
    allyConnectors,
    biggestThreat: findBiggestThreatNeighbour(own, neighbours),
    allyNeighbours,
  };
}

function findCountriesThatWouldConnectOwnSeperateBlobs(own: Country): Set<Country> {
  const seen = new Set<Country>();
  const connectors = new Set<Country>();
  for (const blob of findCountryBlobs(own)) {
    for (const country of findNeighbourCountries(own, blob)) (seen.has(country) ? connectors : seen).add(country);
  }
  return connectors;
}

function findBiggestThreatNeighbour(own: Country, neighbours: Set<Country>): Country | undefined {
  const threatOf = ({ provinceSet, declaredWarsCount, ideology }: Country) =>
    provinceSet.size * (1 + declaredWarsCount / 5) * (ideology === own.ideology ? 1 : 1.3);
  return findHighest(neighbours, threatOf, 0);
}
