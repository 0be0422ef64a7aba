/*
 * Turns a country's running costs, loans and tribute into entries of its income breakdown, and the
 * breakdown into changes of its stockpiles. Losses are stored as negative numbers, so a total is a
 * plain sum. Upkeep and loan payments are booked first, tribute follows once every country's gains
 * are known, and then the totals are paid out. Reinforcement and reform come later in the tick and
 * are charged by a last step, which also lifts negative money and supplies to zero. The methods
 * are mixed into ResourcesProcessor, so `this` is the whole processor.
 */
import { gameConfig } from '@/simulation/config/gameConfig';
import type { ResourceGainLoss } from '@/simulation/config/resources';
import type { Country } from '@/simulation/countries/Country';
import { unitCategories } from '@/simulation/kinds';
import { detMat } from '@/simulation/maths/detMat';
import { isLand } from '@/simulation/movement/terrain';
import type { Unit } from '@/simulation/units/Unit';
import { asLoss, type BreakdownField, breakdownOf } from './breakdown';
import { addResourceAmount } from './costs';
import type { ResourcesProcessor } from './ResourcesProcessor';

/**
 * Applies to supply and money alike: a warship with a base cost of 15 money pays 7.5 in port.
 */
const DOCKED_SHIP_UPKEEP_FACTOR = 0.5;

/**
 * These hold sums of the other fields, so adding them to a sum of gains would count the same
 * income twice.
 */
const TOTAL_FIELDS: BreakdownField[] = ['total', 'totalWithoutReinforcement'];
/**
 * Tribute is not reckoned on tribute.
 */
const UNTAXED_FIELDS: BreakdownField[] = [...TOTAL_FIELDS, 'lossFromPuppetTribute', 'gainFromPuppetTribute'];

/**
 * A resource that is not listed, such as science, stays with the puppet in full.
 */
const TRIBUTES = [
  ['construction', 'puppetTributeConstructionFraction'],
  ['supplies', 'puppetTributeMilitarySuppliesFraction'],
  ['money', 'puppetTributeGoldFraction'],
] as const;

/**
 * A resource without an entry, such as construction, is not scaled by difficulty.
 */
const DIFFICULTY_FACTOR_BY_RESOURCE = new Map<string, 'aiMoneyGain' | 'aiSuppliesGain' | 'aiResearchGain'>([
  ['money', 'aiMoneyGain'],
  ['supplies', 'aiSuppliesGain'],
  ['science', 'aiResearchGain'],
]);

/** A country's running costs and tribute, and the way from its breakdown into its stockpiles. */
export class Accounts {
  calculateAndApplyUnitUpkeepCosts(this: ResourcesProcessor, country: Country): void {
    breakdownOf(country, 'money').lossFromTroopUpkeep = asLoss(this._applyUpkeepCosts(country).totalMoneyCost);
  }

  /** Units use up the supply that they carry; only their money comes from the country. */
  _applyUpkeepCosts(this: ResourcesProcessor, country: Country): { totalMoneyCost: number; totalSupplyCost: number } {
    let totalMoneyCost = 0;
    let totalSupplyCost = 0;
    for (const unit of country.unitSet) {
      const factor = this._isDockedShip(unit) ? DOCKED_SHIP_UPKEEP_FACTOR : 1;
      const supplyCost = 0.01 * unit.baseSupplyCostPercent * unit.maxSupply * factor;
      unit.removeSupplies(supplyCost);
      // Manpower losses are not halved in port; the factor covers supply and money.
      unit.killManpower(unit.baseManpowerCost);
      unit.updateMorale();
      totalSupplyCost += supplyCost;
      totalMoneyCost += unit.baseMoneyCost * factor;
    }
    return { totalMoneyCost, totalSupplyCost };
  }

  _isDockedShip(unit: Unit): boolean {
    // A ship whose current province is land lies in a port.
    return unit.category === unitCategories.WATER && isLand(unit.currentProvince);
  }

  processCountryLoanPayments(country: Country): void {
    let instalments = 0;
    for (const loan of country.loans.toReversed()) {
      instalments += loan.paymentPerResupplyTick;
      // The payment is counted before the loan is dropped, so a loan with one tick left still pays
      // its last instalment.
      loan.resupplyTicksLeft -= 1;
    }
    country.loans = country.loans.filter((loan) => loan.resupplyTicksLeft > 0);
    // This only books the sum; the money leaves when the totals are added to the stockpiles.
    breakdownOf(country, 'money').lossFromLoanPayments = asLoss(instalments);
  }

  /** A puppet that has puppets of its own pays nothing. */
  calculatePuppetTribute(this: ResourcesProcessor, country: Country): void {
    const master = country.puppetMasterCountry;
    if (!master || country.puppetCountriesSet.size > 0) return;
    for (const [resourceName, fractionKey] of TRIBUTES) {
      const record = breakdownOf(country, resourceName);
      // Reckoned on gains, not on what is left after costs. At a tenth, 221 money owes 22.1 and
      // leaves 198.9; a puppet that runs at a loss still pays.
      const tribute = this.sumGains(record, UNTAXED_FIELDS) * gameConfig[fractionKey];
      if (tribute <= 0) continue;
      record.lossFromPuppetTribute = asLoss(tribute);
      breakdownOf(master, resourceName).gainFromPuppetTribute += tribute;
    }
  }

  /** Difficulty scales a computer player's gains in the total alone; the single fields keep their plain values. */
  addTotalsToStockpiles(this: ResourcesProcessor, country: Country): void {
    for (const resourceName in country.previousResourceGainLoss) {
      const record = breakdownOf(country, resourceName);
      const difficultyKey = country.isHuman ? undefined : DIFFICULTY_FACTOR_BY_RESOURCE.get(resourceName);
      const gainFactor = difficultyKey ? gameConfig.difficultyModifiers[difficultyKey] : 1;
      let total = 0;
      // The total is itself one of the fields in the loop, so last tick's value must be cleared
      // first. The new sum is kept in a local variable until the loop ends.
      record.total = 0;
      for (const field of this._resourceGainLossKeys) {
        const amount = record[field];
        // Losses keep their size: at a factor of 1.15, gains of 100 and losses of 40 come to 75,
        // not 69.
        total += amount > 0 ? amount * gainFactor : amount;
      }
      record.total = total;
      addResourceAmount(country, resourceName, total);
    }
  }

  calculateCountryGrossIncome(this: ResourcesProcessor, country: Country): number {
    // Includes tribute received, so it has to run after the tribute pass. Costs and the difficulty
    // factor are left out.
    return this.sumGains(breakdownOf(country, 'money'), TOTAL_FIELDS);
  }

  /**
   * For a country that gives land away between two pay-outs: it must not print and borrow on what others now earn.
   * The breakdown goes on showing the last pay-out.
   */
  lowerGrossIncomeToLandLeft(this: ResourcesProcessor, country: Country): void {
    const { grossIncome, previousResourceGainLoss, goodsInternalConsumption, goodsExternalConsumption } = country;
    // The recalculation writes into this copy, which keeps the record of the last pay-out intact.
    country.previousResourceGainLoss = structuredClone(previousResourceGainLoss);
    this.sellGoods(country, this.calculateAllProvinceIncomeLosses(country));
    // Tribute is not worked out again here, so the last amount is carried over from the kept
    // record.
    const tribute = previousResourceGainLoss.money.gainFromPuppetTribute;
    const incomeLeft = this.calculateCountryGrossIncome(country) + tribute;
    Object.assign(country, { previousResourceGainLoss, goodsInternalConsumption, goodsExternalConsumption });
    // Taking the smaller value means that this can lower the gross income but not raise it.
    country.grossIncome = Math.min(grossIncome, incomeLeft);
  }

  sumGains(this: ResourcesProcessor, record: ResourceGainLoss, except: BreakdownField[]): number {
    let gains = 0;
    for (const field of this._resourceGainLossKeys) {
      const amount = record[field];
      if (amount > 0 && !except.includes(field)) gains += amount;
    }
    return gains;
  }

  /** Charges reinforcement and reform, which are known only after the totals, and forgives any debt. */
  settleAccounts(this: ResourcesProcessor, country: Country): void {
    for (const resourceName of ['money', 'supplies'] as const) {
      const record = breakdownOf(country, resourceName);
      // Must be stored before the next line takes the reinforcement off.
      record.totalWithoutReinforcement = record.total;
      record.total += record.lossFromTroopReinforcement;
      country[resourceName] += record.lossFromTroopReinforcement;
    }
    const manpower = breakdownOf(country, 'manpower');
    manpower.total += manpower.lossFromTroopReinforcement;
    this.distributeManpowerChangeAndRecalculate(country, manpower.lossFromTroopReinforcement);

    // Reform can still cost money, so it comes before the net income is read and before the debt
    // is cleared.
    this.processIdeologyReform(country);
    const money = breakdownOf(country, 'money');
    // The loss is negative, so subtracting it adds it back: a total of 150 after 30 for
    // reinforcement gives 180.
    country.netIncome = money.total - money.lossFromTroopReinforcement;
    country.money = detMat.max(0, country.money);
    // The units' shares are rounded, and can come to a hair more than there was.
    country.supplies = Math.max(0, country.supplies);
  }
}
