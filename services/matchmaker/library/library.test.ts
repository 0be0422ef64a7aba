/*
 * Runs the library over HTTP against services that are started before each test and closed after
 * it. Players are plain names: a name gives a fixed seed, so the same name is the same account for
 * as long as the database lasts. Most requests go through ask, which puts the status beside the
 * fields of the answer, and publish and list build on it. Hours and days go by through a changed
 * clock, not by waiting.
 */
import { randomUUID } from 'node:crypto';
import { once } from 'node:events';
import { mkdtempSync, rmSync } from 'node:fs';
import { request } from 'node:http';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest';
import type { PublishedScenarioEntry } from '@/server/protocol/library';
import { REQUEST_MARKER_HEADER } from '@/server/protocol/lobby';
import { createTestScenario } from '@/simulation/testing/testMap';
import { type LocalServices, serveLocally } from '../../testing/localServices';
import { Accounts } from '../Accounts';

const HOUR_MS = 60 * 60 * 1000;
const DAY_MS = 24 * HOUR_MS;

/**
 * Replaced when a test restarts the services, so the helpers read it at the time of the call.
 */
let site: LocalServices;

beforeEach(async () => {
  site = await serveLocally();
});
afterEach(() => {
  // Undoes what pass did to the clock, which would otherwise reach into the next test.
  vi.useRealTimers();
  return site.close();
});

/**
 * Signing in again gives the same account, so a test can ask for a player's id or token at any
 * point.
 */
const signIn = (name: string) => site.services.accounts.signIn(`seed of ${name}`, name);

/** "nobody" has a forged token. */
const headersOf = (name: string) => ({
  [REQUEST_MARKER_HEADER]: 'test',
  Authorization: `Bearer ${name === 'nobody' ? 'forged' : signIn(name).gameToken}`,
});

/**
 * A body makes it a POST. A text is sent as it stands, so that a test can send broken or padded
 * JSON.
 */
async function ask(name: string, path: string, body?: unknown) {
  const response = await fetch(`${site.matchmakerIp}/scenarios/${path}`, {
    method: body ? 'POST' : 'GET',
    headers: headersOf(name),
    body: typeof body === 'string' ? body : JSON.stringify(body),
  });
  return { status: response.status, ...(await response.json()) };
}

/**
 * A new id each time, unless the fields bring one: they are spread last.
 */
const publication = (fields: object = {}) => ({
  scenario: { ...createTestScenario(), scenarioId: randomUUID(), shortDescription: 'Four neighbours', ...fields },
});

/**
 * For new scenarios alone, as it expects version 1. A test that updates one sends a publication
 * with its id.
 */
async function publish(name: string, displayName: string): Promise<string> {
  const answer = await ask(name, 'publish', publication({ displayName }));
  expect(answer).toMatchObject({ status: 200, scenarioVersion: 1 });
  return answer.scenarioId;
}

const list = async (path = 'browse?sort=newest'): Promise<PublishedScenarioEntry[]> =>
  (await ask('Reader', path)).scenarios;
const namesIn = async (path: string) => (await list(path)).map(({ displayName }) => displayName);
/**
 * Without fake timers this changes Date and nothing else, so the requests' own timers still run.
 */
const pass = (ms: number) => vi.setSystemTime(Date.now() + ms);
/**
 * As many lists around a 1: nested(2) is [[1]].
 */
const nested = (levels: number): unknown => (levels === 0 ? 1 : [nested(levels - 1)]);

describe('a publication', () => {
  it('gets its identity from the library, whatever was sent, and loses unknown keys', async () => {
    const forged = { author: 'Bob', authorId: 'bob', publishedAt: 1, scenarioVersion: 9, isUserScenario: false };
    // Each text sits at an edge. JSON.stringify writes the NUL and the lone surrogate as escapes,
    // which lets them through UTF-8 unchanged. The description is 4 × 125 = 500 characters, the
    // most allowed, and its brackets and escaped quotes must not pass for structure. The 31 lists
    // lie within the scenario's record, which makes 32 levels.
    const texts = { displayName: '<b>"A\0\ud800', longDescription: '\\"[{'.repeat(125), buildings: nested(31) };
    const { scenario } = publication({ ...forged, ...texts, saveName: '../saves/1', savedAt: 9e15 });
    await ask('Ann', 'publish', { scenario });
    // A precision of -6 allows a difference of up to 500 seconds.
    const identity = { author: 'Ann', authorId: signIn('Ann').user.id, publishedAt: expect.closeTo(Date.now(), -6) };
    // The identity comes after the scenario's fields and so replaces the forged one. toEqual takes
    // an undefined field for a missing one, so the last two must not come back.
    expect(await ask('Bob', `download/${scenario.scenarioId}`)).toEqual({
      ...scenario,
      ...identity,
      status: 200,
      scenarioVersion: 1,
      isUserScenario: true,
      saveName: undefined,
      savedAt: undefined,
    });
    expect(await list()).toMatchObject([{ ...identity, displayName: texts.displayName }]);
  });

  it('of the same id is the next version, with the place, votes and downloads of the last', async () => {
    const scenarioId = await publish('Ann', 'First');
    await publish('Ann', 'Later');
    // Bob's second vote replaces his first, which leaves 4 and 5: two votes with an average of
    // 4.5.
    for (const rating of [1, 4]) await ask('Bob', `rate/${scenarioId}`, { rating });
    await ask('Cyd', `rate/${scenarioId}`, { rating: 5 });
    await ask('Bob', `download/${scenarioId}`);
    await ask('Ann', 'publish', publication({ scenarioId, displayName: 'Mended' }));

    expect(await ask('Bob', `download/${scenarioId}`)).toMatchObject({ displayName: 'Mended', scenarioVersion: 2 });
    // The update is the latest write, yet the scenario stays behind the one that was first
    // published after it.
    const [later, mended] = await list();
    expect(later).not.toHaveProperty('ratingAvg');
    expect(mended).toMatchObject({ displayName: 'Mended', ratingAvg: 4.5, ratingCount: 2, downloadsTotal: 1 });
    // Cyd's 5 becomes a 2, so the average is (4 + 2) / 2 = 3. The listing was read a moment ago,
    // so this also needs the vote to empty the cache.
    await ask('Cyd', `rate/${scenarioId}`, { rating: 2 });
    expect((await list())[1]).toMatchObject({ ratingAvg: 3 });
    // A full list of 1,000 ids, of which the library knows one. The others must be left out, not
    // answered with a zero.
    const scenarioIds = [scenarioId, ...Array.from({ length: 999 }, () => randomUUID())];
    expect((await ask('Bob', 'checkVersions', { scenarioIds })).versions).toEqual({ [scenarioId]: 2 });
    expect((await ask('Bob', 'myRatings', { scenarioIds })).ratings).toEqual({ [scenarioId]: 4 });
  });

  it('is allowed 30 times an hour, up to 100 scenarios', async () => {
    let scenarioId = '';
    for (let count = 1; count <= 100; count++) {
      scenarioId = await publish('Ann', `No. ${count}`);
      // What follows runs after the 30th, 60th and 90th publication, when the hour is used up.
      if (count % 30 > 0) continue;
      expect((await ask('Ann', 'publish', publication())).status).toBe(429);
      await publish('Bob', 'Unaffected');
      pass(HOUR_MS);
    }
    // Ten publications into a new hour, so the limit that answers is the one on scenarios. An
    // update still gets through.
    expect((await ask('Ann', 'publish', publication())).status).toBe(409);
    expect((await ask('Ann', 'publish', publication({ scenarioId }))).scenarioVersion).toBe(2);
    // Ann's 100 and the three that Bob published in between.
    expect(await list()).toHaveLength(103);
  });

  it('counts against that hour even when it is refused', async () => {
    // A lone brace passes the outline check and fails as JSON, by which time the attempt has been
    // counted.
    for (let count = 0; count < 30; count++) expect((await ask('Ann', 'publish', '{')).status).toBe(400);
    expect((await ask('Ann', 'publish', publication())).status).toBe(429);
  });

  it('is not read before its token is checked', async () => {
    const upload = request(`${site.matchmakerIp}/scenarios/publish`, { method: 'POST', headers: headersOf('nobody') });
    // The body is never ended. A server that read it before checking the token would keep waiting,
    // and no response would come.
    upload.write('{"scenario": "without an end');
    const [response] = await once(upload, 'response');
    upload.destroy();
    expect(response.statusCode).toBe(401);
  });
});

describe('a request that breaks a rule', () => {
  // One id for all rows. It is free again in every test, since the services start anew.
  const ID = randomUUID();
  const update = (fields: object) => publication({ scenarioId: ID, ...fields });
  const many = <T>(length: number, make: (index: number) => T) => Array.from({ length }, (_, index) => make(index));
  /** Just one byte too long. */
  const beyond = (bytes: number, body: object) => JSON.stringify(body).padEnd(bytes + 1);
  // One event with 101 effects, so the limit must count effects and not events.
  const civilWars = [{ effects: many(101, () => ({ type: 'startCivilWar' })) }];
  // The 88 puppets go to the two masters in turn, 44 each. With its master a side has 45
  // countries, so the one war becomes 45 × 45 = 2,025.
  const twoEmpires = {
    countries: many(90, (index) => ({ id: index + 1, provincesIdList: [index + 1] })),
    puppets: many(88, (index) => ({ masterCountryId: 1 + (index % 2), puppetCountryId: index + 3 })),
    wars: [{ attackingCountryId: 1, defendingCountryId: 2 }],
  };

  // A row holds its title, the status, who asks, the path and perhaps a body; without one it is a
  // GET. Bodies that are too long are padded with blanks and remain valid JSON, so their size
  // alone is at fault. The bottomless document has 2 MB and stays below that limit, which leaves
  // it to the check of depth. The 400,000 numbers have 399,999 commas between them, and those of
  // the other fields take the count past the maximum.
  it.each<[string, number, string, string, unknown?]>([
    ['publishing without a token', 401, 'nobody', 'publish', update({})],
    ['browsing without a token', 401, 'nobody', 'browse?sort=newest'],
    ['searching without a token', 401, 'nobody', 'search?q=kept'],
    ['downloading without a token', 401, 'nobody', `download/${ID}`],
    ['rating without a token', 401, 'nobody', `rate/${ID}`, { rating: 1 }],
    ['versions without a token', 401, 'nobody', 'checkVersions', { scenarioIds: [] }],
    ['ratings without a token', 401, 'nobody', 'myRatings', { scenarioIds: [] }],
    ["another's id", 403, 'Bob', 'publish', update({})],
    ["the author's own vote", 403, 'Ann', `rate/${ID}`, { rating: 5 }],
    ['an unknown download', 404, 'Bob', "download/' OR '1'='1"],
    ['a vote for an unknown scenario', 404, 'Bob', `rate/${randomUUID()}`, { rating: 5 }],
    ['no stars', 400, 'Bob', `rate/${ID}`, { rating: 0 }],
    ['six stars', 400, 'Bob', `rate/${ID}`, { rating: 6 }],
    ['half a star', 400, 'Bob', `rate/${ID}`, { rating: 2.5 }],
    ['an unknown order', 400, 'Bob', 'browse?sort=constructor'],
    ['too short a search', 400, 'Bob', 'search?q=ke'],
    ['1,001 ids', 400, 'Bob', 'checkVersions', { scenarioIds: many(1001, () => ID) }],
    ['ids that are no texts', 400, 'Bob', 'myRatings', { scenarioIds: [{}] }],
    ['a long list of ids', 413, 'Bob', 'myRatings', beyond(2 ** 16, { scenarioIds: [] })],
    ['a long vote', 413, 'Bob', `rate/${ID}`, beyond(2 ** 14, { rating: 1 })],
    ['a long publication', 413, 'Ann', 'publish', beyond(2 ** 22, update({}))],
    ['a cut body', 400, 'Ann', 'publish', JSON.stringify(update({})).slice(0, -9)],
    ['a list for a document', 400, 'Ann', 'publish', { scenario: [] }],
    ['an id that is no UUID', 400, 'Ann', 'publish', update({ scenarioId: `${ID}/..` })],
    ['a year that is no number', 400, 'Ann', 'publish', update({ startingYear: '1936' })],
    ['a setting of another type', 400, 'Ann', 'publish', update({ gameVersion: { long: 'x' } })],
    ['a long setting', 400, 'Ann', 'publish', update({ authoringLanguage: 'x'.repeat(51) })],
    ['a blank name', 400, 'Ann', 'publish', update({ displayName: ' ' })],
    ['a name that is no text', 400, 'Ann', 'publish', update({ displayName: ['a'] })],
    ['a long name', 400, 'Ann', 'publish', update({ displayName: 'x'.repeat(31) })],
    ['no short description', 400, 'Ann', 'publish', update({ shortDescription: undefined })],
    ['a long short description', 400, 'Ann', 'publish', update({ shortDescription: 'x'.repeat(81) })],
    ['a long description', 400, 'Ann', 'publish', update({ longDescription: 'x'.repeat(501) })],
    ['no land', 400, 'Ann', 'publish', update({ countries: [null, { id: 1, provincesIdList: ['x'] }] })],
    ['33 levels', 400, 'Ann', 'publish', update({ buildings: nested(32) })],
    [
      'a bottomless document',
      400,
      'Ann',
      'publish',
      `{"scenario":{"scenarioId":"${ID}","a":${'['.repeat(1e6)}${']'.repeat(1e6)}}}`,
    ],
    ['a swarm of empty records', 400, 'Ann', 'publish', update({ events: [{ choices: many(60_000, () => ({})) }] })],
    ['a swarm of numbers', 400, 'Ann', 'publish', update({ buildings: { fort: many(400_000, () => 1) } })],
    ['a swarm of field names', 400, 'Ann', 'publish', update({ buildings: { ...many(5000, () => []) } })],
    ['1,001 events', 400, 'Ann', 'publish', update({ events: many(1001, () => ({})) })],
    ['101 civil wars', 400, 'Ann', 'publish', update({ events: civilWars })],
    ['2,025 wars by way of puppets', 400, 'Ann', 'publish', update(twoEmpires)],
  ])('is refused and changes nothing: %s', async (_, status, name, path, body) => {
    // Gives the id an owner and a first version, so that there is something to overwrite, rate or
    // download.
    await ask('Ann', 'publish', update({ displayName: 'Kept' }));
    // The download comes before the list, so Cyd is already counted in the first look and the
    // second adds nothing.
    const stored = async () => [await ask('Cyd', `download/${ID}`), await list()];
    const before = await stored();
    // No field besides these two may come back, and the message must have at least two words in a
    // row.
    expect(await ask(name, path, body)).toEqual({ status, message: expect.stringMatching(/\w+ \w+/) });
    expect(await stored()).toEqual(before);
  });
});

it('orders by the downloads and the damped votes of a week, a month and all time', async () => {
  // daysLater is the wait after a scenario's votes. At the end those of Old are 32 days old, those
  // of Middle 8, and those of New and Poor fresh: Old is outside the month, Middle outside the
  // week.
  const history = [
    { name: 'Old', daysLater: 24, downloads: 4, votes: [5, 5, 5, 4] },
    { name: 'Middle', daysLater: 8, downloads: 2, votes: [5, 5, 4] },
    { name: 'New', daysLater: 0, downloads: 1, votes: [5] },
    { name: 'Poor', daysLater: 0, downloads: 0, votes: [2] },
  ];
  for (const { name, daysLater, downloads, votes } of history) {
    const id = await publish('Ann', name);
    for (let player = 0; player < downloads; player++) await ask(`Player ${player}`, `download/${id}`);
    for (const [player, rating] of votes.entries()) await ask(`Player ${player}`, `rate/${id}`, { rating });
    pass(daysLater * DAY_MS);
  }
  // Equal downloads fall back on the newest first, as with Poor, Middle and Old in popular_week.
  // Damping puts Middle's 5, 5, 4 above New's single 5 in rated_month. A scenario without votes in
  // the period ranks above Poor with its 2 stars.
  const orders = {
    newest: 'Poor New Middle Old',
    popular_week: 'New Poor Middle Old',
    popular_month: 'Middle New Poor Old',
    popular_all: 'Old Middle New Poor',
    rated_week: 'New Middle Old Poor',
    rated_month: 'Middle New Old Poor',
    rated_all: 'Old Middle New Poor',
  };
  for (const [sort, names] of Object.entries(orders)) {
    // The sort key is compared along with the names, so that a failure shows which order is wrong.
    expect([sort, (await namesIn(`browse?sort=${sort}`)).join(' ')]).toEqual([sort, names]);
  }
  // The period decides the order alone: Old comes last for the week but still shows (5 + 5 + 5 +
  // 4) / 4 = 4.75 and all its downloads.
  expect((await list('browse?sort=popular_week')).at(-1)).toMatchObject({ ratingAvg: 4.75, downloadsTotal: 4 });
});

it('takes eight votes for a scenario from one address, which can still be changed', async () => {
  const id = await publish('Ann', 'Disputed');
  const vote = async (player: number, rating: number) =>
    (await ask(`Player ${player}`, `rate/${id}`, { rating })).status;
  for (let player = 0; player < 8; player++) expect(await vote(player, 1)).toBe(200);
  // The ninth player is refused first. The change by player 0 then shows that a full address can
  // still correct a vote.
  expect([await vote(8, 1), await vote(0, 5)]).toEqual([429, 200]);
  // One 5 and seven 1s make 12 / 8 = 1.5.
  expect(await list()).toMatchObject([{ ratingAvg: 1.5, ratingCount: 8 }]);
});

it('finds names by all words of a search, in any case and script, and takes no sign for a pattern', async () => {
  // The one name with a download. The search for WAR expects it ahead of the newer match.
  await ask('Bob', `download/${await publish('Ann', 'The Great War')}`);
  for (const name of ['War of 100% steel', 'Велика Війна', 'ΟΔΟΣΤΡΩΤΗΡΑΣ', 'İstanbul', '三国志'])
    await publish('Ann', name);
  // Words match in any order and from any part of a name. "ΟΔΟΣ" ends in a sigma that has another
  // lower case there than inside the longer name, and "İ" must meet a plain "i". Percent signs and
  // underscores stand for themselves.
  const searches = {
    WAR: ['The Great War', 'War of 100% steel'],
    ' war  gre': ['The Great War'],
    ВІ: ['Велика Війна'],
    ΟΔΟΣ: ['ΟΔΟΣΤΡΩΤΗΡΑΣ'],
    istanbul: ['İstanbul'],
    三国: ['三国志'],
    '00%': ['War of 100% steel'],
    '%%%': [],
    w_r: [],
    "') OR 1=1; DROP TABLE scenarios --": [],
  };
  for (const [q, names] of Object.entries(searches)) {
    expect([q, await namesIn(`search?${new URLSearchParams({ q })}`)]).toEqual([q, names]);
  }
});

it("forgets a deleted account's votes, downloads and name, but not its scenarios", async () => {
  const [byAnn, byBob] = [await publish('Ann', 'By Ann'), await publish('Bob', 'By Bob')];
  await ask('Ann', `download/${byBob}`);
  await ask('Ann', `rate/${byBob}`, { rating: 1 });
  await ask('Cyd', `rate/${byBob}`, { rating: 4 });
  // Ann's id is taken while her account still exists. The scenario keeps it, and the author's name
  // turns empty.
  const orphan = { author: '', authorId: signIn('Ann').user.id };
  await fetch(`${site.matchmakerIp}/account`, { method: 'DELETE', headers: headersOf('Ann') });

  // Bob's scenario is the newer one. Without Ann's 1 its average is Cyd's 4.
  expect(await list()).toMatchObject([{ ratingAvg: 4, ratingCount: 1, downloadsTotal: 0 }, orphan]);
  expect(await ask('Bob', `download/${byAnn}`)).toMatchObject(orphan);
});

it('moves into a file that has only accounts, and outlives a restart', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'kestrova-library-'));
  // Vitest calls this after afterEach, so the services have closed the database before its folder
  // goes.
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const file = join(folder, 'accounts.db');
  const restart = async () => {
    // Closes the services that beforeEach started as well. The new ones go into site, where
    // afterEach finds them.
    await site.close();
    site = await serveLocally(file);
  };
  // Opened without a library, so the file gets the accounts' tables alone. The seed is the one
  // that signIn makes for Ann, so she later publishes from this very account.
  const accounts = new Accounts(file);
  const { user } = accounts.signIn('seed of Ann', 'Ann');
  accounts.close();

  await restart();
  const id = await publish('Ann', 'Lasting');
  const download = await ask('Bob', `download/${id}`);
  await ask('Bob', `rate/${id}`, { rating: 3 });
  await restart();
  expect(await list()).toMatchObject([{ authorId: user.id, ratingAvg: 3, downloadsTotal: 1 }]);
  // Equal in every field, the time of publication included.
  expect(await ask('Bob', `download/${id}`)).toEqual(download);
});
