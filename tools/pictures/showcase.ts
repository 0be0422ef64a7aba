// The pictures of the README.

import { mkdirSync } from 'node:fs';
import type { Page } from 'playwright-core';
import sharp from 'sharp';
import { openEditor } from '../../e2e/support/editor';
import { clearTheField, construct, deploy, march, startWar } from '../../e2e/support/forces';
import {
  chooseCountry,
  clickOnMap,
  countryIds,
  lookAt,
  openWorld,
  setGraphicsLevel,
  setSpeed,
  startGame,
  waitForCountryNames,
  waitOnMap,
} from '../../e2e/support/game';
import { reload } from '../../e2e/support/menus';
import { fight, select } from './warScenes';

const FOLDER = 'docs/pictures';
const WIDTH_PX = 1600;
/**
 * Full colour resolution (4:4:4) keeps thin coloured borders and lettering from smearing, as they
 * would with the usual halved one.
 */
const JPEG = { quality: 84, mozjpeg: true, chromaSubsampling: '4:4:4' };

const { belgium, britain, france, germany } = countryIds;

/** A country's forces in a province, and the province that they march on. */
type Post = [countryId: number, place: string, forces: Record<string, number>, target?: string];

/**
 * The third post, for example, puts five infantry and two tanks of Britain in Ghent and sends them
 * to Liege. A post without a target stays where it is.
 */
const WESTERN_FRONT: Post[] = [
  [belgium, 'Liege', { infantry: 6, antiTank: 2 }],
  [belgium, 'Brussels', { infantry: 3, artillery: 2 }],
  [britain, 'Ghent', { infantry: 5, tank: 2 }, 'Liege'],
  [britain, 'English Channel', { warship: 6, aircraftCarrier: 1 }],
  [germany, 'Cologne', { tank: 5, motorized: 4 }, 'Liege'],
  [germany, 'Trier', { infantry: 7, antiAir: 2 }],
  [germany, 'Karlsruhe', { tank: 4, infantry: 6 }, 'Strasbourg'],
  [france, 'Strasbourg', { infantry: 8, artillery: 3 }],
  [france, 'Metz', { infantry: 9, tank: 4 }, 'Trier'],
  [germany, 'Freiburg', { infantry: 5, artillery: 3 }, 'Strasbourg'],
  [france, 'Sedan', { infantry: 4, antiAir: 2 }],
  [france, 'Saint-Quentin', { bomber: 4, fighter: 3 }, 'Cologne'],
];

/**
 * These are deployed apart from the front because their ids are needed: they are the units
 * selected in the picture.
 */
const RESERVES: Post[] = [
  [france, 'Paris', { tank: 6 }, 'Liege'],
  [france, 'Orleans', { motorized: 4 }, 'Sedan'],
  [france, 'Auxerre', { artillery: 3 }, 'Strasbourg'],
];

const ARMOURED_CARS: Post[] = [
  [france, 'Paris', { armouredCar: 4 }, 'Sedan'],
  [france, 'Auxerre', { armouredCar: 2 }, 'Metz'],
];

/** Returns the ids of the units. */
async function takePosts(page: Page, posts: Post[]): Promise<number[]> {
  // The ids of all posts go into one flat list, in the order of the posts, so that it can be
  // handed to select as it is.
  const unitIds: number[] = [];
  for (const [countryId, place, forces, target] of posts) {
    const ids = await deploy(page, countryId, place, forces);
    if (target) await march(page, countryId, ids, target);
    unitIds.push(...ids);
  }
  return unitIds;
}

function allyWith(page: Page, countryId: number): Promise<void> {
  // This function runs in the page and cannot see the variables around it, so the id goes in as an
  // argument.
  return page.evaluate((id) => {
    const { gameProcessor, ownCountry } = window.kestrovaTest.clientGame;
    gameProcessor.diplomacyProcessor.addNewAlliance(ownCountry ?? undefined, gameProcessor.COUNTRIES.get(id));
  }, countryId);
}

/**
 * The order counts. The country is chosen first, because allyWith makes the alliance with the
 * player's own country. The field is cleared before the posts are taken, or the new units would go
 * with the old ones.
 */
async function stageWesternFront(page: Page): Promise<void> {
  await chooseCountry(page, france);
  await setSpeed(page, 0);
  await clearTheField(page);
  for (const ally of [belgium, britain]) await allyWith(page, ally);
  // Germany gets a war with each of the three by itself, so the front does not depend on alliances
  // to draw the others in.
  for (const defender of [belgium, britain, france]) await startWar(page, germany, defender);
  await takePosts(page, WESTERN_FRONT);
  await lookAt(page, { x: 7590, y: 1616 }, 3.6);
  await fight(page, 'bombing');
  const reserves = await takePosts(page, RESERVES);
  await waitOnMap(page);
  await select(page, reserves);
}

/** `hidden` is a selector of what would stand in the picture's way. */
async function keep(page: Page, name: string, hidden: string): Promise<void> {
  // The high level is on for the capture alone. The staging before and after it runs at the low
  // one.
  await setGraphicsLevel(page, 'high');
  await waitForCountryNames(page);
  await waitOnMap(page);
  // Playwright applies this style only while it takes the screenshot, so the hidden panels are
  // back afterwards.
  const capture = await page.screenshot({ style: `${hidden} { display: none !important; }` });
  await setGraphicsLevel(page, 'low');
  const path = `${FOLDER}/${name}.jpg`;
  // Only the width is given and sharp keeps the proportions: a capture of 1920 x 1080 becomes 1600
  // x 900.
  await sharp(capture).resize(WIDTH_PX).jpeg(JPEG).toFile(path);
  console.log(path);
}

async function keepGame(page: Page): Promise<void> {
  await openWorld(page);
  // In the corner the pointer does not hover over a province in the middle of the picture.
  await page.mouse.move(0, 0);
  await lookAt(page, { x: 8300, y: 3500 }, 0.156);
  await keep(page, 'world', '.selection_layer');
  await lookAt(page, { x: 7860, y: 1790 }, 0.66);
  await keep(page, 'europe', '.selection_layer .heading');
  // The wide views come first, since the staging changes the world for good: it adds wars,
  // alliances and units.
  await stageWesternFront(page);
  await keep(page, 'front', '.frame_rate, .captions, .floating_card, .selected_units_panel, .unit_controls_panel');
}

async function keepEditor(page: Page): Promise<void> {
  await openEditor(page);
  await lookAt(page, { x: 7860, y: 1790 }, 0.8);
  await clickOnMap(page, 'Warsaw');
  // The click has left the pointer on Warsaw, where it would still count as hovering.
  await page.mouse.move(0, 0);
  await keep(page, 'editor', '.frame_rate');
}

/** From the main menu. */
export async function keepShowcase(page: Page): Promise<void> {
  // sharp does not create folders, so this must come before the first picture. keepSampleMod makes
  // none itself and relies on this one.
  mkdirSync(FOLDER, { recursive: true });
  await keepGame(page);
  await reload(page);
  await keepEditor(page);
}

/** From the main menu of a page that runs the sample mod. */
export async function keepSampleMod(page: Page): Promise<void> {
  await startGame(page);
  await clearTheField(page);
  for (const place of ['Paris', 'Orleans', 'Auxerre']) await construct(page, place, 'oilWell');
  const cars = await takePosts(page, ARMOURED_CARS);
  await lookAt(page, 'Paris', 6);
  await select(page, cars);
  await page.locator('[data-resource=oil]').hover();
  await keep(page, 'mod', '.frame_rate, .captions, .floating_card');
}
