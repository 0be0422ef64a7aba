// What the scenario editor costs, on the 1936 world: opening it, a long stroke, and the three longest stops.
import type { Page } from 'playwright-core';
import { openLeftTab, openList } from '../../e2e/support/editor';
import { countryIds, lookAt, setGraphicsLevel, waitForCountryNames, waitOnMap } from '../../e2e/support/game';
import { pressButton, waitForMenu } from '../../e2e/support/menus';
import { printTimes } from './report';

const OPENING_BUDGET_MS = 1000;
const STROKE_BUDGET_MS = 10;
const STOP_BUDGET_MS = 100;
const STROKE_PROVINCES = 300;
const REPEATS = 3;
const EURASIA = { x: 8600, y: 1800 };

/** From the click on the row to the frame that shows the world and the list of its countries. */
function measureOpening(page: Page): Promise<number> {
  // Timed inside the page, so the way between the test driver and the browser is not counted. The
  // end is seen to the nearest frame.
  return page.locator('.scenario_row', { hasText: '1936' }).evaluate(async (row: HTMLElement) => {
    const start = performance.now();
    row.click();
    while (!document.querySelector('.country_row')) await new Promise(requestAnimationFrame);
    return performance.now() - start;
  });
}

/** The script of each frame, while the mouse ploughs to and fro until the country has gained so many provinces. */
function measureStroke(page: Page, countryId: number): Promise<number[]> {
  return page.evaluate(
    async ({ countryId, gain }) => {
      const { ticker, renderer, gameProcessor } = window.kestrovaTest.clientGame;
      // Asking again for the same kind of context returns the one that the renderer draws with.
      // For another kind it is null, and the reads below are skipped.
      const gl = renderer.canvas.getContext('webgl2');
      const land = gameProcessor.COUNTRIES.get(countryId)?.provinceSet ?? new Set();
      // `land` is the country's live set, so its size grows as the stroke paints and the loop can
      // watch it.
      const goal = land.size + gain;
      const mouse = { clientX: 200, clientY: 160, pointerType: 'mouse', isPrimary: true };
      const frames: number[] = [];
      // The game's own loop is halted and each frame is driven by hand below. Otherwise a frame
      // could also be drawn outside the measured span.
      ticker.stop();
      renderer.canvas.dispatchEvent(new PointerEvent('pointerdown', mouse));
      for (let stepX = 40; land.size < goal && mouse.clientY < innerHeight; ) {
        await new Promise(requestAnimationFrame);
        mouse.clientX += stepX;
        // At either edge the mouse turns round and moves down 30. From 200 to 1000 in steps of 40
        // makes 20 frames a row.
        if (mouse.clientX >= 1000 || mouse.clientX <= 200) [stepX, mouse.clientY] = [-stepX, mouse.clientY + 30];
        const start = performance.now();
        renderer.canvas.dispatchEvent(new PointerEvent('pointermove', mouse));
        // Lets the promise callbacks that the move has queued run before the map is drawn, so
        // their work is counted in this frame.
        await Promise.resolve();
        ticker.update(start);
        frames.push(performance.now() - start);
        // Reading a pixel waits until the graphics card has finished. It comes after the time is
        // taken, so one frame's drawing does not delay the next one's figure.
        gl?.readPixels(0, 0, 1, 1, gl.RGBA, gl.UNSIGNED_BYTE, new Uint8Array(4));
      }
      renderer.canvas.dispatchEvent(new PointerEvent('pointerup', mouse));
      ticker.start();
      // Thrown only after the button is released and the ticker runs again. A stroke that gained
      // too little would give figures for a lighter load.
      if (land.size < goal) throw new Error('The stroke ran off the map');
      return frames;
    },
    { countryId, gain: STROKE_PROVINCES },
  );
}

/** The handlers of a click on the element, or of Ctrl with a key, then the screen's update and the map's next frame. */
async function measureStop(page: Page, deed: { selector: string; text: string } | { key: string }): Promise<number> {
  await waitOnMap(page, 0);
  return page.evaluate(async (deed) => {
    const { ticker, renderer } = window.kestrovaTest.clientGame;
    const gl = renderer.canvas.getContext('webgl2');
    // Empties the graphics queue before the clock starts, so earlier drawing is not charged to the
    // deed.
    gl?.readPixels(0, 0, 1, 1, gl.RGBA, gl.UNSIGNED_BYTE, new Uint8Array(4));
    const start = performance.now();
    if ('key' in deed) {
      window.dispatchEvent(new KeyboardEvent('keydown', { key: deed.key, ctrlKey: true }));
    } else {
      const elements = [...document.querySelectorAll<HTMLElement>(deed.selector)];
      elements.find((element) => element.textContent?.trim().startsWith(deed.text))!.click();
    }
    // Long enough for the promises that the deed has chained, too short for any other task.
    for (let turn = 0; turn < 50; turn++) await Promise.resolve();
    ticker.update(performance.now());
    return performance.now() - start;
  }, deed);
}

async function repeat(measure: () => Promise<number>): Promise<number[]> {
  const times: number[] = [];
  // One after the other, as each round relies on the state that the round before has left.
  while (times.length < REPEATS) times.push(await measure());
  return times;
}

export async function benchEditor(page: Page): Promise<void> {
  await waitForMenu(page);
  await setGraphicsLevel(page, 'low');
  await pressButton(page, 'Scenario Creator');
  await page.locator('.scenario_row').first().waitFor();
  await page.locator('.black_bar').first().waitFor({ state: 'detached' });
  printTimes('editor: opening 1936', [await measureOpening(page)], OPENING_BUDGET_MS);
  await waitForCountryNames(page);

  await lookAt(page, EURASIA, 0.6);
  await page.locator(`[data-country-id="${countryIds.poland}"]`).click();
  await pressButton(page, 'Paint [Space]');
  printTimes('editor: a frame of a long stroke', await measureStroke(page, countryIds.poland), STROKE_BUDGET_MS);
  // The redo brings the stroke back, so every round has the same large change to undo. Its own
  // time is dropped.
  const undo = async () => {
    const ms = await measureStop(page, { key: 'z' });
    await measureStop(page, { key: 'y' });
    return ms;
  };
  printTimes('editor: its undo', await repeat(undo), STOP_BUDGET_MS);
  await page.keyboard.press('Escape');

  await openList(page, 'Formables');
  const showRome = async () => {
    // Shows another country first, so that the click on the Roman Empire changes the view in every
    // round.
    await measureStop(page, { selector: '.country_row', text: 'Scotland' });
    return measureStop(page, { selector: '.country_row', text: 'Roman Empire' });
  };
  printTimes('editor: showing the Roman Empire', await repeat(showRome), STOP_BUDGET_MS);

  await openLeftTab(page, 'Scenario');
  const save = async () => {
    const checkMs = await measureStop(page, { selector: '.menu_button', text: 'Save Scenario' });
    const storeMs = await measureStop(page, { selector: '.new_save', text: '+' });
    await pressButton(page, 'Ok');
    // Saving halts the page twice, at the check and at the storing. The budget is for a single
    // stop, so the longer one counts and not their sum.
    return Math.max(checkMs, storeMs);
  };
  printTimes('editor: save', await repeat(save), STOP_BUDGET_MS);
}
