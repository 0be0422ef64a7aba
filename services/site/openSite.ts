import { once } from 'node:events';
import { createServer, type IncomingMessage, type Server, type ServerResponse } from 'node:http';
import type { Socket } from 'node:net';
import type { Duplex } from 'node:stream';
import { getRequestListener } from '@hono/node-server';
import { Hono } from 'hono';
import { RELAY_PATH } from '@/server/protocol/lobby';
import { isRecord } from '@/simulation/foundations/values';

/** The largest scenario on the slowest line that a page waits for. Headers still have to come within a minute. */
const REQUEST_TIMEOUT_MS = 40 * 60 * 1000;

/** The matchmaker and the relay, or whatever stands in for them. */
export interface OnlineEnd {
  admitConnection?(socket: Socket): boolean;
  /** Answers the matchmaker's requests and passes all others on. */
  middleware(request: IncomingMessage, response: ServerResponse, next: () => void): void;
  /** Takes a socket that asks for the relay. */
  upgrade(request: IncomingMessage, stream: Duplex, head: Buffer): void;
  close(): void;
}

export type Pages = Pick<Hono, 'fetch'>;

export interface SiteOptions {
  host: string;
  /** 0 for any free one. */
  port: number;
  /** Closed with the site. */
  online: OnlineEnd;
  /** Those that must be made first are asked for once the port is taken. Whoever calls earlier waits for them. */
  pages?: Pages | (() => Promise<Pages>);
  /** Asked of every request and socket. Without it, any host name will do. */
  admits?(request: IncomingMessage): boolean;
}

export interface Site {
  server: Server;
  port: number;
  close(): Promise<void>;
}

/** A site never moves to another port by itself: a browser keeps saves and settings by address. */
export class PortTakenError extends Error {}

/** The pages and the online services on one port. */
export async function openSite({ host, port, online, pages = new Hono(), admits }: SiteOptions): Promise<Site> {
  let answerWithPage: Promise<ReturnType<typeof getRequestListener>>;
  const server = createServer({ requestTimeout: REQUEST_TIMEOUT_MS }, (request, response) => {
    response.setHeader('X-Content-Type-Options', 'nosniff');
    if (admits && !admits(request)) response.writeHead(403).end();
    else
      online.middleware(request, response, () =>
        answerWithPage.then(
          (answer) => answer(request, response),
          () => response.destroy(),
        ),
      );
  });
  server.on('connection', (socket) => {
    if (online.admitConnection?.(socket) === false) socket.destroy();
  });
  server.on('upgrade', (request, stream, head) => {
    if (request.url !== RELAY_PATH || (admits && !admits(request))) stream.destroy();
    else online.upgrade(request, stream, head);
  });

  try {
    await once(server.listen(port, host), 'listening');
  } catch (error) {
    online.close();
    throw isRecord(error) && error.code === 'EADDRINUSE' ? new PortTakenError(`Port ${port} is taken.`) : error;
  }
  const close = async () => {
    server.close().closeAllConnections();
    online.close();
    await once(server, 'close');
  };
  answerWithPage = Promise.resolve(typeof pages === 'function' ? pages() : pages).then(({ fetch }) =>
    getRequestListener(fetch),
  );
  await answerWithPage.catch(async (error) => {
    await close();
    throw error;
  });
  const address = server.address();
  return { server, port: address && typeof address === 'object' ? address.port : port, close };
}
