import { WebSocket } from 'ws';
import { type Closure, relayClosures } from '@/server/protocol/closeCodes';
import { type ControlMessage, encodeControl, isGameFrame } from '@/server/protocol/relayFrames';
import type { Holder } from '../limits/Holdings';
import type { Household } from '../limits/Households';
import type { Channel } from './Channel';
import { Outbox } from './Outbox';

const KB = 2 ** 10;
const MB = 2 ** 20;
const MAX_CONTROL_BYTES = 4 * KB;
/** A host sends whole worlds to those who join; a player only orders and chat. */
export const INTAKE = {
  newcomer: { frameBytes: MAX_CONTROL_BYTES, bytesPerSweep: MAX_CONTROL_BYTES, framesPerSweep: 1 },
  player: { frameBytes: 128 * KB, bytesPerSweep: 512 * KB, framesPerSweep: 5000 },
  host: { frameBytes: 8 * MB, bytesPerSweep: 32 * MB, framesPerSweep: 30_000 },
};
/** Of a player's, however small, since each takes his host's page some time. His game bounds his orders more tightly. */
const STEADY_FRAMES_PER_SWEEP = 1000;
/** Bytes that trickle in one by one take far more memory than their number. */
const MIN_CHUNK_BYTES = 128;
/** An honest player's orders come to less, however long his host stands still. */
const MAX_DEBT_BYTES = 128 * KB;
/** For the close frame to get there before the line is cut. */
const FAREWELL_MS = 500;

type HoldReason = 'debt' | 'excess' | 'broadcast';

/** One socket of the relay: a newcomer, a player or a host. Times are ms on the relay's clock. */
export class Peer implements Holder {
  /** Null until it has registered, and again once it has left. */
  channel: Channel | null = null;
  userId = '';
  userName = '';
  /** 0 for a host who was never a player. */
  playerId = 0;
  /** A host has sent him the world. Chat, lists and ticks reach strangers too. */
  isLetIn = false;
  /** His page is not hidden. */
  isLooking = true;
  /** A frame shows that the page runs; the answer to a ping only that its machine does. */
  lastFrameAt: number;
  lastPongAt: number;
  /** Until then he may still be receiving the world, behind which no ping reaches him. */
  readingUntil = 0;
  readonly outbox: Outbox;
  private unfinishedBytes = 0;
  /** What has piled up while the process stood still comes all at once. */
  private intervalsDue = 1;
  private bytesSinceSweep = 0;
  /** A player's burst counts on until he has rested. */
  private recentFrames = 0;
  private isCutOff = false;
  private readonly holdReasons = new Set<HoldReason>();

  constructor(
    readonly socket: WebSocket,
    private readonly household: Household,
    now: number,
  ) {
    this.lastFrameAt = now;
    this.lastPongAt = now;
    this.outbox = new Outbox(socket, household.waiting, () => this.isHost && this.channel?.fillHostsLine());
    socket.once('close', () => household.unfinishedFrames.release(this));
  }

  get isOpen(): boolean {
    return this.socket.readyState === WebSocket.OPEN;
  }

  private get isHost(): boolean {
    return this.channel?.host === this;
  }

  private get intake() {
    if (!this.channel) return INTAKE.newcomer;
    return this.isHost ? INTAKE.host : INTAKE.player;
  }

  /** Counts bytes as they arrive, so that a frame that is too large is never kept whole. */
  countChunk({ length }: Buffer): void {
    this.unfinishedBytes += Math.max(length, MIN_CHUNK_BYTES);
    if (this.unfinishedBytes > this.intake.frameBytes) this.cutOff();
    else this.household.unfinishedFrames.set(this, this.unfinishedBytes);
  }

  /** False for a frame that is too large, or one too many. Nobody loses his game by the latter: a host has to pause. */
  countFrame(frame: Buffer): boolean {
    this.unfinishedBytes = 0;
    this.household.unfinishedFrames.release(this);
    this.bytesSinceSweep += frame.length;
    this.recentFrames++;
    const { frameBytes, bytesPerSweep, framesPerSweep } = this.intake;
    const fits = frame.length <= (isGameFrame(frame) ? frameBytes : MAX_CONTROL_BYTES);
    const intervals = Math.max(this.bytesSinceSweep / bytesPerSweep, this.recentFrames / framesPerSweep);
    const isTooMuch = intervals > this.intervalsDue;
    if (this.isHost && isTooMuch) this.holdBack('excess', true);
    return fits && (this.isHost || !isTooMuch);
  }

  restartCount(intervalsDue: number): void {
    this.intervalsDue = intervalsDue;
    this.bytesSinceSweep = 0;
    this.recentFrames = this.isHost ? 0 : Math.max(0, this.recentFrames - STEADY_FRAMES_PER_SWEEP * intervalsDue);
    this.holdBack('excess', false);
  }

  /** What he has sent and his host has not taken yet. No more is read of him while that is much. */
  owe(bytes: number): void {
    this.household.waiting.set(this, bytes);
    this.holdBack('debt', bytes > MAX_DEBT_BYTES);
  }

  /** Nothing is read of him while there is a reason. */
  holdBack(reason: HoldReason, holds: boolean): void {
    if (holds) this.holdReasons.add(reason);
    else this.holdReasons.delete(reason);
    const isHeld = this.holdReasons.size > 0;
    if (this.isCutOff || this.socket.isPaused === isHeld) return;
    if (isHeld) this.socket.pause();
    else this.socket.resume();
  }

  send(frame: Uint8Array): void {
    this.outbox.send(frame);
  }

  tell(message: ControlMessage): void {
    this.send(encodeControl(message));
  }

  /** The channel does not wait for the closing handshake, which a dead peer never answers. */
  close({ code, reason }: Closure): void {
    this.socket.close(code, reason);
    this.channel?.leave(this, code);
  }

  /** Closes a peer who sends too much, and reads no more of it. */
  cutOff(): void {
    if (this.isCutOff) return;
    this.isCutOff = true;
    this.socket.pause();
    this.close(relayClosures.tooMuchData);
    setTimeout(() => this.destroy(), FAREWELL_MS);
  }

  destroy(): void {
    this.outbox.destroy();
  }
}
