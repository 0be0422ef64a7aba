// The mods' pictures, packed into as few textures as the device allows and named like the game's own.
import { CanvasSource, Rectangle, Texture } from 'pixi.js';
import { getQueuedImages, type QueuedImage } from '@/app/mods/modTextures';
import { type Page, packOnShelves } from './shelves';

/**
 * Caps the limit handed to the packer: a device that takes 8192 still gets 4096, while one that
 * takes 2048 keeps 2048.
 */
const LARGEST_PAGE = 4096;

interface Picture extends QueuedImage {
  bitmap: ImageBitmap;
  width: number;
  height: number;
}

/** A picture that cannot be had, or is too large, is reported and left out. */
export async function packModTextures(spriteTextures: Record<string, Texture>, maxTextureSize: number): Promise<void> {
  const queue = getQueuedImages();
  // Queue entries may share a url, which is then fetched and decoded once.
  const urls = [...new Set(queue.map(({ url }) => url))];
  const bitmaps = new Map(await Promise.all(urls.map(async (url) => [url, await fetchBitmap(url)] as const)));
  // A failed url has null in the map, so its entries drop out here. A given size makes the picture
  // square: 64 turns a 200x100 bitmap into 64x64.
  const pictures = queue.flatMap((image): Picture[] => {
    const bitmap = bitmaps.get(image.url);
    return bitmap ? [{ ...image, bitmap, width: image.size ?? bitmap.width, height: image.size ?? bitmap.height }] : [];
  });

  const { pages, tooLarge } = packOnShelves(pictures, Math.min(LARGEST_PAGE, maxTextureSize));
  for (const { url, width, height } of tooLarge) {
    console.error(`[mods] ${url} is ${width}x${height}, larger than the biggest texture this device supports`);
  }
  for (const page of pages) drawPage(page, spriteTextures);
  // One bitmap may be drawn on several pages, so closing has to wait until the last page is done.
  for (const bitmap of bitmaps.values()) bitmap?.close();
}

async function fetchBitmap(url: string): Promise<ImageBitmap | null> {
  try {
    const response = await fetch(url);
    if (!response.ok) throw new Error(`${url} answered with ${response.status}`);
    return await createImageBitmap(await response.blob());
  } catch (error) {
    // Answering null instead of throwing keeps one bad url from rejecting the Promise.all over the
    // others.
    console.error(`[mods] Could not load ${url}:`, error);
    return null;
  }
}

function drawPage({ width, height, places }: Page<Picture>, spriteTextures: Record<string, Texture>): void {
  const canvas = Object.assign(document.createElement('canvas'), { width, height });
  const context = canvas.getContext('2d');
  if (!context) return;
  context.imageSmoothingQuality = 'high';
  const source = new CanvasSource({ resource: canvas, autoGenerateMipmaps: true });
  for (const { item, x, y } of places) {
    context.drawImage(item.bitmap, x, y, item.width, item.height);
    const texture = new Texture({ source, frame: new Rectangle(x, y, item.width, item.height) });
    // A string target is a key in the sprite record and replaces what stood there; any other
    // target receives the texture itself.
    if (typeof item.target === 'string') spriteTextures[item.target] = texture;
    else item.target.texture = texture;
  }
}
