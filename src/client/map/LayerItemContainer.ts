import type { Container } from 'pixi.js';

export type LayerItem = Container & { id?: number };

/** A map layer whose children are looked up by id. */
export class LayerItemContainer<Item extends LayerItem = LayerItem> {
  constructor(readonly container: Container<Item>) {}

  getContainer(): Container<Item> {
    return this.container;
  }

  /** Nothing, which only a mod would hand in, is reported and passed over. */
  add<Given extends Item | null | undefined>(item: Given): Given {
    if (item) this.container.addChild(item);
    else console.error('A missing item cannot be added to the map layer', this.container, new Error().stack);
    return item;
  }

  get(id: number | null | undefined): Item | null {
    if (id == null) return null;
    return this.container.children.find((child) => child.id === id) ?? null;
  }

  remove(item: Item): true {
    this.container.removeChild(item);
    return true;
  }

  removeById(id: number): boolean {
    const item = this.get(id);
    return item !== null && this.remove(item);
  }

  getCount(): number {
    return this.container.children.length;
  }

  /** Goes from the last child to the first, so the callback may remove the child it is given. */
  forEach(callback: (item: Item, index: number) => void): void {
    const { children } = this.container;
    for (let index = children.length - 1; index >= 0; index--) callback(children[index]!, index);
  }
}
