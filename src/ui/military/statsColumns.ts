/*
 * Defines the number columns of the country statistics, and the sorting of their rows. Each column
 * names a numeric field and brings its own format and, where good or bad applies, its tone. A
 * column's key can be passed to sortCountries, which also accepts the name.
 */
import { formatPercent, MONEY_SCALE } from '@/app/formatting/formats';
import { numFormat } from '@/app/formatting/numFormat';
import type { CountryStatsRow } from '@/app/snapshots/statistics';
import type { TextKey } from '@/localisation/StringTable';

/**
 * Fields that are not numbers become never and drop out of the union, so a column can't point at
 * text.
 */
type FigureKey = {
  [Key in keyof CountryStatsRow]: CountryStatsRow[Key] extends number ? Key : never;
}[keyof CountryStatsRow];
export type SortKey = FigureKey | 'name';

interface FigureColumn {
  key: FigureKey;
  label: TextKey;
  format(value: number): string;
  tone?(value: number): 'good' | 'bad' | undefined;
}

function formatIncome(hundredths: number): string {
  const amount = hundredths / MONEY_SCALE;
  // 99_990 hundredths give 999.9 in full; 100_000 give 1000 and switch to the short form, 1.0K.
  return numFormat(amount, { compact: amount >= 1000, fractionDigits: 1 });
}

function formatLargeNumber(value: number): string {
  if (value < 1000) return numFormat(value, { fractionDigits: 0 });
  // Millions get a second decimal: 1_250_000 is written 1.25M.
  return numFormat(value, { compact: true, fractionDigits: value >= 1_000_000 ? 2 : 1 });
}

const formatKD = (ratio: number) =>
  ratio === Number.POSITIVE_INFINITY ? '∞' : numFormat(ratio, { fractionDigits: 2 }) || '-';

function kdClass(ratio: number) {
  // A ratio of 0 or NaN gets no tone; an infinite one counts as good.
  if (!ratio) return undefined;
  return ratio >= 1 ? 'good' : 'bad';
}

export const figureColumns: readonly FigureColumn[] = [
  { key: 'grossIncome', label: 'statsColumnIncome', format: formatIncome },
  { key: 'powerScore', label: 'statsColumnPower', format: (score) => numFormat(score, { fractionDigits: 1 }) },
  { key: 'troopsDied', label: 'statsColumnManpowerLost', format: formatLargeNumber, tone: () => 'bad' },
  { key: 'troopsKilled', label: 'statsColumnTroopsKilled', format: formatLargeNumber, tone: () => 'good' },
  { key: 'kdRatio', label: 'statsColumnKDRatio', format: formatKD, tone: kdClass },
  { key: 'provinceCount', label: 'statsColumnProvinces', format: numFormat },
  { key: 'declaredWarsCount', label: 'statsColumnWarsDeclared', format: numFormat },
  { key: 'marketAccess', label: 'statsColumnMarketAccess', format: formatPercent },
];

/** Equal rows keep their order in both directions. */
export function sortCountries(rows: readonly CountryStatsRow[], key: SortKey, isAscending: boolean): CountryStatsRow[] {
  // No subtraction: two infinite ratios have no difference.
  const compare = (a: CountryStatsRow, b: CountryStatsRow) =>
    key === 'name' ? a.name.localeCompare(b.name) : Number(a[key] > b[key]) - Number(a[key] < b[key]);
  // Swapping the arguments leaves ties at 0, so the stable sort keeps them in place. toSorted
  // returns a new array and leaves the given rows alone.
  return rows.toSorted((a, b) => (isAscending ? compare(a, b) : compare(b, a)));
}
