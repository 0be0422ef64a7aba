import { isRecord } from '@/simulation/utilFuncs/values';
import { serverEndpoints } from './serverEndpoints';

const PATIENCE_MS = 20_000;

/** Resolves with the answer's body. A refusal rejects, with the matchmaker's own words where it gave some. */
export async function requestMatchmaker(
  method: 'GET' | 'POST' | 'DELETE',
  path: string,
  headers: Record<string, string>,
  body?: object,
): Promise<Record<string, unknown>> {
  const response = await fetch(serverEndpoints.production.matchmakerIp + path, {
    method,
    headers: body ? { ...headers, 'Content-Type': 'application/json' } : headers,
    body: body && JSON.stringify(body),
    signal: AbortSignal.timeout(PATIENCE_MS),
  });
  const parsed: unknown = await response.json().catch(() => null);
  const answer = isRecord(parsed) ? parsed : {};
  if (response.ok) return answer;
  throw new Error(typeof answer.message === 'string' ? answer.message : `The matchmaker answered ${response.status}`);
}
