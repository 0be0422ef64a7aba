// Fills a library in a file of its own and times its requests on loopback, from sending to the last byte of the answer.
import { randomUUID } from 'node:crypto';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { REQUEST_MARKER_HEADER } from '@/server/protocol/lobby';
import { readBuiltInScenario } from '@/simulation/testing/builtInWorld';
import { SORT_KEYS } from '../../services/matchmaker/library/listings';
import { type LocalServices, serveLocally } from '../../services/testing/localServices';
import { printRow, quantile } from '../bench-screen/report';
import { stockLibrary } from './stock';

const ROUNDS = 200;
/** A slow request gets fewer rounds. */
const MAX_MS_PER_ROW = 10_000;
const LIST_BUDGET_MS = 50;
const DOCUMENT_BUDGET_MS = 100;

/** Every request comes from a new account, which no limit stops. */
async function timeRequest({ services, matchmakerIp }: LocalServices, path: string, body?: string): Promise<number> {
  // Signing in comes before the clock starts, so its cost is not part of the figure.
  const { gameToken } = services.accounts.signIn(randomUUID(), 'Somebody');
  const headers = { [REQUEST_MARKER_HEADER]: 'bench', Authorization: `Bearer ${gameToken}` };
  // A single request that takes as long as a whole row is aborted. The rejection ends the
  // benchmark instead of leaving it to hang.
  const signal = AbortSignal.timeout(MAX_MS_PER_ROW);
  const startedAt = performance.now();
  // Without a body `method` is undefined and fetch falls back to GET.
  const response = await fetch(`${matchmakerIp}/scenarios/${path}`, { method: body && 'POST', headers, body, signal });
  if (!response.ok) throw new Error(`${path} was refused: ${await response.text()}`);
  await response.arrayBuffer();
  return performance.now() - startedAt;
}

async function measure(name: string, budgetMs: number, timeOnce: () => Promise<number>): Promise<void> {
  const times: number[] = [];
  const endsAt = performance.now() + MAX_MS_PER_ROW;
  // The clock is looked at only between requests, so there is at least one time to take quantiles
  // of, and a row may overrun by one request.
  while (times.length < ROUNDS && performance.now() < endsAt) times.push(await timeOnce());
  const holds = quantile(times, 0.99) < budgetMs;
  const figures = [quantile(times, 0.5), quantile(times, 0.99), budgetMs].map((ms) => ms.toFixed(1));
  printRow(name, ...figures, holds ? 'holds' : 'FAILS');
  // Sets only the exit code, so the remaining rows are still measured and the cleanup still runs.
  if (!holds) process.exitCode = 1;
}

async function benchmark(site: LocalServices): Promise<void> {
  stockLibrary(site.services);
  printRow('ms', 'median', '99 in 100', 'budget');
  for (const sort of SORT_KEYS) await measure(sort, LIST_BUDGET_MS, () => timeRequest(site, `browse?sort=${sort}`));
  await measure('search', LIST_BUDGET_MS, () => timeRequest(site, 'search?q=war+of'));

  const world = readBuiltInScenario('1936');
  // Each round publishes under a new id and leaves it here. The download row fetches the last one,
  // so it has to come after the publishing row.
  let scenarioId = '';
  await measure('publishing 1936', DOCUMENT_BUDGET_MS, () => {
    scenarioId = randomUUID();
    // The document is turned into JSON before `timeRequest` is entered, so that work is not timed.
    return timeRequest(site, 'publish', JSON.stringify({ scenario: { ...world, longDescription: '', scenarioId } }));
  });
  await measure('downloading 1936', DOCUMENT_BUDGET_MS, () => timeRequest(site, `download/${scenarioId}`));
}

const folder = mkdtempSync(join(tmpdir(), 'kestrova-library-'));
const site = await serveLocally(join(folder, 'accounts.db'));
try {
  await benchmark(site);
} finally {
  // Closed before the folder goes, because the database file lies in it and some systems refuse to
  // delete an open file. Both steps also run when the benchmark throws.
  await site.close();
  rmSync(folder, { recursive: true });
}
