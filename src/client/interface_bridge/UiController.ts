import type { StringTable } from '@/localisation/StringTable';
import { include } from '@/simulation/include';
import type { ClientGame } from '../game/ClientGame';
import { ArmyPanelData } from './armyPanelData';

export interface UiController extends ArmyPanelData {}

/**
 * Translates from the world to the interface: simulation events become bus events and store data. It only reads
 * the world, and hands the screens plain copies.
 */
export class UiController {
  /** The value of the store's `uiUpdateCounter` from which the list is due again. */
  nextBorderingCountriesUpdate = 0;

  constructor(readonly game: ClientGame) {
    const { events } = game.gameProcessor;
    events.on('onGameSpeedChanged', (speed) => game.$store.commit('gameSpeed', speed));
    events.on('onCountryFormed', ({ country }) => {
      if (country === game.ownCountry) this.setOwnCountry(country);
    });
    events.on('onDiplomaticActionPerformed', ({ country }) => {
      if (country !== game.ownCountry) return;
      game.$store.commit('ownlastDiplomaticActionTimes', new Map(country.lastDiplomaticActionTimes));
    });
  }

  get strings(): StringTable {
    return this.game.$store.state.localizedStrings;
  }

  /** Runs once in every frame into which server ticks fell. */
  onServerTick(): void {
    const { ownCountry } = this.game;
    if (!ownCountry) return;
    this.updateOwnCountryDataForUi();
    this.updateArmyPanel(ownCountry);
  }
}

include(UiController, ArmyPanelData);
