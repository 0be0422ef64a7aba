import type { UnitCategory } from '@/simulation/kinds';
import type { CountryUiData } from '../snapshots/CountryUiData';

/** Units and armies. */
export interface MilitaryEvents {
  'unit-control-disband': [unitIds: number[]];
  'army-panel-update': [update: { units: { id: number; type: string; category: UnitCategory }[] }];
  'bordering-countries-update': [countryIds: number[]];
  'army-country-selected': [pick: { countryData: CountryUiData }];
}
