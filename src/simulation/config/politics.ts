/*
 * Lists the grounds on which a war can be justified, with price, build time and lifetime, and the
 * factors that each ideology applies to production, loans, units and those grounds. Both are plain
 * tables without logic, so readers must deal with the values that are left out. Reordering the
 * first table would change what stored indexes mean.
 */
import { type Ideology, ideologies } from '../kinds';

export interface CasusBelliType {
  type: string;
  /** English name, shown when the string table has no `casusBelli_` text for the type. */
  name: string;
  /**
   * Missing for `defendAlly`, as are the build time and the validity, so test `cannotBuild` before
   * calculating. As a factor on this, the Democratic 2 makes conquest cost 10000 and the Fascist
   * 0.5 makes it 2500.
   */
  baseCost?: number;
  /** Ticks. */
  baseTimeToBuild?: number;
  validForMonths?: number;
  /** Never justified, only granted. */
  cannotBuild?: boolean;
}

/** Records and orders name a type by its index. */
export const casusBelliTypes: CasusBelliType[] = [
  { type: 'conquest', name: 'Conquest', baseCost: 5000, baseTimeToBuild: 10000, validForMonths: 24 },
  { type: 'independence', name: 'Independence', baseCost: 3000, baseTimeToBuild: 20000, validForMonths: 24 },
  { type: 'retakeCore', name: 'Retake Core Provinces', baseCost: 1500, baseTimeToBuild: 3000, validForMonths: 48 },
  { type: 'defendAlly', name: 'Defend Ally', cannotBuild: true },
];

/**
 * Limits the table's keys, so a misspelt modifier fails to compile.
 */
export type IdeologyModifierKey =
  | 'goodsFactoryGain'
  | 'suppliesFactoryGain'
  | 'constructionFactoryGain'
  | 'researchLabGain'
  | 'devastationRecoveryModifier'
  | 'loanInterestRateModifier'
  | 'nonCoreProductionModifier'
  | 'casusBelliCostModifier'
  | 'unitAttackModifier'
  | 'unitCostModifier'
  | 'unitTrainTimeModifier';

/** A factor that an ideology lacks is 1. */
export const ideologyModifiers: Record<Ideology, Partial<Record<IdeologyModifierKey, number>>> = {
  [ideologies.Democratic]: {
    goodsFactoryGain: 1.05,
    suppliesFactoryGain: 0.95,
    researchLabGain: 1.1,
    devastationRecoveryModifier: 1.1,
    loanInterestRateModifier: 0.7,
    nonCoreProductionModifier: 1.05,
    casusBelliCostModifier: 2,
  },
  [ideologies.Authoritarian]: {
    constructionFactoryGain: 1.1,
    researchLabGain: 0.95,
  },
  [ideologies.Communist]: {
    goodsFactoryGain: 0.9,
    constructionFactoryGain: 1.1,
    researchLabGain: 0.9,
    casusBelliCostModifier: 0.5,
    unitAttackModifier: 0.9,
    unitCostModifier: 0.8,
    unitTrainTimeModifier: 0.7,
  },
  [ideologies.Fascist]: {
    goodsFactoryGain: 0.9,
    suppliesFactoryGain: 1.1,
    constructionFactoryGain: 1.05,
    casusBelliCostModifier: 0.5,
    unitAttackModifier: 1.05,
  },
};
