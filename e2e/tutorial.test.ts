/*
 * Plays the whole tutorial as a newcomer would, once by mouse and twice by touch. The loop at the
 * end reads the current step from the store, looks up its deed in TASKS, performs it through a
 * Hand, and then presses Continue or lets the step move on by itself. All tasks of a run share one
 * game, so the speed, selection and open panels that one leaves behind are what the next one
 * finds. Steps without a task must count as done as soon as they show.
 */
import type { Page } from 'playwright-core';
import { expect, inject, it, onTestFinished } from 'vitest';
import { PHONE, UPRIGHT_PHONE, visit } from './support/browser';
import { countryIds, waitForPlainMenu } from './support/game';
import { Hand } from './support/Hand';
import { waitForMenu } from './support/menus';
import * as play from './support/playing';

const stateOf = (page: Page) =>
  page.evaluate(() => {
    const { tutorialStep, tutorialStepCompleted, gameSpeed, speedBeforePause } = window.kestrovaTest.store.state;
    return { step: tutorialStep?.id ?? '', isDone: tutorialStepCompleted, gameSpeed, speedBeforePause };
  });

/** The test gives its orders in a pause, where nothing moves away from under the hand. */
async function setSpeed(hand: Hand, speed: number): Promise<void> {
  const { page } = hand;
  const wasPaused = (await stateOf(page)).gameSpeed === 0;
  if (speed > 0) await play.chooseSpeed(hand, speed);
  // The pause control is a toggle, so it is pressed only when the state has to change. From a
  // pause to speed 5, the speed is chosen first and the game then resumed; from a pause to 0,
  // nothing is pressed.
  if (wasPaused !== (speed === 0)) {
    await (hand.isFinger ? hand.click(page.locator('.pause_button')) : hand.pressKey('Space'));
  }
  await page.waitForFunction((isToRun) => window.kestrovaTest.store.state.gameSpeed > 0 === isToRun, speed > 0);
}

async function closePanel(hand: Hand, panel: string): Promise<void> {
  const cross = hand.page.locator(`${panel} > .exit_cross`);
  if (await cross.isVisible()) await hand.click(cross);
}

/** And leaves it open. */
const lookIntoBuildMenu = (hand: Hand) => play.openBuildTab(hand, 'units');

async function declareWar(hand: Hand, province: string): Promise<void> {
  // While units are selected, a click on the province goes to clearing the selection, so that has
  // to happen before the click that opens its owner's panel.
  await play.deselect(hand, province);
  await play.declareWar(hand, province);
  await closePanel(hand, '.diplomacy_container_wrapper');
}

/** Belgium's provinces in Europe, the most strongly held first. */
const belgianHomeland = (page: Page) =>
  page.evaluate(
    (id) =>
      [...(window.kestrovaTest.clientGame.gameProcessor.COUNTRIES.get(id)?.provinceSet ?? [])]
        .filter((province) => province.coreCountryIdSet.has(id))
        .sort((a, b) => b.unitSet.size - a.unitSet.size)
        .map(({ name }) => name ?? ''),
    countryIds.belgium,
  );

/** Sends all land units against a Belgian province. False when there is none left. */
async function attackBelgium(hand: Hand): Promise<boolean> {
  // Read anew on each call, since provinces change hands between attacks.
  const [target] = await belgianHomeland(hand.page);
  if (!target) return false;
  await play.selectReserves(hand);
  await hand.command(target);
  // The order takes effect a moment after the command. Without this wait, `marchUntilHalted` could
  // find no unit with a path and stop at once.
  await hand.page.waitForFunction(() =>
    [...(window.kestrovaTest.clientGame.ownCountry?.unitSet ?? [])].some((unit) => unit.targetPath?.length),
  );
  return true;
}

/**
 * Returns in a pause, ready for the next orders. It also stops early when the step is completed,
 * even if units are still on their way.
 */
async function marchUntilHalted(hand: Hand): Promise<void> {
  await setSpeed(hand, 5);
  await hand.page.waitForFunction(() => {
    const { clientGame, store } = window.kestrovaTest;
    const isMarching = [...(clientGame.ownCountry?.unitSet ?? [])].some((unit) => unit.targetPath?.length);
    return !isMarching || store.state.tutorialStepCompleted;
  });
  await setSpeed(hand, 0);
}

/** Every other step is only read. */
const TASKS: Record<string, (hand: Hand) => Promise<void>> = {
  async moveUnit(hand) {
    await setSpeed(hand, 0);
    await play.sendStack(hand, 'motorized', 'Amiens');
  },
  async moveCamera(hand) {
    await hand.bringIntoView('Paris');
    await lookIntoBuildMenu(hand);
  },
  selectSeveralUnits: (hand) => play.selectWithButton(hand, { stack: 'motorized' }, { stack: 'artillery' }),
  holdToSelectUnits: (hand) => play.selectByHolding(hand, { stack: 'artillery' }),
  async provinceInfo(hand) {
    await play.deselect(hand, 'Amiens');
    await hand.inspect('Amiens', () => hand.page.locator('.province_info_tooltip').waitFor());
  },
  // Nobody has told the newcomer to close the build menu again.
  buildBuildings: (hand) => play.build(hand, 'buildings', 'goodsFactory', 'Paris'),
  async explainTechnology(hand) {
    await play.pickTechnology(hand);
    await hand.page.waitForFunction(() => window.kestrovaTest.clientGame.ownCountry?.techsUnlockedIdSet.size);
    await hand.settle();
    // One technology must not complete the step; the second pick does.
    expect(await stateOf(hand.page)).toMatchObject({ isDone: false });
    await play.pickTechnology(hand);
  },
  buildLandUnits: (hand) => play.build(hand, 'units', 'infantry', 'Paris'),
  splitUnits: (hand) => play.splitStack(hand, 'infantry'),
  distributeUnits: (hand) => play.sendStack(hand, 'artillery', 'Amiens', 'Saint-Quentin'),
  async moveUnitsToBelgiumBorder(hand) {
    await play.selectReserves(hand);
    await hand.bringIntoView('Saint-Quentin');
    await hand.command('Lille', 'Saint-Quentin', 'Sedan');
    await setSpeed(hand, 5);
  },
  async slowDownTime(hand) {
    await setSpeed(hand, 2);
    await lookIntoBuildMenu(hand);
  },
  async declareWarOnBelgium(hand) {
    await setSpeed(hand, 0);
    await declareWar(hand, 'Brussels');
  },
  async attackBelgium(hand) {
    // This calls the function above, not the method itself, whose name is not in scope here.
    await attackBelgium(hand);
    await play.chooseSpeed(hand, 3);
    // Pressed directly, without the wait for a running game in `setSpeed`. It relies on the pause
    // that `declareWarOnBelgium` leaves, as the button would otherwise stop the game.
    await hand.click(hand.page.locator('.pause_button'));
  },
  async explainBattleScreen(hand) {
    await hand.page.waitForFunction(() => window.kestrovaTest.store.state.gameSpeed === 0);
    await hand.click({ battle: true });
    // Opening the battle sets the game running again, so the pause for the next orders has to come
    // after that.
    await hand.page.waitForFunction(() => window.kestrovaTest.store.state.gameSpeed > 0);
    await setSpeed(hand, 0);
    await closePanel(hand, '.battle_info_wrapper');
    await lookIntoBuildMenu(hand);
  },
  async destroyBelgium(hand) {
    // Each round takes the homeland province with the most units at that time, and the loop ends
    // when Belgium holds none of its core provinces in its set.
    while (await attackBelgium(hand)) await marchUntilHalted(hand);
    await lookIntoBuildMenu(hand);
  },
  createArmy: play.formArmy,
  assignArmyToNetherlands: (hand) => play.assignArmy(hand, 'Amsterdam'),
  declareWarOnNetherlands: (hand) => declareWar(hand, 'Amsterdam'),
  armyAttack: play.toggleAttack,
};

/**
 * Once their task is done, these move on without a press of Continue.
 */
const SELF_ADVANCING = ['declareWarOnBelgium', 'attackBelgium', 'declareWarOnNetherlands'];

/** Every picture has arrived, the text needs no scrolling, and the clip runs. */
function waitForWholeCard(page: Page) {
  // One pixel of overflow is allowed for rounding: a text of 301 in a box of 300 passes, 302 does
  // not. An image has no natural width, and a video no width of 960, until it has loaded.
  return page.waitForFunction(() => {
    const message = document.querySelector('.tutorial_message');
    const hasClip = window.kestrovaTest.store.state.tutorialStep?.[window.IS_MOBILE_DEVICE ? 'videoTouch' : 'video'];
    return (
      message &&
      message.scrollHeight <= message.clientHeight + 1 &&
      [...message.querySelectorAll('img')].every((icon) => icon.naturalWidth > 0) &&
      (!hasClip || document.querySelector('video')?.videoWidth === 960)
    );
  });
}

it.each([
  ['mouse and keys', 36, null],
  ['fingers on a phone in landscape', 40, PHONE],
  ['fingers on a phone held upright', 40, UPRIGHT_PHONE],
])(
  'leads a newcomer with %s through its %i steps, and asks no more',
  { timeout: 900_000 },
  async (_, stepCount, phone) => {
    const { page, problems, close } = await visit(inject('siteUrl'), { ...phone, isNewcomer: true });
    // Registered before the first step is played, so the browser is closed after a failure too.
    onTestFinished(close);
    const hand = new Hand(page, phone !== null);
    const press = (name: string) => hand.click(play.buttonNamed(page, name));
    await waitForPlainMenu(page);
    await press('Singleplayer');
    await play.startTutorial(page, () => press('Yes'));

    const stepsSeen: string[] = [];
    // The bound ends the run even if "completed" never comes.
    while (stepsSeen.length < stepCount) {
      const { step, isDone } = await stateOf(page);
      const task = TASKS[step];
      stepsSeen.push(step);
      await waitForWholeCard(page);
      // The step's id stands on both sides so that a failure names the step.
      expect({ step, isDone }).toEqual({ step, isDone: !task });
      await task?.(hand);
      if (step === 'completed') break;
      if (!SELF_ADVANCING.includes(step)) await press('Continue');
      // Without this wait the next round could read the same step again and count it twice.
      await page.waitForFunction((id) => window.kestrovaTest.store.state.tutorialStep?.id !== id, step);
    }
    // With 36 steps "completed" must be at index 35. A tutorial that ends early gives a smaller
    // index, and one that is too long gives -1.
    expect(stepsSeen.indexOf('completed')).toBe(stepCount - 1);

    await press('Exit to Menu');
    await waitForMenu(page);
    await press('Singleplayer');
    // This time the scenarios appear without a "Yes" to the tutorial's question.
    await page.locator('.scenario_row').first().waitFor();
    expect(problems).toEqual([]);
  },
);
