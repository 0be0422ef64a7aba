import type { Country } from '@/simulation/countries/Country';
import { idsOf } from '@/simulation/foundations/values';
import type { UiController } from './UiController';

/** In server ticks, paused ones included. */
const BORDERING_COUNTRIES_INTERVAL = 40;

/** What the army panel needs to know: the own units, and the countries that an army can be sent to. */
export class ArmyPanelData {
  updateArmyPanel(this: UiController, ownCountry: Country): void {
    const { $globalEvents, $store } = this.game;
    const units = [...ownCountry.unitSet].map(({ id, type, category }) => ({ id, type, category }));
    $globalEvents.$emit('army-panel-update', { units });
    if ($store.state.uiUpdateCounter < this.nextBorderingCountriesUpdate) return;
    this.nextBorderingCountriesUpdate = $store.state.uiUpdateCounter + BORDERING_COUNTRIES_INTERVAL;
    $globalEvents.$emit('bordering-countries-update', idsOf(findBorderingCountries(ownCountry)));
  }
}

/** The own neighbours, then each ally's neighbours and the ally, and the own country last. */
function findBorderingCountries(ownCountry: Country): Set<Country> {
  const found = new Set<Country>();
  const addNeighboursOf = (country: Country) => {
    for (const province of country.provinceSet) {
      for (const { ownerCountry } of province.connectingProvinces) {
        if (ownerCountry && ownerCountry !== ownCountry) found.add(ownerCountry);
      }
    }
  };
  addNeighboursOf(ownCountry);
  for (const ally of ownCountry.countriesAlliedWithSet) {
    addNeighboursOf(ally);
    found.add(ally);
  }
  return found.add(ownCountry);
}
