import type { HostMigrationData } from '@/server/game/migration';
import { closures } from '@/server/protocol/closeCodes';
import { connectionManager } from '@/server/transports/connectionManager';
import type { RelayTakeover } from '@/server/transports/RelayClientTransport';
import { gameConfig } from '@/simulation/config/gameConfig';
import type { ClientGame } from './ClientGame';

/** The host is gone, and the relay has picked this client to carry the game on. */
export class HostMigration {
  /** Declining means leaving: the relay then picks another player. */
  onPromotedToRelayHost(this: ClientGame, takeover: RelayTakeover): void {
    const { code, reason } = closures.hostDisconnected;
    try {
      if (!takeOver(this, takeover)) takeover.ws.close(code, reason);
    } catch (error) {
      console.error('Host migration failed, handing the channel on:', error);
      takeover.ws.close(code, reason);
      connectionManager.disconnect();
      this.onDisconnect({ code, reason });
    }
  }

  getHostMigrationData(this: ClientGame): HostMigrationData {
    const players = [...this.connectedPlayerMap.values()].map((player) => ({
      socketId: player.socketId,
      relayPlayerId: player.relayPlayerId ?? 0,
      playerName: player.playerName,
      countryId: player.countryId ?? null,
      isSpectator: Boolean(player.isSpectator),
    }));
    const elapsedTime =
      this.serverGameState === 'game_started'
        ? this.gameProcessor.gameTickCounter * gameConfig.updateTick
        : this.serverElapsedTime + Date.now() - this.serverElapsedTimeSetAt;
    return { players, gameState: this.serverGameState, elapsedTime };
  }
}

function takeOver(game: ClientGame, takeover: RelayTakeover): boolean {
  if (game.hasLocalServer() || game.ownSocketId === null) return false;
  // The others have all that the old host sent. It may also show that this world has diverged.
  game.processBufferedNetworkMessages(Infinity);
  const transport = game.isDesynced ? null : connectionManager.takeOverAsRelayHost(game, takeover);
  if (!transport) return false;
  game.isHost = true;
  game.updateCanKickInstantly();
  game.networkCommunicator.replaceSocketForMigration(transport);
  return true;
}
