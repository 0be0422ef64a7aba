// A mod that fails everywhere is followed by one that watches. Each test goes on where the one before it stopped.
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, inject, it } from 'vitest';
import { actionTypes } from '@/simulation/orders/actions';
import { SMALL_WINDOW } from './support/browser';
import { clearTheField, deploy, labelPointOf, silenceStories } from './support/forces';
import { chooseCountry, countryIds, lookAt, openWorld, setSpeed, waitForPlainMenu } from './support/game';
import { loadNewestSave, waitForMenu } from './support/menus';
import { type ModdedVisit, visitWithMods } from './support/mods';

/**
 * The witness mod's note() writes this same prefix, and witnessed() filters by it and cuts it off,
 * so the two strings have to stay identical.
 */
const WITNESS = '[mods] witness: ';
/**
 * An order of this type has to reach the processAction that clumsy registers, since a later check
 * waits for its "clumsy order" error. Clumsy stands first in the list of mods and registers one
 * action type.
 */
const FIRST_MOD_ACTION = 128;

let visited: ModdedVisit;
let page: Page;

beforeAll(async () => {
  visited = await visitWithMods(inject('siteUrl'), ['e2e/mods/clumsy', 'e2e/mods/witness'], SMALL_WINDOW);
  page = visited.page;
  await waitForPlainMenu(page);
  await openWorld(page);
  await silenceStories(page);
});
afterAll(() => visited.close());

/**
 * Filters the log anew on each call, so a poll sees lines that have arrived since the last try.
 */
const witnessed = () =>
  visited.modLog.filter((line) => line.startsWith(WITNESS)).map((line) => line.slice(WITNESS.length));
/**
 * Joins the log with newlines, which a dot in a pattern does not match, so `.*` cannot reach from
 * one line into the next.
 */
const expectLogged = (pattern: RegExp) => expect.poll(() => visited.modLog.join('\n')).toMatch(pattern);

it('a wrapped step of the set-up takes effect', async () => {
  const hasArmy = (id: number) =>
    page.evaluate((id) => Boolean(window.kestrovaTest.clientGame.gameProcessor.COUNTRIES.get(id)?.unitSet.size), id);
  // The witness mod leaves Belgium out of addCountryMilitary. Poland is the counterpart that shows
  // the wrapped method still working for other countries.
  expect([await hasArmy(countryIds.belgium), await hasArmy(countryIds.poland)]).toEqual([false, true]);
});

it('a mod finds the models that the game itself never draws', async () => {
  const frameWidth = () => window.kestrovaTest.clientGame.assets.sprites.frame('modelSprites/uboat').width;
  expect(await page.evaluate(frameWidth)).toBe(1024);
});

it('every failure of a mod leaves a line, and the game goes on', async () => {
  await chooseCountry(page, countryIds.france);
  await setSpeed(page, 5);
  // A filled build queue shows that countries go on ordering although clumsy has put an action
  // that throws among their choices.
  await page.waitForFunction(() =>
    [...window.kestrovaTest.clientGame.gameProcessor.COUNTRIES].some(({ buildItemQueue }) => buildItemQueue.size > 0),
  );
  await page.evaluate(
    ([failing, pause]) => {
      const { networkCommunicator } = window.kestrovaTest.clientGame;
      // The failing order goes first and the pause second. When the speed then reaches 0, the
      // order behind the failing one has still been carried out.
      for (const type of [failing, pause])
        Reflect.apply(networkCommunicator.sendGameActionOrder, networkCommunicator, [{ type, gameSpeed: 0 }]);
    },
    [FIRST_MOD_ACTION, actionTypes.SET_GAME_SPEED],
  );
  await page.waitForFunction(() => window.kestrovaTest.store.state.gameSpeed === 0);
  // The rule of folly throws when asked, and that has to count as a refusal in each French
  // province. A missing country would also give false, through the empty list.
  const isAllowed = await page.evaluate(() => {
    const { gameProcessor, ownCountry } = window.kestrovaTest.clientGame;
    return [...(ownCountry?.provinceSet ?? [])].some((province) =>
      gameProcessor.buildProcessor.canPlaceBuildingInProvince(province, 'folly'),
    );
  });
  expect(isAllowed).toBe(false);
  await clearTheField(page);
  // These two wrecks bring up the sprite whose updateAnimation throws, once the view is on Paris.
  // They are also the "(2)" that the next test reads from the label.
  await deploy(page, countryIds.france, 'Paris', { wreck: 2 });
  await lookAt(page, 'Paris', 4);

  await expectLogged(/Failed to load "e2e\/mods\/clumsy" from .*main.js: Error: clumsy script/);
  await expectLogged(/Could not load .*missing.png: Error: .*missing.png answered with 404/);
  await expectLogged(/A "onTickFinished" handler threw an error: Error: clumsy handler/);
  // These are the words that clumsy hands to fail(), so a new failing place there needs its word
  // here.
  for (const place of ['order', 'rule', 'action', 'sprite'])
    await expectLogged(new RegExp(`threw an error: Error: clumsy ${place}`));
});

it('a label shows what its wrapped method says, and hears the pointer', async () => {
  const label = await page.evaluate(() => {
    const [first] = window.kestrovaTest.clientGame.unitController.allLabels;
    return { text: first?.face?.countText, unitId: first?.gameUnit.id };
  });
  // Two wrecks give a count of 2, and the witness mod's getCountText puts it in brackets.
  expect(label.text).toBe('(2)');
  const { x, y } = await labelPointOf(page, label.unitId);
  // It takes two presses: the first selects the label, whereupon the wrapped onSelect starts
  // listening, and the second is the one reported.
  await page.mouse.click(x, y, { clickCount: 2 });
  await expect.poll(witnessed).toContain('label pressed');
});

it('each hook comes at its moment', async () => {
  await page.locator('.new_army_button').first().click({ button: 'right' });
  await page.evaluate(async () => {
    const game = window.kestrovaTest.clientGame;
    await game.performAutosave([1]);
    await game.manualSaveGame(null);
    // Announces the fall of France directly, without a war, to bring on the onClientGameOver line.
    if (game.ownCountry) game.gameProcessor.events.emit('onDestroyCountry', game.ownCountry);
  });
  // Listening starts before the event is sent, because a page load that came first would be
  // missed.
  const reloaded = page.waitForEvent('load');
  await page.evaluate(() => window.kestrovaTest.globalEvents.$emit('return-to-main-menu'));
  await reloaded;
  await waitForMenu(page);
  await loadNewestSave(page);

  // This sequence is expected twice, as leaving for the menu reloads the page and the mods start
  // again. "client null" and "countries 0" pin down how early the hooks come: before there is a
  // client game, and before there is a world.
  const loading = [
    'onModsLoaded client null',
    'onClientGameStartLoading alone true, renderer false',
    'onClientGameLoaded camera true, countries 0',
  ];
  const worldReady = 'onClientGameWorldReady server true, countries true';
  // Frames and label presses have no fixed place among the other hooks, so they are left out of
  // the ordered list.
  const isInOrder = (line: string) => !/^onClientFrame|^label/.test(line);
  expect(witnessed()).toContain('onClientFrame number');
  // The whole list is compared, so a hook that comes twice or out of turn fails as well. A new
  // game reports its world ready before the armies change, while a loaded one reports armies and
  // save first.
  await expect
    .poll(() => witnessed().filter(isInOrder))
    .toEqual([
      ...loading,
      worldReady,
      `onClientCountrySelected ${countryIds.france}`,
      'onClientGameStarted game_started',
      'onClientArmiesChanged armies,airArmies,unitAssignments',
      'onClientGameSaved autosave true, version true',
      'onClientGameSaved autosave false, version true',
      `onClientGameOver ${countryIds.france}`,
      'onClientReturnToMenu leaving',
      ...loading,
      'onClientArmiesChanged armies,airArmies,unitAssignments',
      'onClientSaveLoaded speed 0, countries true',
      worldReady,
    ]);
});
