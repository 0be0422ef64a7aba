/** Things by id, in insertion order: the order in which the world is processed and hashed. */
export class IdCollection<T extends { id: number }> {
  readonly items = new Map<number, T>();

  /** An id that is present keeps its place. */
  add(item: T): void {
    this.items.set(item.id, item);
  }

  get(id: number | null | undefined): T | undefined {
    return id == null ? undefined : this.items.get(id);
  }

  remove(item: T | null | undefined): void {
    if (item?.id) this.items.delete(item.id);
  }

  removeById(id: number): void {
    this.items.delete(id);
  }

  getCount(): number {
    return this.items.size;
  }

  /** What is removed during the walk is not visited, what is added is. The same holds for `for...of`. */
  forEach(visit: (item: T) => void): void {
    for (const item of this.items.values()) visit(item);
  }

  [Symbol.iterator]() {
    return this.items.values();
  }
}
