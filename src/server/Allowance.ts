export interface Rate {
  /** How much may be taken at once. */
  burst: number;
  perSecond: number;
}

/** So much at once, and from then on only as fast as it grows back. Times are ms on the caller's clock. */
export class Allowance {
  private used = 0;
  private usedAt = 0;

  constructor(private readonly rate: Rate) {}

  /** False, and nothing is taken, when there is not enough. */
  take(now: number, amount = 1): boolean {
    const used = this.usedBy(now) + amount;
    if (used > this.rate.burst) return false;
    this.used = used;
    this.usedAt = now;
    return true;
  }

  isWhole(now: number): boolean {
    return this.usedBy(now) === 0;
  }

  private usedBy(now: number): number {
    return Math.max(0, this.used - ((now - this.usedAt) * this.rate.perSecond) / 1000);
  }
}
