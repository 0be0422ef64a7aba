import { closures } from '@/server/protocol/closeCodes';
import { messageCodes, type ServerCode, type ServerMessages } from '@/server/protocol/messages';
import { decodeTick } from '@/server/protocol/networkSchemas';
import type { ConnectionConfig } from '@/server/session';
import type { ClientTransport } from '@/server/transports/Transport';
import { actionTypes, type GameOrder } from '@/simulation/orders/actions';
import { gameVersion } from '@/simulation/version';
import type { ClientGame } from './ClientGame';

/** Nearly two minutes at the highest speed. */
const MAX_WAITING_TICKS = 10_000;

/** The client's end of the game protocol. Requests are dropped while there is no connection. */
export class NetworkCommunicator {
  socket: ClientTransport | null = null;
  /** Ticks that arrive before the start state are already part of it. */
  isStartGameStateReceived = false;
  private waitingTickCount = 0;
  /** Official servers alone answer the request for their whole state, once. */
  private isStateCompareDue = false;

  constructor(private readonly game: ClientGame) {}

  sendJoinRequest(transport: ClientTransport, connectionType: ConnectionConfig['type']): void {
    this.socket?.disconnect();
    this.listenTo(transport);
    const { gameDisplayName, gameToken, modHash } = this.game.$store.state;
    const token = connectionType === 'direct_official' ? gameToken : null;
    transport.send(messageCodes.JOIN_GAME, [gameDisplayName, token, gameVersion, modHash]);
  }

  /** The server is in this page from now on, and knows the player already. */
  replaceSocketForMigration(transport: ClientTransport): void {
    this.listenTo(transport);
  }

  listenTo(transport: ClientTransport): void {
    const { game } = this;
    this.socket = transport;
    transport.on(messageCodes.JOIN_GAME, (start) => {
      this.isStartGameStateReceived = true;
      try {
        game.onConnectToNewGameFromNetwork(start);
      } catch (error) {
        this.isStartGameStateReceived = false;
        game.$globalEvents.$emit('game-start-failed', error);
      }
    });
    // What the relay passes on to everybody reaches those too who are not in the game yet.
    const onceIn = <Code extends ServerCode>(code: Code, handle: (payload: ServerMessages[Code]) => void) =>
      transport.on(code, (payload) => this.isStartGameStateReceived && handle(payload));
    onceIn(messageCodes.SERVER_TICK, (bytes) => this.queueTick(bytes));
    onceIn(messageCodes.RESERVED_COUNTRIES, (reserved) => game.onReservedCountries(reserved));
    onceIn(messageCodes.CHAT_MESSAGE, (record) => game.onNewChatMessage(record));
    onceIn(messageCodes.KICK_VOTES_UPDATE, (votes) => game.onKickVotesUpdate(votes));
    transport.on(messageCodes.FULL_STATE_COMPARE, (state) => {
      if (this.isStateCompareDue) game.onFullGameStateCompare(state);
      this.isStateCompareDue = false;
    });
    transport.on(messageCodes.PING, (roundTripMs) => {
      transport.send(messageCodes.PONG, game.gameProcessor.gameTickCounter);
      game.onPing(roundTripMs);
    });

    // These keep their order with the ticks, and so wait with them for the next frame.
    const inTurn = <Code extends ServerCode>(code: Code, handle: (payload: ServerMessages[Code]) => void) =>
      onceIn(code, (payload) => game._pendingNetworkMessages.push(() => handle(payload)));
    inTurn(messageCodes.GAME_STATE_UPDATE, (state) => game.onGameStateUpdate(state));
    inTurn(messageCodes.CONNECTED_PLAYERS_FULL_LIST, (list) => game.onConnectedPlayersFullList(list));
    inTurn(messageCodes.CONNECTED_PLAYER_UPDATE, (player) => game.onConnectedPlayerUpdate(player));
    inTurn(messageCodes.CONNECTED_PLAYER_DISCONNECT, (departure) => game.onConnectedPlayerDisconnect(departure));
  }

  /** A page without frames would never get round to its ticks. One that cannot keep up leaves, since none may be missed. */
  private queueTick(bytes: Uint8Array): void {
    const { game } = this;
    if (this.waitingTickCount >= MAX_WAITING_TICKS) {
      this.isStartGameStateReceived = false;
      game.disconnectFromServer();
      game.onDisconnect(closures.timedOut);
      return;
    }
    this.waitingTickCount++;
    game._pendingNetworkMessages.push(() => {
      this.waitingTickCount--;
      game.onServerTick(decodeTick(bytes));
    });
    if (document.hidden) game.processBufferedNetworkMessages();
  }

  /** Nothing changes here and now: the server writes in whose order it is and sends it back with a tick. */
  sendGameActionOrder(order: GameOrder): void {
    if (this.game.isWatchOnlySpectator && order.type !== actionTypes.SET_GAME_SPEED) return;
    this.socket?.send(messageCodes.GAME_ACTION_ORDER, order);
  }

  sendSelectCountry(countryId: number): void {
    this.socket?.send(messageCodes.SELECT_COUNTRY, countryId);
  }

  sendSelectSpectate(): void {
    this.socket?.send(messageCodes.SELECT_SPECTATE, null);
  }

  sendSpectateCountry(countryId: number | null): void {
    this.socket?.send(messageCodes.SELECT_SPECTATE_COUNTRY, countryId);
  }

  sendChatMessage(text: string): void {
    this.socket?.send(messageCodes.CHAT_MESSAGE, text);
  }

  sendKickVote(targetSocketId: number): void {
    this.socket?.send(messageCodes.KICK_VOTE, targetSocketId);
  }

  requestFullStateCompare(): void {
    this.isStateCompareDue = this.game._connectionConfig === 'direct_official';
    this.socket?.send(messageCodes.FULL_STATE_COMPARE, null);
  }
}
