// What one level more or less of a building would change, as the lines of the build preview.
import { fractionDigitsOf, inShownUnits } from '@/app/formatting/formats';
import { numFormat } from '@/app/formatting/numFormat';
import type { StringTable } from '@/localisation/StringTable';
import type { BuildingType, FactoryType } from '@/simulation/config/buildableItems';
import { gameConfig } from '@/simulation/config/gameConfig';
import type { Country } from '@/simulation/countries/Country';
import { calculateBuildingLevelChangeGains, getBuildingTotalLevelInProvince } from '@/simulation/provinces/buildings';
import type { Province } from '@/simulation/provinces/Province';

export interface EffectLine {
  /** A frame of the sprite sheet. */
  texture: string;
  text: string;
  /**
   * Decides the tint of the line. Numbers set it by their sign, range lines by whether the
   * building is being demolished.
   */
  isNegative: boolean;
}

export interface BuildIntent {
  province: Province;
  itemValue: string;
  isDemolish: boolean;
}

const MENU_ICONS = 'buildingIcons128px/';
const RESOURCES_WITH_MENU_ICON = ['construction', 'goods', 'goodsDemand', 'science'];

export function getBuildEffectLines(country: Country, intent: BuildIntent, strings: StringTable): EffectLine[] {
  const { province, itemValue, isDemolish } = intent;
  // Demolition counts from the level in the province's buildings, construction from the total
  // level. With 2 in the first and 3 in the second, demolishing goes from 2 to 1 and building from
  // 3 to 4.
  const from = isDemolish ? (province.buildings[itemValue] ?? 0) : getBuildingTotalLevelInProvince(province, itemValue);
  const to = from + (isDemolish ? -1 : 1);
  // Upkeep is split off so that its money line can come last, after the military ones. An upkeep
  // of zero gets no line.
  const { upkeep, ...gains } = calculateBuildingLevelChangeGains(country, province, itemValue, from, to);
  const lines = [
    ...Object.entries(gains).map(([resource, amount]) => resourceLine(resource, amount)),
    ...militaryLines(intent, from, to, strings),
    ...(upkeep ? [resourceLine('money', upkeep)] : []),
  ];
  // A building without any effect to list still shows its change of level, +1 or -1.
  return lines.length > 0 ? lines : [plainLine(itemValue, to - from)];
}

function militaryLines(intent: BuildIntent, from: number, to: number, strings: StringTable): EffectLine[] {
  const { isMountains, devastation } = intent.province;
  // The level difference carries the sign, so demolition turns the same score into a loss. A
  // devastation of 0.25 leaves three quarters of it, and 1 leaves nothing.
  const resupply = (to - from) * (isMountains ? gameConfig.mountainResupplyScoreMod : 1) * (1 - devastation);
  const rangeLines = (icon: string, gain: string): EffectLine[] => {
    const text = intent.isDemolish ? strings.tooltipMinusRange : gain;
    // Range goes only with the last level: demolishing from 2 to 1 gives no line, from 1 to 0 it
    // does. Building gives the line at any level.
    return intent.isDemolish && to > 0 ? [] : [{ texture: MENU_ICONS + icon, text, isNegative: intent.isDemolish }];
  };
  // The modifier is raised to the level. If it were 0.8, going from 1 to 2 would give 0.8 - 0.64 =
  // 0.16, and going back -0.16.
  const shelter = gameConfig.fortDamageModPerLevel ** from - gameConfig.fortDamageModPerLevel ** to;
  const lines: Record<Exclude<BuildingType, FactoryType>, () => EffectLine[]> = {
    fort: () => [plainLine('fort', shelter, true)],
    supplyHub: () => [plainLine('supplyHub', gameConfig.supplyHubResupplyScore * resupply)],
    port: () => [
      plainLine('supplyHub', gameConfig.portResupplyScore * resupply),
      ...rangeLines('waterUnits', strings.tooltipExtends),
    ],
    airport: () => rangeLines('airUnits', strings.tooltipPlusRange),
  };
  // A Map finds only the entries listed above, not names inherited from the object prototype.
  // Factories and units get an empty list.
  return new Map(Object.entries(lines)).get(intent.itemValue)?.() ?? [];
}

function plainLine(icon: string, value: number, percent = false): EffectLine {
  const text = numFormat(value, { signed: true, maxFractionDigits: 1, percent });
  return { texture: MENU_ICONS + icon, text, isNegative: value < 0 };
}

function resourceLine(resource: string, amount: number): EffectLine {
  const value = inShownUnits(resource, amount);
  const figure = numFormat(value, { signed: true, maxFractionDigits: fractionDigitsOf(value) });
  const folder = RESOURCES_WITH_MENU_ICON.includes(resource) ? MENU_ICONS : 'resourceIcons/';
  return { texture: folder + resource, text: `${figure}/t`, isNegative: value < 0 };
}
