/*
 * Carries out the orders by which a country trades, borrows or prints money, and keeps the market
 * figures they depend on. The four trade orders each pick a resource and a lot size and pass them
 * to a common buy or sell method, which prices the lot, settles it and then shifts the pressure
 * shared by all countries. Methods that declare ResourcesProcessor as their this work on its
 * state, so they must be called on that object. An order that fails a check returns before
 * anything changes and emits no event.
 */
import { gameConfig } from '@/simulation/config/gameConfig';
import type { Country } from '@/simulation/countries/Country';
import { calculateAverageDevastation } from '@/simulation/countries/countryStats';
import { detMat } from '@/simulation/maths/detMat';
import type { ActionOf } from '@/simulation/orders/actions';
import { devastateCountry } from '../devastation';
import { addResourceAmount, getResourceAmount } from './costs';
import {
  calculateBuySellMarketPrice,
  calculateLoanResults,
  calculateMoneyPrintingResults,
  canAffordLoan,
  canPrintMoney,
  canTakeMoreLoans,
} from './money';
import type { ResourcesProcessor } from './ResourcesProcessor';

/**
 * Applies to a resource whose market configuration gives no pressure of its own; a lot of 300 then
 * adds 0.12.
 */
const DEFAULT_PRESSURE_PER_UNIT = 0.0004;

type CountryAction = { countryTakingActionId: number };

/** The ways to money and stock other than producing them: trade, loans and the printing press. */
export class Market {
  buyConstructionSupplies(this: ResourcesProcessor, action: ActionOf<'BUY_CONSTRUCTION_SUPPLIES'>): void {
    this.buyResource(action, 'construction', gameConfig.buyConstructionAmount);
  }

  buyMilitarySupplies(this: ResourcesProcessor, action: ActionOf<'BUY_MILITARY_SUPPLIES'>): void {
    this.buyResource(action, 'supplies', gameConfig.buyMilitarySuppliesAmount);
  }

  sellConstructionSupplies(this: ResourcesProcessor, action: ActionOf<'SELL_CONSTRUCTION_SUPPLIES'>): void {
    this.sellResource(action, 'construction', gameConfig.buyConstructionAmount);
  }

  sellMilitarySupplies(this: ResourcesProcessor, action: ActionOf<'SELL_MILITARY_SUPPLIES'>): void {
    this.sellResource(action, 'supplies', gameConfig.buyMilitarySuppliesAmount);
  }

  /**
   * The amount is a whole lot and the price is for that lot, not per unit. A purchase is never
   * filled in part.
   */
  buyResource(this: ResourcesProcessor, action: CountryAction, resource: string, amount: number): void {
    const country = this.gameProcessor.COUNTRIES.get(action.countryTakingActionId);
    if (!country) return;
    // The price is taken before this trade adds its pressure, so the buyer pays the old price and
    // the next trade feels the change.
    const price = calculateBuySellMarketPrice(country, resource, this.buySellMarketPressure, true);
    if (country.money < price) return;
    country.money -= price;
    addResourceAmount(country, resource, amount);
    this.incrementBuySellMarketPressure(resource, amount, true);
    this.gameProcessor.events.emit('onBuyResources', country);
  }

  sellResource(this: ResourcesProcessor, action: CountryAction, resource: string, amount: number): void {
    const country = this.gameProcessor.COUNTRIES.get(action.countryTakingActionId);
    // A stock of exactly one lot may be sold, which leaves 0.
    if (!country || getResourceAmount(country, resource) < amount) return;
    country.money += calculateBuySellMarketPrice(country, resource, this.buySellMarketPressure, false);
    addResourceAmount(country, resource, -amount);
    this.incrementBuySellMarketPressure(resource, amount, false);
    this.gameProcessor.events.emit('onSellResources', country);
  }

  /**
   * Pressure is signed: purchases add and sales subtract, so buying and selling the same amount
   * cancel out. A resource not traded before starts from 0.
   */
  incrementBuySellMarketPressure(this: ResourcesProcessor, resource: string, amount: number, isBuying: boolean): void {
    const perUnit = gameConfig.marketResources[resource]?.pressurePerUnit ?? DEFAULT_PRESSURE_PER_UNIT;
    const pressure = this.buySellMarketPressure[resource] ?? 0;
    this.buySellMarketPressure[resource] = pressure + amount * perUnit * (isBuying ? 1 : -1);
  }

  /**
   * Moves each pressure towards 0 by a fixed step and stops there. With a step of 0.001, a
   * pressure of 0.24 becomes 0.239 and one of -0.0004 becomes 0 instead of changing sign.
   */
  decayMarketPressure(this: ResourcesProcessor): void {
    const decay = gameConfig.buySellMarketPressureDecayRate;
    for (const [resource, pressure] of Object.entries(this.buySellMarketPressure)) {
      this.buySellMarketPressure[resource] =
        pressure > 0 ? detMat.max(0, pressure - decay) : detMat.min(0, pressure + decay);
    }
  }

  /** The share of the rest of the world's income that is open to the country. Set only when an embargo changes. */
  calculateCountryMarketAccess(this: ResourcesProcessor, country: Country): void {
    // Without income figures there is nothing to share out, so the access keeps its former value.
    if (this.globalIncome === 0 || country.grossIncome === 0) return;
    // Countries may have fallen or returned since the last resource tick.
    let worldIncome = 0;
    for (const { grossIncome } of this.gameProcessor.COUNTRIES) worldIncome += grossIncome;
    const restOfWorld = worldIncome - country.grossIncome;
    let closed = 0;
    for (const other of country.countriesEmbargoingSet) closed += other.grossIncome;
    // If the others earn 789 in all and one with 263 imposes an embargo, access is 526 / 789, or
    // two thirds. If nobody else has any income, this is 0 / 0, and the finite check below turns
    // it into 0.
    const access = (restOfWorld - closed) / restOfWorld;
    // The sums are rounded, and can leave a hair less than nothing.
    country.marketAccess = Number.isFinite(access) ? Math.max(0, access) : 0;
  }

  processTakeLoan(this: ResourcesProcessor, action: ActionOf<'TAKE_LOAN'>): void {
    const country = this.gameProcessor.COUNTRIES.get(action.countryTakingActionId);
    if (!country || !canTakeMoreLoans(country)) return;
    // An order with a missing or zero amount gets the usual loan for the country's income.
    const { loanAmount, paymentPerResupplyTick, resupplyTicksLeft } = calculateLoanResults(country, action.loanAmount);
    // The loan is 0 for a country without gross income. This check must precede the payout,
    // because the loan itself does not raise net income.
    if (loanAmount === 0 || !canAffordLoan(country, paymentPerResupplyTick)) return;
    country.money += loanAmount;
    country.loans.push({ paymentPerResupplyTick, resupplyTicksLeft, loanAmount });
    this.gameProcessor.events.emit('onTakeLoan', country);
  }

  processPrintMoney(this: ResourcesProcessor, action: ActionOf<'PRINT_MONEY'>): void {
    const country = this.gameProcessor.COUNTRIES.get(action.countryTakingActionId);
    if (!country) return;
    const { moneyGained, devastationAmount } = calculateMoneyPrintingResults(country);
    // The average is read before this printing adds its devastation. The limit already leaves room
    // for that, so the two steps must stay in this order.
    if (moneyGained === 0 || !canPrintMoney(country, this.getAverageDevastation(country))) return;
    devastateCountry(country, devastationAmount);
    country.money += moneyGained;
  }

  getAverageDevastation(country: Country): number {
    return calculateAverageDevastation(country);
  }
}
