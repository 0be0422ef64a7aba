import { gameConfig } from '@/simulation/config/gameConfig';
import { IdCollection } from '@/simulation/foundations/IdCollection';
import { include } from '@/simulation/foundations/include';
import { isRecord } from '@/simulation/foundations/values';
import type { GameProcessor } from '@/simulation/GameProcessor';
import { actionTypes } from '@/simulation/orders/actions';
import { gameVersion } from '@/simulation/version';
import { Allowance } from './Allowance';
import { type CountryReservation, CountryReservations } from './countryReservations';
import type { Cancel, ServerEnvironment } from './environment';
import { ServerGame } from './game/ServerGame';
import { JoinQueue } from './JoinQueue';
import { PingLoop } from './pingLoop';
import { validatePlayerName } from './playerNames';
import { type Closure, closures } from './protocol/closeCodes';
import { type MatchmakerUpdateMessage, messageCodes, type ServerCode, type ServerMessages } from './protocol/messages';
import { encodeSharedTickData } from './protocol/networkSchemas';
import type { GameSession } from './session';
import type { HostTransport, PlayerSocket } from './transports/Transport';

/** What a guest's choices, votes and lines may make the server send. A busy lobby of 99 uses up a small part. */
const ECHO_BYTES = { burst: 256 * 2 ** 10, perSecond: 64 * 2 ** 10 };
/** Each message also costs the host's own page something, however few are told of it. */
const MESSAGE_COST_BYTES = 2 * 2 ** 10;
/** So many times as long as the world was on the line. */
const REST_PER_WORLD = 2;
/** With the text for comparing it, a world is up to three times as long on the line. */
const MAX_MS_TO_COMPARE = 2000;
const CODES_BOUND_ELSEWHERE = new Set<number>([
  messageCodes.JOIN_GAME,
  messageCodes.GAME_ACTION_ORDER,
  messageCodes.PONG,
]);

export interface GameServer extends CountryReservations, PingLoop {}

/**
 * The authoritative end of one game: it admits players, routes their messages to the session and hands every tick
 * to the transports. It knows no wire, and leaves the pacing of ticks to a subclass.
 */
export abstract class GameServer {
  /** In order of arrival, which is the order of every broadcast. */
  readonly SOCKETS = new IdCollection<PlayerSocket>();
  readonly transports: HostTransport[] = [];
  readonly game: ServerGame;
  hostSocketId: number | null = null;

  readonly _countryReservations = new Map<string, CountryReservation>();
  readonly _bannedAccountIds = new Set<string>();
  _cancelPingLoop: Cancel | null = null;
  _isDestroyed = false;
  readonly _joinQueue = new JoinQueue();
  /** How long the last world was on the host's line. */
  private _lastWorldMs: number;
  /** All that the transports have sent over a wire. What goes to many counts once for each. */
  sentBytes = 0;

  constructor(
    readonly gameSession: GameSession,
    gameProcessor: GameProcessor,
    readonly environment: ServerEnvironment,
  ) {
    this.game = new ServerGame(this, this.SOCKETS, gameProcessor, gameSession);
    // Before the first world nobody waits for ticks, unless the game was taken over with its guests.
    this._lastWorldMs = gameSession.isHostMigration ? Infinity : 0;
  }

  abstract setGameLoopSpeed(tickTimeMs: number): void;

  /** The id under which a player's country is held for him. */
  getSocketUserId(_socket: PlayerSocket): string | null {
    return null;
  }

  /** The id under which a player votes and is banned. */
  getSocketAccountId(_socket: PlayerSocket): string | null {
    return null;
  }

  getModHash(): string | null {
    return null;
  }

  addSocket(socket: PlayerSocket): void {
    socket.lastMessageDate = this.environment.now();
    this.SOCKETS.add(socket);
  }

  removeSocket(socket: PlayerSocket): void {
    this.SOCKETS.remove(socket);
    this._joinQueue.sockets.delete(socket);
  }

  sendData<Code extends ServerCode>(socket: PlayerSocket, code: Code, payload: ServerMessages[Code]): void {
    socket.transport.send(socket, code, payload);
  }

  /** For what everybody may hear. A transport that can reach all of its players at once does so. */
  broadcastData<Code extends ServerCode>(
    receivers: Iterable<PlayerSocket>,
    code: Code,
    payload: ServerMessages[Code],
  ): void {
    const told = new Set<HostTransport>();
    for (const socket of receivers) {
      const { transport } = socket;
      if (!transport.broadcast) this.sendData(socket, code, payload);
      else if (!told.has(transport)) transport.broadcast(code, payload);
      told.add(transport);
    }
  }

  measureSending(act: () => void): number {
    const sentBefore = this.sentBytes;
    act();
    return this.sentBytes - sentBefore;
  }

  closeSocket(socket: PlayerSocket, { code, reason }: Closure): void {
    socket.transport.disconnectSocket?.(socket, code, reason);
  }

  /** A guest whose messages have made the server send too much is not listened to until he has rested. */
  onPlayerMessage(socket: PlayerSocket, code: number, payload: unknown): void {
    if (!socket.isClientGameLoaded && code !== messageCodes.JOIN_GAME) return;
    const now = this.environment.now();
    socket.lastMessageDate = now;
    if (socket.id === this.hostSocketId || CODES_BOUND_ELSEWHERE.has(code)) {
      this.handlePlayerMessage(socket, code, payload);
      return;
    }
    socket.echo ??= new Allowance(ECHO_BYTES);
    if (socket.echo.isOverdrawn(now)) return;
    const sentBytes = this.measureSending(() => this.handlePlayerMessage(socket, code, payload));
    socket.echo.charge(now, sentBytes + MESSAGE_COST_BYTES);
  }

  /** A message that does not fit is dropped without an answer. */
  private handlePlayerMessage(socket: PlayerSocket, code: number, payload: unknown): unknown {
    const { game } = this;
    const isHost = socket.id === this.hostSocketId;
    switch (code) {
      case messageCodes.JOIN_GAME:
        return this.onPlayerConnected(socket, payload);
      case messageCodes.GAME_ACTION_ORDER:
        if (!isHost && isRecord(payload) && payload.type === actionTypes.SET_GAME_SPEED) return;
        return game.handleNewGameAction(socket, payload);
      case messageCodes.SELECT_COUNTRY:
        return this.maySelectCountry(socket, payload) && game.handleSelectCountry(socket, payload);
      case messageCodes.SELECT_SPECTATE:
        return (isHost || game.isGameStarted) && game.handleSelectSpectate(socket);
      case messageCodes.SELECT_SPECTATE_COUNTRY:
        return game.handleSpectateCountry(socket, payload);
      case messageCodes.CHAT_MESSAGE:
        return game.handleNewChatMessage(socket, payload);
      case messageCodes.KICK_VOTE:
        return game.handleKickVote(socket, payload);
      case messageCodes.PONG:
        this.onPong(socket);
        return game.handleClientTickReport(socket, payload);
    }
  }

  onPlayerConnected(socket: PlayerSocket, request: unknown): void {
    if (socket.isClientGameLoaded || this._joinQueue.sockets.has(socket)) return;
    const [name, , version, modHash = null]: unknown[] = Array.isArray(request) ? request : [];
    if (version !== gameVersion) this.closeSocket(socket, closures.versionMismatch);
    else if (modHash !== this.getModHash()) this.closeSocket(socket, closures.differentMods);
    else if (this.isPlayerBanned(socket)) this.kick(socket);
    else {
      socket.playerName = socket.userName ?? validatePlayerName(name);
      if (socket.id === this.hostSocketId) this.welcome(socket);
      else if (this._joinQueue.add(socket, this.getSocketAccountId(socket), this.environment.now()))
        this.welcomeNextGuest();
      else this.closeSocket(socket, closures.tooManyJoins);
    }
  }

  /** It is the host's own client that puts a saved game into the world, on his join reply: guests wait for that. */
  welcomeNextGuest(): void {
    const guest = this.game.isWorldReady && this._joinQueue.takeNext(this.environment.now());
    if (guest) this.welcome(guest);
  }

  /** False while the ticks of a running game might have to wait for long behind the text for comparing two worlds. */
  canSendComparison({ transport }: PlayerSocket): boolean {
    return !transport.afterSending || !this.game.isGameStarted || this._lastWorldMs < MAX_MS_TO_COMPARE;
  }

  private welcome(socket: PlayerSocket): void {
    const world = this.game.getClientConnectionGameStateData(socket);
    const sentBytes = this.measureSending(() => this.sendData(socket, messageCodes.JOIN_GAME, world));
    this._joinQueue.charge(sentBytes, this.environment.now());
    socket.isClientGameLoaded = true;
    this.game.onSocketConnection(socket);
    this.restorePlayerCountry(socket);
    this.broadcastReservedCountries();
    if (this.game.kickVotes.size > 0) this.game.broadcastKickVotes();
    this.restAfterWorld(socket.transport);
  }

  /** On a slow line the ticks wait for seconds behind a world, and then need the line for themselves. */
  private restAfterWorld(transport: HostTransport): void {
    if (!transport.afterSending) return;
    const sentAt = this.environment.now();
    this._joinQueue.restsUntil = Infinity;
    transport.afterSending((isLost) => {
      const now = this.environment.now();
      if (!isLost) this._lastWorldMs = now - sentAt;
      const hasTicks = this.game.isGameStarted && !isLost;
      this._joinQueue.restsUntil = hasTicks ? now + REST_PER_WORLD * (now - sentAt) : now;
      this.welcomeNextGuest();
    });
  }

  onPlayerDisconnected(socket: PlayerSocket): void {
    if (socket.country && !socket.isKicked) {
      this.onPlayerLostCountry(socket, socket.country.id);
      this._joinQueue.letGoFirst(this.getSocketAccountId(socket));
    }
    this.game.onSocketClose(socket);
    this.removeSocket(socket);
    this.game.withdrawBallots(socket);
  }

  banPlayer(accountId: string | null, socketId: number): void {
    if (accountId !== null) this._bannedAccountIds.add(accountId);
    for (const socket of this.SOCKETS) {
      if (accountId === null ? socket.id === socketId : this.getSocketAccountId(socket) === accountId)
        this.kick(socket);
    }
    if (accountId === null || !this._countryReservations.has(accountId)) return;
    this.releaseCountryReservation(accountId);
    this.broadcastReservedCountries();
  }

  isPlayerBanned(socket: PlayerSocket): boolean {
    const accountId = this.getSocketAccountId(socket);
    return accountId !== null && this._bannedAccountIds.has(accountId);
  }

  private kick(socket: PlayerSocket): void {
    socket.isKicked = true;
    this.closeSocket(socket, closures.kicked);
  }

  /** The session's clock counts ticks, not real time: the step is the same at every speed. */
  runServerTick(): void {
    this.welcomeNextGuest();
    this.game.update(gameConfig.updateTick);
    if (!this.game.isGameStarted) return;
    this.game.preNetworkTick();
    this.broadcastTick();
    this.game.postNetworkTick();
  }

  broadcastTick(): void {
    const tick = this.game.getActionsDataForAllClients();
    let bytes: Uint8Array | undefined;
    const encodeOnce = () => (bytes ??= encodeSharedTickData(tick));
    for (const transport of this.transports) transport.broadcastTick(this, tick, encodeOnce);
  }

  getMatchmakerUpdateMessage(): MatchmakerUpdateMessage {
    const { game } = this;
    return {
      playerCount: this.SOCKETS.getCount(),
      maxPlayers: gameConfig.maxGameInstancePlayerCount,
      gameTime: game.getElapsedGameTimeSeconds(),
      version: gameVersion,
      gameState: game.gameState,
      gamemode: game.gamemode,
      map: game.mapName,
      scenarioName: game.scenarioName,
      startingYear: game.startingYear,
      gameSpeed: game.gameProcessor.gameSpeed,
      serverName: this.gameSession.serverName ?? '',
    };
  }

  destroy(): void {
    this._isDestroyed = true;
    for (const userId of this._countryReservations.keys()) this.releaseCountryReservation(userId);
    this.stopPingLoop();
    for (const transport of this.transports) transport.destroy();
  }
}

include(GameServer, CountryReservations, PingLoop);
