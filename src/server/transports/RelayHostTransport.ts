/*
 * Links the game server to its remote players over one relay socket. Game frames go to the server
 * by player id, while control frames register the channel, add and remove players, and answer
 * pings. The constructor opens a line or adopts one from a takeover, and both ways lead to a
 * registered channel, which starts the pings to relay and matchmaker. When the line closes, the
 * players are dropped, and the transport then either retires for good or connects again after a
 * delay.
 */
import { gameConfig } from '@/simulation/config/gameConfig';
import type { Cancel } from '../environment';
import type { GameServer } from '../GameServer';
import type { Auth } from '../online/auth';
import { MatchmakerRefusal } from '../online/matchmakerRequest';
import { serverEndpoints } from '../online/serverEndpoints';
import { type Closure, closures, DisconnectCode, relayClosures } from '../protocol/closeCodes';
import { decodeClientMessage, encodeServerMessage } from '../protocol/envelopes';
import { keepAliveConfig, messageCodes, type ServerCode } from '../protocol/messages';
import {
  ADDRESSED_HEADER_BYTES,
  addressedFrame,
  type ControlMessage,
  decodeControl,
  encodeControl,
  isGameFrame,
  readPlayerId,
  relayMessageTypes,
} from '../protocol/relayFrames';
import type { RelayTakeover } from './RelayClientTransport';
import { socketIds } from './socketIds';
import { isOpen, listenForFrames, openSocket, sendIfOpen } from './sockets';
import type { HostTransport, PlayerSocket } from './Transport';

const RECONNECT_DELAY_MS = 3000;
/** A guest is taking over. Most need less than a second. */
const TAKEOVER_DELAY_MS = 1000;
/** The relay answers every sign of life. That, unlike a guest's word, shows that the host's own words get there. */
const ANSWER_PATIENCE_MS = 5000;
const NOT_THE_HOST_STATUS = 403;

/** The host's one socket to the relay, behind which all other players are. It also keeps the game in the lobby. */
export class RelayHostTransport implements HostTransport {
  /**
   * Kept when the line is lost, so that the next registration can name the former channel.
   */
  relayChannelId: string | null = null;
  private relayWs: WebSocket | null = null;
  /** By relay player id, in order of arrival. */
  private readonly relayPlayerMap = new Map<number, PlayerSocket>();
  /**
   * Goes up by one with each report and is not reset by a reconnection.
   */
  private matchmakerIncrement = 1;
  private cancelMatchmakerPing: Cancel | null = null;
  private cancelRelayPing: Cancel | null = null;
  /** When the first sign of life was sent that still has no answer. */
  private unansweredSince: number | null = null;
  /** One for each sign of life that has no answer yet, in their order. */
  private readonly answerListeners: ((isLost: boolean) => void)[] = [];
  /**
   * True from the loss of a line until the next registration.
   */
  private isReconnecting = false;
  /** The line on which the relay made this player the host. By closing it, it gives the game back to the former one. */
  private promotionWs?: WebSocket;
  private destroyed = false;

  constructor(
    private readonly gameServer: GameServer,
    private readonly auth: Auth,
    private readonly hostNameProvider: () => string,
    private readonly onRegistered: (channelId: string) => void,
    private readonly onRelayStatusChange: (isConnected: boolean) => void,
    private readonly onReplaced: (closure: Closure) => void,
    takeover?: RelayTakeover,
  ) {
    if (takeover) this.adoptRelayConnection(takeover);
    else this.connectToRelay();
  }

  /**
   * With a ping unanswered since 10,000 ms, this turns true after 15,000. Signs of life sent
   * through `afterSending` do not start the clock; only the regular ping does.
   */
  get isDeaf(): boolean {
    const { unansweredSince } = this;
    return unansweredSince !== null && this.gameServer.environment.now() - unansweredSince > ANSWER_PATIENCE_MS;
  }

  send({ relayPlayerId }: PlayerSocket, code: ServerCode, payload: unknown): void {
    if (relayPlayerId && this.relayPlayerMap.has(relayPlayerId)) this.sendGameMessage(relayPlayerId, code, payload);
  }

  broadcast(code: ServerCode, payload: unknown): void {
    const { size } = this.relayPlayerMap;
    // One frame serves all players. Their number goes along only for the count of bytes.
    if (size > 0) this.sendGameMessage(relayMessageTypes.BROADCAST_TO_ALL_PLAYERS_ID, code, payload, size);
  }

  broadcastTick(_server: unknown, _tick: unknown, encodeOnce: () => Uint8Array): void {
    // The tick is not even encoded when nobody is there to get it.
    if (this.relayPlayerMap.size > 0) this.broadcast(messageCodes.SERVER_TICK, encodeOnce());
  }

  disconnectSocket({ relayPlayerId: playerId }: PlayerSocket, reasonCode: number, message: string): void {
    if (!playerId || !this.relayPlayerMap.has(playerId)) return;
    this.sendControl({ type: relayMessageTypes.KICK_PLAYER, playerId, reasonCode, message });
    // Removed at once, without waiting for the relay. If the relay reports the leaving later,
    // nobody is found and nothing happens.
    this.onPlayerDisconnected(playerId);
  }

  /**
   * Answers come in the order of the pings, so the answer to this one shows that the relay has got
   * what was sent before it. Without an open line, `run` hears of the loss at once.
   */
  afterSending(run: (isLost: boolean) => void): void {
    this.sendSignOfLife(run);
  }

  destroy(): void {
    // Set before the socket closes, so that its close event still drops the players and tells the
    // listeners but starts no reconnection.
    this.destroyed = true;
    this.cancelMatchmakerPing?.();
    this.cancelRelayPing?.();
    this.relayWs?.close();
  }

  private connectToRelay(): void {
    // The timer of a reconnection is not cancelled by `destroy`, so it may still end up here.
    if (this.destroyed) return;
    const ws = openSocket(serverEndpoints.production.relayUrl);
    ws.addEventListener('open', () => {
      const former = this.relayChannelId && { channelId: this.relayChannelId };
      this.sendControl({ type: relayMessageTypes.REGISTER_HOST, token: this.auth.getGameToken(), ...former });
    });
    this.listenToRelay(ws);
  }

  private adoptRelayConnection({ ws, channelId, playerIds, ...accounts }: RelayTakeover): void {
    // Comes first, because it sets the socket over which the sign of life goes out.
    this.listenToRelay(ws);
    this.promotionWs = ws;
    // The relay holds the players' frames back until it hears this.
    this.sendSignOfLife();
    for (const [index, playerId] of playerIds.entries())
      this.onPlayerConnected(playerId, true, accounts.playerUserIds?.[index], accounts.playerUserNames?.[index]);
    // Comes last, because it sends the first report to the matchmaker, which should find the
    // players already added.
    this.onChannelRegistered(channelId);
  }

  private listenToRelay(ws: WebSocket): void {
    this.relayWs = ws;
    // Each handler checks that its socket is still the current one, so late events of an abandoned
    // line cannot disturb its successor.
    listenForFrames(ws, (frame) => ws === this.relayWs && this.onRelayMessage(frame));
    ws.addEventListener('error', (event) => this.destroyed || console.error('Relay connection error:', event));
    ws.addEventListener('close', (closure) => ws === this.relayWs && this.onRelayClosed(closure));
  }

  /** Not every system tells the page that its address has changed. The socket then seems open for many minutes. */
  private abandonDeadLine(): void {
    this.relayWs?.close();
    // Cleared before the closing is handled. The socket's own close event is then ignored when it
    // comes, and would otherwise start a second reconnection. It also keeps this closing from
    // being taken for a revoked promotion.
    this.relayWs = null;
    this.onRelayClosed(closures.hostDisconnected);
  }

  /** The players are not carried over, and the next channel has another id. */
  private onRelayClosed({ code }: Closure): void {
    // The relay has given the game to a guest, and says so now or on our return. This copy would split it in two.
    const hasHeir = [...this.relayPlayerMap.values()].some(({ isClientGameLoaded }) => isClientGameLoaded);
    const isRevoked = code === DisconnectCode.HOST_DISCONNECTED && this.relayWs === this.promotionWs;
    // A relay timeout means replacement if a guest had loaded the game, or if this host was
    // already trying to return. With no such guest and no earlier loss, the host simply connects
    // again.
    const isReplaced = isRevoked || (code === DisconnectCode.RELAY_TIMED_OUT && (hasHeir || this.isReconnecting));
    // Must follow the search for an heir, which reads the map that this loop empties. The keys are
    // copied because each call deletes one.
    for (const playerId of [...this.relayPlayerMap.keys()]) this.onPlayerDisconnected(playerId);
    // The list is emptied, so that answers on the next line are not matched with listeners of this
    // one.
    for (const run of this.answerListeners.splice(0)) run(true);
    if (this.destroyed) return;
    if (isReplaced) {
      this.destroy();
      this.onReplaced(relayClosures.timedOut);
      return;
    }
    console.warn('Relay connection lost, attempting reconnect...');
    if (code === DisconnectCode.INVALID_LOGIN)
      this.auth.replaceToken(this.auth.getGameToken()).catch((error) => console.warn('Signing in anew failed:', error));
    this.isReconnecting = true;
    this.onRelayStatusChange(false);
    const delayMs = code === DisconnectCode.HOST_DISCONNECTED ? TAKEOVER_DELAY_MS : RECONNECT_DELAY_MS;
    this.gameServer.environment.after(delayMs, () => this.connectToRelay());
  }

  private onRelayMessage(frame: Uint8Array): void {
    if (isGameFrame(frame)) {
      this.onGameMessage(readPlayerId(frame), frame.subarray(ADDRESSED_HEADER_BYTES));
      return;
    }
    // Which fields are filled depends on the type, so they are converted only once that is known.
    const { type, channelId, playerId, userId, userName } = decodeControl(frame);
    if (type === relayMessageTypes.HOST_PING) this.onAnswer();
    else if (type === relayMessageTypes.REGISTER_HOST) this.onChannelRegistered(String(channelId));
    else if (type === relayMessageTypes.PLAYER_CONNECTED)
      this.onPlayerConnected(Number(playerId), false, userId, userName);
    else if (type === relayMessageTypes.PLAYER_DISCONNECTED) this.onPlayerDisconnected(Number(playerId));
  }

  private onChannelRegistered(channelId: string): void {
    // Pings left unanswered on an earlier line say nothing about this one.
    this.unansweredSince = null;
    this.relayChannelId = channelId;
    this.isReconnecting = false;
    this.onRegistered(channelId);
    this.onRelayStatusChange(true);
    this.startMatchmakerPing();
    this.startRelayPing();
  }

  private onPlayerConnected(relayPlayerId: number, isMigrated: boolean, userId: unknown, userName: unknown): void {
    const socket: PlayerSocket = {
      id: socketIds.getNewId(),
      transport: this,
      relayPlayerId,
      userId: userId == null ? null : String(userId),
      userName: typeof userName === 'string' ? userName : '',
      isMigrated,
    };
    // Entered before the server hears of the player, since `send` passes over ids that are not in
    // the map.
    this.relayPlayerMap.set(relayPlayerId, socket);
    this.gameServer.addSocket(socket);
  }

  private onPlayerDisconnected(playerId: number): void {
    const socket = this.relayPlayerMap.get(playerId);
    if (!socket) return;
    // Deleted first, so that a repeated call ends above and the server hears of each leaving once.
    this.relayPlayerMap.delete(playerId);
    this.gameServer.onPlayerDisconnected(socket);
  }

  private onGameMessage(playerId: number, body: Uint8Array): void {
    const socket = this.relayPlayerMap.get(playerId);
    if (!socket) return;
    // Covers the server's handling as well as the decoding. An error in either costs this one
    // player his connection and leaves the others alone.
    try {
      const message = decodeClientMessage(body);
      if (message) this.gameServer.onPlayerMessage(socket, message.code, message.payload);
    } catch (error) {
      console.warn(`Relay: Bad data from player ${playerId}, disconnecting`, error);
      this.gameServer.closeSocket(socket, closures.badData);
    }
  }

  private sendGameMessage(targetId: number, code: ServerCode, payload: unknown, receivers = 1): void {
    const frame = addressedFrame(targetId, encodeServerMessage(code, payload));
    // A broadcast frame of 200 bytes to 5 players counts as 1000.
    this.gameServer.sentBytes += frame.length * receivers;
    sendIfOpen(this.relayWs, frame);
  }

  private sendControl(message: ControlMessage): void {
    sendIfOpen(this.relayWs, encodeControl(message));
  }

  private sendSignOfLife(onAnswer: (isLost: boolean) => void = () => {}): void {
    // Even a ping without a listener adds an empty one. If it did not, its answer would be given
    // to the next in line.
    if (isOpen(this.relayWs)) this.answerListeners.push(onAnswer);
    else onAnswer(true);
    this.sendControl({ type: relayMessageTypes.HOST_PING });
  }

  private onAnswer(): void {
    // Any answer stops the clock, even with later pings still open. The next regular ping starts
    // it again.
    this.unansweredSince = null;
    this.answerListeners.shift()?.(false);
  }

  private startRelayPing(): void {
    this.cancelRelayPing?.();
    const { environment } = this.gameServer;
    this.cancelRelayPing = environment.every(keepAliveConfig.KEEP_ALIVE_INTERVAL, () => {
      // Keeps the time of the first unanswered ping. If each ping set it anew, the wait could
      // start over before patience ran out.
      this.unansweredSince ??= environment.now();
      this.sendSignOfLife();
    });
  }

  private startMatchmakerPing(): void {
    // Each registration comes through here, so without this a reconnection would leave two
    // intervals running.
    this.cancelMatchmakerPing?.();
    this.cancelMatchmakerPing = this.gameServer.environment.every(gameConfig.matchmakerGameServerUpdateInterval, () =>
      this.reportToMatchmaker(),
    );
    this.reportToMatchmaker();
  }

  private reportToMatchmaker(): void {
    const report = {
      ...this.gameServer.getMatchmakerUpdateMessage(),
      relayChannelId: this.relayChannelId,
      hostName: this.hostNameProvider(),
      increment: this.matchmakerIncrement++,
    };
    this.auth.request('POST', '/customGameServerInfoReport', report).catch((error) => {
      console.warn('Custom server matchmaker ping failed:', error instanceof Error ? error.message : error);
      const isHostNoMore = error instanceof MatchmakerRefusal && error.status === NOT_THE_HOST_STATUS;
      // The refusal alone is not enough: the relay must have been silent too. During a
      // reconnection the line is already being replaced.
      if (isHostNoMore && this.isDeaf && !this.isReconnecting) this.abandonDeadLine();
    });
  }
}
