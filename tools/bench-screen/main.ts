// Measures the page in Chromium at 1280 x 720, on the 1936 world.
//   npm run bench:screen -- [start] [frames | part of a view's name] [interface] [tick] [save] [editor] [--levels low,medium]
//   npm run bench:screen -- decade      ten years of game, which take about as many minutes: only when named
//   npm run bench:screen -- events      the editor's list and form with 1,000 events

import { parseArgs } from 'node:util';
import type { Page } from 'playwright-core';
import { graphicsLevels } from '@/app/device/graphicsLevel';
import { yearsToTicks } from '@/simulation/maths/time';
import { visit } from '../../e2e/support/browser';
import { countryIds, lookAt, setGraphicsLevel, startGame } from '../../e2e/support/game';
import { serveTestSite } from '../../e2e/support/testSite';
import { benchEditor } from './editorCost';
import { benchEventList } from './eventListCost';
import { measureFrames } from './frameCost';
import { INTERFACE_BUDGET_MS, measureInterface } from './interfaceCost';
import { hurry, measureHeapMegabytes, measureSaves, measureTicks, SAVE_BUDGET_MS, TICK_BUDGET_MS } from './longGame';
import { printHeading, printRow, printTimes, quantile } from './report';
import { scenes } from './scenes';
import { MAP_BUDGET_MS, MENU_BUDGET_MS, measureStart, WARM_UP_PAGE } from './startCost';

const STARTS = 3;
const LARGEST_HEAP_GROWTH = 2;
const EUROPE = { x: 8000, y: 1700 };

const { values, positionals: names } = parseArgs({
  options: { levels: { type: 'string', default: 'low,medium' } },
  allowPositionals: true,
});
/**
 * With no names on the command line everything is wanted, so a benchmark that must be asked for
 * cannot rely on this test.
 */
const isWanted = (name: string) => names.length === 0 || names.includes(name);
/**
 * The levels run in the order of graphicsLevels, not in that of the command line, and a name that
 * is not in that list is dropped.
 */
const levels = graphicsLevels.filter((level) => values.levels.split(',').includes(level));
/**
 * Part of a scene's name is enough: europe picks its still and its panning scene, and 0.85 the two
 * crowded scenes at that zoom.
 */
const views = scenes.filter((scene) => isWanted('frames') || names.some((name) => scene.name.includes(name)));
const site = await serveTestSite();

async function inNewBrowser<Result>(measure: (page: Page) => Promise<Result>, url = site.url): Promise<Result> {
  const { page, problems, close } = await visit(url, { isMeasured: true });
  try {
    // The await matters: without it the finally block would close the page while the measurement
    // was still running.
    return await measure(page);
  } finally {
    for (const problem of problems) console.error(problem);
    // Setting the exit code instead of exiting marks the run as failed and still lets the
    // remaining benchmarks print their rows.
    if (problems.length > 0) process.exitCode = 1;
    await close();
  }
}

async function benchStart(): Promise<void> {
  const menu: number[] = [];
  const map: number[] = [];
  while (map.length < STARTS) {
    // Each start gets a visit of its own. It opens on the warm-up page because measureStart goes
    // to the site itself and times that.
    const { menuMs, mapMs } = await inNewBrowser((page) => measureStart(page, site.url), WARM_UP_PAGE);
    menu.push(menuMs);
    map.push(mapMs);
  }
  printTimes('start: to the menu', menu, MENU_BUDGET_MS);
  printTimes('start: from Play to the map', map, MAP_BUDGET_MS);
}

/** The script time of a frame, without the ticks' own time. */
async function benchFrames(page: Page): Promise<void> {
  await startGame(page);
  for (const { name, arrange, panPixels, budgetMs } of views) {
    for (const level of levels) {
      await setGraphicsLevel(page, level);
      // Arranged again for each level, once the level is set, so that no level inherits the view
      // that the last measurement panned away.
      await arrange(page);
      const frames = await measureFrames(page, panPixels);
      const script = frames.map((frame) => frame.scriptMs);
      const whole = frames.map((frame) => frame.wholeMs);
      // Only the script time is held against the budget. The median of the whole frame is merely
      // shown beside it.
      printTimes(`${name}, ${level}`, script, budgetMs, quantile(whole, 0.5));
    }
  }
}

async function benchRunningGame(page: Page): Promise<void> {
  await startGame(page);
  await lookAt(page, EUROPE, 0.85);
  // The three share one game, so their order counts: the interface measurement ends at speed 0,
  // and the ticks then raise the speed to 5 by themselves.
  if (isWanted('interface')) printTimes('interface at speed 5', await measureInterface(page), INTERFACE_BUDGET_MS);
  if (isWanted('tick')) printTimes('tick at speed 5, all included', await measureTicks(page, 15), TICK_BUDGET_MS);
  if (isWanted('save')) printTimes('save', await measureSaves(page), SAVE_BUDGET_MS);
}

/** As a country that outlives ten years without orders. */
async function benchDecade(page: Page): Promise<void> {
  await startGame(page, countryIds.usa);
  await lookAt(page, EUROPE, 0.85);
  const heaps: number[] = [];
  for (let year = 1; year <= 10; year++) {
    const tick = await page.evaluate(() => window.kestrovaTest.clientGame.gameProcessor.gameTickCounter);
    // The counter is read afresh each year because the 5 samples of 200 ticks below already belong
    // to the next year, and hurrying may overshoot. Only what is left up to the year's end is run,
    // and nothing if that is already past.
    await hurry(page, yearsToTicks(year) - tick);
    printTimes(`year ${year}: tick at speed 5`, await measureTicks(page, 5), TICK_BUDGET_MS);
    printTimes(`year ${year}: save`, await measureSaves(page), SAVE_BUDGET_MS);
    const heap = await measureHeapMegabytes(page);
    heaps.push(heap);
    // The heap after the first year is the yardstick: if that is 80 MB, any later year above 160
    // MB is marked. The first year is compared with itself and so passes.
    const limit = LARGEST_HEAP_GROWTH * (heaps[0] ?? heap);
    // The empty cells keep the heap under the median's heading and its limit under the budget's.
    printRow(`year ${year}: heap in MB`, heap.toFixed(1), '', limit.toFixed(1), '', heap > limit ? 'over' : '');
  }
}

try {
  printHeading();
  if (isWanted('start')) await benchStart();
  if (views.length > 0) await inNewBrowser(benchFrames);
  if (['interface', 'tick', 'save'].some(isWanted)) await inNewBrowser(benchRunningGame);
  if (isWanted('editor')) await inNewBrowser(benchEditor);
  // Asks for the name itself, as isWanted would also start the ten years when no names are given.
  if (names.includes('decade')) await inNewBrowser(benchDecade);
  if (isWanted('events')) await inNewBrowser(benchEventList);
} finally {
  await site.close();
}
