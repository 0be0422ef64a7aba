// One host on a touch screen, told in order.
import { afterAll, beforeAll, expect, inject, it } from 'vitest';
import { type Visit, visit } from './support/browser';
import { chooseCountry, countryIds } from './support/game';
import { pressButton, waitForMenu } from './support/menus';
import { hostGame } from './support/together';

/**
 * One page serves the whole file, and the tests build on each other: the later ones need the game
 * hosted in the second, so none of them can be run alone.
 */
let host: Visit;

beforeAll(async () => {
  const tablet = { viewport: { width: 1024, height: 640 }, hasTouch: true, isMobile: true };
  // Reading the clipboard needs this permission; the test of the Copy button looks there for the
  // result.
  host = await visit(inject('siteUrl'), { ...tablet, permissions: ['clipboard-read'] });
});
afterAll(() => host.close());

it('an unknown address leads from the menu to a page that leads back', async () => {
  const { page } = host;
  await waitForMenu(page);
  await page.evaluate(() => location.assign('#/nowhere'));
  await page.waitForURL('**/notfound.html');
  await page.getByRole('link', { name: 'Main Menu' }).click();
  await waitForMenu(page);
});

it('an unknown address leaves a game alone', async () => {
  const { page } = host;
  // For the last test: no interval that the host sets from now on ever runs.
  await page.evaluate(() => {
    Object.assign(window, { setInterval: () => 0 });
  });
  await hostGame(page, 'Behind another tab');
  // A change of the hash alone loads no new document, so the game can survive it, and so does the
  // replaced setInterval.
  await page.evaluate(() => location.assign('#/nowhere'));
  await page.waitForFunction(() => location.hash === '#/');
  expect(await page.locator('.map_element canvas').count()).toBe(1);
});

it('the chat covers none of the countries to choose from', async () => {
  const measureGap = async () => {
    const boxOf = (part: string) => host.page.locator(part).boundingBox();
    const [chat, countries] = await Promise.all(['.chatbox', '.country_selection'].map(boxOf));
    // The distance from the chat's lower edge to the top of the countries: a chat at 100 with
    // height 200 and countries at 320 give 20. If either is not visible the result is -1, and the
    // poll tries again.
    return chat && countries ? countries.y - chat.y - chat.height : -1;
  };
  await expect.poll(measureGap).toBeGreaterThanOrEqual(0);
});

it('others are invited before a country is chosen, also without the clipboard object, which plain HTTP lacks', async () => {
  const { page } = host;
  await page.evaluate(() => {
    // Writing fails but reading still works, so the check below can see whether Copy got the text
    // there by another way.
    navigator.clipboard.writeText = () => Promise.reject(new TypeError('No clipboard'));
  });
  await page.locator('.selection_layer .settings_button_game').tap();
  await pressButton(page, 'Invite Players');
  await pressButton(page, 'Copy');
  expect(await page.evaluate(() => navigator.clipboard.readText())).toBe(await page.locator('.server_id').innerText());
});

it("the host goes on reporting when the page's timers stand still, as they nearly do in a hidden tab", async () => {
  const { page, problems } = host;
  await chooseCountry(page, countryIds.france);
  await page.evaluate(() => {
    Object.assign(window, { setTimeout: () => 0 });
  });
  // Three responses in a row, since a single one might have been under way before the timers
  // stopped.
  for (let report = 0; report < 3; report++) await page.waitForResponse('**/customGameServerInfoReport');
  expect(problems).toEqual([]);
});
