import type { OwnCountryData } from '@/app/snapshots/CountryUiData';
import { store } from '@/app/store/store';

const isFilled = (data: Partial<OwnCountryData>): data is OwnCountryData => data.grossIncome !== undefined;

/** The store's record of the own country, or null while the player leads and watches none. */
export function getOwnCountry(): OwnCountryData | null {
  const data = store.state.ownCountryData;
  return isFilled(data) ? data : null;
}
