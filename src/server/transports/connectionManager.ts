// Builds the transports of a game. There is at most one connection and one in-process server at a time.
import { type HostingClient, LocalGameServer } from '../LocalGameServer';
import type { Closure } from '../protocol/closeCodes';
import type { ConnectionConfig } from '../session';
import { LocalHostTransport } from './localTransports';
import type { ClientTransport } from './Transport';

let clientTransport: ClientTransport | null = null;
let localGameServer: LocalGameServer | null = null;

function startLocalServer(clientGame: HostingClient, isMultiplayer: boolean): ClientTransport {
  localGameServer = new LocalGameServer(clientGame, { isMultiplayer });
  const hostTransport = new LocalHostTransport(localGameServer, clientGame);
  localGameServer.transports.push(hostTransport);
  return hostTransport.clientTransport;
}

export const connectionManager = {
  connect(
    config: ConnectionConfig,
    clientGame: HostingClient,
    onConnected: (transport: ClientTransport) => void,
    _onDisconnect: (closure: Closure) => void,
  ): void {
    connectionManager.disconnect();
    if (config.type !== 'singleplayer') return;
    clientTransport = startLocalServer(clientGame, false);
    onConnected(clientTransport);
  },

  getLocalGameServer: () => localGameServer,

  disconnect(): void {
    clientTransport?.disconnect();
    clientTransport = null;
    localGameServer?.destroy();
    localGameServer = null;
  },
};
