/*
 * Plays one game as France in the browser and checks that what the interface shows and orders
 * agrees with the simulation. The set-up opens a world, lets time run until income is known and
 * then pauses. The tests click and type on the page, then poll france(), which reads the country
 * straight from the running game. Money, supplies, queue and open menus carry over from one test
 * to the next, so their order matters. Where a test needs time to pass, it sets the speed to 5 and
 * back to 0.
 */
import type { Page } from 'playwright-core';
import { afterAll, afterEach, beforeAll, expect, inject, it } from 'vitest';
import { ideologies } from '@/simulation/kinds';
import { type Visit, visit } from './support/browser';
import { build, grant, hastenQueue, openTab } from './support/buildMenu';
import { clearTheField, silenceTheWorld } from './support/forces';
import {
  chooseCountry,
  clickOnMap,
  countryIds,
  lookAt,
  openWorld,
  screenPointOf,
  setSpeed,
  waitForPlainMenu,
} from './support/game';
import { pressButton } from './support/menus';

// One paused game as France; each test takes it over from the one before.
let game: Visit;
let page: Page;

beforeAll(async () => {
  game = await visit(inject('siteUrl'));
  page = game.page;
  await waitForPlainMenu(page);
  await openWorld(page);
  await silenceTheWorld(page);
  await chooseCountry(page, countryIds.france);
  await setSpeed(page, 5);
  // A missing or zero income keeps this waiting, so the pause comes after money has been booked.
  // The first test needs that ledger.
  await page.waitForFunction(() => window.kestrovaTest.store.state.ownCountryData.grossIncome);
  await setSpeed(page, 0);
});
// Looked at after each test, so a problem is reported close to the step that caused it.
afterEach(() => expect(game.problems).toEqual([]));
afterAll(() => game.close());

/** The own country as the simulation has it. */
const france = () =>
  page.evaluate(() => {
    const country = window.kestrovaTest.clientGame.ownCountry;
    if (!country) throw new Error('The player has no country');
    const paris = [...country.provinceSet].find(({ name }) => name === 'Paris');
    // What leaves the page has to be plain data, so sets and maps are turned into arrays and
    // provinces into their names.
    return {
      money: country.money,
      supplies: country.supplies,
      ledger: country.previousResourceGainLoss.money,
      loans: country.loans.length,
      techs: country.techsUnlockedIdSet.size,
      mobilisation: country.mobilisationSpeedIndex,
      reformTarget: country.ideologyReform?.targetIdeology,
      queue: [...country.buildItemQueue.values()].map(({ value }) => value),
      units: country.unitSet.size,
      factoriesInParis: paris?.buildings.goodsFactory ?? 0,
      puppets: [...country.puppetCountriesSet].map(({ name, flagData, provinceSet }) => ({
        name,
        flagData,
        provinces: [...provinceSet].map((province) => province.name),
      })),
    };
  });

/** The first number in an element's text. */
const figureIn = async (selector: string) =>
  Number((await page.locator(selector).first().innerText()).replaceAll(',', '').match(/-?[\d.]+/)?.[0]);

/** Money is paid out every 1.4 days. */
const PAYOUTS_PER_DAY = 5 / 7;

/** Money is shown to a tenth. */
const isWithinRounding = (expected: number) => (actual: number) => Math.abs(actual - expected) < 0.11;

async function expectTopBarToMatch(): Promise<void> {
  // The simulation is read once and the page is polled until it catches up. That works while the
  // game is paused; with time running, the figures read here would go stale.
  const { money, supplies } = await france();
  // The simulation counts in hundredths of the shown unit. 12,340 is shown as 123.4, while from
  // 100,000 on the decimals go: 123,456 is shown as 1235.
  const shownMoney = Number((money / 100).toFixed(money < 100_000 ? 1 : 0));
  await expect.poll(() => figureIn('[data-resource=money] .resource_value')).toSatisfy(isWithinRounding(shownMoney));
  await expect.poll(() => figureIn('[data-resource=supplies] .resource_value')).toBe(Math.round(supplies));
}

it('breaks the money of a day down as the simulation booked it', async () => {
  await expectTopBarToMatch();
  // The rows read below stand in the tooltip that this brings up.
  await page.locator('[data-resource=money]').hover();
  const { ledger } = await france();
  const rows = {
    'Per day': ledger.total,
    'From provinces': ledger.gainFromProvince,
    'Troop upkeep': ledger.lossFromTroopUpkeep,
  };
  for (const [label, booked] of Object.entries(rows)) {
    // The ledger holds one payout, the tooltip a day. A booked 1400 makes 1400 × 5/7 = 1000 a day,
    // shown as 10.
    expect(await figureIn(`.tooltip_item:has-text("${label}")`), label).toSatisfy(
      isWithinRounding((PAYOUTS_PER_DAY * booked) / 100),
    );
  }
});

it('takes a loan and buys supplies on the terms shown', async () => {
  await openTab(page, 'economic');
  const before = await france();
  // The terms are read before each click, to be held against what the simulation then books.
  const loan = await figureIn('[data-item=takeLoan] .icon_value');
  await page.locator('[data-item=takeLoan]').click();
  await expect.poll(france).toMatchObject({ loans: 1 });

  const price = await figureIn('[data-item=buyMilitarySupplies] > .icon_value');
  await page.locator('[data-item=buyMilitarySupplies]').click();
  await expect.poll(france).toMatchObject({ supplies: before.supplies + 700 });
  // Both deals are checked in one sum. A loan shown as 500 and a price of 120 must leave the
  // country 38,000 richer, which is 380 once divided by 100.
  expect(((await france()).money - before.money) / 100).toSatisfy(isWithinRounding(loan - price));
  await expectTopBarToMatch();
});

it('raises mobilisation and begins a reform', async () => {
  await openTab(page, 'mobilisation');
  const track = await page.locator('.mobilisation_track').boundingBox();
  if (!track) throw new Error('The slider is not on screen');
  // The track is divided into six steps, so four sixths of its width is index 4: on a track 600
  // pixels wide, 400 from its left end.
  await page.mouse.click(track.x + (4 / 6) * track.width, track.y);
  await pressButton(page, 'Issue Mobilisation Order');
  await expect.poll(france).toMatchObject({ mobilisation: 4 });
  // With 0 digits, toBeCloseTo accepts less than half a point either side of 10.
  await expect.poll(() => figureIn('[data-resource=devastation]')).toBeCloseTo(10, 0);

  await openTab(page, 'ideology');
  await pressButton(page, 'Communist');
  await pressButton(page, 'Begin Ideological Reform');
  await page.locator('.reform_bar').waitFor();
  await expect.poll(france).toMatchObject({ reformTarget: ideologies.Communist });
});

it('chooses a technology', async () => {
  const { techs } = await france();
  await grant(page, { science: 250_000 });
  // The cards are awaited with time running, after the grant of science, and the game is paused
  // again before one is chosen.
  await setSpeed(page, 5);
  await page.locator('.tech_card').first().waitFor();
  await setSpeed(page, 0);
  await page.locator('.tech_card').first().click();
  await page.locator('.tech_menu').waitFor({ state: 'detached' });
  await expect.poll(france).toMatchObject({ techs: techs + 1 });
});

it('finds a province by its name', async () => {
  await page.keyboard.press('Escape');
  // The view starts at Berlin, so Paris can come to the middle through the search alone.
  await lookAt(page, 'Berlin', 1);
  await page.keyboard.press('f');
  await page.locator('.game_select_search').fill('paris');
  await page.keyboard.press('Enter');
  const distanceFromCentre = async () => {
    const { x, y } = await screenPointOf(page, 'Paris');
    // 640 and 360 are the middle of a window of 1280 by 720; another window size needs other
    // numbers here.
    return Math.hypot(x - 640, y - 360);
  };
  await expect.poll(distanceFromCentre).toBeLessThan(40);
});

it('orders a factory and a division and sees them finished, but not the fort that it cancels', async () => {
  await grant(page, { money: 100_000, construction: 2000 });
  // Cleared before the country is read, or the units removed here would upset the count at the
  // end.
  await clearTheField(page);
  const before = await france();
  const orders = [
    ['buildings', 'goodsFactory'],
    ['buildings', 'fort'],
    ['units', 'infantry'],
  ] as const;
  // Ordered one after another, because the queue is later compared in this order: without the
  // fort, the factory still stands before the division.
  for (const [tab, item] of orders) await build(page, tab, item, 'Paris');
  await page.locator('.queue_row[data-item=fort] .exit_cross').click();
  await expect.poll(france).toMatchObject({ queue: ['goodsFactory', 'infantry'] });
  await expectTopBarToMatch();

  await hastenQueue(page);
  await setSpeed(page, 5);
  await expect.poll(() => page.locator('.queue_row').count()).toBe(0);
  await setSpeed(page, 0);
  expect(await france()).toMatchObject({ factoriesInParis: before.factoriesInParis + 1, units: before.units + 1 });
});

it("orders a division for each click, also where the chosen one's card lay", async () => {
  await lookAt(page, 'Paris', 12);
  await openTab(page, 'units');
  await page.locator('[data-item=tank]').click();
  const card = page.locator('.build_tooltip_wrapper');
  await card.waitFor();
  // The card's place is noted while it is showing. The pointer then goes 50 pixels into that area,
  // where a card still in the way would catch the clicks.
  const { x = 0, y = 0 } = (await card.boundingBox()) ?? {};
  await page.mouse.move(x + 50, y + 50, { steps: 5 });
  // Pressing and releasing without a new move keeps the pointer where it is, so the second click
  // has to order another tank from the same spot.
  for (let click = 0; click < 2; click++) {
    await page.mouse.down();
    await page.mouse.up();
  }
  await expect.poll(france).toMatchObject({ queue: ['tank', 'tank'] });
});

it('releases a puppet under a flag of its own making', async () => {
  await openTab(page, 'nations');
  await page.locator('.nation_button').first().hover();
  // The tooltip names some of the missing provinces and counts the rest.
  await page.locator('.build_tooltip_wrapper', { hasText: /Missing provinces: .+, and \d+ more/ }).waitFor();
  await pressButton(page, 'Create Custom Puppet');
  for (const field of ['displayName', 'baseName', 'adjName']) await page.locator(`[name=${field}]`).fill('Lutetia');
  await page.locator('.puppet_flag').click();
  await page.getByRole('tab', { name: 'Layer 1' }).click();
  await page.locator('.flag_swatch').nth(1).click();
  await page.locator('.picture_choice:has([alt=flag_half])').click();
  await pressButton(page, 'Select Flag');
  await pressButton(page, 'Select Provinces');
  await clickOnMap(page, 'Paris');
  await page.locator('.paint_bottom_bar .menu_button').click();
  await pressButton(page, 'Create Puppet');

  // The flag is kept as two colours and the name of a picture; flag_half is the one picked above.
  const flagData = { firstColor: 0xe62e2e, underIconName: 'flag_half', secondColor: 0x084f96 };
  // A set keeps the order of insertion, so the last puppet is the newest. Until there is one, the
  // poll sees undefined and tries again.
  await expect
    .poll(async () => (await france()).puppets.at(-1))
    .toMatchObject({ name: 'Lutetia', flagData, provinces: ['Paris'] });
});

it('filters the news', async () => {
  // The embargo is declared through the game's event, without a menu, since the news is what is
  // tested.
  await page.evaluate((id) => window.kestrovaTest.globalEvents.$emit('declare-embargo', id), countryIds.germany);
  const embargo = page.locator('[data-news=embargo]', { hasText: 'France Imposed Embargo on' });
  await embargo.waitFor();
  await page.locator('[data-filter=hideEmbargoes]').click();
  // The filter takes the item out of the page, and a second click must bring the same one back, so
  // filtering does not lose it.
  await embargo.waitFor({ state: 'detached' });
  await page.locator('[data-filter=hideEmbargoes]').click();
  await embargo.waitFor();
});
