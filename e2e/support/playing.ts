// What a player does by mouse or by finger, as the tutorial teaches it. Its tests and its clips both play these.
import type { Page } from 'playwright-core';
import { seedNextWorld } from './game';
import type { Hand } from './Hand';
import { findOnMap, type MapTarget, type Point } from './targets';

/** From the labels' middles to the corners of a box around them, in pixels. */
const BOX_MARGIN = { x: 42, y: 24 };

export const buttonNamed = (page: Page, name: string) => page.getByRole('button', { name, exact: true });

/** From the main menu to the first step, in a seeded world. `answer` presses what starts it. */
export async function startTutorial(page: Page, answer: () => Promise<void>): Promise<void> {
  await seedNextWorld(page);
  await answer();
  await page.waitForFunction(() => {
    const { gameState, gameSpeed, tutorialStep } = window.kestrovaTest.store.state;
    return tutorialStep && gameState === 'game_started' && gameSpeed === 3;
  });
}

/** Corners of a box around the targets. */
async function boxAround({ page }: Hand, ...targets: MapTarget[]): Promise<[Point, Point]> {
  const points = await Promise.all(targets.map((target) => findOnMap(page, target)));
  const [xs, ys] = [points.map(({ x }) => x), points.map(({ y }) => y)];
  return [
    { x: Math.min(...xs) - BOX_MARGIN.x, y: Math.min(...ys) - BOX_MARGIN.y },
    { x: Math.max(...xs) + BOX_MARGIN.x, y: Math.max(...ys) + BOX_MARGIN.y },
  ];
}

export async function selectWithButton(hand: Hand, ...targets: MapTarget[]): Promise<void> {
  await hand.click(hand.page.locator('.touch_select_button'));
  await hand.drag(...(await boxAround(hand, ...targets)));
}

export async function selectByHolding(hand: Hand, ...targets: MapTarget[]): Promise<void> {
  await hand.command(...(await boxAround(hand, ...targets)));
}

export function selectReserves(hand: Hand): Promise<void> {
  return hand.click(hand.page.locator('.army_name', { hasText: 'Reserves' }));
}

/** By a click on the map, in this province. */
export async function deselect(hand: Hand, province: string): Promise<void> {
  const hasSelection = await hand.page.evaluate(() => window.kestrovaTest.store.state.selectedUnitIds.length > 0);
  if (hasSelection) await hand.click(province);
}

export async function sendStack(hand: Hand, stack: string, ...provinces: [string, ...string[]]): Promise<void> {
  await hand.click({ stack });
  await hand.command(...provinces);
}

export async function splitStack(hand: Hand, stack: string): Promise<void> {
  await hand.click({ stack });
  await hand.click(hand.page.locator('.unit_control').first());
}

export function openBuildTab(hand: Hand, tab: string): Promise<void> {
  return hand.click(hand.page.locator(`[data-tab=${tab}]`));
}

export const buildItem = (page: Page, item: string) => page.locator(`[data-item=${item}] .build_item_name`);

export async function build(hand: Hand, tab: string, item: string, province: string): Promise<void> {
  await openBuildTab(hand, tab);
  await hand.click(buildItem(hand.page, item));
  await hand.click(province);
}

export function pickTechnology(hand: Hand): Promise<void> {
  return hand.click(hand.page.locator('.tech_card').first());
}

export function chooseSpeed(hand: Hand, speed: number): Promise<void> {
  return hand.click(hand.page.locator('.speed_button').nth(speed - 1));
}

/** On the owner of the province. */
export async function declareWar(hand: Hand, province: string): Promise<void> {
  await hand.click(province);
  await hand.click(hand.page.locator('.action_button', { hasText: 'Declare WAR' }));
  await hand.click(hand.page.locator('.diplomacy_side_panel .menu_button'));
}

export async function formArmy(hand: Hand): Promise<void> {
  await selectReserves(hand);
  await hand.command(hand.page.locator('.new_army_button').first());
}

/** To the owner of the province. */
export async function assignArmy(hand: Hand, province: string): Promise<void> {
  await hand.click(hand.page.locator('.army_target :is(.target_button, .target_flag)'));
  await hand.click(province);
}

export function toggleAttack(hand: Hand): Promise<void> {
  return hand.click(hand.page.locator('.attack_mode_row'));
}
