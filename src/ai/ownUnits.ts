/*
 * Picks out a country's own units, by a condition or by remembered ids, and answers small
 * questions about unit types and unlocked items.
 */
import type { Country } from '@/simulation/countries/Country';
import { findByIds } from '@/simulation/foundations/values';
import type { Unit } from '@/simulation/units/Unit';

export function filterOwnUnits(country: Country, isWanted: (unit: Unit) => boolean): Unit[] {
  const units: Unit[] = [];
  for (const unit of country.unitSet) if (isWanted(unit)) units.push(unit);
  return units;
}

/** Without those that were destroyed or have changed sides. */
export function findOwnUnits(country: Country, ids: readonly number[]): Unit[] {
  // Ids are looked up among the units of all countries, so membership in unitSet decides
  // ownership.
  return findByIds(country.gameProcessor.UNITS, ids).filter((unit) => country.unitSet.has(unit));
}

export function isItemUnlocked(country: Country, value: string | undefined): boolean {
  return Boolean(country.findBuildableItem(value)?.isTechUnlocked);
}

export function isLandingCraft(unit: Unit): boolean {
  return unit.type === 'landingCraft';
}
