import { messageCodes, type ServerGameState } from '../protocol/messages';
import type { PlayerSocket } from '../transports/Transport';
import type { ServerGame } from './ServerGame';

export interface MigratedPlayer {
  socketId: number;
  /** 0 for the previous host. */
  relayPlayerId: number;
  playerName: string;
  countryId: number | null;
  isSpectator: boolean;
}

/** What a client knows of the session when it becomes the host. The world it has already. */
export interface HostMigrationData {
  players: MigratedPlayer[];
  gameState: ServerGameState;
  elapsedTime: number;
}

/** Takes a session over from a host who is gone. */
export class Migration {
  adoptMigratedState(this: ServerGame, { gameState, elapsedTime }: HostMigrationData): void {
    this.gameState = gameState;
    this.elapsedTime = elapsedTime;
  }

  bindMigratedSocket(this: ServerGame, socket: PlayerSocket, player: MigratedPlayer): void {
    socket.isSpectator = player.isSpectator;
    const country = this.gameProcessor.COUNTRIES.get(player.countryId);
    if (!country) return;
    this.linkSocketCountry(socket, country);
    // A choice is announced at once but reaches the world with the next tick, which the old host may not have sent.
    if (!country._isHuman) this.setCountryHuman(country, true);
  }

  /** Asks the world, not the list of players: one who left just before the old host is in no list any more. */
  releaseUnclaimedMigratedCountries(this: ServerGame): void {
    for (const country of this.gameProcessor.COUNTRIES) {
      if (country._isHuman && !this.countryIdToSocketMap.has(country.id)) this.setCountryHuman(country, false);
    }
  }

  broadcastHostMigrated(this: ServerGame, playerName: string): void {
    this.broadcast(messageCodes.CHAT_MESSAGE, { type: 'system_host_migrated', playerName });
  }
}
