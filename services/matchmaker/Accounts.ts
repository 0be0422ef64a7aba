import { createHash, randomBytes, randomUUID } from 'node:crypto';
import Database from 'libsql';
import type { User } from '@/server/protocol/lobby';
import { isRecord } from '@/simulation/utilFuncs/values';

const TOKEN_BYTES = 32;
const TOKEN_LIFE_MS = 30 * 24 * 60 * 60 * 1000;
/** A page signs in whenever it loads. An account keeps its newest tokens, enough for all its open tabs. */
const TOKENS_PER_ACCOUNT = 50;

const SCHEMA = `
  PRAGMA journal_mode = WAL;
  PRAGMA foreign_keys = ON;
  CREATE TABLE IF NOT EXISTS accounts (id TEXT PRIMARY KEY, seed_hash TEXT NOT NULL UNIQUE, name TEXT NOT NULL);
  CREATE TABLE IF NOT EXISTS tokens (
    hash TEXT PRIMARY KEY,
    account_id TEXT NOT NULL REFERENCES accounts ON DELETE CASCADE,
    expires_at INTEGER NOT NULL
  );
  CREATE INDEX IF NOT EXISTS tokens_of_account ON tokens (account_id);`;

/** Seeds and tokens are long and random, so a fast hash is enough to make a stolen file useless. */
const hashOf = (secret: string) => createHash('sha256').update(secret).digest('hex');

const userOf = (row: unknown): User | null => (isRecord(row) ? { id: String(row.id), name: String(row.name) } : null);

/** The players' accounts and the tokens given out for them. No secret is stored, only its hash. */
export class Accounts {
  /** The scenario library keeps its tables in it too. */
  readonly database: Database.Database;

  constructor(file: string) {
    this.database = new Database(file);
    this.database.exec(SCHEMA);
  }

  /** The first sign-in with a seed makes its account, under the given name. */
  signIn(seed: string, name: string): { gameToken: string; user: User } {
    const known = this.findBySeed(seed);
    const user = known ?? { id: randomUUID(), name };
    if (!known) this.run('INSERT INTO accounts VALUES (?, ?, ?)', user.id, hashOf(seed), name);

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

  close(): void {
    this.database.close();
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
