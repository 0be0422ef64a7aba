// The colour of a province in each way of looking at the map.

import type { BuildableItem } from '@/simulation/config/buildableItems';
import { gameConfig } from '@/simulation/config/gameConfig';
import type { Country } from '@/simulation/countries/Country';
import { blendColors, darkenColorByAmount } from '@/simulation/maths/colorUtils';
import type { Province } from '@/simulation/provinces/Province';
import { placementRuleRegistry } from '@/simulation/registries';
import type { ProvinceTransferSelection } from './CountryController';

export const tints = {
  green: 0x34c934,
  darkGreen: 0x248924,
  yellow: 0xcccc22,
  grey: 0x666666,
  blue: 0x1a5276,
  impassable: 0x858079,
  noCountry: 0xe0e0e0,
  devastated: 0xff3232,
} as const;

/** Water, impassable and unowned land, in full light. */
export function unownedColor(province: Province): number {
  // Tested first, so a province that cannot be owned takes the water colour even if it is also
  // impassable.
  if (!province.isOwnable) return gameConfig.waterColor;
  return province.isImpassable ? tints.impassable : tints.noCountry;
}

export function reddenByDevastation(color: number, devastation: number): number {
  const { enableDevastationRedTinting, devastationRedTintThreshold: threshold } = gameConfig;
  if (!enableDevastationRedTinting) return color;
  // Rounding to hundredths lets the colour change only in whole percent steps; devastation above 1
  // counts as 1.
  const wholePercent = Math.round(100 * Math.min(devastation, 1)) / 100;
  // The range from the threshold to 1 is stretched over 0 to 1. With a threshold of 0.2, a
  // devastation of 0.6 gives 0.4 / 0.8, half of the strongest red, and anything up to 0.2 gives
  // none. The threshold has to stay below 1, or the division is by zero.
  const redness = Math.max(0, (wholePercent - threshold) / (1 - threshold)) * gameConfig.devastationMaxRedTintPercent;
  return blendColors(tints.devastated, color, redness);
}

/** Out of the player's sight a province is darker and shows no devastation. */
export function foggedColor(province: Province, fogFactor: number): number {
  const color = province.ownerCountry?.landColor ?? unownedColor(province);
  // Open land without an owner keeps its full light; water, impassable land and owned land are
  // darkened.
  return !province.ownerCountry && color === tints.noCountry ? color : darkenColorByAmount(color, fogFactor);
}

export function choiceColor(owner: Country, ownCountry: Country | null, isSelectable: boolean): number {
  // The player's own country is darkened rather than greyed, which sets it apart from other human
  // countries and from those that cannot be chosen.
  if (owner._isHuman && owner === ownCountry) return darkenColorByAmount(owner.landColor, gameConfig.fogOfWarOpacity);
  return owner._isHuman || !isSelectable ? tints.grey : owner.landColor;
}

export function transferColor(
  province: Province,
  owner: Country,
  own: Country | null,
  selection: ProvinceTransferSelection,
) {
  // The order decides overlaps: a selected province is green even if it is also blocked, and a
  // blocked one is grey even when it belongs to one of the two sides.
  if (selection.provinceIds.has(province.id)) return tints.green;
  if (selection.blockedProvinceIds.has(province.id)) return tints.grey;
  return owner === own || owner.id === selection.targetCountryId ? owner.landColor : tints.grey;
}

const EDITOR_DIMMING = 0.5;

/** In the editor, land that is not being worked on steps back. */
function dimmedColor(province: Province): number {
  if (!province.isOwnable) return gameConfig.waterColor;
  return darkenColorByAmount(province.ownerCountry?.landColor ?? tints.noCountry, EDITOR_DIMMING);
}

export function editorSelectionColor(province: Province, selectedIds: ReadonlySet<number>): number {
  // Water stays water-coloured even when its id is among the selected ones.
  return province.isOwnable && selectedIds.has(province.id) ? tints.green : dimmedColor(province);
}

export function editorPaintColor(province: Province, countryId: number): number {
  const isCore = province.isOwnable && province.coreCountryIdSet.has(countryId);
  // Ownership and core give four cases for the painted country: both is green, owned only is dark
  // green, core only is yellow, and neither falls back to the dimmed colour of the actual owner.
  if (province.ownerCountry?.id === countryId) return isCore ? tints.green : tints.darkGreen;
  return isCore ? tints.yellow : dimmedColor(province);
}

/** `tool` is the item to build, the demolish tool, or null when the choice cannot be built at all. */
export function buildColor(province: Province, own: Country, tool: BuildableItem | 'demolish' | null): number {
  const color = tool === null ? tints.grey : suitability(province, own, tool);
  // Only green is toned down outside the country's core land, so grey and blue mean the same
  // everywhere.
  return color === tints.green && !province.coreCountryIdSet.has(own.id) ? tints.darkGreen : color;
}

function suitability(province: Province, own: Country, tool: BuildableItem | 'demolish'): number {
  const greenIf = (isSuitable: boolean) => (isSuitable ? tints.green : tints.grey);
  if (tool === 'demolish') return greenIf(Object.values(province.buildings).some((built) => built > 0));

  const { buildProcessor } = own.gameProcessor;
  // Units are judged by the required building alone; the placement rules and level limit below are
  // for buildings.
  if (tool.type === 'unit') return greenIf(buildProcessor.hasRequiredBuildingForUnit(province, tool));
  const isAllowed =
    tool.value === 'port'
      ? province.isCoastalProvince
      : placementRuleRegistry.isAllowedByPlacementRule(tool.value, province, own);
  if (!isAllowed) return tints.grey;
  // An item with no maximum level, or a maximum of 0, never counts as full. With a maximum of 3,
  // level 3 is blue, while level 2 or no building yet is green.
  const isFull = tool.maxBuildingLevel && (province.buildings[tool.value] ?? 0) >= tool.maxBuildingLevel;
  return isFull ? tints.blue : tints.green;
}
