/*
 * Works out what a country's provinces produce, what their buildings cost and what its civilian
 * goods earn, and books the results in the country's breakdown. Calculating the output clears the
 * breakdown, refreshes stale province caches, and then books resource by resource; the goods
 * totals it returns are what the sale of goods takes as input. Values that seldom change are
 * cached on the province, while yield and upkeep share are worked out on each run. The shown
 * methods fill the breakdown but do not pay anything into the country's stocks.
 */
import { gameConfig } from '@/simulation/config/gameConfig';
import type { ResourceGainLoss } from '@/simulation/config/resources';
import type { Country } from '@/simulation/countries/Country';
import { detMat } from '@/simulation/maths/detMat';
import { getNonCoreProductionMod } from '@/simulation/provinces/buildings';
import { getBuildingOutput, getPopulationWeight, getUpkeepShare, getYield } from '@/simulation/provinces/output';
import type { Province } from '@/simulation/provinces/Province';
import { asLoss, breakdownOf } from './breakdown';
import type { ResourcesProcessor } from './ResourcesProcessor';

/**
 * Recruitable people and men under arms count alike, so 4 million of them want 4 units.
 */
const PEOPLE_PER_UNIT_OF_GOODS_DEMAND = 1_000_000;

/** What a country's provinces make and want of civilian goods. The country's base gain is no part of it. */
export interface GoodsOutput {
  goods: number;
  goodsDemand: number;
}

/** What provinces and their buildings yield and cost, and the sale of civilian goods. */
export class Production {
  /**
   * Clears the records in place and enters the country's fixed gains. Whatever was booked earlier
   * in these fields is lost, so it has to run before any other booking of the round.
   */
  initializeResourceGainLossTracking(this: ResourcesProcessor, country: Country): void {
    const records = country.previousResourceGainLoss;
    for (const row of country.simpleGainableResources) {
      this._resetOrCreateGainLoss(records, row.resourceName).gainBaseCountry = row.baseCountryGain;
    }
    this._resetOrCreateGainLoss(records, 'manpower');
  }

  _resetOrCreateGainLoss(
    this: ResourcesProcessor,
    records: Country['previousResourceGainLoss'],
    resourceName: string,
  ): ResourceGainLoss {
    // The copy gives each record its own fields; sharing the template would mix the figures of all
    // countries and resources.
    records[resourceName] ??= { ...gameConfig.resourceGainLossVariables };
    const record = records[resourceName];
    for (const field of this._resourceGainLossKeys) record[field] = 0;
    return record;
  }

  /** Starts the country's breakdown afresh and books its provinces' output and building upkeep. */
  calculateAllProvinceIncomeLosses(this: ResourcesProcessor, country: Country): GoodsOutput {
    this.initializeResourceGainLossTracking(country);
    // A production modifier of 0.624 becomes a loss of 0.376, which is handed to the yield of each
    // province.
    const mobilisationLoss = 1 - country.mobilisationProductionModifier;
    const provinces = [...country.provinceSet];
    const yields = provinces.map((province) => {
      const isCore = province.coreCountryIdSet.has(country.id);
      // The cache must be refreshed before the yield is taken, since the yield uses the cached
      // population weight.
      if (!isProductionCached(province, country, isCore)) {
        this._cacheProvinceProductionValues(province, country, isCore);
      }
      return getYield(province, mobilisationLoss, province._cachedPopulationMod);
    });

    const output: GoodsOutput = { goods: 0, goodsDemand: 0 };
    // The index found here also picks the country's own row and the cached gains, so this list and
    // the country's simpleGainableResources must keep the same order.
    this.resourceInfoList.forEach(({ resourceName, isMoney, isNuclearFuel }, rowIndex) => {
      // Market access scales only what buildings make of nuclear fuel; the factor is 1 for other
      // resources.
      const produced = bookResourceOutput(
        country,
        rowIndex,
        provinces,
        yields,
        isNuclearFuel ? country.marketAccess : 1,
      );
      // Upkeep is paid in money, so it is booked once, on the money row, and not once for each
      // resource.
      if (isMoney) breakdownOf(country, resourceName).lossFromBuildingUpkeep = asLoss(sumBuildingUpkeep(provinces));
      if (resourceName === 'goods' || resourceName === 'goodsDemand') output[resourceName] = produced;
    });
    return output;
  }

  /** Caches what changes only with buildings, owner, cores, ideology or technology. */
  _cacheProvinceProductionValues(province: Province, country: Country, isCore: boolean): void {
    const rows = country.simpleGainableResources;
    const productionMod = getNonCoreProductionMod(country, isCore);
    // The arrays are reused while the number of rows stays the same, which spares an allocation at
    // each refresh.
    if (province._cachedBaseGains.length !== rows.length) {
      province._cachedBaseGains = new Float64Array(rows.length);
      province._cachedBuildingGains = new Float64Array(rows.length);
    }
    rows.forEach((row, index) => {
      // A resource without a factory, or a province that lacks it, counts as level 0.
      const level = row.factoryBuilding ? (province.buildings[row.factoryBuilding] ?? 0) : 0;
      province._cachedBaseGains[index] = row.baseProvinceGain * productionMod;
      province._cachedBuildingGains[index] = getBuildingOutput(row, level, productionMod);
    });
    // The modifier for land that is not a core scales the upkeep as well as the output.
    province._cachedBuildingUpkeep = productionMod * getFullBuildingUpkeep(province, country);
    province._cachedPopulationMod = getPopulationWeight(province, country);
    // This and the next two fields record what the cache was made for. A later change of core
    // status, owner or configuration version no longer matches them and forces a refresh.
    province._cachedIsCore = isCore;
    province._cachedOwnerId = country.id;
    province._cachedConfigVersion = country.economyConfigVersion;
    province._economyBuildingsDirty = false;
  }

  /** Home demand is met first; the surplus goes abroad as far as market access allows. */
  sellGoods(country: Country, { goods, goodsDemand }: GoodsOutput): void {
    // With 10 goods, 4 million people and a further demand of 2, home demand is 6, so 6 are sold
    // at home and 4 abroad.
    const demand = (country.recruitablePopulation + country.manpower) / PEOPLE_PER_UNIT_OF_GOODS_DEMAND + goodsDemand;
    country.goodsInternalConsumption = detMat.min(goods, demand);
    country.goodsExternalConsumption = goods > demand ? goods - demand : 0;
    const money = breakdownOf(country, 'money');
    money.gainFromSellingGoodsInternalMarket = country.goodsInternalConsumption * gameConfig.goodsPrice;
    // Access cuts the money, not the recorded quantity: at an access of 0.5, 4 units abroad bring
    // the price of 2. Access above 1 brings more than the full price.
    money.gainFromSellingGoodsExternalMarket =
      country.goodsExternalConsumption * gameConfig.goodsPrice * country.marketAccess;
  }
}

/**
 * A single mismatch makes the cache stale. Building changes are seen only through the dirty flag,
 * so code that alters buildings has to set it.
 */
function isProductionCached(province: Province, country: Country, isCore: boolean): boolean {
  return (
    !province._economyBuildingsDirty &&
    province._cachedOwnerId === country.id &&
    province._cachedConfigVersion === country.economyConfigVersion &&
    province._cachedIsCore === isCore
  );
}

/** Books one resource's gains from provinces and buildings and returns their sum. Hot: every province, every row. */
function bookResourceOutput(
  country: Country,
  rowIndex: number,
  provinces: Province[],
  yields: number[],
  buildingFactor: number,
): number {
  const row = country.simpleGainableResources[rowIndex];
  // A resource for which the country has no row yields 0 and leaves the breakdown alone.
  if (!row) return 0;
  let fromProvinces = 0;
  let fromBuildings = 0;
  let output = 0;
  for (let i = 0; i < provinces.length; i++) {
    const base = provinces[i]!._cachedBaseGains[rowIndex]! * yields[i]!;
    const built = provinces[i]!._cachedBuildingGains[rowIndex]! * yields[i]! * buildingFactor;
    fromProvinces += base;
    fromBuildings += built;
    // Rounding is done per province, not on the sum: two provinces with 0.4 each return 0. The
    // breakdown still records the unrounded 0.8, so the two can differ.
    output += row.rounded ? detMat.round(base + built) : base + built;
  }
  const record = breakdownOf(country, row.resourceName);
  record.gainFromProvince = fromProvinces;
  record.gainFromBuildings = fromBuildings;
  return output;
}

function sumBuildingUpkeep(provinces: Province[]): number {
  let upkeep = 0;
  for (const province of provinces) {
    // The cached upkeep is the full cost; the share is read anew, so it can change without a cache
    // refresh.
    upkeep += province._cachedBuildingUpkeep * getUpkeepShare(province);
  }
  return upkeep;
}

/** A building kind without a build item, left by a mod that is gone, costs nothing. */
function getFullBuildingUpkeep(province: Province, country: Country): number {
  let upkeep = 0;
  for (const [building, level] of Object.entries(province.buildings)) {
    const item = country.buildableItems.find(({ value }) => value === building);
    // Upkeep grows in proportion to the level: level 3 at a cost of 5 adds 15. Items of another
    // type add nothing, even if their value matches.
    if (item?.type === 'building') upkeep += level * item.upkeepCost;
  }
  return upkeep;
}
