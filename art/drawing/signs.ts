// What icons have in common. They are drawn on a grid of 128 about the origin, and leave 8 of it for the outline.

import { inked } from './filters';
import { centred, type Picture } from './picture';
import { band, line, path, place, type Svg } from './svg';
import { symbol } from './symbols';

const ICON_GRID = 128;

export const icon = (size: number, ...body: Svg[]): Picture =>
  centred(size, size, place(0, 0, size / ICON_GRID, ...body));
export const inkedSymbol = (name: string, colour: string) => inked(symbol(name, 114, colour));

export const plus = band('M0-46V46M-46 0H46', 26);
export const diagonalCross = line('M-40-40 40 40M40-40-40 40', 22);
/** Points to the right. */
export const arrow = path('M-54-12H14V-32L56 0 14 32V12H-54z');
