// The whole world as one plain record: the body of a saved game, and what a joining player receives.
import type { BattleRecord } from '../battles/battleRecord';
import type { CountryRecord } from '../countries/Country';
import { hasEntries, idsOf } from '../foundations/values';
import type { AiActorRecord, GameProcessor } from '../GameProcessor';
import type { IdCounter } from '../ids';
import { DIFFICULTY, type Difficulty } from '../kinds';
import type { SeededRandom } from '../maths/random';
import type { PathCacheRecord } from '../movement/Pathfinder';
import type { ProvinceRecord } from '../provinces/Province';
import type { FormableCountry } from '../scenario/MapConfiguration';
import type { UnitRecord } from '../units/Unit';
import type { WarRecord } from '../wars/War';
import { copyPlain } from './copyPlain';

/**
 * Gives the tag under which each kind of battle is saved: a record with the battleType LandBattle
 * becomes type landBattle beside its data. A new battleType without an entry here does not
 * compile. Rebuilding reads only the data.
 */
const BATTLE_TYPES = {
  LandBattle: 'landBattle',
  AirBattle: 'airBattle',
  NavalBattle: 'navalBattle',
  BombingBattle: 'bombingBattle',
} as const;

/** What the world does not know about its session; the server or the client fills it in. */
export interface SessionFields {
  gameState: 'select_country' | 'game_started';
  /** The server's clock in ms; negative during the countdown. */
  timeElapsed: number;
  difficulty: Difficulty;
  /**
   * Rebuilding writes this to the shared gameConfig and not to the world, so it applies beyond the
   * one world being built.
   */
  allowCustomPuppets: boolean;
}

/**
 * The seed and the number of draws so far are enough for createRandom to carry on at the same
 * place in the sequence.
 */
export type GeneratorPosition = Pick<SeededRandom, 'seed' | 'drawCount'>;

/**
 * An optional field may be missing from a record. Rebuilding then keeps the new world's value, as
 * for _hashPhase, or starts empty, as for formableCountries. The lists of countries, units and
 * wars have no such fallback.
 */
export interface FullGameState extends SessionFields, IdCounters {
  countries: CountryRecord[];
  units: UnitRecord[];
  battles: { type: (typeof BATTLE_TYPES)[BattleRecord['battleType']]; data: BattleRecord }[];
  provinces: ProvinceRecord[];
  wars: WarRecord[];
  gameHash: number;
  _hashPhase?: number;
  /**
   * The parts of a hash round that is still under way. Without them and the phase, a resumed world
   * would end that round with another hash than the one that ran on.
   */
  _partialHashes?: number[];
  gameId: string;
  gameTickCounter: number;
  randomSeed: string;
  startDateMs: number;
  gameStartCooldownMonths?: number;
  defaultAiAggressiveness?: number;
  gameSpeed: number;
  globalIncome: number;
  buySellMarketPressure: Record<string, number>;
  gameEventProcessorState?: ReturnType<GameProcessor['gameEventProcessor']['serialize']>;
  randomCivilWarsState?: ReturnType<GameProcessor['randomCivilWarsProcessor']['serialize']>;
  formableCountries?: FormableCountry[];
  proclaimableFormableIdList?: number[];
  formedFormableIdList?: number[];
  formedFormableCountryIdList?: [formableId: number, countryId: number][];
  /**
   * Kept apart from the living, yet rebuilt before any links are made, because other records may
   * still name them.
   */
  capitulatedCountries?: CountryRecord[];
  modData?: Record<string, unknown>;
  /** By country id. */
  aiActors: Record<number, AiActorRecord>;
  pathfinderCache: PathCacheRecord;
  globalAi: ReturnType<GameProcessor['globalAi']['serializeForJoin']>;
  aiDirector: ReturnType<GameProcessor['aiDirector']['serialize']>;
  // Orders given in a paused game draw from the generators and mark ranges, and no tick comes to clear either.
  randomPosition?: GeneratorPosition;
  aiRandomPosition?: GeneratorPosition;
  pendingAircraftRangeIdList?: number[];
  pendingNavalRangeIdList?: number[];
}

export type IdCounters = ReturnType<typeof readIdCounters>;

/**
 * The method takes a GameProcessor as its this, so it is called on the world, as in
 * game.serializeFullGameState(), and keeps nothing here.
 */
export class FullState {
  /**
   * Shares nothing with the world, so it may be kept while the game runs on. A view is made without the copy, which is
   * half of the work, and is good only until the world next changes.
   */
  serializeFullGameState(this: GameProcessor, session: Partial<SessionFields> = {}, isView = false): FullGameState {
    const state: FullGameState = {
      countries: recordsOf(this.COUNTRIES),
      units: recordsOf(this.UNITS),
      battles: recordsOf(this.BATTLES).map((data) => ({ type: BATTLE_TYPES[data.battleType], data })),
      provinces: recordsOf(this.PROVINCES),
      wars: recordsOf(this.WARS),
      gameHash: this.gameHash,
      _hashPhase: this._hashPhase,
      _partialHashes: this._partialHashes,
      gameId: this.gameId,
      ...readIdCounters(this),
      gameTickCounter: this.gameTickCounter,
      ...readSettings(this),
      gameState: session.gameState ?? 'game_started',
      timeElapsed: session.timeElapsed ?? 0,
      gameSpeed: this.gameSpeed,
      difficulty: session.difficulty ?? DIFFICULTY.NORMAL,
      allowCustomPuppets: session.allowCustomPuppets ?? false,
      globalIncome: this.resourcesProcessor.globalIncome,
      buySellMarketPressure: this.resourcesProcessor.buySellMarketPressure,
      gameEventProcessorState: this.gameEventProcessor.serialize(),
      randomCivilWarsState: this.randomCivilWarsProcessor.serialize(),
      formableCountries: this.formableCountries,
      ...readFormableProgress(this),
      capitulatedCountries: recordsOf(this.CAPITULATED_COUNTRIES.values()),
      ...(hasEntries(this.modData) && { modData: this.modData }),
      aiActors: recordsById(this.AI_ACTORS),
      pathfinderCache: this.pathfinder.serialize(),
      globalAi: this.globalAi.serializeForJoin(),
      aiDirector: this.aiDirector.serialize(),
      randomPosition: { seed: this.random.seed, drawCount: this.random.drawCount },
      aiRandomPosition: { seed: this.aiRandom.seed, drawCount: this.aiRandom.drawCount },
      pendingAircraftRangeIdList: idsOf(this.countriesNeedingAircraftRangeRecalculation),
      pendingNavalRangeIdList: idsOf(this.countriesNeedingNavalRangeRecalculation),
    };
    // Up to this point the state may hold the world's own objects, such as buySellMarketPressure.
    // The copy cuts these ties and also drops keys that are undefined, which a view keeps.
    return isView ? state : copyPlain(state);
  }
}

export interface Entity<EntityRecord = unknown> {
  readonly id: number;
  serialize(): EntityRecord;
}

/**
 * Keeps the order of the entities, which matters because rebuilding adds them in the order of
 * these lists.
 */
function recordsOf<EntityRecord>(entities: Iterable<Entity<EntityRecord>>): EntityRecord[] {
  return Array.from(entities, (entity) => entity.serialize());
}

/**
 * Whole-number keys of an object always come in rising order, so units 12 and 3 are listed as 3
 * and 12. Where the world's own order matters, as in the comparison text, the ids have to be
 * listed separately.
 */
export function recordsById<EntityRecord>(entities: Iterable<Entity<EntityRecord>>): Record<number, EntityRecord> {
  return Object.fromEntries(Array.from(entities, (entity) => [entity.id, entity.serialize()]));
}

/** From a world, or from its state. */
export function readIdCounters(source: Pick<GameProcessor, IdCounter>) {
  // Picks out the counters alone, so rebuildWorld can assign the result to a world without
  // bringing over anything else from the state. Had they been lost, new units or wars could be
  // given ids already in use.
  const { nextBattleId, nextCountryId, nextUnitId, nextBuildingId, nextWarId } = source;
  const { nextDiplomaticProposalId, nextCasusBelliId } = source;
  return {
    nextBattleId,
    nextCountryId,
    nextUnitId,
    nextBuildingId,
    nextWarId,
    nextDiplomaticProposalId,
    nextCasusBelliId,
  };
}

/**
 * Used by both the save and the comparison text, so a setting added here appears in both, but
 * restoreScalars has to be told to read it back.
 */
export function readSettings({
  randomSeed,
  startDateMs,
  gameStartCooldownMonths,
  defaultAiAggressiveness,
}: GameProcessor) {
  return { randomSeed, startDateMs, gameStartCooldownMonths, defaultAiAggressiveness };
}

/**
 * Sets and maps would turn into empty objects in JSON, so they are written as lists, the map as
 * pairs of formable and country id. Their order is kept, and restoreStories makes sets and a map
 * of them again.
 */
export function readFormableProgress(game: GameProcessor) {
  return {
    proclaimableFormableIdList: [...game.proclaimableFormableIdSet],
    formedFormableIdList: [...game.formedFormableIdSet],
    formedFormableCountryIdList: [...game.formedFormableCountryIdMap],
  };
}
