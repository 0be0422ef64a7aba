// How its ideology, and then its technologies, change a country's prices, output and combat values.

import { gameConfig } from '../config/gameConfig';
import type { IdeologyModifierKey } from '../config/politics';
import { isIdeology } from '../kinds';
import { detMat } from '../maths/detMat';
import type { Country } from './Country';

const FACTORY_MODIFIERS = new Map<string | null, IdeologyModifierKey>([
  ['goodsFactory', 'goodsFactoryGain'],
  ['suppliesFactory', 'suppliesFactoryGain'],
  ['constructionFactory', 'constructionFactoryGain'],
  ['researchLab', 'researchLabGain'],
]);

export function getIdeologyModifier(ideology: number | undefined, key: IdeologyModifierKey): number {
  return (isIdeology(ideology) ? gameConfig.ideologyModifiers[ideology][key] : undefined) ?? 1;
}

/** Apply it once, to fresh copies of the tables: the factors compound. */
export function applyIdeologyModifiers(country: Country): void {
  const factor = (key: IdeologyModifierKey) => getIdeologyModifier(country.ideology, key);
  country.ideologyNonCoreProductionModifier = factor('nonCoreProductionModifier');
  country.ideologyDevastationRecoveryModifier = factor('devastationRecoveryModifier');
  country.loanInterestRate *= factor('loanInterestRateModifier');

  for (const item of country.buildableItems) {
    if (item.type !== 'unit') continue;
    if (item.cost) item.cost = detMat.round(item.cost * factor('unitCostModifier'));
    if (item.supplyCost) item.supplyCost = detMat.round(item.supplyCost * factor('unitCostModifier'));
    if (item.timeToBuildMonths) item.timeToBuildMonths *= factor('unitTrainTimeModifier');
  }
  for (const values of Object.values(country.unitAttackModifiers)) {
    values.landAttack *= factor('unitAttackModifier');
    values.airAttack *= factor('unitAttackModifier');
    values.waterAttack *= factor('unitAttackModifier');
  }
  for (const row of country.simpleGainableResources) {
    const key = FACTORY_MODIFIERS.get(row.factoryBuilding);
    if (key) row.factoryGain *= factor(key);
  }
  country.economyConfigVersion++;
}

/** Ideology first, then the technologies in the order in which they were unlocked. */
export function applyIdeologyAndTechnologies(country: Country): void {
  const { techProcessor } = country.gameProcessor;
  applyIdeologyModifiers(country);
  for (const id of country.techsUnlockedIdSet) techProcessor.applyTechToCountry(country, techProcessor.getTech(id));
}

/** Derives every modifier afresh, as after a change of ideology. */
export function resetAndReapplyAllModifiers(country: Country): void {
  overwriteRows(country.buildableItems, gameConfig.buildableItems);
  overwriteRows(country.simpleGainableResources, gameConfig.simpleGainableResources);
  country.unitAttackModifiers = structuredClone(gameConfig.unitAttackModifiers);
  country.resetTechDerivedModifiers();
  applyIdeologyAndTechnologies(country);
  for (const unit of country.unitSet) unit.refreshOwnerDerivedStats();
  country.gameProcessor.buildProcessor.recalculateDevelopmentFactoryCost(country);
}

/** In place, because units and computer players hold on to the country's rows. */
function overwriteRows<Row extends object>(rows: Row[], defaults: readonly Row[]): void {
  for (const [index, row] of rows.entries()) Object.assign(row, defaults[index]);
}
