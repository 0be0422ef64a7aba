import type { FlagData } from '@/simulation/countries/FlagData';

/** A country that the chat offers for mentions. */
export interface ChatCountryEntry {
  id: number;
  name: string;
  aiName: string | null;
  playerName: string | null;
  landColor: number;
  flagData: FlagData;
}

export interface PlayerListEntry {
  socketId: number;
  playerName: string;
  countryId: number | null;
  countryName: string | null;
  flagData: FlagData | null;
  isHost: boolean;
  isDeveloper: boolean;
  isSpectator: boolean;
  isSelf: boolean;
  isDisconnected: boolean;
}

export interface KickVoteEntry {
  targetSocketId: number;
  voteCount: number;
  requiredVotes: number;
  remainingMs: number;
  /** Local time, in ms since 1970, at which the vote ends. */
  expiresAt: number;
}
