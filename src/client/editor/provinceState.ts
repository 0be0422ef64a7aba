// The editor changes land without the rules: nobody capitulates, and no army or supply line is told.
import type { Territory } from '@/app/snapshots/editor';
import type { Country } from '@/simulation/countries/Country';
import { idsOf } from '@/simulation/foundations/values';
import type { Province } from '@/simulation/provinces/Province';

/** Whose a province is, and who counts it among his cores. */
export interface ProvinceState {
  ownerCountryId: number | null;
  coreCountryIds: ReadonlySet<number>;
}

export type ProvinceStates = Map<Province, ProvinceState>;

export function stateOf(province: Province): ProvinceState {
  return { ownerCountryId: province.ownerCountry?.id ?? null, coreCountryIds: new Set(province.coreCountryIdSet) };
}

export function applyState(province: Province, { ownerCountryId, coreCountryIds }: ProvinceState): void {
  const { COUNTRIES } = province.gameProcessor;
  setOwner(province, COUNTRIES.get(ownerCountryId) ?? null);
  for (const id of province.coreCountryIdSet) COUNTRIES.get(id)?.coreProvinceSet.delete(province);
  province.coreCountryIdSet = new Set(coreCountryIds);
  for (const id of coreCountryIds) COUNTRIES.get(id)?.coreProvinceSet.add(province);
}

export function setOwner(province: Province, newCountry: Country | null): void {
  const previousCountry = province.ownerCountry;
  if (previousCountry === newCountry) return;
  previousCountry?.provinceSet.delete(province);
  newCountry?.provinceSet.add(province);
  province.ownerCountry = newCountry;
  province.gameProcessor.events.emit('onProvinceChangeOwnership', { province, previousCountry, newCountry });
}

/** What one country has of a province. */
export interface Claim {
  owns: boolean;
  hasCore: boolean;
}

/** A province that the country gives up becomes nobody's. Other countries' cores stay. */
export function setClaim(province: Province, country: Country, { owns, hasCore }: Claim): void {
  if (owns) setOwner(province, country);
  else if (province.ownerCountry === country) setOwner(province, null);
  if (hasCore) {
    country.addCoreProvince(province);
  } else {
    country.coreProvinceSet.delete(province);
    province.coreCountryIdSet.delete(country.id);
  }
}

export function territoryOf(country: Country | undefined): Territory {
  const ascending = (provinces: Iterable<Province> = []) => idsOf(provinces).sort((a, b) => a - b);
  return { provincesIdList: ascending(country?.provinceSet), coreProvinceIdList: ascending(country?.coreProvinceSet) };
}
