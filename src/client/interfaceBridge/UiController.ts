import type { DiplomacyMenuCountry } from '@/app/snapshots/diplomacy';
import type { StringTable } from '@/localisation/StringTable';
import type { Country } from '@/simulation/countries/Country';
import { include } from '@/simulation/foundations/include';
import { monthsToTicks } from '@/simulation/maths/time';
import type { Province } from '@/simulation/provinces/Province';
import type { ClientGame } from '../game/ClientGame';
import { watchWorld } from '../game/watchWorld';
import { ONE_TIME_HINTS } from '../tutorial/hints';
import { ArmyPanelData } from './armyPanelData';
import { CountryRecords } from './countryRecords';
import { DiplomacyMenuData } from './diplomacyMenuData';
import { findNavalInvasionThreats } from './navalInvasions';
import { News } from './news';
import { Notifications } from './notifications';
import { OwnCountryRecords } from './ownCountryData';
import { ProposalCards } from './proposalCards';
import { StoryCards } from './storyCards';

const COAST_WATCH_INTERVAL_TICKS = 10;

export interface UiController
  extends ArmyPanelData,
    CountryRecords,
    OwnCountryRecords,
    News,
    Notifications,
    DiplomacyMenuData,
    ProposalCards,
    StoryCards {}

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
  /** A country that falls and rises again and again makes the news only this often. */
  readonly countryCapitulationNewsCooldownTicks = monthsToTicks(2);
  /** The country that the diplomacy window shows, or showed last. */
  diplomacyMenuCountryData: DiplomacyMenuCountry | null = null;
  navalInvasionThreatenedProvinces: ReadonlySet<Province> = new Set();

  constructor(readonly game: ClientGame) {
    this.followOwnCountry();
    this.followFormableNations();
    this.followNews();
    this.followNotifications();
    game.$globalEvents.$onEach({
      'click-country-show-diplomacy-menu': (countryId) => this.showProvinceDiplomacyMenu(countryId),
      'get-diplomacy-evaluation': (request) => this.onGetDiplomacyEvaluation(request),
    });
    const events = watchWorld(game.gameProcessor);
    events.on('onDiplomaticProposalOffered', (proposal) => this.displayDiplomaticChoiceProposal(proposal));
    events.on('onStoryEventQueued', (story) => this.displayStoryEvent(story));
    events.on('onStoryNotification', (story) => this.displayStoryNotification(story));
    events.on('onAiEconomyRanked', (ranking) => game.$globalEvents.$emit('ai-debug-text', ranking));
    events.on('onVolunteerAgreementAdded', ({ senderCountry }) => {
      if (senderCountry.id === game.ownCountryId) game.inputManager.fireOneTimeHint(ONE_TIME_HINTS.volunteers);
    });
    events.on('onGameSpeedChanged', (speed) => game.$store.commit('gameSpeed', speed));
  }

  get strings(): StringTable {
    return this.game.$store.state.localizedStrings;
  }

  onGameStart(): void {
    this.restorePendingPopups();
  }

  /** Runs once in every frame into which server ticks fell. */
  onServerTick(): void {
    this.refreshDiplomacyMenu();
    const { ownCountry } = this.game;
    if (!ownCountry) return;
    this.updateOwnCountryDataForUi();
    this.updateArmyPanel(ownCountry);
    if (this.game.hasPassedMultipleOf(COAST_WATCH_INTERVAL_TICKS)) this.checkNavalInvasionThreat(ownCountry);
  }

  checkNavalInvasionThreat(ownCountry: Country): void {
    const { threats, threatenedProvinces } = findNavalInvasionThreats(ownCountry);
    this.navalInvasionThreatenedProvinces = threatenedProvinces;
    this.game.$globalEvents.$emit('naval-invasion-warning', threats);
  }
}

include(
  UiController,
  ArmyPanelData,
  CountryRecords,
  OwnCountryRecords,
  News,
  Notifications,
  DiplomacyMenuData,
  ProposalCards,
  StoryCards,
);
