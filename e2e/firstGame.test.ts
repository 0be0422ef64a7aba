/*
 * Takes a new player through the web site by real clicks, from the menu into a running game and
 * back, and then through starts that go wrong. Each test opens a page of its own, closed when the
 * test ends, so the faults set up in one do not reach the next. Those faults are made with
 * page.route, which drops or answers requests before the server sees them. The state of the game
 * is read through window.kestrovaTest where the page's text would not show it.
 */
import { expect, inject, it, onTestFinished } from 'vitest';
import { DIFFICULTY } from '@/simulation/kinds';
import { visit } from './support/browser';
import { silenceStories } from './support/forces';
import { seedNextWorld } from './support/game';
import { pressButton, waitForMenu } from './support/menus';

async function openPage() {
  const opened = await visit(inject('siteUrl'));
  onTestFinished(opened.close);
  return opened;
}

it('a new player gets from the first page into a running game, and back', async () => {
  const { page, problems } = await openPage();
  const dialogs: string[] = [];
  // Once a listener exists, Playwright no longer closes dialogs by itself, so each one has to be
  // answered here or the page would hang. The list must stay empty: leaving for the menu may not
  // ask anything.
  page.on('dialog', (dialog) => dialog.accept().then(() => dialogs.push(dialog.type())));
  const date = page.locator('.historical_time_container .date');
  // Reads the date as it stands and waits until the text no longer contains it. The game has to be
  // running, or this runs out of time.
  const waitForAnotherDay = async () => date.filter({ hasNotText: await date.innerText() }).waitFor();
  const waitForSpeed = (speed: number) =>
    page.waitForFunction((wanted) => window.kestrovaTest.store.state.gameSpeed === wanted, speed);

  await seedNextWorld(page);
  await pressButton(page, 'Singleplayer');
  await page.locator('.scenario_row', { hasText: '1936' }).click();
  await pressButton(page, 'Hard');
  await pressButton(page, 'Play Scenario');
  await page.locator('.country_selection').waitFor();
  await silenceStories(page);
  await page.locator('.country_button', { hasText: 'France' }).click();

  await date.filter({ hasText: '1936' }).waitFor();
  await waitForAnotherDay();
  const chosen = await page.evaluate(() => {
    const { store, clientGame } = window.kestrovaTest;
    // The difficulty is taken from what a save would contain, so the choice in the menu must have
    // reached the game itself.
    return [store.state.ownCountryData.name, clientGame.getSerializedGameStateForSave().difficulty];
  });
  expect(chosen).toEqual(['France', DIFFICULTY.HARD]);

  await page.locator('.pause_button').click();
  await page.getByText('GAME PAUSED').waitFor();
  // The speed is picked while the game is paused and holds after the second press on pause: the
  // last button stands for 5.
  await page.locator('.speed_button').last().click();
  await page.locator('.pause_button').click();
  await waitForSpeed(5);
  await waitForAnotherDay();

  await page.locator('.settings_button_game').click();
  await waitForSpeed(0);
  await pressButton(page, 'Exit to Menu');
  await waitForMenu(page);
  expect(dialogs).toEqual([]);
  expect(problems).toEqual([]);
});

it('a start that fails says so and leads back to the menu', async () => {
  const { page } = await openPage();
  await page.route('**/world.json', (route) => route.abort());
  await pressButton(page, 'Singleplayer');
  await page.locator('.scenario_row', { hasText: 'Modern Day' }).click();
  await pressButton(page, 'Play Scenario');

  await page.getByText('The game could not start').waitFor();
  await page.locator('.black_bar').first().waitFor({ state: 'detached' });
  await pressButton(page, 'Exit to Menu');
  await waitForMenu(page);
});

it('a page whose script was lost on the way loads anew', async () => {
  const { page } = await openPage();
  await page.goto('about:blank');
  // Just one request fails. The first load loses its script, so the menu can appear only if the
  // page loads again of its own accord.
  await page.route('**/bundle/index-*.js', (route) => route.abort(), { times: 1 });
  await page.goto(inject('siteUrl'));
  await waitForMenu(page);
});

it('a menu from before an update of the server reloads into the new build', async () => {
  const { page } = await openPage();
  await waitForMenu(page);
  await page.route('**/bundle/*', (route) => route.fulfill({ status: 404 }));
  // A plain request for the front page gets one that names another release. A navigation is the
  // reload itself, so the block on the bundle is lifted before it goes on; otherwise the new page
  // would find no scripts either.
  await page.route(inject('siteUrl'), async (route) => {
    if (!route.request().isNavigationRequest())
      return route.fulfill({ contentType: 'text/html', body: '<meta name="release" content="the next">' });
    await page.unroute('**/bundle/*');
    return route.continue();
  });
  await pressButton(page, 'Scenario Creator');
  await page.getByText('The server had a newer version').waitFor();
  await waitForMenu(page);
});
