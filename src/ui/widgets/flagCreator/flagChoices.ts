// What the flag editor offers.
import { flagConstructorIcon, historicalFlags } from '@/app/assets/flagImages';
import type { HsvColor } from '../colors/hsvColor';

/** The picture of the choice "a plain colour"; no layer may use it. */
export const SOLID_COLOR_ICON = 'base';

// biome-ignore format: a palette
export const commonFlagColors: readonly HsvColor[] = [
  { h: 350, s: 95, v: 80 }, { h: 210, s: 95, v: 59 }, { h: 0, s: 0, v: 0 }, { h: 0, s: 0, v: 95 },
  { h: 140, s: 85, v: 62 }, { h: 49, s: 95, v: 95 }, { h: 30, s: 80, v: 95 }, { h: 295, s: 95, v: 53 },
  { h: 330, s: 25, v: 95 }, { h: 30, s: 78, v: 38 }, { h: 0, s: 0, v: 50 },
];

/** Saves hold these icons by name, so they keep their names and only sort as members of the numbered groups. */
const FLAG_ICON_SORT_KEYS: Record<string, string> = {
  flag_center_horizontal: '01_stripe_center_horizontal',
  flag_center_vertical: '01_stripe_center_vertical',
  flag_half: '01_stripe_half',
  flag_half_top: '01_stripe_half_top',
  flag_half_vertical: '01_stripe_half_vertical',
  flag_side_left: '01_stripe_side_left',
  flag_side_right: '01_stripe_side_right',
  flag_top_only: '01_stripe_top_only',
  flag_bottom_only: '01_stripe_bottom_only',
  flag_stripes: '01_stripe_usa_many',
  flag_quarter_topleft: '02_canton_block',
  icon_quarter_stars: '02_canton_block_stars',
  icon_quarter_communist_stars: '02_canton_block_stars_communist',
  icon_quarter_hammer_sickle: '02_canton_block_symbol_hammer_sickle',
  flag_diagonal: '03_diagonal_half',
  flag_left_triangle: '04_triangle_hoist',
  flag_angled_y: '04_triangle_angled_y',
  flag_cross_left: '05_cross_nordic',
  icon_plus: '05_cross_plus',
  icon_star_center: '06_star_center',
  icon_round_stars: '06_star_ring',
  icon_hammer_sickle: '10_communist_hammer_sickle',
  icon_spqr_laurels: '11_heraldry_laurel_wreath',
  icon_lightning: '12_emblem_lightning',
};

/** The emblems that only have a number come last. */
function sortKeyOf(icon: string): string {
  return /^\d+$/.test(icon) ? `~${icon}` : (FLAG_ICON_SORT_KEYS[icon] ?? icon);
}

export const availableIcons = flagConstructorIcon
  .filter((icon) => icon !== SOLID_COLOR_ICON)
  .sort((a, b) => (sortKeyOf(a) < sortKeyOf(b) ? -1 : 1));

export function searchHistoricalFlags(search: string): string[] {
  const wanted = search.trim().toLowerCase();
  return historicalFlags.filter((name) => name.includes(wanted));
}
