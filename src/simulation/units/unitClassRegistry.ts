import type { Unit } from './Unit';

const classesByType = new Map<string, typeof Unit>();

/** The classes that mods bring for their unit types. */
export const unitClassRegistry = {
  registerUnitClass(type: string, unitClass: typeof Unit): void {
    classesByType.set(type, unitClass);
  },

  getUnitClass: (type: string) => classesByType.get(type) ?? null,
};
