/*
 * Turns the data of a selected unit into tooltip lines: morale first, then supplies and manpower
 * with their shares, then the resulting strength. If the unit lacks supply, a warning follows at
 * the end. supplyWarningOf picks that warning and is exported, so that its text, colour and icon
 * can be used outside the tooltip as well.
 */
import { menuIconUrl, statIconUrl } from '@/app/assets/iconUrls';
import { formatPercent, formatWhole } from '@/app/formatting/formats';
import { buildItemName } from '@/app/formatting/names';
import type { BasicTooltipLine } from '@/app/snapshots/tooltips';
import type { SelectedUnitData } from '@/app/snapshots/units';
import { store } from '@/app/store/store';

/**
 * The limit itself counts as mild: a unit resupplied to exactly 0.5 does not get the severe
 * warning.
 */
const SEVERE_BELOW_RESUPPLY = 0.5;
/** Shares of manpower and supplies that are closer than this count as equal. */
const EQUAL_WITHIN = 0.02;

const SUPPLY_WARNINGS = {
  severe: {
    text: 'selectedUnitSevereSupplyPenalty',
    color: 'negative',
    icon: 'assets/sprites/sheetSprites/lackOfSupplyHigh.png',
  },
  mild: {
    text: 'selectedUnitLowSupplyPenalty',
    color: 'warning',
    icon: 'assets/sprites/sheetSprites/lackOfSupplyMedium.png',
  },
} as const;

export const unitName = ({ type }: SelectedUnitData) => buildItemName({ value: type, name: type });

/**
 * Undefined means that supply is sufficient; the resupplied share is looked at only when the unit
 * lacks supply.
 */
export function supplyWarningOf({ isLackingSupply, proportionResupplied }: SelectedUnitData) {
  if (!isLackingSupply) return undefined;
  return proportionResupplied < SEVERE_BELOW_RESUPPLY ? SUPPLY_WARNINGS.severe : SUPPLY_WARNINGS.mild;
}

const outOf = (amount: number, max: number) => `${formatWhole(amount)} / ${formatWhole(max)}`;

/** Of manpower and supplies the scarcer one limits the unit's strength, and is marked. */
const colorOf = (share: number, otherShare: number) => (otherShare - share > EQUAL_WITHIN ? 'warning' : 'neutral');

export function getUnitTooltipLines(unit: SelectedUnitData): BasicTooltipLine[] {
  const strings = store.state.localizedStrings;
  // Both shares are needed for either colour. With supplies at 0.5 and manpower at 0.8 the gap of
  // 0.3 marks supplies, and manpower stays neutral; at 0.79 and 0.8 neither is marked.
  const { supplyFraction, manpowerFraction } = unit;
  const lines: BasicTooltipLine[] = [
    { header: unitName(unit) },
    { label: strings.selectedUnitMorale, value: outOf(unit.morale, unit.maxMorale), icon: statIconUrl('morale') },
    { separator: true },
    {
      label: strings.selectedUnitSupplies,
      value: `${outOf(unit.supply, unit.maxSupply)} (${formatPercent(supplyFraction)})`,
      icon: menuIconUrl('supplies'),
      color: colorOf(supplyFraction, manpowerFraction),
    },
    {
      label: strings.selectedUnitManpower,
      value: `${outOf(unit.manpower, unit.maxManpower)} (${formatPercent(manpowerFraction)})`,
      icon: menuIconUrl('manpower'),
      color: colorOf(manpowerFraction, supplyFraction),
    },
    { result: strings.selectedUnitStrength, value: formatPercent(unit.strengthFraction) },
  ];
  const warning = supplyWarningOf(unit);
  if (!warning) return lines;
  const { text, color, icon } = warning;
  // The separator belongs to the warning, so a unit with enough supply gets no stray line at the
  // end.
  return [
    ...lines,
    { separator: true },
    { label: strings.selectedUnitLackOfSupply, value: strings[text], color, icon },
  ];
}
