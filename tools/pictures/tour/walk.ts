import type { Page } from 'playwright-core';
import { ARRANGE_INTERVAL_MS } from '@/ui/diplomacy/cards/cardTable';
import { inspect } from './inspect';
import { closeOverlays, type Step, type TourScene } from './steps';

const FOLDER = 'pictures/tour';
const NO_MOTION = '* { transition-duration: 0s !important; animation-duration: 0s !important }';
const SCENE_PATIENCE_MS = 20_000;
export const LOADING_PATIENCE_MS = 180_000;

export interface Route {
  sizes: string[];
  languages: string[];
  /** Of these every picture is kept: "de", or "de-1280x720" for one size. */
  pictured: string[];
}

interface Manners {
  speak?(page: Page, language: string): Promise<unknown>;
  /** Takes back what a scene has arranged. */
  tidy?: Step;
}

const setLanguage = (page: Page, language: string) =>
  page.evaluate((id) => {
    const { store, clientGame } = window.kestrovaTest;
    store.commit('setLanguage', id);
    if (store.state.gameState !== 'game_started') return;
    // A player cannot change the language during a game, so these lists do not follow by themselves.
    store.commit('availableFormableNations', []);
    store.commit('availableReleasableNations', []);
    clientGame.uiController.updateFormableNationsStore();
  }, language);

/** Waits for the language's fonts, and for the panels that place themselves by their size. */
const settle: Step = (page) =>
  page.evaluate(async (arrangeIntervalMs) => {
    document.body.getBoundingClientRect();
    await document.fonts.ready;
    await new Promise(requestAnimationFrame);
    if (document.querySelector('.floating_card')) await new Promise((done) => setTimeout(done, 2 * arrangeIntervalMs));
  }, ARRANGE_INTERVAL_MS);

const isPictured = ({ pictured }: Route, language: string, size: string) =>
  pictured.includes(language) || pictured.includes(`${language}-${size}`);

function complain(line: string): void {
  console.log(line);
  process.exitCode = 1;
}

/** Arranging is dear and looking is cheap: a scene stands while the languages change, unless it holds their words. */
export async function walk(page: Page, scenes: TourScene[], route: Route, manners: Manners = {}): Promise<void> {
  const { speak = setLanguage, tidy = closeOverlays } = manners;

  async function visitScene({ name, arrange, keepsItsWords }: TourScene, size: string): Promise<void> {
    let smallestPx = Number.POSITIVE_INFINITY;
    let hasPictureOfFault = false;
    for (const [turn, language] of route.languages.entries()) {
      if (turn > 0 && keepsItsWords) await tidy(page);
      await speak(page, language);
      if (turn === 0 || keepsItsWords) await arrange(page);
      await settle(page);
      const { faults, smallestTextPx } = await inspect(page);
      smallestPx = Math.min(smallestPx, smallestTextPx);
      for (const fault of faults) complain(`${size} ${name} ${language}: ${fault}`);
      if (isPictured(route, language, size) || (faults.length > 0 && !hasPictureOfFault)) {
        await page.screenshot({ path: `${FOLDER}/${language}-${size}/${name}.png`, timeout: LOADING_PATIENCE_MS });
        hasPictureOfFault ||= faults.length > 0;
      }
    }
    console.log(`${size} ${name}: smallest text ${smallestPx.toFixed(1)} px`);
  }

  if (scenes.length === 0 || route.languages.length === 0) return;
  await page.addStyleTag({ content: NO_MOTION });
  page.setDefaultTimeout(SCENE_PATIENCE_MS);
  for (const size of route.sizes) {
    const [width = 0, height = 0] = size.split('x').map((side) => Number.parseInt(side, 10));
    await page.setViewportSize({ width, height });
    for (const scene of scenes) {
      await visitScene(scene, size).catch((error: Error) =>
        complain(`${size} ${scene.name} was not reached: ${error.message.split('\n', 3).join(' ')}`),
      );
      await tidy(page);
    }
  }
  page.setDefaultTimeout(LOADING_PATIENCE_MS);
}
