// What mods register before any game starts.

import type { Country } from './countries/Country';
import { logModFailureOnce } from './foundations/modFailures';
import type { Province } from './provinces/Province';

/** A mod writes the world's fields directly. A shortcut that counts on hearing of every change is off while one runs. */
export const modPresence = { isAnyEnabled: false };

type PlacementRule = (province: Province, country: Country | null) => unknown;

const placementRules = new Map<string, PlacementRule>();

export const placementRuleRegistry = {
  registerPlacementRule(buildingValue: string, rule: PlacementRule): void {
    placementRules.set(buildingValue, rule);
  },

  isAllowedByPlacementRule(buildingValue: string, province: Province, country: Country | null): boolean {
    const rule = placementRules.get(buildingValue);
    try {
      return !rule || Boolean(rule(province, country));
    } catch (error) {
      logModFailureOnce(`The canBuildInProvince of "${buildingValue}"`, error);
      return false;
    }
  },
};

const startingAmounts = new Map<string, number>();

export const modResourceRegistry = {
  registerModResource(name: string, startingAmount: number): void {
    startingAmounts.set(name, startingAmount);
  },

  getResourceNames: () => [...startingAmounts.keys()],

  isModResource: (name: string) => startingAmounts.has(name),

  /** A copy of the stockpiles in which every registered resource that they lack has its starting amount. */
  createStockpiles(stockpiles?: Record<string, number> | null): Record<string, number> {
    const filled = { ...stockpiles };
    for (const [name, amount] of startingAmounts) filled[name] ??= amount;
    return filled;
  },
};
