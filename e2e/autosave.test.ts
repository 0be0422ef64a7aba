/*
 * Checks how often a running game saves itself, what is left when such a write fails or is cut
 * off, and how the game answers a save it cannot load. All tests share one page and its IndexedDB,
 * and each builds on the saves left by the one before. Time is skipped by shifting the start date
 * under the running clock, and the results are read back through the game's own list of saves.
 * Damage is done beneath the game, by patching IndexedDB or rewriting its records.
 */
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, inject, it } from 'vitest';
import { type Visit, visit } from './support/browser';
import { startOnEmptyField } from './support/forces';
import { setSpeed } from './support/game';
import { loadNewestSave, pressButton, reload } from './support/menus';

// The tests follow each other: the later ones work on the autosave of the first.
let browser: Visit;
let page: Page;

beforeAll(async () => {
  browser = await visit(inject('siteUrl'));
  page = browser.page;
});
afterAll(() => browser.close());

/** Moves the calendar instead of playing for months, and waits for whatever autosave that brings. */
async function skipTo(day: string): Promise<void> {
  const tick = await page.evaluate((target) => {
    const game = window.kestrovaTest.clientGame.gameProcessor;
    // The date is the start plus 28 minutes for each tick. At tick 100 that is 2,800 minutes, so
    // the start is set 46 hours and 40 minutes before the target.
    game.startDateMs = Date.parse(target) - game.gameTickCounter * 28 * 60_000;
    return game.gameTickCounter;
  }, day);
  // A later tick has to pass first, because isAutoSaving is also false before the game has noticed
  // the new date.
  await page.waitForFunction((skippedAt) => {
    const { gameProcessor, _autosaveState } = window.kestrovaTest.clientGame;
    return gameProcessor.gameTickCounter > skippedAt && !_autosaveState.isAutoSaving;
  }, tick);
}

async function savedMonths(): Promise<string[]> {
  const saves = await page.evaluate(() => window.kestrovaTest.saveManager.listSaves());
  return saves.map((save) => save.gameDate.slice(0, 7));
}

/** Rewrites the bytes of every save in the browser's database. */
function spoilSaves(how: 'cut' | 'missing'): Promise<void> {
  return page.evaluate(
    (spoiling) =>
      new Promise<void>((resolve) => {
        const opening = indexedDB.open('kestrovaSaves');
        opening.onsuccess = () => {
          const transaction = opening.result.transaction('saves', 'readwrite');
          const walk = transaction.objectStore('saves').openCursor();
          // This runs once for each record and once more at the end, when the result is null and
          // the optional calls do nothing. The transaction can then complete.
          walk.onsuccess = () => {
            const record = walk.result?.value;
            walk.result?.update({ ...record, data: spoiling === 'cut' ? record.data.slice(0, 5000) : undefined });
            walk.result?.continue();
          };
          // Resolving on completion, not on the last update, means the damage is committed before
          // the test clicks anything.
          transaction.oncomplete = () => resolve();
        };
      }),
    how,
  );
}

it('an autosave replaces the one before it every six months', async () => {
  await startOnEmptyField(page);
  await setSpeed(page, 2);
  await skipTo('1937-01-01');
  expect(await savedMonths()).toEqual(['1937-01']);
  // Five months after the last autosave nothing may change. One month later the July save must
  // stand alone in the list.
  await skipTo('1937-06-01');
  expect(await savedMonths()).toEqual(['1937-01']);
  await skipTo('1937-07-01');
  expect(await savedMonths()).toEqual(['1937-07']);
  expect(browser.problems).toEqual([]);
});

it('the previous autosave outlives a full disk and a page that closes half-way, and loads', async () => {
  await page.evaluate(() => {
    const { put } = IDBObjectStore.prototype;
    IDBObjectStore.prototype.put = () => {
      // The next write is begun, and kept open until the page goes.
      IDBObjectStore.prototype.put = function (...written) {
        // A transaction commits by itself once it has no request pending. Asking for a new count
        // after each one keeps it open, so the write never becomes final.
        const stall = () => this.count().addEventListener('success', stall);
        stall();
        document.title = 'writing';
        return put.apply(this, written);
      };
      throw new DOMException('The disk is full', 'QuotaExceededError');
    };
  });
  await skipTo('1938-01-01');
  await page.getByText('Not enough free storage space').waitFor();
  // The void keeps evaluate from waiting for a save that cannot finish. The page title signals
  // that the write has begun.
  await page.evaluate(() => void window.kestrovaTest.clientGame.performAutosave([6]));
  await page.waitForFunction(() => document.title === 'writing');

  // Leaving the page aborts the open transaction and also drops the patched put.
  await reload(page);
  expect(await savedMonths()).toEqual(['1937-07']);
  await loadNewestSave(page);
  await page.locator('.country_button', { hasText: 'Previous' }).click();
  await page.locator('.historical_time_container', { hasText: 'Jul 01, 1937' }).waitFor();
});

it('a save that cannot be loaded gives a message and the menu, and is kept', async () => {
  // It passes for a game, and breaks only when its world is rebuilt.
  await page.evaluate(async () => {
    const { clientGame, saveManager, store } = window.kestrovaTest;
    const broken = { ...clientGame.getSerializedGameStateForSave(), units: 7 };
    await saveManager.saveGame(broken, clientGame.gameProcessor, store);
  });
  await reload(page);
  await pressButton(page, 'Load Game');
  await page.locator('.save_row').first().click();
  await page.getByText('Save Load Failed').waitFor();

  await pressButton(page, 'Load Game');
  // The order matters: after 'missing' there is no data left that 'cut' could slice.
  for (const how of ['cut', 'missing'] as const) {
    await spoilSaves(how);
    // The last row is the autosave, which was sound until now, so the message comes from the
    // spoiled data and not from the broken units.
    await page.locator('.save_row').last().click();
    await page.getByText('The saved data is damaged or incomplete.').waitFor();
    await pressButton(page, 'Ok');
  }
  // The autosave and the broken save are both still listed, since a failed load deletes nothing.
  expect(await savedMonths()).toHaveLength(2);
});
