// Stages armies and wars in a single-player game, whose world lies in the page.
import type { Page } from 'playwright-core';
import { actionTypes } from '@/simulation/orders/actions';
import {
  chooseCountry,
  countryIds,
  lookAt,
  openWorld,
  type Place,
  setSpeed,
  waitForPlainMenu,
  worldPointOf,
} from './game';

async function provinceIdOf(page: Page, place: Place): Promise<number> {
  const point = await worldPointOf(page, place);
  return page.evaluate((wanted) => {
    const { camera } = window.kestrovaTest.clientGame;
    const provinces = [...window.kestrovaTest.clientGame.gameProcessor.PROVINCES];
    const centred = provinces.find(({ centerPos }) => centerPos.x === wanted.x && centerPos.y === wanted.y);
    const province = centred ?? camera.getProvinceFromMousePosition(camera.worldToScreenPosition(wanted));
    if (!province) throw new Error('There is no province at this place');
    return province.id;
  }, point);
}

/** Their cards would slow the game down, and lie over whatever a test wants to click. */
export function silenceStories(page: Page): Promise<void> {
  return page.evaluate(() => {
    window.kestrovaTest.clientGame.gameProcessor.gameEventProcessor.disabled = true;
  });
}

/** Stops the computer players too. */
export async function silenceTheWorld(page: Page): Promise<void> {
  await silenceStories(page);
  await page.evaluate(() => {
    for (const actor of window.kestrovaTest.clientGame.gameProcessor.AI_ACTORS) actor.isEnabled = false;
  });
}

/** Takes every unit off the map as well, so that only what is staged happens and no label takes a click. */
export async function clearTheField(page: Page): Promise<void> {
  await silenceTheWorld(page);
  await page.evaluate(() => {
    const world = window.kestrovaTest.clientGame.gameProcessor;
    for (const unit of world.UNITS) world.destroyUnit(unit);
  });
}

/** From the first page into a paused game as France, with the field cleared before the first tick. */
export async function startOnEmptyField(page: Page): Promise<void> {
  await waitForPlainMenu(page);
  await openWorld(page);
  await clearTheField(page);
  await chooseCountry(page, countryIds.france);
  await setSpeed(page, 0);
}

/** `forces` has the number of units by type. Returns their ids. */
export async function deploy(page: Page, countryId: number, place: Place, forces: Record<string, number>) {
  const types = Object.entries(forces).flatMap(([type, count]) => Array<string>(count).fill(type));
  const post = { ownerCountryId: countryId, currentProvinceId: await provinceIdOf(page, place) };
  return page.evaluate(
    ({ types, post }) =>
      types.flatMap((type) => window.kestrovaTest.clientGame.gameProcessor.addNewUnit({ ...post, type })?.id ?? []),
    { types, post },
  );
}

export async function construct(page: Page, place: Place, building: string): Promise<void> {
  await page.evaluate(
    ({ currentProvinceId, building }) => {
      const { gameProcessor, ownCountry } = window.kestrovaTest.clientGame;
      const itemToBuild = ownCountry?.buildableItems.find(({ value }) => value === building);
      if (itemToBuild) gameProcessor.addNewBuilding({ currentProvinceId, itemToBuild });
    },
    { currentProvinceId: await provinceIdOf(page, place), building },
  );
}

/** The player orders one of each item. */
export async function queueOrders(page: Page, place: Place, items: string[]): Promise<void> {
  const order = { type: actionTypes.NEW_BUILD_ORDER, targetProvinceId: await provinceIdOf(page, place) };
  await page.evaluate(
    ({ order, items }) => {
      const { gameProcessor, ownCountry } = window.kestrovaTest.clientGame;
      if (!ownCountry) throw new Error('The player has no country');
      ownCountry.money += 1_000_000;
      for (const item of items) {
        const itemIndex = ownCountry.buildableItems.findIndex(({ value }) => value === item);
        gameProcessor.processActions([{ ...order, itemIndex, countryTakingActionId: ownCountry.id }]);
      }
    },
    { order, items },
  );
}

export function startWar(page: Page, attackingCountryId: number, defendingCountryId: number): Promise<void> {
  return page.evaluate(
    (war) => {
      window.kestrovaTest.clientGame.gameProcessor.diplomacyProcessor.addNewWar(war);
    },
    { attackingCountryId, defendingCountryId },
  );
}

export async function march(page: Page, countryId: number, unitsIdList: number[], place: Place): Promise<void> {
  const targetProvinceId = await provinceIdOf(page, place);
  const order = { type: actionTypes.UNIT_MOVE, countryTakingActionId: countryId, unitsIdList, targetProvinceId };
  await page.evaluate((action) => window.kestrovaTest.clientGame.gameProcessor.processActions([action]), {
    ...order,
    moveFlags: 0,
  });
}

/** The middle of a unit's label on the screen, once it is drawn. */
export async function labelPointOf(page: Page, unitId: number | undefined): Promise<{ x: number; y: number }> {
  const found = await page.waitForFunction((id) => {
    const { unitController, gameProcessor } = window.kestrovaTest.clientGame;
    const label = unitController.labelOf(gameProcessor.UNITS.get(id));
    return label?.parent ? { x: label.screenX, y: label.screenY } : null;
  }, unitId);
  const point = await found.jsonValue();
  if (!point) throw new Error(`Unit ${unitId} has no label`);
  return point;
}

/** Pauses in the frame that shows a battle, and puts the camera over it, clear of the panels. Returns its marker. */
export async function pauseOverFirstBattle(page: Page) {
  const found = await page.waitForFunction(() => {
    const { clientGame, globalEvents } = window.kestrovaTest;
    const [marker] = clientGame.battleSpritesController.markers.values();
    if (marker) globalEvents.$emit('click-game-speed-change', 0);
    return marker?.gameBattle.defendingProvince.name;
  });
  await lookAt(page, (await found.jsonValue()) ?? '', 3.5);
  return page.evaluate(() => {
    const [marker] = window.kestrovaTest.clientGame.battleSpritesController.markers.values();
    if (!marker) throw new Error('The battle is over already');
    return { x: marker.x, y: marker.y, id: marker.id, text: marker.text };
  });
}

export function selectedUnitIds(page: Page): Promise<number[]> {
  return page.evaluate(() => window.kestrovaTest.store.state.selectedUnitIds.flat().sort((a, b) => a - b));
}

/** The name of the province that each unit is bound for, or rests in. */
export function destinationsOf(page: Page, unitIds: number[]): Promise<(string | undefined)[]> {
  return page.evaluate(
    (ids) =>
      ids
        .map((id) => window.kestrovaTest.clientGame.gameProcessor.UNITS.get(id))
        .map((unit) => (unit?.targetPath?.at(-1) ?? unit?.currentProvince)?.name),
    unitIds,
  );
}
