// Walks through every menu and panel, keeps a picture of each in pictures/tour/, and names the texts that are cut off.
//   npm run pictures:tour -- [scene ...] [--sizes 1280x720,844x390t] [--languages en,de] [--map]
// A size that ends in "t" is a touch screen. The map is slow to draw, and left out unless it is asked for.
import { parseArgs } from 'node:util';
import type { Page } from 'playwright-core';
import { visit } from '../../../e2e/support/browser';
import { chooseCountry, countryIds, openWorld, setSpeed, waitForPlainMenu } from '../../../e2e/support/game';
import { reload } from '../../../e2e/support/menus';
import { serveTestSite } from '../../../e2e/support/testSite';
import type { PictureScene } from '../scenes';
import { inspect } from './inspect';
import { menuScenes, toHostDialog } from './menuScenes';
import { panelScenes, stageCampaign, tidyGame } from './panelScenes';
import { click, closeOverlays, type Step, scene, shown, tell } from './steps';

const FOLDER = 'pictures/tour';
const SCENE_PATIENCE_MS = 15_000;
const LOADING_PATIENCE_MS = 180_000;

const { values, positionals: names } = parseArgs({
  options: {
    sizes: { type: 'string', default: '1280x720,844x390t' },
    languages: { type: 'string', default: 'en' },
    map: { type: 'boolean' },
  },
  allowPositionals: true,
});

const chosen = (scenes: PictureScene[]) => scenes.filter(({ name }) => names.length === 0 || names.includes(name));

async function walk(page: Page, scenes: PictureScene[], sizes: string[], language: string, tidy: Step[]) {
  page.setDefaultTimeout(SCENE_PATIENCE_MS);
  for (const { name, arrange } of chosen(scenes)) {
    for (const size of sizes) {
      const path = `${FOLDER}/${language}-${size}/${name}.png`;
      const [width = 0, height = 0] = size.split('x').map((side) => Number.parseInt(side, 10));
      await page.setViewportSize({ width, height });
      await arrange(page).catch((error: Error) => {
        console.error(`${path} was not reached: ${error.message.split('\n', 3).join(' ')}`);
        process.exitCode = 1;
      });
      await page.screenshot({ path, animations: 'disabled', timeout: LOADING_PATIENCE_MS });
      const { cutTexts, smallestTextPx } = await inspect(page);
      console.log(path, `${smallestTextPx.toFixed(1)} px`, cutTexts.length > 0 ? `cut: ${cutTexts.join(' | ')}` : '');
      for (const step of [closeOverlays, ...tidy]) await step(page);
    }
  }
  page.setDefaultTimeout(LOADING_PATIENCE_MS);
}

async function open(url: string, isTouch: boolean, language: string) {
  const opened = await visit(url, { hasTouch: isTouch, isMobile: isTouch });
  opened.page.setDefaultTimeout(LOADING_PATIENCE_MS);
  await waitForPlainMenu(opened.page);
  await opened.page.evaluate((id) => window.kestrovaTest.store.commit('setLanguage', id), language);
  return opened;
}

const stopDrawing: Step = (page) =>
  page.evaluate(() => {
    window.kestrovaTest.clientGame.renderer.render = () => {};
  });

/** The game comes first, since it leaves the saved game that the menus list. */
async function tour(url: string, sizes: string[], isTouch: boolean, language: string): Promise<void> {
  if (sizes.length === 0) return;
  const { page, problems, close } = await open(url, isTouch, language);
  try {
    await openWorld(page);
    if (!values.map) await stopDrawing(page);
    await walk(page, [scene('countries')], sizes, language, []);
    await chooseCountry(page, countryIds.france);
    await setSpeed(page, 0);
    await stageCampaign(page);
    await scene('saving', tell('open-save-menu'), click('.new_save'), shown('.notification_box')).arrange(page);
    await closeOverlays(page);
    await walk(page, panelScenes, sizes, language, tidyGame);
    await reload(page);
    await walk(page, menuScenes, sizes, language, []);
  } finally {
    for (const problem of problems) console.error(problem);
    await close();
  }
}

const site = await serveTestSite();
// Somebody hosts a game, so that the lobby has one to show.
const host = await open(site.url, false, 'en');
try {
  const hosting = [...toHostDialog, click('.host_button'), shown('.country_selection'), stopDrawing];
  if (chosen(menuScenes).length > 0) await scene('hosting', ...hosting).arrange(host.page);
  for (const language of values.languages.split(',')) {
    for (const isTouch of [true, false]) {
      const sizes = values.sizes.split(',').filter((size) => size.endsWith('t') === isTouch);
      await tour(site.url, sizes, isTouch, language);
    }
  }
} finally {
  await host.close();
  await site.close();
}
