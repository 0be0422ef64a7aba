/*
 * Keeps one RGB colour that each filter method changes in place, so a chain of calls acts like a
 * chain of CSS filters. Sepia, saturation and hue go through `multiply` as 3 by 3 matrices;
 * brightness, contrast and inversion go through `linear`. Both end in `set`, which clamps the
 * channels, so what one step cuts off is lost to the next and the order of calls matters.
 */
import { clamp } from '@/app/clamp';
import { rgbToHsl } from '@/simulation/maths/colorUtils';

type Matrix = readonly [number, number, number, number, number, number, number, number, number];

/** A colour that applies the CSS filter functions to itself, by the formulas of the Filter Effects standard. */
export class CssFilterColor {
  r = 0;
  g = 0;
  b = 0;

  constructor(r: number, g: number, b: number) {
    this.set(r, g, b);
  }

  set(r: number, g: number, b: number): void {
    this.r = this.clamp(r);
    this.g = this.clamp(g);
    this.b = this.clamp(b);
  }

  clamp(channel: number): number {
    return clamp(channel, 0, 255);
  }

  /**
   * The matrix is read row by row: the first three numbers weigh the old red, green and blue into
   * the new red.
   */
  multiply(m: Matrix): void {
    const { r, g, b } = this;
    this.set(r * m[0] + g * m[1] + b * m[2], r * m[3] + g * m[4] + b * m[5], r * m[6] + g * m[7] + b * m[8]);
  }

  hueRotate(degrees = 0): void {
    const s = Math.sin((degrees / 180) * Math.PI);
    const c = Math.cos((degrees / 180) * Math.PI);
    // biome-ignore format: a matrix
    this.multiply([
      0.213 + 0.787 * c - 0.213 * s, 0.715 - 0.715 * c - 0.715 * s, 0.072 - 0.072 * c + 0.928 * s,
      0.213 - 0.213 * c + 0.143 * s, 0.715 + 0.285 * c + 0.14 * s, 0.072 - 0.072 * c - 0.283 * s,
      0.213 - 0.213 * c - 0.787 * s, 0.715 - 0.715 * c + 0.715 * s, 0.072 + 0.928 * c + 0.072 * s,
    ]);
  }

  sepia(amount = 1): void {
    const u = 1 - amount;
    // biome-ignore format: a matrix
    this.multiply([
      0.393 + 0.607 * u, 0.769 - 0.769 * u, 0.189 - 0.189 * u,
      0.349 - 0.349 * u, 0.686 + 0.314 * u, 0.168 - 0.168 * u,
      0.272 - 0.272 * u, 0.534 - 0.534 * u, 0.131 + 0.869 * u,
    ]);
  }

  saturate(v = 1): void {
    // biome-ignore format: a matrix
    this.multiply([
      0.213 + 0.787 * v, 0.715 - 0.715 * v, 0.072 - 0.072 * v,
      0.213 - 0.213 * v, 0.715 + 0.285 * v, 0.072 - 0.072 * v,
      0.213 - 0.213 * v, 0.715 - 0.715 * v, 0.072 + 0.928 * v,
    ]);
  }

  /**
   * `intercept` is a share of the full range, hence the factor 255.
   */
  linear(slope = 1, intercept = 0): void {
    const offset = 255 * intercept;
    this.set(this.r * slope + offset, this.g * slope + offset, this.b * slope + offset);
  }

  brightness(amount = 1): void {
    this.linear(amount);
  }

  /**
   * The intercept keeps mid-grey fixed: for 2 it is -0.5, so 127.5 stays 127.5 while 100 falls to
   * 72.5.
   */
  contrast(amount = 1): void {
    this.linear(amount, 0.5 - 0.5 * amount);
  }

  /**
   * At 1 the slope is -1 and the offset 255, so 0 becomes 255; at 0.5 the slope is 0 and every
   * channel becomes 127.5.
   */
  invert(amount = 1): void {
    this.linear(1 - 2 * amount, amount);
  }

  /** Each from 0 to 100, the hue too. */
  hsl(): { h: number; s: number; l: number } {
    const { h, s, l } = rgbToHsl(this.r, this.g, this.b);
    return { h: h / 3.6, s, l };
  }
}
