// The real services on a free loopback port, for tests and benchmarks.
import { once } from 'node:events';
import { createServer } from 'node:http';
import { MATCHMAKER_PATH, RELAY_PATH } from '@/server/protocol/lobby';
import { IN_MEMORY, OnlineServices } from '../OnlineServices';

export async function serveLocally(databaseFile = IN_MEMORY, relayClock?: () => number) {
  const services = new OnlineServices(databaseFile, relayClock);
  const server = createServer((request, response) =>
    services.middleware(request, response, () => response.writeHead(404).end()),
  );
  services.attachTo(server);
  await once(server.listen(0, '127.0.0.1'), 'listening');
  const address = server.address();
  const host = `127.0.0.1:${typeof address === 'object' && address?.port}`;
  return {
    services,
    matchmakerIp: `http://${host}${MATCHMAKER_PATH}`,
    relayUrl: `ws://${host}${RELAY_PATH}`,
    async close(): Promise<void> {
      services.relay.close();
      server.close().closeAllConnections();
      await once(server, 'close');
    },
  };
}

export type LocalServices = Awaited<ReturnType<typeof serveLocally>>;
