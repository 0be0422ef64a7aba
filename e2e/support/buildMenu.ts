import type { Page } from 'playwright-core';
import { lookAt, screenPointOf } from './game';

export async function openTab(page: Page, tab: string): Promise<void> {
  await page.mouse.move(0, 0);
  await page.locator(`[data-tab=${tab}]`).click();
}

export async function build(page: Page, tab: string, item: string, ...provinces: string[]): Promise<void> {
  await openTab(page, tab);
  await page.locator(`.build_item[data-item=${item}]`).click();
  for (const province of provinces) {
    await lookAt(page, province, 4);
    const { x, y } = await screenPointOf(page, province);
    await page.mouse.click(x, y);
  }
  await page.locator(`.queue_row[data-item=${item}]`).waitFor();
}
