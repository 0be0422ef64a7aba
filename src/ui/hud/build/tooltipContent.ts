/*
 * Turns an item of the build menu into plain data for its tooltip: title, description, combat
 * values, costs, effects and, for nations, the conditions. `describeItem` starts from an empty
 * tooltip and lays the part for the item's type over it, so fields that a type does not supply
 * stay empty. Nothing is kept between calls; the figures are worked out from the country passed
 * in, which may be null. Texts are looked up by keys put together from item types and values, so
 * renaming a value also changes which text is found.
 */
import { iconOfResource, menuIconUrl, statIconUrl } from '@/app/assets/iconUrls';
import { formatBuildTime, formatPercent, formatWhole } from '@/app/formatting/formats';
import { ideologyName, textOrDefault } from '@/app/formatting/names';
import { numFormat } from '@/app/formatting/numFormat';
import type { BuildTooltipItem, EconomyActionItem, NationTooltipItem } from '@/app/snapshots/buildMenu';
import type { OwnCountryData } from '@/app/snapshots/CountryUiData';
import { fillText } from '@/localisation/placeholders';
import { findText, type StringTable, type TextKey } from '@/localisation/StringTable';
import type { Costs } from '@/rules/economy/costs';
import { calculateLoanResults, getRemainingLoanSlots } from '@/rules/economy/money';
import type { BuildableItem } from '@/simulation/config/buildableItems';
import type { AttackModifiers } from '@/simulation/config/combatValues';
import { gameConfig } from '@/simulation/config/gameConfig';
import type { FlagData } from '@/simulation/countries/FlagData';
import { capitalizeFirstLetter } from '@/simulation/foundations/values';
import { getCostItems } from './buildCosts';
import { addBuildingEffects, addEconomicEffects, type BuildTooltipLine, negativeEffectColor } from './effectLines';

export interface FormableTooltipData {
  name: string;
  flagData: FlagData;
  ideologyName: string;
  needLines: string[];
  missingNames: string[];
}

export interface BuildTooltipData {
  title: string;
  description?: string;
  unitStats: BuildTooltipLine[];
  buildCosts: BuildTooltipLine[];
  buildingEffects: BuildTooltipLine[];
  /**
   * Null for all items but nations.
   */
  formableData: FormableTooltipData | null;
}

/** The combat values that are shown, each with the name that its icon and its two texts go by. */
const STATS = [
  { field: 'morale', text: 'Morale', icon: 'morale' },
  { field: 'landAttack', text: 'LandAttack', icon: 'landAttack' },
  { field: 'airAttack', text: 'AirAttack', icon: 'airAttack' },
  { field: 'waterAttack', text: 'WaterAttack', icon: 'waterAttack' },
  { field: 'armorPiercing', text: 'ArmorPiercing', icon: 'armorPiercing' },
  { field: 'armor', text: 'Armor', icon: 'armor' },
  { field: 'stratBombing', text: 'Bombing', icon: 'bombing' },
  { field: 'maxEntrenchment', text: 'MaxEntrenchment', icon: 'entrenchment' },
] as const;

/**
 * `takeLoan` is absent because its text is composed in `loanDescription`. Other values not listed
 * here are looked up as `economicActionDescription_` plus the value.
 */
const ACTION_DESCRIPTIONS: Record<string, TextKey> = {
  printMoney: 'tooltipDescPrintMoney',
  buyConstructionSupplies: 'tooltipDescBuyConstruction',
  buyMilitarySupplies: 'tooltipDescBuyMilitary',
  sellConstructionSupplies: 'tooltipDescSellConstruction',
  sellMilitarySupplies: 'tooltipDescSellMilitary',
};

/**
 * The arrays are new on each call, so one tooltip's lines cannot leak into another's.
 */
export function emptyTooltipData(title = ''): BuildTooltipData {
  return { title, description: undefined, unitStats: [], buildCosts: [], buildingEffects: [], formableData: null };
}

function formatStatValue(field: keyof AttackModifiers, value: number): string {
  // Entrenchment is held as a fraction and shown times 100, so 0.35 appears as 35. Of the others,
  // morale is shown whole and the rest with at most one decimal.
  if (field === 'maxEntrenchment') return formatWhole(value * 100);
  return numFormat(value, { maxFractionDigits: field === 'morale' ? 0 : 1 });
}

function listUnitStats(values: AttackModifiers | undefined, strings: StringTable): BuildTooltipLine[] {
  if (!values) return [];
  // Morale is shown only where it differs from the base value, since a unit with ordinary morale
  // has nothing to tell. The other values must be above zero.
  const isWorthShowing = (field: keyof AttackModifiers) =>
    field === 'morale' ? values.morale !== gameConfig.baseUnitAttackModifiers.morale : values[field] > 0;
  // The `text` name completes both keys: 'LandAttack' gives `tooltipStatLandAttack` for the label
  // and `statDescLandAttack` for the explanation.
  return STATS.filter(({ field }) => isWorthShowing(field)).map(({ field, text, icon }) => ({
    icon: statIconUrl(icon),
    value: formatStatValue(field, values[field]),
    label: strings[`tooltipStat${text}`],
    descKey: `statDesc${text}`,
  }));
}

function listCosts(item: Costs, own: OwnCountryData | null): BuildTooltipLine[] {
  // A cost of 0 is handed on as undefined, just like an item without a cost.
  return getCostItems({ ...item, cost: item.cost || undefined }).map(({ icon, label, insufficient }) => ({
    icon,
    value: label,
    valueColor: own && insufficient ? negativeEffectColor : undefined,
  }));
}

/**
 * The description is looked up under two keys in turn. For a unit with the value 'infantry' these
 * are `unitDescInfantry` and then `buildItemDescription_infantry`; the second is tried only if the
 * first finds nothing.
 */
function describeBuildable(item: BuildableItem, own: OwnCountryData | null, strings: StringTable) {
  // The build time goes after the costs as one more line, and is dropped when it is zero or
  // missing.
  const time = item.timeToBuildMonths
    ? [{ icon: menuIconUrl('time'), value: formatBuildTime(item.timeToBuildMonths) }]
    : [];
  // Without a country a unit shows no combat values, while a building still gets its effects from
  // the config's rules.
  return {
    description:
      findText(strings, `${item.type}Desc${capitalizeFirstLetter(item.value)}`) ??
      findText(strings, `buildItemDescription_${item.value}`),
    unitStats: item.type === 'unit' ? listUnitStats(own?.unitAttackModifiers[item.value], strings) : [],
    buildCosts: [...listCosts(item, own), ...time],
    buildingEffects: item.type === 'building' ? addBuildingEffects(item, own ?? {}, strings) : [],
  };
}

/**
 * The interest rate comes from the same calculation as the loan amount and the payment in
 * `addEconomicEffects`, so text and figures agree when given the same country.
 */
function loanDescription(own: OwnCountryData, strings: StringTable): string {
  const terms = fillText(
    strings.tooltipDescTakeLoan,
    gameConfig.loanYears,
    formatPercent(calculateLoanResults(own).adjustedInterestRate, 1),
    formatPercent(own.marketAccess),
    getRemainingLoanSlots(own),
  );
  return `${terms}\n${strings.tooltipDescTakeLoanIncome}`;
}

function describeAction(action: EconomyActionItem, own: OwnCountryData, strings: StringTable) {
  const { value, sellsResource, resourceType, amount } = action;
  // What a sale hands over is a cost to the player, so the goods join the cost lines. They carry
  // no colour, unlike a cost that `listCosts` finds insufficient.
  const sold =
    sellsResource && resourceType ? [{ icon: iconOfResource(resourceType), value: formatWhole(amount) }] : [];
  return {
    description:
      value === 'takeLoan'
        ? loanDescription(own, strings)
        : findText(strings, ACTION_DESCRIPTIONS[value] ?? `economicActionDescription_${value}`),
    buildCosts: [...listCosts(action, own), ...sold],
    buildingEffects: addEconomicEffects(action, own, strings),
  };
}

function describeNation(nation: NationTooltipItem, strings: StringTable) {
  const { name, flagData, formableProvincesNeeded, puppetSizeNeeded } = nation;
  const proclaims = nation.formableKind === 'proclaim';
  const ideology = ideologyName(nation.ideology);
  // A condition that does not apply yields `false` and is filtered out. The province need holds
  // for both kinds, the ideology for proclaiming only and the size for releasing only. A nation to
  // proclaim that needs 12 provinces and has the right ideology gives [false, text, false], so one
  // line remains.
  const needLines = [
    proclaims && nation.ideologyMismatch && fillText(strings.formableTooltipIdeologyMismatch, ideology),
    formableProvincesNeeded > 0 && fillText(textOrDefault('formableTooltipProclaimNeed'), formableProvincesNeeded),
    !proclaims && puppetSizeNeeded > 0 && fillText(textOrDefault('formableTooltipPuppetNeed'), puppetSizeNeeded),
  ].filter((line) => line !== false);
  // This title replaces the item's name in the tooltip; the name moves into `formableData`.
  return {
    title: proclaims ? textOrDefault('formableTooltipTitleProclaim') : textOrDefault('formableTooltipTitlePuppet'),
    formableData: { name, flagData, ideologyName: ideology, needLines, missingNames: nation.missingProvinceNames },
  };
}

export function describeItem(
  item: BuildTooltipItem,
  own: OwnCountryData | null,
  strings: StringTable,
): BuildTooltipData {
  const plain = emptyTooltipData(item.name);
  switch (item.type) {
    case 'unit':
    case 'building':
      return { ...plain, ...describeBuildable(item, own, strings) };
    case 'economic':
      // The figures of an economy action all depend on the country, so without one only the title
      // is shown.
      return own ? { ...plain, ...describeAction(item, own, strings) } : plain;
    case 'formableNation':
      return { ...plain, ...describeNation(item, strings) };
    // The demolish entry ends up here and shows its name alone.
    default:
      return plain;
  }
}
