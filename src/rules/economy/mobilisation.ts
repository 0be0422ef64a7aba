/*
 * Moves people between the recruitable population and the manpower of provinces, and derives the
 * country's totals and its production penalty from them. Setting a speed only stores it and
 * devastates the land; men move when mobilisation is next applied. Both methods that change
 * provinces finish by summing them again, so a figure written straight to the country's manpower
 * is lost at the next sum.
 */
import { gameConfig } from '@/simulation/config/gameConfig';
import type { Country } from '@/simulation/countries/Country';
import { detMat } from '@/simulation/maths/detMat';
import type { ActionOf } from '@/simulation/orders/actions';
import { getPopulationWeight } from '@/simulation/provinces/output';
import type { Province } from '@/simulation/provinces/Province';
import { devastateCountry } from '../devastation';
import { breakdownOf } from './breakdown';
import type { ResourcesProcessor } from './ResourcesProcessor';

/** Turns population into manpower. The men live in the provinces; a country's figures are only their sums. */
export class Mobilisation {
  processSetMobilisationSpeed(this: ResourcesProcessor, action: ActionOf<'SET_MOBILISATION_SPEED'>): void {
    const country = this.gameProcessor.COUNTRIES.get(action.countryTakingActionId);
    const index = action.mobilisationSpeedIndex;
    // A missing, fractional or out-of-table index leaves both the speed and the land untouched.
    if (!country || !Number.isInteger(index) || !gameConfig.mobilisationSpeeds[index]) return;
    const stepsRaised = index - country.mobilisationSpeedIndex;
    // The steps are counted from the old index, so this must come before the new one is stored.
    // Lowering the speed gives a negative amount.
    devastateCountry(country, stepsRaised * gameConfig.mobilisationStepDevastationGain);
    country.mobilisationSpeedIndex = index;
  }

  applyMobilisationAndRecalculate(country: Country): void {
    if (country.provinceSet.size === 0) return;
    const speed = gameConfig.mobilisationSpeeds[country.mobilisationSpeedIndex]?.speed ?? 0;
    let gain = 0;
    let weightedBasePopulation = 0;
    for (const province of country.provinceSet) {
      const weight = getPopulationWeight(province, country);
      const calledUp = getMenCalledUp(province, weight, speed);
      // The same number leaves one pool and enters the other, so their sum stays constant. A
      // negative number sends men home.
      province.recruitablePopulation -= calledUp;
      province.manpower += calledUp;
      gain += calledUp;
      weightedBasePopulation += province.basePopulation * weight;
    }
    if (gain !== 0) {
      const record = breakdownOf(country, 'manpower');
      record.gainFromMobilisation = gain;
      record.total += gain;
    }
    sumPopulation(country);
    country.weightedBasePopulation = weightedBasePopulation;
    // Reads the recruitable total and the weighted base population from the country, so both must
    // be up to date by now.
    country.mobilisationProductionModifier = getProductionModifier(country);
  }

  /** Spreads a gain or loss of men over the provinces, in proportion to the men that each holds. */
  distributeManpowerChangeAndRecalculate(country: Country, change: number): void {
    const provinces = country.provinceSet;
    if (change === 0 || provinces.size === 0) return;
    let total = 0;
    for (const province of provinces) total += province.manpower;
    for (const province of provinces) {
      // The total is fixed before the loop, so earlier provinces do not distort later shares. With
      // 300 and 100 men, a loss of 200 takes 150 and 50. A loss beyond the total stops at 0 and
      // the excess is dropped.
      const share = total === 0 ? change / provinces.size : (change * province.manpower) / total;
      province.manpower = detMat.max(0, province.manpower + share);
    }
    sumPopulation(country);
  }
}

/** Negative while demobilising. */
function getMenCalledUp(province: Province, weight: number, speed: number): number {
  // The weight slows the call-up, but demobilising ignores it: at 1 %, 4000 of 400,000 men go home
  // from any province.
  if (speed > 0) return province.recruitablePopulation > 0 ? province.recruitablePopulation * weight * speed : 0;
  return province.manpower > 0 ? -(province.manpower * detMat.abs(speed)) : 0;
}

function sumPopulation(country: Country): void {
  let manpower = 0;
  let recruitable = 0;
  for (const province of country.provinceSet) {
    manpower += province.manpower;
    // Only the recruitable people are weighted; men already called up count in full.
    recruitable += province.recruitablePopulation * getPopulationWeight(province, country);
  }
  country.manpower = manpower;
  country.recruitablePopulation = recruitable;
}

function getProductionModifier(country: Country): number {
  if (country.weightedBasePopulation <= 0) return 1;
  // Both figures carry the same province weights, so the ratio compares like with like. With
  // 724,800 recruitable out of 1,200,000, the mobilised share is 0.396.
  const mobilised = 1 - country.recruitablePopulation / country.weightedBasePopulation;
  const penalty =
    (mobilised - gameConfig.mobilisationProductionPenaltyThreshold) * gameConfig.mobilisationProductionPenaltyScale;
  // A share below the threshold gives a negative penalty, which the clamp turns into none, so
  // production never rises above 1.
  return 1 - detMat.clamp(penalty, 0, gameConfig.mobilisationProductionPenaltyMax);
}
