/*
 * Leads the tour through the scenario editor. openEditor goes in from the start page, tidyEditor
 * closes what a scene has left open, and editorScenes holds the steps from there to each panel.
 * The steps are functions of the page that inTurn and scene put together, and several scenes share
 * the same first steps. Where real pointer input would be slow or blocked, events are dispatched
 * inside the page instead.
 */
import { CONDITION_TYPES } from '@/ui/editor/events/conditionTypes';
import { EFFECT_TYPES } from '@/ui/editor/events/effectTypes';
import { pressButtonOf, reload } from '../../../e2e/support/menus';
import { stopDrawing } from './mapScenes';
import { click, closeOverlays, inTurn, type Step, scene, shown, tell, worded } from './steps';

/**
 * A country row shows that the scenario has loaded. The steps end only when the first black bar
 * has left the page.
 */
export const openEditor = inTurn(
  (page) => pressButtonOf(page, 'scenarioCreatorButton'),
  click('.editor_scenario_select .scenario_row:has-text("1936")'),
  shown('.country_row'),
  (page) => page.locator('.black_bar').first().waitFor({ state: 'detached' }),
);

/**
 * The index counts from 0, so list(4) presses the fifth tab.
 */
const list = (index: number) => click(`.sidebar_tab >> nth=${index}`);
const toCountry = [list(0), click('[data-country-id]'), shown('.paint_button')];
const toScenario = click('.tab_button');
const toEvents = list(4);

/** From the start page and back to it. */
export const publishScenario = inTurn(
  openEditor,
  stopDrawing,
  toScenario,
  (page) => page.locator('[name=displayName]').fill('The Zeppelin Peace'),
  (page) => pressButtonOf(page, 'scenarioEditorPublishScenario'),
  (page) => pressButtonOf(page, 'scenarioEditorPublishButton'),
  shown(':text("Your scenario is live")'),
  reload,
);

/** Adds a row of each type to the event form, without the pointer: there are dozens. */
const addEveryType =
  (section: string, types: object): Step =>
  (page) =>
    page.locator(section).evaluate(async (rows, count) => {
      for (let index = 0; index < count; index++) {
        // Each round adds a row, opens its type list and picks an option. The -1 takes the last
        // match, which is the row just added, while index moves on by one: the first round picks
        // the first option and the twelfth round the twelfth.
        for (const [scope, selector, nth, event] of [
          [rows, '.event_add_button', -1, 'click'],
          [rows, '.event_type_select', -1, 'mousedown'],
          [document, '.game_select_option', index, 'mouseup'],
        ] as const) {
          // The elements are looked up anew for each event, as the one before may have added them.
          // One that is not found is passed over without an error.
          [...scope.querySelectorAll(selector)].at(nth)?.dispatchEvent(new MouseEvent(event));
          // The pause lets the page handle the event and draw its result before the next lookup.
          await new Promise((resolve) => setTimeout(resolve));
        }
      }
    }, Object.keys(types).length);

/** A card is drawn once it has been in sight. */
const readEveryCard: Step = (page) =>
  page.locator('.event_card').evaluateAll(async (cards) => {
    // Going from the last card to the first leaves the list scrolled to its top. The wait for a
    // frame lets the page notice each card in sight.
    for (const card of cards.reverse()) {
      card.scrollIntoView({ block: 'nearest' });
      await new Promise(requestAnimationFrame);
    }
  });

const WAYS_OUT = `.notification_button:last-child, .editor_bar > .menu_button, .save_scenario_menu .exit_cross,
  .event_submit_row > :nth-child(2)`;

export const tidyEditor = inTurn(
  (page) =>
    page.locator(WAYS_OUT).evaluateAll((buttons) => {
      // A dispatched click also reaches a button that lies under another panel, where a real one
      // would wait for it to be free. It does not bubble, so only listeners on the button or
      // capturing ones above it are called.
      for (const button of buttons) button.dispatchEvent(new MouseEvent('click'));
    }),
  closeOverlays,
  (page) => page.locator('.sidebar_tab').nth(1).dispatchEvent('click'),
);

/** Each begins in the editor, with the scenario of 1936. */
export const editorScenes = [
  scene('editor-country', ...toCountry),
  scene('editor-paint', ...toCountry, click('.paint_button')),
  worded(scene('editor-delete', list(0), click('.country_row .trash_button'))),
  scene('editor-scenario', toScenario),
  scene('editor-save', toScenario, (page) => pressButtonOf(page, 'scenarioEditorSaveScenario')),
  scene('editor-buildings', list(1), click('.tab_button >> nth=1')),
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
  worded(
    scene('editor-unfinished', toEvents, click('.event_add_button'), toScenario, (page) =>
      pressButtonOf(page, 'scenarioEditorSaveScenario'),
    ),
  ),
  scene('editor-pause', tell('open-esc-menu')),
];
