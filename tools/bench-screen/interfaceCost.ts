import type { Page } from 'playwright-core';
import { actionTypes } from '@/simulation/orders/actions';
import { setSpeed } from '../../e2e/support/game';

export const INTERFACE_BUDGET_MS = 3;

const QUEUED_ORDERS = 24;
const WARM_UP_FRAMES = 10;
const FRAMES = 120;

/** A long build queue, the list of units open and the money's breakdown under the pointer. */
async function crowdTheHud(page: Page): Promise<void> {
  await page.evaluate(
    ({ type, count }) => {
      const { ownCountry, networkCommunicator } = window.kestrovaTest.clientGame;
      if (!ownCountry) throw new Error('The benchmark plays no country');
      Object.assign(ownCountry, { money: 1e6, construction: 1e4, supplies: 1e4 });
      const wanted = ownCountry.buildableItems.flatMap(({ value }, index) =>
        ['tank', 'city'].includes(value) ? index : [],
      );
      for (const [index, { id }] of [...ownCountry.provinceSet].slice(0, count).entries()) {
        networkCommunicator.sendGameActionOrder({ type, targetProvinceId: id, itemIndex: wanted[index % 2] ?? 0 });
      }
    },
    { type: actionTypes.NEW_BUILD_ORDER, count: QUEUED_ORDERS },
  );
  await page.locator('[data-tab=units]').click();
  await page.locator('[data-resource=money]').hover();
}

/**
 * The script time that the interface takes in each frame at the highest speed: making the snapshots and redrawing
 * the components. The map stands still meanwhile, so that the frames come as often as on a real graphics card.
 */
export async function measureInterface(page: Page): Promise<number[]> {
  await crowdTheHud(page);
  await setSpeed(page, 5);
  const times = await page.evaluate(async (count) => {
    const game = window.kestrovaTest.clientGame;
    const frames: number[] = [];
    game.ticker.stop();
    while (frames.length < count) {
      await new Promise(requestAnimationFrame);
      game.processBufferedNetworkMessages();
      // A card that comes up slows the game down.
      const isSlowed = game.gameProcessor.gameSpeed !== 5;
      if (isSlowed) {
        game.$globalEvents.$emit('notification-speed-control-reset');
        game.$globalEvents.$emit('click-game-speed-change', 5);
      }
      if (isSlowed || game.unshownTickCount === 0) continue;
      const start = performance.now();
      game.showServerTicks();
      game.countryController.reportOwnCountry();
      // Components redraw in a microtask that was queued before this one.
      await Promise.resolve();
      frames.push(performance.now() - start);
    }
    game.ticker.start();
    return frames;
  }, FRAMES);
  await setSpeed(page, 0);
  return times.slice(WARM_UP_FRAMES);
}
