/*
 * Shows that one unreadable record in the browser's database leaves the rest of the list usable. A
 * first browser stores two saves and two scenarios in a profile folder and is closed. One file of
 * each kind is then deleted from that folder, and a second browser opens the same profile. There
 * the damaged entries are deleted through the menus, and the sound ones must remain.
 */
import { readdirSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { chromium, type Page } from 'playwright-core';
import { expect, inject, it, onTestFinished } from 'vitest';
import { createTestFolder } from '@/app/storage/testing/folderShells';
import { findChromium } from '../desktop/findChromium.mjs';
import { prepareForTest, TINY_WINDOW } from './support/browser';
import { pressButton, waitForMenu } from './support/menus';

async function openBrowser(profile: string) {
  // A persistent context keeps its databases in the given folder, where the test can reach them
  // and the next browser finds them again.
  const context = await chromium.launchPersistentContext(profile, { executablePath: findChromium(), ...TINY_WINDOW });
  onTestFinished(() => context.close());
  const page = await context.newPage();
  await prepareForTest(page);
  await page.goto(inject('siteUrl'));
  await waitForMenu(page);
  return { page, close: () => context.close() };
}

/** So large that Chromium gives each record a file of its own. */
function storeTwoOfEach(page: Page): Promise<void> {
  return page.evaluate(async () => {
    const { saveManager, store } = window.kestrovaTest;
    // Random digits, hundreds of thousands of characters in all, so that compression could not
    // make the record small.
    const filling = Array.from({ length: 20_000 }, Math.random).join();
    const world = { gameId: 'game', gameTickCounter: 0, startDateMs: 0 };
    for (let save = 0; save < 2; save++) await saveManager.saveGame({ filling }, world, store);
    await new Promise<void>((resolve) => {
      const opening = indexedDB.open('kestrovaScenarios');
      opening.onsuccess = () => {
        const transaction = opening.result.transaction('scenarios', 'readwrite');
        for (const displayName of ['First', 'Second'])
          transaction.objectStore('scenarios').put({ displayName, filling, savedAt: 1 }, displayName);
        transaction.oncomplete = () => resolve();
      };
    });
  });
}

function loseOneFileOfEach(profile: string): number {
  const files = readdirSync(profile, { recursive: true, encoding: 'utf8' });
  // Takes the file named 2 from the blob folder of each database. The caller expects two in all,
  // so a different layout on disk fails there and not later in the menus.
  const lost = files.filter((path) => /\.indexeddb\.blob\/\d+\/\d+\/2$/.test(path));
  for (const path of lost) rmSync(join(profile, path));
  return lost.length;
}

it('a damaged save and a damaged scenario hide no others, and can be deleted', async () => {
  const profile = createTestFolder();
  const before = await openBrowser(profile);
  await pressButton(before.page, 'Singleplayer');
  // The menu has to create the scenario database first. Opened by hand before that, it would be
  // empty and have no 'scenarios' store to write to.
  await before.page.getByText('Download more scenarios').waitFor();
  await storeTwoOfEach(before.page);
  // The browser must let go of the profile before files are taken from it and a second one starts
  // on it.
  await before.close();
  expect(loseOneFileOfEach(profile)).toBe(2);

  const { page } = await openBrowser(profile);
  await pressButton(page, 'Load Game');
  const saves = page.locator('.save_row');
  // The damaged save is listed by its save name, as its description cannot be read. The sound one
  // shows a proper title and does not match.
  const damaged = saves.filter({ hasText: /save_game_/ });
  await damaged.locator('.trash_button').click();
  await pressButton(page, 'Yes');
  await damaged.waitFor({ state: 'detached' });
  expect(await saves.locator('.title').allTextContents()).toEqual(['Spectate - unknown']);
  await page.keyboard.press('Escape');

  await pressButton(page, 'Singleplayer');
  const scenarios = page.locator('.custom_scenarios .name');
  // The damaged scenario is the second in the list. Once it is gone, 'Second' is the one left.
  await scenarios.nth(1).click();
  await page.locator('.scenario_dialog .trash_button').click();
  await pressButton(page, 'Yes');
  await expect.poll(() => scenarios.allTextContents()).toEqual(['Second']);
});
