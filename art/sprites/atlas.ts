import type { Pixels } from '../drawing/picture';
import { type Box, type Frame, pack } from '../drawing/sheet';

/** Each frame's edge is repeated this far outwards, so that filtering never reaches a neighbour. */
const MARGIN = 2;
/** The renderer stretches small frames along ropes, which ignore trimming. */
const LEAST_TRIMMED_WIDTH = 64;

/** The part of a picture that holds anything, with one empty pixel around it. */
function contentOf({ data, width, height }: Pixels): Box {
  if (width < LEAST_TRIMMED_WIDTH) return { x: 0, y: 0, w: width, h: height };
  let [left, top, right, bottom] = [width, height, 0, 0];
  for (let y = 0; y < height; y++) {
    for (let x = 0; x < width; x++) {
      if (data[(y * width + x) * 4 + 3] === 0) continue;
      left = Math.min(left, x);
      right = Math.max(right, x);
      top = Math.min(top, y);
      bottom = y;
    }
  }
  if (left > right) return { x: 0, y: 0, w: 1, h: 1 };
  const [x, y] = [Math.max(0, left - 1), Math.max(0, top - 1)];
  return { x, y, w: Math.min(width, right + 2) - x, h: Math.min(height, bottom + 2) - y };
}

const clamp = (value: number, length: number) => Math.max(0, Math.min(length - 1, value));

function copyWithMargin(source: Pixels, from: Box, page: Pixels, to: Box): void {
  for (let y = -MARGIN; y < from.h + MARGIN; y++) {
    for (let x = -MARGIN; x < from.w + MARGIN; x++) {
      const pixel = source.data.readUInt32LE(
        ((from.y + clamp(y, from.h)) * source.width + from.x + clamp(x, from.w)) * 4,
      );
      page.data.writeUInt32LE(pixel, ((to.y + y) * page.width + to.x + x) * 4);
    }
  }
}

/** Puts pictures on one page, without their empty borders. */
export function buildAtlas(pictures: Record<string, Pixels>): { page: Pixels; frames: Record<string, Frame> } {
  const items = Object.entries(pictures).map(([name, pixels]) => ({ name, pixels, ...contentOf(pixels) }));
  const { size, placed } = pack(items, MARGIN);
  const page = { data: Buffer.alloc(size.w * size.h * 4), width: size.w, height: size.h };
  const frames: Record<string, Frame> = {};
  for (const { item, box } of placed) {
    const { name, pixels, ...content } = item;
    copyWithMargin(pixels, content, page, box);
    frames[name] = {
      frame: box,
      trimmed: content.w < pixels.width || content.h < pixels.height,
      spriteSourceSize: content,
      sourceSize: { w: pixels.width, h: pixels.height },
    };
  }
  return { page, frames };
}
