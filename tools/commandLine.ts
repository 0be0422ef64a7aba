export function wholeNumber(flag: string, text: string): number {
  if (!/^\d+$/.test(text)) throw new Error(`--${flag} takes a whole number, not "${text}"`);
  return Number(text);
}

/** A computer player that finds no route is no fault, and no result either. */
function dropRouteWarnings(): void {
  const { warn } = console;
  console.warn = (...line) => void (String(line[0]).startsWith('[Pathfinder FAIL]') || warn(...line));
}

/** A failure is one line and a failing exit code. Set DEBUG for its stack, and for the world's failed routes. */
export function runTool(tool: () => void): void {
  if (!process.env.DEBUG) dropRouteWarnings();
  try {
    tool();
  } catch (error) {
    console.error(error instanceof Error && !process.env.DEBUG ? error.message.split('\n')[0] : error);
    process.exitCode = 1;
  }
}
