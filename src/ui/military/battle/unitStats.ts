// The combat values of one unit that matter in this battle, each with the way it comes about.

import type { StatIcon } from '@/app/assets/iconNames';
import { statIconUrl } from '@/app/assets/iconUrls';
import { formatPercent, formatWhole } from '@/app/formatting/formats';
import { builtText, textOrDefault } from '@/app/formatting/names';
import { numFormat } from '@/app/formatting/numFormat';
import type { BattleInfoData, BattleStatStep, BattleUnitData } from '@/app/snapshots/battles';
import type { BasicTooltipLine } from '@/app/snapshots/tooltips';
import { store } from '@/app/store/store';
import { formatMod, toneOf } from './multipliers';

/**
 * Names the field that holds a unit's main attack in each type of battle. Bombing uses the land
 * attack too.
 */
const PRIMARY_ATTACKS = { land: 'landAttack', naval: 'waterAttack', air: 'airAttack', bombing: 'landAttack' } as const;

/**
 * A missing flag counts as shown: listUnitStats hides a value only when its flag is exactly false.
 */
export interface RelevantStats {
  showArmorPiercing?: boolean;
  showArmor?: boolean;
}

export interface StatContext {
  battleType: BattleInfoData['battleType'];
  /** The unit's province is being bombed. */
  showAirAttack: boolean;
  relevantStats: RelevantStats;
}

export interface UnitStat {
  icon: string;
  value: number;
  /**
   * Builds the tooltip lines when called, so listing the stats doesn't yet format each step.
   */
  explain(): BasicTooltipLine[];
}

/** Armour matters only against piercing, and piercing only against armour. */
export function computeRelevantStats(opponents: readonly BattleUnitData[]): RelevantStats {
  return {
    showArmorPiercing: opponents.some(({ armor }) => armor > 0),
    showArmor: opponents.some(({ armorPiercing }) => armorPiercing > 0),
  };
}

function explainStep(step: BattleStatStep): BasicTooltipLine {
  const label = (builtText(step.labelKey) ?? step.labelKey) + (step.suffix ?? '');
  // The base is an amount and the later steps are factors: 10 is written as a whole number, 0.92
  // as ×0.92 in the negative tone.
  if (step.isBase) return { label, value: formatWhole(step.value) };
  return { label, value: formatMod(step.multiplier), color: toneOf(step.multiplier) };
}

function attack(name: StatIcon, total: number, steps: readonly BattleStatStep[]): UnitStat {
  const icon = statIconUrl(name);
  const explain = () => [
    { header: builtText(`techEffect_${name}`) ?? name, icon },
    ...steps.map(explainStep),
    { result: store.state.localizedStrings.battleUnitTooltipEffective, value: numFormat(total, { fractionDigits: 1 }) },
  ];
  // The card gets a whole number and the tooltip one decimal: a total of 9.2 shows as 9 and is
  // explained as 9.2.
  return { icon, value: Math.round(total), explain };
}

/** Each point takes one per cent off the damage. */
function protection(name: StatIcon, label: string, points: number, written: string): UnitStat {
  const icon = statIconUrl(name);
  const reduction = textOrDefault('battleUnitTooltipDamageReduction');
  // 20 points become −0.2 and read as −20%. The tone is positive despite the minus sign, since
  // less damage is good for the unit.
  const explain = (): BasicTooltipLine[] => [
    { label, value: written, icon },
    { label: reduction, value: formatPercent(-points / 100), color: 'positive' },
  ];
  return { icon, value: points, explain };
}

/**
 * The order of the pushes is the order of the values in the result, with the primary attack first.
 * Values of zero are left out.
 */
export function listUnitStats(
  unit: BattleUnitData,
  { battleType, showAirAttack, relevantStats }: StatContext,
): UnitStat[] {
  const primary = PRIMARY_ATTACKS[battleType];
  // Rounded to whole per cent before the check below, so 0.004 becomes 0 and is not listed. With
  // 0.15 out of 0.3 the text is "15 / 30" and the protection 15 points.
  const dugIn = Math.round(100 * unit.entrenchment);
  const stats: UnitStat[] = [];
  // The raw attack decides whether the value is listed, but the effective one is shown, with the
  // steps that lead to it.
  if (unit[primary] > 0) stats.push(attack(primary, unit.effectivePrimaryAttack, unit.primaryBreakdown));
  if (relevantStats.showArmorPiercing !== false && unit.armorPiercing > 0) {
    stats.push(attack('armorPiercing', unit.effectiveArmorPiercing, unit.apBreakdown));
  }
  // In an air battle the air attack is already the primary one and would otherwise be listed
  // twice.
  if (showAirAttack && battleType !== 'air' && unit.airAttack > 0) {
    stats.push(attack('airAttack', unit.effectiveAirAttack, unit.airAttackBreakdown));
  }
  // Armour is hidden when no opponent can pierce it, even if the unit has some.
  if (relevantStats.showArmor !== false && unit.armor > 0) {
    stats.push(protection('armor', textOrDefault('techEffect_armor'), unit.armor, numFormat(unit.armor)));
  }
  if (unit.maxEntrenchment > 0 && dugIn > 0) {
    const written = `${numFormat(dugIn)} / ${formatWhole(100 * unit.maxEntrenchment)}`;
    stats.push(protection('entrenchment', textOrDefault('battleUnitTooltipEntrenchment'), dugIn, written));
  }
  return stats;
}
