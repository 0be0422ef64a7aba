import type { IncomingMessage } from 'node:http';
import type { Duplex } from 'node:stream';
import { type WebSocket, WebSocketServer } from 'ws';
import { closures, relayClosures } from '@/server/protocol/closeCodes';
import type { User } from '@/server/protocol/lobby';
import { decodeControl, relayMessageTypes } from '@/server/protocol/relayFrames';
import type { Household } from '../limits/Households';
import { Channel } from './Channel';
import { INTAKE, Peer } from './Peer';

/** A browser sends a large frame in pieces, but in far fewer. */
const MAX_FRAGMENTS = 1024;
const SWEEP_INTERVAL_MS = 2000;
/** For a newcomer to register, and for any machine to answer a ping. */
const PATIENCE_MS = 30_000;
/** In a game that runs, only the quiet are pinged: pinging everybody at once would hold up the games' frames. */
const QUIET_MS = 12_000;
/** A frozen page's browser still answers pings, which takes far less. */
const MIN_PAGE_CHUNK_BYTES = 512;

/** Passes frames between the host of a game and its players, and finds a new host when the old one is gone. */
export class Relay {
  private readonly server = new WebSocketServer({
    noServer: true,
    clientTracking: false,
    maxPayload: INTAKE.host.frameBytes,
    maxFragments: MAX_FRAGMENTS,
    autoPong: false,
    // The sockets take turns frame by frame, so that a flood on one holds up no other.
    allowSynchronousEvents: false,
  });
  private readonly peers = new Set<Peer>();
  private readonly channels = new Map<string, Channel>();
  private readonly sweeper = setInterval(() => this.sweep(), SWEEP_INTERVAL_MS);
  /** Ms, up to the last sweep. While the process stands still nobody is heard, so that time does not count. */
  private time = 0;
  private sweptAt: number;

  constructor(
    private readonly authenticate: (token: unknown) => User | null,
    private readonly gamesPerAccount: number,
    private readonly now = () => performance.now(),
  ) {
    this.sweptAt = now();
  }

  upgrade(request: IncomingMessage, stream: Duplex, head: Buffer, household: Household): void {
    this.server.handleUpgrade(request, stream, head, (socket) => this.accept(socket, stream, household));
  }

  hostOf(channelId: string): string | undefined {
    return this.channels.get(channelId)?.host.userId;
  }

  /** Closes whoever has gone silent. */
  sweep(): void {
    const now = this.now();
    const intervals = (now - this.sweptAt) / SWEEP_INTERVAL_MS;
    this.time += SWEEP_INTERVAL_MS * Math.min(1, intervals);
    this.sweptAt = now;
    for (const peer of this.peers) {
      const { channel, lastFrameAt, lastPongAt, readingUntil } = peer;
      const silentSince = channel ? Math.max(lastFrameAt, lastPongAt, readingUntil) : lastFrameAt;
      peer.restartCount(Math.max(1, intervals));
      if (this.time - silentSince > PATIENCE_MS) peer.close(relayClosures.timedOut);
      else if (this.time - silentSince > QUIET_MS || channel?.hasWorkingHost === false) peer.outbox.ping();
    }
    for (const channel of this.channels.values()) channel.replaceSilentHost();
  }

  close(): void {
    clearInterval(this.sweeper);
    for (const peer of this.peers) peer.socket.terminate();
  }

  private accept(socket: WebSocket, stream: Duplex, household: Household): void {
    const peer = new Peer(socket, household, this.time);
    this.peers.add(peer);
    stream.prependListener('data', (chunk: Buffer) => {
      peer.countChunk(chunk);
      // On a slow line the frame that holds a world arrives for minutes.
      if (peer.channel && chunk.length >= MIN_PAGE_CHUNK_BYTES) peer.lastFrameAt = this.time;
    });
    socket.on('message', (data, isBinary) => {
      if (isBinary && Buffer.isBuffer(data) && data.length > 0 && peer.isOpen) this.receive(peer, data);
      else peer.close(closures.badData);
    });
    socket.on('ping', (data) => peer.outbox.pong(data));
    socket.on('pong', () => {
      peer.lastPongAt = this.time;
    });
    // A frame that is too large or breaks the protocol: the socket is already closing with the proper code.
    socket.on('error', () => peer.channel?.leave(peer));
    socket.on('close', () => {
      this.peers.delete(peer);
      peer.channel?.leave(peer);
    });
  }

  private receive(peer: Peer, frame: Buffer): void {
    peer.lastFrameAt = this.time;
    try {
      if (!peer.countFrame(frame)) peer.cutOff();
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
    peer.userName = user?.name ?? '';
    if (!user) peer.close(relayClosures.invalidLogin);
    else if (this.countGamesOf(user) >= this.gamesPerAccount) peer.close(relayClosures.tooManyGames);
    else if (type === relayMessageTypes.REGISTER_HOST) this.openChannel(peer, channel);
    else if (type !== relayMessageTypes.REGISTER_PLAYER) peer.close(closures.badData);
    else if (channel) channel.join(peer);
    else peer.close(relayClosures.gameNotFound);
  }

  private countGamesOf({ id }: User): number {
    return [...this.peers].filter(({ channel, userId }) => channel && userId === id).length;
  }

  /** Whoever has lost his connection as a host names his former channel when he comes back. */
  private openChannel(host: Peer, former?: Channel): void {
    if (former?.host.userId === host.userId) former.releaseHost();
    else if (former?.isKeptFor(host.userId)) former.end();
    if (former?.formerHostIds.has(host.userId)) {
      former.releaseHopelessHeir();
      // His copy is the last one if nobody can take over after all, so until somebody has, he keeps it and asks again.
      host.close(former.hasWorkingHost ? relayClosures.timedOut : closures.hostDisconnected);
      return;
    }
    const channel: Channel = new Channel(
      host,
      () => this.time,
      () => this.channels.delete(channel.id),
    );
    this.channels.set(channel.id, channel);
  }
}
