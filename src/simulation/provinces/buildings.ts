// Looking up build items, counting the levels of a building, and what a level is worth.

import type { BuildableBuilding } from '../config/buildableItems';
import { gameConfig } from '../config/gameConfig';
import { contentLimits } from '../content/contentLimits';
import type { Country } from '../countries/Country';
import { countOf } from '../foundations/collections';
import { getBuildingOutput, getPopulationWeight, getUpkeepShare, getYield } from './output';
import type { Province } from './Province';

/** The index by which a build order names this unit type or building. */
export function getBuildableItemIndex(value: string): number | undefined {
  const index = gameConfig.buildableItems.findIndex((item) => item.value === value);
  return index < 0 ? undefined : index;
}

export function getBuildingItems(): BuildableBuilding[] {
  return gameConfig.buildableItems.filter((item) => item.type === 'building');
}

/** The configuration's row of a building; nothing for a unit type. */
export function findBuildingItem(value: string | undefined): BuildableBuilding | undefined {
  return getBuildingItems().find((item) => item.value === value);
}

/** A mod's building may name no highest level. */
export function getMaxLevel(item: BuildableBuilding | undefined): number {
  return item?.maxBuildingLevel || contentLimits.BUILDING_LEVEL_MAX;
}

/** The unit type whose model and icon this type is drawn with. */
export function getUnitVisualsSource(type: string): string {
  const units = gameConfig.buildableItems.filter((item) => item.type === 'unit');
  const rowOf = (value: string) => units.find((item) => item.value === value);
  let row = rowOf(type);
  while (row?.visualsFromUnit) row = rowOf(row.visualsFromUnit);
  return row?.value ?? type;
}

/** Levels on order here, by the owner and by its master, who may build in a puppet's land. */
export function getQueuedBuildingCountInProvince(province: Province, value: string): number {
  const owner = province.ownerCountry;
  if (!owner) return 0;
  const master = owner.puppetMasterCountry;
  return countOrders(owner, province, value) + (master ? countOrders(master, province, value) : 0);
}

function countOrders(country: Country, province: Province, value: string): number {
  const orders = country.buildItemQueue.values();
  return countOf(orders, (item) => item.value === value && item.targetProvinceId === province.id);
}

/** Levels built and on order. */
export function getBuildingTotalLevelInProvince(province: Province, value: string): number {
  return (province.buildings[value] ?? 0) + getQueuedBuildingCountInProvince(province, value);
}

export function getNonCoreProductionMod(
  country: { ideologyNonCoreProductionModifier?: number },
  isCore: boolean,
): number {
  return isCore ? 1 : gameConfig.nonCoreProvinceProductionMod * (country.ideologyNonCoreProductionModifier ?? 1);
}

/** What a change of level would do to each resource's gain per resource tick, and to `upkeep`. */
export function calculateBuildingLevelChangeGains(
  country: Country,
  province: Province,
  value: string,
  fromLevel: number,
  toLevel: number,
): Record<string, number> {
  const productionMod = getNonCoreProductionMod(country, province.isCoreOf(country));
  const mobilisationLoss = 1 - country.mobilisationProductionModifier;
  const share = getYield(province, mobilisationLoss, getPopulationWeight(province, country));

  const gains: Record<string, number> = {};
  for (const row of country.simpleGainableResources) {
    if (row.factoryBuilding !== value) continue;
    const added = getBuildingOutput(row, toLevel, productionMod) - getBuildingOutput(row, fromLevel, productionMod);
    gains[row.resourceName] = added * share * (row.resourceName === 'nuclearFuel' ? country.marketAccess : 1);
  }
  const item = country.findBuildableItem(value);
  const upkeepCost = item?.type === 'building' ? item.upkeepCost : 0;
  const upkeep = upkeepCost * (toLevel - fromLevel) * productionMod * getUpkeepShare(province);
  if (upkeep !== 0) gains.upkeep = -upkeep;
  return gains;
}
