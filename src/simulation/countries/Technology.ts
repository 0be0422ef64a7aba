/** Factors by item value (`tank`, `fort`) or by group of unit types (`landUnits`, `waterUnits`, `airUnits`). */
export type FactorsByItem = Record<string, number>;

/** What a technology does. Effects apply in the order in which they are written. */
export interface TechEffects {
  landAttack?: FactorsByItem;
  airAttack?: FactorsByItem;
  waterAttack?: FactorsByItem;
  armorPiercing?: FactorsByItem;
  armor?: FactorsByItem;
  stratBombing?: FactorsByItem;
  maxEntrenchment?: FactorsByItem;
  devastation?: FactorsByItem;
  cost?: FactorsByItem;
  buildTime?: FactorsByItem;
  /** Factors on the output of factory buildings. */
  resourceGain?: FactorsByItem;
  /** Mods and the string tables know it by this spelling. */
  entrentchmentSpeed?: number;
  navalInvasionDamageMultiplier?: number;
  combinedArmsBonus?: number;
  marketAccess?: number;
  aircraftRange?: number;
  navalRange?: number;
  extraResearchSlot?: number;
  decryption?: number;
  encryption?: number;
  /** The value of the build item that becomes available. */
  unlockUnitType?: string;
}

export interface Technology {
  id: number;
  /** What must be unlocked first; absent for a root. */
  req?: number | number[];
  /** The display name is the text `techName_<nameKey>`, followed by the numeral if there is one. */
  nameKey: string;
  numeral?: string;
  effects: TechEffects;
  /** Shown as a count ("+1") rather than as a percentage. */
  numberFormatRaw?: boolean;
  /** 1 for a root, else one above its highest prerequisite. Higher tiers are offered more rarely. */
  tier: number;
  /** Lies on the way to the atomic bomb. */
  leadsToNuclear: boolean;
}
