/*
 * Saves a war in mid-battle while the browser is offline, reloads the page and checks that the
 * game comes back unchanged. Germany is put at war and sent to Warsaw, time runs until there is a
 * battle, and a new army and an alliance offer are added. readGame then takes the world and the
 * shown date, once after saving and once after loading. The game must stand paused at both
 * readings, or they would differ by the time passed.
 */
import type { Page } from 'playwright-core';
import { expect, inject, it, onTestFinished } from 'vitest';
import { actionTypes } from '@/simulation/orders/actions';
import { findFirstDifference } from '@/simulation/state/compareState';
import { visit } from './support/browser';
import { countryIds, readWorld, setSpeed, startGame } from './support/game';
import { loadNewestSave, reload, saveThroughMenu } from './support/menus';

async function readGame(page: Page) {
  return { world: await readWorld(page), date: await page.locator('.historical_time_container .date').innerText() };
}

async function invadePoland(page: Page): Promise<void> {
  await page.evaluate(
    ({ germany, poland, type }) => {
      const { gameProcessor: game, networkCommunicator } = window.kestrovaTest.clientGame;
      // The war goes straight into the simulation, while the march below is sent as an order like
      // a player's own.
      game.diplomacyProcessor.addNewWar({ attackingCountryId: germany, defendingCountryId: poland });
      const unitsIdList = [...game.UNITS].filter((unit) => unit.ownerCountry.id === germany).map((unit) => unit.id);
      const warsaw = [...game.PROVINCES].find(({ name }) => name === 'Warsaw');
      // Without Warsaw no order goes out, and the later wait for a battle would run out.
      if (warsaw) networkCommunicator.sendGameActionOrder({ type, unitsIdList, targetProvinceId: warsaw.id });
    },
    { ...countryIds, type: actionTypes.UNIT_MOVE },
  );
}

async function raiseArmyAndReceiveOffer(page: Page): Promise<void> {
  await page.locator('.army_button', { hasText: 'Reserves' }).click();
  await page.locator('.new_army_button').first().click({ button: 'right' });
  // Handed to the simulation as if Belgium had made the offer, so no second player is needed.
  await page.evaluate((offer) => window.kestrovaTest.clientGame.gameProcessor.processActions([offer]), {
    type: actionTypes.OFFER_ALLIANCE,
    countryTakingActionId: countryIds.belgium,
    targetCountryId: countryIds.germany,
  });
  // The offer's card sets the game going, and a menu that opened before that would find nothing to pause.
  await page.waitForFunction(() => window.kestrovaTest.store.state.gameSpeed > 0);
}

it('a game saved in the middle of a war, with the server gone, comes back as it was', async () => {
  const { page, problems, close } = await visit(inject('siteUrl'));
  onTestFinished(close);
  await startGame(page, countryIds.germany);
  await invadePoland(page);
  await setSpeed(page, 5);
  await page.waitForFunction(() => [...window.kestrovaTest.clientGame.gameProcessor.BATTLES].length > 0);
  await setSpeed(page, 0);

  await raiseArmyAndReceiveOffer(page);
  // Cut off once the page is loaded and the war under way, so saving has to manage without the
  // server.
  await page.context().setOffline(true);
  await saveThroughMenu(page);
  await page.getByText('GAME PAUSED').waitFor();
  const saved = await readGame(page);
  // Makes sure there is a war to lose; two worlds without one could also be equal.
  expect(saved.world.warsIdList).not.toEqual([]);

  // The reload has to fetch the page itself, so the connection comes back first.
  await page.context().setOffline(false);
  await reload(page);
  await loadNewestSave(page);
  await page.locator('.country_button', { hasText: 'Previous' }).click();
  await page.getByText('GAME PAUSED').waitFor();
  // The army and the offer must be on screen again, not just in the compared world.
  await page.locator('.army_button', { hasText: 'Army 1' }).waitFor();
  await page.locator('.proposal_container', { hasText: 'Alliance Offer' }).waitFor();
  const loaded = await readGame(page);
  expect(loaded.date).toBe(saved.date);
  expect(findFirstDifference(loaded.world, saved.world)).toBeNull();
  expect(problems).toEqual([]);
});
