import { gameConfig } from '@/simulation/config/gameConfig';
import type { ResourceGainLoss } from '@/simulation/config/resources';
import type { Country } from '@/simulation/countries/Country';

export type BreakdownField = keyof ResourceGainLoss;

/** Where a country's gains and losses of one resource came from in the last resource tick. */
export function breakdownOf(country: Country, resourceName: string): ResourceGainLoss {
  country.previousResourceGainLoss[resourceName] ??= { ...gameConfig.resourceGainLossVariables };
  return country.previousResourceGainLoss[resourceName];
}

export function getBreakdownFields(): BreakdownField[] {
  const template = gameConfig.resourceGainLossVariables;
  return Object.keys(template).filter((key): key is BreakdownField => key in template);
}

/** A cost as the breakdown holds it. Unlike `-cost` this is never -0, which screens would print with its sign. */
export const asLoss = (cost: number): number => 0 - cost;
