/*
 * Lets a player pick a country or watch one, and opens the game view when both his choice and the
 * server's state allow it. The list on offer is built from a stored configuration and goes out
 * again whenever new reservations arrive. onGameStateUpdate starts the game only for somebody who
 * has a country or spectates. Until then it just remembers the server's state, which is applied
 * later, when a tick brings his country or he turns to spectating. For a spectator, ownCountry is
 * the country that he watches.
 */
import { type SelectableCountryEntry, SPECTATE_ENTRY_ID } from '@/app/bus/events/gameFrame';
import { dispatchModEvent } from '@/app/mods/modEvents';
import { analytics } from '@/app/reporting/analytics';
import { playEffect } from '@/app/sound/sound';
import {
  isServerGameState,
  type messageCodes,
  type ServerGameState,
  type ServerMessages,
} from '@/server/protocol/messages';
import { gameConfig } from '@/simulation/config/gameConfig';
import type { Country } from '@/simulation/countries/Country';
import { getLocalizedCountryName } from '@/simulation/countries/countryNaming';
import { getCountryPowerScore } from '@/simulation/countries/countryStats';
import { findByIds } from '@/simulation/foundations/values';
import type { ClientGame } from './ClientGame';
import { showFirstView } from './firstView';
import { watchWorld } from './watchWorld';

type ReservedCountries = ServerMessages[typeof messageCodes.RESERVED_COUNTRIES];

/** Choosing a country to play or to watch, and the moment at which the game starts for this player. */
export class CountryChoice {
  listenToCountryChoice(this: ClientGame): void {
    const { countryController, gameProcessor } = this;
    this.$globalEvents.$onEach({
      'button-country-hover': (countryId) => {
        const country = gameProcessor.COUNTRIES.get(countryId);
        countryController.highlightCountry(country);
        if (!country) countryController.unhighlightOwnCountry();
      },
      'button-country-unhover': () => {
        countryController.unhighlightCountry();
        const isChoosing = this.$store.state.gameState === 'select_country' && !this.isSpectator;
        if (isChoosing) countryController.highlightOwnCountry(this.ownCountryId);
      },
    });
    // A guest is told that he leads the rebels before he gets the tick in which they rise.
    watchWorld(gameProcessor).on('onTickFinished', () => {
      // ownCountryId can be set while no such country exists, and ownCountry is then null. Once a
      // tick brings the country, it is taken up here and the state that was held back is applied.
      if (this.ownCountry || !gameProcessor.COUNTRIES.get(this.ownCountryId)) return;
      this.setOwnCountry(this.ownCountryId);
      this.onGameStateUpdate(this.serverGameState);
    });
  }

  /** A loaded game offers the country that it was played with, a new one the strongest countries. */
  setupSelectableCountriesMode(this: ClientGame): void {
    const { saveData, loadedCountryId } = this.gameSession;
    // A save without a loadedCountryId gives an empty list, not the suggestions.
    this._selectableCountriesConfig = saveData
      ? { countryIds: loadedCountryId ? [loadedCountryId] : [], recommended: true }
      : { countryIds: this.computeSuggestedCountryIds(), recommended: false };
    this.emitSelectableCountriesData();
  }

  /**
   * Sorts by power, and on equal power by number of provinces. Given A with power 50 and 3
   * provinces, B with 50 and 7, and C with 80 and 1, the order is C, B, A. Countries without a
   * province are left out.
   */
  computeSuggestedCountryIds(this: ClientGame): number[] {
    return [...this.gameProcessor.COUNTRIES]
      .filter((country) => country.provinceSet.size > 0)
      .map((country) => ({
        id: country.id,
        size: country.provinceSet.size,
        power: getCountryPowerScore(country).score,
      }))
      .sort((a, b) => b.power - a.power || b.size - a.size)
      .slice(0, gameConfig.suggestedCountryCount)
      .map(({ id }) => id);
  }

  emitSelectableCountriesData(this: ClientGame): void {
    // Reservations that arrive before the list is set up have nothing to send out yet, but they
    // are stored and count once it is.
    if (!this._selectableCountriesConfig) return;
    const { countryIds, recommended } = this._selectableCountriesConfig;
    const strings = this.$store.state.localizedStrings;
    const takenIds = this.getTakenCountryIds();
    // A player who is bound to one country is offered just that one, whatever the configuration
    // holds.
    const offeredIds = this.reselectCountryId === null ? countryIds : [this.reselectCountryId];
    const entries: SelectableCountryEntry[] = findByIds(this.gameProcessor.COUNTRIES, offeredIds).map((country) => ({
      id: country.id,
      name: getLocalizedCountryName(country, strings),
      flagData: { ...country.flagData },
      recommended,
      taken: takenIds.has(country.id),
    }));
    if (this.isHost || this.reselectCountryId !== null) {
      entries.unshift({ id: SPECTATE_ENTRY_ID, name: strings.spectateCountryName, isSpectator: true });
    }
    this.$globalEvents.$emit('selectable-countries-data', entries);
  }

  getTakenCountryIds(this: ClientGame): Set<number> {
    const others = [...this.connectedPlayerMap.values()].filter((player) => player.socketId !== this.ownSocketId);
    // His own entry is skipped, so his pick does not make a country taken for himself. With 4
    // reserved, one other player on 7 and another without a country, the result is 4 and 7.
    return new Set([...this.reservedCountryIds, ...others.flatMap((player) => player.countryId ?? [])]);
  }

  onReservedCountries(this: ClientGame, { reservedCountryIds, reselectCountryId }: ReservedCountries): void {
    this.reservedCountryIds = new Set(reservedCountryIds);
    // Stored before the list goes out, because building it reads both fields. A message without a
    // reselectCountryId lifts the lock.
    this.reselectCountryId = reselectCountryId ?? null;
    this.$store.commit('isCountryReselectLocked', this.reselectCountryId !== null);
    this.emitSelectableCountriesData();
    this.countryController.markProvinceTintDirty();
  }

  canSelectCountry(this: ClientGame, country: Country | null | undefined): boolean {
    if (!country) return false;
    // Comes before the other tests, so that his own country stays selectable even if it counts as
    // human or reserved.
    if (country.id === this.ownCountryId) return true;
    if (this.reselectCountryId !== null && country.id !== this.reselectCountryId) return false;
    return !country.isHuman && !this.reservedCountryIds.has(country.id);
  }

  /** Null leaves the player without a country. */
  setOwnCountry(this: ClientGame, countryId: number | null): void {
    const { countryController } = this;
    const country = this.gameProcessor.COUNTRIES.get(countryId) ?? null;
    const isChoosing = this.$store.state.gameState === 'select_country';
    // Compared before the field is overwritten. When a tick brings the country for an id already
    // held, the event is not sent a second time.
    if (countryId !== this.ownCountryId) this.$globalEvents.$emit('own-country-changed');
    // The id is kept even if no country has it yet. The onTickFinished listener relies on that.
    this.ownCountryId = countryId;
    this.ownCountry = country;
    countryController.highlightOwnCountry(country && isChoosing ? country.id : null);
    countryController.applyCountryContainerFilters();
    countryController.markProvinceTintDirty();
    this.updateSteamRichPresence();
    this.$globalEvents.$emit('hide-new-tech-select', country);
    if (!country) return;
    this.uiController.setOwnCountry(country);
    if (!isChoosing) countryController.onCountryNewTechSelect(country);
    dispatchModEvent('onClientCountrySelected', country);
    analytics.fireEvent('Game:CountrySelected', { name: country.aiName });
  }

  onGameStateUpdate(this: ClientGame, state: ServerGameState): void {
    if (!isServerGameState(state)) return;
    // Remembered even when the next line returns. The store then keeps its former state, and the
    // two differ until the player has a country or spectates.
    this.serverGameState = state;
    if (!this.ownCountry && !this.isSpectator) return;
    // Read before the commit overwrites it. A repeated 'game_started' leaves the camera where it
    // is, but runs the steps after it again.
    const wasPlaying = this.$store.state.gameState === 'game_started';
    this.$store.commit('gameState', state);
    if (state !== 'game_started') return;
    const keepsView = wasPlaying || this.isSpectator || this.gameSession.isTutorial;
    if (this.ownCountry && !keepsView) showFirstView(this, this.ownCountry);
    this.showGameUi();
    playEffect('cinematicImpact');
    this.initializeCountryInGameView();
    dispatchModEvent('onClientGameStarted');
    if (!this.isSpectator) return;
    this.$globalEvents.$emit('spectator-mode-game-started');
    if (this.ownCountry) this.$globalEvents.$emit('spectator-country-changed', this.ownCountry.id);
  }

  enterSpectatorMode(this: ClientGame): void {
    // Has to be true before onGameStateUpdate is called below, which turns away anybody who has
    // neither a country nor this flag.
    this.isSpectator = true;
    this.$store.commit('isSpectator', true);
    this.countryController.unhighlightOwnCountry();
    this.networkCommunicator.sendSelectSpectate();
    // The server takes a fallen country from its player, but his panel still shows it.
    const wasPlaying = this.$store.state.gameState === 'game_started';
    // A fallen country is dropped, while one that still stands remains as the one he watches.
    // Without a country, the reset is made only if the game had already begun for him.
    if (this.ownCountry ? this.ownCountry.isCapitulated : wasPlaying) this.onSpectatedCountryDestroyed();
    this.updateSteamRichPresence();
    // Somebody who joins a running game without a country still has 'select_country' in the store
    // while the server says 'game_started', so his game starts here.
    const isLate = this.serverGameState === 'game_started' && this.$store.state.gameState !== 'game_started';
    if (isLate) this.onGameStateUpdate('game_started');
  }

  spectateNewCountry(this: ClientGame, countryId: number): void {
    if (this.isSpectator && this.gameProcessor.COUNTRIES.get(countryId)) watch(this, countryId);
  }

  onSpectatedCountryDestroyed(this: ClientGame): void {
    // Emptied here because setOwnCountry returns early for null, before it reaches the
    // uiController.
    this.$store.commit('ownCountryData', {});
    this.$store.commit('countriesAtWarWithIdList', []);
    this.$store.commit('countriesAlliedWithIdList', []);
    watch(this, null);
  }
}

/**
 * Moves the world, the server and this client to the same country. The event comes last, so its
 * listeners find ownCountry already changed.
 */
function watch(game: ClientGame, countryId: number | null): void {
  game.gameProcessor.spectatedCountryId = countryId;
  game.networkCommunicator.sendSpectateCountry(countryId);
  game.setOwnCountry(countryId);
  game.initializeCountryInGameView();
  game.$globalEvents.$emit('spectator-country-changed', countryId);
}
