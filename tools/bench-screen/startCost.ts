import type { Page } from 'playwright-core';
import { waitForMenu } from '../../e2e/support/menus';

export const MENU_BUDGET_MS = 2000;
export const MAP_BUDGET_MS = 5000;

/** From the request for the page to its menu, and from the click on Play to the map with the black bars gone. */
export async function measureStart(page: Page): Promise<{ menuMs: number; mapMs: number }> {
  await waitForMenu(page);
  const paint = await page.waitForFunction(() => performance.getEntriesByName('first-contentful-paint')[0]?.startTime);
  const menuMs = (await paint.jsonValue()) ?? Number.NaN;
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
