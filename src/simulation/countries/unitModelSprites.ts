/*
 * Builds one country's table from unit type to sprite name: shared defaults, then national
 * replacements, then the configured units that still lack an entry.
 */
import { gameConfig } from '../config/gameConfig';
import { getUnitVisualsSource } from '../provinces/buildings';

const DEFAULT_SPRITES: Record<string, string> = {
  infantry: 'infantry_1',
  motorized: 'gmc_cckw_truck',
  tank: 'm3_stuart_tank',
  artillery: 'm101_artillery',
  antiTank: 'm3_antitank',
  antiAir: 'm1a1_antiAir',
  bomber: 'b25_bomber',
  fighter: 'p40_fighter',
  warship: 'fletcher_class_destroyer',
  /** Land units at sea. */
  transport_ship: 'liberty_transport_ship',
  aircraftCarrier: 'uss_yorktow_cv5_carrier',
  carrierFighter: 'f4u_fighter',
  landingCraft: 'higgins_landing_craft',
  atomicBomb: 'b29_fortress',
};

const NATIONAL_SPRITES = new Map<string, Record<string, string>>([
  ['German Reich', { fighter: 'bf109f', tank: 'panzer_4g_tank' }],
  ['United Kingdom', { fighter: 'spitfire_mk_xiv', tank: 'matilda_mk2_tank' }],
  ['United States of America', { fighter: 'p51d' }],
  ['Soviet Union', { fighter: 'il2_fighter', tank: 't34tank' }],
  ['Italy', { fighter: 'macchi_c200_fighter' }],
  ['Japan', { fighter: 'a6m2', tank: 'chiha97_tank', aircraftCarrier: 'akagi_carrier' }],
]);

/** Unit type to sprite name for the country of this name. A mod's unit borrows a model or brings its own. */
export function createUnitModelSprites(countryName: string): Record<string, string> {
  // The later spread wins: for Italy `fighter` becomes `macchi_c200_fighter` and `tank` stays the
  // default. A country without an entry spreads undefined, which adds nothing.
  const sprites = { ...DEFAULT_SPRITES, ...NATIONAL_SPRITES.get(countryName) };
  for (const { type, value } of gameConfig.buildableItems) {
    if (type !== 'unit' || sprites[value]) continue;
    const source = getUnitVisualsSource(value);
    // The lookup goes through this country's table, so a unit whose source is `tank` gets
    // `panzer_4g_tank` for the German Reich. A source without an entry serves as the sprite name
    // itself.
    sprites[value] = sprites[source] ?? source;
  }
  return sprites;
}
