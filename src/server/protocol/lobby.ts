// What the matchmaker tells its clients.

/** Where the services answer when they stand beside the page. */
export const MATCHMAKER_PATH = '/matchmaker';
export const RELAY_PATH = '/relay';

/** Every request to the matchmaker carries this header, which no plain form on another site can send. */
export const REQUEST_MARKER_HEADER = 'x-game-req-test';

/** What a browser calls its player when it signs in, having no platform that knows him. */
export const BROWSER_DISPLAY_NAME = 'DeveloperUserWeb';

/** A longer id is that of a relay channel. */
export const MAX_JOIN_CODE_LENGTH = 16;

export interface User {
  id: string;
  name: string;
}

/** How to reach a game that the player has picked, or has accepted an invitation to. */
export interface GameAddress {
  /** "custom" for a game hosted in a player's client, else "official". */
  serverType?: string;
  relayChannelId?: string;
  ip?: string;
  ip_ssl?: string;
  joinCode?: string;
}

/** One game of the lobby. Times are ms since 1970. */
export interface LobbyServer extends GameAddress {
  version: string;
  startingYear: number | null;
  scenarioName: string;
  serverName: string;
  gameState: string;
  createdAt?: number;
  gameStartedAt?: number;
  gameSpeed?: number | null;
  playerCount: number;
  maxPlayers: number;
  modHash?: string | null;
  modNames?: string[];
}

export interface LobbyAnswer {
  /** The newest version of the game. */
  version: string;
  servers: LobbyServer[];
}
