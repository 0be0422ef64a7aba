import { mkdirSync } from 'node:fs';
import { join } from 'node:path';
import { checkDatabase } from './matchmaker/checkDatabase';
import { OnlineServices, type ServicesOptions } from './OnlineServices';
import type { OnlineEnd } from './site/openSite';

/**
 * Requests pass on to the next handler, while upgrades lose their socket, since no one would
 * answer them.
 */
const CLOSED: OnlineEnd = {
  middleware: (_, __, next) => next(),
  upgrade: (_, stream) => void stream.destroy(),
  close() {},
};

/** A file that cannot be used must not keep anybody from playing alone. It holds the players' work, so it stays. */
export function openServices(dataFolder: string, options?: ServicesOptions): OnlineEnd {
  const file = join(dataFolder, 'accounts.db');
  try {
    mkdirSync(dataFolder, { recursive: true });
    // Runs before OnlineServices gets the file, so a database that fails the check is never handed
    // over.
    checkDatabase(file);
    return new OnlineServices(file, options);
  } catch (error) {
    const reason = error instanceof Error ? error.message : error;
    console.error(
      `Without accounts, online games and the scenario library: ${file} cannot be used (${reason}).\n` +
        'Single-player games need none of them. To have them back, make room and see that the file can be written.\n' +
        `If it is damaged, end Kestrova, move ${file}, ${file}-wal and ${file}-shm away together,\n` +
        "and put all files of a copy in their place. They hold the players' published scenarios.",
    );
    return CLOSED;
  }
}
