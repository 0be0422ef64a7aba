// Loads the relay on loopback for a few seconds, and measures how long a frame takes from its sender to its receiver.
// The relay runs in a thread of its own; all hosts and players share this one, so their work counts into the delay.
import { once } from 'node:events';
import { setTimeout as sleep } from 'node:timers/promises';
import { parseArgs } from 'node:util';
import { isMainThread, parentPort, Worker, workerData } from 'node:worker_threads';
import { serveLocally } from '../../services/testing/localServices';
import { wholeNumber } from '../commandLine';
import { type Load, type Measurement, measureLoad, type Target } from './load';

const LOADS: Load[] = [
  { games: 100, playersPerGame: 8 },
  { games: 1, playersPerGame: 100 },
];
const MAX_SECONDS = 60;
const DELAY_LIMIT_MS = 20;
/** On top of the measuring time, for connecting and for the last frames. */
const GRACE_MS = 60_000;

async function serveRelay(accountCount: number): Promise<void> {
  const { relayUrl, services } = await serveLocally();
  const tokens = Array.from({ length: accountCount }, (_, i) => services.accounts.signIn(`${i}`, `${i}`).gameToken);
  parentPort?.postMessage({ relayUrl, tokens } satisfies Target);
}

function report({ games, playersPerGame }: Load, { expected, outOfOrder, delaysMs }: Measurement): boolean {
  const sorted = Float64Array.from(delaysMs).sort();
  const percentile = (share: number) => sorted[Math.ceil(share * sorted.length) - 1] ?? Infinity;
  const lost = expected - sorted.length;
  const holds = lost === 0 && outOfOrder === 0 && percentile(0.99) < DELAY_LIMIT_MS;
  const [median, p99, worst] = [0.5, 0.99, 1].map((share) => percentile(share).toFixed(1));
  console.log(
    `${games} x ${playersPerGame} players: ${expected} frames, ${lost} lost, ${outOfOrder} out of order; ` +
      `delay ${median} ms median, ${p99} ms for 99 in 100, ${worst} ms at worst: ${holds ? 'holds' : 'FAILS'}`,
  );
  return holds;
}

async function benchmark(): Promise<void> {
  const { values } = parseArgs({ options: { seconds: { type: 'string', default: '10' } } });
  const durationMs = 1000 * Math.min(MAX_SECONDS, wholeNumber('seconds', values.seconds));
  for (const load of LOADS) {
    const relay = new Worker(new URL(import.meta.url), { workerData: load.playersPerGame });
    const [target] = await once(relay, 'message');
    const measurement = await Promise.race([
      measureLoad(target, load, durationMs),
      sleep(durationMs + GRACE_MS, null, { ref: false }),
    ]);
    await relay.terminate();
    if (!measurement) throw new Error('The relay has stopped answering');
    if (!report(load, measurement)) process.exitCode = 1;
  }
}

await (isMainThread ? benchmark() : serveRelay(workerData));
