// Finds what a reader would stumble over, without a picture.
import type { Page } from 'playwright-core';
import { getEnglishStrings } from '@/localisation/languages';
import { type MeasuredText, measureTexts } from './measure';

export interface Findings {
  faults: string[];
  smallestTextPx: number;
}

const SLACK_PX = 2;
const UNFILLED = /\{\w+\}|\bundefined\b|\bNaN\b|\[object /;
/** Without those that are ordinary words too. */
const KEYS = new Set(Object.keys(getEnglishStrings()).filter((key) => /[A-Z_]/.test(key)));

function overlaps(one: MeasuredText, other: MeasuredText): boolean {
  if (one === other || one.layer !== other.layer) return false;
  return one.lines.some((a) =>
    other.lines.some(
      (b) =>
        Math.min(a.right, b.right) - Math.max(a.left, b.left) > SLACK_PX &&
        Math.abs(a.middle - b.middle) < Math.min(one.sizePx, other.sizePx) / 2,
    ),
  );
}

const FAULTS: Record<string, (text: MeasuredText, all: MeasuredText[]) => boolean> = {
  cut: ({ cutPx }) => cutPx > SLACK_PX,
  spills: ({ spillPx }) => spillPx > SLACK_PX,
  overlaps: (text, all) => all.some((other) => overlaps(text, other)),
  raw: ({ words }) => UNFILLED.test(words) || words.split(/\W+/).some((word) => KEYS.has(word)),
};

/** Whether one panel covers another is left to the eye. */
export async function inspect(page: Page): Promise<Findings> {
  const texts = await page.evaluate(measureTexts);
  const faults = texts.flatMap((text) => {
    const kind = Object.entries(FAULTS).find(([, isFaulty]) => isFaulty(text, texts))?.[0];
    return kind ? `${kind} .${text.className} "${text.words.slice(0, 40)}"` : [];
  });
  return { faults: [...new Set(faults)], smallestTextPx: Math.min(...texts.map(({ sizePx }) => sizePx)) };
}
