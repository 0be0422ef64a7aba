// What a province makes. The tick books it and the build preview foretells it, both from here.
import { gameConfig } from '../config/gameConfig';
import type { SimpleGainableResource } from '../config/resources';
import type { Country } from '../countries/Country';
import { detMat } from '../maths/detMat';
import type { Province } from './Province';

/** How much of a province's population counts for its owner. */
export function getPopulationWeight(province: Province, country: Country): number {
  return province.coreCountryIdSet.has(country.id) ? 1 : gameConfig.nonCoreProvincePopulationMod;
}

/** What so many levels of its building add to a resource each resource tick, where nothing is lost. */
export function getBuildingOutput({ factoryGain }: SimpleGainableResource, level: number, productionMod: number) {
  return level >= 1 ? detMat.pow(level, gameConfig.buildingConcentrationFactor) * factoryGain * productionMod : 0;
}

/** The share of its output that devastation and mobilisation leave a province. */
export function getYield({ devastation }: Province, mobilisationLoss: number, populationWeight: number): number {
  return (1 - devastation) * (1 - mobilisationLoss * populationWeight);
}

/** The share of its buildings' upkeep that a province costs: what is damaged costs less. */
export function getUpkeepShare({ devastation }: Province): number {
  return 1 - devastation * gameConfig.devastationFactoryUpkeepModifier;
}
