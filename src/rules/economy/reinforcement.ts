/*
 * Refills units in two passes. First each country's needs are summed and compared with its
 * stockpiles, which gives shares between 0 and 1, and a request for each unit is filed under the
 * province that serves it. Then each province hands out supply to its requests, and men go to the
 * same units by the country's shares alone. All requests of a country point to one budget, which
 * adds up what was given until the costs are booked at the end. The provinces' supply scores must
 * be calculated beforehand, because they are read and used up here.
 */
import type { BuildableUnit } from '@/simulation/config/buildableItems';
import { gameConfig } from '@/simulation/config/gameConfig';
import type { Country } from '@/simulation/countries/Country';
import { unitCategories } from '@/simulation/kinds';
import { detMat } from '@/simulation/maths/detMat';
import type { Province } from '@/simulation/provinces/Province';
import type { Unit } from '@/simulation/units/Unit';
import { asLoss, breakdownOf } from './breakdown';
import type { ResourcesProcessor } from './ResourcesProcessor';

const DOCKED_SUPPLY_PER_PORT_LEVEL = 5;

/** The shares of its units' needs that a country can meet, and what it has handed out so far. */
interface Budget {
  country: Country;
  supplyShare: number;
  manpowerShare: number;
  /**
   * Measured against the cost of only those men that `manpowerShare` allows, so the two shares are
   * multiplied to get the men a unit receives.
   */
  moneyShare: number;
  /**
   * Grows while provinces are served; units of one country in different provinces add to the same
   * object.
   */
  spent: { supplies: number; manpower: number; money: number };
}

/** What one unit asks for in this resource tick. */
interface Request {
  unit: Unit;
  budget: Budget;
  /**
   * The refill for this tick, already capped by the configured percentage, not the whole gap to
   * the maximum.
   */
  supplyNeeded: number;
  manpowerNeeded: number;
  moneyPerMan: number;
}

/**
 * Refills units with supply and men. A country's stockpiles cap what all its units get;
 * a province's supply score caps what the land units in it get together.
 */
export class Reinforcement {
  /** Only books the costs: they reach the stockpiles when the accounts are settled. */
  calculateAndApplyUnitReinforcement(this: ResourcesProcessor): void {
    // Every country is planned before any province is served, since units of several countries can
    // stand in one province and its score can be divided only when all their requests are known.
    const budgets: Budget[] = [];
    const requestsByProvince = new Map<Province, Request[]>();
    for (const country of this.gameProcessor.COUNTRIES) {
      const { budget, requests } = this.planReinforcement(country);
      budgets.push(budget);
      for (const request of requests) this.fileRequest(request, requestsByProvince);
    }
    for (const [province, requests] of requestsByProvince) this.reinforceFromProvince(province, requests);
    for (const budget of budgets) bookCosts(budget);
  }

  planReinforcement(this: ResourcesProcessor, country: Country): { budget: Budget; requests: Request[] } {
    const budget: Budget = {
      country,
      supplyShare: 1,
      manpowerShare: 1,
      moneyShare: 0,
      spent: { supplies: 0, manpower: 0, money: 0 },
    };
    const requests: Request[] = [];
    // `supplies` sums the capped refills of this tick; `supplyToFull` sums the whole gaps and
    // serves only the deficit figures of the country.
    const needs = { supplies: 0, manpower: 0, money: 0, supplyToFull: 0 };
    let items: Map<string, BuildableUnit> | undefined;
    for (const unit of country.unitSet) {
      const supplyNeeded = this._calculateSupplyNeeded(unit);
      const manpowerNeeded = this._calculateManpowerNeeded(unit);
      // Built at the first unit that lacks men and then reused, so a country without such units
      // never walks its item list.
      if (manpowerNeeded > 0) items ??= this._createBuildableItemsMap(country);
      const moneyPerMan = manpowerNeeded > 0 ? getMoneyPerMan(items?.get(unit.type)) : 0;
      requests.push({ unit, budget, supplyNeeded, manpowerNeeded, moneyPerMan });
      needs.supplies += supplyNeeded;
      needs.manpower += manpowerNeeded;
      needs.money += manpowerNeeded * moneyPerMan;
      needs.supplyToFull += unit.maxSupply - unit.supply;
    }
    // The checks for a need above 0 prevent a division of 0 by 0, whose NaN would spread to every
    // unit of the country.
    if (needs.supplies > 0) budget.supplyShare = getShareMet(country.supplies, needs.supplies);
    if (needs.manpower > 0) budget.manpowerShare = getShareMet(country.manpower, needs.manpower);
    // Men who are not there need no money. If 400 men would cost 40 but only 100 are in stock, the
    // need is 10, and a country with 10 money still gets all 100.
    const moneyNeeded = needs.money * budget.manpowerShare;
    if (moneyNeeded > 0) budget.moneyShare = getShareMet(country.money, moneyNeeded);

    // The old figure has to be moved before the next line overwrites it.
    country.previousTotalSupplyDeficitForFullReinforcement = country.totalSupplyDeficitForFullReinforcement;
    country.totalSupplyDeficitForFullReinforcement = needs.supplyToFull;
    return { budget, requests };
  }

  fileRequest(this: ResourcesProcessor, request: Request, requestsByProvince: Map<Province, Request[]>): void {
    const province = this._getResupplyProvince(request.unit);
    if (!province) {
      // Such a unit gets neither supply nor men, although its needs have already been counted in
      // the country's shares.
      request.unit.proportionResuppliedLastTick = 0;
      return;
    }
    const requests = requestsByProvince.get(province);
    if (requests) requests.push(request);
    else requestsByProvince.set(province, [request]);
  }

  /** Land units share the province's score and use it up; each plane and ship draws on its own. */
  reinforceFromProvince(this: ResourcesProcessor, province: Province, requests: Request[]): void {
    let landAllowance = 0;
    let landDemand = 0;
    for (const request of requests) {
      if (request.unit.category !== unitCategories.LAND) continue;
      landAllowance += getAllowance(request);
      landDemand += request.supplyNeeded;
    }
    // With a score of 1 and allowances of 3.75 and 9.75, the share is 1 / 13.5, so the units get
    // about 0.28 and 0.72. A score above the total allowance gives 1, never more than was asked
    // for.
    const landShare = landAllowance > 0 ? getShareMet(province.totalResupplyScore, landAllowance) : 0;

    // Collected here and taken off the score after the loop, so that a plane or ship late in the
    // list still sees the full score.
    let givenToLandUnits = 0;
    for (const request of requests) {
      const isLandUnit = request.unit.category === unitCategories.LAND;
      const supply = isLandUnit
        ? getAllowance(request) * landShare
        : detMat.min(getAllowance(request), this._getProvinceSupplyAvailable(request.unit, province));
      this.reinforceUnit(request, supply);
      if (isLandUnit) givenToLandUnits += supply;
    }
    // The full need, before the country's supply share reduces it.
    province.totalResupplyDemand = landDemand;
    province.totalResupplyScore -= givenToLandUnits;
  }

  reinforceUnit(this: ResourcesProcessor, request: Request, supply: number): void {
    const { unit, budget } = request;
    // The province's score plays no part here: a unit where no supply is left can still receive
    // men.
    const manpower = request.manpowerNeeded * budget.manpowerShare * budget.moneyShare;
    if (supply > 0) {
      unit.resupplySupply(supply);
      budget.spent.supplies += supply;
    }
    if (manpower > 0) {
      unit.resupplyManpower(manpower);
      budget.spent.manpower += manpower;
      budget.spent.money += detMat.round(manpower * request.moneyPerMan);
    }
    unit.proportionResuppliedLastTick = this._calculateResupplyProportionFromData(request, manpower, supply);
    unit.updateStrength();
  }

  /** By unit type: the country's own copy, as its technologies and its ideology have changed it. */
  _createBuildableItemsMap(country: Country): Map<string, BuildableUnit> {
    const items = new Map<string, BuildableUnit>();
    for (const item of country.buildableItems) if (item.type === 'unit') items.set(item.value, item);
    return items;
  }

  /**
   * An aircraft is served by its airfield wherever it is; without one the result is null and the
   * unit goes unserved.
   */
  _getResupplyProvince(unit: Unit): Province | null {
    return unit.category === unitCategories.AIR ? unit.airportProvince : unit.currentProvince;
  }

  _calculateSupplyNeeded(unit: Unit): number {
    return getRefill(unit.supply, unit.maxSupply, gameConfig.maxSupplyPercentRegainPerResupply);
  }

  _calculateManpowerNeeded(unit: Unit): number {
    return getRefill(unit.manpower, unit.maxManpower, gameConfig.maxManpowerPercentRegainPerResupply);
  }

  /** A ship in port is served by the port itself, blockaded or not. */
  _getProvinceSupplyAvailable(this: ResourcesProcessor, unit: Unit, province: Province): number {
    // This amount is offered to each docked ship separately and does not shrink with devastation:
    // at a port of level 2, each ship can draw up to 10.
    if (this._isDockedShip(unit)) return DOCKED_SUPPLY_PER_PORT_LEVEL * (province.buildings.port ?? 0);
    return province.totalResupplyScore;
  }

  /**
   * The worse of the two ratios counts, and a need of 0 counts as met. With 100 of 400 men and all
   * its supply, a unit gets 0.25.
   */
  _calculateResupplyProportionFromData(
    { manpowerNeeded, supplyNeeded }: Request,
    manpowerGiven: number,
    supplyGiven: number,
  ): number {
    const proportion = detMat.min(
      manpowerNeeded > 0 ? manpowerGiven / manpowerNeeded : 1,
      supplyNeeded > 0 ? supplyGiven / supplyNeeded : 1,
    );
    return Number.isNaN(proportion) ? 0 : proportion;
  }
}

/**
 * With a maximum of 200 and a limit of 10 percent, a unit at 50 asks for 20 and one at 190 for the
 * last 10. At or above the maximum it asks for nothing, so the result is never negative.
 */
function getRefill(current: number, maximum: number, limitPercent: number): number {
  return current < maximum ? detMat.min(maximum - current, limitPercent * 0.01 * maximum) : 0;
}

/** A stock can be below 0 at this point (money, after upkeep); the share never is. */
function getShareMet(stock: number, need: number): number {
  return detMat.clamp(stock / need, 0, 1);
}

/** Replacing all of a land unit's men costs half of what the unit cost to build. */
function getMoneyPerMan(item: BuildableUnit | undefined): number {
  // A unit that costs 200 money and 1000 men gives 0.1 per man. A missing item or a manpower cost
  // of 0 gives 0 instead of a division by 0.
  return item?.manpowerCost ? item.cost / 2 / item.manpowerCost : 0;
}

/**
 * What the country can pay for, before the province's own limit is applied.
 */
function getAllowance(request: Request): number {
  return request.supplyNeeded * request.budget.supplyShare;
}

/**
 * The entries are assigned, not added to, and also when nothing was spent, so that no figure from
 * an earlier tick stays behind.
 */
function bookCosts({ country, spent }: Budget): void {
  breakdownOf(country, 'money').lossFromTroopReinforcement = asLoss(spent.money);
  breakdownOf(country, 'manpower').lossFromTroopReinforcement = asLoss(spent.manpower);
  breakdownOf(country, 'supplies').lossFromTroopReinforcement = asLoss(spent.supplies);
}
