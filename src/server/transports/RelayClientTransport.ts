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
import { isOpen, listenForFrames, openSocket, SocketClientTransport, sendIfOpen } from './sockets';

/** What a player is handed when the relay makes him the host. */
export interface RelayTakeover {
  ws: WebSocket;
  channelId: string;
  /** Those who stay, without the new host; their accounts and the names of these are in the same order. */
  playerIds: number[];
  playerUserIds?: string[];
  playerUserNames?: string[];
  formerHostUserId?: string;
}

/** The relay writes the sender's id into a player's frames. */
const NO_ID = 0;
/** A host pings his players every two seconds. */
const MAX_SILENCE_MS = 10_000;

/** A player's way to a game that another player hosts. Once closed, it stays closed. */
export class RelayClientTransport extends SocketClientTransport {
  playerId: number | null = null;
  private detached = false;
  private heardAt = 0;

  override get isDeaf(): boolean {
    return isOpen(this.socket) && performance.now() - this.heardAt > MAX_SILENCE_MS;
  }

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
      if (document.hidden) reportVisibility();
      onConnected();
    };
    // Rather than to a player who looks elsewhere, the relay hands the game to one who sees it.
    const reportVisibility = () => {
      const report = { type: relayMessageTypes.PAGE_VISIBILITY, isVisible: !document.hidden };
      if (!this.detached) sendIfOpen(socket, encodeControl(report));
    };
    document.addEventListener('visibilitychange', reportVisibility);

    socket.addEventListener('open', () => {
      socket.send(encodeControl({ type: relayMessageTypes.REGISTER_PLAYER, channelId, token }));
    });
    listenForFrames(socket, (frame) => {
      if (this.detached) return;
      this.heardAt = performance.now();
      if (isGameFrame(frame)) this.receiveServerMessage(frame.subarray(1));
      else onControl(decodeControl(frame));
    });
    socket.addEventListener('error', (event) => this.detached || console.error('Relay connection error:', event));
    socket.addEventListener('close', (event) => {
      document.removeEventListener('visibilitychange', reportVisibility);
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

function takeoverOf(ws: WebSocket, message: ControlMessage): RelayTakeover {
  const { formerHostUserId } = message;
  const listOf = (value: unknown) => (Array.isArray(value) ? value : undefined);
  return {
    ws,
    channelId: String(message.channelId),
    playerIds: listOf(message.playerIds) ?? [],
    playerUserIds: listOf(message.playerUserIds),
    playerUserNames: listOf(message.playerUserNames),
    formerHostUserId: typeof formerHostUserId === 'string' ? formerHostUserId : undefined,
  };
}
