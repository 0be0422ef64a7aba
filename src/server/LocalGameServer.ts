import { gameConfig } from '@/simulation/config/gameConfig';
import type { GameProcessor } from '@/simulation/GameProcessor';
import { getTickTimeForSpeed } from '@/simulation/maths/time';
import { pageEnvironment, type ServerEnvironment } from './environment';
import { GameServer } from './GameServer';
import type { HostMigrationData, MigratedPlayer } from './game/migration';
import { closures } from './protocol/closeCodes';
import { type MatchmakerUpdateMessage, messageCodes, type ServerTick } from './protocol/messages';
import type { GameSession } from './session';
import { TickLoop } from './TickLoop';
import { socketIds } from './transports/socketIds';
import type { PlayerSocket } from './transports/Transport';

/** A single failure passes, but a mod can fail in every tick. */
const FAILURES_OF_A_STOPPED_GAME = 20;

/** What a server needs of the client game whose page it lives in. */
export interface HostingClient {
  /** With its map loaded. Server and client share this one world. */
  gameProcessor: GameProcessor;
  gameSession: GameSession;
  $store?: { state: { modHash: string | null; modNames: string[] } };
  onServerTick(tick: ServerTick): void;
  /** Every tick fails now, and time stands still here and for the guests. */
  onTicksFailing?(error: unknown): void;
}

interface LocalServerOptions {
  isMultiplayer: boolean;
  migration?: HostMigrationData;
  environment?: ServerEnvironment;
}

/** The server inside a player's own page: for single player, for hosting, and for taking over from a lost host. */
export class LocalGameServer extends GameServer {
  private readonly loop = new TickLoop(this.environment, () => this.runWatchedTick());
  private failuresInARow = 0;
  /** The players of the previous host who have not come back yet; null outside a migration. */
  private unclaimedPlayers: Set<MigratedPlayer> | null = null;

  constructor(
    private readonly clientGame: HostingClient,
    { isMultiplayer, migration, environment = pageEnvironment }: LocalServerOptions,
  ) {
    const { gameSession, gameProcessor } = clientGame;
    super(
      isMultiplayer ? { ...gameSession, isClientHosted: true, isHostMigration: Boolean(migration) } : gameSession,
      gameProcessor,
      environment,
    );
    this.game.followGameSpeed();
    if (migration) {
      this.unclaimedPlayers = new Set(migration.players);
      this.game.adoptMigratedState(migration);
      for (const { socketId } of migration.players) socketIds.reserveUpTo(socketId);
    } else {
      gameProcessor.gameSpeed = gameSession.isScenarioEditor ? 0 : gameConfig.singleplayerStartingSpeed;
      this.setGameLoopSpeed(getTickTimeForSpeed(gameProcessor.gameSpeed));
    }
    if (isMultiplayer) this.startPingLoop();
  }

  override getModHash(): string | null {
    return this.clientGame.$store?.state.modHash ?? null;
  }

  override getSocketUserId(socket: PlayerSocket): string | null {
    return this.gameSession.lockCountrySelection ? this.getSocketAccountId(socket) : null;
  }

  override getSocketAccountId(socket: PlayerSocket): string | null {
    return socket.userId ?? null;
  }

  /** The first socket is the host's own. */
  override addSocket(socket: PlayerSocket): void {
    this.adoptMigratedSocket(socket);
    this.hostSocketId ??= socket.id;
    super.addSocket(socket);
  }

  private adoptMigratedSocket(socket: PlayerSocket): void {
    const player = [...(this.unclaimedPlayers ?? [])].find((player) =>
      socket.relayPlayerId ? player.relayPlayerId === socket.relayPlayerId : player.socketId === socket.id,
    );
    if (!player) return;
    this.unclaimedPlayers?.delete(player);
    socket.id = player.socketId;
    socket.playerName = socket.userName || player.playerName;
    socket.isClientGameLoaded = true;
    this.game.bindMigratedSocket(socket, player);
  }

  /** Once the transports have added the sockets of everybody who stayed. */
  startMigratedGame(hostName: string, formerHostUserId?: string): void {
    this.dropStrandedMigratedSockets();
    if (formerHostUserId) this.expectFormerHost(formerHostUserId);
    const host = this.SOCKETS.get(this.hostSocketId);
    if (host) host.playerName = hostName;
    this.game.releaseUnclaimedMigratedCountries();
    this.game.broadcast(messageCodes.CONNECTED_PLAYERS_FULL_LIST, this.game.getConnectedPlayersFullList());
    // Votes and reservations went with the previous host, and the clients have to forget them too.
    this.game.broadcastKickVotes();
    this.broadcastReservedCountries();
    this.game.broadcastHostMigrated(hostName);
    this.unclaimedPlayers = null;
    this.setGameLoopSpeed(getTickTimeForSpeed(this.game.gameProcessor.gameSpeed));
  }

  /** He may come back, like any player who has left. Only the relay knows his account. */
  private expectFormerHost(userId: string): void {
    const formerHost = [...(this.unclaimedPlayers ?? [])].find(({ relayPlayerId }) => relayPlayerId === 0);
    if (formerHost?.countryId == null || !this.game.isGameStarted) return;
    this._joinQueue.letGoFirst(userId);
    if (this.gameSession.lockCountrySelection) this.reserveCountry(userId, formerHost.countryId);
  }

  private dropStrandedMigratedSockets(): void {
    for (const socket of this.SOCKETS) {
      if (socket.isMigrated && !socket.isClientGameLoaded) this.closeSocket(socket, closures.hostDisconnected);
    }
  }

  setGameLoopSpeed(tickTimeMs: number): void {
    if (!this._isDestroyed) this.loop.start(tickTimeMs);
  }

  private runWatchedTick(): void {
    try {
      this.runServerTick();
      this.failuresInARow = 0;
    } catch (error) {
      if (++this.failuresInARow === FAILURES_OF_A_STOPPED_GAME) this.clientGame.onTicksFailing?.(error);
      throw error;
    }
  }

  stopGameLoop(): void {
    this.loop.stop();
  }

  override getMatchmakerUpdateMessage(): MatchmakerUpdateMessage {
    return {
      ...super.getMatchmakerUpdateMessage(),
      maxPlayers: gameConfig.maxCustomGameInstancePlayerCount,
      isPublicGame: Boolean(this.gameSession.isPublicGame),
      modHash: this.getModHash(),
      modNames: this.clientGame.$store?.state.modNames ?? [],
    };
  }

  override destroy(): void {
    this.stopGameLoop();
    super.destroy();
  }
}
