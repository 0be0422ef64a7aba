/*
 * Scenes reach the menus from the start page, either by clicking through them or by sending an
 * event on the page's own bus. The step lists above the scenes are shared, so a change to one
 * moves the scenes that spread it. Those wrapped in `worded` are arranged anew for each language,
 * while the others stay open as the language changes.
 */
import { click, hover, scene, shown, tell, worded } from './steps';

const toScenario = [click('.scenario_row'), shown('.scenario_dialog')];
const toLibrary = [
  click('.entry.is_first'),
  click('.scenario_select_wrapper footer .menu_button'),
  shown('.scenario_browser .scenario_row'),
];
/**
 * `nth` counts from zero, so this is the third entry; one added before it would lead the lobby
 * scenes elsewhere.
 */
const toLobby = [click('.play_container .entry >> nth=2'), shown('.lobby')];
export const toHostDialog = [...toLobby, click('.lobby .create'), ...toScenario, click('.play_button')];

/** Each begins on the start page. */
export const menuScenes = [
  scene('start'),
  scene('scenarios', click('.entry.is_first'), shown('.scenario_row')),
  worded(scene('scenario', click('.entry.is_first'), ...toScenario)),
  worded(scene('difficulty', click('.entry.is_first'), ...toScenario, hover('.difficulty_picker .option'))),
  scene('library', ...toLibrary),
  scene('library-scenario', ...toLibrary, click('.scenario_browser .scenario_row'), shown('.scenario_dialog')),
  scene('load', tell('open-load-menu'), shown('.save_row')),
  worded(scene('delete-save', tell('open-load-menu'), click('.save_row .trash_button'))),
  scene('settings', tell('open-settings-menu')),
  scene('languages', tell('open-language-menu')),
  scene('credits', click('.small_print button')),
  scene('lobby', ...toLobby, shown('.lobby_card')),
  scene('join-by-id', ...toLobby, click('.lobby .by_id')),
  scene('all-games', ...toLobby, shown('.lobby_card'), click('.lobby .by_id + *')),
  scene('host', ...toHostDialog),
];
