/*
 * Turns a country's holdings, latest gains and units into ratings, without changing the country.
 * Most of them pass through ramp, whose limits calculateCountryStats derives from the number of
 * provinces or the weighted number of units, so a large country needs more for the same rating.
 * The power scores and the troop target are not confined to 0 to 1.
 */
import { countOf, sumOf } from '../foundations/collections';
import { type UnitCategory, unitCategories } from '../kinds';
import { detMat } from '../maths/detMat';
import type { Country } from './Country';
import type { CountryStats } from './holdings';

/** A ship counts for this much of a land or air unit. */
const SHIP_WEIGHT = 0.25;
const POWER_PER = { province: 0.1, income: 0.015, supplyGain: 0.4 };
const INCOME_PER_LAND_UNIT = 140;
const MAX_LAND_UNITS_PER_PROVINCE = 3;

/** 0 at `poor`, 1 at `rich`. */
function ramp(value: number, poor: number, rich: number): number {
  // Small forces do reach this case: one unit puts the rich end of supplyGain at 3, below its poor
  // end of 5. The rating is then a plain step at poor, where the division would give a reversed
  // slope or divide by zero.
  if (rich <= poor) return value >= poor ? 1 : 0;
  return detMat.clamp((value - poor) / (rich - poor), 0, 1);
}

/** Rates the country's gains and stockpiles against what a country of its size needs. */
export function calculateCountryStats(country: Country): CountryStats {
  const provinces = detMat.max(country.provinceSet.size, 1);
  const ships = countUnits(country, unitCategories.WATER);
  // Ten units of which four are ships count as 6 + 0.25 * 4 = 7.
  const units = detMat.max(country.unitSet.size - ships + SHIP_WEIGHT * ships, 1);
  const gains = country.previousResourceGainLoss;
  const power = getCountryPowerScore(country);

  // With 10 provinces the rich end is 200 + 300 = 500, so a gain of 300 rates 0.5. From 50
  // provinces on it stays at 1700.
  const moneyGain = ramp(gains.money.total, 100, 200 + detMat.min(30 * provinces, 1500));
  const moneyAmount = ramp(country.money, 6000 + 200 * provinces, 8000 + 800 * provinces);
  const supplyGain = ramp(gains.supplies.total, 5, 3 * detMat.pow(units, 0.8));
  const supplyAmount = ramp(country.supplies, 500, 400 * detMat.pow(units, 0.9));
  return {
    moneyGain,
    supplyGain,
    supplyAmount,
    manpowerAmount: ramp(country.manpower, 30_000, 30_000 + detMat.min(10_000 * provinces, 1_000_000)),
    constructionAmount: ramp(country.construction, 300, 300 + 50 * provinces),
    constructionGain: ramp(gains.construction.total, 0.2, 0.2 + 0.5 * provinces),
    moneyAmount,
    moneyOverall: (moneyGain + moneyAmount) / 2,
    supplyOverall: (supplyGain + supplyAmount) / 2,
    countryPowerScore: power.score,
    countryNavalPowerScore: power.navalPowerScore,
    targetLandTroops: detMat.min(
      country.grossIncome / INCOME_PER_LAND_UNIT,
      MAX_LAND_UNITS_PER_PROVINCE * country.provinceSet.size,
    ),
  };
}

export function countUnits(country: Country, category: UnitCategory): number {
  return countOf(country.unitSet, (unit) => unit.category === category);
}

export function getCountryPowerScore(country: Country): { score: number; navalPowerScore: number } {
  let score =
    POWER_PER.province * country.provinceSet.size +
    POWER_PER.income * country.grossIncome +
    POWER_PER.supplyGain * country.previousResourceGainLoss.supplies.totalWithoutReinforcement;
  let navalPowerScore = 0;
  for (const unit of country.unitSet) {
    const isShip = unit.category === unitCategories.WATER;
    score += isShip ? SHIP_WEIGHT : 1;
    // Landing craft add to the general score but not to naval power, which weighs each ship by its
    // strength rather than its mere presence.
    if (isShip && unit.type !== 'landingCraft') navalPowerScore += unit.strengthFraction;
  }
  return { score, navalPowerScore };
}

export function calculateAverageDevastation(country: Country | null | undefined): number {
  if (!country?.provinceSet.size) return 0;
  return sumOf(country.provinceSet, (province) => province.devastation) / country.provinceSet.size;
}
