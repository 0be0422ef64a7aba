/*
 * Keeps running counts of what route searches cost, in total and by caller, and prints a limited
 * number of failures. `Pathfinder` reports each search through `countSearch`, then its outcome
 * through `countRoute` or `countFailure`, except for an air transfer without a route, which gets
 * neither. A failure answered from memory goes to `countCachedFailure` alone. The counts are not
 * cleared in place: a new window gets a new object.
 */
import { unitCategories } from '../kinds';
import type { Province } from '../provinces/Province';
import type { Journey } from './stepRules';
import { isLand } from './terrain';

/**
 * Per statistics object, so a new window may print again.
 */
const MAX_FAILURE_LINES = 20;
const CATEGORY_NAMES = { [unitCategories.LAND]: 'LAND', [unitCategories.WATER]: 'WATER', [unitCategories.AIR]: 'AIR' };

class CallerStats {
  calls = 0;
  totalIters = 0;
  maxIters = 0;
  failed = 0;
  earlyTerminated = 0;
  /** The search of this caller that weighed the most links. */
  worstIters = 0;
  worstFrom = '';
  worstTo = '';
  worstCategory = '';

  constructor(readonly caller: string) {}
}

/** What the route searches have cost, for whoever is tuning them. The simulation never reads it. */
export class PathStats {
  /**
   * `Pathfinder` raises this one itself, before its early exits, so it also counts calls that
   * needed no search.
   */
  totalCalls = 0;
  aStarCalls = 0;
  failedPaths = 0;
  /**
   * Included in `failedPaths` as well; the difference is the failures that were really searched.
   */
  cachedFailures = 0;
  earlyTerminations = 0;
  totalIterations = 0;
  maxIterations = 0;
  maxPathLength = 0;
  failedPathLogs = 0;
  windowTicks = 0;
  readonly callerStats = new Map<string, CallerStats>();
  /** The successful search that weighed the most links. */
  hardestRoute = { length: 0, iterations: 0, description: '' };

  constructor(readonly windowStartTick: number) {}

  countSearch({ unit, start, end }: Journey, caller: string, iterations: number, reachedCap: boolean): void {
    const own = this.statsOf(caller);
    this.aStarCalls++;
    this.totalIterations += iterations;
    this.maxIterations = Math.max(this.maxIterations, iterations);
    own.calls++;
    own.totalIters += iterations;
    if (reachedCap) {
      this.earlyTerminations++;
      own.earlyTerminated++;
    }
    // A tie keeps the earlier search, and one that weighed no links leaves the worst route blank.
    if (iterations <= own.maxIters) return;
    own.maxIters = iterations;
    own.worstIters = iterations;
    own.worstFrom = start.name;
    own.worstTo = end.name;
    own.worstCategory = CATEGORY_NAMES[unit.category];
  }

  /**
   * The length leaves out the starting province. The longest route and the hardest one are tracked
   * apart and may be different searches.
   */
  countRoute({ unit, start, end }: Journey, length: number, iterations: number): void {
    this.maxPathLength = Math.max(this.maxPathLength, length);
    if (iterations <= this.hardestRoute.iterations) return;
    const description = `${unit.ownerCountry.name} ${unit.type} from ${start.name} to ${end.name}`;
    this.hardestRoute = { length, iterations, description };
  }

  countFailure({ unit, start, end }: Journey, caller: string, iterations: number): void {
    this.failedPaths++;
    this.statsOf(caller).failed++;
    // The counts above go on after the limit; only the printing stops.
    if (this.failedPathLogs >= MAX_FAILURE_LINES) return;
    this.failedPathLogs++;
    const { name, isHuman } = unit.ownerCountry;
    console.warn(
      `[Pathfinder FAIL] ${name} ${unit.type}(${CATEGORY_NAMES[unit.category]}) ` +
        `from ${describe(start)} to ${describe(end)} | iters: ${iterations} | isHuman: ${isHuman}`,
    );
  }

  /**
   * No caller is passed, so the callers' own `failed` counts leave these out.
   */
  countCachedFailure(): void {
    this.failedPaths++;
    this.cachedFailures++;
  }

  private statsOf(caller: string): CallerStats {
    const stats = this.callerStats.get(caller) ?? new CallerStats(caller);
    this.callerStats.set(caller, stats);
    return stats;
  }
}

function describe(province: Province): string {
  return `${province.name}(${isLand(province) ? 'land' : 'water'}, owner: ${province.ownerCountry?.name ?? 'none'})`;
}
