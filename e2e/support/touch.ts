import type { Page } from 'playwright-core';

type Point = { x: number; y: number };

/** A finger that lifts while it still moves starts a fling, and the browser spends the next tap on stopping that. */
const REST_BEFORE_LIFTING_MS = 100;

export async function fingersOn(page: Page) {
  const screen = await page.context().newCDPSession(page);
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...fingers: Point[]) =>
    screen.send('Input.dispatchTouchEvent', {
      type,
      touchPoints: fingers.map((point, id) => ({ ...point, id })),
      timestamp: (Date.now() - (type === 'touchEnd' ? 0 : REST_BEFORE_LIFTING_MS)) / 1000,
    });
  /** Sent in one go: a busy page would otherwise take a finger that waits for its next event for a hold. */
  const gesture = (start: Point[], ...moves: Point[][]) =>
    Promise.all([
      touch('touchStart', ...start),
      ...moves.map((move) => touch('touchMove', ...move)),
      touch('touchEnd'),
    ]);
  return { touch, gesture };
}
