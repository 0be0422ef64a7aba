/** What a caught value has to say for itself. */
export function errorText(error: unknown): string {
  return error instanceof Error ? error.message || error.name : String(error);
}
