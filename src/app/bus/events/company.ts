import type { FlagData } from '@/simulation/countries/FlagData';
import type { CountryStatsRow } from '../../snapshots/statistics';

export interface ChatMessage {
  /** Localized and filled in. */
  text: string;
  type: 'system' | 'player' | 'spectator';
  username?: string;
  usernameColor?: number | string | null;
  country?: { flagData: FlagData } | null;
  /** On the local echo of the player's own line. */
  ignoreSound?: boolean;
}

/** The others in a game: what they say, how they fare, and whom a spectator watches. */
export interface CompanyEvents {
  'chat-message': [message: ChatMessage];
  'send-chat-message': [text: string];
  'focus-chat-with-mention': [countryId: number];
  'request-player-list-data': [];
  'player-list-kick-vote': [targetSocketId: number];
  /** Answered with the next event before the emit returns. */
  'request-stats-countries-data': [];
  'stats-countries-data': [rows: CountryStatsRow[]];
  'spectator-enter-pick-mode': [];
  /** Null when the watched country is gone. */
  'spectator-country-changed': [countryId: number | null];
}
