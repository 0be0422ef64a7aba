import { channelsOf, hsv2rgb, numberToHexString, rgbToHex, rgbToHsv } from '@/simulation/maths/colorUtils';

/** A colour as the pickers hold it: hue in degrees, saturation and value in per cent. */
export interface HsvColor {
  h: number;
  s: number;
  v: number;
}

export function hsvToRgbHex({ h, s, v }: HsvColor): number {
  return rgbToHex(...hsv2rgb(h / 360, s / 100, v / 100));
}

export function getColorString(color: HsvColor): string {
  return numberToHexString(hsvToRgbHex(color));
}

/** Rounded to whole degrees and per cent, so the way back may miss the colour by a shade. */
export function hexToHsv(color: number): HsvColor {
  const [h, s, v] = rgbToHsv(...channelsOf(color));
  return { h: Math.round(h * 360) % 360, s: Math.round(s * 100), v: Math.round(v * 100) };
}
