import { createHash, randomBytes, randomInt, randomUUID } from 'node:crypto';
import Database from 'libsql';
import { MAX_NAME_LENGTH } from '@/server/playerNames';
import type { User } from '@/server/protocol/lobby';
import { isRecord } from '@/simulation/foundations/values';
import { foldName } from './foldText';

const TOKEN_BYTES = 32;
const TOKEN_LIFE_MS = 30 * 24 * 60 * 60 * 1000;
/** A page signs in whenever it loads. An account keeps its newest tokens, enough for all its open tabs. */
const TOKENS_PER_ACCOUNT = 50;
/** For another process that is writing to the same file. */
export const LOCK_PATIENCE_MS = 5000;

const SCHEMA = `
  PRAGMA journal_mode = WAL;
  PRAGMA foreign_keys = ON;
  CREATE TABLE IF NOT EXISTS accounts (id TEXT PRIMARY KEY, seed_hash TEXT NOT NULL UNIQUE, name TEXT NOT NULL);
  -- Not unique: the oldest accounts were given their names unchecked, and keep them.
  CREATE TABLE IF NOT EXISTS folded_names (
    account_id TEXT PRIMARY KEY REFERENCES accounts ON DELETE CASCADE,
    name TEXT NOT NULL
  );
  CREATE INDEX IF NOT EXISTS accounts_of_folded_name ON folded_names (name);
  CREATE TABLE IF NOT EXISTS tokens (
    hash TEXT PRIMARY KEY,
    account_id TEXT NOT NULL REFERENCES accounts ON DELETE CASCADE,
    expires_at INTEGER NOT NULL
  );
  CREATE INDEX IF NOT EXISTS tokens_of_account ON tokens (account_id);
  -- Changes nothing, but fails at the start if the file cannot be written.
  PRAGMA user_version = 0;`;

/** Seeds and tokens are long and random, so a fast hash is enough to make a stolen file useless. */
const hashOf = (secret: string) => createHash('sha256').update(secret).digest('hex');

const userOf = (row: unknown): User | null => (isRecord(row) ? { id: String(row.id), name: String(row.name) } : null);

/** The players' accounts and the tokens given out for them. No secret is stored, only its hash. */
export class Accounts {
  /** The scenario library keeps its tables in it too. */
  readonly database: Database.Database;

  constructor(file: string) {
    this.database = new Database(file, { timeout: LOCK_PATIENCE_MS });
    this.database.exec(SCHEMA);
    this.foldOldNames();
  }

  /** The first sign-in with a seed makes its account, under the given name or, if that is taken, one like it. */
  signIn(seed: string, name: string): { gameToken: string; user: User } {
    const known = this.findBySeed(seed);
    const user = known ?? { id: randomUUID(), name: this.findFreeName(name) };
    if (!known) {
      this.run('INSERT INTO accounts VALUES (?, ?, ?)', user.id, hashOf(seed), user.name);
      this.foldName(user);
    }

    const gameToken = randomBytes(TOKEN_BYTES).toString('base64url');
    this.run('INSERT INTO tokens VALUES (?, ?, ?)', hashOf(gameToken), user.id, Date.now() + TOKEN_LIFE_MS);
    this.run(
      'DELETE FROM tokens WHERE rowid IN (SELECT rowid FROM tokens WHERE account_id = ? ORDER BY rowid DESC LIMIT -1 OFFSET ?)',
      user.id,
      TOKENS_PER_ACCOUNT,
    );
    return { gameToken, user };
  }

  knows(seed: string): boolean {
    return this.findBySeed(seed) !== null;
  }

  authenticate(token: unknown): User | null {
    if (typeof token !== 'string') return null;
    return this.findUser(
      'SELECT id, name FROM tokens JOIN accounts ON id = account_id WHERE hash = ? AND expires_at > ?',
      hashOf(token),
      Date.now(),
    );
  }

  delete(userId: string): void {
    this.run('DELETE FROM accounts WHERE id = ?', userId);
  }

  /** The file is whole by then. By itself, the database would move its journal there only as the process ends. */
  close(): void {
    this.database.exec('PRAGMA wal_checkpoint(TRUNCATE)');
    this.database.close();
  }

  private foldName({ id, name }: User): void {
    this.run('INSERT INTO folded_names VALUES (?, ?)', id, foldName(name));
  }

  private foldOldNames(): void {
    const query = 'SELECT id, name FROM accounts WHERE id NOT IN (SELECT account_id FROM folded_names)';
    const users = this.database.prepare(query).all().map(userOf);
    this.database.transaction(() => {
      for (const user of users) if (user) this.foldName(user);
    })();
  }

  /** Players tell each other apart, and block each other, by name. A taken one gets a number behind it. */
  private findFreeName(name: string): string {
    let freeName = name;
    for (let range = 100; this.isTaken(freeName); range *= 2) {
      const ending = ` ${randomInt(2, range)}`;
      freeName = name.slice(0, MAX_NAME_LENGTH - ending.length) + ending;
    }
    return freeName;
  }

  private isTaken(name: string): boolean {
    return this.database.prepare('SELECT 1 FROM folded_names WHERE name = ?').get([foldName(name)]) !== undefined;
  }

  private findBySeed(seed: string): User | null {
    return this.findUser('SELECT id, name FROM accounts WHERE seed_hash = ?', hashOf(seed));
  }

  private findUser(query: string, ...values: (string | number)[]): User | null {
    return userOf(this.database.prepare(query).get(values));
  }

  private run(statement: string, ...values: (string | number)[]): void {
    this.database.prepare(statement).run(values);
  }
}
