import { WebSocket } from 'ws';
import type { Closure } from '@/server/protocol/closeCodes';
import { type ControlMessage, encodeControl } from '@/server/protocol/relayFrames';
import type { Channel } from './Channel';

/** A peer that is this far behind in reading is gone, and must not fill the relay's memory. */
const MAX_UNSENT_BYTES = 32 * 2 ** 20;

/** One socket of the relay: a newcomer, a player or a host. Times are ms on the relay's clock. */
export class Peer {
  /** Null until it has registered, and again once it has left. */
  channel: Channel | null = null;
  userId = '';
  /** 0 for a host who was never a player. */
  playerId = 0;
  /** A frame shows that the page runs; the answer to a ping only that its machine does. */
  lastFrameAt: number;
  lastPongAt: number;
  bytesSinceSweep = 0;

  constructor(
    readonly socket: WebSocket,
    now: number,
  ) {
    this.lastFrameAt = now;
    this.lastPongAt = now;
  }

  get isOpen(): boolean {
    return this.socket.readyState === WebSocket.OPEN;
  }

  send(frame: Uint8Array): void {
    if (this.socket.bufferedAmount > MAX_UNSENT_BYTES) this.socket.terminate();
    else if (this.isOpen) this.socket.send(frame);
  }

  tell(message: ControlMessage): void {
    this.send(encodeControl(message));
  }

  /** The channel does not wait for the closing handshake, which a dead peer never answers. */
  close({ code, reason }: Closure): void {
    this.socket.close(code, reason);
    this.channel?.leave(this);
  }
}
