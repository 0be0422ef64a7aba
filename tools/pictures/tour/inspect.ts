// Finds what a reader or a finger would stumble over, without a picture.
import type { Page } from 'playwright-core';
import { getEnglishStrings } from '@/localisation/languages';
import { type MeasuredTarget, measureTargets } from './measureTargets';
import { type MeasuredText, measureTexts } from './measureTexts';

export interface Findings {
  faults: string[];
  smallestTextPx: number;
}

/**
 * Smaller excesses are put down to rounding and are not reported.
 */
const SLACK_PX = 2;
const SMALLEST_TARGET_PX = 32;
/** A phone in landscape has the least room. */
const SMALLEST_TEXT_PX = { upright: 9, landscape: 5.2 };

/** What the player has opened may lie over the rest of the game. */
const OPENED = new Set([
  'battle_info_wrapper',
  'build_menu_wrapper',
  'build_tooltip_wrapper',
  'custom_puppet_panel',
  'diplomacy_container_wrapper',
  'flag_creator',
  'game_over_backdrop',
  'game_select_dropdown',
  'notification_layer',
  'overlay_backdrop',
  'player_list_container',
  'province_search_menu',
  'side_panel_host',
  'stats_container',
]);

/** On a small screen, the lists at the side may lie under these. */
const UNDER_CARDS: Record<string, string[]> = {
  floating_card: ['exit_cross', 'news_filter', 'trash_button'],
  tutorial_layer: ['allied_territory', 'army_button', 'exit_cross', 'news_filter', 'target_flag'],
};

/**
 * Finds a placeholder that was never replaced, such as {count}, and values that were turned into
 * text by mistake.
 */
const UNFILLED = /\{\w+\}|\bundefined\b|\bNaN\b|\[object /;
/** Without those that are ordinary words too. */
const KEYS = new Set(Object.keys(getEnglishStrings()).filter((key) => /[A-Z_]/.test(key)));

/**
 * Two lines collide if they share more than 2 px of width and their middles are closer than half
 * the smaller text size. Texts of 12 and 16 px collide when the middles are less than 6 px apart.
 * Texts of different layers are not compared.
 */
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

/**
 * The order decides what is reported: inspect takes the first kind that applies, so a text that is
 * both cut and small is named as cut.
 */
const TEXT_FAULTS: Record<string, (text: MeasuredText, all: MeasuredText[], smallestPx: number) => boolean> = {
  cut: ({ cutPx }) => cutPx > SLACK_PX,
  spills: ({ spillPx }) => spillPx > SLACK_PX,
  overlaps: (text, all) => all.some((other) => overlaps(text, other)),
  raw: ({ words }) => UNFILLED.test(words) || words.split(/\W+/).some((word) => KEYS.has(word)),
  small: ({ sizePx }, _all, smallestPx) => sizePx < smallestPx,
};

function faultOfTarget(target: MeasuredTarget, isTouch: boolean): string[] {
  const { className, widthPx, heightPx, coveredBy, hemmedInBy } = target;
  // An exit_cross may lie under a floating_card, but an army_button may not. The opened panels may
  // cover anything.
  const mayCover = (name: string) => OPENED.has(name) || UNDER_CARDS[name]?.includes(className);
  // This comes before the check of the size, since a covered target cannot be measured fairly.
  if (coveredBy.some(mayCover)) return [];
  if (coveredBy.length > 0) return [`covered .${className} by .${coveredBy[0]}`];
  // Size counts on touch screens only. A target of 50 x 30 px is too small, as its shorter side is
  // below 32, unless a panel that may cover it takes the room.
  const isSmall = isTouch && Math.min(widthPx, heightPx) < SMALLEST_TARGET_PX && !hemmedInBy.some(mayCover);
  return isSmall ? [`small target .${className} ${Math.floor(widthPx)} x ${Math.floor(heightPx)} px`] : [];
}

export async function inspect(page: Page): Promise<Findings> {
  // The frame rate is for developers.
  const texts = (await page.evaluate(measureTexts)).filter(({ className }) => className !== 'frame_rate');
  // Playwright sends the source of these functions to the page, so they can use nothing from their
  // modules.
  const { targets, beyond } = await page.evaluate(measureTargets);
  const isTouch = await page.evaluate(() => window.IS_MOBILE_DEVICE === true);
  const isUpright = await page.evaluate(() => innerHeight > innerWidth);
  const smallestPx = SMALLEST_TEXT_PX[isUpright ? 'upright' : 'landscape'];
  const faults = [
    ...texts.flatMap((text) => {
      const kind = Object.entries(TEXT_FAULTS).find(([, isFaulty]) => isFaulty(text, texts, smallestPx))?.[0];
      return kind ? `${kind} .${text.className} "${text.words.slice(0, 40)}"` : [];
    }),
    ...targets.flatMap((target) => faultOfTarget(target, isTouch)),
    ...beyond
      .filter(({ px }) => px > SLACK_PX)
      .map(({ className, px }) => `beyond the edge .${className} ${Math.round(px)} px`),
  ];
  // Equal faults, as from the rows of a list, are merged into one. Without any text the smallest
  // size is Infinity.
  return { faults: [...new Set(faults)], smallestTextPx: Math.min(...texts.map(({ sizePx }) => sizePx)) };
}
