// A mod's code fails alike on every player's page, so the world can note the failure and go on.

const logged = new Set<string>();

export function logModFailure(culprit: string, error: unknown): void {
  console.error(`[mods] ${culprit} threw an error:`, error);
}

/** For code that is asked again for every province or country, and would flood the console. */
export function logModFailureOnce(culprit: string, error: unknown): void {
  const failure = `${culprit} ${error instanceof Error ? error.message : ''}`;
  if (!logged.has(failure)) logModFailure(culprit, error);
  logged.add(failure);
}
