import type { IncomingMessage, ServerResponse } from 'node:http';
import type { Duplex } from 'node:stream';
import { getRequestListener } from '@hono/node-server';
import { MATCHMAKER_PATH } from '@/server/protocol/lobby';
import { Accounts } from './matchmaker/Accounts';
import { Lobby } from './matchmaker/Lobby';
import { Library } from './matchmaker/library/Library';
import { createMatchmaker } from './matchmaker/routes';
import { Relay } from './relay/Relay';
import type { OnlineEnd } from './site/openSite';

/** In place of a file: the accounts last as long as the process. */
export const IN_MEMORY = ':memory:';

/** The matchmaker and the relay, as guests of an HTTP server that may serve the page as well. */
export class OnlineServices implements OnlineEnd {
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

  readonly middleware = (request: IncomingMessage, response: ServerResponse, next: () => void): void => {
    if (request.url?.startsWith(`${MATCHMAKER_PATH}/`)) this.answer(request, response);
    else next();
  };

  upgrade(request: IncomingMessage, stream: Duplex, head: Buffer): void {
    this.relay.upgrade(request, stream, head);
  }

  close(): void {
    this.relay.close();
    this.accounts.close();
  }
}
