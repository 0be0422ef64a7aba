import { getShownDate } from '@/simulation/maths/time';
import { store } from '../store/store';

const DAY = { year: 'numeric', month: 'short', day: 'numeric' } as const;

/** Days of the game are in UTC, so that the player's own time zone never shifts them. */
const STYLES = {
  gameDay: { ...DAY, timeZone: 'UTC' },
  /** Keeps its width as the days pass. */
  paddedGameDay: { ...DAY, day: '2-digit', timeZone: 'UTC' },
  localTime: { ...DAY, hour: '2-digit', minute: '2-digit' },
} satisfies Record<string, Intl.DateTimeFormatOptions>;

type DateStyle = keyof typeof STYLES;

const formatters = new Map<string, Intl.DateTimeFormat>();

/** A date as the current language writes it. A missing or unreadable one gives the empty text. */
export function formatDate(time: Date | string | number | undefined, style: DateStyle): string {
  const date = new Date(time ?? Number.NaN);
  if (Number.isNaN(date.getTime())) return '';
  const { locale } = store.state;
  const key = `${locale}|${style}`;
  const formatter = formatters.get(key) ?? new Intl.DateTimeFormat(locale, STYLES[style]);
  formatters.set(key, formatter);
  return formatter.format(date);
}

export function formatTickToDate(tick: number, style: DateStyle = 'gameDay'): string {
  return formatDate(getShownDate(tick, store.state.gameStartDateMs ?? 0), style);
}
