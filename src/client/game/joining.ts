/*
 * Brings a client from the server's start message to a world it can pick a country in. The world
 * comes first, from a saved game, from a server in this page, or rebuilt out of the message
 * itself; a save that fails to load ends the process there. After that the session's gaps are
 * filled, store, camera and country picker are set up, and a countdown runs if the start still
 * lies ahead. The methods take the ClientGame as `this`, so world, session and server clock are
 * fields of the game, shared with the other files here.
 */
import { errorText } from '@/app/formatting/errorText';
import { dispatchModEvent } from '@/app/mods/modEvents';
import { keepAcrossReload, reloadPage } from '@/app/page/reload';
import type { StartStateMessage } from '@/server/protocol/messages';
import type { GameSession, SavedGameState } from '@/server/session';
import type { Country } from '@/simulation/countries/Country';
import type { FullGameState } from '@/simulation/state/fullState';
import { rebuildWorld } from '@/simulation/state/rebuild';
import type { ClientGame } from './ClientGame';
import { findHomeland, meanCentreOf } from './firstView';

const SECOND_MS = 1000;
const SPEED_AFTER_LOADING = 2;

/** From the server's start state to a world on screen with the country picker open. */
export class Joining {
  onConnectToNewGameFromNetwork(this: ClientGame, start: StartStateMessage): void {
    // Has to come before the rest, which reads the world's start date, tick and countries. After a
    // failed load the page is reloading, so nothing more is set up.
    if (!takeOverWorld(this, start)) return;
    const { gameProcessor, gameSession, $store } = this;
    gameProcessor.applyDifficulty(start.difficulty ?? undefined);
    completeSession(gameSession, start);
    // A start message without an id leaves the one already known in place.
    this.ownSocketId = start.ownSocketId ?? this.ownSocketId;
    this.isHost = Boolean(start.isHost);
    this.serverGameState = start.gameState ?? 'select_country';
    $store.commit('mpKickVotes', []);
    $store.commit('gameStartDateMs', gameProcessor.startDateMs);
    $store.commit('gameTickCounter', gameProcessor.gameTickCounter);
    // Counts the starting month as seen, so checkAutosave waits for a change of month.
    this.rememberAutosaveMonth();
    this.updateChatGameData();
    this.updateCanKickInstantly();

    this.hideGameUi();
    this.countryController.redrawWorld();
    this.centerCameraOnCountry(gameProcessor.COUNTRIES.get(gameSession.loadedCountryId));
    this.setupSelectableCountriesMode();
    countDown(this, start.timeElapsed ?? 0);
    this.$globalEvents.$emit('hide-fullscreen-loading-bars');
    this.tutorialController?.onNewGameStarted();
    this.steamStartNewGameLobby();
    this.updateSteamRichPresence();
    dispatchModEvent('onClientGameWorldReady');
  }

  fullSyncClientGameStateFromData(this: ClientGame, state: FullGameState & { debugFullGameState?: string }): void {
    // Set only while the world is being rebuilt, so that code running meanwhile can tell a rebuild
    // from normal play.
    this.isReconstructingGameState = true;
    rebuildWorld(this.gameProcessor, state);
    this.isReconstructingGameState = false;
    this.joinedAtTick = state.gameTickCounter;
    this.$store.commit('buySellMarketPressure', { ...this.gameProcessor.resourcesProcessor.buySellMarketPressure });
    if (state.debugFullGameState) this.onFullGameStateCompare(state.debugFullGameState, true);
  }

  /** The world comes back paused and without players: the player picks a country again. */
  loadSavedGameIntoState(this: ClientGame, save: SavedGameState): void {
    // Goes first, because the steps below adjust the world that it rebuilds.
    this.fullSyncClientGameStateFromData(save);
    this.gameProcessor.setGameSpeed(0);
    this.$store.commit('speedBeforePause', SPEED_AFTER_LOADING);
    for (const country of this.gameProcessor.COUNTRIES) country._isHuman = false;
    this.armyController.loadSerializedArmyState(save.playerArmyState);
    dispatchModEvent('onClientSaveLoaded');
  }

  /** Prepares map and interface for the own or the watched country, once play begins. */
  initializeCountryInGameView(this: ClientGame): void {
    const { countryController, uiController } = this;
    countryController.commitBuildableItemsToStore();
    countryController.unhighlightOwnCountry();
    countryController.unhighlightCountry();
    uiController.updateOwnCountryDataForUi();
    uiController.onGameStart();
    countryController.onGameStart();
    countryController.onCountryNewTechSelect(this.ownCountry);
  }

  centerCameraOnCountry(this: ClientGame, country: Country | undefined): void {
    // An undefined country, or one for which no homeland is found, leaves the camera where it is.
    const homeland = country && findHomeland(this, country);
    if (!homeland) return;
    const { x, y } = meanCentreOf(homeland);
    this.camera.setPosition(x, y);
  }
}

/** False when a saved game could not be loaded; the page is then on its way back to the menu. */
function takeOverWorld(game: ClientGame, start: StartStateMessage): boolean {
  const { saveData, isSingleplayer } = game.gameSession;
  // A save wins over both other sources, in single player too.
  if (saveData) return loadSave(game, saveData);
  // With the server in this page there is nothing to rebuild, and only the store has to learn the
  // current speed.
  if (isSingleplayer || game.hasLocalServer()) game.$store.commit('gameSpeed', game.gameProcessor.gameSpeed);
  else game.fullSyncClientGameStateFromData(start);
  return true;
}

function loadSave(game: ClientGame, save: SavedGameState): boolean {
  try {
    game.loadSavedGameIntoState(save);
    return true;
  } catch (error) {
    console.error('Failed to load saved game:', error);
    // The message has to outlive the reload, which discards everything held in memory.
    keepAcrossReload('loadGameCrashError', errorText(error));
    reloadPage();
    return false;
  }
}

/** A joining client learns from the server what the host chose. What the session says already stays. */
function completeSession(session: GameSession, start: StartStateMessage): void {
  if (start.scenarioDisplayName) session.scenario ??= { displayName: start.scenarioDisplayName };
  // `??=` fills only null or undefined, so a false or an empty text that the session already holds
  // survives.
  session.difficulty ??= start.difficulty;
  session.isClientHosted ??= Boolean(start.isClientHostedGame);
  session.isPublicGame ??= Boolean(start.isPublicGame);
  session.lockCountrySelection ??= Boolean(start.lockCountrySelection);
  session.allowCustomPuppets ??= Boolean(start.allowCustomPuppets);
  session.serverName ??= start.serverName ?? '';
  session.map ??= start.mapName ?? '';
  session.startingYear ??= start.startingYear ?? null;
}

/** Keeps the session's age, and announces every second for as long as it is negative. */
function countDown(game: ClientGame, elapsedMs: number): void {
  game.serverElapsedTime = elapsedMs;
  // Time and moment of setting belong together: getHostMigrationData adds the time passed since
  // this moment to the elapsed time.
  game.serverElapsedTimeSetAt = Date.now();
  if (elapsedMs >= 0) return;
  // From -2500 the ticks give -1500, -500 and 500, shown as 2, 1 and 0. The last one also stops
  // the timer, and the clamp keeps it from showing a negative number.
  const countdownInterval = setInterval(() => {
    game.serverElapsedTime += SECOND_MS;
    game.serverElapsedTimeSetAt = Date.now();
    if (game.serverElapsedTime >= 0) clearInterval(countdownInterval);
    game.$globalEvents.$emit('countdown-text', { text: Math.round(Math.max(0, -game.serverElapsedTime) / SECOND_MS) });
  }, SECOND_MS);
}
