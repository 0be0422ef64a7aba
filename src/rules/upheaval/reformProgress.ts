/*
 * Advances a running ideology reform by one resource tick and completes it when its time is full.
 * Each step works out the speed afresh from devastation and neighbours, charges the country, then
 * adds the progress. The results are written into the reform itself, where a civil war that cuts
 * it short finds how far it had come.
 */
import { gameConfig } from '@/simulation/config/gameConfig';
import type { Country } from '@/simulation/countries/Country';
import type { Ideology } from '@/simulation/kinds';
import { asLoss, breakdownOf } from '../economy/breakdown';
import type { ResourcesProcessor } from '../economy/ResourcesProcessor';
import { getReformCost, getReformSpeed } from './reformPace';

/** The progress and running cost of an ideology reform. Misery and like-minded neighbours speed it up. */
export class ReformProgress {
  processIdeologyReform(this: ResourcesProcessor, country: Country): void {
    const reform = country.ideologyReform;
    if (!reform) return;
    const game = this.gameProcessor;
    const devastation = game.globalAi.getCountryAverageDevastation(country.id);
    const pressure = this.getNeighborIdeologyPressure(country, reform.targetIdeology);
    Object.assign(reform, getReformSpeed(devastation, pressure));
    reform.moneyCostPerTick = chargeForReform(country);
    // A multiplier of 1.5 counts one interval as one and a half, so the reform takes two thirds of
    // the time.
    reform.ticksElapsed += reform.speedMultiplier * gameConfig.resupplyTickInterval;
    if (reform.ticksElapsed < reform.totalTicks) return;
    // Cleared here because changeCountryIdeology leaves a running reform in place.
    country.ideologyReform = null;
    game.changeCountryIdeology(country, reform.targetIdeology, reform.pendingFlagData);
  }

  /** The share of the neighbours' provinces that is ruled by the given ideology. */
  getNeighborIdeologyPressure(this: ResourcesProcessor, country: Country, ideology: Ideology): number {
    const game = this.gameProcessor;
    let all = 0;
    let matching = 0;
    for (const other of game.COUNTRIES) {
      // Only countries at distance 0 count as neighbours.
      if (other === country || game.globalAi.getCountryDistance(country.id, other.id) !== 0) continue;
      all += other.provinceSet.size;
      if (other.ideology === ideology) matching += other.provinceSet.size;
    }
    // Dividing 0 by 0 would give NaN, and as NaN is not below totalTicks the reform would finish
    // at once.
    return all === 0 ? 0 : matching / all;
  }
}

function chargeForReform(country: Country): number {
  const cost = getReformCost(country.grossIncome);
  const record = breakdownOf(country, 'money');
  record.lossFromIdeologyReform = asLoss(cost);
  record.total -= cost;
  country.money -= cost;
  return cost;
}
