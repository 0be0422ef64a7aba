import { gameConfig } from '@/simulation/config/gameConfig';
import type { Country } from '@/simulation/countries/Country';
import type { Draw } from '@/simulation/random';

const defaultWeights = { standardFocus: 12, artilleryFocus: 5, blitzkriegFocus: 3, aircraftFocus: 3 };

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
    if (rest < weights[key]) return key;
    rest -= weights[key];
  }
  return undefined;
}

/** Small, crowded countries go for speed and vast, populous ones for guns; the others draw. */
export function selectUnitBuildStrategy(country: Country, draw: Draw): UnitBuildStrategy {
  const { recruitablePopulation } = country;
  const provinces = country.provinceSet.size;
  if (provinces > 0 && recruitablePopulation / provinces >= 900_000 && provinces < 45) return 'blitzkriegFocus';
  if (provinces >= 130 && recruitablePopulation >= 50_000_000) return 'artilleryFocus';
  return pickKeyByWeight(defaultWeights, draw) ?? 'standardFocus';
}

export function withBonus(weights: UnitWeights, bonus: UnitWeights): UnitWeights {
  const sum = { ...weights };
  for (const [type, weight] of Object.entries(bonus)) sum[type] = (sum[type] ?? 0) + weight;
  return sum;
}

export const unitWeightsFor = (strategy: UnitBuildStrategy) =>
  withBonus(gameConfig.aiUnitWeights, strategyBonuses[strategy] ?? {});
