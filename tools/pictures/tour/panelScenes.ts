/*
 * Stages one game with a battle in it and opens its panels there, one scene after another.
 * `stageCampaign` comes first and leaves a paused game whose ticks do nothing but carry out
 * orders. Scenes then get to their panels by clicks, by events on the bus, or by writing straight
 * into the store. They share that game, so a step that changes more than `closeOverlays` can close
 * needs its counterpart in `tidyGame`, or the next scene starts with the leftovers.
 */
import type { Page } from 'playwright-core';
import type { Lesson } from '@/app/snapshots/tutorial';
import { clips } from '@/client/tutorial/TutorialStep';
import { TABS } from '@/ui/hud/build/tabs';
import { clearCards, crowdTheScreen, offerTechnologies, showStory } from '../../../e2e/support/cards';
import { clearTheField, deploy, march, pauseOverFirstBattle, queueOrders, startWar } from '../../../e2e/support/forces';
import { countryIds, setSpeed } from '../../../e2e/support/game';
import { click, closeOverlays, hover, inTurn, type Step, scene, shown, tell, worded } from './steps';

const { france, germany, poland } = countryIds;

/** By no word: the page speaks the language of the last scene. */
async function formArmyAgainst(page: Page, countryId: number): Promise<void> {
  // `click` only builds a step; the second pair of brackets runs it on this page.
  await click('.army_button')(page);
  await page.locator('.new_army_button').first().dispatchEvent('contextmenu');
  await click('.target_button')(page);
  // Stands in for choosing the target on the map: the event carries the same country data that the
  // interface controller makes. An id without a country sends no event, but the selection is still
  // cleared.
  await page.evaluate((id) => {
    const { clientGame, globalEvents } = window.kestrovaTest;
    const country = clientGame.gameProcessor.COUNTRIES.get(id);
    if (country)
      globalEvents.$emit('army-country-selected', { countryData: clientGame.uiController.getCountryUiData(country) });
    clientGame.inputManager.unselectEverything(true);
  }, countryId);
}

/** Orders are still carried out. The cards set a paused game going, which in eleven languages would end the battle. */
const stopTime: Step = (page) =>
  page.evaluate(() => {
    // The replacement stays for the rest of this game, as nothing here puts the old `onTick` back.
    // What must happen by itself, such as marching or fighting, has to be over before this step
    // runs.
    const { gameProcessor } = window.kestrovaTest.clientGame;
    gameProcessor.onTick = (actions) => gameProcessor.processActions(actions);
  });

/** A war with a battle under way, an army that fights it, and orders in the queue. Returns with the game paused. */
export async function stageCampaign(page: Page): Promise<void> {
  // The order matters: an empty field, then the war, then the defenders of Trier, and only then
  // the march against them.
  await clearTheField(page);
  await startWar(page, france, germany);
  await deploy(page, germany, 'Trier', { infantry: 5, antiTank: 1, antiAir: 1 });
  await deploy(page, france, 'Paris', { infantry: 4, tank: 2, fighter: 2 });
  // The inner `deploy` is awaited first, and the units it returns are the ones that march. The
  // troops in Paris get no such order and stay behind.
  await march(page, france, await deploy(page, france, 'Metz', { infantry: 6, artillery: 2, tank: 3 }), 'Trier');
  await queueOrders(page, 'Paris', ['infantry', 'artillery', 'airport']);
  await setSpeed(page, 3);
  await pauseOverFirstBattle(page);
  await clearCards(page);
  // The army is formed after the cards are cleared, since its buttons are clicked for real and a
  // card on top could take the click.
  await formArmyAgainst(page, germany);
  // Comes last, because the battle above could not begin without full ticks.
  await stopTime(page);
}

const openBattle: Step = (page) =>
  page.evaluate(() => {
    // Takes the first battle there is. With none, this step still succeeds, and it is the scene's
    // wait for `.battle_info_wrapper` that fails.
    const { clientGame } = window.kestrovaTest;
    const [battle] = clientGame.gameProcessor.BATTLES;
    if (battle) clientGame.battleSpritesController.view(battle);
  });

/** The panels of a game with others, in a game that has none. */
export const setCompany =
  (hasCompany: boolean): Step =>
  (page) =>
    page.evaluate((wanted) => {
      const { store, clientGame } = window.kestrovaTest;
      // Copies the session and changes one field, so the rest of it stays as the running game set
      // it.
      store.commit('gameSession', { ...clientGame.gameSession, isSingleplayer: !wanted });
      // Spreading `COUNTRIES` gives the countries themselves, not pairs as a `Map` would. The
      // first five become players, so that the list shows its different marks: index 0 is oneself,
      // 1 the host, 2 a developer, 4 has left, and 3 is an ordinary player.
      const players = [...clientGame.gameProcessor.COUNTRIES].slice(0, 5).map(({ id, name, flagData }, index) => ({
        socketId: index,
        playerName: `Player ${id}`,
        countryId: id,
        countryName: name,
        flagData,
        isSelf: index === 0,
        isHost: index === 1,
        isDeveloper: index === 2,
        isSpectator: false,
        isDisconnected: index === 4,
      }));
      // The list is committed for `false` too; in that case only `isSingleplayer` tells the page
      // that there is no company.
      store.commit('mpPlayers', players);
    }, hasCompany);

const spectate =
  (isSpectator: boolean): Step =>
  (page) =>
    page.evaluate((wanted) => window.kestrovaTest.store.commit('isSpectator', wanted), isSpectator);

const showLesson =
  (lesson: Lesson | null): Step =>
  (page) =>
    page.evaluate((wanted) => {
      // A lesson is shown as already completed. `null` takes back both values, as `tidyGame` does
      // between scenes.
      window.kestrovaTest.store.commit('tutorialStep', wanted);
      window.kestrovaTest.store.commit('tutorialStepCompleted', wanted !== null);
    }, lesson);

/** Takes back what a scene has staged and Escape does not close. */
export const tidyGame = inTurn(
  closeOverlays,
  showLesson(null),
  clearCards,
  (page) => setSpeed(page, 0),
  tell('close-battle-info'),
  setCompany(false),
  spectate(false),
  (page) => page.evaluate(() => window.kestrovaTest.clientGame.inputManager.unselectEverything(true)),
);

const openTab = (tab: string) => click(`[data-tab="${tab}"]`);
const toDiplomacy = [tell('click-country-show-diplomacy-menu', poland), shown('.action_button')];
/**
 * Counts only the actions that can be used, and a negative index counts from the end. With six of
 * them, the indices 0, 1, 2, -2 and -1 open the first, second, third, fifth and sixth. With four,
 * -2 is the third again, so two pictures show the same action.
 */
const usableAction = (index: number) => click(`.action_button[aria-disabled="false"] >> nth=${index}`);
const toPuppet = tell('open-custom-puppet-panel');
/**
 * Clicks the first army in the column; scenes about selected units start from it.
 */
const selectArmy = click('.army_column .army_name');
const chatLine = { type: 'player', username: '👑[Poland]', text: 'Hold the river until spring, and we will come.' };

/** Before a country is chosen. */
export const countriesScene = worded(
  scene('countries', (page) => page.evaluate(() => window.kestrovaTest.clientGame.emitSelectableCountriesData())),
);

const reportWars: Step = (page) =>
  page.evaluate(
    (enemies) => {
      // The player's own country is the target of each declaration, and without one no news is
      // sent.
      const { uiController, gameProcessor, ownCountry: target } = window.kestrovaTest.clientGame;
      // An id that has no country becomes an empty list, which `flatMap` drops, so the remaining
      // enemies are still reported.
      for (const actor of enemies.flatMap((id) => gameProcessor.COUNTRIES.get(id) ?? []))
        if (target) uiController.emitNewsMessage({ icon: 'atwar', textKey: 'newsDeclaredWar', actor, target });
    },
    [germany, poland, countryIds.usa],
  );

/** Each begins in the game of `stageCampaign`, with nothing open. */
export const panelScenes = [
  worded(scene('game', reportWars)),
  worded(scene('resource', hover('.resource_counter'))),
  ...TABS.map((tab) => scene(tab, openTab(tab), (page) => page.mouse.move(0, 0))),
  worded(scene('unit-card', openTab('units'), hover('.build_item'))),
  worded(scene('nation-card', openTab('nations'), hover('.nation_button'))),
  scene('reform', openTab('ideology'), click('.ideology_button')),
  scene('selection', selectArmy, shown('.selected_units_panel')),
  worded(scene('disband', selectArmy, click('.selected_unit .trash_button'))),
  scene('army-target', click('.target_flag'), shown('.army_hint')),
  worded(scene('diplomacy', ...toDiplomacy)),
  ...[0, 1, 2, -2, -1].map((index, turn) =>
    worded(scene(`diplomacy-${turn + 1}`, ...toDiplomacy, usableAction(index))),
  ),
  worded(scene('battle', openBattle, shown('.battle_info_wrapper'))),
  scene('search', tell('toggle-province-search-menu', [{ value: 1, label: 'Paris' }])),
  worded(scene('puppet', toPuppet)),
  scene(
    'picking',
    toPuppet,
    click('.puppet_form .menu_button'),
    tell('custom-puppet-provinces-updated', [...Array(999).keys()]),
  ),
  worded(scene('flag', toPuppet, click('.puppet_flag'))),
  worded(scene('statistics', click('.stats_button_game'), shown('.stats_names'))),
  scene('technologies', offerTechnologies, shown('.tech_menu')),
  worded(scene('cards', crowdTheScreen)),
  scene('tutorial', showLesson({ id: 'explainEconomicBuildings' })),
  scene('tutorial-clip', showLesson({ id: 'explainEconomicTab', ...clips('openEconomyTab', 'explainEconomicTab') })),
  scene('story', (page) => showStory(page, 10)),
  scene('pause', tell('open-esc-menu')),
  scene('save', tell('open-save-menu'), shown('.save_row')),
  scene('chat', setCompany(true), shown('.chatbox'), tell('chat-message', chatLine), click('.chat_input_area')),
  scene('players', setCompany(true), click('.player_list_button_game')),
  scene('spectator', spectate(true)),
];

/** Nothing takes it back, so it comes last. */
export const defeatScene = scene(
  'defeat',
  tell('player-country-destroyed', {
    stats: { troopsKilled: 120_000, troopsDied: 340_000, battlesWon: 12, battlesLost: 31 },
    gameStartTick: 0,
    gameEndTick: 9000,
  }),
);
