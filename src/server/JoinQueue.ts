import { Allowance } from './Allowance';
import type { PlayerSocket } from './transports/Transport';

const JOINS_OF_ALL = { burst: 8, perSecond: 0.75 };
/** The ticks wait behind the worlds: on a line of 1 MB a second, hardly longer than for one. */
const WORLD_BYTES = { burst: 512 * 2 ** 10, perSecond: 256 * 2 ** 10 };
const JOINS_OF_ACCOUNT = { burst: 5, perSecond: 1 / 20 };
/** An account goes first this often, or one who keeps leaving and coming back would keep all newcomers out. */
const PRECEDENCE_INTERVAL_MS = 120_000;
/** Several such players together would keep them out too. */
const MAX_OVERTAKINGS = 3;

/** Guests who wait to be sent the world. Writing and sending it holds up the game, so they take turns. */
export class JoinQueue {
  /** With their accounts, in order of arrival. */
  readonly sockets = new Map<PlayerSocket, string | null>();
  /** Nobody's turn comes before then. */
  restsUntil = 0;
  private readonly allowance = new Allowance(JOINS_OF_ALL);
  private readonly worldBytes = new Allowance(WORLD_BYTES);
  private readonly allowanceByAccount = new Map<string, Allowance>();
  /** By account: from when on it may go first. */
  private readonly precedences = new Map<string | null, number>();
  /** How many in a row have gone before the one who came first. */
  private overtakings = 0;

  /** False for an account that keeps joining and leaving. */
  add(socket: PlayerSocket, accountId: string | null, now: number): boolean {
    if (accountId !== null && !this.allowanceOf(accountId, now).take(now)) return false;
    this.sockets.set(socket, accountId);
    return true;
  }

  /** The guest whose turn it is, if it is time for one. */
  takeNext(now: number): PlayerSocket | null {
    const [first] = this.sockets;
    if (!first || now < this.restsUntil || this.worldBytes.isOverdrawn(now) || !this.allowance.take(now)) return null;
    const goesFirst = ([, accountId]: typeof first) => now >= (this.precedences.get(accountId) ?? Infinity);
    const [socket, accountId] = (this.overtakings < MAX_OVERTAKINGS && [...this.sockets].find(goesFirst)) || first;
    const overtakes = socket !== first[0];
    if (overtakes) this.precedences.set(accountId, now + PRECEDENCE_INTERVAL_MS);
    this.overtakings = overtakes ? this.overtakings + 1 : 0;
    this.sockets.delete(socket);
    return socket;
  }

  /** For whoever has led a country here: it is kept for him for a short time, or not at all. */
  letGoFirst(accountId: string | null): void {
    if (accountId !== null && !this.precedences.has(accountId)) this.precedences.set(accountId, 0);
  }

  charge(sentBytes: number, now: number): void {
    this.worldBytes.charge(now, sentBytes);
  }

  private allowanceOf(accountId: string, now: number): Allowance {
    for (const [id, allowance] of this.allowanceByAccount)
      if (allowance.isWhole(now)) this.allowanceByAccount.delete(id);
    const allowance = this.allowanceByAccount.get(accountId) ?? new Allowance(JOINS_OF_ACCOUNT);
    this.allowanceByAccount.set(accountId, allowance);
    return allowance;
  }
}
