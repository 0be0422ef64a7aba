import type { EventEmitter } from 'node:events';
import type { IncomingMessage, ServerResponse } from 'node:http';
import type { Duplex } from 'node:stream';
import { getRequestListener } from '@hono/node-server';
import { MATCHMAKER_PATH, RELAY_PATH } from '@/server/protocol/lobby';
import { Accounts } from './matchmaker/Accounts';
import { Lobby } from './matchmaker/Lobby';
import { Library } from './matchmaker/library/Library';
import { createMatchmaker } from './matchmaker/routes';
import { Relay } from './relay/Relay';

/** In place of a file: the accounts last as long as the process. */
export const IN_MEMORY = ':memory:';

/** The matchmaker and the relay, as guests of an HTTP server that may serve the page as well. */
export class OnlineServices {
  readonly accounts: Accounts;
  readonly library: Library;
  readonly relay: Relay;
  private readonly answer: (request: IncomingMessage, response: ServerResponse) => void;

  constructor(databaseFile: string, relayClock?: () => number) {
    this.accounts = new Accounts(databaseFile);
    this.library = new Library(this.accounts.database);
    this.relay = new Relay((token) => this.accounts.authenticate(token), relayClock);
    const lobby = new Lobby((channelId) => this.relay.hostOf(channelId));
    const matchmaker = createMatchmaker(MATCHMAKER_PATH, this.accounts, lobby, this.library);
    this.answer = getRequestListener(matchmaker.fetch);
  }

  /** Answers the matchmaker's requests and passes all others on. */
  readonly middleware = (request: IncomingMessage, response: ServerResponse, next: () => void): void => {
    if (request.url?.startsWith(`${MATCHMAKER_PATH}/`)) this.answer(request, response);
    else next();
  };

  /** Takes the server's relay sockets, and ends when the server does. */
  attachTo(server: EventEmitter): void {
    server.on('upgrade', (request: IncomingMessage, stream: Duplex, head: Buffer) => {
      if (request.url === RELAY_PATH) this.relay.upgrade(request, stream, head);
      else if (server.listenerCount('upgrade') === 1) stream.destroy();
    });
    server.once('close', () => {
      this.relay.close();
      this.accounts.close();
    });
  }
}
