import type { Sharp } from 'sharp';
import { LIBRARY_VERSIONS, mapValues, type Pictures } from './picture';
import { remembered } from './remembered';

/** What a group of art consists of: for each path under assets/, how its content is made. */
export type Files = Record<string, () => Promise<Uint8Array | string>>;

async function encode(image: Sharp, file: string, palette: boolean): Promise<Uint8Array> {
  const [format, options] = /\.jpe?g$/.test(file)
    ? (['jpeg', { quality: 80, mozjpeg: true }] as const)
    : (['png', palette ? { palette, effort: 2, dither: 0 } : {}] as const);
  const { data, info } = await image.clone().raw().toBuffer({ resolveWithObject: true });
  const causes = [LIBRARY_VERSIONS, JSON.stringify([info, format, options]), data];
  return remembered(causes, () => image.toFormat(format, options).toBuffer());
}

/** Pictures named by their paths, as files. A palette suits flat colours and makes them a third of the size. */
export function pictureFiles(pictures: Pictures, { palette = false } = {}): Files {
  return mapValues(pictures, (source, file) => async () => encode(await source.draw(), file, palette));
}
