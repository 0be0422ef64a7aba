// From a full state back to a living world: for a saved game, a joining player and a new host alike.
import { gameConfig } from '../config/gameConfig';
import { Country, type CountryRecord } from '../countries/Country';
import { findByIds } from '../foundations/values';
import type { GameProcessor } from '../GameProcessor';
import { createRandom } from '../maths/random';
import { copyPlain } from './copyPlain';
import { type FullGameState, readIdCounters } from './fullState';

/** Each list of ids in a country's record, and the set of countries that it stands for. */
const RELATION_SETS = [
  ['countriesAlliedWithIdList', 'countriesAlliedWithSet'],
  ['countriesGuaranteeingIdList', 'countriesGuaranteeingSet'],
  ['countriesGuaranteeingThisCountryIdList', 'countriesGuaranteeingThisCountrySet'],
  ['countriesEmbargoingIdList', 'countriesEmbargoingSet'],
  ['puppetCountryIdList', 'puppetCountriesSet'],
  ['countriesAtWarWithIdList', 'countriesAtWarWithSet'],
] as const;

type RecordsByCountry = Map<Country, CountryRecord>;

/**
 * Fills a processor that has its map and nothing else. The given state is left as it is. An id that names nothing
 * is reported and skipped, and the rest of the world is still built.
 */
export function rebuildWorld(game: GameProcessor, fullState: FullGameState): void {
  const state = copyPlain(fullState);
  restoreScalars(game, state);
  const countries = addCountries(game, state);
  linkCountries(game, countries);
  for (const record of state.units) game.addNewUnit(record, false);
  orderUnitSets(game, countries);
  addWars(game, state);
  for (const { data } of state.battles) game.restoreBattle(data);
  orderDefendedBattles(game, state);
  restoreProvinces(game, state);
  restoreStories(game, state);
  gameConfig.creatingCustomPuppetsAllowed = Boolean(state.allowCustomPuppets);
  reconstructAiState(game, state);
  restoreUnfinishedWork(game, state);
}

function restoreScalars(game: GameProcessor, state: FullGameState): void {
  game.gameHash = state.gameHash;
  game._hashPhase = state._hashPhase ?? game._hashPhase;
  game._partialHashes = state._partialHashes ?? game._partialHashes;
  game.gameId = state.gameId;
  game.gameTickCounter = state.gameTickCounter;
  game.randomSeed = state.randomSeed;
  game.modData = state.modData ?? {};
  game.startDateMs = state.startDateMs;
  game.gameStartCooldownMonths = state.gameStartCooldownMonths ?? game.gameStartCooldownMonths;
  game.defaultAiAggressiveness = state.defaultAiAggressiveness ?? game.defaultAiAggressiveness;
  Object.assign(game, readIdCounters(state));
  game.resourcesProcessor.globalIncome = state.globalIncome;
  game.resourcesProcessor.buySellMarketPressure = state.buySellMarketPressure;
  game.setGameSpeed(state.gameSpeed);
}

function addCountries(game: GameProcessor, state: FullGameState): RecordsByCountry {
  const records: RecordsByCountry = new Map();
  for (const record of state.capitulatedCountries ?? []) {
    const country = new Country(game, record);
    game.CAPITULATED_COUNTRIES.set(country.id, country);
    records.set(country, record);
  }
  for (const record of state.countries) records.set(game.addNewCountry(record, true), record);
  // Whether a capitulated country still holds land is for the provinces' records to say.
  for (const country of game.CAPITULATED_COUNTRIES.values()) {
    for (const province of country.provinceSet) province.ownerCountry = null;
    country.provinceSet.clear();
  }
  return records;
}

function _resolveJoinCountry(game: GameProcessor, id: number, where: string): Country | undefined {
  const country = game.resolveCountry(id);
  if (!country) game.reportUnresolvedJoinId(where, 'country', id);
  return country;
}

function linkCountries(game: GameProcessor, records: RecordsByCountry): void {
  for (const [country, record] of records) {
    const resolve = (id: number, link: string) => _resolveJoinCountry(game, id, `country ${country.id} ${link}`);
    for (const [list, set] of RELATION_SETS) {
      country[set] = new Set(record[list]?.flatMap((id) => resolve(id, list) ?? []));
    }
    const masterId = record.puppetMasterCountryId;
    if (masterId != null) country.puppetMasterCountry = resolve(masterId, 'puppetMaster') ?? null;
    for (const [receiverId, agreement] of country.volunteersSentMap) {
      resolve(receiverId, 'volunteersSent')?.volunteersReceivedMap.set(country.id, agreement);
    }
  }
}

/** Units that changed sides stand last in their country's set, whatever their place among all units. */
function orderUnitSets(game: GameProcessor, records: RecordsByCountry): void {
  for (const [country, { unitList }] of records) {
    if (!unitList) continue;
    country.unitSet.clear();
    for (const id of unitList) {
      const unit = game.UNITS.get(id);
      if (unit) country.unitSet.add(unit);
      else game.reportUnresolvedJoinId(`country ${country.id} unitList`, 'unit', id);
    }
  }
}

function addWars(game: GameProcessor, state: FullGameState): void {
  for (const war of state.wars) {
    if (game.diplomacyProcessor.addNewWar(war, false, false, false, true)) continue;
    game.reportUnresolvedJoinId(`war ${war.id}`, 'country', `${war.attackingCountryId} or ${war.defendingCountryId}`);
  }
}

/** Latecomers to an attack can draw a defender into an older battle than those it is in. */
function orderDefendedBattles(game: GameProcessor, state: FullGameState): void {
  for (const { id, defendingBattleIdList } of state.units) {
    const defended = game.UNITS.get(id)?.defendingBattleSet;
    for (const battle of findByIds(game.BATTLES, defendingBattleIdList)) {
      if (defended?.delete(battle)) defended.add(battle);
    }
  }
}

function restoreProvinces(game: GameProcessor, state: FullGameState): void {
  for (const record of state.provinces) game.addNetworkProvinceData(record);
  for (const province of game.PROVINCES) {
    if (province.ownerCountry?.isCapitulated) province.ownerCountry.provinceSet.add(province);
  }
}

function restoreStories(game: GameProcessor, state: FullGameState): void {
  game.gameEventProcessor.deserialize(state.gameEventProcessorState);
  game.randomCivilWarsProcessor.deserialize(state.randomCivilWarsState);
  game.formableCountries = state.formableCountries ?? [];
  game.proclaimableFormableIdSet = new Set(state.proclaimableFormableIdList);
  game.formedFormableIdSet = new Set(state.formedFormableIdList);
  game.formedFormableCountryIdMap = new Map(state.formedFormableCountryIdList);
}

function reconstructAiState(game: GameProcessor, state: FullGameState): void {
  game.globalAi.deserialize(state.globalAi);
  game.aiDirector.deserialize(state.aiDirector);
  game.pathfinder.restoreCache(state.pathfinderCache);
  game.initializeAllAiActors(state.aiActors);
  // The actors' next steps would do so too, but the diplomacy window may ask before that.
  for (const { aiActor } of game.COUNTRIES) aiActor?.diplomacyAi.updateCountryRelationsMap();
}

/** Last of all, because the rebuilding itself marks ranges and may draw. */
function restoreUnfinishedWork(game: GameProcessor, state: FullGameState): void {
  const refill = (pending: Set<Country>, ids: number[] = []) => {
    pending.clear();
    for (const country of ids.flatMap((id) => game.resolveCountry(id) ?? [])) pending.add(country);
  };
  refill(game.countriesNeedingAircraftRangeRecalculation, state.pendingAircraftRangeIdList);
  refill(game.countriesNeedingNavalRangeRecalculation, state.pendingNavalRangeIdList);
  const { randomPosition, aiRandomPosition } = state;
  if (randomPosition) game.random = createRandom(randomPosition.seed, randomPosition.drawCount);
  if (aiRandomPosition) game.aiRandom = createRandom(aiRandomPosition.seed, aiRandomPosition.drawCount);
}
