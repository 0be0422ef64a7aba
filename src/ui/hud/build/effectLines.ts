// What one more level of a building, or an economy action, gives and takes.

import { iconOfResource, menuIconUrl } from '@/app/assets/iconUrls';
import {
  formatMoney,
  formatPercent,
  formatWhole,
  fractionDigitsOf,
  inShownUnits,
  MONEY_SCALE,
} from '@/app/formatting/formats';
import { numFormat } from '@/app/formatting/numFormat';
import type { EconomyActionItem } from '@/app/snapshots/buildMenu';
import type { OwnCountryData } from '@/app/snapshots/CountryUiData';
import { fillText } from '@/localisation/placeholders';
import { findText, type StringTable, type TextKey } from '@/localisation/StringTable';
import { calculateLoanResults, calculateMoneyPrintingResults } from '@/rules/economy/money';
import type { BuildableBuilding, BuildingType, FactoryType } from '@/simulation/config/buildableItems';
import { gameConfig } from '@/simulation/config/gameConfig';
import type { SimpleGainableResource } from '@/simulation/config/resources';

export const positiveEffectColor = '#66ff66';
export const negativeEffectColor = '#ff7777';
export const specialEffectColor = '#6db4ed';

/** A combat value, a requirement or an effect. */
export interface BuildTooltipLine {
  icon?: string;
  value: string;
  label?: string;
  valueColor?: string;
  /** The key of a combat value's explanation. */
  descKey?: TextKey;
  /** This line is the one before it, in money. */
  equalsPrefix?: boolean;
  isSmallWarning?: boolean;
}

/**
 * Partial because a tooltip can be asked for while there is no own country, in which case
 * `describeBuildable` passes an empty object.
 */
type Own = Partial<OwnCountryData>;

const MONEY_ICON = menuIconUrl('money');

const PRODUCTION_LABELS: Record<string, TextKey> = {
  money: 'tooltipMoneyProduction',
  supplies: 'tooltipSuppliesProduction',
  construction: 'tooltipConstructionProduction',
  manpower: 'tooltipManpowerProduction',
  goods: 'tooltipGoodsProduction',
  goodsDemand: 'tooltipGoodsDemand',
  science: 'tooltipScienceProduction',
  nuclearFuel: 'tooltipNuclearFuelProduction',
};

const PURCHASE_LABELS: Record<string, TextKey> = {
  construction: 'tooltipConstructionSuppliesGained',
  supplies: 'tooltipMilitarySuppliesGained',
};

/**
 * The colour is fixed first, and the function that comes back makes lines of that colour. This
 * gives the three makers below one shared argument order: icon, value, label.
 */
const coloured =
  (valueColor: string) =>
  (icon: string, value: string, label?: string): BuildTooltipLine => ({ icon, value, label, valueColor });
const gain = coloured(positiveEffectColor);
const loss = coloured(negativeEffectColor);
const special = coloured(specialEffectColor);

/**
 * A resource missing from the given table is looked up under its general name key, so `labels`
 * needs entries only where the wording differs.
 */
function resourceLabel(labels: Record<string, TextKey>, resource: string, strings: StringTable) {
  return findText(strings, labels[resource] ?? `resourceName_${resource}`);
}

/** Extra goods go abroad, at a discount, once the home market is full. */
function goodsSalesLine(goods: number, own: Own, strings: StringTable): BuildTooltipLine {
  // A missing export amount counts as no exports. Market access has a say only when there are
  // exports, and if it is missing then, the line shows no income.
  const { goodsExportAmount = 0, marketAccess = 0 } = own;
  const exports = goodsExportAmount > 0;
  // All the extra goods are valued at one rate, not split between home and abroad. With exports
  // and a market access of 0.8, 10 goods count as 10 × goodsPrice × 0.8; without exports the
  // factor is 1.
  const money = (goods * gameConfig.goodsPrice * (exports ? marketAccess : 1)) / MONEY_SCALE;
  const label = exports
    ? fillText(strings.tooltipGoodsMoneyForeign, formatPercent(marketAccess))
    : strings.tooltipGoodsMoneyDomestic;
  return { ...gain(MONEY_ICON, `+${numFormat(money, { fractionDigits: 2 })}/t`, label), equalsPrefix: true };
}

function productionLines(rule: SimpleGainableResource, own: Own, strings: StringTable): BuildTooltipLine[] {
  const { resourceName, factoryGain, rounded } = rule;
  // Rounding comes before the conversion to shown units, so it works on the rule's own figure: a
  // rounded gain of 2.6 becomes 3 and is converted afterwards.
  const shown = inShownUnits(resourceName, rounded ? Math.round(factoryGain) : factoryGain);
  const value = `+${numFormat(shown, { maxFractionDigits: fractionDigitsOf(shown) })}/t`;
  const line = gain(iconOfResource(resourceName), value, resourceLabel(PRODUCTION_LABELS, resourceName, strings));
  // The money line must directly follow its goods line, because `equalsPrefix` refers to the line
  // before. It is worked out from `factoryGain` as the rule gives it, without the rounding above.
  return resourceName === 'goods' ? [line, goodsSalesLine(factoryGain, own, strings)] : [line];
}

function addSpecialBuildingEffects(building: string, strings: StringTable): BuildTooltipLine[] {
  const resupply = (score: number) =>
    special(menuIconUrl('supplies'), `+${score}`, strings.tooltipProvinceResupplyScore);
  // The config holds the factor that is left of the damage, so subtracting 1 gives the change: a
  // factor of 0.85 would be shown as a reduction of 15 per cent.
  const fortShelter = formatPercent(gameConfig.fortDamageModPerLevel - 1);
  // The record type demands an entry for each building type that is not a factory, so a new type
  // of that sort fails to compile until its lines are added here.
  const lines: Record<Exclude<BuildingType, FactoryType>, BuildTooltipLine[]> = {
    fort: [special(menuIconUrl('fort'), fortShelter, strings.tooltipDamageReductionPerLevel)],
    airport: [special(menuIconUrl('airUnits'), strings.tooltipPlusRange, strings.tooltipAircraftRangeExtension)],
    port: [
      resupply(gameConfig.portResupplyScore),
      special(menuIconUrl('waterUnits'), strings.tooltipExtends, strings.tooltipNavalUnitRange),
    ],
    supplyHub: [resupply(gameConfig.supplyHubResupplyScore)],
  };
  // Any string may be looked up in the map. A factory, or a building that is not in the record,
  // gets an empty list.
  return new Map(Object.entries(lines)).get(building) ?? [];
}

function efficiencyWarnings(own: Own, strings: StringTable): BuildTooltipLine[] {
  const { effectiveNonCorePenaltyPercent = 0, mobilisationProductionModifier: kept = 1 } = own;
  // The occupation figure is already a percentage, but the mobilisation modifier is the share of
  // production that is kept. A modifier of 0.85 gives Math.round(100 × 0.15) = 15, and `warning`
  // turns that back into -0.15 for formatting.
  const lostToMobilisation = Math.round(100 * (1 - kept));
  const warning = (lostPercent: number, label: string) => ({
    value: formatPercent(-lostPercent / 100),
    label,
    valueColor: negativeEffectColor,
    isSmallWarning: true,
  });
  // The occupation line is listed whatever its figure. The mobilisation line needs a loss that
  // rounds to at least 1: a modifier of 0.997 gives 0.3, which rounds to 0 and adds no line.
  return [
    warning(effectiveNonCorePenaltyPercent, strings.tooltipOccupiedEfficiency),
    ...(lostToMobilisation > 0 ? [warning(lostToMobilisation, strings.mobilisationProductionPenalty)] : []),
  ];
}

/** The same for every province: what devastation and occupation take off comes only when the economy pays out. */
export function addBuildingEffects(building: BuildableBuilding, own: Own, strings: StringTable): BuildTooltipLine[] {
  // The country's own rules win over the config's, which serve when there is no country or it
  // carries none.
  const rules = own.simpleGainableResources ?? gameConfig.simpleGainableResources;
  // One building may match several rules, and each match adds its own lines. A building that
  // matches none also gets no efficiency warnings, as those concern production alone.
  const products = rules.filter((rule) => rule.factoryBuilding === building.value);
  const upkeep = loss(MONEY_ICON, `-${formatMoney(building.upkeepCost, 3)}/t`, strings.tooltipUpkeepCost);
  return [
    ...products.flatMap((rule) => productionLines(rule, own, strings)),
    ...addSpecialBuildingEffects(building.value, strings),
    ...(building.upkeepCost > 0 ? [upkeep] : []),
    ...(products.length > 0 ? efficiencyWarnings(own, strings) : []),
  ];
}

export function addEconomicEffects(
  action: EconomyActionItem,
  own: OwnCountryData,
  strings: StringTable,
): BuildTooltipLine[] {
  const income = (hundredths: number, label: string) => gain(MONEY_ICON, `+${formatMoney(hundredths)}`, label);
  // For printing money and for loans the figures are calculated again from the country. The
  // action's own `gainMoney` is not read, so the lines fit `own` even if the listed entry is
  // older.
  if (action.value === 'printMoney') {
    const { moneyGained, devastationAmount } = calculateMoneyPrintingResults(own);
    return [
      income(moneyGained, strings.tooltipImmediateCashGain),
      loss(
        menuIconUrl('devastation'),
        `+${formatPercent(devastationAmount, 1)}`,
        strings.tooltipDevastationToAllProvinces,
      ),
    ];
  }
  if (action.value === 'takeLoan') {
    const { loanAmount, paymentPerResupplyTick } = calculateLoanResults(own);
    return [
      income(loanAmount, strings.tooltipImmediateLoanMoney),
      loss(MONEY_ICON, `-${formatMoney(paymentPerResupplyTick, 2)}/t`, strings.tooltipPaymentPerResupplyTick),
    ];
  }
  // Everything else is treated as a trade and described from the fields on the action itself, so
  // an added action gets lines as long as it fills them in.
  const { resourceType, amount, sellsResource, gainMoney } = action;
  const lines: BuildTooltipLine[] = [];
  // Goods that are sold are left out here, because `describeAction` lists them among the costs.
  if (resourceType && amount && !sellsResource) {
    const label = resourceLabel(PURCHASE_LABELS, resourceType, strings);
    lines.push(gain(iconOfResource(resourceType), `+${formatWhole(amount)}`, label));
  }
  // A purchase carries no `gainMoney` and so gets no income line; a gain of 0 is left out as well.
  if (gainMoney) lines.push(income(gainMoney, strings.tooltipMoneyGained));
  return lines;
}
