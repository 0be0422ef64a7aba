// Who is on whose side.

import type { Country } from '../countries/Country';
import type { Province } from '../provinces/Province';
import type { War } from './War';

/** `other` is the country itself or one of its allies. Takes the null of an unowned province. */
export function isFriendOf(country: Country, other: Country | null): boolean {
  return other === country || (other !== null && country.isAlliedWith(other));
}

export function isEnemyOf(country: Country, other: Country | null): boolean {
  return other !== country && other !== null && country.isAtWarWith(other);
}

/** Whether an enemy of the country holds land beside the province. */
export function facesEnemyOf(country: Country, province: Province): boolean {
  return province.connectingProvinces.some((next) => isEnemyOf(country, next.ownerCountry));
}

/** The country first, then its allies in the order the alliances were made. */
export function withAllies(country: Country): Country[] {
  return [country, ...country.countriesAlliedWithSet];
}

export function withPuppets(country: Country): Country[] {
  return [country, ...country.puppetCountriesSet];
}

/** The other side of a war that the country is a party to. */
export function getEnemyIn(war: War, country: Country): Country {
  return war.attackingCountry === country ? war.defendingCountry : war.attackingCountry;
}
