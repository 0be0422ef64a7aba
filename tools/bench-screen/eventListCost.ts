import type { Page } from 'playwright-core';
import { contentLimits } from '@/simulation/content/contentLimits';
import type { EventDefinition } from '@/simulation/scenario/MapConfiguration';
import { readBuiltInScenario } from '@/simulation/testing/builtInWorld';
import { openEditor } from '../../e2e/support/editor';
import { reload, waitForMenu } from '../../e2e/support/menus';
import { printTimes } from './report';

const BUDGETS_MS = { tab: 1000, card: 100, letter: 10 };

const TAB_OPENINGS = 5;
const CARDS = 46;
const LETTERS = 40;

/** The events of 1936 over and over, each round a story of its own, up to the most that a scenario may have. */
function repeatEvents(events: EventDefinition[]): EventDefinition[] {
  const rounds = Array.from({ length: Math.ceil(contentLimits.EVENTS_MAX / events.length) }, (_, round) =>
    JSON.parse(JSON.stringify(events), (key, value) =>
      ['name', 'eventName'].includes(key) ? `${value}_${round}` : value,
    ),
  );
  return rounds.flat().slice(0, contentLimits.EVENTS_MAX);
}

/** The script and layout that a click on the nth match causes. */
function timeClick(page: Page, selector: string, nth: number): Promise<number> {
  return page
    .locator(selector)
    .nth(nth)
    .evaluate(async (target: HTMLElement) => {
      await new Promise(requestAnimationFrame);
      const start = performance.now();
      target.click();
      // Components redraw in a microtask that was queued before this one.
      await Promise.resolve();
      document.body.getBoundingClientRect();
      return performance.now() - start;
    });
}

function timeLetter(page: Page): Promise<number> {
  return page.locator('.event_name_input').evaluate(async (name: HTMLInputElement) => {
    name.value += 'x';
    const start = performance.now();
    name.dispatchEvent(new InputEvent('input'));
    await Promise.resolve();
    return performance.now() - start;
  });
}

/** Opening the Events tab, opening a card in the form, and typing there. The map stands still meanwhile. */
export async function benchEventList(page: Page): Promise<void> {
  const scenario = readBuiltInScenario('1936');
  const json = { ...scenario, events: repeatEvents(scenario.events ?? []) };
  await waitForMenu(page);
  await page.route('**/builtInScenario1936.json', (route) => route.fulfill({ json }));
  await reload(page);
  await openEditor(page);
  await page.evaluate(() => window.kestrovaTest.clientGame.ticker.stop());

  const [tab, card, letter]: [number[], number[], number[]] = [[], [], []];
  while (tab.length < TAB_OPENINGS) {
    await timeClick(page, '.sidebar_tab', 0);
    tab.push(await timeClick(page, '.sidebar_tab', -1));
  }
  await page
    .locator('.event_card')
    .nth(json.events.length - 1)
    .waitFor({ state: 'attached' });
  while (card.length < CARDS) card.push(await timeClick(page, '.event_card', card.length));
  while (letter.length < LETTERS) letter.push(await timeLetter(page));
  printTimes('1,000 events: opening the tab', tab, BUDGETS_MS.tab);
  printTimes('1,000 events: opening a card', card, BUDGETS_MS.card);
  printTimes('1,000 events: a typed letter', letter, BUDGETS_MS.letter);
}
