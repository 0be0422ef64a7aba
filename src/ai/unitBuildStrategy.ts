/*
 * Chooses what kind of army a country builds and turns that choice into weights for its unit
 * types. Size and population settle the choice where they are extreme, and a weighted draw settles
 * it otherwise. The weights are the configured ones plus the bonus of the chosen strategy.
 */
import { gameConfig } from '@/simulation/config/gameConfig';
import type { Country } from '@/simulation/countries/Country';
import type { Draw } from '@/simulation/maths/random';

const defaultWeights = { standardFocus: 12, artilleryFocus: 5, blitzkriegFocus: 3, aircraftFocus: 3 };

const SMALL_AND_CROWDED = { provinces: 45, peoplePerProvince: 900_000 };
const VAST_AND_POPULOUS = { provinces: 130, people: 50_000_000 };

export type UnitBuildStrategy = keyof typeof defaultWeights;
export type UnitWeights = Record<string, number>;

const strategyBonuses: Record<UnitBuildStrategy, UnitWeights> = {
  standardFocus: {},
  artilleryFocus: { artillery: 6 },
  blitzkriegFocus: { motorized: 20, tank: 12, fighter: 8 },
  aircraftFocus: { fighter: 8, bomber: 6 },
};

/** One draw, even when there is nothing to pick. Unlike `pickWeighted`, it never picks a weight of 0. */
export function pickKeyByWeight<Key extends string>(weights: Record<Key, number>, draw: Draw): Key | undefined {
  let rest = draw() * Object.values<number>(weights).reduce((sum, weight) => sum + weight, 0);
  for (const key in weights) {
    // With the default weights, which sum to 23, a draw of 0.6 gives 13.8; standardFocus takes off
    // 12, and the 1.8 left is below 5, so artilleryFocus is picked.
    if (rest < weights[key]) return key;
    rest -= weights[key];
  }
  return undefined;
}

/** Small, crowded countries go for speed and vast, populous ones for guns; the others draw. */
export function selectUnitBuildStrategy(country: Country, draw: Draw): UnitBuildStrategy {
  const { recruitablePopulation } = country;
  const provinces = country.provinceSet.size;
  const isCrowded = provinces > 0 && recruitablePopulation / provinces >= SMALL_AND_CROWDED.peoplePerProvince;
  // Returns without using up a draw, as does the rule for vast countries.
  if (isCrowded && provinces < SMALL_AND_CROWDED.provinces) return 'blitzkriegFocus';
  const isPopulous = recruitablePopulation >= VAST_AND_POPULOUS.people;
  if (isPopulous && provinces >= VAST_AND_POPULOUS.provinces) return 'artilleryFocus';
  return pickKeyByWeight(defaultWeights, draw) ?? 'standardFocus';
}

export function withBonus(weights: UnitWeights, bonus: UnitWeights): UnitWeights {
  // A copy, because `unitWeightsFor` passes in the shared `gameConfig.aiUnitWeights`, which would
  // otherwise grow with each call.
  const sum = { ...weights };
  for (const [type, weight] of Object.entries(bonus)) sum[type] = (sum[type] ?? 0) + weight;
  return sum;
}

export const unitWeightsFor = (strategy: UnitBuildStrategy) =>
  withBonus(gameConfig.aiUnitWeights, strategyBonuses[strategy] ?? {});
