// A hosted game without a page: the real server and codecs, and guests who keep worlds of their own.

import type { GameProcessor } from '@/simulation/GameProcessor';
import type { GameOrder } from '@/simulation/orders/actions';
import type { WorldData } from '@/simulation/provinces/worldData';
import { rebuildWorld } from '@/simulation/state/rebuild';
import { createTestMap, createTestScenario } from '@/simulation/testing/testMap';
import { createEmptyWorld } from '@/simulation/testing/testWorld';
import { gameVersion } from '@/simulation/version';
import { type HostingClient, LocalGameServer } from '../LocalGameServer';
import type { Closure } from '../protocol/closeCodes';
import {
  decodeClientMessage,
  decodeServerMessage,
  encodeClientMessage,
  encodeServerMessage,
  type Message,
} from '../protocol/envelopes';
import { type ClientCode, messageCodes, type ServerCode, type ServerMessages } from '../protocol/messages';
import { decodeTick } from '../protocol/networkSchemas';
import type { GameSession } from '../session';
import { LocalHostTransport } from '../transports/localTransports';
import { socketIds } from '../transports/socketIds';
import { ClientTransport, type HostTransport, type PlayerSocket } from '../transports/Transport';
import { ManualEnvironment } from './ManualEnvironment';

/** A player behind a wire: all that he says and hears goes through its bytes. */
export class Guest extends ClientTransport {
  /** From the join reply on. */
  world: GameProcessor | undefined;
  /**
   * Set when the server closes the connection. It stays undefined if the guest leaves by himself.
   */
  closure: Closure | undefined;
  /** All but the ticks. */
  private readonly heard: Message[] = [];

  /**
   * The handlers are set before the guest is known to the server, so no message can come too early
   * for them.
   */
  constructor(
    private readonly table: Table,
    readonly socket: PlayerSocket,
  ) {
    super();
    this.on(messageCodes.JOIN_GAME, (state) => {
      this.world = createEmptyWorld(table.map);
      rebuildWorld(this.world, state);
    });
    // Ticks that come before the join reply are dropped, as there is no world yet to run them on.
    this.on(messageCodes.SERVER_TICK, (bytes) => this.world?.onTick(decodeTick(bytes).actionsThisTick));
  }

  /**
   * Encoding and decoding at once shows the server just what would survive the wire. A message
   * that decodes to nothing does not reach it.
   */
  send(code: ClientCode, payload: unknown): void {
    const message = decodeClientMessage(encodeClientMessage(code, payload));
    if (message) this.table.server.onPlayerMessage(this.socket, message.code, message.payload);
  }

  order(order: GameOrder): void {
    this.send(messageCodes.GAME_ACTION_ORDER, order);
  }

  hear(bytes: Uint8Array): void {
    const message = decodeServerMessage(bytes);
    // Ticks are left out of the record but still go to the handlers below.
    if (message.code !== messageCodes.SERVER_TICK) this.heard.push(message);
    this.receiveMessage(message.code, message.payload);
  }

  /**
   * Payloads of one kind, in the order heard. For SERVER_TICK the list is always empty.
   */
  heardOf<Code extends ServerCode>(code: Code): ServerMessages[Code][] {
    return this.heard.filter((message) => message.code === code).map(({ payload }) => payload as ServerMessages[Code]);
  }

  disconnect(): void {
    // Taken from the table first, so that whatever the server sends him because of his leaving is
    // no longer heard.
    this.table.guests.delete(this.socket);
    this.table.server.onPlayerDisconnected(this.socket);
  }
}

/**
 * The table is itself the transport of its guests. Sending is a plain call from server to guest,
 * so a message has been heard, and its handlers have run, by the time `send` returns.
 */
export class Table implements HostTransport {
  readonly environment: ManualEnvironment;
  readonly world: GameProcessor;
  server: LocalGameServer;
  readonly guests = new Map<PlayerSocket, Guest>();
  private readonly hostTransport: LocalHostTransport;

  constructor(
    session: Partial<GameSession> = {},
    readonly map: WorldData = createTestMap(),
    seed = 'test',
  ) {
    // The given session comes last and wins, so a test can ask for a game for one player or for
    // another scenario.
    const gameSession = { isSingleplayer: false, mapConfiguration: createTestScenario(), ...session };
    const isMultiplayer = !gameSession.isSingleplayer;
    this.environment = new ManualEnvironment(seed);
    this.world = createEmptyWorld(map, seed);
    const host: HostingClient = {
      gameProcessor: this.world,
      gameSession,
      // Only in a game for one player does this callback move the world on. In multiplayer it
      // leaves the world alone.
      onServerTick: ({ actionsThisTick }) => isMultiplayer || this.world.onTick(actionsThisTick),
    };
    this.server = new LocalGameServer(host, { isMultiplayer, environment: this.environment });
    this.hostTransport = new LocalHostTransport(this.server, host);
    this.server.transports.push(this.hostTransport, this);
    // The host joins last, when both transports are in place to carry what the server says in
    // reply.
    this.hostSays(messageCodes.JOIN_GAME, ['Host', null, gameVersion, null]);
  }

  hostSays(code: ClientCode, payload: unknown = null): void {
    this.hostTransport.onHostMessage(code, payload);
  }

  /** A guest who has connected and said nothing yet. */
  connect(userId: string | null = null): Guest {
    const id = socketIds.getNewId();
    const guest = new Guest(this, { id, relayPlayerId: id, userId, transport: this });
    // Entered before the server is told, because `send` finds guests through this map and the
    // server may speak at once.
    this.guests.set(guest.socket, guest);
    this.server.addSocket(guest.socket);
    return guest;
  }

  /**
   * The name also serves as the account id, so two guests who join under one name share an
   * account.
   */
  join(name: string): Guest {
    const guest = this.connect(name);
    guest.send(messageCodes.JOIN_GAME, [name, null, gameVersion, null]);
    return guest;
  }

  /**
   * Runs ticks straight away. The time of the environment does not move.
   */
  runTicks(count: number): void {
    for (let i = 0; i < count; i++) this.server.runServerTick();
  }

  send(socket: PlayerSocket, code: ServerCode, payload: unknown): void {
    const bytes = encodeServerMessage(code, payload);
    // Counted before the guest is looked up, so bytes to one who has left count as well.
    this.server.sentBytes += bytes.length;
    this.guests.get(socket)?.hear(bytes);
  }

  broadcastTick(_server: unknown, _tick: unknown, encodeOnce: () => Uint8Array): void {
    for (const socket of this.guests.keys()) this.send(socket, messageCodes.SERVER_TICK, encodeOnce());
  }

  disconnectSocket(socket: PlayerSocket, code: number, reason: string): void {
    // A guest is gone from the map after his first closing, so a second one cannot overwrite the
    // reason.
    const guest = this.guests.get(socket);
    if (!guest) return;
    guest.closure = { code, reason };
    guest.disconnect();
  }

  destroy(): void {}
}
