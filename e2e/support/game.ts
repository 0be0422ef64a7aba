// The steps that every test of a running game shares. They wait for states, never for a number of frames.
import type { Page } from 'playwright-core';
import type { GraphicsLevel } from '@/app/device/graphicsLevel';
import { waitForMenu } from './menus';

/** The same in both built-in scenarios. */
export const countryIds = {
  belgium: 102,
  france: 108,
  germany: 109,
  italy: 114,
  netherlands: 117,
  poland: 120,
  ussr: 123,
  britain: 129,
  usa: 131,
} as const;

/** A province by its name, or a point of the world. */
export type Place = string | { x: number; y: number };

/** The longest of the map's fades. */
const FADE_MS = 700;

/** For tests that judge no picture: the menu, with the cheapest drawing chosen. */
export async function waitForPlainMenu(page: Page): Promise<void> {
  await waitForMenu(page);
  await setGraphicsLevel(page, 'very_low');
}

/** On the menu: the next world gets the same armies and the same luck in every run. `WORLD_SEED` picks another. */
export async function seedNextWorld(page: Page): Promise<void> {
  await waitForMenu(page);
  await page.evaluate(
    (seed) => {
      const modulus = 2 ** 31 - 1;
      let state = seed;
      window.kestrovaTest.clientGame.gameProcessor.randomSeed = String(seed);
      window.kestrovaTest.pageEnvironment.chance = () => {
        state = (state * 48_271) % modulus;
        return state / modulus;
      };
    },
    Number(process.env.WORLD_SEED ?? 1936),
  );
}

/** From the main menu to the 1936 world with the country picker open. */
export async function openWorld(page: Page): Promise<void> {
  await seedNextWorld(page);
  await page.locator('.play_container .entry.is_first').click();
  await page.locator('.scenario_row', { hasText: '1936' }).first().click();
  await page.locator('.scenario_dialog .play_button').click();
  await page.locator('.country_selection').waitFor();
}

export async function chooseCountry(page: Page, countryId: number): Promise<void> {
  await page.evaluate((id) => window.kestrovaTest.globalEvents.$emit('button-country-selected', id), countryId);
  await page.waitForFunction(() => window.kestrovaTest.store.state.gameState === 'game_started');
}

/** From the main menu into a game of 1936, paused unless a speed is given. */
export async function startGame(page: Page, countryId: number = countryIds.france, speed = 0): Promise<void> {
  await openWorld(page);
  await chooseCountry(page, countryId);
  await setSpeed(page, speed);
}

/** Returns once the game has had this speed: a card that opens may slow it down again at any moment. */
export async function setSpeed(page: Page, speed: number): Promise<void> {
  const request = await page.evaluateHandle((wanted) => {
    const { store, globalEvents } = window.kestrovaTest;
    const asked = { wanted, wasMet: false };
    if (store.state.gameSpeed !== wanted) {
      store.watch(
        ({ gameSpeed }) => gameSpeed === wanted,
        () => Object.assign(asked, { wasMet: true }),
        { once: true, flush: 'sync' },
      );
    }
    globalEvents.$emit('click-game-speed-change', wanted);
    return asked;
  }, speed);
  await page.waitForFunction(
    ({ wanted, wasMet }) => wasMet || window.kestrovaTest.store.state.gameSpeed === wanted,
    request,
  );
}

/** All that must be equal between two players, or before a save and after it. */
export async function readWorld(page: Page) {
  const text = await page.evaluate(() => {
    const { clientGame, getDebugCompareGameState } = window.kestrovaTest;
    return getDebugCompareGameState(clientGame.gameProcessor);
  });
  return JSON.parse(text);
}

export async function setGraphicsLevel(page: Page, level: GraphicsLevel): Promise<void> {
  await page.evaluate((wanted) => window.kestrovaTest.store.commit('graphicsLevel', wanted), level);
}

/** Lets time pass on the map's own clock, which stands still without frames. */
export async function waitOnMap(page: Page, ms = FADE_MS): Promise<void> {
  const frameNow = await page.evaluate(() => window.kestrovaTest.clientGame.ticksElapsed);
  // A fade begins in the first frame after its cause, and is drawn in the frame after its time is up.
  await page.waitForFunction((frame) => window.kestrovaTest.clientGame.ticksElapsed > frame, frameNow);
  for (const span of [ms, 0]) {
    const now = await page.evaluate(() => window.kestrovaTest.clientGame.timeElapsed);
    await page.waitForFunction((end) => window.kestrovaTest.clientGame.timeElapsed > end, now + span);
  }
}

/** The countries' names are fitted one by one. */
export async function waitForCountryNames(page: Page): Promise<void> {
  await page.waitForFunction(() => window.kestrovaTest.clientGame.countryController._dirtyLabelCountryIds.size === 0);
}

export async function worldPointOf(page: Page, place: Place): Promise<{ x: number; y: number }> {
  if (typeof place !== 'string') return place;
  return page.evaluate((wanted) => {
    const province = [...window.kestrovaTest.clientGame.gameProcessor.PROVINCES].find(({ name }) => name === wanted);
    if (!province) throw new Error(`There is no province named ${wanted}`);
    return province.centerPos;
  }, place);
}

/** Where to point with the mouse. */
export async function screenPointOf(page: Page, place: Place): Promise<{ x: number; y: number }> {
  const point = await worldPointOf(page, place);
  return page.evaluate(({ x, y }) => {
    const game = window.kestrovaTest.clientGame;
    return game.camera.worldToScreenPosition({ x: game.wrappedX(x), y });
  }, point);
}

export async function clickOnMap(page: Page, place: Place, button: 'left' | 'right' = 'left'): Promise<void> {
  const { x, y } = await screenPointOf(page, place);
  await page.mouse.click(x, y, { button });
}

/** Puts the camera over a place and waits until the map has settled. */
export async function lookAt(page: Page, place: Place, zoom: number): Promise<void> {
  await page.evaluate(
    (view) => {
      const { camera } = window.kestrovaTest.clientGame;
      camera.zoomAtScreenPoint(camera.screenCenter, view.zoom);
      camera.setPosition(view.x, view.y);
    },
    { ...(await worldPointOf(page, place)), zoom },
  );
  await waitOnMap(page);
}
