// What the editor's number fields accept.
import { clamp } from '@/app/clamp';
import { dateToMs } from '@/simulation/maths/time';

export const MAX_YEAR = 2999;
export const MAX_COOLDOWN_MONTHS = 72;
export const MAX_POPULATION_MILLIONS = 99_999;
export const AGGRESSIVENESS_RANGE = { min: 0, max: 1.5, step: 0.05, fractionDigits: 2 };

export function daysInMonth(year: number, month: number): number {
  return new Date(dateToMs(year, month + 1, 0)).getUTCDate();
}

/** What is no number becomes the least. */
export function clampValue(text: string, min: number, max: number, whole: boolean): number {
  const value = whole ? Number.parseInt(text, 10) : Number.parseFloat(text);
  return Number.isNaN(value) ? min : clamp(value, min, max);
}

/** The number in the field that has changed, within the limits; the field is made to show it too. */
export function commitField({ target }: Event, min: number, max: number, whole: boolean): number {
  if (!(target instanceof HTMLInputElement)) return min;
  const value = clampValue(target.value, min, max, whole);
  target.value = String(value);
  return value;
}
