// Films the tutorial's clips from the running game.
//   npm run videos                                  all of them
//   npm run videos -- moveUnit touch/splitUnits     the named files
//   npm run videos -- --only touch                  those of fingers, or of the "mouse"
import { parseArgs } from 'node:util';
import type { Page } from 'playwright-core';
import type { Lesson } from '@/app/snapshots/tutorial';
import { ONE_TIME_HINTS } from '@/client/tutorial/hints';
import { TUTORIAL_STEPS } from '@/client/tutorial/steps';
import { PHONE, visit } from '../../e2e/support/browser';
import { clearTheField, deploy } from '../../e2e/support/forces';
import { countryIds, setGraphicsLevel, waitForPlainMenu, worldPointOf } from '../../e2e/support/game';
import { pressButton } from '../../e2e/support/menus';
import { startTutorial } from '../../e2e/support/playing';
import { serveTestSite } from '../../e2e/support/testSite';
import { type Box, FilmedHand } from './FilmedHand';
import { Reel } from './Reel';
import { type Scene, scenes } from './scenes';
import { askForSpeed, clearTheScreen, skipTime, stopTime } from './studio';

/** The window is small, so that what a cut shows of the interface can be read on the card. */
const DEVICES = {
  mouse: { clip: 'video', screen: { viewport: { width: 1024, height: 640 } }, cut: { width: 560, height: 420 } },
  touch: { clip: 'videoTouch', screen: PHONE, cut: { width: 520, height: 390 } },
} as const;
/**
 * Set as the browser's device scale factor, so a cut 560 units wide is drawn with 840 device
 * pixels.
 */
const PIXEL_RATIO = 1.5;
/**
 * `first` is the rest before the action. `last` is the least rest after it, which grows when the
 * clip would otherwise be too short.
 */
const STILL_MS = { first: 400, last: 900 };

type Device = (typeof DEVICES)[keyof typeof DEVICES];

interface Take {
  lessonId: string;
  scene: Scene;
  path: string;
}

/**
 * A path ending in `tutorialVideos/touch/splitUnits.mp4` gives `touch/splitUnits`, the form the
 * command line takes. A path that doesn't match comes back whole.
 */
const nameOf = (path: string) => path.replace(/.*tutorialVideos\/(.*)\.mp4/, '$1');

/**
 * Follows the order of `scenes`, not of the lessons, because later scenes build on the world that
 * earlier ones leave. A scene is dropped if no lesson has its id or the lesson has no clip for
 * this device.
 */
function takesFor(device: Device): Take[] {
  const lessons: Lesson[] = [...TUTORIAL_STEPS, ...Object.values(ONE_TIME_HINTS)];
  return Object.entries(scenes).flatMap(([lessonId, scene]) => {
    const path = lessons.find(({ id }) => id === lessonId)?.[device.clip];
    return path ? [{ lessonId, scene, path }] : [];
  });
}

/** Clears away the last scene, and lets the step set up what it does for a player: highlights, science. */
async function beginLesson(page: Page, lessonId: string): Promise<void> {
  // The callback runs in the page and can't see this module's variables, so the id is handed over
  // as an argument.
  await page.evaluate((id) => {
    const { tutorialController: tutorial, inputManager } = window.kestrovaTest.clientGame;
    for (const cross of document.querySelectorAll<HTMLElement>('#game_ui_container .exit_cross')) cross.click();
    inputManager.unselectEverything(true);
    tutorial?.startTutorialStep(tutorial.steps.findIndex((step) => step.id === id));
    tutorial?.unlockCamera();
    // This step would hold the game, and the clip is to show a battle that goes on.
    if (id === 'explainBattleScreen') tutorial?.completeCurrentStep();
  }, lessonId);
  await askForSpeed(page, 0);
  await clearTheField(page);
  // Time stands still otherwise, so these three frames are what lets the new speed and the emptied
  // field take effect.
  await skipTime(page, 300);
}

/**
 * Centres the province first, then drags it to its spot in the cut. For `moveUnit` with the mouse,
 * the cut starts at 232, 88, so Paris ends at 232 + 0.3 * 560 = 400 and 88 + 0.45 * 420 = 277.
 */
async function aimCamera(page: Page, [province, zoom, x = 0.5, y = 0.5]: Scene['view'], cut: Box): Promise<void> {
  const spot = { x: cut.x + x * cut.width, y: cut.y + y * cut.height };
  await page.evaluate(
    ({ place, zoom, spot }) => {
      const { camera } = window.kestrovaTest.clientGame;
      // Zoom comes before the drag, which is measured on the screen and spans a different stretch
      // of map at each zoom.
      camera.zoomAtScreenPoint(camera.screenCenter, zoom);
      camera.setPosition(place.x, place.y);
      camera.panByScreenDrag(camera.screenCenter, spot);
    },
    { place: await worldPointOf(page, province), zoom, spot },
  );
}

async function film(page: Page, device: Device, { lessonId, scene, path }: Take): Promise<void> {
  const { viewport } = device.screen;
  const cut = {
    ...device.cut,
    x: Math.round(scene.cut.x * (viewport.width - device.cut.width)),
    y: Math.round(scene.cut.y * (viewport.height - device.cut.height)),
  };
  // The last take may have left the pointer over the map or a panel. This is the last pixel inside
  // the window.
  if (device === DEVICES.mouse) await page.mouse.move(viewport.width - 1, viewport.height - 1);
  const restoreScreen = await clearTheScreen(page, scene.keeps);
  await beginLesson(page, lessonId);
  await aimCamera(page, scene.view, cut);
  for (const [place, forces] of Object.entries(scene.forces ?? {}))
    await deploy(page, countryIds.france, place, forces);
  await scene.arrange?.(page);
  // Ten frames in which whatever `arrange` asked for, such as a new speed, takes hold before the
  // first shot.
  await skipTime(page, 1000);

  const reel = await Reel.create();
  const hand = new FilmedHand(page, device === DEVICES.touch, reel, cut);
  if (scene.isOnlyWatched) hand.withdraw();
  await hand.shoot();
  hand.rest(STILL_MS.first);
  await scene.act(hand);
  // If the reel stands at 2500 ms, 1500 are missing and win over the 900. At 3600 ms only 400 are
  // missing, so the 900 stand.
  hand.rest(Math.max(STILL_MS.last, reel.missingMs));
  await restoreScreen();
  const bytes = reel.save(path);
  console.log(`${nameOf(path)}: ${reel.lengthMs / 1000} s, ${Math.round(bytes / 1024)} KB`);
}

async function filmAll(siteUrl: string, device: Device, takes: Take[]): Promise<void> {
  // The ratio follows the spread, so it replaces any that the device brings along.
  const { page, problems, close } = await visit('about:blank', { ...device.screen, deviceScaleFactor: PIXEL_RATIO });
  try {
    // The clock has to be in place before the site loads, hence the blank first page. It keeps
    // running until `stopTime`, so the menu and the tutorial can start normally.
    await page.clock.install();
    await page.goto(siteUrl);
    await waitForPlainMenu(page);
    await startTutorial(page, () => pressButton(page, 'Tutorial'));
    await askForSpeed(page, 0);
    await stopTime(page);
    await setGraphicsLevel(page, 'medium');
    // Until the first pay-out the resource bar has nothing to tell.
    await askForSpeed(page, 5);
    await skipTime(page, 600);
    for (const take of takes) await film(page, device, take);
  } finally {
    // Runs after a failed take too, so the page's own problems are printed beside the error.
    for (const problem of problems) console.error(problem);
    await close();
  }
}

const { values, positionals: names } = parseArgs({ options: { only: { type: 'string' } }, allowPositionals: true });
/**
 * Collected for both devices, so a misspelt name stops the run before the site is served or a
 * browser opened.
 */
const known = Object.values(DEVICES).flatMap((device) => takesFor(device).map(({ path }) => nameOf(path)));
if (names.some((name) => !known.includes(name))) throw new Error(`Clips: ${known.join(', ')}.`);

const site = await serveTestSite();
try {
  for (const [kind, device] of Object.entries(DEVICES)) {
    const takes = takesFor(device).filter(({ path }) => names.length === 0 || names.includes(nameOf(path)));
    // Without `--only`, `kind` is compared with itself and both devices pass. A device with
    // nothing to film opens no browser.
    if (takes.length > 0 && (values.only ?? kind) === kind) await filmAll(site.url, device, takes);
  }
} finally {
  await site.close();
}
