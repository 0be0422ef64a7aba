import type { ArmyPanelUnit } from '../../snapshots/armies';
import type { CountryUiData } from '../../snapshots/CountryUiData';

/** Each of these becomes an order in `client/input/interfaceRequests.ts`. */
export interface MilitaryRequests {
  'unit-control-disband': [unitIds: number[]];
}

/** Units and armies. */
export interface MilitaryEvents extends MilitaryRequests {
  'army-panel-update': [update: { units: ArmyPanelUnit[] }];
  'bordering-countries-update': [countryIds: number[]];
  'stranded-armies-update': [armyIds: string[]];
  'army-country-selected': [pick: { countryData: CountryUiData }];
}
