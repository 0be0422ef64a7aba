import type { Page } from 'playwright-core';
import type { TextKey } from '@/localisation/StringTable';

export async function pressButton(page: Page, name: string): Promise<void> {
  await page.getByRole('button', { name, exact: true }).click();
}

/** In whichever language the page speaks. */
export async function pressButtonOf(page: Page, key: TextKey): Promise<void> {
  await pressButton(
    page,
    await page.evaluate((wanted) => window.kestrovaTest.store.state.localizedStrings[wanted], key),
  );
}

/** Waits until the game's code has arrived too, so that a reload cuts no download short. */
export async function waitForMenu(page: Page): Promise<void> {
  await page.locator('.start_page').waitFor();
  await page.waitForFunction(() => window.kestrovaTest.clientGame);
}

/** In a single-player game, which stays paused behind the message. */
export async function saveThroughMenu(page: Page): Promise<void> {
  await page.locator('.settings_button_game').click();
  await page.waitForFunction(() => window.kestrovaTest.store.state.gameSpeed === 0);
  await pressButton(page, 'Save Game');
  await pressButton(page, '+ New Save');
  await page.getByText('Game saved successfully.').waitFor();
}

/** From the main menu to the country picker of the newest saved game. */
export async function loadNewestSave(page: Page): Promise<void> {
  await pressButton(page, 'Load Game');
  await page.locator('.save_row').first().click();
  await page.locator('.country_selection').waitFor();
}

export async function reload(page: Page): Promise<void> {
  await page.reload();
  await waitForMenu(page);
}
