// Saving money, and the two last resorts of a country that has run dry.

import { calculateBuySellMarketPrice } from '@/rules/economy/money';
import { gameConfig } from '@/simulation/config/gameConfig';
import { sumOf } from '@/simulation/foundations/collections';
import { detMat } from '@/simulation/maths/detMat';
import { actionTypes } from '@/simulation/orders/actions';
import type { AiActor } from '../AiActor';
import { Action } from './Action';

const { abs, max, min, pow } = detMat;

/** Money is in hundredths. */
const PRINTING = { lowIncome: 30, lowMoney: 5000, patienceTicks: 750, rampTicks: 750, cooldownTicks: 750 };
/**
 * The fullDeficit is the average loss at which the need counts as complete; averagedTicks is how
 * far back the samples reach.
 */
const BUYING = { lowSupplies: 100, fullDeficit: 15, averagedTicks: 1000, cooldownTicks: 1000 };

/** A last tick of 0 stands for never. */
const rateRecovery = (tick: number, lastTick: number, cooldownTicks: number) =>
  lastTick === 0 ? 1 : min((tick - lastTick) / cooldownTicks, 1);

export class Idle extends Action {
  constructor(ai: AiActor) {
    super('Idle', ai);
    const { country } = ai;
    // Idling appeals most to the poor, and more in peace: a moneyAmount of 0.5 gives about 0.67 at
    // war and 0.80 in peace, while 1 gives 0 in both.
    this.addFactor('Money Amount Left', () => (1 - pow(country.stats.moneyAmount, 1.6)) * (country.isAtWar ? 1 : 1.2));
    this.addFactor('Wants To Create Casus Belli', () => (ai.diplomacyAi.wantsToCreateCasusBelli ? 1 : 0.8));
  }

  /** Saving for a casus belli beats everything else, as long as there is an income to save. */
  override evaluate(): number {
    // The limit is strict, so a gain of exactly 0.1 gets no bonus. The 1 is added after all
    // factors have been combined, so none of them can scale it down.
    const isSaving = this.ai.diplomacyAi.wantsToCreateCasusBelli && this.country.stats.moneyGain > 0.1;
    return super.evaluate() + (isSaving ? 1 : 0);
  }
}

/**
 * Rating this action also drives its clock: the low income counter moves only when the first
 * factor is evaluated, and execute sets it back.
 */
export class PrintMoney extends Action {
  private lowIncomeTickCount = 0;
  private lastCheckedTick = 0;
  private lastPrintMoneyTick = 0;

  constructor(ai: AiActor) {
    super('Print Money', ai);
    const { country, gameProcessor } = ai;
    this.addFactor('Low Income Duration', () => {
      this.trackLowIncome();
      // Negative until the patience has run out: a count of 0 gives -1, 750 gives 0, 1125 gives
      // 0.5, and 1500 or more gives 1.
      return min((this.lowIncomeTickCount - PRINTING.patienceTicks) / PRINTING.rampTicks, 1);
    });
    // In peace, devastation above 0.2 rules printing out. At war the factor falls evenly instead:
    // 0.3 gives 0.4, and 0.5 or more gives 0.
    this.addFactor('Low Devastation', () => {
      const devastation = gameProcessor.globalAi.getCountryAverageDevastation(country.id);
      return !country.isAtWar && devastation > 0.2 ? 0 : max(1 - 2 * devastation, 0);
    });
    this.addFactor('Low Money', () => (country.money > PRINTING.lowMoney ? 0 : 1));
    // Is 0 on the tick of the last printing, 0.5 after 375 ticks and 1 from 750 on.
    this.addFactor('Cooldown Recovery', () =>
      rateRecovery(gameProcessor.gameTickCounter, this.lastPrintMoneyTick, PRINTING.cooldownTicks),
    );
  }

  private trackLowIncome(): void {
    const tick = this.gameProcessor.gameTickCounter;
    // A second evaluation in the same tick must not count again.
    if (tick === this.lastCheckedTick) return;
    // The very first check counts as one tick; otherwise the whole game up to then would pass for
    // a time of low income.
    const elapsed = this.lastCheckedTick === 0 ? 1 : tick - this.lastCheckedTick;
    this.lastCheckedTick = tick;
    // The whole span since the last check is judged by the income of this moment, and a single
    // check at 30 or above sets the count back to 0.
    this.lowIncomeTickCount = this.country.netIncome < PRINTING.lowIncome ? this.lowIncomeTickCount + elapsed : 0;
  }

  override execute(): boolean {
    this.lastPrintMoneyTick = this.gameProcessor.gameTickCounter;
    // Low income has to last another 750 ticks before the duration factor rises above 0 again, on
    // top of the cooldown.
    this.lowIncomeTickCount = 0;
    this.ai.order({ type: actionTypes.PRINT_MONEY });
    return true;
  }

  override serialize() {
    const { lowIncomeTickCount, lastCheckedTick, lastPrintMoneyTick } = this;
    return { lowIncomeTickCount, lastCheckedTick, lastPrintMoneyTick };
  }

  override restore(saved: Partial<ReturnType<PrintMoney['serialize']>>): void {
    this.lowIncomeTickCount = saved.lowIncomeTickCount ?? 0;
    this.lastCheckedTick = saved.lastCheckedTick ?? 0;
    this.lastPrintMoneyTick = saved.lastPrintMoneyTick ?? 0;
  }
}

/**
 * The first factor records a sample before it reads the average, so the history grows only while
 * this action is being rated.
 */
export class BuySupplies extends Action {
  /** Replaced, never changed, so a saved record may share it. */
  private supplyGainHistory: readonly { tick: number; value: number }[] = [];
  private lastRecordedTick = 0;
  private lastBuyTick = 0;

  constructor(ai: AiActor) {
    super('Buy Supplies', ai);
    const { country, gameProcessor } = ai;
    this.addFactor('Moving Average Deficit', () => {
      this.recordSupplyGain();
      const gain = this.getAverageSupplyGain();
      // A gain of zero or more means no need at all. An average of -7.5 gives 0.5, and -15 or
      // worse gives 1.
      return gain >= 0 ? 0 : min(abs(gain) / BUYING.fullDeficit, 1);
    });
    this.addFactor('Has 0 Supplies', () => (country.supplies >= BUYING.lowSupplies ? 0 : 1));
    // Has no upper limit: money for three purchases gives 3, so a rich country is drawn to buying
    // more strongly.
    this.addFactor('Money Available', () => country.money / this.getPrice());
    this.addFactor('Cooldown Recovery', () =>
      rateRecovery(gameProcessor.gameTickCounter, this.lastBuyTick, BUYING.cooldownTicks),
    );
    // A price at or below the base gives 1, and four times the base gives 0.5.
    this.addFactor('Price Markup Penalty', () =>
      min(pow(gameConfig.buyMilitarySuppliesBasePrice / this.getPrice(), 0.5), 1),
    );
  }

  private getPrice(): number {
    const pressures = this.gameProcessor.resourcesProcessor.buySellMarketPressure;
    return calculateBuySellMarketPrice(this.country, 'supplies', pressures, true) || 0;
  }

  /** Losses that there were no supplies to make good count as spent. */
  private getSupplyGain(): number {
    const { country } = this;
    // Only growth of the deficit is counted; a shrinking one is not credited as gain. With a total
    // of -5 and a deficit that rose from 20 to 28, the result is -13.
    const newDeficit =
      country.totalSupplyDeficitForFullReinforcement - country.previousTotalSupplyDeficitForFullReinforcement;
    return country.previousResourceGainLoss.supplies.total - max(0, newDeficit);
  }

  private recordSupplyGain(): void {
    const tick = this.gameProcessor.gameTickCounter;
    // Takes at most one sample per resupply interval, so that frequent ratings do not weigh the
    // same result several times.
    if (tick - this.lastRecordedTick < gameConfig.resupplyTickInterval) return;
    this.lastRecordedTick = tick;
    // Drops samples older than 1000 ticks as the new one comes in, which keeps the history and the
    // saved record short.
    const recent = this.supplyGainHistory.filter((entry) => entry.tick >= tick - BUYING.averagedTicks);
    this.supplyGainHistory = [...recent, { tick, value: this.getSupplyGain() }];
  }

  private getAverageSupplyGain(): number {
    const history = this.supplyGainHistory;
    // Until the first interval has passed there are no samples, and the current gain stands in for
    // the average.
    return history.length > 0 ? sumOf(history, ({ value }) => value) / history.length : this.getSupplyGain();
  }

  override execute(): boolean {
    // Returns before the cooldown starts, so a purchase that cannot be paid for does not delay the
    // next attempt.
    if (this.country.money < this.getPrice()) return false;
    this.lastBuyTick = this.gameProcessor.gameTickCounter;
    this.ai.order({ type: actionTypes.BUY_MILITARY_SUPPLIES });
    return true;
  }

  override serialize() {
    const { supplyGainHistory, lastRecordedTick, lastBuyTick } = this;
    return { supplyGainHistory, lastRecordedTick, lastBuyTick };
  }

  override restore(saved: Partial<ReturnType<BuySupplies['serialize']>>): void {
    this.supplyGainHistory = saved.supplyGainHistory ?? [];
    this.lastRecordedTick = saved.lastRecordedTick ?? 0;
    this.lastBuyTick = saved.lastBuyTick ?? 0;
  }
}
