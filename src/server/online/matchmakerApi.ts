import type { LobbyAnswer } from '../protocol/lobby';
import { auth } from './auth';
import { requestMatchmaker } from './matchmakerRequest';

const CACHE_BUST_RANGE = 100_000;

async function fetchLobby(version: string, region: string): Promise<LobbyAnswer> {
  const answer = await requestMatchmaker('POST', '/getLobbyGames', auth.gameAuthHeaders(), { version, region });
  if (!Array.isArray(answer.servers)) throw new Error('The matchmaker sent no list of games');
  return { version: String(answer.version), servers: answer.servers };
}

type OnError = (error: unknown) => void;

export const matchmakerApi = {
  getLobbyGames(version: string, region: string, onSuccess: (answer: LobbyAnswer) => void, onError: OnError): void {
    fetchLobby(version, region).then(onSuccess, onError);
  },

  getGameVersion(onSuccess: (answer: Record<string, unknown>) => void, onError: OnError): void {
    const path = `/currentGameVersion?cachebust=${Math.random() * CACHE_BUST_RANGE}`;
    requestMatchmaker('GET', path, auth.gameAuthHeaders()).then(onSuccess, onError);
  },
};
