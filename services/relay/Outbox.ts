import { WebSocket } from 'ws';
import type { Holder, Holdings } from '../limits/Holdings';

/** What keeping a frame costs, however tiny it is. */
export const keptBytesOf = (frame: Uint8Array) => frame.length + 512;

/** A frame is often a slice of a much larger buffer, all of which would stay in memory with it. */
export const copyToKeep = (frame: Uint8Array) => new Uint8Array(frame);

/** The frames on their way to one socket. Those that its reader is not ready for wait here, where they are counted. */
export class Outbox implements Holder {
  private readonly frames = new Set<Uint8Array>();
  private keptBytes = 0;

  constructor(
    private readonly socket: WebSocket,
    private readonly waiting: Holdings,
  ) {
    socket.once('close', () => waiting.release(this));
  }

  get isClear(): boolean {
    return this.frames.size === 0 && this.socket.bufferedAmount === 0;
  }

  send(frame: Uint8Array): void {
    if (this.socket.readyState !== WebSocket.OPEN) return;
    if (this.isClear) {
      this.socket.send(frame, this.flush);
    } else {
      this.frames.add(copyToKeep(frame));
      this.keptBytes += keptBytesOf(frame);
    }
    this.count();
  }

  /** Whoever does not read gets no answer. */
  pong(data: Buffer): void {
    if (this.isClear) this.socket.pong(data, false, this.flush);
  }

  ping(): void {
    if (this.socket.readyState === WebSocket.OPEN) this.socket.ping(undefined, false, this.flush);
  }

  destroy(): void {
    this.frames.clear();
    this.socket.terminate();
  }

  private readonly flush = (): void => {
    if (this.socket.readyState !== WebSocket.OPEN) return;
    for (const frame of this.frames) {
      if (this.socket.bufferedAmount > 0) break;
      this.frames.delete(frame);
      this.keptBytes -= keptBytesOf(frame);
      this.socket.send(frame, this.flush);
    }
    this.count();
  };

  private count(): void {
    this.waiting.set(this, this.keptBytes + this.socket.bufferedAmount);
  }
}
