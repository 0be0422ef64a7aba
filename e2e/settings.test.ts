/*
 * Changes a key, the volume and the graphics level in a running game and checks all three with one
 * function, there and after a reload.
 */
import { expect, inject, it, onTestFinished } from 'vitest';
import { visit } from './support/browser';
import { lookAt, startGame } from './support/game';
import { pressButton, reload } from './support/menus';

it('a rebound key, the volume and the graphics level hold at once and after a reload', async () => {
  const { page, problems, close } = await visit(inject('siteUrl'));
  onTestFinished(close);
  const volumeReports: string[] = [];
  // The page reports each volume it sets on the console, which is where the test learns of it.
  page.on('console', (message) => message.text().includes('sound volume') && volumeReports.push(message.text()));

  async function expectSettingsInForce(): Promise<void> {
    expect(await page.evaluate(() => window.kestrovaTest.store.state.resolvedGraphicsLevel)).toBe('low');
    // Taking the reports out empties the list, so the check after the reload needs a fresh one.
    expect(volumeReports.splice(0).at(-1)).toBe('Set global sound volume to 0.85');

    await lookAt(page, 'Paris', 1);
    const origin = await page.evaluate(() =>
      window.kestrovaTest.clientGame.camera.worldToScreenPosition({ x: 0, y: 0 }),
    );
    await page.keyboard.down('KeyL');
    // The view moves right, so the world's origin moves left on the screen. The key is held until
    // it has gone more than 20 pixels.
    await page.waitForFunction(
      (before) => window.kestrovaTest.clientGame.camera.worldToScreenPosition({ x: 0, y: 0 }).x < before.x - 20,
      origin,
    );
    await page.keyboard.up('KeyL');
  }

  await startGame(page);
  await page.locator('.settings_button_game').click();
  await pressButton(page, 'Settings');
  await page.getByLabel('Sound Effects').fill('0.85');
  await pressButton(page, 'Low');
  // The button bears the key bound so far. The next key pressed replaces it, and the two Escapes
  // lead back to the game.
  await pressButton(page, 'ArrowRight');
  for (const key of ['KeyL', 'Escape', 'Escape']) await page.keyboard.press(key);
  await expectSettingsInForce();

  await reload(page);
  await startGame(page);
  await expectSettingsInForce();
  expect(problems).toEqual([]);
});
