/*
 * Drives the build menu by clicks to place orders, and reaches into the running game to give the
 * player stock or shorten the queue.
 */
import type { Page } from 'playwright-core';
import { clickOnMap, lookAt } from './game';

export async function openTab(page: Page, tab: string): Promise<void> {
  await page.locator(`[data-tab=${tab}]`).click();
}

export async function build(page: Page, tab: string, item: string, ...provinces: string[]): Promise<void> {
  await openTab(page, tab);
  await page.locator(`.build_item[data-item=${item}]`).click();
  for (const province of provinces) {
    await lookAt(page, province, 4);
    await clickOnMap(page, province);
  }
  // The item's row in the queue shows that the order went through, so a caller can go on to
  // hastenQueue.
  await page.locator(`.queue_row[data-item=${item}]`).waitFor();
}

export function grant(page: Page, stock: Partial<Record<'money' | 'science' | 'construction' | 'supplies', number>>) {
  // Sets the amounts rather than adding them; without a country nothing happens.
  return page.evaluate(
    (amounts) => void Object.assign(window.kestrovaTest.clientGame.ownCountry ?? {}, amounts),
    stock,
  );
}

/** Months of waiting would show nothing more. */
export function hastenQueue(page: Page): Promise<void> {
  return page.evaluate(() => {
    for (const item of window.kestrovaTest.clientGame.ownCountry?.buildItemQueue.values() ?? []) item.timeToBuild = 50;
  });
}
