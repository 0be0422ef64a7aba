import { type ClientRequest, type IncomingMessage, request as requestPlainly, type ServerResponse } from 'node:http';
import { request as requestSecurely } from 'node:https';
import { type Duplex, pipeline } from 'node:stream';
import { MATCHMAKER_PATH } from '@/server/protocol/lobby';
import type { OnlineEnd } from '../services/site/openSite';

const BAD_GATEWAY = 502;

/** Node reads a status such as 099, but throws when it is to write one. */
const statusOf = ({ statusCode = 0 }: IncomingMessage) => (statusCode >= 200 ? statusCode : BAD_GATEWAY);

/** Passes matchmaker requests and relay sockets on to a friend's `npm start`, so that the page keeps to its own origin. */
export class FriendsServices implements OnlineEnd {
  private readonly sockets = new Set<Duplex>();

  constructor(private readonly address: URL) {}

  middleware(request: IncomingMessage, response: ServerResponse, next: () => void): void {
    if (!request.url?.startsWith(`${MATCHMAKER_PATH}/`)) {
      next();
      return;
    }
    const onward = this.passOn(request)
      .on('response', (answer) => {
        // Whatever the friend answers comes from our origin now, and so must never pass for a page or a script.
        response.writeHead(statusOf(answer), { 'Content-Type': 'application/json' });
        pipeline(answer, response, () => {});
      })
      .on('error', () => {
        if (response.headersSent) return;
        response.writeHead(BAD_GATEWAY).end(JSON.stringify({ message: `${this.address.host} does not answer.` }));
      });
    response.on('close', () => onward.destroy());
    request.pipe(onward);
  }

  upgrade(request: IncomingMessage, stream: Duplex, head: Buffer): void {
    const hangUp = () => stream.destroy();
    stream.on('error', hangUp);
    this.passOn(request)
      .on('upgrade', (answer, relay, answerHead) => {
        const headers = Object.entries(answer.headers).map(([name, value]) => `${name}: ${value}`);
        stream.write(['HTTP/1.1 101 Switching Protocols', ...headers, '', ''].join('\r\n'));
        stream.write(answerHead);
        relay.setNoDelay().write(head);
        this.sockets.add(stream);
        pipeline(stream, relay, stream, () => this.sockets.delete(stream));
      })
      .on('response', hangUp)
      .on('error', hangUp)
      .end();
  }

  close(): void {
    for (const socket of this.sockets) socket.destroy();
  }

  private passOn({ url, method, headers }: IncomingMessage): ClientRequest {
    const { origin: _origin, referer: _referer, cookie: _cookie, 'accept-encoding': _encodings, ...kept } = headers;
    const send = this.address.protocol === 'https:' ? requestSecurely : requestPlainly;
    return send(this.address, { path: url, method, headers: { ...kept, host: this.address.host }, agent: false });
  }
}
