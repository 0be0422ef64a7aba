import { getUnitVisualsSource } from '@/simulation/provinces/buildings';
import { getModIconUrl, getModResourceIconUrl } from '../mods/modTextures';
import { type DiplomacyIcon, type MenuIcon, resourceMenuIcons, type StatIcon, type UnitControlIcon } from './iconNames';

const SHEET_SPRITES = 'assets/sprites/sheetSprites';

export function resourceIconUrl(resourceName: string): string {
  return getModResourceIconUrl(resourceName) ?? `${SHEET_SPRITES}/resourceIcons/${resourceName}.png`;
}

/** The build menu's large icon, for a resource that has one. */
export function iconOfResource(resourceName: string): string {
  const menuIcon = resourceMenuIcons.find((name) => name === resourceName);
  return menuIcon ? menuIconUrl(menuIcon) : resourceIconUrl(resourceName);
}

/** A unit type that borrows another's pictures gets that one's icon. */
export function buildItemIconUrl(buildItemValue: string): string {
  const source = getUnitVisualsSource(buildItemValue);
  return getModIconUrl(source) ?? `${SHEET_SPRITES}/buildingIcons128px/${source}.png`;
}

/** Icons of the built-in resources, of the build menu's tabs and of its actions. */
export function menuIconUrl(name: MenuIcon): string {
  return `${SHEET_SPRITES}/buildingIcons128px/${name}.png`;
}

export function statIconUrl(name: StatIcon): string {
  return `${SHEET_SPRITES}/statsIcons/${name}.png`;
}

export function diplomacyIconUrl(name: DiplomacyIcon): string {
  return `assets/sprites/ui/diplomacyIcons/${name}.png`;
}

export function unitControlIconUrl(name: UnitControlIcon): string {
  return `assets/sprites/ui/unitControlIcons/${name}.png`;
}
