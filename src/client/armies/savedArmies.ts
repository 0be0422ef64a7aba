// A saved game's armies, checked at the door: whatever is malformed is left out.
import type { ArmyEntry, RestorableArmyState } from '@/app/snapshots/armies';
import type { CountryUiData } from '@/app/snapshots/CountryUiData';
import { isRecord } from '@/simulation/foundations/values';
import { unitCategories } from '@/simulation/kinds';

type LookUpCountry = (countryId: number) => CountryUiData | null;

/**
 * Stands in an empty list for anything that is not an array, so the loops below simply run zero
 * times on a missing or damaged field.
 */
const listOf = (value: unknown): unknown[] => (Array.isArray(value) ? value : []);
const fieldsOf = (value: unknown) => (isRecord(value) ? value : {});

/**
 * Gives a list of one army or of none, so that flatMap drops a bad entry without a gap. Only an id
 * that is not a string costs the army its place; a bad name falls back to the id, a bad mode to
 * 'pause'.
 */
function readArmy(saved: unknown, lookUp: LookUpCountry): ArmyEntry[] {
  const { id, name, assignedCountryId, attackMode, useAlliedTerritory } = fieldsOf(saved);
  if (typeof id !== 'string') return [];
  return [
    {
      id,
      name: typeof name === 'string' ? name : id,
      assignedCountry: typeof assignedCountryId === 'number' ? lookUp(assignedCountryId) : null,
      attackMode: attackMode === 'fast' ? 'fast' : 'pause',
      useAlliedTerritory: Boolean(useAlliedTerritory),
    },
  ];
}

export function readSavedArmies(saved: Record<string, unknown>, lookUp: LookUpCountry): RestorableArmyState {
  const state: RestorableArmyState = { armies: {}, nextIdByCategory: {}, unitAssignments: [] };
  for (const category of Object.values(unitCategories)) {
    state.armies[category] = listOf(fieldsOf(saved.armies)[category]).flatMap((army) => readArmy(army, lookUp));
    const nextId = fieldsOf(saved.nextIdByCategory)[category];
    // The check converts nothing: 4 passes, while '4', 4.5 and NaN leave the category without a
    // counter.
    if (Number.isSafeInteger(nextId)) state.nextIdByCategory[category] = Number(nextId);
  }
  // A pair that is no array becomes an empty one, whose undefined ids fail the test below.
  for (const [unitId, armyId] of listOf(saved.unitAssignments).map(listOf)) {
    if (typeof unitId === 'number' && typeof armyId === 'string') state.unitAssignments.push([unitId, armyId]);
  }
  return state;
}
