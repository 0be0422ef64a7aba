import { type ComputedRef, computed } from 'vue';
import { store } from '@/app/store/store';
import { getLocalizedCountryName, type NamedCountry } from '@/simulation/countries/countryNaming';
import type { FlagData } from '@/simulation/countries/FlagData';
import { sortedByText } from './sortedByText';

/** What choosers and labels need of a country or formable nation of the scenario. */
export interface SelectableCountry extends NamedCountry {
  id: number;
  flagData?: Partial<FlagData> | null;
  isFormable?: boolean;
}

/** A country that is missing or has no name is "Unknown". */
export function localizedCountryName(country: NamedCountry | undefined): string {
  const strings = store.state.localizedStrings;
  return getLocalizedCountryName(country, strings) || strings.scenarioEditorUnknownCountry;
}

type Countries = readonly SelectableCountry[];

/** Thousands of labels and dozens of choosers show one list: what they need of it is worked out once for all. */
function perList<Result>(derive: (countries: Countries) => Result): (countries: Countries) => Result {
  const results = new WeakMap<Countries, ComputedRef<Result>>();
  return (countries) => {
    const result = results.get(countries) ?? computed(() => derive(countries));
    results.set(countries, result);
    return result.value;
  };
}

const countriesById = perList((countries) => new Map(countries.map((country) => [country.id, country])));

export function findCountry(countries: Countries, id: number | null | undefined): SelectableCountry | undefined {
  return id == null ? undefined : countriesById(countries).get(id);
}

export function countryOption(country: SelectableCountry) {
  const label = localizedCountryName(country);
  return { value: country.id, label, searchText: `${label} #${country.id}` };
}

/** In the order of their names. */
export const countryOptions = perList((countries) => sortedByText(countries.map(countryOption), ({ label }) => label));
