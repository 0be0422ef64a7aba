// What whoever runs the services can set in their environment.

export function parsePort(setting: string, text: string): number {
  if (/^\d+$/.test(text) && Number(text) <= 65_535) return Number(text);
  throw new Error(`${setting} takes the number of a port, up to 65535, not "${text}".`);
}

/** Loopback, unless HOST names another address. */
export function listeningAddress(defaultPort: number) {
  return { host: process.env.HOST || '127.0.0.1', port: parsePort('PORT', process.env.PORT || `${defaultPort}`) };
}

/** Without a proxy that sets it, the forwarded address is whatever a caller likes. */
export const isBehindProxy = () => process.env.TRUST_PROXY === '1';
