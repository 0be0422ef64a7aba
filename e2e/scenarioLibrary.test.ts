// A scenario's way from its author to a stranger, told in order: each test goes on where the one before it stopped.
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, inject, it } from 'vitest';
import { type Visit, visit } from './support/browser';
import { openEditor } from './support/editor';
import { chooseCountry, countryIds, seedNextWorld, waitForPlainMenu } from './support/game';
import { pressButton, reload } from './support/menus';

/**
 * The markup belongs to the name and has to appear as plain characters. The text of the row is
 * compared with the whole string, which would fail if the tags were rendered.
 */
const NAME = 'Zeppelin <b>peace</b>';

/**
 * Two separate visits that live through all the tests, so what one test leaves on a page is where
 * the next begins.
 */
let author: Visit;
let reader: Visit;

/**
 * The answer is the button that the editor offers for confirmation: "Publish" for a new entry,
 * "Update" for a further version of one's own.
 */
async function publish(page: Page, shortDescription: string, answer: 'Publish' | 'Update'): Promise<void> {
  await page.locator('[name=shortDescription]').fill(shortDescription);
  await pressButton(page, 'Publish Scenario');
  await pressButton(page, answer);
  await page.getByText('Your scenario is live and a local copy has been saved.').waitFor();
  await pressButton(page, 'Ok');
}

/** From a list of scenarios. Returns the rows found. */
async function search(page: Page) {
  await page.locator('.scenario_select_wrapper footer .menu_button').click();
  // The wait is set up before the field is filled, as a quick answer could otherwise arrive
  // unnoticed. The search text has the words in another order and another case than the name.
  const answered = page.waitForResponse('**/scenarios/search*');
  await page.getByPlaceholder('Search by name...').fill('PEACE zepp');
  await answered;
  await page.getByText('End of list').waitFor();
  // A locator is looked up afresh at each use, so the rows are those on the page when the caller
  // reads them.
  return page.locator('.scenario_browser .scenario_row');
}

beforeAll(async () => {
  [author, reader] = await Promise.all([visit(inject('siteUrl')), visit(inject('siteUrl'))]);
  for (const { page } of [author, reader]) await waitForPlainMenu(page);
});
// If the setup failed, either visit may be missing, and the cleanup must not hide that failure
// with one of its own.
afterAll(() => Promise.all([author?.close(), reader?.close()]));

it('is published from the editor', async () => {
  const { page } = author;
  await openEditor(page);
  await page.locator('[name=displayName]').fill(NAME);
  await publish(page, 'The first edition', 'Publish');
});

it('is found, downloaded, played and rated by another', async () => {
  const { page } = reader;
  await seedNextWorld(page);
  await pressButton(page, 'Singleplayer');
  const row = await search(page);
  expect(await row.locator('.name').allTextContents()).toEqual([NAME]);
  await row.click();
  await pressButton(page, 'Download');
  await pressButton(page, 'Play Scenario');
  await page.locator('.country_selection').waitFor();
  await chooseCountry(page, countryIds.france);

  await page.evaluate(() => window.kestrovaTest.globalEvents.$emit('open-esc-menu'));
  // The second rating replaces the first. Both together would give 3.0 from two votes, but the
  // library is later expected to show 4.0 from one.
  for (const stars of [2, 4]) {
    await page.locator(`.scenario_rating button:nth-child(${stars})`).click();
    await page.getByText('Rating saved!').waitFor();
  }
});

it('reaches him again in its next version', async () => {
  await publish(author.page, 'The second edition', 'Update');
  expect(author.problems).toEqual([]);
  await author.close();

  const { page } = reader;
  await reload(page);
  await pressButton(page, 'Singleplayer');
  const update = page.getByLabel('A scenario update is available');
  await update.click();
  await update.waitFor({ state: 'detached' });
  // The new text may come after the notice has gone, so it is polled for.
  await expect
    .poll(() => page.locator('.custom_scenarios .description').allTextContents())
    .toEqual(['The second edition']);
});

it('stays as it is when he publishes his own changes to it', async () => {
  const { page } = reader;
  await page.keyboard.press('Escape');
  await openEditor(page, NAME);
  // The reader changes a scenario that is not his, so he is asked to publish, not to update, and a
  // second entry arises.
  await publish(page, 'As I would have it', 'Publish');

  await reload(page);
  await pressButton(page, 'Singleplayer');
  const rows = await search(page);
  // The original keeps its text, its vote and its download count, and the copy starts without a
  // rating.
  expect(await rows.allTextContents()).toEqual([
    expect.stringMatching(/The second edition.*4\.0.*\(1 vote\).*Downloads: 1/),
    expect.stringMatching(/published.*As I would have it.*Unrated/),
  ]);
  await expect.poll(() => page.locator('.custom_scenarios .scenario_row').count()).toBe(2);
  expect(reader.problems).toEqual([]);
});

it('can be hosted straight from the library', async () => {
  const { page } = reader;
  await reload(page);
  await pressButton(page, 'Multiplayer');
  await pressButton(page, 'Create Custom Game');
  // The last row is the reader's own entry, as the order checked in the test before shows.
  await (await search(page)).last().click();
  await pressButton(page, 'Play Scenario');
  await page.locator('.host_dialog').waitFor();
});
