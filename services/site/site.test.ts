/*
 * Checks the site from end to end: it serves a temporary folder on a free loopback port and sends
 * it plain HTTP requests. The tests share one site and one folder, and those that need other
 * options open a site of their own. Some tests write to the shared folder, so their order counts:
 * the compression test expects the bundle to read "code", which the later test of a copied build
 * overwrites.
 */
import { mkdirSync, mkdtempSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import { get, type IncomingMessage } from 'node:http';
import { connect } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { buffer } from 'node:stream/consumers';
import { brotliDecompressSync, gunzipSync } from 'node:zlib';
import { afterAll, beforeAll, expect, it, onTestFinished, vi } from 'vitest';
import { IN_MEMORY, OnlineServices } from '../OnlineServices';
import { RelayProbe } from '../testing/RelayProbe';
import { FileShelf, ShelvedFile } from './FileShelf';
import { pageRoutes } from './fileRoutes';
import { openSite, PortTakenError, type Site, type SiteOptions } from './openSite';

/**
 * The page lies one level down, so that a file beside it is outside the served folder and still
 * goes when this one is removed.
 */
const around = mkdtempSync(join(tmpdir(), 'kestrova-site-'));
const folder = join(around, 'page');
let site: Site;

const open = (options: Partial<SiteOptions> = {}) =>
  openSite({
    host: '127.0.0.1',
    port: 0,
    online: new OnlineServices(IN_MEMORY),
    pages: pageRoutes(folder),
    ...options,
  });

/** Unlike `fetch`, this leaves path, host name and encoding as they are. */
async function ask(path: string, headers = {}, { port } = site) {
  const answer = await new Promise<IncomingMessage>((resolve) =>
    get({ host: '127.0.0.1', port, path, headers }, resolve),
  );
  // The body stays as it came over the line, so a test has to unpack a compressed one itself.
  return { status: answer.statusCode, headers: answer.headers, body: await buffer(answer) };
}

beforeAll(async () => {
  mkdirSync(join(folder, 'bundle'), { recursive: true });
  // Each digit of the clip equals its own offset, so a range can be read off the answer.
  const files = {
    'index.html': 'page',
    'notfound.html': '<head>lost',
    'bundle/a-1.js': 'code',
    'clip.mp4': '0123456789',
    '.stamp': '',
    '../secret': '',
  };
  for (const [name, content] of Object.entries(files)) writeFileSync(join(folder, name), content);
  // This name has no dot to give it away, so only the comparison of real paths can refuse it.
  symlinkSync(join(around, 'secret'), join(folder, 'link'));
  site = await open();
});
afterAll(async () => {
  await site.close();
  rmSync(around, { recursive: true });
});

it('serves under any host name, bundles for good and the rest until it changes', async () => {
  const { headers } = await ask('/', { Host: 'my-pc.local' });
  expect(headers).toMatchObject({
    'cache-control': 'no-cache',
    'x-content-type-options': 'nosniff',
    'content-security-policy': "frame-ancestors 'none'",
  });
  expect((await ask('/bundle/a-1.js')).headers['cache-control']).toContain('immutable');
  expect((await ask('/', { 'If-None-Match': headers.etag })).status).toBe(304);
  // The text grows from 4 bytes to 12, so the shelf sees a new version even if the modification
  // time were the same.
  writeFileSync(join(folder, 'index.html'), 'a newer page');
  expect(String((await ask('/', { 'If-None-Match': headers.etag })).body)).toBe('a newer page');
});

it('compresses text as the browser can take it, and nothing else', async () => {
  const accepting = (encodings: string, path = '/bundle/a-1.js') => ask(path, { 'Accept-Encoding': encodings });
  // The order in the header does not matter: Brotli wins although gzip is named first, and a
  // quality of 0 rules it out.
  expect(String(brotliDecompressSync((await accepting('gzip, br')).body))).toBe('code');
  expect(String(gunzipSync((await accepting('gzip, br;q=0')).body))).toBe('code');
  expect(String((await accepting('gzip', '/clip.mp4')).body)).toBe('0123456789');
});

// The clip has 10 bytes, so its last offset is 9. "-2" counts from the end and starts at 10 - 2 =
// 8. "x" leaves both ends empty, which gives 10 to 9, and a first byte after the last is a 416.
it.each([
  ['bytes=2-4', 206, '234', 'bytes 2-4/10'],
  ['bytes=7-', 206, '789', 'bytes 7-9/10'],
  ['bytes=8-99', 206, '89', 'bytes 8-9/10'],
  ['bytes=-2', 206, '89', 'bytes 8-9/10'],
  ['bytes=10-', 416, '', 'bytes */10'],
  ['bytes=5-2', 416, '', 'bytes */10'],
  ['bytes=x', 416, '', 'bytes */10'],
])('answers the range %s with %i', async (Range, ...expected) => {
  const { status, body, headers } = await ask('/clip.mp4', { Range });
  expect([status, String(body), headers['content-range']]).toEqual(expected);
});

// The secret and the stamp are empty, so only the status would show that they had been served. A
// folder such as "/bundle" is no file and counts as missing too.
it.each(['/../secret', '/%2e%2e/secret', '/..%2fsecret', '/link', '/.stamp', '/bundle', '/%00', '/%zz'])(
  'has nothing at %s',
  async (path) => expect((await ask(path)).status).toBeOneOf([400, 404]),
);

it('does not move from a port that is taken, and makes no pages for it', async () => {
  const pages = vi.fn();
  await expect(open({ port: site.port, pages })).rejects.toThrow(PortTakenError);
  expect(pages).not.toHaveBeenCalled();
});

it('shows a visitor of an unknown address the page for it, whose links work there too', async () => {
  const visit = await ask('/far/away', { Accept: 'text/html' });
  expect([visit.status, String(visit.body)]).toEqual([404, '<head><base href="/">lost']);
  // Without text/html in its Accept header, a request for a missing picture gets the bare 404 and
  // not the page for visitors.
  expect(String((await ask('/far/away.png')).body)).not.toContain('lost');
});

it('goes on serving the build that it began with', async () => {
  // The copy reads all files while the site opens, so the write below reaches the folder but not
  // the bytes in memory.
  const old = await open({ pages: async () => pageRoutes(await new FileShelf(folder).copy()) });
  onTestFinished(old.close);
  const before = await ask('/bundle/a-1.js', {}, old);
  writeFileSync(join(folder, 'bundle/a-1.js'), 'other code');
  expect((await ask('/bundle/a-1.js', {}, old)).body).toEqual(before.body);
});

it('lets the relay have its turn between any two answers, even when all have waited for one compression', async () => {
  // Counts the rounds of the event loop and notes in which one each answer came. The set drops
  // repeats, so 20 different rounds for 20 answers mean that no two shared one.
  const roundsOf = async (begin: (onEach: () => number) => void) => {
    let round = 0;
    const rounds: number[] = [];
    const countRound = () => {
      round++;
      if (rounds.length < 20) setImmediate(countRound);
    };
    countRound();
    begin(() => rounds.push(round));
    await vi.waitFor(() => expect(rounds).toHaveLength(20), 30_000);
    return new Set(rounds).size;
  };
  const ofRequests = await roundsOf(async (onEach) => {
    const busy = await open({ pages: { fetch: () => new Response(`${onEach()}`) } });
    onTestFinished(busy.close);
    // All 20 requests arrive in one write on one connection, so nothing but the server spreads out
    // their answers. Closing the site drops the socket.
    connect(busy.port, '127.0.0.1').write('GET / HTTP/1.1\r\nHost: a\r\n\r\n'.repeat(20));
  });
  const ofCompressions = await roundsOf((onEach) => {
    const file = new ShelvedFile(Buffer.from('text'));
    // One compression serves all 20 callers. Without the line they queue in, they would all resume
    // in the same round.
    for (let i = 0; i < 20; i++) file.encodedAs('gzip').then(onEach);
  });
  expect([ofRequests, ofCompressions]).toEqual([20, 20]);
});

it('can keep requests and sockets out by their host name', async () => {
  const choosy = await open({ admits: ({ headers }) => headers.host === 'ours' });
  onTestFinished(choosy.close);
  expect((await ask('/', { Host: 'ours' }, choosy)).status).toBe(200);
  // The host is checked before the matchmaker sees the request, so its paths are refused as well.
  // The probe below sends the loopback address as its host, and its upgrade is cut off.
  expect((await ask('/matchmaker/currentGameVersion', { 'x-game-req-test': '1' }, choosy)).status).toBe(403);
  await expect(RelayProbe.open(`ws://127.0.0.1:${choosy.port}/relay`)).rejects.toThrow();
});
