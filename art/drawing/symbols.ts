/*
 * Looks up an icon's SVG body by name, then centres, scales, turns and optionally tints it; an
 * unknown name throws.
 */
import { icons } from '@iconify-json/game-icons';
import { move, paint, place, type Svg, turn } from './svg';

const SYMBOL_GRID = 512;

/** A symbol of the icon collection, centred on the origin. */
export function symbol(name: string, size: number, colour?: string, degrees = 0): Svg {
  const body = icons.icons[name]?.body;
  if (!body) throw new Error(`The icon collection has no "${name}"`);
  // Transforms apply from the inside out: the shift by 256 comes first, so scaling and turning act
  // about the centre. Size 128 gives a scale of 0.25.
  const sized = turn(degrees, place(0, 0, size / SYMBOL_GRID, move(-SYMBOL_GRID / 2, -SYMBOL_GRID / 2, body)));
  return colour ? paint(colour, sized) : sized;
}
