import type { IncomingMessage } from 'node:http';
import type { Duplex } from 'node:stream';
import { type WebSocket, WebSocketServer } from 'ws';
import { closures, relayClosures } from '@/server/protocol/closeCodes';
import type { User } from '@/server/protocol/lobby';
import { decodeControl, relayMessageTypes } from '@/server/protocol/relayFrames';
import { Channel } from './Channel';
import { Peer } from './Peer';

/** A host sends whole worlds to those who join. */
const MAX_FRAME_BYTES = 16 * 2 ** 20;
/** A player sends only orders and chat. Whoever floods his host with more between two sweeps is closed. */
const MAX_PLAYER_BYTES_PER_SWEEP = 512 * 2 ** 10;
const SWEEP_INTERVAL_MS = 2000;
/** For a newcomer to register, and for any machine to answer a ping. */
const PATIENCE_MS = 30_000;
/** Only the quiet are pinged: pinging everybody at once would hold up the games' frames. */
const QUIET_MS = 12_000;

/** Passes frames between the host of a game and its players, and finds a new host when the old one is gone. */
export class Relay {
  private readonly server = new WebSocketServer({ noServer: true, maxPayload: MAX_FRAME_BYTES, clientTracking: false });
  private readonly peers = new Set<Peer>();
  private readonly channels = new Map<string, Channel>();
  private readonly sweeper = setInterval(() => this.sweep(), SWEEP_INTERVAL_MS);

  constructor(
    private readonly authenticate: (token: unknown) => User | null,
    private readonly now = () => performance.now(),
  ) {}

  upgrade(request: IncomingMessage, stream: Duplex, head: Buffer): void {
    this.server.handleUpgrade(request, stream, head, (socket) => this.accept(socket));
  }

  hostOf(channelId: string): string | undefined {
    return this.channels.get(channelId)?.host.userId;
  }

  /** Closes whoever has gone silent. */
  sweep(): void {
    for (const peer of this.peers) {
      const silentSince = peer.channel ? Math.max(peer.lastFrameAt, peer.lastPongAt) : peer.lastFrameAt;
      peer.bytesSinceSweep = 0;
      if (this.now() - silentSince > PATIENCE_MS) peer.close(relayClosures.timedOut);
      else if (this.now() - silentSince > QUIET_MS && peer.isOpen) peer.socket.ping();
    }
    for (const channel of this.channels.values()) channel.replaceSilentHost();
  }

  close(): void {
    clearInterval(this.sweeper);
    for (const peer of this.peers) peer.socket.terminate();
  }

  private accept(socket: WebSocket): void {
    const peer = new Peer(socket, this.now());
    this.peers.add(peer);
    socket.on('message', (data, isBinary) => {
      if (isBinary && Buffer.isBuffer(data) && data.length > 0 && peer.isOpen) this.receive(peer, data);
      else peer.close(closures.badData);
    });
    socket.on('pong', () => {
      peer.lastPongAt = this.now();
    });
    // A frame that is too large or breaks the protocol: the socket is already closing with the proper code.
    socket.on('error', () => peer.channel?.leave(peer));
    socket.on('close', () => {
      this.peers.delete(peer);
      peer.channel?.leave(peer);
    });
  }

  private receive(peer: Peer, frame: Buffer): void {
    peer.lastFrameAt = this.now();
    if (peer.channel?.host !== peer) peer.bytesSinceSweep += frame.length;
    try {
      if (peer.bytesSinceSweep > MAX_PLAYER_BYTES_PER_SWEEP) peer.close(relayClosures.tooMuchData);
      else if (peer.channel) peer.channel.receive(peer, frame);
      else this.register(peer, frame);
    } catch {
      peer.close(closures.badData);
    }
  }

  private register(peer: Peer, frame: Buffer): void {
    const { type, token, channelId } = decodeControl(frame);
    const user = this.authenticate(token);
    const channel = this.channels.get(String(channelId));
    peer.userId = user?.id ?? '';
    if (!user) peer.close(relayClosures.invalidLogin);
    else if (type === relayMessageTypes.REGISTER_HOST) this.openChannel(peer);
    else if (type !== relayMessageTypes.REGISTER_PLAYER) peer.close(closures.badData);
    else if (channel) channel.join(peer);
    else peer.close(relayClosures.gameNotFound);
  }

  private openChannel(host: Peer): void {
    const channel: Channel = new Channel(host, this.now, () => this.channels.delete(channel.id));
    this.channels.set(channel.id, channel);
  }
}
