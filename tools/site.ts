// The page and the online services on one port.
import { mkdirSync } from 'node:fs';
import type { InlineConfig, PreviewServer, ViteDevServer } from 'vite';
import { OnlineServices } from '../services/OnlineServices';

const DATA_FOLDER = 'data';

/** Where the accounts are kept from one run to the next. */
export function accountsFile(): string {
  mkdirSync(DATA_FOLDER, { recursive: true });
  return `${DATA_FOLDER}/accounts.db`;
}

/** Loopback, unless HOST names another address. */
export function listeningAddress(defaultPort: number) {
  return { host: process.env.HOST ?? '127.0.0.1', port: Number(process.env.PORT ?? defaultPort) };
}

/** Adds the matchmaker and the relay to the server of a built page, or to the development server. */
export function withServices(databaseFile: string, config: InlineConfig): InlineConfig {
  const mount = ({ middlewares, httpServer }: PreviewServer | ViteDevServer) => {
    if (!httpServer) return;
    const services = new OnlineServices(databaseFile);
    middlewares.use(services.middleware);
    services.attachTo(httpServer);
  };
  return { ...config, plugins: [{ name: 'online-services', configureServer: mount, configurePreviewServer: mount }] };
}
