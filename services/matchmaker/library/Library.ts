/*
 * Keeps scenarios, votes and downloads in SQLite and hands out listings and documents as JSON
 * bytes that the queries themselves put together. A public id is first resolved to the row's
 * number, and texts, documents, votes and downloads hang on that number. Listings and documents
 * pass through a cache that publishing and voting empty after they have written. The checks count
 * on refuse not returning, so what follows one may take its condition for granted.
 */
import type Database from 'libsql';
import type { PublicationReceipt, SortKey } from '@/server/protocol/library';
import { isRecord } from '@/simulation/foundations/values';
import type { Household } from '../../limits/Households';
import { foldCase } from '../foldText';
import { type JsonBytes, RecentAnswers } from '../RecentAnswers';
import { refuse } from '../requests';
import { browseQuery, searchQuery } from './listings';
import type { Submission } from './readSubmission';
import { LIBRARY_SCHEMA } from './schema';

const HOUR_MS = 60 * 60 * 1000;
const PUBLICATIONS_PER_HOUR = 30;
/**
 * Counts distinct scenarios. New versions of one take no further room.
 */
const SCENARIOS_PER_ACCOUNT = 100;
/**
 * Also the longest that a listing can lag behind the downloads, which do not empty the cache.
 */
const ANSWER_LIFE_MS = 10_000;
/** The author's name goes in as the first field, so that nothing has to be parsed. */
const DOCUMENT_QUERY = `
  SELECT CAST(concat('{"author":', json_quote(coalesce(name, '')), ',', substr(document, 2)) AS BLOB) AS json
  FROM scenario_documents LEFT JOIN accounts ON accounts.id = ? WHERE scenario = ?`;

type Value = string | number;

/** The published scenarios, with their ratings and downloads. */
export class Library {
  /** By their text, of which there are a few dozen. */
  private readonly statements = new Map<string, Database.Statement>();
  /** Emptied for a new version and a new vote, but not for a download. */
  private readonly recentAnswers = new RecentAnswers(ANSWER_LIFE_MS);

  /** The database must have the accounts' tables. */
  constructor(private readonly database: Database.Database) {
    // Runs at every start, so the schema has to put up with tables that are already there.
    database.exec(LIBRARY_SCHEMA);
  }

  /** Comes before a publication is looked at: a refused one has cost as much as an accepted one. */
  countAttempt(authorId: string): void {
    // The hour slides: with 30 attempts from 10:00 to 10:20, the next is admitted at 11:00, when
    // the first one falls out.
    this.run('DELETE FROM recent_publications WHERE account_id = ? AND at <= ?', [authorId, Date.now() - HOUR_MS]);
    const recent = this.rows('SELECT 1 FROM recent_publications WHERE account_id = ?', [authorId]);
    if (recent.length >= PUBLICATIONS_PER_HOUR) {
      refuse(429, `You can publish ${PUBLICATIONS_PER_HOUR} times an hour. Please try again later.`);
    }
    // An attempt turned down above leaves no row, so trying again does not prolong the wait.
    this.run('INSERT INTO recent_publications VALUES (?, ?)', [authorId, Date.now()]);
  }

  publish(authorId: string, submission: Submission): PublicationReceipt {
    const { scenarioId } = submission;
    const earlier = this.find(scenarioId);
    if (earlier && earlier.authorId !== authorId) {
      refuse(403, "This is another player's scenario. Save it as a new scenario and publish that.");
    }
    if (!earlier) this.checkRoomForScenario(authorId);
    const scenarioVersion = (earlier?.version ?? 0) + 1;
    // The scenario, its listing and its document change together or not at all. The call to
    // transaction just wraps the function, and the last pair of parentheses runs it.
    this.database.transaction(() => this.store(authorId, scenarioVersion, submission))();
    // Comes after the commit: if storing throws, the cached answers still match the database.
    this.recentAnswers.clear();
    return { scenarioId, scenarioVersion };
  }

  browse(sortKey: SortKey): JsonBytes {
    // The bare sort key cannot meet the keys of searches and downloads, which begin with a word of
    // their own. The time is taken when a listing is built, not when it is asked for.
    return this.recentAnswers.get(sortKey, () => this.json(browseQuery(sortKey), { now: Date.now() }));
  }

  search(tokens: string[]): JsonBytes {
    // Folded words serve as key and as values, so "WAR" and "war" share one answer. The query's
    // text depends on their number alone.
    const folded = tokens.map(foldCase);
    return this.recentAnswers.get(`search ${folded.join(' ')}`, () => this.json(searchQuery(tokens.length), folded));
  }

  /** The latest document. */
  download(accountId: string, scenarioId: string): JsonBytes {
    const { number, authorId } = this.require(scenarioId);
    // Runs ahead of the cache, so that a cached document counts as well. A second download by the
    // same account adds nothing.
    this.run('INSERT OR IGNORE INTO downloads VALUES (?, ?, ?)', [accountId, number, Date.now()]);
    return this.recentAnswers.get(`download ${number}`, () => this.json(DOCUMENT_QUERY, [authorId, number]));
  }

  rate(accountId: string, scenarioId: string, stars: number, household: Pick<Household, 'admitVote'>): void {
    const { number, authorId } = this.require(scenarioId);
    if (authorId === accountId) refuse(403, 'You cannot rate your own scenario.');
    // Asked before the household, since a changed vote must not use up one of the address's
    // admissions.
    const isChange = scenarioId in this.ratingsBy(accountId, [scenarioId]);
    if (!isChange && !household.admitVote(scenarioId)) {
      refuse(429, 'Too many have rated this scenario from your address. Please try again tomorrow.');
    }
    // A changed vote takes the new time along with the new stars.
    this.run(
      'INSERT INTO ratings VALUES (?, ?, ?, ?) ON CONFLICT DO UPDATE SET stars = excluded.stars, at = excluded.at',
      [accountId, number, stars, Date.now()],
    );
    this.recentAnswers.clear();
  }

  versionsOf(scenarioIds: string[]): Record<string, number> {
    // One JSON list is one bound value, so the statement stays the same for one id or a thousand.
    // Unknown ids are missing from the result.
    return this.figuresById(
      'SELECT id, version AS figure FROM scenarios WHERE id IN (SELECT value FROM json_each(?))',
      [JSON.stringify(scenarioIds)],
    );
  }

  ratingsBy(accountId: string, scenarioIds: string[]): Record<string, number> {
    return this.figuresById(
      `SELECT id, ratings.stars AS figure FROM scenarios JOIN ratings ON scenario = number
       WHERE account_id = ? AND id IN (SELECT value FROM json_each(?))`,
      [accountId, JSON.stringify(scenarioIds)],
    );
  }

  private checkRoomForScenario(authorId: string): void {
    if (this.rows('SELECT 1 FROM scenarios WHERE author_id = ?', [authorId]).length < SCENARIOS_PER_ACCOUNT) return;
    refuse(
      409,
      `You have published ${SCENARIOS_PER_ACCOUNT} scenarios, which is the limit. You can still update them.`,
    );
  }

  private store(authorId: string, scenarioVersion: number, { scenarioId, summary, content }: Submission): void {
    // An upsert keeps the row and its number, which votes and downloads refer to. REPLACE would
    // delete the row first.
    this.run(
      `INSERT INTO scenarios (id, author_id, version, folded_name) VALUES (?, ?, ?, ?)
       ON CONFLICT (id) DO UPDATE SET version = excluded.version, folded_name = excluded.folded_name`,
      [scenarioId, authorId, scenarioVersion, foldCase(summary.displayName)],
    );
    // Read back because the database gives a new scenario its number.
    const { number } = this.require(scenarioId);
    const listed = { authorId, publishedAt: Date.now(), ...summary };
    // Later spreads win, so the content must bring no field of the identity. DOCUMENT_QUERY cuts
    // off the opening brace and puts the author in front, which needs at least one field to
    // follow.
    const document = { scenarioId, scenarioVersion, isUserScenario: true, ...listed, ...content };
    this.run('REPLACE INTO scenario_texts VALUES (?, ?)', [number, JSON.stringify({ id: scenarioId, ...listed })]);
    this.run('REPLACE INTO scenario_documents VALUES (?, ?)', [number, JSON.stringify(document)]);
  }

  private find(scenarioId: string) {
    const [row] = this.rows('SELECT number, author_id, version FROM scenarios WHERE id = ?', [scenarioId]);
    return row && { number: Number(row.number), authorId: String(row.author_id), version: Number(row.version) };
  }

  private require(scenarioId: string) {
    return this.find(scenarioId) ?? refuse(404, 'The library has no such scenario.');
  }

  private json(query: string, values: Value[] | Record<string, Value>): JsonBytes {
    const json = this.rows(query, values)[0]?.json;
    // Holds for queries that yield a BLOB. A missing row or a text ends here too.
    if (!(json instanceof ArrayBuffer)) throw new Error('The library gave no answer');
    return new Uint8Array(json);
  }

  private figuresById(query: string, values: Value[]): Record<string, number> {
    return Object.fromEntries(this.rows(query, values).map(({ id, figure }) => [id, figure]));
  }

  private rows(query: string, values: Value[] | Record<string, Value>): Record<string, unknown>[] {
    return this.prepared(query).all(values).filter(isRecord);
  }

  private run(statement: string, values: Value[]): void {
    this.prepared(statement).run(values);
  }

  /**
   * Statements are kept by their text, so values have to be bound: written into the text, they
   * would add a statement for each value.
   */
  private prepared(text: string): Database.Statement {
    const statement = this.statements.get(text) ?? this.database.prepare(text);
    this.statements.set(text, statement);
    return statement;
  }
}
