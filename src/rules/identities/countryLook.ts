// The look of a random country. It is made once, by the host, and reaches the others in the country's record.

import { createFlagData, type FlagData } from '@/simulation/countries/FlagData';
import type { Ideology } from '@/simulation/kinds';
import {
  blendColors,
  channelsOf,
  clampColor,
  hexStringToNumber,
  hslToRgb,
  rgbToHex,
  rgbToHsl,
} from '@/simulation/maths/colorUtils';
import { detMat } from '@/simulation/maths/detMat';
import type { Draw } from '@/simulation/maths/random';
import { ownWeight, pickWeighted } from '@/simulation/maths/random';
import { unseededDraw } from '@/simulation/maths/unseeded';
import { FlagColorPicker } from './FlagColorPicker';
import { generateFlagLayoutIcons } from './flagLayouts';

/** A number, or three or six hexadecimal digits with or without "#". */
type Color = number | string;

const UNMIXED_CHANCE = 0.5;
/** Land is duller and darker than a flag, so that units and names stand out on it. */
const LAND = { saturation: 0.65, lightness: 0.85, leastLightness: 15, mostLightness: 70, hueSpreadDegrees: 30 };

/**
 * All parts share one source of draws, so with a repeatable source the order of the calls is part
 * of the result: four colours, then the land, then the layout.
 */
export function generateCountryLook(
  ideology: Ideology,
  draw: Draw = unseededDraw,
): { flagData: FlagData; landColor: number } {
  const picker = new FlagColorPicker(ideology, draw);
  const colors = {
    firstColor: picker.getNewColor(),
    secondColor: picker.getNewColor(),
    thirdColor: picker.getNewColor(),
    fourthColor: picker.getNewColor(),
  };
  // The fourth colour has no say in the colour of the land.
  const landColor = generateCountryColorFromFlagColors(colors.firstColor, colors.secondColor, colors.thirdColor, draw);
  // The images come in drawing order, lowest first. A layout with fewer than three leaves the
  // later names undefined.
  const [underIconName, iconName, overIconName] = generateFlagLayoutIcons(ideology, draw);
  return { flagData: createFlagData({ ...colors, underIconName, iconName, overIconName }), landColor };
}

export function generateCountryColorFromFlagColors(
  first: Color,
  second: Color,
  third: Color,
  draw: Draw = unseededDraw,
): number {
  // Half of the countries take the first colour as it is, the others a blend of two.
  const source = draw() < UNMIXED_CHANCE ? toNumber(first) : mixTwo(first, second, third, draw);
  const { h, s, l } = rgbToHsl(...channelsOf(source));
  // Shifts the hue by up to 15 degrees. Adding 360 keeps it from going negative: hue 5 with a draw
  // of 0 gives 350.
  const hue = (h + LAND.hueSpreadDegrees * (draw() - 0.5) + 360) % 360;
  // A lightness of 100 becomes 85 and is held at 70, while 0 is raised to 15, so white and black
  // flags still give usable land.
  const lightness = detMat.clamp(l * LAND.lightness, LAND.leastLightness, LAND.mostLightness);
  const { r, g, b } = hslToRgb(hue, s * LAND.saturation, lightness);
  return rgbToHex(r, g, b);
}

function mixTwo(first: Color, second: Color, third: Color, draw: Draw): number {
  const pairs = [
    { from: first, to: second, weight: 0.6 },
    { from: first, to: third, weight: 0.2 },
    { from: second, to: third, weight: 0.2 },
  ];
  const { from, to } = pickWeighted(pairs, ownWeight, draw);
  return blendColors(toNumber(to), toNumber(from), draw());
}

function toNumber(color: Color): number {
  return clampColor(
    hexStringToNumber(typeof color === 'string' ? color.replace(/^#?(\w)(\w)(\w)$/, '$1$1$2$2$3$3') : color),
  );
}
