/*
 * Flattens a live country into a record of ids, pairs and plain values, and derives from that the
 * type of what a country can be built from. CountryRecord is inferred from the writer's result,
 * and NewCountryRecord makes its fields optional, so a key added to the writer becomes acceptable
 * as input without a second declaration. It is restored only if the building code also reads it,
 * as buildCountry does for its share. Flag, loans, gameplay statistics and mod data are passed on
 * without a copy here, so a record should be serialised or cloned before the country changes
 * further.
 */
import { hasEntries, idsOf } from '../foundations/values';
import type { Country } from './Country';
import type { FlagData } from './FlagData';

/** A country written down: ids in place of references, maps as lists of pairs. */
export type CountryRecord = ReturnType<typeof writeCountryRecord>;

/** What a country is built from: a saved record, or as little as a name. */
export interface NewCountryRecord extends Partial<Omit<CountryRecord, 'landColor' | 'flagData' | 'aiAggressiveness'>> {
  /**
   * The one required field. The rest may be missing, and buildCountry falls back to a default, a
   * draw or a calculation for those it reads.
   */
  name: string;
  /** A colour number, or hexadecimal text such as "#aa3300". */
  landColor?: number | string;
  /**
   * Partial, in the form that createFlagData accepts: given only a firstColor of 0, that function
   * returns a black base and null for the other seven fields. Like landColor and aiAggressiveness,
   * this field is omitted from the inherited type and declared anew, because an interface may
   * narrow an inherited property but not widen it.
   */
  flagData?: Partial<FlagData> | null;
  /** Drawn around the scenario's default when absent. */
  aiAggressiveness?: number | null;
  /** In millions. */
  population?: number;
  /** Scales the starting money. */
  economy?: number;
  /** Scales the starting military supplies. */
  militaryIndustry?: number;
}

/** The state hash is taken over this record's text, so the order of its keys is part of the format. */
export function writeCountryRecord(country: Country) {
  // Taking scienceNeededForNewTech out here keeps it from both the text and the CountryRecord
  // type. The remaining modifiers are spread below in the order in which getTechDerivedModifiers
  // lists them, so reordering them there changes the hash as well.
  const { scienceNeededForNewTech: _recomputed, ...modifiers } = country.getTechDerivedModifiers();
  // Maps and sets are written in insertion order, so equal contents added in a different order
  // give different text. A map from 7 to 2 becomes [[7, 2]], which the Map constructor turns back
  // when the country is built. The modifiers come after the named keys, so one with the same name
  // would overwrite the value but keep the earlier position. The keys modResources and modData
  // appear only when they have entries; spreading false adds nothing.
  return {
    id: country.id,
    name: country.name,
    aiName: country.aiName,
    nameKey: country.nameKey,
    nameOverrideKey: country.nameOverrideKey,
    baseName: country.baseName,
    adjName: country.adjName,
    nameTemplateIndex: country.nameTemplateIndex,
    isRebel: country.isRebel,
    landColor: country.landColor,
    flagData: country.flagData,
    ideology: country.ideology,
    provincesIdList: idsOf(country.provinceSet),
    coreProvinceIdList: idsOf(country.coreProvinceSet),
    unitList: idsOf(country.unitSet),
    buildItemQueueList: [...country.buildItemQueue],
    casusBelliQueueList: [...country.casusBelliQueue],
    casusBelliMapList: [...country.casusBelliMap],
    countryRelationsTickerList: [...country.countryRelationsTickerMap],
    diplomaticActionHistoryList: [...country.diplomaticActionHistory],
    startingCoreProvinceIdList: [...country.startingCoreProvinceIdSet],
    formedFromFormableId: country.formedFromFormableId,
    maxProvincesCount: country.maxProvincesCount,
    countriesAlliedWithIdList: idsOf(country.countriesAlliedWithSet),
    nonAggressionPactList: [...country.nonAggressionPactMap],
    countriesAtWarWithIdList: idsOf(country.countriesAtWarWithSet),
    countriesGuaranteeingIdList: idsOf(country.countriesGuaranteeingSet),
    countriesGuaranteeingThisCountryIdList: idsOf(country.countriesGuaranteeingThisCountrySet),
    countriesEmbargoingIdList: idsOf(country.countriesEmbargoingSet),
    puppetMasterCountryId: country.puppetMasterCountry?.id ?? null,
    puppetCountryIdList: idsOf(country.puppetCountriesSet),
    developmentFactoriesBuiltCount: country.developmentFactoriesBuiltCount,
    techsUnlockedIdList: [...country.techsUnlockedIdSet],
    rolledTechsForSelectionIds: idsOf(country.rolledTechsForSelection),
    techRerollCost: country.techRerollCost,
    money: country.money,
    manpower: country.manpower,
    recruitablePopulation: country.recruitablePopulation,
    supplies: country.supplies,
    goods: country.goods,
    construction: country.construction,
    science: country.science,
    nuclearFuel: country.nuclearFuel,
    marketAccessBase: country.marketAccessBase,
    grossIncome: country.grossIncome,
    netIncome: country.netIncome,
    previousTotalSupplyDeficitForFullReinforcement: country.previousTotalSupplyDeficitForFullReinforcement,
    totalSupplyDeficitForFullReinforcement: country.totalSupplyDeficitForFullReinforcement,
    previousResourceGainLoss: country.previousResourceGainLoss,
    loans: country.loans,
    maxLoanCount: country.maxLoanCount,
    ideologyReform: country.ideologyReform,
    mobilisationSpeedIndex: country.mobilisationSpeedIndex,
    mobilisationProductionModifier: country.mobilisationProductionModifier,
    _nuclearReactorCount: country._nuclearReactorCount,
    _atomicBombCount: country._atomicBombCount,
    _isHuman: country._isHuman,
    aiAggressiveness: country.aiAggressiveness,
    declaredWarsCount: country.declaredWarsCount,
    goodsInternalConsumption: country.goodsInternalConsumption,
    goodsExternalConsumption: country.goodsExternalConsumption,
    stats: { ...country.stats },
    airportProvinceIdList: idsOf(country.airportProvinceSet),
    portProvinceIdList: idsOf(country.portProvinceSet),
    visibleProvincesIdList: idsOf(country.visibleProvincesSet),
    provincesNeedingVisibilityRecalculationIdList: idsOf(country.provincesNeedingVisibilityRecalculation),
    diplomaticProposalsMapArray: [...country.diplomaticProposalsMap],
    storyEventsMapArray: [...country.storyEventsMap],
    lastDiplomaticActionTimesArray: [...country.lastDiplomaticActionTimes],
    volunteersSentMapList: [...country.volunteersSentMap],
    volunteersReceivedMapList: [...country.volunteersReceivedMap],
    gameplayStats: country.gameplayStats,
    militaryPressureScore: country.militaryPressureScore,
    isCapitulated: country.isCapitulated,
    formerAllyIds: [...country.formerAllyIds],
    formerWarEnemyIds: [...country.formerWarEnemyIds],
    formerGuaranteeingIds: [...country.formerGuaranteeingIds],
    formerGuaranteedByIds: [...country.formerGuaranteedByIds],
    formerRelationsTickerList: [...country.formerRelationsTicker],
    ...modifiers,
    provincesWithinAircraftRangeIdList: idsOf(country.provincesWithinAircraftRangeSet),
    provincesWithinNavalRangeIdList: idsOf(country.provincesWithinNavalRangeSet),
    ...(hasEntries(country.modResources) && { modResources: { ...country.modResources } }),
    ...(hasEntries(country.modData) && { modData: country.modData }),
  };
}
