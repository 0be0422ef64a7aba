// Testing, paying and refunding the costs of a build item, the resources of mods included.
import type { BuildableItem } from '@/simulation/config/buildableItems';
import type { Country } from '@/simulation/countries/Country';
import type { GameProcessor } from '@/simulation/GameProcessor';
import { detMat } from '@/simulation/maths/detMat';

/** The resources that are a field of the country. */
const STOCKPILE_FIELDS = ['money', 'manpower', 'supplies', 'construction', 'goods', 'science', 'nuclearFuel'] as const;

/**
 * Derived from the list above, so a name added there is accepted here as well.
 */
export type StockpileField = (typeof STOCKPILE_FIELDS)[number];

/** A country, or a snapshot of its stockpiles. */
export type Stockpiles = Partial<Record<StockpileField, number>> & { modResources?: Record<string, number> };

/**
 * A part that is left out costs nothing.
 */
export type Costs = Partial<
  Pick<BuildableItem, 'cost' | 'manpowerCost' | 'supplyCost' | 'costConstruction' | 'nuclearFuelCost' | 'resourceCosts'>
>;

export function isStockpileField(name: string): name is StockpileField {
  return STOCKPILE_FIELDS.some((field) => field === name);
}

export function getResourceAmount(country: Stockpiles, name: string): number {
  // A mod resource goes before a field of the same name. The own-property test keeps inherited
  // names such as `toString` from passing as resources.
  if (country.modResources && Object.hasOwn(country.modResources, name)) return country.modResources[name] ?? 0;
  // An unknown name counts as an empty stock, so a positive cost in it cannot be met.
  return isStockpileField(name) ? (country[name] ?? 0) : 0;
}

/** Writes the mod resource or the field of this name; nothing happens when the country has neither. */
export function setResourceAmount(country: Country, name: string, amount: number): void {
  if (Object.hasOwn(country.modResources, name)) country.modResources[name] = amount;
  else if (isStockpileField(name)) country[name] = amount;
}

export function addResourceAmount(country: Country, name: string, change: number): void {
  // Reading and writing look up the name in the same order, so both reach the same stock.
  setResourceAmount(country, name, getResourceAmount(country, name) + change);
}

export function canAffordResourceCosts(country: Stockpiles, costs: Costs['resourceCosts']): boolean {
  return !costs || Object.entries(costs).every(([name, cost]) => cost <= getResourceAmount(country, name));
}

export function canAfford(country: Stockpiles, item: Costs): boolean {
  // A part that costs nothing is covered even when the stock is negative: a country at -10
  // supplies can still build what needs none.
  const covers = (amount = 0, cost = 0) => !cost || cost <= amount;
  return (
    covers(country.money, item.cost) &&
    covers(country.manpower, item.manpowerCost) &&
    covers(country.supplies, item.supplyCost) &&
    covers(country.construction, item.costConstruction) &&
    covers(country.nuclearFuel, item.nuclearFuelCost) &&
    canAffordResourceCosts(country, item.resourceCosts)
  );
}

/**
 * Does not check the stocks. Supplies, construction and nuclear fuel are simply subtracted and can
 * fall below zero, so callers need to ask `canAfford` first.
 */
export function pay(game: GameProcessor, country: Country, item: Costs): void {
  country.subtractMoney(item.cost ?? 0);
  // Manpower is not a plain subtraction: the change is handed to the processor to distribute, with
  // a minus sign for a cost.
  if (item.manpowerCost) game.resourcesProcessor.distributeManpowerChangeAndRecalculate(country, -item.manpowerCost);
  country.supplies -= item.supplyCost ?? 0;
  country.construction -= item.costConstruction ?? 0;
  country.nuclearFuel -= item.nuclearFuelCost ?? 0;
  addResourceCosts(country, item, -1);
}

/** Manpower and nuclear fuel come back in full; of the rest only `fraction`. */
export function refund(game: GameProcessor, country: Country, item: Costs, fraction: number): void {
  // Rounds each refunded part by itself; a part that the item does not have gives 0.
  const share = (cost = 0) => detMat.round(cost * fraction);
  country.money += share(item.cost);
  if (item.manpowerCost) game.resourcesProcessor.distributeManpowerChangeAndRecalculate(country, item.manpowerCost);
  country.supplies += share(item.supplyCost);
  country.construction += share(item.costConstruction);
  country.nuclearFuel += item.nuclearFuelCost ?? 0;
  // Mod resources come back by the same fraction, but without rounding.
  addResourceCosts(country, item, fraction);
}

/**
 * The factor carries the direction: -1 takes the full cost, a positive fraction gives that share
 * back.
 */
function addResourceCosts(country: Country, item: Costs, factor: number): void {
  for (const [name, cost] of Object.entries(item.resourceCosts ?? {})) {
    addResourceAmount(country, name, cost * factor);
  }
}
