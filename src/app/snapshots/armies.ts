// The player's armies. The world knows nothing of them: they live in the army panel and in saved games.
import { type UnitCategory, unitCategories } from '@/simulation/kinds';
import type { CountryUiData } from './CountryUiData';

/** Where a unit belongs that is in no army. */
export const RESERVES_IDS: Readonly<Record<UnitCategory, string>> = {
  [unitCategories.LAND]: 'reserves',
  [unitCategories.AIR]: 'air_reserves',
  [unitCategories.WATER]: 'naval_reserves',
};

export interface ArmyPanelUnit {
  id: number;
  type: string;
  category: UnitCategory;
}

/** Carrier fighters go with their fleet. */
export function armyCategoryOf(unit: Omit<ArmyPanelUnit, 'id'>): UnitCategory {
  return unit.type === 'carrierFighter' ? unitCategories.WATER : unit.category;
}

/** From unit id to the id of an army or of the reserves. */
export type UnitAssignments = ReadonlyMap<number, string>;

export function armyIdOf(unit: ArmyPanelUnit, assignments: UnitAssignments): string {
  return assignments.get(unit.id) ?? RESERVES_IDS[armyCategoryOf(unit)];
}

/** "pause" holds the line, "fast" attacks. */
export type AttackMode = 'pause' | 'fast';

export interface ArmyEntry {
  id: string;
  name: string;
  /** As it looked when it was picked. */
  assignedCountry: CountryUiData | null;
  attackMode: AttackMode;
  useAlliedTerritory: boolean;
}

export type SerializedArmy = Omit<ArmyEntry, 'assignedCountry'> & { assignedCountryId: number | null };
export type LandArmyAssignment = Omit<SerializedArmy, 'name'>;
export type AirArmyAssignment = Pick<SerializedArmy, 'id' | 'assignedCountryId'>;

/** What the automation works from. Fleets only group ships, so they are not listed. */
export interface ArmyAssignments {
  armies: LandArmyAssignment[];
  airArmies: AirArmyAssignment[];
  unitAssignments: UnitAssignments;
}

interface ArmyState<Army> {
  armies: Partial<Record<UnitCategory, Army[]>>;
  nextIdByCategory: Partial<Record<UnitCategory, number>>;
  unitAssignments: [unitId: number, armyId: string][];
}

/** A saved game's `playerArmyState`. */
export type SerializedArmyState = ArmyState<SerializedArmy>;
export type RestorableArmyState = ArmyState<ArmyEntry>;

export interface NavalInvasionThreat {
  /** Red: troops are about to land. Yellow: landing craft lie off the coast. */
  level: 'red' | 'yellow';
  provinceName: string;
  waterProvinceId: number;
}
