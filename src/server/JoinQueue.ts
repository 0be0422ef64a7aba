import { Allowance } from './Allowance';
import type { PlayerSocket } from './transports/Transport';

const JOINS_OF_ALL = { burst: 8, perSecond: 0.75 };
const JOINS_OF_ACCOUNT = { burst: 5, perSecond: 1 / 20 };

/** Guests who wait to be sent the world. Writing it out stops the game for a moment, so they take turns. */
export class JoinQueue {
  readonly sockets = new Set<PlayerSocket>();
  private readonly allowance = new Allowance(JOINS_OF_ALL);
  private readonly allowanceByAccount = new Map<string, Allowance>();

  /** False for an account that keeps joining and leaving. */
  add(socket: PlayerSocket, accountId: string | null, now: number): boolean {
    if (accountId !== null && !this.allowanceOf(accountId, now).take(now)) return false;
    this.sockets.add(socket);
    return true;
  }

  /** The guest whose turn it is, if it is time for one. */
  takeNext(now: number): PlayerSocket | null {
    const [next] = this.sockets;
    if (!next || !this.allowance.take(now)) return null;
    this.sockets.delete(next);
    return next;
  }

  private allowanceOf(accountId: string, now: number): Allowance {
    for (const [id, allowance] of this.allowanceByAccount)
      if (allowance.isWhole(now)) this.allowanceByAccount.delete(id);
    const allowance = this.allowanceByAccount.get(accountId) ?? new Allowance(JOINS_OF_ACCOUNT);
    this.allowanceByAccount.set(accountId, allowance);
    return allowance;
  }
}
