// One evening of three players, told in order: each test goes on where the one before it stopped.

import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, inject, it } from 'vitest';
import { actionTypes } from '@/simulation/orders/actions';
import { TINY_WINDOW, type Visit, visit } from './support/browser';
import { chooseCountry, countryIds, setSpeed } from './support/game';
import { pressButton, reload, waitForMenu } from './support/menus';
import { expectOneWorld, hostGame, joinFromLobby, reachTick, tickOf } from './support/together';

const GAME_NAME = 'Friday <b>night</b>';

let anna: Visit;
let boris: Visit;
let clara: Visit;

const arrive = () => visit(inject('siteUrl'), TINY_WINDOW);

async function say(page: Page, ...keys: string[]): Promise<void> {
  await page.keyboard.press('t');
  for (const text of keys) {
    await page.keyboard.type(text);
    await page.keyboard.press('Enter');
  }
  await page.keyboard.press('Escape');
}

const chatLine = (page: Page, text: string | RegExp) => page.locator('.chat_line', { hasText: text });

/** Sends the nearest division outside a province of the own country there, and returns its id. */
function march(page: Page, provinceName: string): Promise<number> {
  // The function runs inside the page, so the name and type go in as plain data and the unit's id
  // comes out in place of the unit.
  return page.evaluate(
    ({ name, type }) => {
      const { gameProcessor: game, networkCommunicator, ownCountry } = window.kestrovaTest.clientGame;
      const target = [...game.PROVINCES].find((province) => province.name === name);
      if (!target) throw new Error(`There is no province named ${name}`);
      // Measured in a straight line between the centres of provinces, not along a route.
      const distance = ({ x, y }: { x: number; y: number }) =>
        Math.hypot(x - target.centerPos.x, y - target.centerPos.y);
      // Divisions already in the province are left out, so the one chosen really has to move. The
      // filter makes a new array, and sorting it leaves the game's own set alone.
      const [unit] = [...(ownCountry?.unitSet ?? [])]
        .filter((unit) => unit.type === 'infantry' && unit.currentProvince !== target)
        .sort((a, b) => distance(a.currentProvince.centerPos) - distance(b.currentProvince.centerPos));
      if (!unit) throw new Error(`Nobody can march to ${name}`);
      // The order is sent but its effect is not awaited; seeArrive does the waiting.
      networkCommunicator.sendGameActionOrder({ type, unitsIdList: [unit.id], targetProvinceId: target.id });
      return unit.id;
    },
    { name: provinceName, type: actionTypes.UNIT_MOVE },
  );
}

async function seeArrive(page: Page, unitId: number, provinceName: string): Promise<void> {
  // Meant for the page of another player than the one who gave the order, so it also shows that
  // the order travelled. A unit that does not exist there gives undefined, and the wait goes on.
  await page.waitForFunction(
    ({ id, name }) => window.kestrovaTest.clientGame.gameProcessor.UNITS.get(id)?.currentProvince.name === name,
    { id: unitId, name: provinceName },
  );
}

/** Only for a moment, but that is enough for the relay to hand the game on. */
function breakLine(host: Page): Promise<void> {
  return host.evaluate(() => {
    // On a page that runs no server game the list is empty and nothing is closed. Transports
    // without a relayWs are passed over.
    const { transports = [] } = window.kestrovaTest.clientGame.getLocalServerGame()?.gameServer ?? {};
    for (const transport of transports) Reflect.get(transport, 'relayWs')?.close();
  });
}

beforeAll(async () => {
  [anna, boris, clara] = await Promise.all([arrive(), arrive(), arrive()]);
});
afterAll(() => Promise.all([anna, boris, clara].map((player) => player.close())));

it('one hosts, a second finds the game, and they choose countries, chat and give orders', async () => {
  await hostGame(anna.page, GAME_NAME);
  await joinFromLobby(boris.page, GAME_NAME);
  await Promise.all([chooseCountry(anna.page, countryIds.france), chooseCountry(boris.page, countryIds.germany)]);

  // Were the tag taken as markup, the line's text would lack it and the search for the full string
  // would find nothing.
  await say(boris.page, '<img src=x> is only text');
  await chatLine(anna.page, '<img src=x> is only text').waitFor();
  await say(anna.page, '@germ', '1940 it is');
  await chatLine(boris.page, /@German.* 1940 it is/).waitFor();

  await setSpeed(anna.page, 5);
  await seeArrive(anna.page, await march(boris.page, 'Berlin'), 'Berlin');
});

it('a world that was changed while joining gets a digest that names the field, then the notice', async () => {
  // The comparison is wrapped before Clara joins. It adds 70,000 to Belgium's money just before
  // the states are compared, so her world differs in a field that the digest must then name.
  await clara.page.evaluate((id) => {
    const game = window.kestrovaTest.clientGame;
    const compare = game.onFullGameStateCompare;
    game.onFullGameStateCompare = (...args) => {
      const country = game.gameProcessor.COUNTRIES.get(id);
      if (country) country.money += 70_000;
      compare.apply(game, args);
    };
  }, countryIds.belgium);
  // Waiting begins before the join, during which the digest may already be logged.
  const digest = clara.page.waitForEvent('console', (message) => message.text().startsWith('Desync digest'));
  await joinFromLobby(clara.page, GAME_NAME);
  expect((await digest).text()).toMatch(/"src":"join".*"seedShape":"[^"]*money"/);
  await clara.page.getByText('Desync detected - please exit').waitFor();
});

it('a vote returns its victim to the menu, with the notice', async () => {
  // The name is read from Clara's own page, because the test does not choose it and the others
  // need it to find her row.
  const name = await clara.page.evaluate(() => window.kestrovaTest.store.state.gameDisplayName);
  // Both remaining players vote, one after the other, before the notice is expected.
  for (const { page } of [anna, boris]) {
    await page.locator('.player_list_button_game').click();
    await page.locator('.player_row', { hasText: name }).locator('.kick .action').click();
    await page.keyboard.press('Escape');
  }
  await clara.page.getByText('You were kicked from this game').waitFor();
  await waitForMenu(clara.page);
});

it('an id that leads nowhere ends on the menu', async () => {
  await pressButton(clara.page, 'Multiplayer');
  await pressButton(clara.page, 'Join by ID');
  await clara.page.getByPlaceholder('Enter server ID...').fill('no game has this long id');
  await pressButton(clara.page, 'Connect');
  await clara.page.getByText('Could not join game').waitFor();
  await waitForMenu(clara.page);
});

it('a third joins the running game, which goes on under a new host when the first loses her line', async () => {
  // Without her seed she is a new player, whom the vote does not bar.
  await clara.page.evaluate(() => localStorage.clear());
  // Starts the page again from the emptied storage. It also drops the wrapped comparison, which
  // lived on the old page's game object and would have spoilt this join too.
  await reload(clara.page);
  await joinFromLobby(clara.page, GAME_NAME);
  await chooseCountry(clara.page, countryIds.poland);
  await expectOneWorld(anna.page, boris.page, clara.page);

  await setSpeed(anna.page, 5);
  // Anna's problems are checked before her line is cut; the check at the end leaves her out.
  expect(anna.problems).toEqual([]);
  // Noted before the break, as the least tick that her own save has to reach.
  const brokenAt = await tickOf(anna.page);
  await breakLine(anna.page);
  // Boris is expected to take over, so Clara must see a chat line with his name followed by
  // "host".
  const heir = await boris.page.evaluate(() => window.kestrovaTest.store.state.gameDisplayName);
  await chatLine(clara.page, new RegExp(`${heir}.*host`, 'i')).waitFor();
  // Clara orders and Boris sees the arrival, so orders still pass between players under the new
  // host.
  await seeArrive(boris.page, await march(clara.page, 'Warsaw'), 'Warsaw');
  // The worlds are compared after another 100 ticks, so they have to stay equal while the game
  // runs on, not just at the handover.
  await reachTick(clara.page, (await tickOf(clara.page)) + 100);
  await expectOneWorld(boris.page, clara.page);
  expect([...boris.problems, ...clara.problems]).toEqual([]);

  // The others may close the game at any moment, so she has a copy of her own.
  await pressButton(anna.page, 'Load Game');
  await anna.page.locator('.save_row').first().waitFor();
  const [newest] = await anna.page.evaluate(() => window.kestrovaTest.saveManager.listSaves());
  // Without a save, newest is undefined and the comparison fails.
  expect(newest?.gameTick).toBeGreaterThanOrEqual(brokenAt);
});
