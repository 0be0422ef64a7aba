import potpack from 'potpack';

/** The largest texture that every graphics card takes. */
const MAX_PAGE_SIZE = 4096;

export interface Box {
  x: number;
  y: number;
  w: number;
  h: number;
}

/** One frame of a sheet, as the renderer reads it. */
export interface Frame {
  frame: Box;
  trimmed: boolean;
  spriteSourceSize: Box;
  sourceSize: { w: number; h: number };
}

export interface SheetData {
  frames: Record<string, Frame>;
  animations?: Record<string, string[]>;
  meta: { image: string; size: { w: number; h: number }; scale: number; related_multi_packs?: string[] };
}

/** Finds every item a place on one page, with a margin of its own on every side. */
export function pack<Item extends { w: number; h: number }>(items: Item[], margin: number) {
  const cells = items.map((item) => ({ item, x: 0, y: 0, w: item.w + 2 * margin, h: item.h + 2 * margin }));
  const { w, h } = potpack(cells);
  if (Math.max(w, h) > MAX_PAGE_SIZE) throw new Error(`A sheet of ${w} x ${h} is larger than ${MAX_PAGE_SIZE}`);
  const placed = cells.map(({ item, x, y }) => ({ item, box: { x: x + margin, y: y + margin, w: item.w, h: item.h } }));
  return { size: { w, h }, placed };
}

/** Work that several files share: done once, and only when the first of them is made. */
export function shared<T>(work: () => T): () => T {
  let result: T | undefined;
  return () => (result ??= work());
}
