/*
 * Sends one row for each living country, then one for each capitulated country, in a single
 * 'stats-countries-data' event. A living country must still hold a province, so one that has lost
 * its last is listed only if it is among the capitulated.
 */
import type { CountryStatsRow } from '@/app/snapshots/statistics';
import type { Country } from '@/simulation/countries/Country';
import type { ClientGame } from './ClientGame';

/** The rows of the statistics page. */
export class Statistics {
  emitStatsCountriesData(this: ClientGame): void {
    const { COUNTRIES, CAPITULATED_COUNTRIES } = this.gameProcessor;
    const living = [...COUNTRIES].filter((country) => country.provinceSet.size > 0);
    this.$globalEvents.$emit('stats-countries-data', [
      ...living.map((country) => rowOf(this, country, false)),
      ...Array.from(CAPITULATED_COUNTRIES.values(), (country) => rowOf(this, country, true)),
    ]);
  }
}

/**
 * Having no losses must not divide by zero: 5 killed and 0 died give Infinity, 0 and 0 give 0.
 */
function killRatio(killed: number, died: number): number {
  if (died > 0) return killed / died;
  return killed > 0 ? Number.POSITIVE_INFINITY : 0;
}

/**
 * Income, score and market access read 0 after capitulation, while kills and losses are still
 * shown.
 */
function rowOf(game: ClientGame, country: Country, isCapitulated: boolean): CountryStatsRow {
  const { troopsKilled, troopsDied } = country.gameplayStats;
  return {
    ...game.uiController.getCountryUiData(country),
    isOwnCountry: country.id === game.ownCountryId,
    isCapitulated,
    grossIncome: isCapitulated ? 0 : country.grossIncome,
    powerScore: isCapitulated ? 0 : country.stats.countryPowerScore,
    marketAccess: isCapitulated ? 0 : country.marketAccess,
    provinceCount: country.provinceSet.size,
    declaredWarsCount: country.declaredWarsCount,
    troopsKilled,
    troopsDied,
    kdRatio: killRatio(troopsKilled, troopsDied),
  };
}
