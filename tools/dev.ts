// The development server, with the matchmaker and the relay beside it.
import { createServer, type ViteDevServer } from 'vite';
import { RELAY_PATH } from '@/server/protocol/lobby';
import { endWithNpm } from '../services/endWithNpm';
import { openServices } from '../services/openServices';
import { listeningAddress } from '../services/settings';

function mountServices({ middlewares, httpServer }: ViteDevServer): void {
  const services = openServices('data');
  middlewares.use(services.middleware);
  // Vite listens for upgrades on this server too, for its hot reload socket, so a request for
  // another path is left alone and not closed.
  httpServer?.on('upgrade', (request, stream, head) => {
    if (request.url === RELAY_PATH) services.upgrade(request, stream, head);
  });
  httpServer?.once('close', () => services.close());
}

endWithNpm();
/**
 * With strictPort a port that is taken ends the start with an error, instead of moving on to the
 * next free one.
 */
const server = await createServer({
  server: { ...listeningAddress(5173), strictPort: true },
  plugins: [{ name: 'online-services', configureServer: mountServices }],
});
await server.listen();
server.printUrls();
