/*
 * Turns build, cancel and demolish orders into changes of a country's stocks, its build queue and
 * its provinces. An accepted order is paid in full and queued as a copy of the item with its price
 * and time; `updateBuildProgress` then works it down until it becomes a unit or a building level.
 * Orders also leave the queue by cancelling, which refunds the unbuilt share, or without refund
 * when the right to build in the province is lost. Development factories need extra care, because
 * their count sets their next price and has to follow each order and cancellation.
 */
import type { BuildableItem } from '@/simulation/config/buildableItems';
import { gameConfig } from '@/simulation/config/gameConfig';
import type { Country } from '@/simulation/countries/Country';
import type { BuildQueueItem } from '@/simulation/countries/holdings';
import { include } from '@/simulation/foundations/include';
import type { GameProcessor } from '@/simulation/GameProcessor';
import { unitCategories } from '@/simulation/kinds';
import { detMat } from '@/simulation/maths/detMat';
import { monthsToTicks } from '@/simulation/maths/time';
import { hasPort } from '@/simulation/movement/terrain';
import type { ActionOf } from '@/simulation/orders/actions';
import { findBuildingItem, getBuildingTotalLevelInProvince } from '@/simulation/provinces/buildings';
import type { Province } from '@/simulation/provinces/Province';
import { placementRuleRegistry } from '@/simulation/registries';
import { canAfford, pay, refund } from '../economy/costs';
import { Justifications } from './justifications';
import { PROGRESS_INTERVAL_TICKS } from './pace';

/** A building that only a mod can add. Each one that a country orders makes its next one dearer. */
export const DEVELOPMENT_FACTORY = 'developmentFactory';
/**
 * Multiplied by a power of the count and added to the base price, so the first factory costs the
 * base price alone.
 */
const DEVELOPMENT_FACTORY_SURCHARGE = 100;

/**
 * Merges with the class below so that it has the type of the `Justifications` methods as well; the
 * `include` call at the end supplies them at run time, and the two must stay together.
 */
export interface BuildProcessor extends Justifications {}

/** Build queues: ordering, progress, cancelling and demolition. All state lies in the countries and provinces. */
export class BuildProcessor {
  constructor(readonly gameProcessor: GameProcessor) {}

  /** A master may put up buildings in its puppets' provinces, but not raise units there. */
  canCountryBuildInProvince(
    country: Country,
    province: Province | undefined,
    itemType: BuildableItem['type'],
  ): boolean {
    const owner = province?.ownerCountry;
    if (!owner) return false;
    return owner === country || (itemType === 'building' && owner.isPuppetOf(country));
  }

  /**
   * Looks at the levels already standing, not at those in queues, which `canOrder` adds. An item
   * without a maximum level has no limit here.
   */
  canPlaceBuildingInProvince(province: Province, buildingValue: string, country = province.ownerCountry): boolean {
    const item = findBuildingItem(buildingValue);
    if (!item) return false;
    if (buildingValue === 'port' && !province.isCoastalProvince) return false;
    if (item.maxBuildingLevel && (province.buildings[buildingValue] ?? 0) >= item.maxBuildingLevel) return false;
    return placementRuleRegistry.isAllowedByPlacementRule(buildingValue, province, country);
  }

  /**
   * Ships need a port and aircraft an airfield in the very province where they are raised; land
   * units and buildings need nothing.
   */
  hasRequiredBuildingForUnit(province: Province, item: BuildableItem): boolean {
    if (item.type !== 'unit') return true;
    if (item.category === unitCategories.WATER) return hasPort(province);
    if (item.category === unitCategories.AIR) return Boolean(province.buildings.airport);
    return true;
  }

  processBuildAction(action: ActionOf<'NEW_BUILD_ORDER'>): void {
    const game = this.gameProcessor;
    const country = game.COUNTRIES.get(action.countryTakingActionId);
    const province = game.PROVINCES.get(action.targetProvinceId);
    if (!country || !province) return;
    // Has to come before the item is read and checked, since it rewrites the price in the
    // country's own list that `canAfford` and `pay` then use.
    this.recalculateDevelopmentFactoryCost(country);
    const item = country.buildableItems[action.itemIndex];
    if (!item || !this.canOrder(country, province, item)) return;

    pay(game, country, item);
    // Stored twice in the order: one value counts down, the other stays as the measure for a
    // refund.
    const ticks = monthsToTicks(item.timeToBuildMonths);
    // Spread and then extended, each order would get a shape of its own, which makes the queues slow to read.
    const order: BuildQueueItem = Object.assign({}, item, {
      targetProvinceId: province.id,
      timeToBuild: ticks,
      totalTimeToBuild: ticks,
      id: game.takeId('nextBuildingId'),
      countryId: country.id,
      actualManpowerCostCore: 0,
    });
    country.addItemToBuildQueue(order);
    // Counted after the order has copied its price, so the rise falls on the next factory and not
    // on this one.
    if (order.value === DEVELOPMENT_FACTORY) this.countDevelopmentFactories(country, 1);
    game.events.emit('onBuildAction', order);
  }

  /** In each province one building level advances at a time, whoever ordered it; units advance side by side. */
  updateBuildProgress(): void {
    const game = this.gameProcessor;
    if (game.gameTickCounter % PROGRESS_INTERVAL_TICKS !== 0) return;
    // One set for the whole step, shared by the countries, so that a master and its puppet cannot
    // both advance a building in the same province. The order queued first in the country visited
    // first gets the turn.
    const busySiteIds = new Set<number>();
    for (const country of game.COUNTRIES) {
      for (const order of country.buildItemQueue.values()) this.advanceOrder(country, order, busySiteIds);
    }
  }

  processBuildingCancelAction(action: ActionOf<'CANCEL_BUILD_ORDER'>): void {
    const game = this.gameProcessor;
    const country = game.COUNTRIES.get(action.countryTakingActionId);
    // Looked up in the country's own queue, so an id from another country's queue finds nothing.
    const order = country?.buildItemQueue.get(action.targetItemId);
    if (!country || !order) return;
    // The unbuilt share is what comes back: with 25 of 100 ticks left, a quarter of the price. The
    // test for zero avoids 0 / 0 for items that take no time.
    refund(game, country, order, order.totalTimeToBuild > 0 ? order.timeToBuild / order.totalTimeToBuild : 0);
    // Men return in full, unlike money and supplies, because progress does not use them up.
    game.resourcesProcessor.distributeManpowerChangeAndRecalculate(country, order.actualManpowerCostCore);
    this.dropOrder(country, order);
    game.events.emit('onCancelBuildAction', order);
  }

  /**
   * The event goes out for buildings only; a unit order disappears without one.
   */
  cancelBuildQueueItemWithoutRefund(country: Country, order: BuildQueueItem): void {
    this.dropOrder(country, order);
    if (order.type === 'building') this.gameProcessor.events.emit('onCancelBuildAction', order);
  }

  removeBuildQueueItemsForProvince(province: Province, country: Country): void {
    for (const order of country.buildItemQueue.values()) {
      if (order.targetProvinceId === province.id) this.cancelBuildQueueItemWithoutRefund(country, order);
    }
  }

  /** To be called once the province has its new owner. */
  removeAllBuildingInProgressFromProvince(province: Province, previousOwner: Country | null): void {
    if (!previousOwner) return;
    this.removeBuildQueueItemsForProvince(province, previousOwner);
    const master = previousOwner.puppetMasterCountry;
    // The master's orders are tested against the new owner. If the province passed to the master
    // itself or to another of its puppets, they go on; otherwise they are dropped.
    if (master && !this.canCountryBuildInProvince(master, province, 'building')) {
      this.removeBuildQueueItemsForProvince(province, master);
    }
  }

  processDemolishBuildingAction(action: ActionOf<'DEMOLISH_BUILDING'>): void {
    const game = this.gameProcessor;
    const country = game.COUNTRIES.get(action.countryTakingActionId);
    const province = game.PROVINCES.get(action.targetProvinceId);
    // Ownership is required here, so a master cannot demolish what it may build in a puppet's
    // province.
    if (!country || province?.ownerCountry !== country) return;
    const item = country.buildableItems[action.itemIndex];
    if (item?.type !== 'building' || !province.removeBuilding(item.value)) return;
    // Going from level 2 to 1 leaves the base in use; its wings and ships are affected when the
    // last level goes.
    if (item.value === 'airport' && !province.buildings.airport) this.closeAirport(country, province);
    if (item.value === 'port' && !province.buildings.port) this.closePort(country, province);
    game.events.emit('onBuildingsUpdated', province.id);
  }

  /**
   * Works from the config's base price each time, so increases do not compound. With a base of
   * 3000, an exponent of 1.5 and a count of 2, the price is 3000 + 100 * 2.83, rounded to 3283.
   * Without the mod's item it changes nothing.
   */
  recalculateDevelopmentFactoryCost(country: Country): void {
    const baseItem = gameConfig.buildableItems.find((item) => item.value === DEVELOPMENT_FACTORY);
    const ownItem = baseItem && country.findBuildableItem(DEVELOPMENT_FACTORY);
    if (!ownItem) return;
    const growth = detMat.pow(country.developmentFactoriesBuiltCount, gameConfig.developmentFactoryCostIncreaseMod);
    ownItem.cost = detMat.round(baseItem.cost + DEVELOPMENT_FACTORY_SURCHARGE * growth);
    this.gameProcessor.events.emit('onCountryChangePrices', country);
  }

  canOrder(country: Country, province: Province, item: BuildableItem): boolean {
    // An item that says nothing about research counts as unlocked; only an explicit false bars it.
    if (item.isTechUnlocked === false || !this.canCountryBuildInProvince(country, province, item.type)) return false;
    if (!canAfford(country, item)) return false;
    if (item.type === 'unit') return this.hasRequiredBuildingForUnit(province, item);
    if (!this.canPlaceBuildingInProvince(province, item.value, country)) return false;
    // This total includes levels still being built, so a second airfield is refused while the
    // first is queued, although none stands yet.
    return !item.maxBuildingLevel || getBuildingTotalLevelInProvince(province, item.value) < item.maxBuildingLevel;
  }

  private advanceOrder(country: Country, order: BuildQueueItem, busySiteIds: Set<number>): void {
    const siteId = order.targetProvinceId;
    // The right to build is checked at each step, because the province or the puppet may have been
    // lost since the order was given.
    if (!this.canCountryBuildInProvince(country, this.gameProcessor.PROVINCES.get(siteId), order.type)) {
      this.cancelBuildQueueItemWithoutRefund(country, order);
      return;
    }
    if (order.type === 'building') {
      if (busySiteIds.has(siteId)) return;
      // The site stays taken even if this order finishes now, so the next building there starts
      // one step later.
      busySiteIds.add(siteId);
    }
    // The modifier is the whole progress of one step: an order of 10 with a modifier of 2 is done
    // after five steps.
    order.timeToBuild -= country.buildSpeedModifier;
    if (order.timeToBuild <= 0) this.finishOrder(country, order);
  }

  private finishOrder(country: Country, order: BuildQueueItem): void {
    const game = this.gameProcessor;
    const currentProvinceId = order.targetProvinceId;
    if (order.type === 'unit') game.addNewUnit({ type: order.value, currentProvinceId, ownerCountryId: country.id });
    else game.addNewBuilding({ currentProvinceId, itemToBuild: order });
    // Removed directly and not through `dropOrder`, so a finished factory still counts towards the
    // price of the next.
    country.removeItemFromBuildQueue(order.id);
    game.events.emit('onBuildFinished', order);
  }

  /**
   * The way out for orders that will not be finished, and so the place where a factory's count is
   * taken back.
   */
  private dropOrder(country: Country, order: BuildQueueItem): void {
    if (order.value === DEVELOPMENT_FACTORY) this.countDevelopmentFactories(country, -1);
    country.removeItemFromBuildQueue(order.id);
  }

  countDevelopmentFactories(country: Country, change: 1 | -1): void {
    country.developmentFactoriesBuiltCount += change;
    this.recalculateDevelopmentFactoryCost(country);
  }

  private closeAirport(country: Country, province: Province): void {
    // The province leaves the set first, so that the wings are not assigned to the closed airfield
    // again.
    country.removeAirportProvince(province);
    this.gameProcessor.refreshAllAirUnitAirports(country);
  }

  private closePort(country: Country, province: Province): void {
    country.removePortProvince(province);
    // Loops over a copy, as a retreat may change the province's units meanwhile. It covers the
    // ships of any country there.
    for (const unit of [...province.unitSet]) {
      if (unit.category === unitCategories.WATER) this.gameProcessor.unitForceRetreat(unit);
    }
  }
}

// Runs as the module loads, before a processor can be created from it.
include(BuildProcessor, Justifications);
