// Plain copies of countries for the screens. Money is in hundredths, as the simulation holds it.
import type { AttackModifiers } from '@/simulation/config/combatValues';
import type { SimpleGainableResource } from '@/simulation/config/resources';
import type { FlagData } from '@/simulation/countries/FlagData';
import type { CasusBelli, CountryStats, IdeologyReform, Loan } from '@/simulation/countries/holdings';
import type { Ideology } from '@/simulation/kinds';

/** Enough to show a flag and a coloured name. Rebels who have not risen yet have no id. */
export interface CountryLook {
  id?: number;
  name: string;
  playerName?: string | null;
  landColor: number;
  flagData: FlagData;
}

export interface CountryUiData extends CountryLook {
  id: number;
  /** The connected player who holds the country; always null in single player. */
  playerName: string | null;
}

export interface CasusBelliProgress {
  casusBelliIndex: number;
  /** Ticks still to go. */
  timeToBuild: number;
  totalTimeToBuild: number;
  /** Per cent. */
  progress: number;
}

/** How the own country stands with another. */
export interface RelationToOwnCountry {
  nonAggressionPactStartTick: number | null;
  warStartTick: number | null;
  peaceSignedTick: number | null;
  /** Indexes into `casusBelliTypes` that the own country could start to justify now. */
  availableCasusBelli: number[];
  casusBelliInProgress: CasusBelliProgress | null;
  completedCasusBelli: CasusBelli[];
}

export interface CountryRelationLists {
  /** Without its puppets and its master. */
  countriesAlliedWith: CountryUiData[];
  countriesNonAggressionPactWith: CountryUiData[];
  countriesAtWarWith: CountryUiData[];
  countriesGuaranteeing: CountryUiData[];
  countriesEmbargoing: CountryUiData[];
  countriesGuaranteeingThisCountry: CountryUiData[];
  countriesWithCasusBelliAgainst: CountryUiData[];
  /** Volunteers are a secret between sender and receiver. */
  countriesSendingVolunteersTo: CountryUiData[];
  countriesReceivingVolunteersFrom: CountryUiData[];
  puppetMaster: CountryUiData | null;
  puppetCountries: CountryUiData[];
}

export interface CountryEconomyData {
  ideology: Ideology;
  unitAttackModifiers: Record<string, AttackModifiers>;
  money: number;
  netIncome: number;
  construction: number;
  supplies: number;
  manpower: number;
  nuclearFuel: number;
  loans: Loan[];
  maxLoanCount: number;
  /** Whole per cent of output lost in provinces that are not cores. */
  effectiveNonCorePenaltyPercent: number;
}

export interface RatedRelation {
  countryId: number;
  countryName: string;
  totalRelations: number;
}

/** What the computer players think; there only while `gameConfig.aiDebug` is on. */
export interface CountryDebugStats {
  stats: CountryStats;
  worldTension: number;
  militaryPressureScore: number;
  dramaScore: number;
  aggressivenessMultiplier: number;
  /** Positive where the country is winning. */
  warMomentums: { countryName: string; momentum: number }[];
  totalWarMomentum: number;
  bestRelations: RatedRelation[];
  worstRelations: RatedRelation[];
}

export interface FullCountryUiData
  extends CountryUiData,
    CountryEconomyData,
    CountryRelationLists,
    RelationToOwnCountry,
    Partial<CountryDebugStats> {
  aiName: string;
  isHuman: boolean;
}

/** The figures of the own country that follow the game from tick to tick. */
export interface OwnCountryUiUpdate extends CountryEconomyData {
  grossIncome: number;
  loanInterestRate: number;
  marketAccess: number;
  simpleGainableResources: SimpleGainableResource[];
  modResources: Record<string, number>;
  unitCount: number;
  landUnitCount: number;
  worldTension: number;
  ideologyReform: IdeologyReform | null;
  mobilisationSpeedIndex: number;
  mobilisationProductionModifier: number;
  recruitablePopulation: number;
  weightedBasePopulation: number;
  goodsExportAmount: number;
  provinceCount: number;
  puppetProvinceCount: number;
  puppetCountryIdList: number[];
}

/** Its relation lists are those of the moment the country was taken; the store's id lists are current. */
export type OwnCountryData = FullCountryUiData & OwnCountryUiUpdate;

/** A nation that the own country could proclaim, or release as a puppet. */
export interface FormableNationRow {
  id: number;
  name: string;
  baseName: string;
  adjName: string;
  landColor: number;
  ideology: Ideology;
  flagData: FlagData;
  provincesIdList: number[];
  missingProvinceIds: number[];
  /** Of those that have a name. */
  missingProvinceNames: string[];
  formableProvincesNeeded: number;
  puppetSizeNeeded: number;
  ideologyMismatch: boolean;
  /** The order would be accepted now. */
  enabled: boolean;
}
