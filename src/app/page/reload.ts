/** Every game ends in a reload of the page. What the next page must know travels in the storage of the tab. */

import { getReleaseId } from './deployment';

export type TabKey = 'loadGameCrashError' | 'joinFailed' | 'startOutdated' | 'steamPendingJoin';

const SERVER_PATIENCE_MS = 10_000;

function askBeforeLeaving(event: BeforeUnloadEvent): void {
  event.preventDefault();
  event.returnValue = 'Exit Game?';
}

export function guardAgainstLeaving(): void {
  window.addEventListener('beforeunload', askBeforeLeaving);
}

/** Reloads without the browser's "leave page?" question: the screen is black by now, and a refusal would leave it so. */
export function reloadPage(): void {
  window.removeEventListener('beforeunload', askBeforeLeaving);
  window.location.reload();
}

/** The server has another build by now, and no longer the code that this page has not fetched yet. */
export async function isOutdated(): Promise<boolean> {
  try {
    const options = { cache: 'no-store', signal: AbortSignal.timeout(SERVER_PATIENCE_MS) } as const;
    const page = await (await fetch(location.pathname, options)).text();
    const latest = getReleaseId(new DOMParser().parseFromString(page, 'text/html'));
    return latest !== '' && latest !== getReleaseId();
  } catch {
    return false;
  }
}

export function keepAcrossReload(key: TabKey, text: string): void {
  try {
    sessionStorage.setItem(key, text);
  } catch {
    // Without storage the next page merely starts without its notice.
  }
}

export function isKeptAcrossReload(key: TabKey): boolean {
  try {
    return sessionStorage.getItem(key) !== null;
  } catch {
    return false;
  }
}

/** Reads and removes what the previous page kept. */
export function takeKeptAcrossReload(key: TabKey): string | null {
  try {
    const text = sessionStorage.getItem(key);
    sessionStorage.removeItem(key);
    return text;
  } catch {
    return null;
  }
}
