import { statSync } from 'node:fs';
import { pathToFileURL } from 'node:url';
import Database from 'libsql';
import { LOCK_PATIENCE_MS } from './Accounts';

const bytesIn = (file: string) => statSync(file, { throwIfNoEntry: false })?.size ?? 0;

/** Throws if the file is damaged. SQLite itself would write into it, and delete a journal that has lost its file. */
export function checkDatabase(file: string): void {
  if (bytesIn(file) === 0) {
    if (bytesIn(`${file}-wal`) > 0) throw new Error('it is missing or empty, unlike the file beside it');
    return;
  }
  const database = new Database(`${pathToFileURL(file)}?mode=ro`, { timeout: LOCK_PATIENCE_MS });
  try {
    const [finding] = database.prepare('PRAGMA quick_check(1)').raw().all();
    if (String(finding) !== 'ok') throw new Error('it is damaged');
  } finally {
    database.close();
  }
}
