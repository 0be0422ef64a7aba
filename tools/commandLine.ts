export function wholeNumber(flag: string, text: string): number {
  if (!/^\d+$/.test(text)) throw new Error(`--${flag} takes a whole number, not "${text}"`);
  return Number(text);
}

/** A failure is one line and a failing exit code; set DEBUG for its stack. */
export function runTool(tool: () => void): void {
  try {
    tool();
  } catch (error) {
    console.error(error instanceof Error && !process.env.DEBUG ? error.message.split('\n')[0] : error);
    process.exitCode = 1;
  }
}
