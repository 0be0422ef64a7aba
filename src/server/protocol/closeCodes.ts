/** Why a connection was closed. The codes from 4000 up are the game's own. */
export const DisconnectCode = {
  NORMAL: 1000,
  LOST: 1006,
  BAD_DATA: 4013,
  INVALID_LOGIN: 4015,
  ALREADY_IN_GAME: 4016,
  TIMED_OUT: 4017,
  VERSION_MISMATCH: 4018,
  KICKED: 4019,
  MODS_NOT_ALLOWED: 4020,
  DIFFERENT_MODS: 4021,
  HOST_DISCONNECTED: 4600,
  RELAY_GAME_NOT_FOUND: 4601,
  RELAY_GAME_FULL: 4602,
  RELAY_TOO_MANY_GAMES: 4603,
  RELAY_ALREADY_IN_GAME: 4607,
  RELAY_TIMED_OUT: 4608,
} as const;

/**
 * The WebSocket standard leaves 4000 to 4999 to applications, so KICKED (4019) passes, while
 * NORMAL (1000) and LOST (1006) do not. The integer check turns away fractions such as 4000.5,
 * which the range alone would let through.
 */
export const isOwnCloseCode = (code: number) => Number.isInteger(code) && code >= 4000 && code <= 4999;

/**
 * Both tables below are checked against this shape with satisfies, while as const keeps their
 * exact codes and texts as types.
 */
export interface Closure {
  /**
   * Not unique to one cause: BAD_DATA stands for bad data, too many orders, too many joins and, at
   * the relay, too much data. Only the reason tells these apart.
   */
  code: number;
  /**
   * Has to stay short, as a close frame has room for no more than 123 bytes of UTF-8 here.
   */
  reason: string;
}

/** The ways in which a game server closes a player's connection. */
export const closures = {
  badData: { code: DisconnectCode.BAD_DATA, reason: 'Bad data' },
  tooManyOrders: { code: DisconnectCode.BAD_DATA, reason: 'Too many orders' },
  tooManyJoins: { code: DisconnectCode.BAD_DATA, reason: 'Joined too often' },
  timedOut: { code: DisconnectCode.TIMED_OUT, reason: 'Connection timed out' },
  versionMismatch: { code: DisconnectCode.VERSION_MISMATCH, reason: 'Version mismatch' },
  kicked: { code: DisconnectCode.KICKED, reason: 'Kicked from the game' },
  differentMods: { code: DisconnectCode.DIFFERENT_MODS, reason: 'Different mods' },
  hostDisconnected: { code: DisconnectCode.HOST_DISCONNECTED, reason: 'Host disconnected' },
} as const satisfies Record<string, Closure>;

/** The ways in which the relay closes a connection of its own accord. */
export const relayClosures = {
  invalidLogin: { code: DisconnectCode.INVALID_LOGIN, reason: 'Invalid login' },
  tooMuchData: { code: DisconnectCode.BAD_DATA, reason: 'Too much data' },
  gameNotFound: { code: DisconnectCode.RELAY_GAME_NOT_FOUND, reason: 'Game not found' },
  gameFull: { code: DisconnectCode.RELAY_GAME_FULL, reason: 'The game is full' },
  tooManyGames: { code: DisconnectCode.RELAY_TOO_MANY_GAMES, reason: 'Too many games' },
  alreadyInGame: { code: DisconnectCode.RELAY_ALREADY_IN_GAME, reason: 'Already in game' },
  timedOut: { code: DisconnectCode.RELAY_TIMED_OUT, reason: 'Connection timed out' },
} as const satisfies Record<string, Closure>;
