import type { Page } from 'playwright-core';
import type { BusEventName } from '@/app/bus/bus';
import type { PictureScene } from '../scenes';

export type Step = (page: Page) => Promise<unknown>;

export const click =
  (selector: string): Step =>
  (page) =>
    page.locator(selector).first().click();

function enter(element: Element): void {
  const { x, y } = element.getBoundingClientRect();
  element.dispatchEvent(new MouseEvent('mouseenter', { clientX: x, clientY: y }));
}

export const hover =
  (selector: string): Step =>
  async (page) => {
    const isTouch = await page.evaluate(() => window.IS_MOBILE_DEVICE);
    const target = page.locator(selector).first();
    await target.hover();
    // A touch screen may take the mouse for the browser's imitation of one.
    if (isTouch) await target.evaluate(enter);
  };

export const shown =
  (selector: string): Step =>
  (page) =>
    page.locator(selector).first().waitFor();

export const tell =
  (event: BusEventName, ...args: (string | number | object)[]): Step =>
  (page) =>
    page.evaluate(`kestrovaTest.globalEvents.$emit(...${JSON.stringify([event, ...args])})`);

export const inTurn =
  (...steps: Step[]) =>
  async (page: Page) => {
    for (const step of steps) await step(page);
  };

export interface TourScene extends PictureScene {
  /** Its texts were put together when it opened, and do not follow a change of language. */
  keepsItsWords?: boolean;
}

export const scene = (name: string, ...steps: Step[]): TourScene => ({ name, arrange: inTurn(...steps) });

export const worded = (plain: TourScene): TourScene => ({ ...plain, keepsItsWords: true });

/** Closes the credits and whatever Escape closes, and takes the pointer off the panels. */
export async function closeOverlays(page: Page): Promise<void> {
  await page.mouse.move(0, 0);
  await page.waitForFunction(() => {
    const { keyboardManager, globalEvents } = window.kestrovaTest;
    for (const event of ['hide-basic-tooltip', 'hide-build-tooltip', 'hide-tooltip'] as const)
      globalEvents.$emit(event);
    document.querySelector<HTMLElement>('.credits_content .close')?.click();
    return keyboardManager.getStackSize() === 0 || !keyboardManager.goBack();
  });
}
