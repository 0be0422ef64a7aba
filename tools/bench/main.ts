// npm run bench [-- --scenario fixture|1936|modern] [--ticks N] [--skip N] [--seed TEXT] [--movement]
import { parseArgs } from 'node:util';
import { yearsToTicks } from '@/simulation/utilFuncs/time';
import { runTool, wholeNumber } from '../commandLine';
import { readScenario, startWorld } from '../worlds';
import { benchMovement } from './movement';
import { benchWholeWorld } from './wholeWorld';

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
  for (const name of scenario ? [scenario] : ['fixture', '1936', 'modern']) {
    benchWholeWorld(name, startWorld(readScenario(name), seed), wholeNumber('skip', skip), wholeNumber('ticks', ticks));
  }
});
