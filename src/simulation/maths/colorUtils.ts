// Colours are integers 0xRRGGBB. Some results enter the world's state, so rounding goes through `detMat`.
import { detMat } from './detMat';

const { abs, clamp, floor, max, min, round } = detMat;

export type Triple = [number, number, number];

/**
 * Bits above the lowest 24 are dropped, so each channel comes out from 0 to 255.
 */
export const channelsOf = (color: number): Triple => [(color >> 16) & 255, (color >> 8) & 255, color & 255];

/**
 * Channels must lie from 0 to 255, or they spill into their neighbours. The bit operators cut off
 * fractions.
 */
export const rgbToHex = (r: number, g: number, b: number) => (r << 16) | (g << 8) | b;

/** The hue in sixths of a turn, with the strongest and the weakest channel as fractions. */
function analyse(red: number, green: number, blue: number) {
  const [r, g, b] = [red / 255, green / 255, blue / 255];
  const high = max(r, max(g, b));
  const low = min(r, min(g, b));
  const spread = high - low;
  let sixths: number;
  // Grey gets hue 0, which also avoids dividing 0 by 0. The branches below compare the raw
  // fractions with each other, since `high` is rounded to 32 bits and may equal none of them.
  if (high === low) sixths = 0;
  else if (r >= g && r >= b) sixths = (g - b) / spread + (g < b ? 6 : 0);
  else if (g >= b) sixths = (b - r) / spread + 2;
  else sixths = (r - g) / spread + 4;
  return { sixths, high, low, spread };
}

/** Hue in degrees, saturation and lightness in per cent. */
export function rgbToHsl(r: number, g: number, b: number) {
  const { sixths, high, low, spread } = analyse(r, g, b);
  const l = (high + low) / 2;
  const s = high === low ? 0 : spread / (l > 0.5 ? 2 - high - low : high + low);
  return { h: sixths * 60, s: s * 100, l: l * 100 };
}

function hueSector(h: number, c: number, x: number): Triple {
  if (h < 60) return [c, x, 0];
  if (h < 120) return [x, c, 0];
  if (h < 180) return [0, c, x];
  if (h < 240) return [0, x, c];
  return h < 300 ? [x, 0, c] : [c, 0, x];
}

/**
 * Takes the units that `rgbToHsl` returns. For (120, 100, 50) chroma is 1, base 0 and the middle
 * channel 0, so the sector is [0, 1, 0]: pure green.
 */
export function hslToRgb(h: number, s: number, l: number) {
  const chroma = (1 - abs(2 * (l / 100) - 1)) * (s / 100);
  const base = l / 100 - chroma / 2;
  const [r, g, b] = hueSector(h, chroma, chroma * (1 - abs(((h / 60) % 2) - 1)));
  return { r: round(255 * (r + base)), g: round(255 * (g + base)), b: round(255 * (b + base)) };
}

/** Hue, saturation and value, each from 0 to 1. */
export function rgbToHsv(r: number, g: number, b: number): Triple {
  const { sixths, high, spread } = analyse(r, g, b);
  return [sixths / 6, high === 0 ? 0 : spread / high, high];
}

export function hsv2rgb(hue: number | { h: number; s: number; v: number }, saturation = 0, value = 0): Triple {
  const { h, s, v } = typeof hue === 'number' ? { h: hue, s: saturation, v: value } : hue;
  const sector = floor(6 * h);
  const f = 6 * h - sector;
  const [p, q, t] = [v * (1 - s), v * (1 - f * s), v * (1 - (1 - f) * s)];
  // biome-ignore format: one sector after the other
  const sectors: Triple[] = [[v, t, p], [q, v, p], [p, v, t], [p, q, v], [t, p, v], [v, p, q]];
  // Hue 1 lands in sector 6, which wraps round to 0. A negative hue finds no sector and gives
  // black, so callers wrap it first.
  const [r, g, b] = sectors[sector % 6] ?? [0, 0, 0];
  return [round(255 * r), round(255 * g), round(255 * b)];
}

/** A factor above 1 brightens. */
export function darkenColorByAmount(color: number, factor: number): number {
  const [r, g, b] = channelsOf(color);
  // 0x804020 with factor 2 gives 256, 128 and 64; the clamp stops the first from overflowing, and
  // the result is 0xff8040.
  return rgbToHex(clamp(r * factor, 0, 255), clamp(g * factor, 0, 255), clamp(b * factor, 0, 255));
}

export function clampColor(value: number): number {
  if (!Number.isFinite(value) || value < 0) return 0;
  // Too large a number keeps its lower 16 bits under a full red: 0x1234567 becomes 0xff4567.
  return value <= 0xffffff ? value : 0xff0000 | (value & 0xffff);
}

export function blendColors(a: number, b: number, weightOfA: number): number {
  // Weights outside 0 to 1 end here, so the mix stays within a channel's range. Half of 0xff0000
  // and half of 0x0000ff make 0x800080, as 127.5 rounds up.
  if (weightOfA >= 1) return a;
  if (weightOfA <= 0) return b;
  const mix = (shift: number) => round(((a >> shift) & 255) * weightOfA + ((b >> shift) & 255) * (1 - weightOfA));
  return rgbToHex(mix(16), mix(8), mix(0));
}

export function shiftHue(color: number, percentOfTurn: number): number {
  const { h, s, l } = rgbToHsl(...channelsOf(color));
  // Adding 360 keeps the remainder from going negative for shifts down to -100.
  const { r, g, b } = hslToRgb((h + 3.6 * percentOfTurn + 360) % 360, s, l);
  return rgbToHex(r, g, b);
}

/** A colour near the master's; the same master and index always give the same one. */
export function generatePuppetColor(masterColor: number, index = 0): number {
  const [h, s, v] = rgbToHsv(...channelsOf(masterColor));
  // For indices from 0 up, the hue moves by at most 15 degrees, saturation and value by at most
  // 0.08. Index 0 gives -4 degrees, 0 and +0.03.
  const dh = (((7919 * index + 104729) % 31) - 15) / 360;
  const ds = (((6271 * index + 48611) % 17) - 8) / 100;
  const dv = (((3571 * index + 27449) % 17) - 8) / 100;
  // The added 1 keeps the hue from going negative. The limits give even a grey master's puppet a
  // slight tint, and keep it off black and full brightness.
  return rgbToHex(...hsv2rgb((h + dh + 1) % 1, clamp(s + ds, 0.05, 0.8), clamp(v + dv, 0.1, 0.9)));
}

export const componentToHex = (channel: number) => channel.toString(16).padStart(2, '0');

export const numberToHexString = (color: number) => `#${(color & 0xffffff).toString(16).padStart(6, '0')}`;

/**
 * Shorthand is not expanded: '#fff' is 0xfff. Text without leading hex digits gives NaN.
 */
export function hexStringToNumber(value: string | number): number {
  return typeof value === 'string' ? Number.parseInt(value.trim().replace(/^(#|0x)/i, ''), 16) : value;
}
