import { randomBytes } from 'node:crypto';
import { setTimeout as sleep } from 'node:timers/promises';
import { type Closure, closures, isOwnCloseCode, relayClosures } from '@/server/protocol/closeCodes';
import { isJoinReply } from '@/server/protocol/envelopes';
import { keepAliveConfig } from '@/server/protocol/messages';
import {
  ADDRESSED_HEADER_BYTES,
  type ControlMessage,
  decodeControl,
  encodeControl,
  isGameFrame,
  readPlayerId,
  relayMessageTypes,
} from '@/server/protocol/relayFrames';
import { gameConfig } from '@/simulation/config/gameConfig';
import { Inbox } from './Inbox';
import type { Peer } from './Peer';

/** 24 characters: too many to guess, and too many to be taken for a join code. */
const ID_BYTES = 12;
const MAX_PLAYER_ID = 0xffff;
const MAX_CLOSE_REASON_BYTES = 123;
/** A host sends a sign of life every ten seconds. */
const HOST_SILENCE_MS = 25_000;
/** A host pings his guests every two seconds, and they answer. */
const DESERTED_AFTER_MS = 6000;
/** The relay's clock runs up to two seconds late. */
const TAKEOVER_PATIENCE_MS = keepAliveConfig.TAKEOVER_TIMEOUT + 2000;
/** While a game waits for an heir to announce himself, everybody in it is pinged every two seconds. */
const DEAD_AFTER_MS = 4000;
/** No tick or list comes near it. */
const LARGE_BROADCAST_BYTES = 2 ** 20;
const MAX_HOLD_MS = 1000;
const HOLD_STEP_MS = 20;
/** A slower line than this cannot join a late game. */
const SLOWEST_BYTES_PER_MS = 8;

/** One game: its host, its players, and the passing of frames between them. */
export class Channel {
  readonly id = randomBytes(ID_BYTES).toString('hex');
  /** The accounts whose game has gone on here without them, since they fell silent as its host or their line broke. */
  readonly formerHostIds = new Set<string>();
  /** By player id. The one who has been here longest comes first. */
  private readonly players = new Map<number, Peer>();
  private lastPlayerId = 0;
  private readonly inbox = new Inbox();
  /** False until a promoted player has announced himself. */
  hasWorkingHost = true;
  private promotedAt = 0;
  /** The last host who worked, and when he went. An heir who declines has led no game. */
  private replacedHostId = '';
  private orphanedAt = 0;

  constructor(
    public host: Peer,
    private readonly now: () => number,
    private readonly onEmpty: () => void,
  ) {
    host.channel = this;
    host.tell({ type: relayMessageTypes.REGISTER_HOST, channelId: this.id });
  }

  join(peer: Peer): void {
    this.closeDeserted(peer);
    const refusal = this.findRefusal(peer);
    if (refusal) {
      peer.close(refusal);
      return;
    }
    const playerId = this.takePlayerId();
    peer.playerId = playerId;
    peer.channel = this;
    this.players.set(playerId, peer);
    peer.tell({ type: relayMessageTypes.REGISTER_PLAYER, playerId });
    const { userId, userName } = peer;
    this.tellHost({ type: relayMessageTypes.PLAYER_CONNECTED, playerId, userId, userName });
  }

  leave(peer: Peer, closeCode?: number): void {
    peer.channel = null;
    if (peer === this.host) {
      const wasSilent = closeCode === relayClosures.timedOut.code;
      // A hidden page only keeps the game, so a host who is soon back goes on with his own copy.
      if (wasSilent || this.findHeir()?.isLooking) this.formerHostIds.add(peer.userId);
      this.findNewHost();
      return;
    }
    this.players.delete(peer.playerId);
    this.inbox.forget(peer);
    this.tellHost({ type: relayMessageTypes.PLAYER_DISCONNECTED, playerId: peer.playerId });
  }

  /** Throws on bad data. Game frames are readdressed in place. */
  receive(peer: Peer, frame: Buffer): void {
    if (!isGameFrame(frame)) {
      const message = decodeControl(frame);
      if (peer === this.host) this.obeyHost(message);
      else if (message.type === relayMessageTypes.PAGE_VISIBILITY) peer.isLooking = message.isVisible !== false;
    } else if (frame.length < ADDRESSED_HEADER_BYTES) {
      throw new Error('The frame has no address');
    } else if (peer !== this.host) {
      frame.writeUInt16BE(peer.playerId, 1);
      this.sendToHost(peer, frame);
    } else if (this.hasWorkingHost) {
      // Until a promoted player has announced himself, his frames are a player's, sent before he knew.
      this.sendToPlayers(frame);
    }
  }

  /** The host may doze, as a page does on a phone in a pocket, until somebody waits for him who can replace him. */
  replaceSilentHost(): void {
    const isSilent = this.hasWorkingHost
      ? this.now() - this.host.lastFrameAt > HOST_SILENCE_MS
      : this.now() - this.promotedAt > TAKEOVER_PATIENCE_MS;
    if (isSilent) this.replaceHost();
  }

  /** The host is back on another connection. Without a guest who takes over he reopens the game, which ends here. */
  releaseHost(): void {
    if (!this.replaceHost()) this.end();
  }

  /** Nobody looked when he went, and he is soon back. */
  isKeptFor(userId: string): boolean {
    const isSoon = this.now() - this.orphanedAt <= TAKEOVER_PATIENCE_MS;
    return isSoon && userId === this.replacedHostId && !this.formerHostIds.has(userId);
  }

  /** Its players have to join anew. */
  end(): void {
    for (const player of this.players.values()) player.close(closures.hostDisconnected);
    this.host.close(closures.hostDisconnected);
  }

  /** A former host asks for it. The friends behind his router lose their lines with him, and one of them may be the heir. */
  releaseHopelessHeir(): void {
    const isDead = ({ lastFrameAt, lastPongAt }: Peer) => Math.max(lastFrameAt, lastPongAt) <= this.orphanedAt;
    const hasTimeLeft = isDead(this.host)
      ? this.now() - this.orphanedAt <= DEAD_AFTER_MS
      : this.now() - this.promotedAt <= TAKEOVER_PATIENCE_MS;
    if (this.hasWorkingHost || hasTimeLeft) return;
    for (const player of this.players.values()) if (isDead(player)) player.close(relayClosures.timedOut);
    this.releaseHost();
  }

  /** Hands the host as much as his line takes at once. */
  fillHostsLine(): void {
    while (this.hasWorkingHost && this.host.outbox.hasRoom) {
      const frame = this.inbox.take();
      if (!frame) return;
      this.host.send(frame);
    }
  }

  /** Whoever comes back over another address has left a connection behind that nobody has closed. */
  private closeDeserted({ userId }: Peer): void {
    const deserted = [...this.players.values(), this.host].find((member) => member.userId === userId);
    if (!deserted || this.now() - deserted.lastFrameAt <= DESERTED_AFTER_MS) return;
    if (deserted !== this.host) deserted.close(relayClosures.alreadyInGame);
    else this.replaceHost();
  }

  /** False without a guest who looks at the game. */
  private replaceHost(): boolean {
    const isPossible = this.findHeir()?.isLooking === true;
    if (isPossible) this.host.close(relayClosures.timedOut);
    return isPossible;
  }

  private findRefusal({ userId }: Peer): Closure | null {
    const members = [this.host, ...this.players.values()];
    if (members.some((member) => member.userId === userId)) return relayClosures.alreadyInGame;
    return members.length >= gameConfig.maxCustomGameInstancePlayerCount ? relayClosures.gameFull : null;
  }

  private takePlayerId(): number {
    do this.lastPlayerId = (this.lastPlayerId % MAX_PLAYER_ID) + 1;
    while (this.players.has(this.lastPlayerId) || this.lastPlayerId === this.host.playerId);
    return this.lastPlayerId;
  }

  private sendToHost(sender: Peer, frame: Uint8Array): void {
    if (this.inbox.isEmpty && this.hasWorkingHost && this.host.outbox.hasRoom) this.host.send(frame);
    else this.inbox.add(sender, frame);
  }

  private tellHost(message: ControlMessage): void {
    this.inbox.announce(encodeControl(message));
    this.fillHostsLine();
  }

  private sendToPlayers(addressed: Buffer): void {
    const targetId = readPlayerId(addressed);
    const frame = addressed.subarray(ADDRESSED_HEADER_BYTES - 1);
    frame[0] = relayMessageTypes.RELAY_GAME_MESSAGE;
    if (targetId === relayMessageTypes.BROADCAST_TO_ALL_PLAYERS_ID) {
      for (const player of this.players.values()) player.send(frame);
      if (frame.length > LARGE_BROADCAST_BYTES) void this.holdHostBack();
      return;
    }
    const player = this.players.get(targetId);
    if (player && isJoinReply(frame)) {
      player.isLetIn = true;
      player.readingUntil = this.now() + frame.length / SLOWEST_BYTES_PER_MS;
    }
    player?.send(frame);
  }

  /** Reads no more of him until all have what he has sent. Whoever does not read holds up the game for a moment only. */
  private async holdHostBack(): Promise<void> {
    const { host, players } = this;
    const endAt = performance.now() + MAX_HOLD_MS;
    host.holdBack('broadcast', true);
    do await sleep(HOLD_STEP_MS);
    while (performance.now() < endAt && [...players.values()].some(({ outbox }) => !outbox.isClear));
    host.holdBack('broadcast', false);
  }

  private obeyHost({ type, playerId, reasonCode, message }: ControlMessage): void {
    if (type === relayMessageTypes.KICK_PLAYER) this.players.get(Number(playerId))?.close(kickOf(reasonCode, message));
    if (type !== relayMessageTypes.HOST_PING) return;
    this.hasWorkingHost = true;
    this.fillHostsLine();
    // By this he knows that his players could be heard as well.
    this.host.tell({ type });
  }

  /** Whoever has been here longest, but rather one who sees that it is his turn. */
  private findHeir(): Peer | undefined {
    const players = [...this.players.values()].filter(({ isLetIn }) => isLetIn);
    return players.find(({ isLooking }) => isLooking) ?? players[0];
  }

  /** A player who cannot host answers by leaving, which brings on the next. The game ends with the last one let in. */
  private findNewHost(): void {
    const heir = this.findHeir();
    if (!heir) {
      this.onEmpty();
      for (const stranger of this.players.values()) stranger.close(closures.hostDisconnected);
      return;
    }
    if (this.hasWorkingHost) {
      this.replacedHostId = this.host.userId;
      this.orphanedAt = this.now();
    }
    this.players.delete(heir.playerId);
    const others = [...this.players.values()];
    this.host = heir;
    this.promotedAt = this.now();
    this.hasWorkingHost = false;
    this.formerHostIds.delete(heir.userId);
    this.inbox.forget(heir);
    // The list below tells of all who came and went meanwhile.
    this.inbox.forgetNews();
    heir.tell({
      type: relayMessageTypes.HOST_MIGRATED,
      channelId: this.id,
      playerIds: others.map(({ playerId }) => playerId),
      playerUserIds: others.map(({ userId }) => userId),
      playerUserNames: others.map(({ userName }) => userName),
      formerHostUserId: this.replacedHostId,
    });
  }
}

/** The host's code and words, as far as a close frame can carry them. */
function kickOf(code: unknown, reason: unknown): Closure {
  return {
    code: typeof code === 'number' && isOwnCloseCode(code) ? code : closures.kicked.code,
    reason: typeof reason === 'string' && Buffer.byteLength(reason) <= MAX_CLOSE_REASON_BYTES ? reason : '',
  };
}
