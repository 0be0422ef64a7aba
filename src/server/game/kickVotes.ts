/*
 * Collects ballots against a player, keyed by the target's socket id in `kickVotes`, and bans the
 * target once enough are in. A chat command or a direct request leads to `handleKickVote`, which
 * kicks at once for the host of a private game and otherwise casts a ballot. The required number
 * follows the loaded sockets, so `updateKickVotes` has to be run repeatedly to expire votes and to
 * pass those whose threshold has dropped. Targets may be connected or listed in
 * `disconnectedPlayers`, and a vote keeps such an entry listed.
 */
import { gameConfig } from '@/simulation/config/gameConfig';
import { messageCodes } from '../protocol/messages';
import type { PlayerSocket } from '../transports/Transport';
import type { ServerGame } from './ServerGame';

export interface KickVote {
  /** One an account, however many connections it has. */
  voterKeys: Set<string>;
  /**
   * On the clock of `environment.now()`. Set by the first ballot; later ones do not extend it.
   */
  expiresAt: number;
}

interface KickTarget {
  socketId: number;
  playerName: string;
  countryId: number | null;
  accountId: string | null;
}

/**
 * Keeps the socket id and the account id out of the chat messages.
 */
const about = ({ playerName, countryId }: KickTarget) => ({ playerName, countryId });

/** Voting a player out of the game, present or lately gone. */
export class KickVotes {
  handleVoteKickCommand(this: ServerGame, socket: PlayerSocket, text: string): void {
    const countryId = Number(/@(\d{1,7})/.exec(text)?.[1]);
    // The connected holder of the country comes first. Otherwise the last listed of the departed
    // players who had it is taken, as several may have played it in turn.
    const targetId =
      this.countryIdToSocketMap.get(countryId)?.id ??
      [...this.disconnectedPlayers].findLast(([, { player }]) => player.countryId === countryId)?.[0];
    if (targetId !== undefined && targetId !== socket.id) this.handleKickVote(socket, targetId);
    else this.gameServer.sendData(socket, messageCodes.CHAT_MESSAGE, { type: 'system_kick_vote_no_target' });
  }

  handleKickVote(this: ServerGame, socket: PlayerSocket, targetId: unknown): void {
    if (this.gameSession.isSingleplayer || typeof targetId !== 'number') return;
    // Neither oneself nor the host can be voted out.
    if (targetId === socket.id || targetId === this.gameServer.hostSocketId) return;
    const target = this.getKickTarget(targetId);
    if (!target) return;
    if (this.isInstantKickAllowed(socket)) this.kickPlayer(target);
    else castBallot(this, this.getKickVoterKey(socket), target);
  }

  getKickVoterKey(this: ServerGame, socket: PlayerSocket): string {
    const accountId = this.gameServer.getSocketAccountId(socket);
    // The prefixes keep the two kinds of id apart: socket 7 becomes "s7" and account 7 becomes
    // "u7".
    return accountId === null ? `s${socket.id}` : `u${accountId}`;
  }

  getRequiredKickVotes(this: ServerGame, targetId: number): number {
    // The target has no say in the number. If the share were 0.5, seven other loaded players would
    // need ceil(3.5) = 4 votes, unless the configured minimum is higher.
    const electorate = this.loadedSockets().filter(({ id }) => id !== targetId).length;
    return Math.max(gameConfig.kickVoteMinVotes, Math.ceil(electorate * gameConfig.kickVoteRequiredShare));
  }

  getKickTarget(this: ServerGame, socketId: number): KickTarget | null {
    const socket = this.SOCKETS.get(socketId);
    // A socket that is still loading counts as absent, so the lookup falls through to the departed
    // players and gives null if it is not there either.
    const listed = socket?.isClientGameLoaded
      ? { player: this.getConnectedPlayerData(socket), accountId: this.gameServer.getSocketAccountId(socket) }
      : this.disconnectedPlayers.get(socketId);
    return listed ? { ...listed.player, accountId: listed.accountId } : null;
  }

  /** The host of a private game needs no vote. */
  isInstantKickAllowed(this: ServerGame, socket: PlayerSocket): boolean {
    const { isClientHosted, isPublicGame } = this.gameSession;
    return socket.id === this.gameServer.hostSocketId && Boolean(isClientHosted) && !isPublicGame;
  }

  kickPlayer(this: ServerGame, target: KickTarget): void {
    // Removed before the closing broadcast, so that the list sent there no longer shows this vote.
    // After an instant kick there may be none to remove.
    this.kickVotes.delete(target.socketId);
    this.broadcastSystemChatMessage({ type: 'system_player_kicked', ...about(target) });
    this.gameServer.banPlayer(target.accountId, target.socketId);
    this.unlistPlayer(target.socketId);
    this.broadcastKickVotes();
  }

  /** A ballot goes with its voter, or one player could cast them all, each time under another account. */
  withdrawBallots(this: ServerGame, socket: PlayerSocket): void {
    const voterKey = this.getKickVoterKey(socket);
    // Copied into an array first, because emptied votes are deleted below and the number of
    // affected ones is still needed afterwards.
    const votes = [...this.kickVotes].filter(([, { voterKeys }]) => voterKeys.has(voterKey));
    for (const [targetId, { voterKeys }] of votes) {
      voterKeys.delete(voterKey);
      if (voterKeys.size === 0) this.kickVotes.delete(targetId);
    }
    if (votes.length > 0) this.broadcastKickVotes();
  }

  moveKickVote(this: ServerGame, oldSocketId: number, newSocketId: number): void {
    const vote = this.kickVotes.get(oldSocketId);
    if (!vote) return;
    this.kickVotes.delete(oldSocketId);
    // The same object moves to the new id, so its ballots and its expiry time are kept.
    this.kickVotes.set(newSocketId, vote);
    this.broadcastKickVotes();
  }

  broadcastKickVotes(this: ServerGame): void {
    const now = this.gameServer.environment.now();
    // Time is sent as a remainder, not as a moment, so clients need not share the server's clock:
    // with `expiresAt` 61000 and now 60400.4 they get 600.
    const statuses = [...this.kickVotes].map(([targetSocketId, vote]) => ({
      targetSocketId,
      voteCount: vote.voterKeys.size,
      requiredVotes: this.getRequiredKickVotes(targetSocketId),
      remainingMs: Math.max(0, Math.round(vote.expiresAt - now)),
    }));
    this.broadcast(messageCodes.KICK_VOTES_UPDATE, statuses, this.loadedSockets());
  }

  /** A vote also passes when so many players have left that its ballots are enough. */
  updateKickVotes(this: ServerGame): void {
    const now = this.gameServer.environment.now();
    const openVotes = this.kickVotes.size;
    for (const [targetId, vote] of this.kickVotes) {
      // Expiry wins over the count: a vote that has run out fails here even if its ballots would
      // now be enough.
      const hasExpired = now >= vote.expiresAt;
      if (!hasExpired && vote.voterKeys.size < this.getRequiredKickVotes(targetId)) continue;
      this.kickVotes.delete(targetId);
      const target = this.getKickTarget(targetId);
      // The target is in neither list any more, so the vote ends without a message.
      if (!target) continue;
      if (hasExpired) this.broadcastSystemChatMessage({ type: 'system_kick_vote_failed', ...about(target) });
      else this.kickPlayer(target);
    }
    // Comes after the loop because an open vote protects its target's entry; one that has just
    // failed can free the entry in the same pass.
    this.unlistLongGonePlayers();
    if (this.kickVotes.size !== openVotes) this.broadcastKickVotes();
  }
}

function castBallot(game: ServerGame, voterKey: string, target: KickTarget): void {
  const expiresAt = game.gameServer.environment.now() + gameConfig.kickVoteDurationMs;
  // `expiresAt` counts just for a new vote; an existing one keeps its own.
  const vote = game.kickVotes.get(target.socketId) ?? { voterKeys: new Set<string>(), expiresAt };
  game.kickVotes.set(target.socketId, vote);
  // A second ballot under the same key changes nothing and is not announced.
  if (vote.voterKeys.has(voterKey)) return;
  const voteCount = vote.voterKeys.add(voterKey).size;
  const requiredVotes = game.getRequiredKickVotes(target.socketId);
  game.broadcastSystemChatMessage({ type: 'system_kick_vote', ...about(target), voteCount, requiredVotes });
  // `kickPlayer` sends the new vote list itself, hence the broadcast in the other branch alone.
  if (voteCount >= requiredVotes) game.kickPlayer(target);
  else game.broadcastKickVotes();
}
