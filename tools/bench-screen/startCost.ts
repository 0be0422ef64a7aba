import type { Page } from 'playwright-core';
import { waitForMenu } from '../../e2e/support/menus';

export const MENU_BUDGET_MS = 2000;
export const MAP_BUDGET_MS = 5000;

/** A new browser takes a second or two to paint anything at all, which it had better do here. */
export const WARM_UP_PAGE = 'data:text/html,Ready';

async function firstPaintMs(page: Page): Promise<number> {
  const paint = await page.waitForFunction(() => performance.getEntriesByName('first-contentful-paint')[0]?.startTime);
  return (await paint.jsonValue()) ?? Number.NaN;
}

/** From the request for the page to its menu, and from the click on Play to the map with the black bars gone. */
export async function measureStart(page: Page, url: string): Promise<{ menuMs: number; mapMs: number }> {
  await firstPaintMs(page);
  await page.goto(url);
  await waitForMenu(page);
  const menuMs = await firstPaintMs(page);
  await page.locator('.play_container .entry.is_first').click();
  await page.locator('.scenario_row', { hasText: '1936' }).first().click();
  const mapMs = await page.locator('.scenario_dialog .play_button').evaluate(async (play: HTMLElement) => {
    const start = performance.now();
    play.click();
    while (!document.querySelector('.country_selection') || document.querySelector('.black_bar')) {
      await new Promise(requestAnimationFrame);
    }
    return performance.now() - start;
  });
  return { menuMs, mapMs };
}
