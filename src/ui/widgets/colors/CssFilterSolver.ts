/*
 * Searches at random for six filter amounts, so two solves of one target may differ. `solve`
 * passes the best wide attempt to the narrow search and writes the result as CSS. Both searches
 * run `spsa`, which asks `loss` how far a set of amounts lands from the target. `loss` replays the
 * filters on one shared colour, and its steps must keep the order of the functions in `css`.
 */
import { clamp } from '@/app/clamp';
import { CssFilterColor } from './CssFilterColor';

/** Invert, sepia, saturate, hue-rotate (hundredths of a turn), brightness and contrast (per cent). */
export type FilterValues = [number, number, number, number, number, number];

interface Attempt {
  values: FilterValues;
  /** 0 is a perfect match. */
  loss: number;
}

const INDEXES = [0, 1, 2, 3, 4, 5] as const;
const HUE_INDEX = 3;
const LIMITS: FilterValues = [100, 100, 7500, 100, 200, 200];
const WIDE_RUNS = 3;
const GOOD_ENOUGH_WIDE_LOSS = 25;

/**
 * Hue is a circle, so it wraps where the other amounts stop at their limits: 130 becomes 30 and
 * -20 becomes 80, because `%` keeps the sign of a negative value.
 */
function bounded(value: number, index: (typeof INDEXES)[number]): number {
  const limit = LIMITS[index];
  if (index !== HUE_INDEX) return clamp(value, 0, limit);
  if (value > limit) return value % limit;
  return value < 0 ? limit + (value % limit) : value;
}

/**
 * Finds the CSS filter that turns black into a wanted colour, by simultaneous perturbation stochastic approximation:
 * a wide search for the region, then a narrow one inside it.
 */
export class CssFilterSolver {
  readonly targetHSL;
  private readonly reusedColor = new CssFilterColor(0, 0, 0);

  constructor(readonly target: CssFilterColor) {
    this.targetHSL = target.hsl();
  }

  solve(): Attempt & { filter: string } {
    const best = this.solveNarrow(this.solveWide());
    return { ...best, filter: this.css(best.values) };
  }

  /**
   * Each run gets a new array of starting values, because `spsa` changes the one it is given.
   * Further runs happen only while the best loss is above 25.
   */
  solveWide(): Attempt {
    const run = () => this.spsa(5, [60, 180, 18000, 600, 1.2, 1.2], 15, [50, 20, 3750, 50, 100, 100], 1000);
    let best = run();
    for (let runs = 1; runs < WIDE_RUNS && best.loss > GOOD_ENOUGH_WIDE_LOSS; runs++) {
      const attempt = run();
      if (attempt.loss < best.loss) best = attempt;
    }
    return best;
  }

  solveNarrow({ values, loss }: Attempt): Attempt {
    // The steps grow with the loss that is left: a loss of 9 gives a gain of 10, and so 2.5 for
    // invert but 10 for saturate.
    const gain = loss + 1;
    return this.spsa(loss, [0.25 * gain, 0.25 * gain, gain, 0.25 * gain, 0.2 * gain, 0.2 * gain], 2, values, 500);
  }

  /** Walks `values` downhill in place and returns the best point on the way. */
  spsa(stability: number, gains: FilterValues, firstNudge: number, values: FilterValues, iterations: number): Attempt {
    const signs: FilterValues = [...values];
    const plus: FilterValues = [...values];
    const minus: FilterValues = [...values];
    let best: Attempt = { values, loss: Number.POSITIVE_INFINITY };
    for (let k = 0; k < iterations; k++) {
      // The probe distance shrinks slowly: from 15 at the first step to 7.5 at the 64th, as the
      // sixth root of 64 is 2.
      const nudge = firstNudge / (k + 1) ** (1 / 6);
      for (const i of INDEXES) {
        signs[i] = Math.random() > 0.5 ? 1 : -1;
        plus[i] = values[i] + nudge * signs[i];
        minus[i] = values[i] - nudge * signs[i];
      }
      // All six amounts are nudged at once, so two calls of `loss` give a slope for the whole
      // step, however many amounts there are. Multiplying by the sign below shares it out to each
      // amount.
      const slope = (this.loss(plus) - this.loss(minus)) / (2 * nudge);
      for (const i of INDEXES) values[i] = bounded(values[i] - (gains[i] / (stability + k + 1)) * slope * signs[i], i);
      const loss = this.loss(values);
      // Copied, because the walk goes on changing `values` and may move away from this point.
      if (loss < best.loss) best = { values: [...values], loss };
    }
    return best;
  }

  loss(values: FilterValues): number {
    const { reusedColor: color, target, targetHSL } = this;
    // The colour still holds the result of the last call, so it must go back to black first.
    color.set(0, 0, 0);
    color.invert(values[0] / 100);
    color.sepia(values[1] / 100);
    color.saturate(values[2] / 100);
    color.hueRotate(values[3] * 3.6);
    color.brightness(values[4] / 100);
    color.contrast(values[5] / 100);
    const { h, s, l } = color.hsl();
    const rgbDistance = Math.abs(color.r - target.r) + Math.abs(color.g - target.g) + Math.abs(color.b - target.b);
    return rgbDistance + Math.abs(h - targetHSL.h) + Math.abs(s - targetHSL.s) + Math.abs(l - targetHSL.l);
  }

  /**
   * The leading `brightness(0)` makes any picture black, the colour from which `loss` starts. The
   * amounts are rounded here, so the drawn colour can differ slightly from the one measured.
   */
  css([invert, sepia, saturate, hue, brightness, contrast]: FilterValues): string {
    const { round } = Math;
    return (
      `filter: brightness(0) saturate(100%) invert(${round(invert)}%) sepia(${round(sepia)}%) ` +
      `saturate(${round(saturate)}%) hue-rotate(${round(hue * 3.6)}deg) ` +
      `brightness(${round(brightness)}%) contrast(${round(contrast)}%);`
    );
  }
}
