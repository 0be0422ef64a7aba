/*
 * Builds the view that clients have of the players, from the loaded sockets and from
 * `disconnectedPlayers`. A closing socket that had loaded leaves an entry there, unless it was
 * kicked or the game is singleplayer. The entry goes when the same account connects again, when
 * the player is kicked, or when it has grown old with no vote open against it. Newcomers get the
 * full list, while later changes travel as single updates or disconnects.
 */
import { gameConfig } from '@/simulation/config/gameConfig';
import { type ConnectedPlayerData, messageCodes } from '../protocol/messages';
import type { PlayerSocket } from '../transports/Transport';
import type { ServerGame } from './ServerGame';

/** A player who left a while ago. Only `player` is told to the clients. */
export interface DisconnectedPlayerEntry {
  player: ConnectedPlayerData;
  /**
   * Null for a player without an account, who therefore cannot be matched to this entry when he
   * returns.
   */
  accountId: string | null;
  disconnectedAt: number;
}

/** Tells everybody who is there and who has left. */
export class PlayerLists {
  getConnectedPlayerData(this: ServerGame, socket: PlayerSocket): ConnectedPlayerData {
    return {
      socketId: socket.id,
      playerName: socket.playerName ?? '',
      countryId: socket.country?.id ?? null,
      countryName: socket.country?.name ?? null,
      isDeveloper: false,
      isHost: socket.id === this.gameServer.hostSocketId,
      isSpectator: Boolean(socket.isSpectator),
      relayPlayerId: socket.relayPlayerId ?? 0,
    };
  }

  getConnectedPlayersFullList(this: ServerGame): Record<string, ConnectedPlayerData> {
    // Departed players come second, and `Object.fromEntries` lets the later of two equal keys win,
    // so an entry would replace a connected player with the same socket id.
    const players = [
      ...this.loadedSockets().map((other) => this.getConnectedPlayerData(other)),
      ...[...this.disconnectedPlayers.values()].map((entry) => this.getDisconnectedPlayerClientData(entry)),
    ];
    return Object.fromEntries(players.map((player) => [player.socketId, player]));
  }

  sendConnectedPlayersFullList(this: ServerGame, socket: PlayerSocket): void {
    this.gameServer.sendData(socket, messageCodes.CONNECTED_PLAYERS_FULL_LIST, this.getConnectedPlayersFullList());
  }

  broadcastConnectedPlayerUpdate(this: ServerGame, socket: PlayerSocket): void {
    this.broadcast(messageCodes.CONNECTED_PLAYER_UPDATE, this.getConnectedPlayerData(socket));
  }

  /** Without an entry the player is gone from every list. */
  broadcastConnectedPlayerDisconnect(this: ServerGame, socketId: number, entry: DisconnectedPlayerEntry | null): void {
    // A null entry is passed on as null, which tells the clients to drop the player altogether.
    const disconnectedPlayer = entry && this.getDisconnectedPlayerClientData(entry);
    this.broadcast(messageCodes.CONNECTED_PLAYER_DISCONNECT, { socketId, disconnectedPlayer });
  }

  /**
   * Hands out `player` alone, so the account id and the time of leaving stay on the server.
   */
  getDisconnectedPlayerClientData(entry: DisconnectedPlayerEntry): ConnectedPlayerData {
    return entry.player;
  }

  onSocketConnection(this: ServerGame, socket: PlayerSocket): void {
    // Has to precede the full list, or the newcomer would find his own old entry in it.
    this.removeDisconnectedPlayerEntry(socket);
    this.sendConnectedPlayersFullList(socket);
    this.broadcastConnectedPlayerUpdate(socket);
  }

  /** Whoever was never welcomed leaves unnoticed, as he came. */
  onSocketClose(this: ServerGame, socket: PlayerSocket): void {
    if (!socket.isClientGameLoaded) return;
    const entry = this.getDisconnectedPlayerEntry(socket);
    if (entry) this.disconnectedPlayers.set(socket.id, entry);
    this.broadcastConnectedPlayerDisconnect(socket.id, entry);
    this.removeSocketCountry(socket);
  }

  getDisconnectedPlayerEntry(this: ServerGame, socket: PlayerSocket): DisconnectedPlayerEntry | null {
    // For these the caller broadcasts a disconnect without an entry, and they vanish from the
    // clients' lists.
    if (this.gameSession.isSingleplayer || !socket.isClientGameLoaded || socket.isKicked) return null;
    return {
      player: { ...this.getConnectedPlayerData(socket), isDisconnected: true, isHost: false },
      accountId: this.gameServer.getSocketAccountId(socket),
      disconnectedAt: this.gameServer.environment.now(),
    };
  }

  /** A player who comes back takes the place of his entry, and a vote against him follows him. */
  removeDisconnectedPlayerEntry(this: ServerGame, socket: PlayerSocket): void {
    const accountId = this.gameServer.getSocketAccountId(socket);
    if (accountId === null) return;
    // The loop does not stop at the first match, so several entries of one account are all
    // cleared.
    for (const [oldSocketId, entry] of this.disconnectedPlayers) {
      if (entry.accountId !== accountId) continue;
      this.unlistPlayer(oldSocketId);
      this.moveKickVote(oldSocketId, socket.id);
    }
  }

  unlistLongGonePlayers(this: ServerGame): void {
    const now = this.gameServer.environment.now();
    for (const [socketId, { disconnectedAt }] of this.disconnectedPlayers) {
      // An entry under an open vote is kept whatever its age, because `getKickTarget` needs it to
      // name and ban the player.
      if (!this.kickVotes.has(socketId) && now - disconnectedAt >= gameConfig.disconnectedPlayerListMs)
        this.unlistPlayer(socketId);
    }
  }

  unlistPlayer(this: ServerGame, socketId: number): void {
    // Also called for a kicked player who is still connected. There is no entry to delete then,
    // but the broadcast is still needed.
    this.disconnectedPlayers.delete(socketId);
    this.broadcastConnectedPlayerDisconnect(socketId, null);
  }
}
