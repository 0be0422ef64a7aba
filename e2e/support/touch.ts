import type { Page } from 'playwright-core';

type Point = { x: number; y: number };

export async function fingersOn(page: Page) {
  const screen = await page.context().newCDPSession(page);
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...fingers: Point[]) =>
    screen.send('Input.dispatchTouchEvent', { type, touchPoints: fingers.map((point, id) => ({ ...point, id })) });
  /** Sent in one go: a busy page would otherwise take a finger that waits for its next event for a hold. */
  const gesture = (start: Point[], ...moves: Point[][]) =>
    Promise.all([
      touch('touchStart', ...start),
      ...moves.map((move) => touch('touchMove', ...move)),
      touch('touchEnd'),
    ]);
  return { touch, gesture };
}
