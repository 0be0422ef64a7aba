import type { EngagementState } from '@/simulation/battles/BattleSide';
import type { BattleType } from '@/simulation/battles/battleKinds';
import type { BattleSideModifiers } from '@/simulation/battles/modifiers';
import type { FlagData } from '@/simulation/countries/FlagData';
import type { UnitCategory } from '@/simulation/kinds';

/** A breakdown is a base value followed by multipliers; their product is the value shown. */
export type BattleStatStep = { labelKey: string; suffix?: string } & (
  | { value: number; isBase: true }
  | { multiplier: number; isBase?: undefined }
);

export interface BattleUnitData {
  id: number;
  type: string;
  category: UnitCategory;
  isSecondLine: boolean;
  engagementState: EngagementState | null;
  strengthFraction: number;
  moraleFraction: number;
  entrenchment: number;
  maxEntrenchment: number;
  isFinalStand: boolean;
  flagData: FlagData;

  /** The unit's own values. */
  landAttack: number;
  airAttack: number;
  waterAttack: number;
  armorPiercing: number;
  armor: number;

  /** The same under its strength and its side's modifiers. */
  effectivePrimaryAttack: number;
  effectiveArmorPiercing: number;
  effectiveAirAttack: number;
  primaryBreakdown: BattleStatStep[];
  /** These two are empty for a unit without that kind of attack. */
  apBreakdown: BattleStatStep[];
  airAttackBreakdown: BattleStatStep[];
}

/** The bombing raid on one province. */
export interface BattleBombingData {
  bomberCount: number;
  defenderCount: number;
  bombingPower: number;
  avgBomberStrength: number;
  avgBomberMorale: number;
  totalLandAttack: number;
  isContested: boolean;
  progress: number;
  /** Per cent. */
  devastation: number;
  totalDefenderAirAttack: number;
  unitTypes: { type: string; count: number }[];
}

/** All that the battle window shows. */
export interface BattleInfoData {
  id: number;
  battleType: BattleType;
  /** From 0 to 100; above 50 the attackers lead. */
  progress: number;
  defendingProvinceName: string;
  defendingProvinceFortLevel: number;
  attackerSideModifiers: BattleSideModifiers;
  defenderSideModifiers: BattleSideModifiers;
  attackingUnits: BattleUnitData[];
  defendingUnits: BattleUnitData[];
  /** False only when the player, an ally or a country with his volunteers defends. */
  isPlayerAttacker: boolean;
  attackerProvinceBombing: BattleBombingData | null;
  /** Null too when it is the same raid as the one above. */
  defenderProvinceBombing: BattleBombingData | null;
}
