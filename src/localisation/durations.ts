/*
 * Splits a count of months into whole years and the months left over, with nouns from the given
 * table; zero months give an empty string.
 */
import type { StringTable } from './StringTable';

const MONTHS_PER_YEAR = 12;

/** "2 years 1 month". A part that is zero is left out. */
export function formatMonthsDuration(strings: StringTable, months: number): string {
  const counted = (count: number, singular: string, plural: string) =>
    count > 0 ? [`${count} ${count === 1 ? singular : plural}`] : [];
  return [
    ...counted(Math.floor(months / MONTHS_PER_YEAR), strings.yearSingular, strings.yearPlural),
    ...counted(months % MONTHS_PER_YEAR, strings.monthSingular, strings.monthPlural),
  ].join(' ');
}
