// What icons have in common. They are drawn on a grid of 128 about the origin, and leave 8 of it for the outline.

import { inked } from './filters';
import { centred, type Picture } from './picture';
import { band, line, path, place, type Svg } from './svg';
import { symbol } from './symbols';

const ICON_GRID = 128;

export const icon = (size: number, ...body: Svg[]): Picture =>
  centred(size, size, place(0, 0, size / ICON_GRID, ...body));
export const inkedSymbol = (name: string, colour: string) => inked(symbol(name, 114, colour));

/** A subject with a smaller sign before its lower right corner. */
export const withSign = (subject: Svg, sign: Svg) => place(-6, -8, 0.88, subject) + place(27, 27, 0.54, sign);

export const SHIELD = 'M0-54Q22-42 46-42C48 10 34 38 0 55-34 38-48 10-46-42Q-22-42 0-54z';
export const plus = band('M0-46V46M-46 0H46', 26);
export const diagonalCross = line('M-40-40 40 40M40-40-40 40', 22);
/** Points to the right. */
export const arrow = path('M-54-12H14V-32L56 0 14 32V12H-54z');
