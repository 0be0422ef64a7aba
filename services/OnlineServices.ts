import type { IncomingMessage, ServerResponse } from 'node:http';
import type { Socket } from 'node:net';
import type { Duplex } from 'node:stream';
import { getRequestListener } from '@hono/node-server';
import { MATCHMAKER_PATH } from '@/server/protocol/lobby';
import { Households } from './limits/Households';
import { LIMITS, type Limits } from './limits/limits';
import { Accounts } from './matchmaker/Accounts';
import { Lobby } from './matchmaker/Lobby';
import { Library } from './matchmaker/library/Library';
import { MAX_BODY_BYTES } from './matchmaker/requests';
import { createMatchmaker } from './matchmaker/routes';
import { Relay } from './relay/Relay';
import type { OnlineEnd } from './site/openSite';

/** In place of a file: the accounts last as long as the process. */
export const IN_MEMORY = ':memory:';

export interface ServicesOptions {
  /** Callers are then told apart by the address that the proxy forwards. */
  isBehindProxy?: boolean;
  limits?: Limits;
  relayClock?: () => number;
}

function announcedBodyBytes({ headers }: IncomingMessage): number {
  return headers['transfer-encoding']
    ? MAX_BODY_BYTES
    : Math.min(MAX_BODY_BYTES, Number(headers['content-length'] ?? 0));
}

/** The matchmaker and the relay, as guests of an HTTP server that may serve the page as well. */
export class OnlineServices implements OnlineEnd {
  readonly accounts: Accounts;
  readonly library: Library;
  readonly relay: Relay;
  private readonly households: Households;
  /** Each has a request that came before the last answer had been read. */
  private readonly impatient = new WeakSet<Socket>();
  private readonly matchmaker: (request: IncomingMessage, response: ServerResponse) => Promise<void>;

  constructor(databaseFile: string, { isBehindProxy = false, limits = LIMITS, relayClock }: ServicesOptions = {}) {
    this.accounts = new Accounts(databaseFile);
    this.households = new Households(limits, isBehindProxy);
    this.library = new Library(this.accounts.database);
    this.relay = new Relay((token) => this.accounts.authenticate(token), limits.gamesPerAccount, relayClock);
    const lobby = new Lobby((channelId) => this.relay.hostOf(channelId), limits.listedGames);
    const matchmaker = createMatchmaker(MATCHMAKER_PATH, this.accounts, lobby, this.library, this.households);
    this.matchmaker = getRequestListener(matchmaker.fetch);
  }

  admitConnection(socket: Socket): boolean {
    return this.households.admitConnection(socket);
  }

  readonly middleware = (request: IncomingMessage, response: ServerResponse, next: () => void): void => {
    if (!request.url?.startsWith(`${MATCHMAKER_PATH}/`)) void this.passOn(request, response, next);
    else if (response.socket) void this.answer(request, response);
    else this.answerNext(request, response);
  };

  upgrade(request: IncomingMessage, stream: Duplex, head: Buffer): void {
    const household = this.households.of(request);
    if (household.admitRelaySocket(stream)) this.relay.upgrade(request, stream, head, household);
    else stream.destroy();
  }

  close(): void {
    this.relay.close();
    this.households.close();
    this.accounts.close();
  }

  /** A page's files are let in one by one as well, but a slow line may take its time over them. */
  private async passOn(request: IncomingMessage, response: ServerResponse, next: () => void): Promise<void> {
    await this.households.of(request).turns.enter();
    if (!response.destroyed) next();
  }

  /** No browser sends a third request before it has the first answer. */
  private answerNext(request: IncomingMessage, response: ServerResponse): void {
    const { socket } = request;
    if (this.impatient.has(socket)) socket.destroy();
    this.impatient.add(socket);
    response.once('socket', () => {
      this.impatient.delete(socket);
      setImmediate(() => this.answer(request, response));
    });
  }

  private async answer(request: IncomingMessage, response: ServerResponse): Promise<void> {
    const { unfinishedRequests, turns } = this.households.of(request);
    unfinishedRequests.set(response, announcedBodyBytes(request));
    await turns.enter();
    if (!response.destroyed) await this.matchmaker(request, response);
    unfinishedRequests.release(response);
  }
}
