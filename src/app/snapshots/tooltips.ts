import type { CountryLook } from './CountryUiData';

/** A header, a separator, a result or a figure: the first of `header`, `separator` and `result` that is set decides. */
export interface BasicTooltipLine {
  header?: string;
  separator?: boolean;
  result?: string;
  label?: string;
  value?: string;
  icon?: string;
  color?: 'positive' | 'negative' | 'neutral' | 'warning';
}

export type BasicTooltipContent = string | { lines: BasicTooltipLine[] };

export type RichTooltipSegment = { text: string; country?: undefined } | { country: CountryLook; text?: undefined };

export interface TooltipItem {
  icon?: string;
  value: string;
  valueColor?: string;
  label?: string;
  /** Follows the label behind an arrow. */
  suffix?: string;
  suffixIcon?: string;
  suffixColor?: string;
}

export interface TooltipContent {
  title?: string;
  content?: string;
  items?: TooltipItem[];
}

export interface TooltipRequest extends TooltipContent {
  /** The tooltip hangs under this event's target. */
  event: MouseEvent;
  /** Per cent of the window's width and height. */
  offset?: { x?: number; y?: number };
  small?: boolean;
}
