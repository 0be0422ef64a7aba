// Builds the transports of a game. There is at most one connection and one in-process server at a time.
import type { HostMigrationData } from '../game/migration';
import { type HostingClient, LocalGameServer } from '../LocalGameServer';
import { auth } from '../online/auth';
import type { Closure } from '../protocol/closeCodes';
import type { ConnectionConfig } from '../session';
import { DirectClientTransport } from './DirectClientTransport';
import { LocalHostTransport } from './localTransports';
import { RelayClientTransport, type RelayTakeover } from './RelayClientTransport';
import { RelayHostTransport } from './RelayHostTransport';
import type { ClientTransport } from './Transport';

/** What the manager needs of the client game that it connects. */
export interface ConnectingClient extends HostingClient {
  $store: {
    state: { modHash: string | null; modNames: string[]; gameDisplayName: string };
    commit(name: 'activeRelayChannelId', channelId: string): void;
  };
  $globalEvents: { $emit(event: 'relay-status-change', isConnected: boolean): void };
  ownSocketId: number | null;
  getHostMigrationData(): HostMigrationData;
  onPromotedToRelayHost(takeover: RelayTakeover): void;
  onDisconnect(closure: Closure): void;
  /** Never fails, and comes to an end whatever the storage does. */
  saveLastCopy(): Promise<void>;
  steamStartNewGameLobby(): void;
}

let clientTransport: ClientTransport | null = null;
let localGameServer: LocalGameServer | null = null;

/** The server's first socket, and so its host, is this page's own. */
function adoptServer(server: LocalGameServer, clientGame: ConnectingClient, socketId?: number): ClientTransport {
  localGameServer = server;
  const hostTransport = new LocalHostTransport(server, clientGame, socketId);
  server.transports.push(hostTransport);
  return hostTransport.clientTransport;
}

function openToRelay(server: LocalGameServer, clientGame: ConnectingClient, takeover?: RelayTakeover): void {
  const { $store, $globalEvents } = clientGame;
  const hostName = () => $store.state.gameDisplayName;
  const onRegistered = (channelId: string) => {
    $store.commit('activeRelayChannelId', channelId);
    clientGame.steamStartNewGameLobby();
  };
  const onStatusChange = (isConnected: boolean) => $globalEvents.$emit('relay-status-change', isConnected);
  const onReplaced = async (closure: Closure) => {
    // Whoever has taken the game over may close it at any moment. A lobby is no loss.
    if (server.game.isGameStarted) await clientGame.saveLastCopy();
    clientGame.onDisconnect(closure);
  };
  server.transports.push(
    new RelayHostTransport(server, auth, hostName, onRegistered, onStatusChange, onReplaced, takeover),
  );
}

export const connectionManager = {
  connect(
    config: ConnectionConfig,
    clientGame: ConnectingClient,
    onConnected: (transport: ClientTransport) => void,
    onDisconnect: (closure: Closure) => void,
  ): void {
    connectionManager.disconnect();
    // A connection that this page has ended itself is no loss.
    const onLost = (closure: Closure) => clientTransport && onDisconnect(closure);
    if (config.type === 'singleplayer' || config.type === 'custom_host') {
      const isMultiplayer = config.type === 'custom_host';
      const server = new LocalGameServer(clientGame, { isMultiplayer });
      clientTransport = adoptServer(server, clientGame);
      if (isMultiplayer) openToRelay(server, clientGame);
      onConnected(clientTransport);
    } else if (config.type === 'relay_join') {
      const transport = new RelayClientTransport();
      clientTransport = transport;
      transport.connect(
        config.relayUrl,
        config.relayChannelId,
        auth.getGameToken(),
        () => onConnected(transport),
        onLost,
        (takeover) => clientGame.onPromotedToRelayHost(takeover),
      );
    } else if (config.type === 'direct_official') {
      const transport = new DirectClientTransport();
      clientTransport = transport;
      transport.connect(config.address, () => onConnected(transport), onLost);
    }
  },

  /** Continues the game on a server in this page, over the relay socket that the player had. Null if one runs. */
  takeOverAsRelayHost(clientGame: ConnectingClient, takeover: RelayTakeover): ClientTransport | null {
    if (localGameServer) return null;
    const migration = clientGame.getHostMigrationData();
    const server = new LocalGameServer(clientGame, { isMultiplayer: true, migration });
    const transport = adoptServer(server, clientGame, clientGame.ownSocketId ?? undefined);
    openToRelay(server, clientGame, takeover);
    if (clientTransport instanceof RelayClientTransport) clientTransport.detach();
    clientTransport = transport;
    server.startMigratedGame(clientGame.$store.state.gameDisplayName, takeover.formerHostUserId);
    return transport;
  },

  getLocalGameServer: () => localGameServer,

  /** The connection stands, but nothing gets through. */
  isStalled: () => [clientTransport, ...(localGameServer?.transports ?? [])].some((transport) => transport?.isDeaf),

  disconnect(): void {
    clientTransport?.disconnect();
    clientTransport = null;
    localGameServer?.destroy();
    localGameServer = null;
  },
};
