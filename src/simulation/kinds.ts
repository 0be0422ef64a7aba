// The small enumerations of the game. Their numbers travel on the wire and stand in saves.

/** Bits, so that categories combine into masks. */
export const unitCategories = { WATER: 1, LAND: 2, AIR: 4 } as const;
export type UnitCategory = (typeof unitCategories)[keyof typeof unitCategories];

export const provinceTypes = { LAND: 1, WATER: 2 } as const;
export type ProvinceType = (typeof provinceTypes)[keyof typeof provinceTypes];

export const ideologies = { Democratic: 1, Authoritarian: 2, Communist: 3, Fascist: 4 } as const;
export type Ideology = (typeof ideologies)[keyof typeof ideologies];

export function isIdeology(value: unknown): value is Ideology {
  return Object.values(ideologies).some((ideology) => ideology === value);
}

export const DIFFICULTY = { VERY_EASY: 1, EASY: 2, NORMAL: 3, HARD: 4, EXTREME: 5 } as const;
export type Difficulty = (typeof DIFFICULTY)[keyof typeof DIFFICULTY];

export function isDifficulty(value: unknown): value is Difficulty {
  return Object.values(DIFFICULTY).some((difficulty) => difficulty === value);
}
