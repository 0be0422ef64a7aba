/*
 * Times the named steps of a world's tick by replacing methods on the world and its processors
 * with versions that run the original and note how long it took. The replacements stay for as long
 * as the world does and keep adding to the same entries. A benchmark therefore fits them once,
 * warms up, calls resetSteps and reads the map at the end.
 */
import type { GameProcessor } from '@/simulation/GameProcessor';

export interface StepTime {
  totalMs: number;
  /**
   * The longest single call: methods that share a name add up in totalMs, but not here.
   */
  worstMs: number;
}

/** Puts a stopwatch around each step of a world's tick. The times are by the step's name. */
export function timeSteps(game: GameProcessor): Map<string, StepTime> {
  const times = new Map<string, StepTime>();
  function time<Owner extends Record<Method, (...args: never[]) => unknown>, Method extends string>(
    name: string,
    owner: Owner,
    method: Method,
  ) {
    const step = owner[method];
    // A name used before gets its existing entry, so that both methods count towards one step.
    const spent = times.get(name) ?? { totalMs: 0, worstMs: 0 };
    times.set(name, spent);
    Object.assign(owner, {
      [method](...args: never[]) {
        const start = performance.now();
        step.apply(owner, args);
        const ms = performance.now() - start;
        spent.totalMs += ms;
        spent.worstMs = Math.max(spent.worstMs, ms);
      },
    });
  }

  time('world analysis', game.globalAi, 'onTick');
  time('computer players', game, 'runAi');
  time('orders', game, 'processActions');
  time('movement', game, 'updateUnitMovement');
  time('ranges', game, 'updatePendingRanges');
  time('battles', game, 'updateBattles');
  time('relations', game.diplomacyProcessor, 'updateCountryRelationsTicker');
  time('wars and proposals', game.diplomacyProcessor, 'updateDiplomaticProposals');
  time('wars and proposals', game.diplomacyProcessor, 'updateWars');
  time('construction', game.buildProcessor, 'updateBuildProgress');
  time('construction', game.buildProcessor, 'updateCasusBelliProgress');
  time('technology', game.techProcessor, 'updateTechnologies');
  time('resources', game.resourcesProcessor, 'updateResources');
  time('scripted events', game.gameEventProcessor, 'processTick');
  time('state hash', game, 'hashGameState');
  return times;
}

export function resetSteps(times: Map<string, StepTime>): void {
  // The entries are emptied in place because the stopwatches hold on to them; new objects in the
  // map would stay at zero.
  for (const spent of times.values()) Object.assign(spent, { totalMs: 0, worstMs: 0 });
}
