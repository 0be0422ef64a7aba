import { gameConfig } from '@/simulation/config/gameConfig';
import type { Country } from '@/simulation/countries/Country';
import { highestFirst, lowestFirst } from '@/simulation/foundations/ordering';
import { detMat } from '@/simulation/maths/detMat';
import type { Province } from '@/simulation/provinces/Province';
import { modPresence } from '@/simulation/registries';
import type { Unit } from '@/simulation/units/Unit';
import type { Weighted } from '../quotas';
import type { AirUnitsAi } from './AirUnitsAi';

/** Provinces with how much aircraft are wanted there; always more than 0. */
export type InfluenceList = Weighted<Province>[];

/** Where fighters and bombers are wanted. Aircraft that are somewhere already are a reason to stay. */
export class AirTargets {
  computeInfluenceMaps(this: AirUnitsAi, aircraft: readonly Unit[]): InfluenceList {
    const { country, visibleProvincesSet } = this;
    const present = new Set(aircraft.map((unit) => unit.currentProvince));
    const homeFactor = getHomeDefenceFactor(country);
    const targets: InfluenceList = [];
    for (const province of country.provincesWithinAircraftRangeSet) {
      if (!isFighterConcern(this, province.ownerCountry) || !visibleProvincesSet.has(province)) continue;
      const need = rateForFighters(this, province) * (province.ownerCountry === country ? homeFactor : 1);
      if (need > 0) targets.push([province, present.has(province) ? need + this.airUnitPresenceInfluenceBonus : need]);
    }
    return targets;
  }

  /** Industry is known from the map; its defences only where they can be seen. */
  addEnemyIndustryBomberTargets(this: AirUnitsAi, bombers: readonly Unit[]): InfluenceList {
    if (this.enemyCountriesSet.size === 0) return [];
    const range = this.country.provincesWithinAircraftRangeSet;
    const present = new Set(bombers.map((unit) => unit.currentProvince));
    const enemies = this.focusCountry ? [this.focusCountry] : [...this.enemyCountriesSet];
    const targets: InfluenceList = [];
    for (const [enemy, weight] of this.getBomberTargetCountryWeights(enemies)) {
      for (const province of enemy.provinceSet) {
        const worth = range.has(province) ? rateForBombers(this, province) : 0;
        if (worth <= 0) continue;
        const influence = worth * weight;
        const staying = influence * gameConfig.aiBomberTargetStickiness + 2 * this.airUnitPresenceInfluenceBonus;
        targets.push([province, present.has(province) ? staying : influence]);
      }
    }
    return targets;
  }

  /** Neighbours rank first, then the strong; each rank weighs less than the one before. In the order given. */
  getBomberTargetCountryWeights(this: AirUnitsAi, enemies: readonly Country[]): Weighted<Country>[] {
    const byId = lowestFirst(enemies, (enemy) => enemy.id);
    const byPower = highestFirst(byId, (enemy) => enemy.stats.countryPowerScore);
    const ranking = highestFirst(byPower, (enemy) => (this.ai.neighbourSet?.has(enemy) ? 1 : 0));
    const falloff = gameConfig.aiBomberTargetCountryRankFalloff;
    return enemies.map((enemy) => [enemy, detMat.pow(falloff, ranking.indexOf(enemy))]);
  }
}

/** A country that is running out of supplies guards its own factories. */
function getHomeDefenceFactor({ stats }: Country): number {
  if (stats.supplyAmount < 0.1) return 6;
  return stats.supplyAmount < 0.2 ? 3 : 1;
}

function isFighterConcern({ country, focusCountry, enemyCountriesSet }: AirUnitsAi, owner: Country | null): boolean {
  if (focusCountry) return owner === focusCountry;
  if (owner === country) return true;
  return enemyCountriesSet.size > 0 && (owner === null || enemyCountriesSet.has(owner));
}

function rateForFighters(air: AirUnitsAi, province: Province): number {
  const industry = air.getOwnIndustryDefenceFactor(province);
  // Most provinces are empty, and all the other factors come from units and battles, unless a mod has its own.
  if (province.unitSet.size === 0 && province.battleSet.size === 0 && !modPresence.isAnyEnabled) return industry;
  return (
    industry +
    air.getEnemyLandTroopsFactor(province) +
    air.getTroopsInWaterFactor(province) +
    air.getDefendFriendlyAirUnitsFactor(province) +
    air.getEnemyAirDefencesFactor(province)
  );
}

function rateForBombers(air: AirUnitsAi, province: Province): number {
  const defences = air.visibleProvincesSet.has(province) ? air.getEnemyAirDefencesFactor(province) : 0;
  return air.getEnemyIndustryAttackFactor(province) + defences;
}
