import { gameConfig } from '../config/gameConfig';
import type { GameProcessor } from '../GameProcessor';
import { unitCategories } from '../kinds';
import { moveFlagBits } from '../orders/actions';
import type { Province } from '../provinces/Province';
import { modPresence } from '../registries';
import type { Unit } from '../units/Unit';
import { PathStats } from './PathStats';
import { BLOCKED, type RouteRules, RouteSearch } from './routeSearch';
import { getStepCost, isBeyondReach, isStepBlocked, Journey, type StepMultipliers } from './stepRules';
import { distanceBetween } from './terrain';

const FAILURES_REMEMBERED_TICKS = 600;
/** These searches run on one player's machine only, so they must leave no trace in the shared state. */
const PREVIEW_CALLERS = new Set(['slidingSelector', 'inputManager']);
/** These only ask whether there is a route, so the first that is found will do, unless a mod may look at it. */
const ANY_ROUTE_CALLERS = new Set(['canUnitReachBlob']);

export interface PathCacheRecord {
  failedPathCacheKeys: string[];
  failedCacheTick: number;
}

/** The step rules as one search sees them. */
class JourneyRules implements RouteRules {
  iterations = 0;
  private readonly isCapped: boolean;
  private readonly provinces: Province[];

  constructor(
    private readonly game: GameProcessor,
    private readonly pathfinder: Pathfinder,
    private readonly journey: Journey,
    private readonly takesAnyRoute: boolean,
  ) {
    this.provinces = game.provincesByIndex;
    this.isCapped = !journey.owner.isHuman;
  }

  stepCost(fromIndex: number, toIndex: number, length: number): number {
    if (this.isExhausted) return BLOCKED;
    const from = this.provinces[fromIndex]!;
    const to = this.provinces[toIndex]!;
    if (this.pathfinder.blocksStep(this.journey, from, to)) return BLOCKED;
    this.iterations++;
    return getStepCost(this.journey, from, to, length, this.pathfinder);
  }

  estimate(from: number, to: number): number {
    if (modPresence.isAnyEnabled) return distanceBetween(this.provinces[from]!, this.provinces[to]!);
    const { xs, ys } = this.pathfinder;
    return this.game.calculateDistanceWithWrapAround(xs[from]!, ys[from]!, xs[to]!, ys[to]!);
  }

  isOver(isRouteKnown: boolean): boolean {
    return this.isExhausted || (isRouteKnown && this.takesAnyRoute);
  }

  private get isExhausted(): boolean {
    return this.isCapped && this.iterations >= this.pathfinder._maxIterations;
  }
}

/** Finds lawful routes over the province graph, and remembers for a while where computer players found none. */
export class Pathfinder implements StepMultipliers {
  /** A computer player's search gives up after weighing this many links. */
  readonly _maxIterations = 1600;
  readonly _landToWaterMultiplier = 1 / gameConfig.landToWaterMovementSpeedMod;
  readonly _waterToLandMultiplier = 1 / gameConfig.waterToLandMovementSpeedMod;
  readonly _enemyTerritoryMultiplier = 1 / gameConfig.enemyTerritoryMovementSpeedMod;
  readonly _relocationEnemyTerritoryMultiplier = 5;
  _stats: PathStats;
  /** The provinces' centres by index, side by side: a search measures thousands of distances. */
  readonly xs: Float64Array;
  readonly ys: Float64Array;
  private readonly search: RouteSearch;
  private _failedPathCache = new Set<string>();
  private _failedCacheTick = 0;

  constructor(private readonly gameProcessor: GameProcessor) {
    this._stats = new PathStats(gameProcessor.gameTickCounter);
    this.xs = Float64Array.from(gameProcessor.provincesByIndex, ({ centerPos }) => centerPos.x);
    this.ys = Float64Array.from(gameProcessor.provincesByIndex, ({ centerPos }) => centerPos.y);
    this.search = new RouteSearch(
      gameProcessor.provincesByIndex.map((from) =>
        from.connectingProvinces.map((to) => ({
          to: to.index,
          length: from.connectingProvincesDistances.get(to.id) ?? Number.NaN,
        })),
      ),
    );
  }

  /** The provinces after `start` up to and including `end`; none when there is no route. */
  findPath(unit: Unit, start: Province, end: Province, caller = 'unknown', moveFlags = 0): Province[] {
    this._stats.totalCalls++;
    if (start === end || isBeyondReach(unit, end)) return [];
    if (end.isImpassable && unit.category !== unitCategories.AIR) return [];

    const isPreview = PREVIEW_CALLERS.has(caller);
    if (!isPreview) this.forgetOldFailures();
    const forbidsEmbarking = (moveFlags & moveFlagBits.AUTOMATED) !== 0;
    const journey = new Journey(unit, start, end, true, forbidsEmbarking);
    if (start.connectingProvinces.includes(end) && !this.blocksStep(journey, start, end)) return [end];

    const failureKey = isPreview || unit.ownerCountry.isHuman ? null : getFailureKey(journey);
    if (failureKey && this._failedPathCache.has(failureKey)) {
      this._stats.countCachedFailure();
      return [];
    }
    return this.searchRoute(journey, caller, failureKey);
  }

  private searchRoute(journey: Journey, caller: string, failureKey: string | null): Province[] {
    const provinces = this.gameProcessor.provincesByIndex;
    const takesAnyRoute = ANY_ROUTE_CALLERS.has(caller) && !modPresence.isAnyEnabled;
    const rules = new JourneyRules(this.gameProcessor, this, journey, takesAnyRoute);
    const route = this.search.find(journey.start.index, journey.end.index, rules);
    this._stats.countSearch(journey, caller, rules.iterations, rules.iterations >= this._maxIterations);

    if (route.length > 0) {
      this._stats.countRoute(journey, route.length, rules.iterations);
    } else if (!mayFlyTransfer(journey.unit, journey.start, journey.end)) {
      this._stats.countFailure(journey, caller, rules.iterations);
      if (failureKey) this._failedPathCache.add(failureKey);
    }
    return route.map((index) => provinces[index]!);
  }

  /** Whether the one step from `from` to `to` is closed to a unit on its way from `start` to `end`. */
  isUnitMovementBlocked(
    unit: Unit,
    start: Province,
    end: Province,
    to: Province,
    from: Province,
    _link: unknown,
    usesLandingCraft: boolean,
    forbidsEmbarking = false,
  ): boolean {
    return isStepBlocked(new Journey(unit, start, end, usesLandingCraft, forbidsEmbarking), from, to);
  }

  /** The same answer for a journey at hand. Hot: it goes the long way only for a mod that has wrapped the method. */
  blocksStep(journey: Journey, from: Province, to: Province): boolean {
    if (this.isUnitMovementBlocked === unwrappedStepRule) return isStepBlocked(journey, from, to);
    const { unit, start, end, usesLandingCraft, forbidsEmbarking } = journey;
    return this.isUnitMovementBlocked(unit, start, end, to, from, null, usesLandingCraft, forbidsEmbarking);
  }

  private forgetOldFailures(): void {
    const tick = this.gameProcessor.gameTickCounter;
    if (tick - this._failedCacheTick < FAILURES_REMEMBERED_TICKS) return;
    this._failedPathCache.clear();
    this._failedCacheTick = tick;
  }

  serialize(): PathCacheRecord {
    return { failedPathCacheKeys: [...this._failedPathCache], failedCacheTick: this._failedCacheTick };
  }

  restoreCache(record?: Partial<PathCacheRecord> | null): void {
    if (!record) return;
    this._failedPathCache = new Set(record.failedPathCacheKeys);
    this._failedCacheTick = record.failedCacheTick ?? 0;
  }

  resetStats(): void {
    this._stats = new PathStats(this.gameProcessor.gameTickCounter);
  }

  /** The game never calls it. Whoever does, every tick, keeps the statistics to a window of recent ticks. */
  printStats(): void {
    this._stats.windowTicks++;
    const age = this.gameProcessor.gameTickCounter - this._stats.windowStartTick;
    if (age >= gameConfig.pathfinderStatsWindowTicks) this.resetStats();
  }
}

const unwrappedStepRule = Pathfinder.prototype.isUnitMovementBlocked;

/** A land-based air wing can be ferried between any two provinces of its country's range, connected or not. */
export function mayFlyTransfer(unit: Unit, from: Province, to: Province): boolean {
  if (unit.category !== unitCategories.AIR || unit.isCarrierBased || unit.isExiled) return false;
  const range = unit.ownerCountry.provincesWithinAircraftRangeSet;
  return range.has(from) && range.has(to);
}

function getFailureKey({ unit, start, end }: Journey): string {
  return `${unit.ownerCountry.id}_${start.id}_${end.id}_${unit.category}_${unit.isForcedRetreat}_${unit.isExiled}`;
}
