/** Empty pixels on each side of a picture, so that its neighbours do not bleed into it when it is drawn small. */
const MARGIN = 8;

interface Size {
  width: number;
  height: number;
}

export interface Page<Item> extends Size {
  places: { item: Item; x: number; y: number }[];
}

/** Lays the items out in rows, tallest first, on pages whose edges are at most `limit`. */
export function packOnShelves<Item extends Size>(items: readonly Item[], limit: number) {
  const pages: Page<Item>[] = [];
  const tooLarge: Item[] = [];
  let shelf = { x: 0, y: 0 };
  for (const item of items.toSorted((a, b) => b.height - a.height)) {
    const width = item.width + 2 * MARGIN;
    const height = item.height + 2 * MARGIN;
    if (width > limit || height > limit) {
      tooLarge.push(item);
      continue;
    }
    let page = pages.at(-1);
    if (page && shelf.x + width > limit) shelf = { x: 0, y: page.height };
    if (!page || shelf.y + height > limit) {
      page = { width: 0, height: 0, places: [] };
      pages.push(page);
      shelf = { x: 0, y: 0 };
    }
    page.places.push({ item, x: shelf.x + MARGIN, y: shelf.y + MARGIN });
    shelf.x += width;
    page.width = Math.max(page.width, shelf.x);
    page.height = Math.max(page.height, shelf.y + height);
  }
  return { pages, tooLarge };
}
