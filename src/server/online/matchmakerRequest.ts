import { isRecord } from '@/simulation/foundations/values';
import { serverEndpoints } from './serverEndpoints';

/** How long the matchmaker may be silent. An answer that keeps coming may take any time. */
const PATIENCE_MS = 20_000;
/** The page cannot see how far an upload has come, so it allows for a very slow line. */
const SLOWEST_UPLOAD_BYTES_PER_MS = 2;

/** The matchmaker has answered, with an error status. */
export class MatchmakerRefusal extends Error {
  constructor(
    readonly status: number,
    readonly serverMessage: string | null,
  ) {
    super(serverMessage ?? `The matchmaker answered ${status}`);
  }
}

/** Resolves with the answer's body. A refusal rejects, and so does an answer that is cut or unreadable. */
export async function requestMatchmaker(
  method: 'GET' | 'POST' | 'DELETE',
  path: string,
  headers: Record<string, string>,
  body?: object,
): Promise<Record<string, unknown>> {
  const sent = body && JSON.stringify(body);
  const watchdog = createWatchdog();
  watchdog.allow(PATIENCE_MS + (sent?.length ?? 0) / SLOWEST_UPLOAD_BYTES_PER_MS);
  try {
    const response = await fetch(serverEndpoints.production.matchmakerIp + path, {
      method,
      headers: body ? { ...headers, 'Content-Type': 'application/json' } : headers,
      body: sent,
      signal: watchdog.signal,
    });
    const parsed = await readJson(response, () => watchdog.allow(PATIENCE_MS)).catch(() => null);
    const answer = isRecord(parsed) ? parsed : null;
    if (!response.ok) {
      throw new MatchmakerRefusal(response.status, typeof answer?.message === 'string' ? answer.message : null);
    }
    if (!answer) throw new Error("The matchmaker's answer was cut off or unreadable");
    return answer;
  } finally {
    watchdog.stop();
  }
}

/** Aborts once the time that was last allowed is up. */
function createWatchdog() {
  const controller = new AbortController();
  let timeout: ReturnType<typeof setTimeout> | undefined;
  const stop = () => clearTimeout(timeout);
  return {
    signal: controller.signal,
    stop,
    allow(ms: number): void {
      stop();
      timeout = setTimeout(() => controller.abort(new Error('The matchmaker does not answer')), ms);
    },
  };
}

async function readJson({ body }: Response, onProgress: () => void): Promise<unknown> {
  const reader = body?.getReader();
  const decoder = new TextDecoder();
  let text = '';
  for (;;) {
    onProgress();
    const chunk = (await reader?.read())?.value;
    if (!chunk) return JSON.parse(text);
    text += decoder.decode(chunk, { stream: true });
  }
}
