// The scenario document: what the editor writes, the library stores and the loader turns into a world.
import type { NewCountryRecord } from '../countries/countryRecord';
import type { FlagData } from '../countries/FlagData';
import type { Ideology } from '../kinds';

export interface ScenarioSettings {
  displayName?: string;
  author?: string;
  shortDescription?: string;
  longDescription?: string;
  startingYear?: number;
  /** Counts from 1. */
  startingMonth?: number;
  startingDay?: number;
  /** Countries without an aggressiveness of their own draw one around this. */
  defaultAiAggressiveness?: number;
  /** The computer players' appetite for war ramps up over this time. */
  gameStartCooldownMonths?: number;
  enableRandomCivilWars?: boolean;
  gameVersion?: string;
  scenarioVersion?: number;
  isUserScenario?: boolean;
}

export interface MapConfiguration extends ScenarioSettings {
  countries: ScenarioCountry[];
  formableCountries?: ScenarioCountry[];
  /** By the building's value, such as "port". */
  buildings?: Record<string, StartingBuilding[]>;
  alliances?: CountryPair[];
  nonAggressionPacts?: CountryPair[];
  guarantees?: DirectedRelation[];
  embargoes?: DirectedRelation[];
  puppets?: StartingPuppet[];
  wars?: StartingWar[];
  events?: EventDefinition[];
}

/** A starting country or a formable nation. Without `coreProvinceIdList`, all that a country owns is its core. */
export type ScenarioCountry = Pick<
  NewCountryRecord,
  | 'id'
  | 'name'
  | 'nameKey'
  | 'nameOverrideKey'
  | 'baseName'
  | 'adjName'
  | 'nameTemplateIndex'
  | 'landColor'
  | 'ideology'
  | 'flagData'
  | 'population'
  | 'economy'
  | 'militaryIndustry'
  | 'aiAggressiveness'
  | 'provincesIdList'
  | 'coreProvinceIdList'
  | 'money'
  | 'supplies'
  | 'construction'
  | 'techsUnlockedIdList'
> & {
  /** Replaces the army that its industry and size would give it. */
  startingLandUnits?: number;
};

/** A nation that can be proclaimed or released as a puppet. Its two province lists are the same. */
export interface FormableCountry extends ScenarioCountry {
  id: number;
  landColor: number | string;
  ideology: Ideology;
  flagData: Partial<FlagData>;
  provincesIdList: number[];
  coreProvinceIdList: number[];
}

export interface StartingBuilding {
  provinceId: number;
  level: number;
}

export interface CountryPair {
  country1: number;
  country2: number;
}

export interface DirectedRelation {
  countryTakingActionId: number;
  targetCountryId: number;
}

export interface StartingPuppet {
  masterCountryId: number;
  puppetCountryId: number;
}

export interface StartingWar {
  attackingCountryId: number;
  defendingCountryId: number;
  /** The names serve only the warning about a war that cannot start. */
  attackingCountryName?: string;
  defendingCountryName?: string;
}

/** A scripted event. It fires once at most. */
export interface EventDefinition {
  /** Its key, for `triggerEvent` and for the list of fired events; also the title of last resort. */
  name?: string;
  title?: string;
  description?: string;
  /** Keys of the string tables, preferred to the texts. */
  titleKey?: string;
  descriptionKey?: string;
  /** All must hold. An event without any never fires by itself. */
  conditions?: EventCondition[];
  effects?: EventEffect[];
  /** Put to the first target, whose answer runs in place of `effects`. */
  choices?: EventChoice[];
  /** Fires only through a `triggerEvent` effect. */
  triggeredOnly?: boolean;
  /** Every country is told; choices are ignored. */
  broadcast?: boolean;
  /** Does nothing when its target is played by a human. */
  aiOnly?: boolean;
  targetCountryId?: number;
  /** Replaces `targetCountryId` unless empty. */
  targetCountryIds?: number[];
}

export interface EventChoice {
  label?: string;
  labelKey?: string;
  /** How much computer players favour it; 1 when absent. */
  aiWeight?: number;
  effects?: EventEffect[];
  /** Only in a civil war's choice of side. */
  joinsRebels?: boolean;
}

export type VariableValue = string | number | boolean | null;

export const VARIABLE_OPERATORS = [
  'equals',
  'notEquals',
  'isSet',
  'isNotSet',
  'greaterThan',
  'greaterOrEqual',
  'lessThan',
  'lessOrEqual',
] as const;

export type VariableOperator = (typeof VARIABLE_OPERATORS)[number];

export type EventConditionType =
  | 'dateAtLeast'
  | 'countryExists'
  | 'countryDoesNotExist'
  | 'countryIsAtWarWith'
  | 'countryIsNotAtWarWith'
  | 'countryIsAtWar'
  | 'countryIsNotAtWar'
  | 'countryHasNoAllies'
  | 'countryIsAlliedWith'
  | 'countryHasIdeology'
  | 'countryOwnsProvince'
  | 'countryDoesNotOwnProvince'
  | 'countryProvinceCountAtLeast'
  | 'countryIsPuppet'
  | 'checkVariable';

/** Which fields a type reads is listed in its row of the table of conditions. */
export interface EventCondition {
  type: EventConditionType;
  countryId?: number;
  targetCountryId?: number;
  provinceId?: number;
  ideology?: Ideology;
  count?: number;
  /** The month counts from 1. */
  date?: { year: number; month: number; day?: number };
  /** The tick of `date`, worked out at load. */
  _tickThreshold?: number;
  variableName?: string;
  operator?: VariableOperator;
  value?: VariableValue;
}

export type EventEffectType =
  | 'addCasusBelli'
  | 'resetRelationsWithCountry'
  | 'setNextInvasionTarget'
  | 'setVariable'
  | 'triggerEvent'
  | 'annexCountry'
  | 'annexCountryWithCores'
  | 'annexCountryWithCoresAndMilitary'
  | 'makePuppet'
  | 'transferPuppet'
  | 'releasePuppet'
  | 'removeAlliance'
  | 'removeGuarantee'
  | 'addGuarantee'
  | 'addDevastationToCountry'
  | 'removeDevastationFromCountry'
  | 'setAiAggressiveness'
  | 'startCivilWar'
  | 'startCustomCivilWar'
  | 'gainProvincesAndCores'
  | 'gainProvinces'
  | 'declareWar'
  | 'makePeace'
  | 'changeIdeology'
  | 'addResources'
  | 'addBuilding'
  | 'addUnits'
  | 'formAlliance'
  | 'addNonAggressionPact'
  | 'addEmbargo'
  | 'removeEmbargo';

/** Which fields a type reads is listed in its row of the table of effects. */
export interface EventEffect {
  type: EventEffectType;
  countryId?: number;
  targetCountryId?: number;
  /** A capitulated country that rises as the rebels. */
  rebelCountryId?: number;
  provinceId?: number;
  provinceIds?: number[];
  casusBelliIndex?: number;
  variableName?: string;
  value?: VariableValue;
  eventName?: string;
  /** Resources in the units that the player sees; devastation from 0 to 1. */
  amount?: number;
  resource?: string;
  ideology?: Ideology;
  supportPercentage?: number;
  /** The name of the rebels. */
  displayName?: string;
  flagData?: Partial<FlagData>;
  buildingType?: string;
  level?: number;
  unitCount?: number;
}
