// Tells whoever runs the game what went wrong, if the deployment has given an address for that.

import type { App } from 'vue';
import { auth } from '@/server/online/auth';
import { errorText } from '../formatting/errorText';
import { deployment, getReleaseId } from '../page/deployment';

/** Bounds what an error can send whose text is a little different in every frame. */
const MAX_REPORTS_A_PAGE = 50;
const WITHHELD = '[withheld]';

export interface CrashDetails {
  /** Short values that reports are sorted by. */
  tags?: Record<string, unknown>;
  extra?: Record<string, unknown>;
}

const reported = new Set<string>();

/** Never throws, and says nothing of its own failures. */
export async function reportCrash(error: unknown, { tags = {}, extra = {} }: CrashDetails = {}): Promise<void> {
  if (!deployment.crashReportUrl || reported.size >= MAX_REPORTS_A_PAGE) return;
  try {
    const { name, stack } = error instanceof Error ? error : { name: 'Error', stack: undefined };
    const message = errorText(error);
    const signature = `${name} ${message}`;
    if (reported.has(signature)) return;
    reported.add(signature);

    const report = { release: getReleaseId(), userAgent: navigator.userAgent, name, message, stack, tags, extra };
    await fetch(deployment.crashReportUrl, {
      method: 'POST',
      headers: { 'Content-Type': 'application/json' },
      credentials: 'omit',
      body: withoutSecrets(JSON.stringify(report)),
    });
  } catch {}
}

/** An error may quote the request or the address that failed. */
function withoutSecrets(text: string): string {
  const seed = auth.platform?.kind === 'browser' ? auth.platform.seed : null;
  return [auth.getGameToken(), seed]
    .flatMap((secret) => (secret ? [secret, encodeURIComponent(secret)] : []))
    .reduce((rest, secret) => rest.replaceAll(secret, WITHHELD), text);
}

export function reportUncaughtErrors(): void {
  window.addEventListener('error', ({ error, message }) => reportCrash(error ?? message));
  window.addEventListener('unhandledrejection', ({ reason }) => reportCrash(reason));
}

export function reportComponentErrors(app: App): void {
  app.config.errorHandler = (error, component, hook) => {
    console.error(error);
    reportCrash(error, { tags: { component: component?.$options.name, hook } });
  };
}
