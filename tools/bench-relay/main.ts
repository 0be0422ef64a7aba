// Loads the relay on loopback, measures how long a frame takes from its sender to its receiver, and searches for the
// most games that it carries. The relay has one thread, as in `npm start`; the players are spread over others.
import { once } from 'node:events';
import { availableParallelism } from 'node:os';
import { setTimeout as sleep } from 'node:timers/promises';
import { parseArgs } from 'node:util';
import { isMainThread, parentPort, Worker, workerData } from 'node:worker_threads';
import { LIMITS } from '../../services/limits/limits';
import { IN_MEMORY } from '../../services/OnlineServices';
import { serveLocally } from '../../services/testing/localServices';
import { wholeNumber } from '../commandLine';
import { type Load, type Measurement, openLoad, type Target } from './load';

/**
 * The search for the most games starts from this load and changes only its number of games.
 */
const USUAL_LOAD: Load = { games: 100, playersPerGame: 8 };
const FULL_GAME: Load = { games: 1, playersPerGame: 100 };
/** Each doubles the games, or halves the gap between what held and what did not. */
const SEARCH_STEPS = 7;
const MAX_SECONDS = 60;
const DELAY_LIMIT_MS = 20;
/** On top of the measuring time, for connecting and for the last frames. */
const GRACE_MS = 30_000;
/**
 * Leaves two cores, for the relay and for the main thread, but takes at least one thread and at
 * most four: 8 cores give 4 threads, 2 cores give 1.
 */
const PLAYER_THREADS = Math.max(1, Math.min(4, availableParallelism() - 2));

/** All players come from one address, and all games share their accounts. */
const LIFTED_LIMITS = {
  ...LIMITS,
  gamesPerAccount: Infinity,
  connections: Infinity,
  relaySockets: Infinity,
  newRelaySockets: { burst: Infinity, perSecond: 0 },
};

/**
 * What a worker finds in `workerData`. The presence of `load` decides whether it plays or serves
 * the relay.
 */
type Job = { accountCount: number } | { target: Target; load: Load };

async function serveRelay(accountCount: number): Promise<void> {
  const { relayUrl, services } = await serveLocally(IN_MEMORY, { limits: LIFTED_LIMITS });
  // One account per seat, not per player: seat 3 of every game uses the same token.
  const tokens = Array.from({ length: accountCount }, (_, i) => services.accounts.signIn(`${i}`, `${i}`).gameToken);
  parentPort?.postMessage({ relayUrl, tokens } satisfies Target);
}

async function playWhenTold(target: Target, load: Load): Promise<void> {
  const play = await openLoad(target, load);
  // The listener is in place before "connected" is sent, because the main thread answers with the
  // duration once it has heard that from all players.
  parentPort?.once('message', async (durationMs) => parentPort?.postMessage(await play(durationMs)));
  parentPort?.postMessage('connected');
}

/** Null when the relay does not get through it. */
async function measure({ games, playersPerGame }: Load, durationMs: number): Promise<Measurement[] | null> {
  const threads: Worker[] = [];
  // Each thread is noted as it starts, so those of a run that never finishes can be stopped as
  // well.
  const startThread = (job: Job) => {
    const thread = new Worker(new URL(import.meta.url), { workerData: job });
    threads.push(thread);
    return thread;
  };
  // Takes the next message only, so each call must come before the answer that it waits for. It
  // rejects if the thread fails with an error.
  const answerOf = async (thread: Worker) => (await once(thread, 'message'))[0];
  const run = async () => {
    const target = await answerOf(startThread({ accountCount: playersPerGame }));
    // The rounded shares add up to the whole: 10 games on 4 threads are 2, 2, 3 and 3, and a
    // single game goes to the last thread while the others play none.
    const players = Array.from({ length: PLAYER_THREADS }, (_, index) =>
      startThread({ target, load: { games: Math.floor((games + index) / PLAYER_THREADS), playersPerGame } }),
    );
    // Nobody plays until all are connected, so connecting does not disturb the delays and the
    // threads start together.
    await Promise.all(players.map(answerOf));
    for (const thread of players) thread.postMessage(durationMs);
    return Promise.all(players.map(answerOf));
  };
  // The timer runs from the start of the first thread. It is not `ref`ed, so after a run that
  // finished in time it does not keep the process alive.
  const measurements = await Promise.race([run(), sleep(durationMs + GRACE_MS, null, { ref: false })]);
  // The relay last, or the players would see their sockets fail.
  for (const thread of threads.toReversed()) await thread.terminate();
  return measurements;
}

async function holds(load: Load, durationMs: number): Promise<boolean> {
  const title = `${load.games} x ${load.playersPerGame} players`;
  const measurements = await measure(load, durationMs);
  if (!measurements) {
    console.log(`${title}: the relay falls behind for good`);
    return false;
  }
  const total = (figure: 'expected' | 'outOfOrder') => measurements.reduce((sum, each) => sum + each[figure], 0);
  // A typed array sorts by number, where a plain array would sort the delays as text and put 10
  // before 9.
  const sorted = Float64Array.from(measurements.flatMap(({ delaysMs }) => delaysMs)).sort();
  // Nearest rank: of 1,000 delays, 0.99 takes the 990th, at index 989. If no frame arrived the
  // result is Infinity, so an empty run cannot count as good.
  const percentile = (share: number) => sorted[Math.ceil(share * sorted.length) - 1] ?? Infinity;
  const lost = total('expected') - sorted.length;
  const isGood = lost === 0 && total('outOfOrder') === 0 && percentile(0.99) < DELAY_LIMIT_MS;
  const [median, p99, worst] = [0.5, 0.99, 1].map((share) => percentile(share).toFixed(1));
  console.log(
    `${title}: ${total('expected')} frames, ${lost} lost, ${total('outOfOrder')} out of order; ` +
      `delay ${median} ms median, ${p99} ms for 99 in 100, ${worst} ms at worst: ${isGood ? 'holds' : 'too much'}`,
  );
  return isGood;
}

async function findMostGames(usualLoadHolds: boolean, durationMs: number): Promise<number> {
  // `held` is a number that passed, or 0, and `failed` one that did not, or Infinity while none is
  // known.
  let [held, failed] = usualLoadHolds ? [USUAL_LOAD.games, Infinity] : [0, USUAL_LOAD.games];
  // Stops once the gap is at most a twentieth of what held, or one game. If 325 is the true limit,
  // the tries are 200, 400, 300, 350, 325 and 338; then the gap of 13 is below 16.25 and the
  // result is 325.
  for (let step = 0; step < SEARCH_STEPS && failed - held > Math.max(1, held / 20); step++) {
    const games = failed === Infinity ? 2 * held : Math.round((held + failed) / 2);
    if (await holds({ ...USUAL_LOAD, games }, durationMs)) held = games;
    else failed = games;
  }
  return held;
}

async function benchmark(): Promise<void> {
  const { values } = parseArgs({ options: { seconds: { type: 'string', default: '8' } } });
  const durationMs = 1000 * Math.min(MAX_SECONDS, wholeNumber('seconds', values.seconds));
  const fullGameHolds = await holds(FULL_GAME, durationMs);
  const usualLoadHolds = await holds(USUAL_LOAD, durationMs);
  const games = await findMostGames(usualLoadHolds, durationMs);
  console.log(`One process carries ${games} games of 8, with 99 in 100 frames under ${DELAY_LIMIT_MS} ms.`);
  // Only the two fixed loads decide over success. The number found by the search is printed and
  // fails nothing.
  if (fullGameHolds && usualLoadHolds) return;
  console.error('FAILS: the first two loads must hold.');
  process.exitCode = 1;
}

const job: Job = workerData;
// The workers are started from this same module, so it branches here. In the main thread
// `workerData` is null and `job` is not touched.
if (isMainThread) await benchmark();
else await ('load' in job ? playWhenTold(job.target, job.load) : serveRelay(job.accountCount));
