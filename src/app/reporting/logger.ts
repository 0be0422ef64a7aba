/*
 * Writes messages to the console, where ANSI colour codes mark errors in red and two of the
 * start-up lines in yellow; debug messages are dropped.
 */
import { gameVersion } from '@/simulation/version';

const yellow = (text: string) => `\u001b[33m${text}\u001b[0m`;
const red = (text: string) => `\u001b[31m${text}\u001b[0m`;

export const logger = {
  debug(_message: string): void {},
  log: (message: string) => console.log(message),
  warn: (message: string) => console.warn(message),

  error(value: unknown): void {
    // An Error usually becomes {} in JSON, since its message and stack are not enumerable, so the
    // stack is printed separately.
    console.error(red(`ERROR: ${JSON.stringify(value)}`));
    if (value instanceof Error && value.stack) console.error(value.stack);
  },
};

/** Heads the console, so that a player's report says what he ran. */
export function logStartUp(): void {
  logger.log(yellow(`Environment: ${import.meta.env.MODE}`));
  logger.log(yellow(`Game version: ${gameVersion}`));
  logger.log(`Browser: ${navigator.userAgent}`);
}
