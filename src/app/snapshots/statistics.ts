/*
 * One country's line in a comparison of countries: its look and holder, joined with figures on its
 * economy and its wars.
 */
import type { CountryUiData } from './CountryUiData';

export interface CountryStatsRow extends CountryUiData {
  isOwnCountry: boolean;
  isCapitulated: boolean;
  /** In hundredths. */
  grossIncome: number;
  powerScore: number;
  marketAccess: number;
  provinceCount: number;
  declaredWarsCount: number;
  troopsKilled: number;
  troopsDied: number;
  /** Infinite for kills without losses. */
  kdRatio: number;
}
