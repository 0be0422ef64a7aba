import { getUnitVisualsSource } from '@/simulation/utilFuncs/buildings';

const SHEET_SPRITES = 'assets/sprites/sheetSprites';

export function resourceIconUrl(resourceName: string): string {
  return `${SHEET_SPRITES}/resourceIcons/${resourceName}.png`;
}

/** A unit type that borrows another's pictures gets that one's icon. */
export function buildItemIconUrl(buildItemValue: string): string {
  return `${SHEET_SPRITES}/buildingIcons128px/${getUnitVisualsSource(buildItemValue)}.png`;
}

/** Icons of the built-in resources, of the build menu's tabs and of its actions. */
export function menuIconUrl(name: string): string {
  return `${SHEET_SPRITES}/buildingIcons128px/${name}.png`;
}

export function statIconUrl(name: string): string {
  return `${SHEET_SPRITES}/statsIcons/${name}.png`;
}

export function diplomacyIconUrl(name: string): string {
  return `assets/sprites/ui/diplomacyIcons/${name}.png`;
}
