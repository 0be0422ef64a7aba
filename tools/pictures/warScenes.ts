/*
 * Stages battles on the map and stops the world at a moment worth a picture. Each scene starts
 * with `goToWar`, which empties the field and makes sure of a war, so it does not lean on the
 * troops of the scene before. Then come the defenders, the attackers and their orders, and the
 * world runs until the wanted event is there. Selection and camera come after the fight, except in
 * the atomic strike.
 */
import type { Page } from 'playwright-core';
import { clearTheField, construct, deploy, march, startWar } from '../../e2e/support/forces';
import { countryIds, lookAt, setSpeed, waitOnMap, worldPointOf } from '../../e2e/support/game';
import type { PictureScene } from './scenes';

const { france, germany } = countryIds;

async function goToWar(page: Page): Promise<void> {
  // Moves the pointer to the corner, so that it does not rest on something in the picture.
  await page.mouse.move(0, 0);
  await clearTheField(page);
  // The war and the airport outlast a scene. When several scenes share a game, the first one sets
  // them up and the later ones return here with only the field cleared.
  const isAtWar = await page.evaluate(() => window.kestrovaTest.store.state.countriesAtWarWithIdList.length > 0);
  if (isAtWar) return;
  await startWar(page, france, germany);
  await construct(page, 'Metz', 'airport');
}

/** Lets the world run until a battle of this type has seen its first rounds. */
export async function fight(page: Page, type: string): Promise<void> {
  await setSpeed(page, 2);
  // The type alone is not enough: the battle must still have attackers, and its counter must have
  // reached 4. If none gets that far, the wait ends in a timeout and the scene fails.
  await page.waitForFunction((wanted) => {
    const battles = [...window.kestrovaTest.clientGame.gameProcessor.BATTLES];
    return battles.some(
      (battle) => battle.getBattleType() === wanted && battle.attackingUnitSet.size > 0 && battle.fightTicksCounter > 3,
    );
  }, type);
  await setSpeed(page, 0);
}

/**
 * Takes unit ids, as `deploy` returns them, because the units themselves live in the page and only
 * plain values can be handed over to it. The ids are turned into labels there, and the labels are
 * what gets selected.
 */
export function select(page: Page, unitIds: number[]): Promise<void> {
  return page.evaluate((ids) => {
    const { inputManager, unitController, gameProcessor } = window.kestrovaTest.clientGame;
    for (const label of unitController.labelsOf(ids.map((id) => gameProcessor.UNITS.get(id))))
      inputManager.selectUnit(label);
  }, unitIds);
}

async function stageFront(page: Page): Promise<void> {
  await goToWar(page);
  await deploy(page, germany, 'Trier', { infantry: 5, antiTank: 1, antiAir: 1 });
  await deploy(page, france, 'Strasbourg', { infantry: 4, artillery: 2 });
  await march(page, germany, await deploy(page, germany, 'Karlsruhe', { tank: 3, infantry: 4 }), 'Strasbourg');
  await march(page, france, await deploy(page, france, 'Metz', { infantry: 6, artillery: 2, tank: 3 }), 'Trier');
  // The ids are kept, since this group is both sent to Belfort and selected once the fight is on.
  const reserves = await deploy(page, france, 'Paris', { motorized: 3 });
  await march(page, france, reserves, 'Belfort');
  await fight(page, 'land');
  await select(page, reserves);
  await lookAt(page, 'Metz', 3.5);
}

async function stageFleet(page: Page): Promise<void> {
  await goToWar(page);
  // Places at sea are reckoned from Brest in world units. With Brest at (500, 300), offshore is
  // (430, 320) and the gulf (570, 400).
  const brest = await worldPointOf(page, 'Brest');
  const offshore = { x: brest.x - 70, y: brest.y + 20 };
  const gulf = { x: brest.x + 70, y: brest.y + 100 };
  await deploy(page, france, 'Brest', { warship: 2 });
  // Both fleets are put on the same point, so they meet without a march.
  await deploy(page, germany, offshore, { warship: 7 });
  const fleet = await deploy(page, france, offshore, { warship: 4, aircraftCarrier: 1 });
  await fight(page, 'naval');
  // The landing force is deployed only after `fight` has set the speed back to 0, so it has no
  // part in the naval battle.
  await march(page, france, await deploy(page, france, gulf, { infantry: 2, landingCraft: 2 }), 'Brest');
  await select(page, fleet);
  await lookAt(page, { x: brest.x - 20, y: brest.y + 60 }, 3.5);
}

async function stageAirRaid(page: Page): Promise<void> {
  await goToWar(page);
  // This infantry is deployed apart from the aircraft, so its ids are not in the march order and
  // it stays in Metz.
  await deploy(page, france, 'Metz', { infantry: 2 });
  await deploy(page, germany, 'Trier', { infantry: 3, antiAir: 2, fighter: 1 });
  await march(page, france, await deploy(page, france, 'Metz', { bomber: 4, fighter: 3 }), 'Trier');
  await fight(page, 'bombing');
  await lookAt(page, 'Trier', 5);
}

async function stageAtomicStrike(page: Page): Promise<void> {
  await goToWar(page);
  await deploy(page, germany, 'Karlsruhe', { infantry: 6 });
  // The camera is in place before the bomb is sent, because the wait below ends as soon as the
  // first effect appears.
  await lookAt(page, 'Karlsruhe', 2.5);
  await march(page, france, await deploy(page, france, 'Metz', { atomicBomb: 1 }), 'Karlsruhe');
  await setSpeed(page, 3);
  await page.waitForFunction(() => window.kestrovaTest.clientGame.atomicBombEffectsContainer.children.length > 0);
  await setSpeed(page, 0);
  await waitOnMap(page, 2000);
}

export const warScenes: PictureScene[] = [
  { name: 'front', arrange: stageFront },
  { name: 'fleet', arrange: stageFleet },
  { name: 'air-raid', arrange: stageAirRaid },
  { name: 'atomic-strike', arrange: stageAtomicStrike },
];
