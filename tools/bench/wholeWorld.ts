/*
 * Runs a whole world for a number of ticks and prints its speed, its slowest ticks and the share
 * of each step. The first tick is timed apart, and the skipped ones pass before the stopwatches
 * are reset, so that neither enters the averages. Each measured tick is kept twice, with and
 * without the state hash.
 */
import type { GameProcessor } from '@/simulation/GameProcessor';
import { runTicks } from '@/simulation/testing/testWorld';
import { resetSteps, timeSteps } from './steps';

function timeTick(game: GameProcessor): number {
  const start = performance.now();
  game.onTick([]);
  return performance.now() - start;
}

function describeSlowest(tickMs: Float64Array): string {
  const sorted = tickMs.toSorted();
  // Rounds the rank up: of 1,000 ticks, 0.999 gives index 998, the last but one, and 1 gives the
  // slowest.
  const quantile = (share: number) => sorted[Math.ceil(share * sorted.length) - 1]?.toFixed(1);
  return `999 of 1,000 under ${quantile(0.999)} ms; slowest ${quantile(1)} ms`;
}

/** Everything on: ticks a second, the slow ticks, and each step's share. */
export function benchWholeWorld(name: string, game: GameProcessor, skippedTicks: number, ticks: number): void {
  // Before the first tick: fitted later, the stopwatches would make the engine discard the code it has compiled.
  const steps = timeSteps(game);
  const firstMs = timeTick(game);
  runTicks(game, skippedTicks);
  resetSteps(steps);
  const hashMs = () => steps.get('state hash')?.totalMs ?? 0;
  const [tickMs, unhashedMs] = [new Float64Array(ticks), new Float64Array(ticks)];
  for (let tick = 0; tick < ticks; tick++) {
    const hashedBeforeMs = hashMs();
    const ms = timeTick(game);
    tickMs[tick] = ms;
    // The hash's total only grows here, so its rise is this tick's share: a tick of 6 ms in which
    // it goes from 40 to 41.5 counts as 4.5.
    unhashedMs[tick] = ms - (hashMs() - hashedBeforeMs);
  }
  const totalMs = tickMs.reduce((sum, ms) => sum + ms, 0);

  console.log(
    `\n${name}, ${ticks} ticks from tick ${skippedTicks + 1}: ${Math.round((1000 * ticks) / totalMs)} ticks a second`,
  );
  console.log(`  tick 0 ${firstMs.toFixed(0)} ms; ${describeSlowest(tickMs)}`);
  console.log(`  without the hash, as a single player has them: ${describeSlowest(unhashedMs)}`);
  console.log(
    `  at the end ${game.UNITS.getCount()} units, ${game.WARS.getCount()} wars, heap ${Math.round(process.memoryUsage().heapUsed / 2 ** 20)} MB`,
  );
  for (const [step, time] of steps) {
    const share = `${((100 * time.totalMs) / totalMs).toFixed(0)} %`;
    console.log(
      `  ${step.padEnd(20)}${share.padStart(5)}  ${(time.totalMs / ticks).toFixed(3)} ms a tick, at worst ${time.worstMs.toFixed(1)}`,
    );
  }
}
