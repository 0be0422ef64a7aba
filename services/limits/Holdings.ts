/** So little is not counted: the number of connections bounds it, and honest ones have some most of the time. */
const SMALL_BYTES = 32 * 2 ** 10;
/** Everybody's line may stand still for a moment. */
const PATIENCE_MS = 5000;

export interface Holder {
  destroy(): void;
}

interface Holding {
  holder: Holder;
  bytes: number;
  /** When it last moved by more than a little, and what it came to then. */
  movedAt: number;
  movedBytes: number;
}

/** Memory that the connections of one address tie up together. */
export class Holdings {
  private readonly holdings = new Map<Holder, Holding>();
  private total = 0;

  constructor(private readonly maxBytes: number) {}

  get isEmpty(): boolean {
    return this.holdings.size === 0;
  }

  /** Beyond the bound the worst holders are destroyed. The oldest may be an honest neighbour with a slow line. */
  set(holder: Holder, bytes: number): void {
    const before = this.holdings.get(holder);
    this.release(holder);
    if (bytes <= SMALL_BYTES) return;
    const hasMoved = !before || Math.abs(bytes - before.movedBytes) > SMALL_BYTES;
    const { movedAt, movedBytes } = hasMoved ? { movedAt: performance.now(), movedBytes: bytes } : before;
    this.holdings.set(holder, { holder, bytes, movedAt, movedBytes });
    this.total += bytes;
    while (this.total > this.maxBytes) this.destroyWorst();
  }

  release(holder: Holder): void {
    this.total -= this.holdings.get(holder)?.bytes ?? 0;
    this.holdings.delete(holder);
  }

  /** Whoever holds much, or has stood still for long. */
  private destroyWorst(): void {
    const now = performance.now();
    const burden = ({ bytes, movedAt }: Holding) => bytes * (PATIENCE_MS + now - movedAt);
    const { holder } = [...this.holdings.values()].reduce((worst, each) =>
      burden(each) > burden(worst) ? each : worst,
    );
    this.release(holder);
    holder.destroy();
  }
}
