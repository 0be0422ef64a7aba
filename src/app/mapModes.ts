/**
 * Numbers the map modes; MapMode is the union of 1 to 4.
 */
export const mapModes = { POLITICAL: 1, UNIT_BUILD: 2, ALLIANCE: 3, DIPLOMACY: 4 } as const;

export type MapMode = (typeof mapModes)[keyof typeof mapModes];
