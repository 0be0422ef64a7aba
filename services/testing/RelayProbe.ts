import { once } from 'node:events';
import { WebSocket } from 'ws';
import type { Closure } from '@/server/protocol/closeCodes';
import { encodeServerMessage } from '@/server/protocol/envelopes';
import { messageCodes } from '@/server/protocol/messages';
import {
  addressedFrame,
  type ControlMessage,
  decodeControl,
  encodeControl,
  relayMessageTypes,
} from '@/server/protocol/relayFrames';

/** A bare socket to the relay, whose frames are read one by one. */
export class RelayProbe {
  readonly closed: Promise<Closure>;
  private readonly unread: Buffer[] = [];
  private readonly keep = (frame: Buffer) => this.unread.push(frame);

  private constructor(readonly socket: WebSocket) {
    socket.on('message', this.keep);
    this.closed = new Promise((resolve) => socket.on('close', (code, text) => resolve({ code, reason: String(text) })));
  }

  static async open(relayUrl: string): Promise<RelayProbe> {
    const probe = new RelayProbe(new WebSocket(relayUrl));
    await once(probe.socket, 'open');
    return probe;
  }

  tell(message: ControlMessage): void {
    this.socket.send(encodeControl(message));
  }

  /** Game data: a host names its target, a player nobody. */
  say(body: Uint8Array, targetId = 0): void {
    this.socket.send(addressedFrame(targetId, body));
  }

  /** A host's answer to a player who wants to join. */
  async letIn(player: RelayProbe, playerId: number): Promise<void> {
    this.say(encodeServerMessage(messageCodes.JOIN_GAME, null), playerId);
    await player.nextFrame();
  }

  async nextFrame(): Promise<Buffer> {
    for (;;) {
      const frame = this.unread.shift();
      if (frame) return frame;
      await once(this.socket, 'message');
    }
  }

  async nextControl(): Promise<ControlMessage> {
    return decodeControl(await this.nextFrame());
  }

  /** Frames from now on go to the listener instead. */
  onFrame(listener: (frame: Buffer) => void): void {
    this.socket.off('message', this.keep).on('message', listener);
  }

  /** Once the relay has handled all that this socket has sent, and this socket has all that the relay sent before. */
  async settle(): Promise<Buffer[]> {
    this.socket.ping();
    await once(this.socket, 'pong');
    return [...this.unread];
  }

  /** Resolves with the channel's id. */
  async host(token: string): Promise<string> {
    this.tell({ type: relayMessageTypes.REGISTER_HOST, token });
    return String((await this.nextControl()).channelId);
  }

  /** Resolves with the player's id. */
  async join(channelId: string, token: string): Promise<number> {
    this.tell({ type: relayMessageTypes.REGISTER_PLAYER, channelId, token });
    return Number((await this.nextControl()).playerId);
  }
}
