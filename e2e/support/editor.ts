// An author's steps in the scenario editor.
import type { Page } from 'playwright-core';
import { seedNextWorld } from './game';
import { pressButton } from './menus';

/** From the main menu to the editor, with the scenario whose row holds this text. */
export async function openEditor(page: Page, scenario = '1936'): Promise<void> {
  await pressButton(page, 'Scenario Creator');
  await page.locator('.editor_scenario_select .scenario_row', { hasText: scenario }).first().click();
  await page.locator('.country_row').first().waitFor();
  await page.locator('.black_bar').first().waitFor({ state: 'detached' });
}

/** One of the right panel's lists, which brings its companion to the left. */
export async function openList(page: Page, name: string): Promise<void> {
  await page.locator('.sidebar_tab', { hasText: name }).click();
}

export async function openLeftTab(page: Page, name: string): Promise<void> {
  await page.locator('.tab_button', { hasText: name }).click();
}

export async function saveAsNew(page: Page, displayName: string): Promise<void> {
  await openLeftTab(page, 'Scenario');
  await page.locator('[name="displayName"]').fill(displayName);
  await pressButton(page, 'Save Scenario');
  await pressButton(page, '+ Save as New Scenario');
  await confirmSaved(page);
}

export async function confirmSaved(page: Page): Promise<void> {
  await page.getByText('Scenario saved successfully.').waitFor();
  await pressButton(page, 'Ok');
}

/** From the main menu to the country picker of a scenario that was saved under this name. */
export async function openSavedScenario(page: Page, displayName: string): Promise<void> {
  await seedNextWorld(page);
  await page.locator('.play_container .entry.is_first').click();
  await page.locator('.scenario_row', { hasText: displayName }).click();
  await page.locator('.scenario_dialog .play_button').click();
  await page.locator('.country_selection').waitFor();
}
