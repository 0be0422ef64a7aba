// Walks through every menu and panel in each language. It names the texts that are cut off, spill over their plate,
// overlap, show a raw key or are too small to read, the buttons that are too small for a finger or lie under a panel that
// the player has not opened, and whatever reaches beyond the screen. Pictures go to pictures/tour/: of a scene's first fault, and all in the languages asked for.
//   npm run pictures:tour -- [scene ...] [--sizes 1280x720,844x390t] [--languages en,de] [--pictures de] [--map]
// A size that ends in "t" is a touch screen. The map is slow to draw, and left out behind the panels unless it is asked for.
import { parseArgs } from 'node:util';
import type { Page } from 'playwright-core';
import { LANGUAGE_LIST } from '@/localisation/languageList';
import { visit } from '../../../e2e/support/browser';
import { chooseCountry, countryIds, openWorld, setSpeed, waitForPlainMenu } from '../../../e2e/support/game';
import { reload } from '../../../e2e/support/menus';
import { serveTestSite } from '../../../e2e/support/testSite';
import { editorScenes, openEditor, publishScenario, tidyEditor } from './editorScenes';
import { launcherScenes, openLauncher, restartLauncher } from './launcherScenes';
import { mapScenes, stopDrawing } from './mapScenes';
import { menuScenes, toHostDialog } from './menuScenes';
import { countriesScene, defeatScene, panelScenes, stageCampaign, tidyGame } from './panelScenes';
import { click, closeOverlays, inTurn, shown, type TourScene, tell } from './steps';
import { LOADING_PATIENCE_MS, type Route, walk } from './walk';

const { values, positionals: names } = parseArgs({
  options: {
    sizes: { type: 'string', default: '1280x720,844x390t,390x844t' },
    languages: { type: 'string', default: LANGUAGE_LIST.map(({ id }) => id).join() },
    pictures: { type: 'string', default: 'en' },
    map: { type: 'boolean' },
  },
  allowPositionals: true,
});

/** A name stands for its family too: "editor" for "editor-paint". */
const chosen = (scenes: TourScene[]) =>
  scenes.filter(({ name }) => names.length === 0 || names.some((wanted) => `${name}-`.startsWith(`${wanted}-`)));

const site = await serveTestSite();

async function withPage(isTouch: boolean, use: (page: Page) => Promise<void>): Promise<void> {
  const { page, problems, close } = await visit(site.url, { hasTouch: isTouch, isMobile: isTouch });
  try {
    page.setDefaultTimeout(LOADING_PATIENCE_MS);
    await waitForPlainMenu(page);
    await use(page);
  } finally {
    for (const problem of problems) console.error(problem);
    await close();
  }
}

/** Leaves the saved game that the menus list. */
async function tourGame(page: Page, route: Route): Promise<void> {
  if (chosen([...mapScenes, countriesScene, ...panelScenes, defeatScene, ...menuScenes]).length === 0) return;
  await openWorld(page);
  await walk(page, chosen(mapScenes), {
    ...route,
    languages: route.languages.filter((id) => route.pictured.includes(id)),
  });
  if (!values.map) await stopDrawing(page);
  await walk(page, chosen([countriesScene]), route);
  await chooseCountry(page, countryIds.france);
  await setSpeed(page, 0);
  await stageCampaign(page);
  await inTurn(tell('open-save-menu'), click('.new_save'), shown('.notification_box'), closeOverlays)(page);
  await walk(page, chosen(panelScenes), route, { tidy: tidyGame });
  await walk(page, chosen([defeatScene]), route);
  await reload(page);
}

async function tour(page: Page, route: Route): Promise<void> {
  await tourGame(page, route);
  await walk(page, chosen(menuScenes), route);
  if (chosen(editorScenes).length > 0) {
    await openEditor(page);
    if (!values.map) await stopDrawing(page);
    await walk(page, chosen(editorScenes), route, { tidy: tidyEditor });
  }
  await openLauncher(page, site.url);
  await walk(page, chosen(launcherScenes), route, { speak: restartLauncher, tidy: inTurn() });
}

try {
  await withPage(false, async (host) => {
    // Somebody publishes a scenario and hosts a game, so that library and lobby have one to show.
    const hostGame = inTurn(
      publishScenario,
      ...toHostDialog,
      click('.host_button'),
      shown('.country_selection'),
      stopDrawing,
    );
    if (chosen(menuScenes).length > 0) await hostGame(host);
    const tours = [true, false].map(async (isTouch) => {
      const sizes = values.sizes.split(',').filter((size) => size.endsWith('t') === isTouch);
      const route = { sizes, languages: values.languages.split(','), pictured: values.pictures.split(',') };
      if (sizes.length > 0) await withPage(isTouch, (page) => tour(page, route));
    });
    await Promise.all(tours);
  });
} finally {
  await site.close();
}
