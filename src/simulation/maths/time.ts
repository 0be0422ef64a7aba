// Ticks as dates, as spans of game time, and as real time.

import { gameConfig } from '../config/gameConfig';
import { detMat } from './detMat';

const MS_PER_MINUTE = 60_000;
const MINUTES_PER_MONTH = 30 * 24 * 60;
const MINUTES_PER_YEAR = 365 * 24 * 60;

/** How many times shorter than `updateTick` a tick is, by speed. Alone, the two fastest speeds are twice as fast. */
const PACE: Record<'multiplayer' | 'singleplayer', Record<number, number>> = {
  multiplayer: { 1: 0.5, 3: 2, 4: 5, 5: 10 },
  singleplayer: { 1: 0.5, 3: 2, 4: 10, 5: 20 },
};

/** The start of a day, whose month counts from 1. Unlike `Date.UTC`, it does not take the year 44 for 1944. */
export function dateToMs(year: number, month: number, day: number): number {
  return new Date(0).setUTCFullYear(year, month - 1, day);
}

/** The date of a tick. Read it with the UTC getters. */
export function getDateMsFromTick(tick: number, startDateMs: number): Date {
  return new Date(startDateMs + tick * gameConfig.tickToRealLifeMs);
}

/** The date that players see. A new world stands a tick before its first day, and is dated on that day. */
export function getShownDate(tick: number, startDateMs: number): Date {
  return getDateMsFromTick(Math.max(0, tick), startDateMs);
}

/** Real milliseconds from one tick to the next. */
export function getTickTimeForSpeed(speed: number): number {
  return gameConfig.updateTick / (PACE[gameConfig.isMultiplayerGame ? 'multiplayer' : 'singleplayer'][speed] ?? 1);
}

/** Months of 30 days. Rounded once, at the end: three months are 4628 ticks, not 3 x 1542. */
export function monthsToTicks(months: number): number {
  return detMat.floor((MINUTES_PER_MONTH / minutesPerTick()) * months);
}

/** Each day is rounded by itself, to 51 ticks. */
export function daysToTicks(days: number): number {
  return days * monthsToTicks(1 / 30);
}

/** Years of 365 days. */
export function yearsToTicks(years: number): number {
  return detMat.floor((MINUTES_PER_YEAR / minutesPerTick()) * years);
}

function minutesPerTick(): number {
  return gameConfig.tickToRealLifeMs / MS_PER_MINUTE;
}
