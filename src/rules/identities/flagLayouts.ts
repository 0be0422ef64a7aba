/*
 * Chooses the images that make up a random flag. A layout is drawn by weight from the common
 * table, after the ideology's own layouts have replaced those of the same name, and an emblem of
 * that ideology may be laid on top. The colours are chosen elsewhere; what leaves here is a list
 * of image names whose order is the order of drawing.
 */
import { type Ideology, ideologies } from '@/simulation/kinds';
import type { Draw } from '@/simulation/maths/random';
import { ownWeight, pickWeighted } from '@/simulation/maths/random';
import { unseededDraw } from '@/simulation/maths/unseeded';

interface FlagLayout {
  /**
   * Relative to the other layouts. The common ones add up to 14.5, so a layout of weight 1 is
   * drawn in about 7 of 100 flags.
   */
  weight: number;
  /** Images, drawn in this order over the base colour. */
  overlays: string[];
}

interface FlagRules {
  /** They replace the layouts of the same name. */
  layouts: Record<string, FlagLayout>;
  /**
   * Applies to layouts that have overlays; a plain field takes an emblem whatever this says.
   */
  emblemChance: number;
  /**
   * Weights count within the list of one ideology. The Communist ones add up to 23, so
   * icon_hammer_sickle with 5 has a chance of about 22 in 100.
   */
  emblems: [image: string, weight: number][];
}

export const FLAG_LAYOUTS: Readonly<Record<string, FlagLayout>> = {
  tricolorHorizontal: { weight: 1, overlays: ['flag_center_horizontal', 'flag_top_only'] },
  tricolorHorizontalInverted: { weight: 1, overlays: ['flag_bottom_only', 'flag_center_horizontal'] },
  tricolorVertical: { weight: 1, overlays: ['flag_center_vertical', 'flag_side_left'] },
  tricolorVerticalInverted: { weight: 1, overlays: ['flag_side_right', 'flag_center_vertical'] },
  leftTriangle: { weight: 1, overlays: ['flag_left_triangle'] },
  southAfricanStyle: { weight: 0.5, overlays: ['flag_left_triangle', 'flag_angled_y'] },
  angledY: { weight: 1, overlays: ['flag_angled_y'] },
  bicolorHorizontal: { weight: 1, overlays: ['flag_half'] },
  bicolorVertical: { weight: 1, overlays: ['flag_half_vertical'] },
  bicolorDiagonal: { weight: 0.5, overlays: ['flag_diagonal'] },
  singleColor: { weight: 1, overlays: [] },
  tricolorSameHorizontal: { weight: 1, overlays: ['flag_center_horizontal'] },
  tricolorSameVertical: { weight: 1, overlays: ['flag_center_vertical'] },
  americanFlag: { weight: 1, overlays: ['flag_stripes', 'flag_quarter_topleft', 'icon_quarter_stars'] },
  leftQuarterSimple: { weight: 0.5, overlays: ['flag_quarter_topleft'] },
  scandinavianFlag: { weight: 1, overlays: ['flag_cross_left'] },
};

/**
 * Keeps the stripes and the corner but drops the star image. The key must stay the same as in
 * FLAG_LAYOUTS, or the layout would be added beside the starred one instead of replacing it.
 */
const withoutStars = (weight: number) => ({
  americanFlag: { weight, overlays: ['flag_stripes', 'flag_quarter_topleft'] },
});

export const IDEOLOGY_FLAG_RULES: Readonly<Record<Ideology, FlagRules>> = {
  [ideologies.Democratic]: {
    layouts: {},
    emblemChance: 0.1,
    emblems: [
      ['icon_plus', 1],
      ['icon_round_stars', 1],
      ['051', 1],
      ['072', 1],
      ['071', 1],
    ],
  },
  [ideologies.Authoritarian]: {
    layouts: withoutStars(0.5),
    emblemChance: 0.2,
    emblems: [
      ['icon_plus', 1],
      ['icon_round_stars', 1],
      ['icon_star_center', 1],
      ['072', 1],
      ['077', 1],
      ['091', 1],
    ],
  },
  [ideologies.Communist]: {
    layouts: withoutStars(1),
    emblemChance: 0.66,
    emblems: [
      ['icon_hammer_sickle', 5],
      ['icon_quarter_hammer_sickle', 5],
      ['icon_quarter_communist_stars', 5],
      ['icon_star_center', 5],
      ['104', 1],
      ['072', 1],
      ['103', 1],
    ],
  },
  [ideologies.Fascist]: {
    layouts: withoutStars(0.5),
    emblemChance: 0.4,
    emblems: [
      ['icon_lightning', 2],
      ['icon_star_center', 1],
      ['icon_plus', 2],
      ['021', 1],
      ['035', 1],
      ['113', 1],
      ['108', 1],
      ['114', 1],
      ['025', 1],
      ['081', 1],
      ['103', 1],
    ],
  },
};

/** The images of a random flag in drawing order, one to four. A plain field always gets an emblem. */
export function generateFlagLayoutIcons(ideology: Ideology, draw: Draw = unseededDraw): string[] {
  const { layouts, emblemChance, emblems } = IDEOLOGY_FLAG_RULES[ideology];
  // The later spread wins. For Authoritarian the weight of americanFlag falls from 1 to 0.5 and
  // the total from 14.5 to 14.
  const { overlays } = pickWeighted(Object.values({ ...FLAG_LAYOUTS, ...layouts }), ownWeight, draw);
  // The draw comes first in the test, so it is used up for a plain field as well. With a chance of
  // 0.1, a draw of 0.05 adds an emblem and 0.1 does not. The list is copied so that callers do not
  // get hold of the shared table.
  if (draw() >= emblemChance && overlays.length > 0) return [...overlays];
  const [emblem] = pickWeighted(emblems, ([, weight]) => weight, draw);
  // The emblem goes last, so that the layout does not cover it.
  return [...overlays, emblem];
}
