// What a running game costs: the page's thread for every tick, the stop for a save, and memory.
import type { Page } from 'playwright-core';

export const TICK_BUDGET_MS = 5;
export const SAVE_BUDGET_MS = 100;

const TICKS_PER_SAMPLE = 200;
const SAVES = 5;
/** When hurrying, frames still come often enough for labels, names and news to be made and dropped. */
const HURRIED_TICKS_PER_FRAME = 200;

/** Lets the game run by itself at the highest speed. The slow-down that a card asks for is overruled. */
function runTicks(page: Page, count: number, extraPerFrame = 0): Promise<number> {
  return page.evaluate(
    async ({ count, extraPerFrame }) => {
      const game = window.kestrovaTest.clientGame;
      const world = game.gameProcessor;
      const first = world.gameTickCounter;
      while (world.gameTickCounter < first + count) {
        if (world.gameSpeed !== 5) {
          game.$globalEvents.$emit('notification-speed-control-reset');
          game.$globalEvents.$emit('click-game-speed-change', 5);
        }
        for (let tick = 0; tick < extraPerFrame; tick++) {
          game.onServerTick({ gameHash: world.gameHash, gameTickCounter: world.gameTickCounter, actionsThisTick: [] });
        }
        await new Promise(requestAnimationFrame);
      }
      return world.gameTickCounter - first;
    },
    { count, extraPerFrame },
  );
}

export async function hurry(page: Page, ticks: number): Promise<void> {
  await runTicks(page, ticks, HURRIED_TICKS_PER_FRAME);
}

/** All that the page's thread does at the highest speed, for each tick: world, map, interface and layout. */
export async function measureTicks(page: Page, sampleCount: number): Promise<number[]> {
  const devTools = await page.context().newCDPSession(page);
  // The processor's time rather than the clock's, which would include the wait for pixels drawn in software.
  await devTools.send('Performance.enable', { timeDomain: 'threadTicks' });
  const busyMs = async () => {
    const { metrics } = await devTools.send('Performance.getMetrics');
    return 1000 * (metrics.find(({ name }) => name === 'TaskDuration')?.value ?? Number.NaN);
  };
  const samples: number[] = [];
  while (samples.length < sampleCount) {
    const before = await busyMs();
    const ticks = await runTicks(page, TICKS_PER_SAMPLE);
    samples.push(((await busyMs()) - before) / ticks);
  }
  await devTools.detach();
  return samples;
}

/** For how long each of a few saves stops the page. */
export function measureSaves(page: Page): Promise<number[]> {
  return page.evaluate(async (count) => {
    const stops: number[] = [];
    while (stops.length < count) {
      const start = performance.now();
      const saving = window.kestrovaTest.clientGame.manualSaveGame(null);
      stops.push(performance.now() - start);
      await saving;
    }
    return stops;
  }, SAVES);
}

/** Objects and the buffers of typed arrays, once the garbage is gone. */
export async function measureHeapMegabytes(page: Page): Promise<number> {
  const devTools = await page.context().newCDPSession(page);
  await devTools.send('HeapProfiler.collectGarbage');
  const { usedSize, backingStorageSize } = await devTools.send('Runtime.getHeapUsage');
  await devTools.detach();
  return (usedSize + backingStorageSize) / 1e6;
}
