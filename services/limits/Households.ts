import type { IncomingMessage } from 'node:http';
import { isIPv6, type Socket } from 'node:net';
import type { Duplex } from 'node:stream';
import { Allowance } from '@/server/Allowance';
import { Holdings } from './Holdings';
import type { Limits } from './limits';
import { Turns } from './Turns';

const FORGET_INTERVAL_MS = 60_000;

/** Of an IPv6 address only the network's half counts, since its owner chooses the other freely. */
function networkOf(address: string): string {
  if (address.includes('.') || !isIPv6(address)) return address.replace(/^::ffff:/, '').replace(/:\d+$/, '');
  const [head = [], tail = []] = address.split('::').map((half) => half.split(':').filter(Boolean));
  const groups = [...head, ...Array(8 - head.length - tail.length).fill('0'), ...tail];
  return groups.slice(0, 4).join(':');
}

/** Counts the stream as long as it is open. False when there is no room for it. */
function seat(stream: Duplex, seated: Set<Duplex>, seats: number): boolean {
  if (seated.size >= seats) return false;
  seated.add(stream);
  stream.once('close', () => seated.delete(stream));
  return true;
}

/** Everybody behind one address, and what they have taken. */
export class Household {
  readonly unfinishedFrames: Holdings;
  /** Apart from the frames, since they cost nothing to announce. */
  readonly unfinishedRequests: Holdings;
  readonly waiting: Holdings;
  readonly turns: Turns;
  private readonly connections = new Set<Duplex>();
  private readonly relaySockets = new Set<Duplex>();
  private readonly newRelaySockets: Allowance;
  private readonly newAccounts: Allowance;
  private readonly publishedBytes: Allowance;
  /** By scenario. */
  private readonly votes = new Map<string, Allowance>();

  constructor(private readonly limits: Limits) {
    this.unfinishedFrames = new Holdings(limits.unfinishedFrameBytes);
    this.unfinishedRequests = new Holdings(limits.unfinishedRequestBytes);
    this.waiting = new Holdings(limits.waitingBytes);
    this.turns = new Turns(limits);
    this.newRelaySockets = new Allowance(limits.newRelaySockets);
    this.newAccounts = new Allowance(limits.newAccounts);
    this.publishedBytes = new Allowance(limits.publishedBytes);
  }

  get isIdle(): boolean {
    const allowances = [this.newRelaySockets, this.newAccounts, this.publishedBytes, ...this.votes.values()];
    const isRested = allowances.every((each) => each.isWhole(performance.now()));
    // A proxy's connections are not counted here, so a request may last without one.
    const hasRequests = !this.turns.isIdle || !this.unfinishedRequests.isEmpty;
    return isRested && !hasRequests && this.connections.size + this.relaySockets.size === 0;
  }

  admitConnection(stream: Duplex): boolean {
    return seat(stream, this.connections, this.limits.connections);
  }

  admitRelaySocket(stream: Duplex): boolean {
    return seat(stream, this.relaySockets, this.limits.relaySockets) && this.newRelaySockets.take(performance.now());
  }

  admitNewAccount(): boolean {
    return this.newAccounts.take(performance.now());
  }

  admitPublication(bytes: number): boolean {
    return this.publishedBytes.take(performance.now(), bytes);
  }

  admitVote(scenarioId: string): boolean {
    const votes = this.votes.get(scenarioId) ?? new Allowance(this.limits.votesOnScenario);
    this.votes.set(scenarioId, votes);
    return votes.take(performance.now());
  }
}

/** Tells the services' callers apart by their address. */
export class Households {
  private readonly byNetwork = new Map<string, Household>();
  private readonly forgetter = setInterval(() => this.forgetIdle(), FORGET_INTERVAL_MS);

  constructor(
    private readonly limits: Limits,
    private readonly isBehindProxy: boolean,
  ) {}

  /** A proxy adds its caller at the end of the header. What stands before that, anybody can have written. */
  of({ headers, socket }: IncomingMessage): Household {
    const forwarded =
      this.isBehindProxy &&
      String(headers['x-forwarded-for'] ?? '')
        .split(',')
        .at(-1)
        ?.trim();
    return this.at(forwarded || socket.remoteAddress);
  }

  /** A proxy's connections are everybody's. */
  admitConnection(socket: Socket): boolean {
    return this.isBehindProxy || this.at(socket.remoteAddress).admitConnection(socket);
  }

  close(): void {
    clearInterval(this.forgetter);
  }

  private at(address = ''): Household {
    const network = networkOf(address);
    const household = this.byNetwork.get(network) ?? new Household(this.limits);
    this.byNetwork.set(network, household);
    return household;
  }

  private forgetIdle(): void {
    for (const [network, household] of this.byNetwork) if (household.isIdle) this.byNetwork.delete(network);
  }
}
