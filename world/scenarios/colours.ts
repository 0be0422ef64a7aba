import { reddenByDevastation } from '@/client/countries/provinceColors';
import { gameConfig } from '@/simulation/config/gameConfig';
import { channelsOf, darkenColorByAmount, hexStringToNumber, type Triple } from '@/simulation/maths/colorUtils';
import { bestOf } from '../lists';
import type { Territory } from '../map/makeMap';
import { nation } from './countryTables';

/** The tints of a school atlas: muted, and none that could be taken for the sea or for a desert. */
const PALETTE = [
  ...['#c9826b', '#d9a35f', '#c7b45c', '#a9b566', '#7fae78', '#62b39c', '#86bcd4', '#8f9ee0'],
  ...['#9c86ba', '#bf87ac', '#cf8f94', '#a8765c', '#b39552', '#7d9459', '#5c9e62', '#9c8468'],
  ...['#9a6fc0', '#a66079', '#b5605a', '#d4a880', '#96bf8a', '#93bdb8', '#b5aad1', '#c7773f'],
];
/** Colours this far apart are told apart at a glance; beyond that, the least used one wins. */
const CLEAR_CONTRAST = 8;
const PENALTY_PER_USE = 0.25;
/** The sea as it shows along a coast, where it is lightest. */
const COASTAL_SEA = 0x2a4e61;
/** Countries are known by their hue, since the fog changes their lightness anyway. */
const LIGHTNESS_WEIGHT = 0.5;
const DEVASTATIONS = [0.4, 0.7, 1];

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
    colours.set(key, bestOf(PALETTE, (colour) => contrastOf(colour) - PENALTY_PER_USE * usesOf(colour)) ?? '');
  }
  return colours;
}

/** How unlike two countries look at worst: in peace, both in fog, or with either laid waste. */
export function contrast(first: string, second: string): number {
  const [a, b] = [hexStringToNumber(first), hexStringToNumber(second)];
  const inWar = DEVASTATIONS.flatMap((devastation) => [
    difference(reddenByDevastation(a, devastation), b),
    difference(a, reddenByDevastation(b, devastation)),
  ]);
  return Math.min(difference(a, b), difference(inFog(a), inFog(b)), ...inWar);
}

/** In fog, where land is darkest. */
export function contrastWithSea(colour: string): number {
  return difference(inFog(hexStringToNumber(colour)), COASTAL_SEA);
}

/** Countries' names are written in white. */
export function contrastWithName(colour: string): number {
  return difference(hexStringToNumber(colour), 0xffffff);
}

function inFog(colour: number): number {
  return darkenColorByAmount(colour, gameConfig.fogOfWarOpacity);
}

/** As the eye sees it; about 2 is the least that it notices. */
function difference(first: number, second: number): number {
  const [a, b] = [toOklab(first), toOklab(second)];
  return 100 * Math.hypot(LIGHTNESS_WEIGHT * (a[0] - b[0]), a[1] - b[1], a[2] - b[2]);
}

function toOklab(colour: number): Triple {
  const [r = 0, g = 0, b = 0] = channelsOf(colour).map((channel) => (channel / 255) ** 2.2);
  const l = Math.cbrt(0.4122 * r + 0.5363 * g + 0.0514 * b);
  const m = Math.cbrt(0.2119 * r + 0.6807 * g + 0.1074 * b);
  const s = Math.cbrt(0.0883 * r + 0.2817 * g + 0.63 * b);
  return [
    0.2105 * l + 0.7936 * m - 0.0041 * s,
    1.978 * l - 2.4286 * m + 0.4506 * s,
    0.0259 * l + 0.7828 * m - 0.8087 * s,
  ];
}
