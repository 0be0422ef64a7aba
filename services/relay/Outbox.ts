import { WebSocket } from 'ws';
import type { Holder, Holdings } from '../limits/Holdings';

/** On a line of 1 MB a second, what comes next still gets there within half a second. */
const MAX_UNDER_WAY_BYTES = 256 * 2 ** 10;

/** Of a longer frame one slice leaves at a time, and between them the other sockets have their turns. */
const SLICE_BYTES = 64 * 2 ** 10;

/** What keeping a frame costs, however tiny it is. */
export const keptBytesOf = (frame: Uint8Array) => frame.length + 512;

/** A frame is often a small part of a much larger buffer, all of which would stay in memory with it. */
export const copyToKeep = (frame: Uint8Array) =>
  2 * frame.length > frame.buffer.byteLength ? frame : new Uint8Array(frame);

/** The frames on their way to one socket. Those that its reader is not ready for wait here, where they are counted. */
export class Outbox implements Holder {
  private readonly frames = new Set<Uint8Array>();
  /** Of the first of them. */
  private sentBytes = 0;
  private isBetweenSlices = false;
  private keptBytes = 0;
  /** Sent, but for all we know not read: of that, and of the part whose arrival the next pong confirms. */
  private underWayBytes = 0;
  private pingedBytes = 0;

  constructor(
    private readonly socket: WebSocket,
    private readonly waiting: Holdings,
    private readonly onRoom: () => void,
  ) {
    socket.once('close', () => waiting.release(this));
    socket.on('pong', this.confirm);
  }

  get isClear(): boolean {
    return this.frames.size === 0 && this.socket.bufferedAmount === 0;
  }

  /** The system's own buffers take megabytes, ahead of which nothing can get any more. */
  get hasRoom(): boolean {
    return this.isClear && this.underWayBytes < MAX_UNDER_WAY_BYTES;
  }

  send(frame: Uint8Array): void {
    if (this.socket.readyState !== WebSocket.OPEN) return;
    if (this.isClear && frame.length <= SLICE_BYTES) {
      this.write(frame);
      this.count();
      return;
    }
    this.frames.add(copyToKeep(frame));
    this.keptBytes += keptBytesOf(frame);
    this.flush();
  }

  /** Whoever does not read gets no answer. */
  pong(data: Buffer): void {
    if (this.isClear) this.socket.pong(data, false, this.flush);
  }

  ping(): void {
    if (this.socket.readyState !== WebSocket.OPEN) return;
    this.pingedBytes ||= this.underWayBytes;
    this.socket.ping(undefined, false, this.flush);
  }

  destroy(): void {
    this.frames.clear();
    this.socket.terminate();
  }

  private readonly flush = (): void => {
    if (this.socket.readyState !== WebSocket.OPEN) return;
    for (const frame of this.frames) {
      if (this.isBetweenSlices || this.socket.bufferedAmount > 0) break;
      this.writeSlice(frame);
    }
    this.count();
    if (this.hasRoom) this.onRoom();
  };

  private writeSlice(frame: Uint8Array): void {
    const slice = frame.subarray(this.sentBytes, this.sentBytes + SLICE_BYTES);
    this.sentBytes += slice.length;
    const isLast = this.sentBytes === frame.length;
    if (isLast) {
      this.frames.delete(frame);
      this.keptBytes -= keptBytesOf(frame);
      this.sentBytes = 0;
    } else {
      this.isBetweenSlices = true;
      setImmediate(() => {
        this.isBetweenSlices = false;
        this.flush();
      });
    }
    this.write(slice, isLast);
  }

  private write(frame: Uint8Array, isLast = true): void {
    this.underWayBytes += keptBytesOf(frame);
    this.socket.send(frame, { fin: isLast }, this.flush);
    if (this.pingedBytes === 0 && this.underWayBytes > MAX_UNDER_WAY_BYTES / 2) this.ping();
  }

  private readonly confirm = (): void => {
    this.underWayBytes -= this.pingedBytes;
    this.pingedBytes = 0;
    if (this.underWayBytes > MAX_UNDER_WAY_BYTES / 2) this.ping();
    if (this.hasRoom) this.onRoom();
  };

  private count(): void {
    if (!this.isBetweenSlices) this.waiting.set(this, this.keptBytes + this.socket.bufferedAmount);
  }
}
