import { encodeClientMessage } from '../protocol/envelopes';
import type { ClientCode } from '../protocol/messages';
import {
  addressedFrame,
  type ControlMessage,
  decodeControl,
  encodeControl,
  isGameFrame,
  relayMessageTypes,
} from '../protocol/relayFrames';
import { listenForFrames, openSocket, SocketClientTransport, sendIfOpen } from './sockets';

/** What a player is handed when the relay makes him the host. */
export interface RelayTakeover {
  ws: WebSocket;
  channelId: string;
  /** Those who stay, without the new host; their accounts are in the same order. */
  playerIds: number[];
  playerUserIds?: string[];
}

/** The relay writes the sender's id into a player's frames. */
const NO_ID = 0;

/** A player's way to a game that another player hosts. Once closed, it stays closed. */
export class RelayClientTransport extends SocketClientTransport {
  playerId: number | null = null;
  private detached = false;

  connect(
    relayUrl: string,
    channelId: string,
    token: string | null,
    onConnected: () => void,
    onDisconnect: (event: CloseEvent) => void,
    onHostMigrated: (takeover: RelayTakeover) => void,
  ): WebSocket {
    const socket = openSocket(relayUrl);
    this.socket = socket;
    const onControl = (message: ControlMessage) => {
      if (message.type === relayMessageTypes.HOST_MIGRATED) onHostMigrated(takeoverOf(socket, message));
      if (message.type !== relayMessageTypes.REGISTER_PLAYER) return;
      this.playerId = Number(message.playerId);
      onConnected();
    };

    socket.addEventListener('open', () => {
      socket.send(encodeControl({ type: relayMessageTypes.REGISTER_PLAYER, channelId, token }));
    });
    listenForFrames(socket, (frame) => {
      if (this.detached) return;
      if (isGameFrame(frame)) this.receiveServerMessage(frame.subarray(1));
      else onControl(decodeControl(frame));
    });
    socket.addEventListener('error', (event) => this.detached || console.error('Relay connection error:', event));
    socket.addEventListener('close', (event) => {
      if (this.detached) return;
      console.warn(`Relay connection closed: ${event.reason} (${event.code})`);
      onDisconnect(event);
    });
    return socket;
  }

  send(code: ClientCode, payload: unknown): void {
    if (!this.detached) sendIfOpen(this.socket, addressedFrame(NO_ID, encodeClientMessage(code, payload)));
  }

  /** Leaves the socket to the host transport that has taken it over. */
  detach(): void {
    this.detached = true;
  }
}

function takeoverOf(ws: WebSocket, { channelId, playerIds, playerUserIds }: ControlMessage): RelayTakeover {
  return {
    ws,
    channelId: String(channelId),
    playerIds: Array.isArray(playerIds) ? playerIds : [],
    playerUserIds: Array.isArray(playerUserIds) ? playerUserIds : undefined,
  };
}
