/*
 * Builds the title, the text and the rows of a resource's tooltip. The rows come in two groups:
 * how things stand now, then what a day changes with the terms behind it. Numbers go through the
 * same formatters as the top bar, so both show the same figure in the same way. A key that belongs
 * neither to a counter nor to a mod gets a general text without rows.
 */
import { menuIconUrl } from '@/app/assets/iconUrls';
import { formatPercent, perDay } from '@/app/formatting/formats';
import { numFormat } from '@/app/formatting/numFormat';
import type { TooltipContent, TooltipItem } from '@/app/snapshots/tooltips';
import { findText, type StringTable, type TextKey } from '@/localisation/StringTable';
import { getResourceLabel } from '@/rules/events/changeableResources';
import type { ResourceGainLoss } from '@/simulation/config/resources';
import { modResourceRegistry } from '@/simulation/registries';
import {
  type CounterKey,
  decreasingResourceColor,
  describeCounter,
  formatDelta,
  formatStockpile,
  formatTerm,
  increasingResourceColor,
  isCounterKey,
  type ResourceFigures,
} from './resourceFigures';

/** The stem of each counter's `...ResourceName` and `...ResourceDescription` texts. */
const TEXT_STEMS = {
  money: 'money',
  supplies: 'militarySupplies',
  construction: 'constructionMaterials',
  science: 'science',
  nuclearFuel: 'nuclearFuel',
  manpower: 'manpower',
  goods: 'civilianGoods',
  market: 'worldMarketAccess',
  devastation: 'devastation',
} as const satisfies Record<CounterKey, string>;

/**
 * The order here is the order of the rows. The total is not among them because it heads the
 * breakdown as the change per day.
 */
const BREAKDOWN: [term: keyof ResourceGainLoss, label: TextKey][] = [
  ['gainBaseCountry', 'countryBaseLabel'],
  ['gainFromProvince', 'fromProvincesLabel'],
  ['gainFromBuildings', 'fromBuildingsLabel'],
  ['gainFromSellingGoodsInternalMarket', 'internalMarketLabel'],
  ['gainFromSellingGoodsExternalMarket', 'externalMarketLabel'],
  ['lossFromBuildingUpkeep', 'buildingUpkeepLabel'],
  ['lossFromTroopUpkeep', 'troopUpkeepLabel'],
  ['lossFromTroopReinforcement', 'troopReinforcementLabel'],
  ['lossFromLoanPayments', 'loanPaymentsLabel'],
  ['gainFromMobilisation', 'mobilisationLabel'],
  ['gainFromPuppetTribute', 'gainFromPuppetsLabel'],
  ['lossFromPuppetTribute', 'lossToOverlordLabel'],
  ['lossFromIdeologyReform', 'lossFromIdeologyReformLabel'],
  ['lossFromDevastationRepair', 'lossFromDevastationRepairLabel'],
];

const colorOf = (isLoss: boolean) => (isLoss ? decreasingResourceColor : increasingResourceColor);

/**
 * The deficit is held as a positive number and gets its minus here. With nothing lacking the row
 * stays, showing a plain 0 in the surrounding text colour.
 */
function supplyDeficitRow({ totalSupplyDeficitForFullReinforcement: deficit }: ResourceFigures, strings: StringTable) {
  const label = strings.supplyDeficitLabel;
  if (deficit > 0) return { value: `-${formatStockpile(deficit)}`, valueColor: decreasingResourceColor, label };
  return { value: '0', valueColor: 'inherit', label };
}

/**
 * A fraction of 1 is full speed, so anything below it takes the colour of a loss.
 */
function repairSpeedRow({ devastationRepairSpeedFraction: speed }: ResourceFigures, strings: StringTable): TooltipItem {
  return {
    icon: menuIconUrl('construction'),
    value: formatPercent(speed),
    valueColor: colorOf(speed < 1),
    label: strings.devastationRepairSpeedLabel,
  };
}

/**
 * The quantity sold and the money earned are both amounts of one pay-out and are both turned into
 * days. Earnings of 210 are written as +1.5, and without a record they count as zero.
 */
function goodsSalesRow(sold: number, label: string, earned = 0): TooltipItem {
  return {
    icon: menuIconUrl('goods'),
    value: numFormat(perDay(sold), { fractionDigits: 1 }),
    label,
    suffix: `+${formatTerm('money', earned)}`,
    suffixIcon: menuIconUrl('money'),
    suffixColor: increasingResourceColor,
  };
}

/** How things stand now. */
function standingRows(key: string, figures: ResourceFigures, strings: StringTable): TooltipItem[] {
  const { icon, value } = describeCounter(key, figures);
  // Earnings from goods are booked under money, so the goods tooltip has to look there. Before the
  // first update there is no such record, which is why it is read with optional access below.
  const income = figures.previousResourceGainLoss.money;
  switch (key) {
    case 'supplies':
      return [{ icon, value, label: strings.currentSuppliesLabel }, supplyDeficitRow(figures, strings)];
    case 'science':
      return [{ icon, value, label: strings.progressLabel }];
    case 'devastation':
      return [{ icon, value, label: strings.currentLabel }, repairSpeedRow(figures, strings)];
    case 'goods':
      return [
        goodsSalesRow(
          figures.goodsInternalConsumption,
          strings.internalConsumptionLabel,
          income?.gainFromSellingGoodsInternalMarket,
        ),
        goodsSalesRow(
          figures.goodsExternalConsumption,
          strings.externalTradeLabel,
          income?.gainFromSellingGoodsExternalMarket,
        ),
      ];
    // Serves the remaining built-in counters as well as all resources of mods.
    default:
      return [{ icon, value, label: strings.currentLabel }];
  }
}

/** What a day changes, going by the last pay-out, and the terms that it is made of. */
function changeRows(key: string, figures: ResourceFigures, strings: StringTable): TooltipItem[] {
  const delta = figures.resources[key]?.delta;
  // Market access and devastation are not copied as resources, so their tooltips end with the
  // standing rows. A delta of 0 is a known change and still gets its row.
  if (delta === undefined) return [];
  const { icon } = describeCounter(key, figures);
  const terms = BREAKDOWN.flatMap(([term, label]) => {
    const amount = figures.previousResourceGainLoss[key]?.[term];
    // Terms that are missing or zero make no row, so the breakdown names just what took part in
    // the last pay-out.
    if (!amount) return [];
    // A loss is stored as a negative number and brings its own minus. For money, 210 becomes +1.5
    // and -350 becomes -2.5.
    const value = `${amount > 0 ? '+' : ''}${formatTerm(key, amount)}`;
    return { value, valueColor: colorOf(amount < 0), label: strings[label] };
  });
  // The total comes first and in brackets, which sets it apart from the terms that it sums up.
  return [
    { icon, value: formatDelta(key, delta), valueColor: colorOf(delta < 0), label: strings.perDayLabel },
    ...terms,
  ];
}

export function describeResource(key: string, figures: ResourceFigures, strings: StringTable): TooltipContent {
  const stem = isCounterKey(key) ? TEXT_STEMS[key] : undefined;
  // Has to be tested before any rows are built, because the style lookup would treat an unknown
  // key as a mod's resource and show it with zeros.
  if (!stem && !modResourceRegistry.isModResource(key)) {
    return { title: strings.defaultResourceName, content: strings.defaultResourceDescription, items: [] };
  }
  // Built-in texts are found by stem, so supplies leads to militarySuppliesResourceName. Texts of
  // mods are looked up by the resource's id, as in resourceDescription_tin.
  return {
    title: stem ? strings[`${stem}ResourceName`] : getResourceLabel(strings, key),
    content: stem ? strings[`${stem}ResourceDescription`] : findText(strings, `resourceDescription_${key}`),
    items: [...standingRows(key, figures, strings), ...changeRows(key, figures, strings)],
  };
}
