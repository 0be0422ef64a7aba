import type { StringTable } from '@/localisation/StringTable';
import { include } from '@/simulation/include';
import type { ClientGame } from '../game/ClientGame';
import { ArmyPanelData } from './armyPanelData';
import { CountryRecords } from './countryRecords';
import { News } from './news';
import { Notifications } from './notifications';
import { OwnCountryRecords } from './ownCountryData';

export interface UiController extends ArmyPanelData, CountryRecords, OwnCountryRecords, News, Notifications {}

/**
 * Translates from the world to the interface: simulation events become bus events and store data. It only reads
 * the world, and hands the screens plain copies.
 */
export class UiController {
  /** The value of the store's `uiUpdateCounter` from which the list is due again. */
  nextBorderingCountriesUpdate = 0;
  areFormableNationsStale = false;
  /** By country id: when its fall or its return was last in the news. */
  readonly countryCapitulationNewsLastTick = new Map<number, number>();

  constructor(readonly game: ClientGame) {
    this.followOwnCountry();
    this.followFormableNations();
    this.followNews();
    this.followNotifications();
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

include(UiController, ArmyPanelData, CountryRecords, OwnCountryRecords, News, Notifications);
