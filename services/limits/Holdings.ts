/** So little is not counted: the number of connections bounds it, and honest ones have some most of the time. */
const SMALL_BYTES = 32 * 2 ** 10;

export interface Holder {
  destroy(): void;
}

/** Memory that the connections of one address tie up together. */
export class Holdings {
  /** The one that has held on longest comes first. */
  private readonly bytesByHolder = new Map<Holder, number>();
  private total = 0;

  constructor(private readonly maxBytes: number) {}

  get isEmpty(): boolean {
    return this.bytesByHolder.size === 0;
  }

  /** Beyond the bound the oldest holders are destroyed, not the newest: an honest neighbour is soon done. */
  set(holder: Holder, bytes: number): void {
    if (bytes <= SMALL_BYTES) {
      this.release(holder);
      return;
    }
    this.total += bytes - (this.bytesByHolder.get(holder) ?? 0);
    this.bytesByHolder.set(holder, bytes);
    for (const oldest of this.bytesByHolder.keys()) {
      if (this.total <= this.maxBytes) return;
      this.release(oldest);
      oldest.destroy();
    }
  }

  release(holder: Holder): void {
    this.total -= this.bytesByHolder.get(holder) ?? 0;
    this.bytesByHolder.delete(holder);
  }
}
