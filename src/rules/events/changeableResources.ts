// The resources that scenario events and the scenario editor may change.
import type { NameTable } from '@/simulation/countries/countryNaming';
import { capitalizeFirstLetter } from '@/simulation/foundations/values';
import { modResourceRegistry } from '@/simulation/registries';
import { isStockpileField } from '../economy/costs';

export function getChangeableResourceNames(): string[] {
  return [
    'money',
    'manpower',
    'supplies',
    'construction',
    'science',
    'nuclearFuel',
    ...modResourceRegistry.getResourceNames(),
  ];
}

/** The names above, and "goods". */
export function isChangeableResource(name: unknown): name is string {
  return typeof name === 'string' && (isStockpileField(name) || modResourceRegistry.isModResource(name));
}

/**
 * Built-in and mod resources keep their labels under different keys: "money" is looked up as
 * scenarioEditorResourceMoney, a mod's "oil" as resourceName_oil.
 */
export function getResourceLabel(strings: NameTable, name: string): string {
  const key = isStockpileField(name) ? `scenarioEditorResource${capitalizeFirstLetter(name)}` : `resourceName_${name}`;
  // An empty label counts as a missing one, so the raw name is shown in both cases.
  return strings[key] || name;
}
