export function wholeNumber(flag: string, text: string): number {
  if (!/^\d+$/.test(text)) throw new Error(`--${flag} takes a whole number, not "${text}"`);
  return Number(text);
}

/** A unit that finds no route or no retreat is no fault, and no result either. */
const WORLDS_REMARKS = /^\[(Pathfinder FAIL|unitForceRetreat)\]/;

function dropWorldsRemarks(): void {
  const { warn } = console;
  console.warn = (...line) => void (WORLDS_REMARKS.test(String(line[0])) || warn(...line));
}

/** A failure is one line and a failing exit code. Set DEBUG for its stack, and for the world's remarks. */
export function runTool(tool: () => void): void {
  if (!process.env.DEBUG) dropWorldsRemarks();
  try {
    tool();
  } catch (error) {
    console.error(error instanceof Error && !process.env.DEBUG ? error.message.split('\n')[0] : error);
    process.exitCode = 1;
  }
}
