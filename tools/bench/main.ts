// npm run bench [-- --scenario fixture|1936|modern] [--ticks N] [--skip N] [--seed TEXT] [--movement]
import { parseArgs } from 'node:util';
import { yearsToTicks } from '@/simulation/maths/time';
import { runTool, wholeNumber } from '../commandLine';
import { readScenario, startWorld } from '../worlds';
import { benchMovement } from './movement';
import { benchWholeWorld } from './wholeWorld';

/** Each is a scenario and the ticks that pass unmeasured. The sixth year of 1936 is one of world war. */
const USUAL_RUNS = [
  ['fixture', 0],
  ['1936', 0],
  ['1936', yearsToTicks(5)],
  ['modern', 0],
] as const;

runTool(() => {
  const { scenario, ticks, skip, seed, movement } = parseArgs({
    options: {
      scenario: { type: 'string' },
      ticks: { type: 'string', default: String(yearsToTicks(1)) },
      skip: { type: 'string', default: '0' },
      seed: { type: 'string', default: 'a' },
      movement: { type: 'boolean' },
    },
  }).values;
  if (movement || !scenario) benchMovement(startWorld(readScenario(scenario ?? '1936'), seed));
  if (movement) return;
  for (const [name, skippedTicks] of scenario ? [[scenario, wholeNumber('skip', skip)] as const] : USUAL_RUNS) {
    benchWholeWorld(name, startWorld(readScenario(name), seed), skippedTicks, wholeNumber('ticks', ticks));
  }
});
