/*
 * Turns SVG bodies into pictures that are rendered when draw is called, and converts between
 * pictures and raw pixels. draw wraps the body in a document, and render looks up its PNG by
 * library versions and SVG text, so an unchanged drawing is not rasterised again while its result
 * is kept. The table helpers at the end rewrite records keyed by name.
 */
import sharp, { type Sharp } from 'sharp';
import { remembered } from './remembered';
import { group, move, type Svg, svgDocument } from './svg';

export interface Picture {
  width: number;
  height: number;
  draw(): Sharp | Promise<Sharp>;
}

/** Pictures by name. */
export type Pictures = Record<string, Picture>;

/** Eight-bit RGBA, row by row. */
export interface Pixels {
  data: Buffer;
  width: number;
  height: number;
}

/**
 * Part of the key of a remembered result, so that a change of library versions leads to a new
 * drawing.
 */
export const LIBRARY_VERSIONS = JSON.stringify(sharp.versions);

async function render(svg: string): Promise<Sharp> {
  // This runs only when no result is remembered. Light compression saves time and loses nothing,
  // since PNG is lossless.
  const draw = () => sharp(Buffer.from(svg), { unlimited: true }).png({ compressionLevel: 1 }).toBuffer();
  return sharp(await remembered([LIBRARY_VERSIONS, svg], draw), { unlimited: true });
}

export function picture(width: number, height: number, ...body: Svg[]): Picture {
  return {
    width,
    height,
    draw: () => render(svgDocument(width, height, group(...body))),
  };
}

/** A picture whose origin is its centre. */
export function centred(width: number, height: number, ...body: Svg[]): Picture {
  return picture(width, height, move(width / 2, height / 2, ...body));
}

export async function pixelsOf(source: Picture): Promise<Pixels> {
  // An opaque image may have three channels; ensureAlpha makes it four, the count that imageOf
  // assumes. The declared width and height must match what draw yields.
  const data = await (await source.draw()).ensureAlpha().raw().toBuffer();
  return { data, width: source.width, height: source.height };
}

export function imageOf({ data, width, height }: Pixels): Sharp {
  return sharp(data, { raw: { width, height, channels: 4 } });
}

export function mapValues<From, To>(
  table: Record<string, From>,
  convert: (value: From, name: string) => To,
): Record<string, To> {
  return Object.fromEntries(Object.entries(table).map(([name, value]) => [name, convert(value, name)]));
}

/** The same table with a prefix and a suffix on every name. */
export function named<T>(prefix: string, table: Record<string, T>, suffix = ''): Record<string, T> {
  return Object.fromEntries(Object.entries(table).map(([name, value]) => [prefix + name + suffix, value]));
}
