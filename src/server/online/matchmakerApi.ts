/*
 * Wraps the matchmaker's endpoints for the menus and checks the shape of what comes back before
 * passing it on. Lobby and version requests report through callbacks and go out with whatever
 * token is held, while library requests return promises and wait for the sign-in first. They all
 * go through `auth.request`, which renews a refused token and asks once more.
 */
import { isRecord } from '@/simulation/foundations/values';
import type { MapConfiguration } from '@/simulation/scenario/MapConfiguration';
import type { PublicationReceipt, PublishedScenarioEntry, SortKey } from '../protocol/library';
import type { LobbyAnswer } from '../protocol/lobby';
import { auth } from './auth';
import { MatchmakerRefusal } from './matchmakerRequest';

const CACHE_BUST_RANGE = 100_000;

async function fetchLobby(version: string, region: string): Promise<LobbyAnswer> {
  const answer = await auth.request('POST', '/getLobbyGames', { version, region });
  // Without this check a malformed answer would be passed on as a list of games.
  if (!Array.isArray(answer.servers)) throw new Error('The matchmaker sent no list of games');
  return { version: String(answer.version), servers: answer.servers };
}

/** Waits for the sign-in. If that is refused, the failure carries no status: the library itself was never asked. */
async function askLibrary(path: string, body?: object): Promise<Record<string, unknown>> {
  await auth.login().catch((error) => {
    throw error instanceof MatchmakerRefusal ? new Error(error.message, { cause: error }) : error;
  });
  // The presence of a body picks the method: searches and downloads are read with GET, publishing
  // and rating are sent with POST.
  return auth.request(body ? 'POST' : 'GET', `/scenarios/${path}`, body);
}

/**
 * Anything but an array becomes an empty list, so a malformed answer looks like no results.
 */
const listOf = ({ scenarios }: Record<string, unknown>): { scenarios: PublishedScenarioEntry[] } => ({
  scenarios: Array.isArray(scenarios) ? scenarios : [],
});

/** Without a prototype, since authors choose the ids of their scenarios. */
function figuresOf(value: unknown): Record<string, number> {
  // On an ordinary object an id such as "constructor" would find an inherited value even when the
  // server sent no figure for it.
  const figures: Record<string, number> = Object.create(null);
  for (const [id, figure] of Object.entries(isRecord(value) ? value : {})) figures[id] = Number(figure);
  return figures;
}

/**
 * Compares the id and looks for a list of countries; the rest of the scenario is taken as it came.
 */
function isScenarioWithId(value: unknown, scenarioId: string): value is MapConfiguration {
  return isRecord(value) && value.scenarioId === scenarioId && Array.isArray(value.countries);
}

type OnError = (error: unknown) => void;

export const matchmakerApi = {
  getLobbyGames(version: string, region: string, onSuccess: (answer: LobbyAnswer) => void, onError: OnError): void {
    // With `catch` at the end of the chain, an exception thrown inside `onSuccess` also reaches
    // `onError`. In `getGameVersion` below it does not, as both handlers are given to the same
    // `then`.
    fetchLobby(version, region).then(onSuccess).catch(onError);
  },

  getGameVersion(onSuccess: (answer: Record<string, unknown>) => void, onError: OnError): void {
    // The random number makes the address differ between calls, so that a cache does not answer
    // with an old version.
    const path = `/currentGameVersion?cachebust=${Math.random() * CACHE_BUST_RANGE}`;
    auth.request('GET', path).then(onSuccess, onError);
  },

  async publishScenario(scenario: object): Promise<PublicationReceipt> {
    const { scenarioId, scenarioVersion } = await askLibrary('publish', { scenario });
    // A receipt is given out after both fields have proved to be of the right type; otherwise the
    // publication counts as failed.
    if (typeof scenarioId === 'string' && typeof scenarioVersion === 'number') return { scenarioId, scenarioVersion };
    throw new Error('The library did not confirm the publication');
  },

  async browsePublishedScenarios(sortKey: SortKey) {
    return listOf(await askLibrary(`browse?sort=${sortKey}`));
  },

  async searchPublishedScenarios(query: string) {
    return listOf(await askLibrary(`search?${new URLSearchParams({ q: query })}`));
  },

  async downloadPublishedScenario(scenarioId: string): Promise<MapConfiguration> {
    // Encoding keeps an id with a slash or a question mark within one segment of the path.
    const answer: unknown = await askLibrary(`download/${encodeURIComponent(scenarioId)}`);
    if (isScenarioWithId(answer, scenarioId)) return answer;
    throw new Error('The library sent something other than the scenario');
  },

  async checkScenarioVersions(scenarioIds: string[]) {
    // Figures pass through `Number`, so "3" arrives as 3 and text that is no number as NaN.
    return { versions: figuresOf((await askLibrary('checkVersions', { scenarioIds })).versions) };
  },

  async ratePublishedScenario(scenarioId: string, rating: number): Promise<void> {
    await askLibrary(`rate/${encodeURIComponent(scenarioId)}`, { rating });
  },

  async getMyRatings(scenarioIds: string[]) {
    return { ratings: figuresOf((await askLibrary('myRatings', { scenarioIds })).ratings) };
  },
};
