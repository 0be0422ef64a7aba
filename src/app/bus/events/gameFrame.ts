import type { FlagData } from '@/simulation/countries/FlagData';

/** The id of the entry that stands for spectating. */
export const SPECTATE_ENTRY_ID = -1;

export interface SelectableCountryEntry {
  id: number;
  name: string;
  flagData?: FlagData;
  /** The country that a loaded game was played with. */
  recommended?: boolean;
  /** Another player holds or has reserved it. */
  taken?: boolean;
  isSpectator?: boolean;
}

/** The frame around a game: the choice of a country, the speed, the corner buttons. */
export interface GameFrameEvents {
  /** Whole seconds until the game starts. */
  'countdown-text': [countdown: { text: number }];
  'selectable-countries-data': [entries: SelectableCountryEntry[]];
  'button-country-hover': [countryId: number];
  'button-country-unhover': [];
  'button-country-selected': [countryId: number];
  'button-spectate-selected': [];
  'spectator-mode-game-started': [];

  /** 0 pauses. */
  'click-game-speed-change': [speed: number];
  'keyboard-toggle-pause': [];
  /** The player has taken the speed into his own hands: notification cards give up their slow-down. */
  'notification-speed-control-reset': [];

  'hide-game-ui': [options?: { keepDiplomacyMenu?: boolean }];
  'show-game-ui': [];
  'hide-diplomacy-menu': [];
  'close-diplomacy-menu': [];
  'show-diplomacy-menu': [];
  'toggle-stats-page': [];
  'toggle-player-list-panel': [];
}
