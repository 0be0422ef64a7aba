/*
 * Plays one running game in a browser page through diplomacy, wars, a story event, a battle and
 * the statistics table. The tests click the interface as a player would, and reach into the
 * simulation through window.kestrovaTest where another country has to act or a result is checked
 * at its source. They share a single page, so wars, ceded land and open panels carry over, and the
 * order of the tests matters. Several tests end by pausing and clearing the news cards, which
 * leaves the map free for the next one.
 */
import type { Page } from 'playwright-core';
import { afterAll, afterEach, beforeAll, expect, inject, it } from 'vitest';
import { actionTypes } from '@/simulation/orders/actions';
import { type Visit, visit } from './support/browser';
import { grant } from './support/buildMenu';
import { deploy, destinationsOf, pauseOverFirstBattle, startOnEmptyField } from './support/forces';
import { clickOnMap, countryIds, lookAt, setSpeed } from './support/game';
import { pressButton } from './support/menus';

const { belgium, france, germany, poland } = countryIds;

let game: Visit;
let page: Page;

// The tests follow one another in one game, as France.
beforeAll(async () => {
  game = await visit(inject('siteUrl'));
  page = game.page;
  await startOnEmptyField(page);
  // The world's own stories would open their cards over the ones that are staged.
  await page.evaluate(() => {
    window.kestrovaTest.clientGame.gameProcessor.gameEventProcessor.conditionEvents = [];
  });
});
// Comparing with an empty list makes a failure print the problems themselves.
afterEach(() => expect(game.problems).toEqual([]));
afterAll(() => game.close());

const speed = () => page.evaluate(() => window.kestrovaTest.store.state.gameSpeed);
/**
 * Limited to the side panel because the button that opens a panel can share its label with the one
 * that confirms inside it: "Offer Alliance" is both. Names are matched without regard to case, so
 * "Declare War" would also find "Declare WAR".
 */
const inSidePanel = (name: string) => page.locator('.diplomacy_side_panel').getByRole('button', { name });

async function lookAndClick(place: string): Promise<void> {
  await lookAt(page, place, 3.5);
  await clickOnMap(page, place);
}

/** Inside the page, because a card may also go by itself at any moment. */
async function dismissNews(): Promise<void> {
  // The check does the work too: each round sends a right click to the cards it finds, and passes
  // only if it found none. With two cards, one round dismisses both and still returns false, and a
  // later round sees zero and ends the wait.
  await page.waitForFunction(() => {
    const cards = document.querySelectorAll('.proposal_container.is_news');
    for (const card of cards) card.dispatchEvent(new MouseEvent('contextmenu'));
    return cards.length === 0;
  });
}

it('offers an alliance after reading its chances, and cannot offer it again at once', async () => {
  await lookAndClick('Warsaw');
  await pressButton(page, 'Offer Alliance');
  expect(await page.locator('.factor_row').count()).toBeGreaterThan(2);
  expect(await page.locator('.verdict').textContent()).toMatch(/accept \(\d+%\)$/);

  await inSidePanel('Offer Alliance').click();
  await page.locator('.action_button[aria-disabled="true"]', { hasText: 'Offer Alliance' }).waitFor();
  // Map values are spread into an array so that they can leave the page. The comparison also fixes
  // the length, so exactly one offer may be waiting, and a missing country would show up as an
  // empty list.
  const waitingOffers = await page.evaluate(
    (id) => [
      ...(window.kestrovaTest.clientGame.gameProcessor.COUNTRIES.get(id)?.diplomaticProposalsMap.values() ?? []),
    ],
    poland,
  );
  expect(waitingOffers).toMatchObject([{ type: actionTypes.OFFER_ALLIANCE, countryTakingActionId: france }]);
  await page.keyboard.press('Escape');
  await page.locator('.diplomacy_container').waitFor({ state: 'hidden' });
});

it('cedes a province that it picks on the map, for which the build menu makes room', async () => {
  await page.locator('[data-tab=economic]').click();
  await lookAndClick('Brussels');
  await pressButton(page, 'Transfer Provinces');
  await inSidePanel('Select Provinces').click();
  // Both places are clicked, but the summary below must name Dakar alone: Paris is not taken into
  // the selection.
  await lookAndClick('Paris');
  await lookAndClick('Dakar');
  await page.keyboard.press('Enter');
  expect(await page.locator('.transfer_summary').textContent()).toMatch(/Transfer provinces Dakar to\s*Belgium/);
  await inSidePanel('Send Offer').click();
  await page.locator('.diplomacy_exit').click();

  // Belgium's consent is given from inside the polling. A round without a proposal changes
  // nothing, the round that finds one accepts it, and the wait ends when Dakar belongs to Belgium.
  // The ids are passed as an argument because the function runs in the page and cannot see this
  // module's variables.
  await page.waitForFunction(
    ({ belgium, type }) => {
      const world = window.kestrovaTest.clientGame.gameProcessor;
      const [proposalId] = world.COUNTRIES.get(belgium)?.diplomaticProposalsMap.keys() ?? [];
      if (proposalId) world.processActions([{ type, countryTakingActionId: belgium, proposalId, isAccepted: 1 }]);
      return [...world.PROVINCES].some(({ name, ownerCountry }) => name === 'Dakar' && ownerCountry?.id === belgium);
    },
    { belgium, type: actionTypes.DIPLOMATIC_PROPOSAL_RESPONSE },
  );
  await dismissNews();
});

it('is declared on at speed 5, and runs at 3 until the card is gone', async () => {
  await setSpeed(page, 5);
  await page.evaluate((action) => window.kestrovaTest.clientGame.gameProcessor.processActions([action]), {
    type: actionTypes.DECLARE_WAR,
    countryTakingActionId: poland,
    targetCountryId: france,
    casusBelliIndex: -1,
  });
  await expect.poll(speed).toBe(3);
  // The speed must go from 5 to 3 with the declaration and back to 5 once this card is
  // right-clicked away.
  await page.locator('.proposal_container.is_blow', { hasText: 'Poland' }).click({ button: 'right' });
  await expect.poll(speed).toBe(5);
  await setSpeed(page, 0);
  await dismissNews();
});

it('answers a story after reading what the choice will do', async () => {
  await page.evaluate(
    ({ france, belgium }) => {
      const { gameEventProcessor } = window.kestrovaTest.clientGame.gameProcessor;
      const effects = [{ type: 'addEmbargo', countryId: france, targetCountryId: belgium }];
      const choices = [{ label: 'Let it pass' }, { label: 'Close the border', effects }];
      gameEventProcessor.loadEvents([{ name: 'smugglers', title: 'Smugglers', targetCountryId: france, choices }]);
      // Fired by name, so the story needs no condition or date and does not depend on the list
      // emptied in beforeAll.
      gameEventProcessor.fireEventByName('smugglers');
    },
    { france, belgium },
  );
  await page.getByRole('button', { name: 'Close the border' }).hover();
  await page.locator('.rich_tooltip', { hasText: /France\s*places an embargo on\s*Belgium/ }).waitFor();
  await pressButton(page, 'Close the border');
  await page.waitForFunction((id) => window.kestrovaTest.store.state.countriesEmbargoingIdList.includes(id), belgium);
  await setSpeed(page, 0);
  await dismissNews();
});

it('justifies a war, and declares it without devastation', async () => {
  await grant(page, { money: 500_000 });
  await lookAndClick('Berlin');
  await pressButton(page, 'Create War Justification');
  await inSidePanel('Conquest').click();
  await page.locator('.justification_progress').waitFor();
  // Shortens the justification so that the test need not sit through its full time. It must
  // already be in the queue, hence the wait for its progress display: over an empty queue this
  // loop would do nothing.
  await page.evaluate(() => {
    for (const item of window.kestrovaTest.clientGame.ownCountry?.casusBelliQueue.values() ?? []) item.timeToBuild = 5;
  });
  await setSpeed(page, 3);
  await page.locator('.proposal_container', { hasText: 'Conquest' }).waitFor();
  await setSpeed(page, 0);
  await dismissNews();

  await pressButton(page, 'Declare WAR');
  await page.getByRole('radio', { name: 'Conquest', checked: true }).waitFor();
  // isVisible answers at once without waiting, so the checked radio button is awaited first.
  // Otherwise a panel that is not yet drawn would pass as one without a warning.
  expect(await page.locator('.devastation_warning').isVisible()).toBe(false);
  await inSidePanel('Declare War').click();
  await page.getByRole('button', { name: 'Offer Peace' }).waitFor();
  await page.locator('[data-status="atWar"]').getByRole('button', { name: 'France' }).waitFor();
  await page.locator('.diplomacy_exit').click();
  await dismissNews();
});

it('groups an army that attacks by itself, and follows the battle to its end', async () => {
  const army = await deploy(page, france, 'Metz', { infantry: 12 });
  await page.locator('.army_button', { hasText: 'Reserves' }).click();
  await page.locator('.selected_units_panel', { hasText: 'Selected Units (12)' }).waitFor();
  await page.locator('.new_army_button').click({ button: 'right' });
  await pressButton(page, 'Assign');
  await lookAndClick('Berlin');
  // Twelve units heading for one province would give a set of size 1. A larger set shows that the
  // army spreads its units over several.
  await expect.poll(async () => new Set(await destinationsOf(page, army)).size).toBeGreaterThan(1);

  // Names the German provinces that touch land of a human player, here France. Each then gets one
  // infantry, so that the attack meets defenders along the border.
  const frontier = await page.evaluate(
    (id) =>
      [...(window.kestrovaTest.clientGame.gameProcessor.COUNTRIES.get(id)?.provinceSet ?? [])]
        .filter(({ connectingProvinces }) => connectingProvinces.some(({ ownerCountry }) => ownerCountry?.isHuman))
        .map(({ name }) => name),
    germany,
  );
  for (const province of frontier) await deploy(page, germany, province, { infantry: 1 });
  await lookAt(page, 'Metz', 2.5);
  await page.locator('.attack_mode_row').click();
  await setSpeed(page, 4);
  // The game stands still between finding the battle and clicking on it, so the coordinates still
  // hold.
  const { x, y } = await pauseOverFirstBattle(page);
  await page.mouse.click(x, y);
  await page.locator('.battle_row.attackers .battle_unit_box').first().hover();
  await page.locator('.basic_tooltip', { hasText: 'Battle Modifiers' }).waitFor();

  await setSpeed(page, 5);
  await pressButton(page, 'BATTLE ENDED');
  await page.locator('.battle_info_wrapper').waitFor({ state: 'hidden' });
  await setSpeed(page, 0);
});

it('sorts the statistics', async () => {
  // A locator is looked up afresh at each use, so this reads whichever row is on top after the
  // latest sort.
  const first = page.locator('.stats_container tbody .stats_names').first();
  const sortBy = (column: string) => page.locator('.stats_container th', { hasText: column }).click();
  await page.locator('.stats_button_game').click();
  await sortBy('Provinces');
  expect(await first.innerText()).toBe('Soviet Union');
  await sortBy('Country');
  // The second click on the same column reverses its order, which brings the start of the alphabet
  // to the top.
  await sortBy('Country');
  expect(await first.innerText()).toBe('Afghanistan');
  await page.keyboard.press('Escape');
  await page.locator('.stats_container').waitFor({ state: 'hidden' });
});
