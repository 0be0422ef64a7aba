import { bestOf } from '../lists';
import type { Territory } from '../map/makeMap';
import { nation } from './countryTables';

/** The tints of a school atlas: muted, and none that could be taken for the sea or for a desert. */
const PALETTE = [
  ...['#c9826b', '#d9a35f', '#d6c470', '#a9b566', '#7fae78', '#62a596', '#74abc2', '#7f92c4'],
  ...['#9c86ba', '#bf87ac', '#cf8f94', '#a8765c', '#b39552', '#7d9459', '#578f78', '#8d7b68'],
  ...['#80699c', '#a66079', '#b5605a', '#dbb48c', '#a7c79c', '#9fc3c6', '#b5aad1', '#c7773f'],
];
/** Colours this far apart are told apart at a glance; beyond that, the least used one wins. */
const CLEAR_CONTRAST = 85;

/** The colour of each country: its traditional one, else one that stands out from those of its neighbours. */
export function chooseColours(territories: Territory[], ownerOf: (land: Territory) => string): Map<string, string> {
  const owners = new Map(territories.map((land) => [land.id, ownerOf(land)]));
  const colours = new Map([...owners.values()].map((key) => [key, nation(key).colour]));
  for (const [key, traditional] of colours) {
    if (traditional) continue;
    const around = territories
      .filter((land) => ownerOf(land) === key)
      .flatMap((land) => land.neighbourIds.flatMap((id) => colours.get(owners.get(id) ?? '') || []));
    const usesOf = (colour: string) => [...colours.values()].filter((used) => used === colour).length;
    const contrastOf = (colour: string) => Math.min(CLEAR_CONTRAST, ...around.map((other) => contrast(colour, other)));
    colours.set(key, bestOf(PALETTE, (colour) => contrastOf(colour) - 4 * usesOf(colour)) ?? '');
  }
  return colours;
}

export function contrast(first: string, second: string): number {
  const channel = (colour: string, offset: number) => Number.parseInt(colour.slice(offset, offset + 2), 16);
  return Math.hypot(...[1, 3, 5].map((offset) => channel(first, offset) - channel(second, offset)));
}
