/*
 * Words the country's raw figures as the texts and colours of the top bar. Each counter has a
 * style that says how its stock, its change and the parts of that change are written, and
 * resources of mods share a fallback style. The listing function picks the counters and their
 * order, then has each described through its style. Changes are turned from pay-outs into days
 * here, so callers pass amounts just as the country holds them.
 */
import { menuIconUrl, resourceIconUrl } from '@/app/assets/iconUrls';
import {
  formatPercent,
  formatWhole,
  fractionDigitsOf,
  MONEY_SCALE,
  perDay,
  SCIENCE_SCALE,
} from '@/app/formatting/formats';
import { numFormat } from '@/app/formatting/numFormat';
import type { ResourceGainLoss } from '@/simulation/config/resources';
import { modResourceRegistry } from '@/simulation/registries';

export const increasingResourceColor = '#66ff66';
export const decreasingResourceColor = '#ff9999';

/** What the top bar has copied from the own country, in the country's units. Whatever flows is that of one pay-out. */
export interface ResourceFigures {
  /**
   * The stock, and the change that the last pay-out made to it.
   */
  resources: Record<string, { value: number; delta: number }>;
  previousResourceGainLoss: Record<string, ResourceGainLoss>;
  goodsInternalConsumption: number;
  goodsExternalConsumption: number;
  totalSupplyDeficitForFullReinforcement: number;
  devastation: number;
  devastationRepairSpeedFraction: number;
  scienceNeededForNewTech: number;
  marketAccess: number;
  hasNuclearBreederReactorsTech: boolean;
}

export interface TopBarCounter {
  key: string;
  icon: string;
  value: string;
  /**
   * Left out for counters that have a level but no change to report, such as market access.
   */
  delta?: string;
  deltaColor: string;
  /** Turns red when it is empty. */
  canDeplete: boolean;
}

interface CounterStyle {
  icon: string;
  value: (amount: number, figures: ResourceFigures) => string;
  /** The change of a day. */
  delta?: (change: number) => string;
  /** One row of the day's breakdown. */
  term?: (amount: number) => string;
  canDeplete?: boolean;
}

/**
 * Takes the settings first and the amount later, so the result can be used as a formatter in the
 * table below. The scale is divided out before rounding: one decimal at a scale of 100 writes 1230
 * as 12.3.
 */
const fixed =
  (fractionDigits: number, scale = 1) =>
  (value: number) =>
    numFormat(value / scale, { fractionDigits });

const atMost = (maxFractionDigits: number) => (value: number) => numFormat(value, { maxFractionDigits });

/**
 * Written out in full up to 99,999 and shortened from there on, so 100,000 becomes 100K.
 */
export const formatStockpile = (amount: number) =>
  numFormat(amount, { compact: amount >= 100_000, maxFractionDigits: 0 });

const formatPeople = (people: number) => numFormat(people, { compact: true, fractionDigits: 1 });

const COUNTER_STYLES = {
  money: {
    icon: menuIconUrl('money'),
    // The limit is compared in stored units, hence the scale on both sides of the choice. Below
    // 1,000 the decimal is kept, above it is dropped.
    value: (amount) => fixed(amount >= 1000 * MONEY_SCALE ? 0 : 1, MONEY_SCALE)(amount),
    delta: fixed(1, MONEY_SCALE),
    term: fixed(1, MONEY_SCALE),
    canDeplete: true,
  },
  supplies: { icon: menuIconUrl('supplies'), value: formatStockpile, delta: formatWhole, canDeplete: true },
  construction: {
    icon: menuIconUrl('construction'),
    value: formatStockpile,
    delta: formatWhole,
    term: fixed(1),
    canDeplete: true,
  },
  science: {
    icon: menuIconUrl('science'),
    // Progress and goal share one format, giving a text such as progress/goal.
    value: (amount, figures) => [amount, figures.scienceNeededForNewTech].map(fixed(0, SCIENCE_SCALE)).join('/'),
    delta: fixed(1, SCIENCE_SCALE),
    term: fixed(1, SCIENCE_SCALE),
  },
  nuclearFuel: {
    icon: resourceIconUrl('nuclearFuel'),
    // The number of decimals depends on the amount, so that 0.005 is not rounded away to zero.
    value: (amount) => fixed(fractionDigitsOf(amount))(amount),
    delta: fixed(3),
    term: atMost(3),
  },
  manpower: {
    icon: menuIconUrl('manpower'),
    // Millions get two decimals because one step of a whole million would hide too much: 1,500,000
    // reads 1.50M, while 674,300 reads 674K.
    value: (amount) => numFormat(amount, { compact: true, fractionDigits: amount >= 1_000_000 ? 2 : 0 }),
    delta: formatPeople,
    term: formatPeople,
    canDeplete: true,
  },
  goods: {
    icon: menuIconUrl('goods'),
    // Ignores the stock and shows what is sold in a day at home and abroad, in this order.
    value: (_, figures) =>
      [figures.goodsInternalConsumption, figures.goodsExternalConsumption]
        .map((sold) => formatWhole(perDay(sold)))
        .join('|'),
  },
  market: { icon: menuIconUrl('marketAccess'), value: (_, figures) => formatPercent(figures.marketAccess, 1) },
  devastation: { icon: menuIconUrl('devastation'), value: (_, figures) => formatPercent(figures.devastation, 1) },
} satisfies Record<string, CounterStyle>;

/** The game's own counters; those of mods are named by their resource. */
export type CounterKey = keyof typeof COUNTER_STYLES;

/**
 * Checks own keys alone, so a mod resource called toString would not be mistaken for a built-in
 * counter.
 */
export const isCounterKey = (key: string): key is CounterKey => Object.hasOwn(COUNTER_STYLES, key);

/**
 * A key without a style is taken for a mod's resource: its icon goes by its name, and decimals are
 * limited rather than fixed.
 */
function styleOf(key: string): CounterStyle {
  if (isCounterKey(key)) return COUNTER_STYLES[key];
  return { icon: resourceIconUrl(key), value: atMost(1), delta: atMost(2), term: atMost(2), canDeplete: true };
}

/** The change of a pay-out as that of a day: "(+1.5)", "(0.0)", "(-3)". */
export function formatDelta(key: string, change: number): string {
  // The sign is taken from the raw change and a minus comes with the number itself. For money a
  // change of -140 per pay-out becomes (-1.0). Counters without a format for changes fall back to
  // whole numbers.
  return `(${change > 0 ? '+' : ''}${(styleOf(key).delta ?? formatWhole)(perDay(change))})`;
}

/** A part of a pay-out as that of a day. */
export function formatTerm(key: string, amount: number): string {
  // Adds no plus sign; callers put it in front where they want one.
  return (styleOf(key).term ?? formatWhole)(perDay(amount));
}

export function describeCounter(key: string, figures: ResourceFigures): TopBarCounter {
  // A missing delta format leaves the counter's delta undefined, so it is told apart from a change
  // of zero.
  const { icon, value: formatValue, delta: showsDelta, canDeplete = false } = styleOf(key);
  // Market access and devastation have no entry among the resources. They get zeros here, and
  // their formatters read the figures instead.
  const { value = 0, delta = 0 } = figures.resources[key] ?? {};
  return {
    key,
    icon,
    value: formatValue(value, figures),
    delta: showsDelta && formatDelta(key, delta),
    deltaColor: delta > 0 ? increasingResourceColor : decreasingResourceColor,
    canDeplete,
  };
}

/** The counters of the bar, left to right. */
export function listCounters(figures: ResourceFigures): TopBarCounter[] {
  const stocks: CounterKey[] = ['money', 'supplies', 'construction', 'science'];
  // Added before the lists are joined, so that it stands right after science and ahead of the
  // resources of mods.
  if (figures.hasNuclearBreederReactorsTech) stocks.push('nuclearFuel');
  // The record also holds the built-in resources, nuclear fuel included even without its
  // technology. Without this filter they would be listed a second time.
  const ofMods = Object.keys(figures.resources).filter(modResourceRegistry.isModResource);
  const others: CounterKey[] = ['manpower', 'goods', 'market', 'devastation'];
  return [...stocks, ...ofMods, ...others].map((key) => describeCounter(key, figures));
}
