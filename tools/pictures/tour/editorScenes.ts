import { CONDITION_TYPES } from '@/ui/editor/events/conditionTypes';
import { EFFECT_TYPES } from '@/ui/editor/events/effectTypes';
import { pressButtonOf } from '../../../e2e/support/menus';
import { click, closeOverlays, type Step, scene, shown, tell, worded } from './steps';

export const openEditor = scene(
  'editor',
  (page) => pressButtonOf(page, 'scenarioCreatorButton'),
  click('.editor_scenario_select .scenario_row:has-text("1936")'),
  shown('.country_row'),
  (page) => page.locator('.black_bar').first().waitFor({ state: 'detached' }),
).arrange;

const list = (index: number) => click(`.sidebar_tab >> nth=${index}`);
const toCountry = [list(0), click('[data-country-id]'), shown('.paint_button')];
const toScenario = click('.tab_button');
const toEvents = list(4);

/** Adds a row of each type to the event form, without the pointer: there are dozens. */
const addEveryType =
  (section: string, types: object): Step =>
  (page) =>
    page.locator(section).evaluate(async (rows, count) => {
      for (let index = 0; index < count; index++) {
        for (const [scope, selector, nth, event] of [
          [rows, '.event_add_button', -1, 'click'],
          [rows, '.event_type_select', -1, 'mousedown'],
          [document, '.game_select_option', index, 'mouseup'],
        ] as const) {
          [...scope.querySelectorAll(selector)].at(nth)?.dispatchEvent(new MouseEvent(event));
          await new Promise((resolve) => setTimeout(resolve));
        }
      }
    }, Object.keys(types).length);

/** A card is drawn once it has been in sight. */
const readEveryCard: Step = (page) =>
  page.locator('.event_card').evaluateAll(async (cards) => {
    for (const card of cards.reverse()) {
      card.scrollIntoView({ block: 'nearest' });
      await new Promise(requestAnimationFrame);
    }
  });

export const tidyEditor: Step = async (page) => {
  await closeOverlays(page);
  for (const selector of ['.paint_bottom_bar .menu_button', '.editor_bar .menu_button']) {
    const done = page.locator(selector).last();
    if (await done.isVisible()) await done.click();
  }
  await list(1)(page);
};

/** Each begins in the editor, with the scenario of 1936. */
export const editorScenes = [
  scene('editor-country', ...toCountry),
  scene('editor-paint', ...toCountry, click('.paint_button')),
  worded(scene('editor-delete', list(0), click('.country_row .trash_button'))),
  scene('editor-scenario', toScenario),
  scene('editor-save', toScenario, (page) => pressButtonOf(page, 'scenarioEditorSaveScenario')),
  scene('editor-buildings', list(1)),
  scene('editor-diplomacy', list(2)),
  scene('editor-picking', list(2), click('.country_pick_map_button')),
  scene('editor-formables', list(3), click('[data-country-id]')),
  scene('editor-events', toEvents, readEveryCard),
  scene('editor-event', toEvents, click('.event_card:has-text("1├")')),
  scene('editor-conditions', toEvents, addEveryType('.event_form > section >> nth=1', CONDITION_TYPES)),
  scene('editor-effects', toEvents, addEveryType('.event_own_effects', EFFECT_TYPES), (page) =>
    page.locator('.event_effect_row').nth(11).scrollIntoViewIfNeeded(),
  ),
  scene('editor-types', toEvents, click('.event_own_effects .event_add_button'), click('.event_type_select')),
  scene('editor-pause', tell('open-esc-menu')),
];
