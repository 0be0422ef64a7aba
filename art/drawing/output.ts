import type { Sharp } from 'sharp';
import { mapValues, type Pictures } from './picture';

/** What a group of art consists of: for each path under assets/, how its content is made. */
export type Files = Record<string, () => Promise<Uint8Array | string>>;

function encode(image: Sharp, file: string, palette: boolean): Promise<Buffer> {
  if (/\.jpe?g$/.test(file)) return image.jpeg({ quality: 80, mozjpeg: true }).toBuffer();
  return image.png(palette ? { palette, effort: 2, dither: 0 } : {}).toBuffer();
}

/** Pictures named by their paths, as files. A palette suits flat colours and makes them a third of the size. */
export function pictureFiles(pictures: Pictures, { palette = false } = {}): Files {
  return mapValues(pictures, (source, file) => async () => encode(await source.draw(), file, palette));
}
