/*
 * Plays the map with a mouse and keyboard: selecting units, giving orders, building, and opening a
 * battle. One page serves all tests, and the field is cleared of units before each, so every test
 * deploys its own. Places and units are turned into screen points by asking the page, then clicked
 * or dragged over as a player would. The outcome is read from the game's state, mostly by polling,
 * because orders take effect some time after the click.
 */
import type { Page } from 'playwright-core';
import { afterAll, afterEach, beforeAll, beforeEach, expect, inject, it } from 'vitest';
import { type Visit, visit } from './support/browser';
import {
  clearTheField,
  deploy,
  destinationsOf,
  labelPointOf,
  pauseOverFirstBattle,
  selectedUnitIds,
  startOnEmptyField,
  startWar,
} from './support/forces';
import { countryIds, lookAt, screenPointOf, setSpeed } from './support/game';

type Point = { x: number; y: number };

const { france, germany } = countryIds;

let game: Visit;
let page: Page;

beforeAll(async () => {
  game = await visit(inject('siteUrl'));
  page = game.page;
  await startOnEmptyField(page);
  await lookAt(page, 'Troyes', 2.5);
});
beforeEach(() => clearTheField(page));
// Checked after each test, so that an error in the page is charged to the test in which it first
// appeared.
afterEach(() => expect(game.problems).toEqual([]));
afterAll(() => game.close());

async function click({ x, y }: Point, button: 'left' | 'right' = 'left'): Promise<void> {
  await page.mouse.click(x, y, { button });
}

/**
 * The pointer is at the first point before the button goes down, and passes through the others in
 * turn while it is held.
 */
async function drag([first, ...rest]: Point[], button: 'left' | 'right' = 'left'): Promise<void> {
  if (first) await page.mouse.move(first.x, first.y);
  await page.mouse.down({ button });
  for (const { x, y } of rest) await page.mouse.move(x, y);
  await page.mouse.up({ button });
}

it('selects by click, Shift, double click and a box that ends outside the window', async () => {
  const infantry = await deploy(page, france, 'Paris', { infantry: 2 });
  const tanks = await deploy(page, france, 'Auxerre', { tank: 1 });
  const fighters = await deploy(page, france, 'Troyes', { fighter: 1 });
  // Kept for later, because both the double click and the corner of the box start from this label.
  const atParis = await labelPointOf(page, infantry[0]);

  await click(await labelPointOf(page, tanks[0]));
  expect(await selectedUnitIds(page)).toEqual(tanks);
  await page.keyboard.down('Shift');
  await click(await labelPointOf(page, fighters[0]));
  await page.keyboard.up('Shift');
  // Shift adds to the selection, and the comparison also fixes the order: the tanks chosen first,
  // then the fighters.
  expect(await selectedUnitIds(page)).toEqual([...tanks, ...fighters]);
  // A double click on the infantry takes the tanks at Auxerre as well, but not the fighters.
  await page.mouse.dblclick(atParis.x, atParis.y);
  expect(await selectedUnitIds(page)).toEqual([...infantry, ...tanks]);

  // A click on land without a unit clears the selection and shows the province instead.
  await click(await screenPointOf(page, 'Sedan'));
  expect(await selectedUnitIds(page)).toEqual([]);
  await page.locator('.province_info_tooltip', { hasText: 'Sedan' }).waitFor();
  // The box opens 60 pixels above and to the left of the Paris label. Letting go outside the
  // window must still finish it, and unlike the double click it takes the fighters too.
  await drag([
    { x: atParis.x - 60, y: atParis.y - 60 },
    { x: 900, y: 500 },
    { x: 1400, y: 800 },
  ]);
  expect(await selectedUnitIds(page)).toEqual([...infantry, ...tanks, ...fighters]);
});

it('spreads an army along a dragged front, halts it, and marches half of it to its goal', async () => {
  const army = await deploy(page, france, 'Paris', { motorized: 6 });
  const front = ['Sedan', 'Chaumont', 'Dijon'];
  await click(await labelPointOf(page, army[0]));
  await drag(await Promise.all(front.map((name) => screenPointOf(page, name))), 'right');
  // Six units over three provinces make two for each, so each name is expected twice. Both lists
  // are sorted because it does not matter which unit goes where.
  await expect.poll(async () => (await destinationsOf(page, army)).sort()).toEqual([...front, ...front].sort());
  // Three arrows for six units: those with the same goal share one.
  await page.waitForFunction(() => window.kestrovaTest.clientGame.movementArrowsContainer.children.length === 3);

  await page.keyboard.press('KeyH');
  // A single label shows that the halted army stands as one stack again, which the split then cuts
  // from six to three.
  await page.waitForFunction(() => window.kestrovaTest.clientGame.unitController.allLabels.size === 1);
  await page.getByRole('button', { name: 'Split [S]' }).click();
  const half = await selectedUnitIds(page);
  expect(half).toHaveLength(3);

  await click(await screenPointOf(page, 'Troyes'), 'right');
  await setSpeed(page, 4);
  // The label is looked up anew on each poll, and may be absent for a moment. Arrival alone is not
  // enough: the stack must also stand in Troyes.
  await page.waitForFunction((id) => {
    const { unitController, gameProcessor } = window.kestrovaTest.clientGame;
    const label = unitController.labelOf(gameProcessor.UNITS.get(id));
    return label?.hasArrived && label.stack.province.name === 'Troyes';
  }, half[0]);
  await setSpeed(page, 0);
  expect(await selectedUnitIds(page)).toEqual(half);
});

it('builds and demolishes on the map', async () => {
  // Counts finished forts apart from ordered ones, because a fort just ordered shows up only in
  // the queue.
  const fortsOf = (name: string) =>
    page.evaluate((wanted) => {
      const { ownCountry } = window.kestrovaTest.clientGame;
      const province = [...(ownCountry?.provinceSet ?? [])].find(({ name }) => name === wanted);
      const queue = [...(ownCountry?.buildItemQueue.values() ?? [])];
      const queued = queue.filter((item) => item.value === 'fort' && item.targetProvinceId === province?.id).length;
      return { built: province?.buildings.fort ?? 0, queued };
    }, name);
  await page.keyboard.press('Digit2');
  await page.locator('.build_item', { hasText: 'Fort' }).click();
  await click(await screenPointOf(page, 'Sedan'));
  await expect.poll(() => fortsOf('Sedan')).toMatchObject({ queued: 1 });

  // Read before demolishing, so the check holds for any starting number: from 2 forts it expects
  // 1.
  const { built } = await fortsOf('Metz');
  const icon = await page.evaluate(() => {
    const { BUILDING_ICONS, camera } = window.kestrovaTest.clientGame;
    // The icon is drawn on the map and is no page element, so it is found among the drawn objects
    // and its world position is converted to a screen point.
    const fort = BUILDING_ICONS.container.children.find(
      ({ gameProvince, buildingValue }) => gameProvince.name === 'Metz' && buildingValue === 'fort',
    );
    return camera.worldToScreenPosition(fort ?? { x: 0, y: 0 });
  });
  await page.locator('.build_item.is_demolish').click();
  await click(icon);
  await expect.poll(() => fortsOf('Metz')).toMatchObject({ built: built - 1 });
  await page.keyboard.press('Digit2');
});

it('attacks, and the marker of the battle opens it', async () => {
  // War comes first, so that the order into Trier is an attack.
  await startWar(page, france, germany);
  await deploy(page, germany, 'Trier', { infantry: 4 });
  const army = await deploy(page, france, 'Metz', { infantry: 4 });
  await lookAt(page, 'Metz', 3.5);
  await click(await labelPointOf(page, army[0]));
  await click(await screenPointOf(page, 'Trier'), 'right');
  await setSpeed(page, 2);
  const marker = await pauseOverFirstBattle(page);
  expect(marker.text).toMatch(/^\d+$/);
  // The marker carries its own screen point, and the clock has been paused, so it stays put for
  // the click.
  await click(marker);
  expect(await page.evaluate(() => window.kestrovaTest.clientGame.battleSpritesController.viewedBattleId)).toBe(
    marker.id,
  );
  // Opening the battle leaves the army selected.
  expect(await selectedUnitIds(page)).toEqual(army);
});
