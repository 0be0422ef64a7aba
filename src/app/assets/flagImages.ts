// Saves and scenarios store these names: add to them, but never rename one.

const words = (text: string) => text.trim().split(/\s+/);

/**
 * Names are split at white space, so a name must not contain any, and line breaks and indentation
 * do not matter. The leading zeros belong to the name: 001 is a string here and ends up as
 * `001.png`, so it must not pass through a number. Each name is also the file name of its picture,
 * without the ending, in the folder that `flagIconUrl` points to. The list itself keeps its
 * written order, since `toSorted` returns a copy.
 */
const LAYER_ICONS = words(`
  001 006 008 009 010 015 016 019 01_stripe_center_vertical_thin 01_stripe_center_wide 01_stripe_double_horizontal
  01_stripe_fimbriated_center 01_stripe_five_horizontal 01_stripe_left_and_right_narrow 01_stripe_seven_horizontal
  01_stripe_third_top 01_stripe_top_and_bottom_narrow 01_stripe_two_vertical 021 023 024 025 02_canton_half_width
  02_canton_square 02_canton_tall 02_canton_triangle 032 035 036 039 03_diagonal_band 03_diagonal_band_fimbriated
  03_diagonal_band_narrow 03_diagonal_band_reverse 03_diagonal_corner_bottomright 03_diagonal_corner_topleft
  03_diagonal_cross_quarters 03_diagonal_half_reverse 03_diagonal_rays 03_diagonal_split_y 03_diagonal_stripes 044 049
  04_stripe_border_frame 04_triangle_bottom 04_triangle_center_lozenge 04_triangle_double_hoist 04_triangle_fly
  04_triangle_hoist_fimbriated 04_triangle_hoist_short 04_triangle_serrated_hoist 04_triangle_stepped_hoist
  04_triangle_top 04_triangle_trapezoid_hoist 050 051 053 05_cross_centered 05_cross_centered_thin 05_cross_couped
  05_cross_nordic_field 05_cross_nordic_fimbriated 05_cross_nordic_thin 05_cross_patty 05_cross_saltire
  05_cross_saltire_thin 05_cross_union 05_stripe_center_disc 05_stripe_center_star 05_stripe_center_wreath 064 066 068
  06_star_arc 06_star_canton_four 06_star_column 06_star_diagonal_row 06_star_five_cluster 06_star_four_corners
  06_star_large_fly 06_star_row 06_star_seven_pointed 06_star_six_pointed 06_star_southern_cross 06_star_three
  06_star_twelve_ring 070 071 072 077 079 07_crescent 07_crescent_center_star 07_crescent_hoist 07_crescent_large
  07_crescent_star 07_crescent_up 081 084 08_sun_center 08_sun_disc_rays 08_sun_eight_rays 08_sun_half_bottom
  08_sun_hoist 08_sun_plain_face 08_sun_sixteen_rays 091 095 096 09_circle_center 09_circle_center_small 09_circle_fly
  09_circle_half 09_circle_hoist 09_circle_ring 09_circle_ring_thin 09_circle_split 09_circle_three 103 104 105 106
  107 108 109 10_communist_machete_and_star 113 114 11_heraldry_crown 11_heraldry_eagle 11_heraldry_key
  11_heraldry_lion 11_heraldry_shield 11_heraldry_tower 12_emblem_anchor 12_emblem_cogwheel 12_emblem_lotus
  12_emblem_maple_leaf 12_emblem_palm 12_emblem_scales 12_emblem_spear_shield 12_emblem_tree 12_emblem_trigrams
  12_emblem_wheel base flag_angled_y flag_bottom_only flag_center_horizontal flag_center_vertical flag_cross_left
  flag_diagonal flag_half flag_half_top flag_half_vertical flag_left_triangle flag_quarter_topleft flag_side_left
  flag_side_right flag_stripes flag_top_only icon_hammer_sickle icon_lightning icon_plus icon_quarter_communist_stars
  icon_quarter_hammer_sickle icon_quarter_stars icon_round_stars icon_spqr_laurels icon_star_center
`);

/**
 * These names are listed and stored with `_modern` at the end, which lets a country stand here and
 * among the flags of 1936 as well: canada yields both `canada_modern` and `canada_1936`. The
 * ending takes part in the sorting, so the final order can differ from the one written here:
 * `guinea_bissau_modern` comes before `guinea_modern`, because b sorts before m. Nothing removes
 * duplicates, so a name written twice in this list would show up twice.
 */
const FLAGS_OF_TODAY = words(`
  afghanistan aland_islands albania algeria alsace american_samoa andalusia andorra angola anguilla antarctica
  antigua_and_barbuda arab_league argentina armenia aruba ascension_island asean australia austria azerbaijan baden
  bahamas bahrain bangladesh barbados basque_country bavaria belarus belgium belize benin bermuda bhutan bohemia
  bolivia bonaire bosnia_and_herzegovina botswana bouvet_island brazil british_indian_ocean_territory
  british_virgin_islands brunei bulgaria burkina_faso burundi cambodia cameroon canada canary_islands cape_verde
  catalonia cayman_islands cefta central_african_republic chad chechnya chile china christmas_island clipperton_island
  cocos_islands colombia comoros cook_islands costa_rica crimea croatia cuba curacao cyprus czech_republic
  czechoslovakia denmark diego_garcia djibouti dominica dominican_republic dr_congo east_african_community ecuador
  egypt el_salvador england equatorial_guinea eritrea estonia eswatini ethiopia european_union falkland_islands
  faroe_islands fiji finland france franconia french_guiana french_polynesia french_southern_territories gabon galicia
  gambia georgia germany ghana gibraltar great_britain greece greenland grenada guadeloupe guam guatemala guernsey
  guinea guinea_bissau guyana haiti heard_island hesse honduras hong_kong hungary iceland india indonesia iran iraq
  ireland isle_of_man israel italy ivory_coast jamaica japan jersey jordan kazakhstan kenya kiribati kosovo kurdistan
  kuwait kyrgyzstan laos latvia lebanon lesotho liberia libya liechtenstein lithuania luxembourg macau madagascar
  malawi malaysia maldives mali malta marshall_islands martinique mauritania mauritius mayotte mexico micronesia
  moldova monaco mongolia montenegro montserrat moravia morocco mozambique myanmar namibia nauru nepal netherlands
  new_caledonia new_zealand nicaragua niger nigeria niue norfolk_island north_korea north_macedonia northern_ireland
  northern_mariana_islands norway oman pacific_community pakistan palau palestine panama papua_new_guinea paraguay
  peru philippines pitcairn poland portugal puerto_rico qatar republic_of_congo reunion romania russia rwanda
  saint_barthelemy saint_helena saint_helena_and_dependencies saint_kitts_and_nevis saint_lucia saint_martin
  saint_pierre_and_miquelon saint_vincent_and_the_grenadines samoa san_marino sao_tome_and_principe saudi_arabia
  saxony scania scotland senegal serbia seychelles sierra_leone silesia singapore sint_maarten slovakia slovenia
  solomon_islands somalia south_africa south_georgia south_korea south_sudan spain sri_lanka sudan suriname
  svalbard_and_jan_mayen sweden switzerland syria taiwan tajikistan tanzania tatarstan texas thailand timor_leste togo
  tokelau tonga transnistria trinidad_and_tobago tristan_da_cunha tunisia turkey turkmenistan turks_and_caicos_islands
  tuvalu tyrol uae uganda ukraine united_nations uruguay us_outlying_islands us_virgin_islands usa uzbekistan valencia
  vanuatu vatican_city venezuela vietnam wales wallis_and_futuna western_sahara yakutia yemen zambia zanzibar zimbabwe
`);

/**
 * Listed and stored with `_1936` at the end. Moving a name to another of these lists changes its
 * ending and so amounts to renaming it: tibet would turn from `tibet_1936` into `tibet_modern`,
 * and a save that holds the old name would no longer match the list. A country whose flag is
 * wanted for both periods is therefore added to the other list and kept in this one.
 */
const FLAGS_OF_1936 = words(`
  afghanistan albania austria bhutan british_raj canada china egypt ethiopia german_reich greece haiti hungary iran
  iraq italy manchuko mexico mongolia nationalist_spain nepal republican_spain saudi_arabia siam south_africa
  soviet_union tibet united_states yemen yugoslavia
`);

/**
 * These go into `historicalFlags` as they are written, so here the bare name is what gets stored
 * and what names the picture. Sorting mixes them with the others: `german_empire` comes before
 * `german_reich_1936`, and that before `germany_modern`, because the underscore sorts before the
 * small letters.
 */
const FLAGS_WITHOUT_PERIOD = words(`
  african_union east_germany german_empire holy_roman_empire japan_rising_sun kalmar_union mongol_empire
  ottoman_empire polish_lithuanian_commonwealth
`);

/** The shapes that a flag's three layers can show, in character-code order. */
export const flagConstructorIcon: readonly string[] = LAYER_ICONS.toSorted();

/** The whole flags, in character-code order. */
export const historicalFlags: readonly string[] = [
  ...FLAGS_OF_TODAY.map((name) => `${name}_modern`),
  ...FLAGS_OF_1936.map((name) => `${name}_1936`),
  ...FLAGS_WITHOUT_PERIOD,
].sort();

/**
 * A complete path, unlike the names above. It is not to be passed to the two functions below,
 * which would put a folder in front of it and add a second `.png`.
 */
export const FLAG_WAVE_OVERLAY_URL = 'assets/sprites/ui/flag_wave_overlay.png';

/**
 * Puts the name in as it stands, without looking it up in `flagConstructorIcon`, so an unknown
 * name still gives a path. The names listed so far consist of small letters, digits and
 * underscores; one with a character such as # or % would need escaping here.
 */
export function flagIconUrl(name: string): string {
  return `assets/sprites/ui/flagConstructorIcon/${name}.png`;
}

/**
 * Expects the name as `historicalFlags` has it, ending included: `canada_1936` gives
 * `assets/sprites/ui/historicalFlags/canada_1936.png`, whereas plain canada gives a path that
 * belongs to no listed flag.
 */
export function historicalFlagUrl(name: string): string {
  return `assets/sprites/ui/historicalFlags/${name}.png`;
}
