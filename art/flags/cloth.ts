import { band, each, group, paint, path, place, rect, type Svg } from '../drawing/svg';

export const FLAG_WIDTH = 500;
export const FLAG_HEIGHT = 300;

/** A stripe's colour, alone or with its share of the flag. */
type Stripe = string | readonly [colour: string, share: number];

/** Each stripe runs on under the following ones, so that no seam shows between them. */
function stripes(list: Stripe[], length: number, draw: (start: number, colour: string) => Svg): Svg {
  const shares = list.map((stripe) => (typeof stripe === 'string' ? ([stripe, 1] as const) : stripe));
  const sumOfFirst = (count: number) => shares.slice(0, count).reduce((sum, [, share]) => sum + share, 0);
  return each(shares, ([colour], i) => draw((length * sumOfFirst(i)) / sumOfFirst(shares.length), colour));
}

export const level = (...list: Stripe[]) =>
  stripes(list, FLAG_HEIGHT, (y, colour) => rect(0, y, FLAG_WIDTH, FLAG_HEIGHT - y, colour));
export const upright = (...list: Stripe[]) =>
  stripes(list, FLAG_WIDTH, (x, colour) => rect(x, 0, FLAG_WIDTH - x, FLAG_HEIGHT, colour));
export const field = (colour: string) => level(colour);

/** Puts a drawing's origin in the middle of the flag. */
export const middle = (...body: Svg[]) => place(FLAG_WIDTH / 2, FLAG_HEIGHT / 2, 1, ...body);

export const cross = (width: number, colour?: string) => band('M250 0V300M0 150H500', width, colour);
export const nordicCross = (width: number, colour?: string) => band('M180 0V300M0 150H500', width, colour);
export const saltire = (width: number, colour?: string) => band('M-50-30 550 330M-50 330 550-30', width, colour);

export function unionFlag(): Svg {
  const red = '#c8102e';
  const counterchanged = path(
    'M0 0 250 150h-39L0 23zM500 0 250 150v-23L461 0zM500 300 250 150h39l211 127zM0 300 250 150v23L39 300z',
  );
  return group(field('#012169'), saltire(60, '#fff'), paint(red, counterchanged), cross(100, '#fff'), cross(60, red));
}
