import type { ArmyPanelUnit } from '../../snapshots/armies';
import type { CountryUiData } from '../../snapshots/CountryUiData';

/** Units and armies. */
export interface MilitaryEvents {
  'unit-control-disband': [unitIds: number[]];
  'army-panel-update': [update: { units: ArmyPanelUnit[] }];
  'bordering-countries-update': [countryIds: number[]];
  'army-country-selected': [pick: { countryData: CountryUiData }];
}
