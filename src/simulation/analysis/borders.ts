import type { Country } from '../countries/Country';
import { isWater } from '../movement/terrain';
import type { Province } from '../provinces/Province';

export const COASTLINE = 'coastline';

/** What lies beyond a border: the sea, a country, or land that is nobody's. */
export type Neighbour = typeof COASTLINE | Country | null;
/** The same as it is saved, with a country's id for the country. */
export type NeighbourKey = typeof COASTLINE | number | null;
/** From a neighbour to the provinces that face it. */
export type BorderMap = Map<Neighbour, Province[]>;

export function isCountry(neighbour: Neighbour): neighbour is Country {
  return neighbour !== null && neighbour !== COASTLINE;
}

export function keyOf(neighbour: Neighbour): NeighbourKey {
  return isCountry(neighbour) ? neighbour.id : neighbour;
}

export function startBorderMap(coast: Province[]): BorderMap {
  return new Map(coast.length > 0 ? [[COASTLINE, coast]] : []);
}

export function findCountryBorders(country: Country): BorderMap {
  const borders = startBorderMap([...country.provinceSet].filter((each) => each.connectingProvinces.some(isWater)));
  addLandBorders(borders, country.provinceSet, (owner) => owner !== country);
  return borders;
}

/** Lists each province once under the owner of every piece of passable land beside it that counts as foreign. */
export function addLandBorders(
  borders: BorderMap,
  provinces: Iterable<Province>,
  isForeign: (owner: Country | null) => boolean,
): void {
  for (const province of provinces) {
    for (const { isPassableLand, ownerCountry } of province.connectingProvinces) {
      if (!isPassableLand || !isForeign(ownerCountry)) continue;
      const facing = borders.get(ownerCountry);
      if (!facing) borders.set(ownerCountry, [province]);
      else if (facing.at(-1) !== province) facing.push(province);
    }
  }
}
