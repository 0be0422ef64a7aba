/*
 * Turns tab-separated files and short lists inside strings into values. A wrong header or place
 * throws, while a short row is filled up with empty text.
 */
import { readFileSync } from 'node:fs';
import type { LonLat } from './map/projection';

/** Reads `data/NAME.tsv`. Lines that start with # are comments; the first other line must name `columns`. */
export function readTable<Column extends string>(name: string, columns: Column[]): Record<Column, string>[] {
  const text = readFileSync(new URL(`./data/${name}.tsv`, import.meta.url), 'utf8');
  const [header, ...rows] = text.split('\n').filter((line) => line && !line.startsWith('#'));
  // The order of the columns counts too, since cells are matched to names by position.
  if (header !== columns.join('\t')) throw new Error(`${name}.tsv must have the columns ${columns.join(', ')}`);
  return rows.map((row) => {
    const cells = row.split('\t');
    return Object.fromEntries(columns.map((column, i) => [column, cells[i] ?? ''])) as Record<Column, string>;
  });
}

export function parseList(text: string, separator = ','): string[] {
  // Blank items vanish, so "a, , b," gives a and b.
  return text
    .split(separator)
    .map((item) => item.trim())
    .filter(Boolean);
}

/** "2.35 48.85": longitude, then latitude. */
export function parsePlace(text: string): LonLat {
  // A lone "2.35" leaves the latitude NaN, which carries into the sum and throws.
  const [lon = Number.NaN, lat = Number.NaN] = text.split(' ').map(Number);
  if (Number.isNaN(lon + lat)) throw new Error(`"${text}" is not a longitude and a latitude`);
  return [lon, lat];
}

export function parsePlaces(text: string): LonLat[] {
  return parseList(text).map(parsePlace);
}
