// How a country is filled from its record. The order of the steps is binding: two of them draw from the game's
// generator, and the modifiers need everything before them.
import { gameConfig } from '../config/gameConfig';
import { detMat } from '../maths/detMat';
import { ProvinceRange } from '../ranges/ProvinceRange';
import { modResourceRegistry } from '../registries';
import type { Country } from './Country';
import type { NewCountryRecord } from './countryRecord';
import { applyIdeologyAndTechnologies } from './ideologyModifiers';
import { createUnitModelSprites } from './unitModelSprites';

/** Drawn aggressiveness lies within half of this share of the scenario's default, either way. */
const AGGRESSIVENESS_SPREAD = 0.2;
/**
 * This is an id, not a position: readBooks searches the configured speeds for it and stores the
 * index it finds.
 */
const STARTING_MOBILISATION_ID = 2;
const STARTING_MONEY = { base: 5000, perEconomy: 400, perEconomyLuck: 150, perProvince: 100 };
const STARTING_SUPPLIES = { perIndustry: 80, maxPerProvince: 300 };
const STARTING_CONSTRUCTION_PER_PROVINCE = 20;

/** Numbers that are taken over as they stand, and keep the country's default when the record lacks them. */
const PLAIN_NUMBERS = [
  'declaredWarsCount',
  'recruitablePopulation',
  'manpower',
  'goods',
  'science',
  'nuclearFuel',
  'marketAccessBase',
  'maxLoanCount',
  'mobilisationProductionModifier',
  'grossIncome',
  'netIncome',
  'previousTotalSupplyDeficitForFullReinforcement',
  'totalSupplyDeficitForFullReinforcement',
  'goodsInternalConsumption',
  'goodsExternalConsumption',
  'militaryPressureScore',
  'developmentFactoriesBuiltCount',
] as const;

/**
 * Fills the country in place. Where the record is silent, cores, stockpiles and the reroll cost
 * are worked out from provinceSet, so takeProvinces must run before them, and deriveRanges relies
 * on the ranges that readPresence has set. None of the steps reads record.name, so country.name
 * must already be set when this is called.
 */
export function buildCountry(country: Country, record: NewCountryRecord): void {
  // A recorded value, even 0, skips the draw and leaves the generator where it was. Drawing
  // regardless would shift every later random number of the game.
  country.aiAggressiveness = record.aiAggressiveness ?? drawAggressiveness(country);
  takeProvinces(country, record);
  claimCores(country, record);
  readPresence(country, record);
  readRelations(country, record);
  readStockpiles(country, record);
  readBooks(country, record);
  // The reset has to precede applyIdeologyAndTechnologies; after it, it would wipe out what that
  // step had just applied.
  country.resetTechDerivedModifiers();
  country.gameProcessor.buildProcessor.recalculateDevelopmentFactoryCost(country);
  readTechnologies(country, record);
  applyIdeologyAndTechnologies(country);
  deriveRanges(country, record);
  country.unitModelSprites = createUnitModelSprites(country.name);
}

/**
 * With a default of 2 and a draw of 0.75 the result is 2 + 0.2 * 0.25 * 2 = 2.1. The spread scales
 * with the default, so a default of 0 gives 0.
 */
function drawAggressiveness({ gameProcessor: game }: Country): number {
  const usual = game.defaultAiAggressiveness;
  return detMat.max(0, usual + AGGRESSIVENESS_SPREAD * (game.random.quick() - 0.5) * usual);
}

function takeProvinces(country: Country, record: NewCountryRecord): void {
  for (const province of country.gameProcessor.findProvinces(record.provincesIdList)) {
    if (!province.isPassableLand) continue;
    // A province has one owner, so it leaves the former owner's set before ownerCountry is
    // overwritten; afterwards that owner could no longer be reached from here. Countries built
    // later therefore take provinces from those built earlier when their lists overlap.
    province.ownerCountry?.provinceSet.delete(province);
    country.provinceSet.add(province);
    province.ownerCountry = country;
  }
  // Counted after the loop, so the default covers just the passable provinces that were really
  // taken.
  country.maxProvincesCount = record.maxProvincesCount ?? country.provinceSet.size;
}

/** An absent list of cores means everything owned; an empty one means none. */
function claimCores(country: Country, record: NewCountryRecord): void {
  const listed = record.coreProvinceIdList;
  for (const province of listed ? country.gameProcessor.findProvinces(listed) : country.provinceSet) {
    country.addCoreProvince(province);
  }
  // The fallback reads coreProvinceSet, so it must follow the loop that claims the cores. An empty
  // recorded list is kept as empty and does not fall back.
  country.startingCoreProvinceIdSet = new Set(
    record.startingCoreProvinceIdList ?? Array.from(country.coreProvinceSet, (province) => province.id),
  );
}

function readPresence(country: Country, record: NewCountryRecord): void {
  const game = country.gameProcessor;
  const provinces = (ids?: number[]) => new Set(game.findProvinces(ids));
  // The two ranges are ProvinceRange objects sized by the game's mask word count, unlike the plain
  // sets around them; deriveRanges may still replace or extend what they hold.
  const range = (ids?: number[]) => new ProvinceRange(game.findProvinces(ids), game.provinceMaskWordCount);
  country.airportProvinceSet = provinces(record.airportProvinceIdList);
  country.portProvinceSet = provinces(record.portProvinceIdList);
  country.provincesWithinAircraftRangeSet = range(record.provincesWithinAircraftRangeIdList);
  country.provincesWithinNavalRangeSet = range(record.provincesWithinNavalRangeIdList);
  country.visibleProvincesSet = provinces(record.visibleProvincesIdList);
  country.provincesNeedingVisibilityRecalculation = provinces(record.provincesNeedingVisibilityRecalculationIdList);
}

/** Links to other countries and to units are left to `rebuildWorld`: those may not exist yet. */
function readRelations(country: Country, record: NewCountryRecord): void {
  // Each list of pairs becomes a map again, and an absent list gives an empty one. If a key occurs
  // twice, the later pair wins. Only the map is new: objects held as values are still those of the
  // record.
  country.casusBelliQueue = new Map(record.casusBelliQueueList);
  country.casusBelliMap = new Map(record.casusBelliMapList);
  country.nonAggressionPactMap = new Map(record.nonAggressionPactList);
  country.volunteersSentMap = new Map(record.volunteersSentMapList);
  country.volunteersReceivedMap = new Map(record.volunteersReceivedMapList);
  country.countryRelationsTickerMap = new Map(record.countryRelationsTickerList);
  country.diplomaticActionHistory = new Map(record.diplomaticActionHistoryList);
  country.diplomaticProposalsMap = new Map(record.diplomaticProposalsMapArray);
  country.storyEventsMap = new Map(record.storyEventsMapArray);
  country.lastDiplomaticActionTimes = new Map(record.lastDiplomaticActionTimesArray);
  country.isCapitulated = record.isCapitulated ?? false;
  country.formerAllyIds = new Set(record.formerAllyIds);
  country.formerWarEnemyIds = new Set(record.formerWarEnemyIds);
  country.formerGuaranteeingIds = new Set(record.formerGuaranteeingIds);
  country.formerGuaranteedByIds = new Set(record.formerGuaranteedByIds);
  country.formerRelationsTicker = new Map(record.formerRelationsTickerList);
}

/**
 * Recorded amounts win, including 0. Otherwise supplies follow industry up to a cap by land:
 * industry 10 with 2 provinces gives min(800, 600) = 600, and a country without provinces starts
 * with none.
 */
function readStockpiles(country: Country, record: NewCountryRecord): void {
  const provinceCount = country.provinceSet.size;
  const industry = record.militaryIndustry ?? 0;
  country.money = record.money ?? drawStartingMoney(country, record.economy ?? 0);
  country.supplies =
    record.supplies ??
    detMat.min(STARTING_SUPPLIES.perIndustry * industry, STARTING_SUPPLIES.maxPerProvince * provinceCount);
  country.construction = record.construction ?? STARTING_CONSTRUCTION_PER_PROVINCE * provinceCount;
  country.modResources = modResourceRegistry.createStockpiles(record.modResources);
}

/**
 * Economy 10, 5 provinces and a draw of 0.5 give 4000 + 500 + 750 + 5000 = 10250. The draw is made
 * even when economy is 0 and luck cannot change the sum, so the generator advances once for each
 * country without recorded money.
 */
function drawStartingMoney(country: Country, economy: number): number {
  const { base, perEconomy, perEconomyLuck, perProvince } = STARTING_MONEY;
  const luck = country.gameProcessor.random.quick();
  return perEconomy * economy + perProvince * country.provinceSet.size + perEconomyLuck * economy * luck + base;
}

function readBooks(country: Country, record: NewCountryRecord): void {
  // Both null and undefined keep the country's own value, while a recorded 0 replaces it.
  for (const field of PLAIN_NUMBERS) country[field] = record[field] ?? country[field];
  country.buildItemQueue = new Map(record.buildItemQueueList);
  country.loans = record.loans ?? [];
  country.ideologyReform = record.ideologyReform ?? null;
  country.mobilisationSpeedIndex =
    record.mobilisationSpeedIndex ??
    gameConfig.mobilisationSpeeds.findIndex(({ id }) => id === STARTING_MOBILISATION_ID);
  country.previousResourceGainLoss = record.previousResourceGainLoss ?? country.previousResourceGainLoss;
  // A deep copy, so that later changes to the country's data do not reach back into the record,
  // nor into another country built from the same one.
  country.modData = structuredClone(record.modData ?? {});
  country._isHuman = record._isHuman ?? false;
  country._nuclearReactorCount = record._nuclearReactorCount ?? null;
  country._atomicBombCount = record._atomicBombCount ?? null;
  // The record's keys come first, so that they are written again in the order in which they were read.
  country.stats = { ...record.stats, ...country.stats, ...record.stats };
  // Merged into the existing object: keys that the record lacks keep their present values, and an
  // absent record changes nothing.
  Object.assign(country.gameplayStats, record.gameplayStats);
}

function readTechnologies(country: Country, record: NewCountryRecord): void {
  const { techProcessor } = country.gameProcessor;
  // Ids that the tech processor does not know are dropped, so a record that names a removed
  // technology still loads.
  country.techsUnlockedIdSet = new Set(record.techsUnlockedIdList?.filter((id) => techProcessor.getTech(id)));
  // Here the technologies themselves are stored, not their ids. An unknown id becomes an empty
  // array, which flatMap removes without leaving a gap.
  country.rolledTechsForSelection =
    record.rolledTechsForSelectionIds?.flatMap((id) => techProcessor.getTech(id) ?? []) ?? [];
  country.techRerollCost =
    record.techRerollCost ??
    detMat.round(gameConfig.techRerollCostPerProvince * country.provinceSet.size + gameConfig.baseTechRerollCost);
}

/**
 * The aircraft list decides for both ranges, since writeCountryRecord writes the two together. An
 * empty list counts as recorded too: the ranges from readPresence then stand and only the aircraft
 * blobs are computed. Without the list both ranges are calculated, even if a naval one was given.
 */
function deriveRanges(country: Country, record: NewCountryRecord): void {
  const game = country.gameProcessor;
  if (record.provincesWithinAircraftRangeIdList) {
    game.computeAircraftRangeSeperateBlobs(country);
    return;
  }
  game.calculateCountryAircraftReachableProvinceSet(country);
  game.calculateCountryNavalReachableProvinceSet(country);
}
