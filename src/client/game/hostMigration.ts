import type { HostMigrationData } from '@/server/game/migration';
import { closures } from '@/server/protocol/closeCodes';
import { keepAliveConfig } from '@/server/protocol/messages';
import { connectionManager } from '@/server/transports/connectionManager';
import type { RelayTakeover } from '@/server/transports/RelayClientTransport';
import { isOpen } from '@/server/transports/sockets';
import { gameConfig } from '@/simulation/config/gameConfig';
import type { ClientGame } from './ClientGame';

/** The rest of the relay's patience is for the way there and for the new server. */
const CATCH_UP_MS = keepAliveConfig.TAKEOVER_TIMEOUT - 3000;

/** The host is gone, and the relay has picked this client to carry the game on. */
export class HostMigration {
  /** Declining means leaving: the relay then picks another player. */
  async onPromotedToRelayHost(this: ClientGame, takeover: RelayTakeover): Promise<void> {
    const { code, reason } = closures.hostDisconnected;
    try {
      const hasCaughtUp = await catchUp(this);
      // The player may have left meanwhile.
      if (!isOpen(takeover.ws)) return;
      if (!hasCaughtUp || !takeOver(this, takeover)) takeover.ws.close(code, reason);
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

/**
 * The others have all that the old host sent, so it comes first, in slices and also in a page without frames. False when
 * that takes too long, or shows that this world has diverged.
 */
async function catchUp(game: ClientGame): Promise<boolean> {
  const endMs = performance.now() + CATCH_UP_MS;
  while (!game.isDesynced && performance.now() < endMs) {
    game.processBufferedNetworkMessages();
    if (game._pendingNetworkMessages.length === 0) return !game.isDesynced;
    await nextTask();
  }
  return false;
}

/** Unlike a timer, a message is not held back in a hidden page. */
function nextTask(): Promise<void> {
  return new Promise((resolve) => {
    const { port1, port2 } = new MessageChannel();
    port1.onmessage = () => {
      port1.close();
      resolve();
    };
    port2.postMessage(null);
  });
}

function takeOver(game: ClientGame, takeover: RelayTakeover): boolean {
  if (game.hasLocalServer() || game.ownSocketId === null) return false;
  const transport = connectionManager.takeOverAsRelayHost(game, takeover);
  if (!transport) return false;
  game.isHost = true;
  game.updateCanKickInstantly();
  game.networkCommunicator.replaceSocketForMigration(transport);
  return true;
}
