// How the panels and the map write their figures.

import { gameConfig } from '@/simulation/config/gameConfig';
import { monthsToTicks } from '@/simulation/maths/time';
import { store } from '../store/store';
import { numFormat } from './numFormat';

export const MS_PER_DAY = 86_400_000;
/** Stored units in one shown unit. */
export const MONEY_SCALE = 100;
export const SCIENCE_SCALE = 1000;
const SCALES: Record<string, number> = { money: MONEY_SCALE, science: SCIENCE_SCALE };

/** An amount of a resource as the player reads it. */
export const inShownUnits = (resource: string, stored: number) => stored / (SCALES[resource] ?? 1);

/** The economy pays out every 1.4 days, and its records hold what one pay-out brings. */
export const perDay = (perPayout: number) =>
  (perPayout * MS_PER_DAY) / (gameConfig.resupplyTickInterval * gameConfig.tickToRealLifeMs);

/** Rounded to two digits, one reactor's fuel would read as two reactors'. */
export const fractionDigitsOf = (value: number) => (value !== 0 && Math.abs(value) < 0.01 ? 3 : 2);

export const formatWhole = (value?: number) => numFormat(value, { maxFractionDigits: 0 });

export const formatMoney = (hundredths: number, maxFractionDigits = 1) =>
  numFormat(hundredths / MONEY_SCALE, { maxFractionDigits });

export const formatCompact = (value: number) =>
  value >= 1000 ? numFormat(value, { compact: true, maxFractionDigits: 1 }) : numFormat(value);

export const formatPercent = (fraction: number, fractionDigits = 0) =>
  numFormat(fraction, { percent: true, fractionDigits });

/** Always signed: +25%, +0%, -30%. */
export const formatChange = (fraction: number) =>
  numFormat(fraction, { percent: true, fractionDigits: 0, signDisplay: 'always' });

export function calculateDays(ticks: number): number {
  return Math.ceil((ticks * gameConfig.tickToRealLifeMs) / MS_PER_DAY);
}

export function formatBuildTime(months: number): string {
  return `${formatWhole(calculateDays(monthsToTicks(months)))} ${store.state.localizedStrings.daysLabel}`;
}
