/*
 * Holds the fighting values of each built-in unit type, written as differences from a common
 * baseline. A helper lays a type's own values over that baseline, so every entry is complete and
 * readers need no fallbacks for single fields. The table is checked against UnitType, so a new
 * unit row without an entry here fails to compile.
 */
import type { UnitType } from './buildableItems';

/** What a unit type fights with. */
export interface AttackModifiers {
  landAttack: number;
  airAttack: number;
  /** Against ships, and against land units at sea. */
  waterAttack: number;
  armorPiercing: number;
  /** Per cent. */
  armor: number;
  /** Hundredths of devastation that an attack deals to the defended province. */
  devastation: number;
  /** Strength of strategic bombing, per cent. */
  stratBombing: number;
  /**
   * A share, not per cent like `armor`: damage to land units on land is multiplied by 1 -
   * entrenchment, so 0.35 leaves 0.65.
   */
  maxEntrenchment: number;
  /** Maximum morale. */
  morale: number;
}

export const baseUnitAttackModifiers: AttackModifiers = {
  landAttack: 100,
  airAttack: 0,
  waterAttack: 0,
  armorPiercing: 0,
  armor: 0,
  devastation: 1,
  stratBombing: 0,
  maxEntrenchment: 0,
  morale: 100,
};

/**
 * The later spread wins: infantry keeps land attack 100 but gets air attack 10. Each call builds a
 * new object, so later changes to the baseline do not reach existing types.
 */
const combat = (own: Partial<AttackModifiers>): AttackModifiers => ({ ...baseUnitAttackModifiers, ...own });

/**
 * Open to any string key, so an unknown type gives undefined.
 */
export const unitAttackModifiers: Record<string, AttackModifiers> = {
  infantry: combat({ airAttack: 10, armorPiercing: 2.5, maxEntrenchment: 0.35 }),
  motorized: combat({ landAttack: 110, airAttack: 10, armorPiercing: 2.5, maxEntrenchment: 0.1 }),
  artillery: combat({
    landAttack: 140,
    airAttack: 10,
    armorPiercing: 10,
    devastation: 5,
    maxEntrenchment: 0.2,
    morale: 80,
  }),
  antiTank: combat({ landAttack: 80, airAttack: 10, armorPiercing: 45, maxEntrenchment: 0.25 }),
  tank: combat({ landAttack: 120, airAttack: 5, armorPiercing: 35, armor: 30, maxEntrenchment: 0.1 }),
  antiAir: combat({ landAttack: 80, airAttack: 160, armorPiercing: 10, maxEntrenchment: 0.25 }),
  fighter: combat({ landAttack: 45, airAttack: 100, waterAttack: 160, devastation: 0, stratBombing: 15 }),
  carrierFighter: combat({ landAttack: 45, airAttack: 100, waterAttack: 160, devastation: 0, stratBombing: 15 }),
  bomber: combat({ landAttack: 20, airAttack: 40, waterAttack: 80, devastation: 0, stratBombing: 80 }),
  warship: combat({ landAttack: 30, airAttack: 40, waterAttack: 200, armorPiercing: 30 }),
  aircraftCarrier: combat({ landAttack: 0, airAttack: 15, waterAttack: 20 }),
  landingCraft: combat({ landAttack: 0, airAttack: 5, waterAttack: 15 }),
  atomicBomb: combat({ landAttack: 0, devastation: 0, morale: 20 }),
} satisfies Record<UnitType, AttackModifiers>;
