import type { FlagData } from '@/simulation/countries/FlagData';

export interface ChatMessage {
  /** Localized and filled in. */
  text: string;
  type: 'system' | 'player' | 'spectator';
  username?: string;
  usernameColor?: number | null;
  country?: { flagData: FlagData } | null;
  /** On the local echo of the player's own line. */
  ignoreSound?: boolean;
}

/** The others in a game: what they say, and whom a spectator watches. */
export interface CompanyEvents {
  'chat-message': [message: ChatMessage];
  'spectator-enter-pick-mode': [];
  /** Null when the watched country is gone. */
  'spectator-country-changed': [countryId: number | null];
}
