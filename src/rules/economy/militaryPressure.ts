import type { Country } from '@/simulation/countries/Country';
import { detMat } from '@/simulation/maths/detMat';
import type { Unit } from '@/simulation/units/Unit';
import { breakdownOf } from './breakdown';

const PEACETIME_DECAY = 0.99;
const NEGLIGIBLE_PRESSURE = 0.001;
/** The share of a country's units that, when in battle, counts as full commitment. */
const FULL_COMMITMENT_SHARE = 0.5;
/** The share of its army's men that, when replaced in one resource tick, counts as the worst drain. */
const FULL_MANPOWER_DRAIN_SHARE = 0.01;

/** How hard its wars press on a country, from 0 to 1 and smoothed. Computer players read it. */
export class MilitaryPressure {
  updateMilitaryPressureScore(country: Country): void {
    if (country.unitSet.size === 0 || !country.isAtWar) {
      const faded = country.militaryPressureScore * PEACETIME_DECAY;
      country.militaryPressureScore = faded < NEGLIGIBLE_PRESSURE ? 0 : faded;
      return;
    }
    const units = [...country.unitSet];
    const engaged = units.filter((unit) => unit.isFighting());
    const commitment = detMat.min(1, engaged.length / (FULL_COMMITMENT_SHARE * units.length));
    const pressure =
      0.25 * commitment +
      0.2 * getManpowerDrain(country, units) +
      0.2 * getAttrition(engaged) +
      0.25 * getSupplyDrain(country) +
      0.1 * detMat.min(1, getWorstMomentum(country));
    country.militaryPressureScore = 0.9 * country.militaryPressureScore + 0.1 * pressure;
  }
}

function getAttrition(engaged: Unit[]): number {
  if (engaged.length === 0) return 0;
  return 1 - engaged.reduce((sum, unit) => sum + unit.getStrengthFraction(), 0) / engaged.length;
}

function getManpowerDrain(country: Country, units: Unit[]): number {
  const fullStrength = units.reduce((sum, unit) => sum + unit.maxManpower, 0);
  if (fullStrength === 0) return 0;
  const replaced = detMat.abs(breakdownOf(country, 'manpower').lossFromTroopReinforcement);
  return detMat.min(1, replaced / (FULL_MANPOWER_DRAIN_SHARE * fullStrength));
}

function getSupplyDrain(country: Country): number {
  const supplies = breakdownOf(country, 'supplies');
  const handedOut = detMat.abs(supplies.lossFromTroopReinforcement);
  return detMat.min(1, handedOut / detMat.max(1, detMat.abs(supplies.total) + handedOut));
}

function getWorstMomentum(country: Country): number {
  let worst = 0;
  for (const war of country.warMap.values()) {
    const against = war.attackingCountry === country ? -war.warMomentum : war.warMomentum;
    if (against > worst) worst = against;
  }
  return worst;
}
