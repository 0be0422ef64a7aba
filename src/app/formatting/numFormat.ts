import { store } from '../store/store';

export interface NumFormatOptions {
  /** Sets the minimum and the maximum together. */
  fractionDigits?: number;
  minFractionDigits?: number;
  maxFractionDigits?: number;
  /** 1.5K, or with "long" 1.5 thousand. */
  compact?: boolean | 'long';
  percent?: boolean;
  /** A sign on every value except zero. */
  signed?: boolean;
  signDisplay?: Intl.NumberFormatOptions['signDisplay'];
}

/** Anything this close to zero is shown as zero. */
export const ZERO_TOLERANCE = 0.0001;

const formatters = new Map<string, Intl.NumberFormat>();

function toIntlOptions(options: NumFormatOptions): Intl.NumberFormatOptions {
  return {
    minimumFractionDigits: options.minFractionDigits ?? options.fractionDigits,
    maximumFractionDigits: options.maxFractionDigits ?? options.fractionDigits,
    notation: options.compact ? 'compact' : undefined,
    compactDisplay: options.compact === 'long' ? 'long' : undefined,
    // German, Chinese and Japanese do not shorten 4000, and would write it unlike the plain 4.000 beside it.
    useGrouping: options.compact ? 'always' : undefined,
    style: options.percent ? 'percent' : undefined,
    signDisplay: options.signDisplay ?? (options.signed ? 'exceptZero' : 'negative'),
  };
}

function getFormatter(options: NumFormatOptions): Intl.NumberFormat {
  const { locale } = store.state;
  const intlOptions = toIntlOptions(options);
  const key = `${locale}|${JSON.stringify(intlOptions)}`;
  const formatter = formatters.get(key) ?? new Intl.NumberFormat(locale, intlOptions);
  formatters.set(key, formatter);
  return formatter;
}

/** A number as the current language writes it. A missing value gives the empty text. */
export function numFormat(value: number | null | undefined, options: NumFormatOptions = {}): string {
  if (value === null || value === undefined || Number.isNaN(value)) return '';
  return getFormatter(options).format(Math.abs(value) <= ZERO_TOLERANCE ? 0 : value);
}

/** For a share so small that `numFormat` would take it for zero: 0.003%. */
export function formatTinyPercent(fraction: number): string {
  return getFormatter({ percent: true, maxFractionDigits: 3 }).format(fraction);
}
