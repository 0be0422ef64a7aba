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
    if (this.usedBy(now) + amount > this.rate.burst) return false;
    this.charge(now, amount);
    return true;
  }

  /** For what is known only afterwards: it may be more than there was. */
  charge(now: number, amount: number): void {
    this.used = this.usedBy(now) + amount;
    this.usedAt = now;
  }

  isOverdrawn(now: number): boolean {
    return this.usedBy(now) > this.rate.burst;
  }

  isWhole(now: number): boolean {
    return this.usedBy(now) === 0;
  }

  private usedBy(now: number): number {
    return Math.max(0, this.used - ((now - this.usedAt) * this.rate.perSecond) / 1000);
  }
}
