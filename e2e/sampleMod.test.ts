// The sample mod on a minified page, where nothing but the tables' keys has kept its name.

import type { BrowserContextOptions, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, it, onTestFinished } from 'vitest';
import { findFirstDifference } from '@/simulation/state/compareState';
import { SMALL_WINDOW } from './support/browser';
import { build, grant, hastenQueue, openTab } from './support/buildMenu';
import { silenceStories } from './support/forces';
import { chooseCountry, countryIds, readWorld, setSpeed, startGame, waitForPlainMenu } from './support/game';
import { loadNewestSave, pressButton, reload, saveThroughMenu } from './support/menus';
import { SAMPLE_MOD, visitWithMods } from './support/mods';
import { BUILD_PATIENCE_MS, serveTestSite, type TestSite } from './support/testSite';
import { expectOneWorld, hostGame, joinFromLobby, reachTick, tickOf } from './support/together';

/**
 * A minified build of its own, shared by both tests, in place of the site address that other tests
 * inject.
 */
let site: TestSite;

beforeAll(async () => {
  site = await serveTestSite({ minify: true });
}, BUILD_PATIENCE_MS);
afterAll(() => site.close());

/**
 * Hooks the closing to the running test, so it can be called from within a test but not from
 * beforeAll. That happens before the wait for the menu, and a page that never gets there is closed
 * too.
 */
async function arrive(folders: string[], options: BrowserContextOptions = {}) {
  const visited = await visitWithMods(site.url, folders, options);
  onTestFinished(visited.close);
  await waitForPlainMenu(visited.page);
  return visited;
}

/**
 * Reads plain values out of the page. Oil that is not there yet, in stock or in the ledger, counts
 * as 0.
 */
const ownCountry = (page: Page) =>
  page.evaluate(() => {
    const country = window.kestrovaTest.clientGame.ownCountry;
    if (!country) throw new Error('The player has no country');
    return {
      oil: country.modResources.oil ?? 0,
      oilFromWells: country.previousResourceGainLoss.oil?.gainFromBuildings ?? 0,
      queue: [...country.buildItemQueue.values()].map(({ value }) => value),
      cars: [...country.unitSet].filter(({ type }) => type === 'armouredCar').length,
    };
  });

/**
 * Oil is read before the click and must then rise by 5 or more. An exact sum would fail if wells
 * paid out in the meantime.
 */
async function prospect(page: Page): Promise<void> {
  const { oil } = await ownCountry(page);
  await openTab(page, 'economic');
  await page.locator('[data-item=prospect]').click();
  await expect.poll(async () => (await ownCountry(page)).oil).toBeGreaterThanOrEqual(oil + 5);
}

/**
 * Human countries are left out, so the item must have been ordered by the computer. It has to be
 * caught while still in a queue, which needs the game to be running.
 */
async function seeComputerBuild(page: Page, item: string): Promise<void> {
  await page.waitForFunction(
    (wanted) =>
      [...window.kestrovaTest.clientGame.gameProcessor.COUNTRIES]
        .filter((country) => !country.isHuman)
        .some((country) => [...country.buildItemQueue.values()].some(({ value }) => value === wanted)),
    item,
  );
}

it('is played alone, saved and loaded', { timeout: 600_000 }, async () => {
  const { page, problems } = await arrive([SAMPLE_MOD]);
  await pressButton(page, 'Settings');
  // Switched off before the game starts; after the reload the box must still be unchecked.
  await page.locator('.mod_section', { hasText: 'Oil and Armour' }).getByLabel('Dust').uncheck();
  await page.keyboard.press('Escape');

  await startGame(page, countryIds.france);
  await silenceStories(page);
  await grant(page, { money: 100_000, construction: 2000, supplies: 5000 });
  const before = await ownCountry(page);
  // Two places are named, yet the queue must end up with a single oilWell.
  await build(page, 'buildings', 'oilWell', 'Brest', 'Paris');
  await build(page, 'units', 'armouredCar', 'Paris');
  // The game is still paused here, so the 10 oil are taken when the order is given, not when it is
  // finished.
  expect(await ownCountry(page)).toMatchObject({ queue: ['oilWell', 'armouredCar'], oil: before.oil - 10 });
  await page.locator('[data-resource=oil] .resource_value', { hasText: '20' }).waitFor();
  await prospect(page);

  await hastenQueue(page);
  await setSpeed(page, 5);
  await expect.poll(() => ownCountry(page)).toMatchObject({ cars: before.cars + 1, queue: [] });
  // Stays 0 until a finished well has paid out, so this shows the building at work and not merely
  // built.
  await expect.poll(async () => (await ownCountry(page)).oilFromWells).toBeGreaterThan(0);
  for (const item of ['oilWell', 'armouredCar']) await seeComputerBuild(page, item);
  await setSpeed(page, 0);

  // Returning null makes the wait try again until the car has both a label and a sprite. findLast
  // takes the newest car, as a set keeps the order of insertion.
  const car = await page.waitForFunction(() => {
    const { ownCountry, unitController } = window.kestrovaTest.clientGame;
    const unit = [...(ownCountry?.unitSet ?? [])].findLast(({ type }) => type === 'armouredCar');
    const sprite = unitController.labelOf(unit)?.unitSprite;
    if (!unit || !sprite) return null;
    const pictureWidths = [sprite.modelSprite, Reflect.get(sprite, 'dust')].map(({ texture }) => texture.width);
    // Recovery is the effective rate divided by the unit's own, so 1.5 means half as fast again.
    return { recovery: unit.getMoraleRegainRate() / unit.moraleRegainRate, pictureWidths };
  });
  expect(await car.jsonValue()).toEqual({ recovery: expect.closeTo(1.5), pictureWidths: [440, 160] });

  await saveThroughMenu(page);
  // Read after saving, which is sound because the game was paused before: save and reading hold
  // the same moment.
  const saved = await readWorld(page);
  await reload(page);
  await pressButton(page, 'Settings');
  expect(await page.getByLabel('Dust').isChecked()).toBe(false);
  await page.keyboard.press('Escape');
  await loadNewestSave(page);
  await chooseCountry(page, countryIds.france);
  // The choice of country takes effect after a delay, and a comparison made earlier could find
  // France not yet in human hands.
  await page.waitForFunction(() => window.kestrovaTest.clientGame.ownCountry?.isHuman);
  // Null means that no difference was found; otherwise the failure shows the first one.
  expect(findFirstDifference(await readWorld(page), saved)).toBeNull();
  expect(problems).toEqual([]);
});

it('is played together, by those who have it', async () => {
  const [host, guest, stranger] = await Promise.all([
    arrive([SAMPLE_MOD], SMALL_WINDOW),
    arrive([SAMPLE_MOD], SMALL_WINDOW),
    arrive([], SMALL_WINDOW),
  ]);
  await hostGame(host.page, 'Oil rush');
  await chooseCountry(host.page, countryIds.france);
  // The host gains oil before the guest joins, so the joining player has to receive a world that
  // the mod has already changed.
  await prospect(host.page);

  await pressButton(stranger.page, 'Multiplayer');
  // The game is listed for a player without the mod, and the refusal comes on trying to join.
  await stranger.page.locator('.lobby_card', { hasText: 'Oil rush' }).click();
  await stranger.page.getByText('This game runs different mods than you').waitFor();
  // Without mods the page must have neither the global that mods use nor the bundles that serve
  // them.
  const traces = await stranger.page.evaluate(() => ({
    hasGlobal: 'Kestrova' in window,
    fetched: performance.getEntriesByType('resource').filter(({ name }) => /bundle\/(tables|modApi)-/.test(name))
      .length,
  }));
  expect(traces).toEqual({ hasGlobal: false, fetched: 0 });

  await joinFromLobby(guest.page, 'Oil rush');
  await chooseCountry(guest.page, countryIds.germany);
  // Both countries prospect at the same time, so orders of the mod come from host and guest alike.
  await Promise.all([prospect(host.page), prospect(guest.page)]);
  await setSpeed(host.page, 5);
  // The guest has to get 300 ticks past the host's present one before the worlds are compared, so
  // a slow drift has time to show.
  await reachTick(guest.page, (await tickOf(host.page)) + 300);
  await expectOneWorld(host.page, guest.page);
  expect([...host.problems, ...guest.problems]).toEqual([]);
});
