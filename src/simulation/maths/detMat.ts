const { fround } = Math;

const max = (a: number, b: number) => fround(Math.max(a, b));
const min = (a: number, b: number) => fround(Math.min(a, b));

/**
 * The maths of the rules. Engines disagree in the last bits of these functions, so every result is rounded to
 * 32 bits, where they agree. That holds for `min` and `max` too: `max(0.1, 0.2)` is not 0.2.
 */
export const detMat = {
  PI: Math.PI,
  pow: (x: number, y: number) => fround(x ** y),
  round: (x: number) => fround(Math.round(x)),
  floor: (x: number) => fround(Math.floor(x)),
  ceil: (x: number) => fround(Math.ceil(x)),
  abs: (x: number) => fround(Math.abs(x)),
  sqrt: (x: number) => fround(Math.sqrt(x)),
  exp: (x: number) => fround(Math.exp(x)),
  sin: (x: number) => fround(Math.sin(x)),
  cos: (x: number) => fround(Math.cos(x)),
  tanh: (x: number) => fround(Math.tanh(x)),
  sinh: (x: number) => fround(Math.sinh(x)),
  atan2: (y: number, x: number) => fround(Math.atan2(y, x)),
  max,
  min,
  clamp: (value: number, low: number, high: number) => min(max(value, low), high),
};
