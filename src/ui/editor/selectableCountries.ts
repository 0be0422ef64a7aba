import { store } from '@/app/store/store';
import { getLocalizedCountryName, type NamedCountry } from '@/simulation/countries/countryNaming';
import type { FlagData } from '@/simulation/countries/FlagData';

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
