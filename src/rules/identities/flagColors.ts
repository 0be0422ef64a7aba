/*
 * Holds the palette from which flag colours are drawn and the taste of the ideologies for its
 * groups. A group is chosen by its weight first and a shade by its own weight afterwards, so shade
 * weights are compared within one group and never across groups. The taste table refers to groups
 * by name: a group that is renamed here must be renamed there too, or its taste counts as zero. An
 * ideology with no row in that table falls back on the group weights alone.
 */
import { ideologies } from '@/simulation/kinds';

export interface FlagColor {
  /**
   * A label for the shade. The draw goes by weight and hands out the colour number, so the name
   * does not affect the result.
   */
  name: string;
  color: number;
  /**
   * Relative to the other shades of the group, with no fixed sum. The red shades add up to 55, so
   * blood_orange with 10 comes up in about 18 of 100 red draws.
   */
  weight: number;
}

/**
 * The picker spreads a group into a new object to change its weight, so the shared table stays as
 * it is. The variations array is still the same one, and must not be altered through a picker.
 */
export interface FlagColorGroup {
  name: string;
  /**
   * Relative to the other groups. They add up to 58.7, so without a taste red with 10 is the first
   * pick in about 17 of 100 draws from the groups.
   */
  weight: number;
  variations: FlagColor[];
}

/**
 * Lets the table below be written as short pairs of colour and weight. The shade names are object
 * keys, so a name can occur just once within a group.
 */
function group(name: string, weight: number, shades: Record<string, [color: number, weight: number]>): FlagColorGroup {
  const variations = Object.entries(shades).map(([name, [color, weight]]) => ({ name, color, weight }));
  return { name, weight, variations };
}

/** The colours of flags, weighted by how common they are. */
export const FLAG_COLOR_GROUPS: readonly FlagColorGroup[] = [
  group('red', 10, {
    blood_orange: [0xcb001e, 10],
    vivid_crimson: [0xcc0033, 6],
    persian_red: [0xcc3333, 6],
    university_red: [0xcc0000, 6],
    mahogany: [0xcc3200, 6],
    primary_red: [0xff0000, 6],
    deep_carmine_pink: [0xff3333, 5],
    carmine_red: [0xff0032, 4],
    japanese_carmine: [0x993332, 3],
    vivid_auburn: [0x971e1d, 1],
    puce_red: [0x663233, 1],
    crimson_red: [0x990000, 1],
  }),
  group('blue', 9, {
    dark_powder_blue: [0x003897, 9],
    dark_midnight_blue: [0x003265, 5],
    rich_electric_blue: [0x0099cc, 5],
    dark_blue: [0x00008b, 4],
    blue_gray: [0x6699cc, 4],
    moonstone: [0x3299cc, 4],
    celtic_blue: [0x3366cc, 3],
    sea_blue: [0x006699, 3],
    true_blue: [0x0066cc, 3],
    cornflower_blue: [0x6699ff, 3],
    aero: [0x68bfe5, 3],
    crayola: [0x0032cc, 2],
    celestial_blue: [0x4997d0, 2],
    dark_cornflower_blue: [0x313d83, 2],
    st_patricks_blue: [0x221e88, 1],
    philippine_blue: [0x0039a6, 1],
    cadmium_blue: [0x171796, 1],
    medium_persian_blue: [0x005da4, 1],
    cobalt_blue: [0x0046ae, 1],
  }),
  group('green', 7, {
    sea_green: [0x229e45, 7],
    green_cyan: [0x009966, 5],
    bangladesh_green: [0x006a4e, 5],
    la_salle_green: [0x007934, 5],
    wageningen_green: [0x339933, 4],
    pakistan_green: [0x006600, 3],
    mughal_green: [0x336633, 2],
    slimy_green: [0x3e9a00, 2],
    philippine_green: [0x007e3a, 1],
    dark_pastel_green: [0x14b53a, 1],
  }),
  group('orange', 4, {
    deep_saffron: [0xff9932, 5],
    tawny: [0xcc6600, 4],
    primary_orange: [0xff6602, 4],
    vivid_gamboge: [0xff9901, 2],
  }),
  group('purple', 3, {
    patriarch: [0x760188, 3],
    spanish_purple: [0x630356, 3],
    razzmic_berry: [0x925394, 2],
    midnight: [0x75197d, 2],
    grape: [0x6f1aa5, 1],
  }),
  group('pink', 2, {
    cameo_pink: [0xf3b3c9, 3],
    telemagenta: [0xc42b70, 2],
    cerise_pink: [0xe93d8c, 3],
    persian_rose: [0xff1ea8, 2],
    pink_raspberry: [0x990033, 2],
  }),
  group('brown', 0.5, {
    liver: [0x603814, 2],
    russet: [0x784f16, 1],
    saddle_brown: [0x935316, 2],
  }),
  group('white', 8, {
    white: [0xffffff, 15],
    gainsboro: [0xdcdcdc, 0.5],
    silver: [0xc0c0c0, 0.5],
  }),
  group('yellow', 6, {
    tangerine_yellow: [0xffce00, 9],
    aztec_gold: [0xd0a650, 2],
    mikado_yellow: [0xfec50c, 3],
    sizzling_sunrise: [0xfcdc04, 2],
    lemon_yellow: [0xfdef42, 1],
  }),
  group('black', 9, {
    black: [0x000000, 15],
    raisin_black: [0x212121, 0.5],
    slategray: [0x708090, 0.5],
  }),
  group('gray', 0.2, {
    regular_gray: [0x808080, 1],
    dark_gray: [0xa9a9a9, 1],
    smoke: [0x848884, 1],
    pewter: [0x899499, 1],
  }),
];

/** By colour group. Authoritarian states have no taste of their own. */
// biome-ignore format: one row an ideology
export const IDEOLOGY_FLAG_COLOR_WEIGHTS: Readonly<Record<number, Record<string, number>>> = {
  [ideologies.Democratic]: {
    red: 4, blue: 5, white: 5, yellow: 0.5, black: 0.5,
    green: 0.5, orange: 0.5, purple: 0.5, pink: 0.5, brown: 0.5, gray: 0.5,
  },
  [ideologies.Communist]: {
    red: 2, blue: 0.3, white: 1, yellow: 1.8, black: 0.8,
    green: 0.3, orange: 0.2, purple: 0.2, pink: 0.2, brown: 0.2, gray: 0.2,
  },
  [ideologies.Fascist]: {
    red: 1.7, blue: 0.2, white: 1.3, yellow: 0.2, black: 1.8,
    green: 0.2, orange: 0.1, purple: 0.1, pink: 0.1, brown: 0.1, gray: 0.1,
  },
};
