/*
 * Steps a world through a number of ticks from the command line, then prints a summary of its
 * state and speed. The options choose the kind of run, but the loop knows it only by its game, its
 * step and an optional finish. The counters and the chronicle must listen before the first step,
 * or they would miss its events.
 */
import { parseArgs } from 'node:util';
import type { GameProcessor } from '@/simulation/GameProcessor';
import { hashTexts } from '@/simulation/maths/hash';
import { checkWorld } from '@/simulation/testing/checkWorld';
import { runTool, wholeNumber } from '../commandLine';
import { readScenario } from '../worlds';
import { dateOf, keepChronicle } from './chronicle';
import { type Run, runAlone, runWithPlayers, runWithResumes } from './runs';
import { readScript } from './script';

const USAGE = `npm run sim -- --scenario fixture|1936|modern --ticks N --seed TEXT
  [--actions FILE] [--json] [--chronicle] [--check] [--check-resume K | --players N]`;

/**
 * With 1200 ticks, --check looks at the world after loop ticks 0, 500, 1000 and 1199, the last one
 * whatever its number.
 */
const CHECK_INTERVAL_TICKS = 500;
const PROGRESS_INTERVAL_TICKS = 100;

/**
 * Numbers stay text here; wholeNumber reads them later, and names the option it was given.
 */
const readOptions = () =>
  parseArgs({
    options: {
      help: { type: 'boolean' },
      scenario: { type: 'string', default: 'fixture' },
      ticks: { type: 'string', default: '1000' },
      seed: { type: 'string', default: 'a' },
      actions: { type: 'string' },
      json: { type: 'boolean' },
      chronicle: { type: 'boolean' },
      check: { type: 'boolean' },
      'check-resume': { type: 'string' },
      players: { type: 'string' },
    },
  }).values;

function startRun(
  { scenario: name, seed, players, 'check-resume': resumes }: ReturnType<typeof readOptions>,
  ticks: number,
): Run {
  const scenario = readScenario(name);
  if (players && resumes) throw new Error('--players and --check-resume are runs of their own: give one of them');
  if (players) return runWithPlayers(scenario, seed, ticks, wholeNumber('players', players));
  if (resumes) return runWithResumes(scenario, seed, ticks, wholeNumber('check-resume', resumes));
  return runAlone(scenario, seed);
}

/**
 * The handlers go on writing to the returned object, so it is read only after the loop. A province
 * that changes hands twice counts twice.
 */
function countDeeds(game: GameProcessor) {
  const totals = { warsDeclared: 0, provincesTaken: 0 };
  game.events.on('onAddWar', () => totals.warsDeclared++);
  game.events.on('onProvinceChangeOwnership', () => totals.provincesTaken++);
  return totals;
}

/**
 * Five faults at most go into the message, which keeps it readable when much is broken at once.
 */
function assertSound(game: GameProcessor): void {
  const faults = checkWorld(game);
  if (faults.length > 0) throw new Error(`At tick ${game.gameTickCounter}: ${faults.slice(0, 5).join('; ')}`);
}

/**
 * The hash lets two runs be compared by one value. It is taken over the JSON text, so the order of
 * keys and lists counts as well as their contents.
 */
function describeWorld(game: GameProcessor) {
  // The game's id holds the time of day.
  const { gameId: _, ...state } = game.serializeFullGameState();
  return {
    tick: game.gameTickCounter,
    hash: hashTexts([JSON.stringify(state)]),
    countries: game.COUNTRIES.getCount(),
    capitulated: game.CAPITULATED_COUNTRIES.size,
    units: game.UNITS.getCount(),
    wars: game.WARS.getCount(),
    battles: game.BATTLES.getCount(),
  };
}

runTool(() => {
  const options = readOptions();
  if (options.help) return console.log(USAGE);

  const ticks = wholeNumber('ticks', options.ticks);
  const script = options.actions ? readScript(options.actions) : undefined;
  const { game, step, finish } = startRun(options, ticks);
  const deeds = countDeeds(game);
  if (options.chronicle) keepChronicle(game);

  let totalMs = 0;
  let slowestMs = 0;
  for (let tick = 0; tick < ticks; tick++) {
    const start = performance.now();
    step(script?.get(tick) ?? []);
    const ms = performance.now() - start;
    totalMs += ms;
    // The first step counts in the total but not here, so a costly start cannot pass for the
    // slowest tick.
    if (tick > 0) slowestMs = Math.max(slowestMs, ms);
    if (options.check && (tick % CHECK_INTERVAL_TICKS === 0 || tick === ticks - 1)) assertSound(game);
    // The carriage return lets each progress line overwrite the last; output that is not a
    // terminal gets none.
    if (process.stderr.isTTY && tick % PROGRESS_INTERVAL_TICKS === 0)
      process.stderr.write(`${dateOf(game)}  tick ${tick} of ${ticks}\r`);
  }
  // A run whose worlds have parted throws here, before any result is printed.
  finish?.();

  // The clock stops before the checks and the progress line, so neither lowers the speed: 1000
  // ticks in 4000 ms give 250 per second.
  const result = {
    ...describeWorld(game),
    ...deeds,
    ticksPerSecond: Math.round((1000 * ticks) / totalMs),
    slowestTickMs: Number(slowestMs.toFixed(1)),
    heapMb: Math.round(process.memoryUsage().heapUsed / 2 ** 20),
  };
  // Wipes what is left of the progress line, at whose start the cursor stands.
  if (process.stderr.isTTY) process.stderr.write('\u001b[K');
  console.log(options.json ? JSON.stringify(result) : result);
});
