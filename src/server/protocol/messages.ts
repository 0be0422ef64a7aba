// What clients and the game server say to each other: a one-byte code and a payload.
import type { GameAction, GameOrder } from '@/simulation/orders/actions';
import type { FullGameState } from '@/simulation/state/fullState';

export const messageCodes = {
  JOIN_GAME: 1,
  GAME_ACTION_ORDER: 2,
  SELECT_COUNTRY: 3,
  SELECT_SPECTATE: 4,
  SELECT_SPECTATE_COUNTRY: 5,
  CHAT_MESSAGE: 10,
  SERVER_TICK: 50,
  GAME_STATE_UPDATE: 52,
  CONNECTED_PLAYERS_FULL_LIST: 53,
  CONNECTED_PLAYER_UPDATE: 54,
  CONNECTED_PLAYER_DISCONNECT: 55,
  RESERVED_COUNTRIES: 56,
  KICK_VOTE: 57,
  KICK_VOTES_UPDATE: 58,
  FULL_STATE_COMPARE: 97,
  PING: 98,
  PONG: 99,
} as const;

export const keepAliveConfig = {
  /** Ms between a host's signs of life to the relay. */
  KEEP_ALIVE_INTERVAL: 10_000,
  /** Ms of silence after which the server closes a player's connection. */
  KEEP_ALIVE_TIMEOUT: 35_000,
  /** Ms within which a player whom the relay has made the host has to announce himself. */
  TAKEOVER_TIMEOUT: 15_000,
} as const;

export type ServerGameState = FullGameState['gameState'];

export const isServerGameState = (state: unknown): state is ServerGameState =>
  state === 'select_country' || state === 'game_started';

export type JoinRequest = [displayName: string, gameToken: string | null, gameVersion: string, modHash: string | null];

export interface StartStateMessage extends FullGameState {
  ownSocketId: number;
  isHost: boolean;
  scenarioDisplayName: string;
  isPublicGame: boolean;
  lockCountrySelection: boolean;
  isClientHostedGame: boolean;
  serverName: string;
  mapName: string;
  startingYear: number | null;
  /** The comparison state, against which the joiner checks the world he has rebuilt. */
  debugFullGameState?: string;
}

export interface ServerTick {
  gameHash: number;
  gameTickCounter: number;
  actionsThisTick: GameAction[];
}

export interface ConnectedPlayerData {
  socketId: number;
  playerName: string;
  countryId: number | null;
  countryName: string | null;
  isDeveloper: boolean;
  isHost: boolean;
  isSpectator: boolean;
  /** 0 for a player who is not behind the relay. */
  relayPlayerId: number;
  /** He has left, and stays listed for a while. */
  isDisconnected?: boolean;
}

export interface KickVoteStatus {
  targetSocketId: number;
  voteCount: number;
  requiredVotes: number;
  remainingMs: number;
}

interface AboutPlayer {
  playerName: string;
  countryId: number | null;
}

export type SystemChatMessage =
  | ({ type: 'system_kick_vote'; voteCount: number; requiredVotes: number } & AboutPlayer)
  | ({ type: 'system_player_kicked' | 'system_kick_vote_failed' } & AboutPlayer)
  | { type: 'system_kick_vote_no_target' | 'system_game_ended' }
  | { type: 'system_lag'; playerName: string; daysBehind: number }
  | { type: 'system_host_migrated'; playerName: string }
  | { type: 'system_game_ending'; monthsRemaining: number }
  | { type: 'system_game_speed_changed'; gameSpeed: number };

export interface PlayerChatMessage {
  type?: undefined;
  socketId: number;
  text: string;
  isSpectator?: boolean;
}

export type ServerChatMessage = PlayerChatMessage | SystemChatMessage;

/** The payloads that a well-behaved client sends, by code. The server takes none of them on trust. */
export interface ClientMessages {
  [messageCodes.JOIN_GAME]: JoinRequest;
  [messageCodes.GAME_ACTION_ORDER]: GameOrder;
  [messageCodes.SELECT_COUNTRY]: number;
  [messageCodes.SELECT_SPECTATE]: null;
  [messageCodes.SELECT_SPECTATE_COUNTRY]: number | null;
  [messageCodes.CHAT_MESSAGE]: string;
  [messageCodes.KICK_VOTE]: number;
  [messageCodes.FULL_STATE_COMPARE]: null;
  /** The client's tick counter. */
  [messageCodes.PONG]: number;
}

/** The payloads that the server sends, by code. */
export interface ServerMessages {
  [messageCodes.JOIN_GAME]: StartStateMessage;
  [messageCodes.CHAT_MESSAGE]: ServerChatMessage;
  /** For `decodeTick`. The server's own page gets its ticks unencoded, by another way. */
  [messageCodes.SERVER_TICK]: Uint8Array;
  [messageCodes.GAME_STATE_UPDATE]: ServerGameState;
  [messageCodes.CONNECTED_PLAYERS_FULL_LIST]: Record<string, ConnectedPlayerData>;
  [messageCodes.CONNECTED_PLAYER_UPDATE]: ConnectedPlayerData;
  [messageCodes.CONNECTED_PLAYER_DISCONNECT]: { socketId: number; disconnectedPlayer: ConnectedPlayerData | null };
  [messageCodes.RESERVED_COUNTRIES]: { reservedCountryIds: number[]; reselectCountryId: number | null };
  [messageCodes.KICK_VOTES_UPDATE]: KickVoteStatus[];
  [messageCodes.FULL_STATE_COMPARE]: string;
  /** The round trip in ms as last measured. */
  [messageCodes.PING]: number;
}

export type ClientCode = keyof ClientMessages;
export type ServerCode = keyof ServerMessages;

/** What a server tells the matchmaker of its game. */
export interface MatchmakerUpdateMessage {
  playerCount: number;
  maxPlayers: number;
  /** Seconds; negative while the players choose their countries. */
  gameTime: number;
  version: string;
  gameState: ServerGameState;
  gamemode: string;
  map: string;
  scenarioName: string;
  startingYear: number | null;
  gameSpeed: number;
  serverName: string;
  isPublicGame?: boolean;
  modHash?: string | null;
  modNames?: string[];
}
