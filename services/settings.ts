// What whoever runs the services can set in their environment.
import { mkdirSync } from 'node:fs';
import { join } from 'node:path';

/** Where the accounts are kept from one run to the next. */
export function accountsFile(dataFolder = 'data'): string {
  mkdirSync(dataFolder, { recursive: true });
  return join(dataFolder, 'accounts.db');
}

/** Loopback, unless HOST names another address. */
export function listeningAddress(defaultPort: number) {
  return { host: process.env.HOST || '127.0.0.1', port: Number(process.env.PORT || defaultPort) };
}

/** Without a proxy that sets it, the forwarded address is whatever a caller likes. */
export const isBehindProxy = () => process.env.TRUST_PROXY === '1';
