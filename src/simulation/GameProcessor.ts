/*
 * Holds the state of one game and carries it from tick to tick. A call of `onTick` moves the clock
 * and reseeds the generators, carries out the orders it was given, lets the computer players
 * decide, carries out their orders too, and then updates movement, battles, diplomacy, building,
 * research and resources. Much of the work sits in classes that `include` mixes in at the bottom
 * and in processors that get this object, so they all read and write the same fields. The order of
 * these steps is part of the rules: changing it changes the outcome of a game.
 */
import { AiActor, type AiActorRecord } from '@/ai/AiActor';
import { AiDirector } from '@/ai/AiDirector';
import { BuildProcessor } from '@/rules/construction/BuildProcessor';
import { DiplomacyProcessor } from '@/rules/diplomacy/DiplomacyProcessor';
import { ResourcesProcessor } from '@/rules/economy/ResourcesProcessor';
import { GameEventProcessor } from '@/rules/events/GameEventProcessor';
import { TechProcessor } from '@/rules/technology/TechProcessor';
import { CivilWars } from '@/rules/upheaval/civilWars';
import { Defections } from '@/rules/upheaval/defections';
import { RandomCivilWarsProcessor } from '@/rules/upheaval/RandomCivilWarsProcessor';
import { Reforms } from '@/rules/upheaval/reforms';
import { GlobalAi } from './analysis/GlobalAi';
import type { Battle } from './battles/Battle';
import { ChangingFronts } from './battles/changingFronts';
import { BattleEntry } from './battles/entry';
import { BattleMembership } from './battles/membership';
import { BattleOutcome } from './battles/outcome';
import { Retreat } from './battles/retreat';
import { allDifficultyModifiers } from './config/difficulties';
import { gameConfig } from './config/gameConfig';
import type { Country } from './countries/Country';
import type { SimulationEvents } from './events';
import { allowFractions } from './foundations/allowFractions';
import { Emitter } from './foundations/Emitter';
import { IdCollection } from './foundations/IdCollection';
import { include } from './foundations/include';
import { FIRST_ID, Ids } from './ids';
import { DIFFICULTY, type Difficulty, unitCategories } from './kinds';
import { detMat } from './maths/detMat';
import { createRandom, type Draw, type SeededRandom, shuffle } from './maths/random';
import { createGameId, unseededDraw } from './maths/unseeded';
import { Arrival } from './movement/arrival';
import { Bases } from './movement/bases';
import { Movement } from './movement/movement';
import { UnitOrders } from './movement/orders';
import type { Pathfinder } from './movement/Pathfinder';
import { MovementSpeed } from './movement/speed';
import type { ActionOf, GameAction } from './orders/actions';
import { Dispatch } from './orders/dispatch';
import type { Province } from './provinces/Province';
import { ProvinceMap } from './provinces/provinceMap';
import { type RangeMaskCache, Ranges } from './ranges/ranges';
import { Visibility } from './ranges/visibility';
import { Founding } from './scenario/founding';
import type { FormableCountry } from './scenario/MapConfiguration';
import { ScenarioLoading } from './scenario/scenarioLoading';
import { FullState } from './state/fullState';
import { StateHash } from './state/stateHash';
import { UnitRoster } from './units/roster';
import { UnitSpawning } from './units/spawning';
import type { Unit } from './units/Unit';
import { Capitulation } from './wars/capitulation';
import { Ownership } from './wars/ownership';
import type { War } from './wars/War';

export type { AiActorRecord };

const MAX_GAME_SPEED = 5;

/**
 * Merges with the class of the same name, so that the compiler knows the methods which `include`
 * adds at run time. Keep the two lists equal: a class named only here compiles, but its methods
 * are undefined when called.
 */
export interface GameProcessor
  extends Dispatch,
    Ids,
    ProvinceMap,
    ScenarioLoading,
    Founding,
    CivilWars,
    Defections,
    Reforms,
    FullState,
    StateHash,
    UnitRoster,
    UnitSpawning,
    UnitOrders,
    Movement,
    MovementSpeed,
    Arrival,
    Bases,
    Ranges,
    Visibility,
    BattleMembership,
    BattleEntry,
    BattleOutcome,
    Retreat,
    ChangingFronts,
    Ownership,
    Capitulation {}

/**
 * The whole world of one game, and the one place where it changes. Every participant holds one and advances it
 * only through `onTick`; the same state and the same actions give the same next state, bit for bit.
 */
export class GameProcessor {
  readonly COUNTRIES = new IdCollection<Country>();
  /** Kept for their revival, and so that old ids still find them. */
  readonly CAPITULATED_COUNTRIES = new Map<number, Country>();
  PROVINCES = new IdCollection<Province>();
  readonly UNITS = new IdCollection<Unit>();
  readonly BATTLES = new IdCollection<Battle>();
  readonly WARS = new IdCollection<War>();

  mapWidth = 0;
  mapHeight = 0;
  provincesByIndex: Province[] = [];
  /** Sets of provinces are bit masks over their indexes, this many 32-bit words long. */
  provinceMaskWordCount = 0;
  readonly navalPortRangeMaskCache: RangeMaskCache = new Map();
  readonly airportRangeMaskCache: RangeMaskCache = new Map();
  provinceRangeScratchMask = new Uint32Array(0);
  /** Made when the map is loaded. */
  pathfinder!: Pathfinder;
  readonly countriesNeedingAircraftRangeRecalculation = new Set<Country>();
  readonly countriesNeedingNavalRangeRecalculation = new Set<Country>();

  /**
   * Starting points for `takeId`, not promises: the id given out can be a later one, because ids
   * still in use are skipped and the count starts again past 16 bits.
   */
  nextBattleId = FIRST_ID;
  nextUnitId = FIRST_ID;
  nextCountryId = FIRST_ID;
  nextWarId = FIRST_ID;
  nextBuildingId = FIRST_ID;
  nextDiplomaticProposalId = FIRST_ID;
  nextCasusBelliId = FIRST_ID;

  /** The first running tick is 0. */
  gameTickCounter = -1;
  /** From 0, paused, to 5. */
  gameSpeed = 2;
  /** UTC time of tick 0. */
  startDateMs = 0;
  /** The computer players' appetite for war grows over this time. */
  gameStartCooldownMonths = 48;
  defaultAiAggressiveness = 0.5;

  gameHash = 0;
  _hashPhase = 0;
  _partialHashes = [0, 0, 0, 0, 0];

  isSingleplayer = false;
  isScenarioEditor = false;
  gameId: string;
  /** The country that the local spectator watches. */
  spectatedCountryId: number | null = null;
  modData: Record<string, unknown> = {};

  formableCountries: FormableCountry[] = [];
  proclaimableFormableIdSet = new Set<number>();
  formedFormableIdSet = new Set<number>();
  /** From a formed nation to the country that formed it. */
  formedFormableCountryIdMap = new Map<number, number>();

  /**
   * Each tick's seeds are built from this text, so participants whose texts differ draw different
   * numbers from the first tick on.
   */
  randomSeed: string;
  /** The rules draw from here and the computer players from `aiRandom`; both are seeded anew every tick. */
  random: SeededRandom;
  aiRandom: SeededRandom;

  /**
   * Has to stand above `globalAi`. Fields are set from top to bottom, and the constructor of
   * GlobalAi already subscribes to these events.
   */
  readonly events = new Emitter<SimulationEvents>();
  readonly globalAi: GlobalAi = new GlobalAi(this);
  readonly aiDirector: AiDirector = new AiDirector(this);
  readonly AI_ACTORS = new IdCollection<AiActor>();
  /**
   * Holds orders only while a tick runs its computer players: `advanceWorld` empties it before and
   * after. It is emptied in place, so the array stays the same object.
   */
  readonly aiActionQueue: GameAction[] = [];

  readonly techProcessor: TechProcessor;
  readonly resourcesProcessor: ResourcesProcessor;
  readonly buildProcessor: BuildProcessor;
  readonly gameEventProcessor: GameEventProcessor;
  readonly randomCivilWarsProcessor: RandomCivilWarsProcessor;
  readonly diplomacyProcessor: DiplomacyProcessor;

  /** @param chance gives the game its seed; tools and tests hand in one that repeats itself. */
  constructor(chance: Draw = unseededDraw) {
    // Half of all hashes are too large for the engine's integers.
    allowFractions(this, ['gameHash']);
    // Takes from `chance` before the seed does. With a chance that repeats itself, swapping the
    // two would give the same game another seed.
    this.gameId = createGameId(chance);
    // Countries that appear during a game need a computer player as well. A country that already
    // has one keeps it, since `initializeCountryAiActor` then returns early.
    this.events.on('onCivilWarStarted', ({ rebelCountry }) => this.initializeCountryAiActor(rebelCountry));
    this.events.on('onFormablePuppetEstablished', ({ puppetCountry }) => this.initializeCountryAiActor(puppetCountry));
    this.events.on('onCountryRestored', (country) => this.initializeCountryAiActor(country));

    this.randomSeed = String(chance());
    this.random = createRandom(this.randomSeed);
    this.aiRandom = createRandom(`ai${this.randomSeed}`);

    // The processors come last because each is handed this object: by now the plain fields and
    // both generators are set.
    this.techProcessor = new TechProcessor(this);
    this.resourcesProcessor = new ResourcesProcessor(this);
    this.buildProcessor = new BuildProcessor(this);
    this.gameEventProcessor = new GameEventProcessor(this);
    this.randomCivilWarsProcessor = new RandomCivilWarsProcessor(this);
    this.diplomacyProcessor = new DiplomacyProcessor(this);
  }

  /** A paused world still takes orders and hears its scripted events, but its clock stands. */
  onTick(actions: readonly GameAction[]): void {
    // Read once, before the orders, because an order may change the speed. A game that is paused
    // by an order still finishes this tick, and one that is started by an order runs from the next
    // call.
    const isRunning = this.gameSpeed > 0;
    // Before the orders, so that whatever they draw comes from this tick's generators and not from
    // those of the tick before.
    if (isRunning) this.beginTick();
    this.processActions(actions);
    if (isRunning) this.advanceWorld();
    // These two run in a pause as well and then get the same tick number call after call, -1 if
    // the game has never run.
    this.gameEventProcessor.processTick(this.gameTickCounter);
    this.randomCivilWarsProcessor.processTick(this.gameTickCounter);
    this.events.emit('onUpdateResources');
    this.events.emit('onTickFinished');
    // Comes after everything that can change the world in this call, so the hash covers the
    // finished tick. In a pause the number stands still, and without the check for a running game
    // the same tick could be hashed again and again.
    if (isRunning && this.gameTickCounter % gameConfig.hashGameStateInterval === 0) this.hashGameState();
  }

  private beginTick(): void {
    this.gameTickCounter++;
    // No generator state passes from one running tick to the next: the tick number and the seed
    // are enough to rebuild both. With the seed "0.25", tick 3 gives "30.25" to the rules and
    // "3ai0.25" to the computer players, so draws of the one never shift those of the other.
    this.random = createRandom(`${this.gameTickCounter}${this.randomSeed}`);
    this.aiRandom = createRandom(`${this.gameTickCounter}ai${this.randomSeed}`);
  }

  private advanceWorld(): void {
    // The shared analysis goes first, so on a refresh tick the computer players decide by the new
    // picture.
    this.globalAi.onTick();
    this.aiDirector.onTick();
    // Drops whatever was queued before this point, so that only orders queued during `runAi` are
    // carried out below.
    this.aiActionQueue.length = 0;
    this.runAi();
    // Queued orders wait until every actor has had its turn, so none of them changes the world
    // between two actors. They take the same path as the orders of players.
    this.processActions(this.aiActionQueue);
    this.aiActionQueue.length = 0;

    this.updateUnitMovement();
    this.updateBattles();
    this.diplomacyProcessor.updateCountryRelationsTicker();
    this.diplomacyProcessor.updateDiplomaticProposals();
    this.buildProcessor.updateBuildProgress();
    this.buildProcessor.updateCasusBelliProgress();
    this.techProcessor.updateTechnologies();
    this.resourcesProcessor.updateResources();
    // The refresh at the start of tick 0 ranked the countries before the updates above had run
    // once. Without this second ranking that first order would stand until the next regular
    // refresh, at tick 100.
    if (this.gameTickCounter === 0) this.globalAi.updateTopPowers();
    this.diplomacyProcessor.updateWars();
    this.updatePendingRanges();
  }

  runAi(): void {
    for (const actor of this.AI_ACTORS) {
      // Actors of fallen countries are cleared away here, on the next running tick, and not at the
      // moment of the fall. Those of human players stay in the collection and merely miss their
      // turn.
      if (!this.COUNTRIES.get(actor.id)) this.removeCountryAiActor(actor.country);
      else if (actor.isEnabled && !actor.country.isHuman) actor.onTick();
    }
  }

  /** Human-played countries get a computer player too: it takes over when the player leaves. */
  initializeCountryAiActor(country: Country, saved?: AiActorRecord): void {
    // An actor that exists is never replaced, and a record passed for it is ignored.
    if (!gameConfig.isEnabledAi || country.aiActor) return;
    const actor = new AiActor(this, country, saved);
    this.AI_ACTORS.add(actor);
    country.assignAiActor(actor);
  }

  /**
   * Records are looked up by country id. A country without one gets an actor that starts afresh.
   */
  initializeAllAiActors(saved?: Record<number, AiActorRecord>): void {
    for (const country of this.COUNTRIES) this.initializeCountryAiActor(country, saved?.[country.id]);
  }

  /**
   * The actor is looked up and destroyed before its entry goes, as it could not be found
   * afterwards. Clearing `aiActor` matters too: while it is set, `initializeCountryAiActor` would
   * refuse to make a new one if the country came back.
   */
  removeCountryAiActor(country: Country): void {
    this.AI_ACTORS.get(country.id)?.destroy();
    this.AI_ACTORS.removeById(country.id);
    country.aiActor = null;
  }

  /**
   * An order for an unknown country does nothing. No actor is made or removed here, because
   * `runAi` asks for `isHuman` each time: if a player leaves during a running tick, the computer
   * player acts in that same tick, since orders come before `runAi`.
   */
  processSetCountryHuman(action: ActionOf<'SET_COUNTRY_HUMAN'>): void {
    const country = this.resolveCountry(action.countryTakingActionId);
    if (!country) return;
    country._isHuman = Boolean(action.isHuman);
    // No computer player will ever let the escorts of its bomb go again.
    if (action.isHuman) this.AI_ACTORS.get(country.id)?.nukeAi.abandonStrike();
    else country.name = country.aiName;
  }

  /**
   * Anything but a number is ignored without an event. 0 pauses, -3 becomes 1, 9 becomes 5, and a
   * fraction such as 2.5 stays as it is. In the scenario editor every number ends as 0, so the
   * world there cannot be started this way.
   */
  setGameSpeed(speed: unknown): void {
    if (typeof speed !== 'number' || Number.isNaN(speed)) return;
    if (this.isScenarioEditor) this.gameSpeed = 0;
    else this.gameSpeed = speed < 0 ? 1 : Math.min(speed, MAX_GAME_SPEED);
    this.events.emit('onGameSpeedChanged', this.gameSpeed);
  }

  /**
   * Writes to the shared configuration, not to this world, so it holds for every game in the same
   * process.
   */
  applyDifficulty(level: Difficulty = DIFFICULTY.NORMAL): void {
    gameConfig.difficulty = level;
    gameConfig.difficultyModifiers = allDifficultyModifiers[level];
  }

  /** Both ends included. */
  getRandomInt(min: number, max: number): number {
    // A draw of 0.5 between 1 and 6 gives floor(0.5 * 6) + 1 = 4. The draw comes from the
    // generator of the rules, so one call more or less shifts all later draws of the tick: every
    // participant has to make the same calls.
    return detMat.floor(this.random.quick() * (max - min + 1)) + min;
  }

  /**
   * The default is looked up at each call, so it belongs to the current tick's generator. Code of
   * the computer players should hand in its own draw, or it would shift the draws of the rules.
   */
  randomShuffleArray<T>(list: T[], draw: Draw = this.random.quick): T[] {
    return shuffle(list, draw);
  }

  isLandUnitType(value: string): boolean {
    return gameConfig.buildableItems.some(
      (item) => item.type === 'unit' && item.value === value && item.category === unitCategories.LAND,
    );
  }

  /** The nearest in steps, not in distance, and never the start itself. */
  findClosestProvinceByCondition(start: Province, condition: (province: Province) => boolean): Province | null {
    // The set is queue and memory in one. A loop over a set also visits what is added on the way,
    // in the order of adding, and adding a known province changes nothing. So all provinces one
    // step away are tested before those two steps away, and among equals the order of
    // `connectingProvinces` decides.
    const reached = new Set([start]);
    for (const province of reached) {
      if (province !== start && condition(province)) return province;
      for (const neighbour of province.connectingProvinces) reached.add(neighbour);
    }
    // Everything that can be reached from the start has been tested by now. Land without a
    // connection to it is never looked at.
    return null;
  }
}

// Runs once, when the module loads, and so before anybody can make a world from this class.
include(
  GameProcessor,
  Dispatch,
  Ids,
  ProvinceMap,
  ScenarioLoading,
  Founding,
  CivilWars,
  Defections,
  Reforms,
  FullState,
  StateHash,
  UnitRoster,
  UnitSpawning,
  UnitOrders,
  Movement,
  MovementSpeed,
  Arrival,
  Bases,
  Ranges,
  Visibility,
  BattleMembership,
  BattleEntry,
  BattleOutcome,
  Retreat,
  ChangingFronts,
  Ownership,
  Capitulation,
);
