// Games of several players.
import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import { findFirstDifference } from '@/simulation/state/compareState';
import { readWorld, seedNextWorld, setSpeed } from './game';
import { pressButtonOf } from './menus';
import { stopRendering } from './sparingDrawing';

/** Several maps drawn in software would starve the game, and no such test looks at one. */
async function enterWorld(page: Page): Promise<void> {
  await page.locator('.country_selection').waitFor();
  await stopRendering(page);
}

/**
 * Must start on the main menu. `joinFromLobby` finds the game by this name as a part of the card's
 * text, so two open games must not have names that contain each other.
 */
export async function hostGame(page: Page, name: string): Promise<void> {
  await seedNextWorld(page);
  await pressButtonOf(page, 'multiplayerTitle');
  await pressButtonOf(page, 'multiplayerCreateCustomGame');
  await page.locator('.scenario_row', { hasText: '1936' }).first().click();
  await pressButtonOf(page, 'playScenarioButton');
  await page.locator('.host_dialog .name input').fill(name);
  await pressButtonOf(page, 'hostGameButton');
  await enterWorld(page);
}

export async function joinFromLobby(page: Page, name: string): Promise<void> {
  await pressButtonOf(page, 'multiplayerTitle');
  await page.locator('.lobby_card', { hasText: name }).click();
  await enterWorld(page);
}

export const tickOf = (page: Page) => page.evaluate(() => window.kestrovaTest.clientGame.gameProcessor.gameTickCounter);

export async function reachTick(page: Page, tick: number): Promise<void> {
  // The counter may jump past the wanted tick between two looks, so a later one counts too.
  await page.waitForFunction((end) => window.kestrovaTest.clientGame.gameProcessor.gameTickCounter >= end, tick);
}

/**
 * Leaves the game paused. A guest may lag behind: if the host stops at tick 240 while a guest is
 * at 236, the guest is read once it has reached 240 and stands still.
 */
export async function expectOneWorld(host: Page, ...guests: Page[]): Promise<void> {
  await setSpeed(host, 0);
  const tick = await tickOf(host);
  const worldOf = async (page: Page) => {
    await reachTick(page, tick);
    // A world that still runs could move on between the check and the reading, and would then
    // differ from the host's without any fault in the simulation.
    await page.waitForFunction(() => window.kestrovaTest.store.state.gameSpeed === 0);
    expect(await page.evaluate(() => window.kestrovaTest.clientGame.isDesynced)).toBe(false);
    return readWorld(page);
  };
  const world = await worldOf(host);
  for (const guest of guests) expect(findFirstDifference(await worldOf(guest), world)).toBeNull();
}
