/*
 * Most tests here start a site in memory with a few limits lowered, then exceed them over real
 * HTTP and WebSocket connections from one machine, so that all callers share an address unless a
 * forwarded header tells them apart. Two tests drive `Holdings` and `Turns` directly, since their
 * outcome depends on seconds that only a faked clock can pass quickly. What is checked is what a
 * caller notices: close codes, statuses, cut uploads, and the order and size of frames.
 */
import { EventEmitter, once } from 'node:events';
import { request } from 'node:http';
import { connect } from 'node:net';
import { text } from 'node:stream/consumers';
import { describe, expect, it, onTestFinished, vi } from 'vitest';
import { WebSocket } from 'ws';
import { REQUEST_MARKER_HEADER } from '@/server/protocol/lobby';
import { addressedFrame, isGameFrame, readPlayerId, relayMessageTypes as types } from '@/server/protocol/relayFrames';
import { IN_MEMORY } from '../OnlineServices';
import { serveLocally } from '../testing/localServices';
import { RelayProbe } from '../testing/RelayProbe';
import { Holdings } from './Holdings';
import { LIMITS, type Limits } from './limits';
import { Turns } from './Turns';

const MB = 2 ** 20;

/**
 * Limits that a test does not name keep their real values. Tokens come straight from the accounts
 * service, with the name as the seed too, so the same name is the same account and no sign-in is
 * counted against the address.
 */
async function serveWith(limits: Partial<Limits>, isBehindProxy = false) {
  const site = await serveLocally(IN_MEMORY, { limits: { ...LIMITS, ...limits }, isBehindProxy });
  onTestFinished(site.close);
  const tokenOf = (name: string) => site.services.accounts.signIn(name, name).gameToken;
  const open = () => RelayProbe.open(site.relayUrl);
  // Also takes the host's next control message, so that a test which later asks for one does not
  // get this.
  async function openGame(name: string) {
    const [host, guest] = [await open(), await open()];
    await guest.join(await host.host(tokenOf(name)), tokenOf(`guest of ${name}`));
    await host.nextControl();
    return { host, guest };
  }
  return { ...site, tokenOf, open, openGame };
}

/** Sends the head of a request, and never its body. */
async function beginUpload(matchmakerIp: string, token: string, bytes: number) {
  const headers = { [REQUEST_MARKER_HEADER]: 'test', Authorization: `Bearer ${token}`, 'Content-Length': bytes };
  const upload = request(`${matchmakerIp}/scenarios/publish`, {
    method: 'POST',
    headers: { ...headers, Expect: '100-continue' },
  });
  // Waiting for the server's "continue" fixes the order of two uploads, and so which of them has
  // stood still longer.
  await once(upload, 'continue');
  // With 'error' as the awaited event, `once` resolves instead of rejecting. The promise is
  // wrapped in an object because an async function that returned it bare would wait for the cut
  // itself.
  return { isCut: once(upload, 'error') };
}

const beginFrame = ({ socket }: RelayProbe, bytes: number) => socket.send(Buffer.alloc(bytes, 3), { fin: false });

describe('unfinished', () => {
  it('frames of a newcomer and of a player are cut off early', async () => {
    const { open, openGame } = await serveWith({});
    const [newcomer, { guest }] = [await open(), await openGame('ann')];
    beginFrame(newcomer, 10_000);
    beginFrame(guest, 300_000);
    // Together these are 310,000 bytes, far below the 64 MB that the address may hold, so the
    // address's bound is not what closes them.
    expect([(await newcomer.closed).code, (await guest.closed).code]).toEqual([4013, 4013]);
  });

  it('frames of one address make way for those that get finished, which no request can prevent', async () => {
    // Two uploads of 2.5 MB exceed their 3 MB, and the older one has to go. Frames are held apart:
    // 1 MB and 2.5 MB exceed 3 MB as well, and the larger goes unless the smaller has stood still
    // some 7.5 seconds longer.
    const limits = { unfinishedFrameBytes: 3 * MB, unfinishedRequestBytes: 3 * MB };
    const { openGame, matchmakerIp, tokenOf } = await serveWith(limits);
    const [stalling, honest] = [await openGame('mallory'), await openGame('ann')];
    honest.host.socket.send(addressedFrame(0, Buffer.alloc(MB)), { fin: false });
    await honest.host.settle();
    const upload = await beginUpload(matchmakerIp, tokenOf('mallory'), 2.5 * MB);
    await beginUpload(matchmakerIp, tokenOf('mallory'), 2.5 * MB);
    beginFrame(stalling.host, 2.5 * MB);
    await Promise.all([upload.isCut, stalling.host.closed]);

    honest.host.socket.send(Buffer.alloc(MB));
    expect((await honest.guest.nextFrame()).length).toBe(2 * MB + 1);
  });

  it('bytes are taken from whoever holds many or stands still, not from one whose line is slow', () => {
    // `Holdings` reads only `performance.now()`, so faking that is enough to let 50 seconds pass.
    vi.useFakeTimers({ toFake: ['performance'] });
    onTestFinished(() => void vi.useRealTimers());
    const holdings = new Holdings(4 * MB);
    const destroyed: string[] = [];
    const holderOf = (name: string) => ({ destroy: () => destroyed.push(name) });
    const [slow, idle, greedy] = [holderOf('slow'), holderOf('idle'), holderOf('greedy')];
    holdings.set(idle, MB / 2);
    for (let seconds = 1; seconds <= 50; seconds++) {
      // Each step adds about 51 KB, more than the 32 KB that count as moving, so the slow holder's
      // time starts anew every second.
      holdings.set(slow, (seconds * MB) / 20);
      vi.advanceTimersByTime(1000);
    }
    // The total is 0.5 + 2.5 + 1.4 = 4.4 MB. Megabytes times seconds, with 5 seconds of patience
    // added, give idle 0.5 × 55 = 27.5, slow 2.5 × 6 = 15 and greedy 1.4 × 5 = 7.
    holdings.set(greedy, 1.4 * MB);
    expect(destroyed).toEqual(['idle']);
    // Now 2.5 + 3.5 = 6 MB are held, and greedy weighs 3.5 × 5 = 17.5 against the 15 of slow.
    holdings.set(greedy, 3.5 * MB);
    expect(destroyed).toEqual(['idle', 'greedy']);
  });

  it('requests are remembered as long as they last, also behind a proxy', async () => {
    // Has to come before the site starts, or the interval that forgets idle households would
    // already run on the real clock.
    vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
    onTestFinished(() => void vi.useRealTimers());
    const { matchmakerIp, tokenOf } = await serveWith({ unfinishedRequestBytes: MB }, true);
    const first = await beginUpload(matchmakerIp, tokenOf('mallory'), MB);
    // Sets off the forgetting. Were the household dropped here, the second upload would be counted
    // in a new one, and the first would never be cut.
    vi.advanceTimersByTime(60_000);
    await beginUpload(matchmakerIp, tokenOf('mallory'), MB);
    await first.isCut;
  });
});

describe('frames that wait', () => {
  /** More than the system's own buffers take. */
  async function clogLine(host: RelayProbe, guest: RelayProbe) {
    // The 15 MB that pile up stay below `waitingBytes` in both tests that use this, so the
    // clogging alone ends nobody.
    guest.socket.pause();
    for (let i = 0; i < 3; i++) host.say(Buffer.alloc(5 * MB));
    await host.settle();
  }

  it('reach a slow reader whole and in order', async () => {
    const { host, guest } = await (await serveWith({})).openGame('ann');
    await clogLine(host, guest);
    for (let i = 0; i < 200; i++) host.say(Buffer.of(i));
    await host.settle();
    guest.socket.resume();
    for (let i = 0; i < 3; i++) expect((await guest.nextFrame()).length).toBe(5 * MB + 1);
    for (let i = 0; i < 200; i++) expect(await guest.nextFrame()).toEqual(Buffer.of(3, i));
  });

  it('count however tiny they are, and end a reader who does not read', async () => {
    const { host, guest } = await (await serveWith({ waitingBytes: 16 * MB })).openGame('mallory');
    await clogLine(host, guest);
    // Counted by their content, these frames would hardly add to the 15 MB. To pass 16 MB, each
    // has to count for about 36 bytes or more.
    for (let i = 0; i < 29_000; i++) host.socket.send(addressedFrame(0, Buffer.of()));
    expect((await host.nextControl()).type).toBe(types.PLAYER_DISCONNECTED);
    guest.socket.terminate();
  });

  it('make a host pause who sends too much, and never cost him his game', async () => {
    const { host, guest } = await (await serveWith({})).openGame('ann');
    // The 42 MB are more than the 24 MB that may wait, so they cannot all be taken in at once. The
    // last byte of each frame shows its place in the order.
    for (let i = 0; i < 6; i++) host.say(Buffer.alloc(7 * MB, i));
    const frames: Buffer[] = [];
    while (frames.length < 6) frames.push(await guest.nextFrame());
    expect(frames.map((frame) => [frame.length, frame.at(-1)])).toEqual(frames.map((_, i) => [7 * MB + 1, i]));
    expect(host.socket.readyState).toBe(WebSocket.OPEN);
  });

  it("for a host are his guests' debt: the smallest is paid first, and the greatest debtors have to go", async () => {
    const { open, tokenOf } = await serveWith({});
    const [host, guest] = [await open(), await open()];
    const channelId = await host.host(tokenOf('ann'));
    const guestId = await guest.join(channelId, tokenOf('bob'));
    const crowd = await Promise.all(Array.from({ length: 30 }, open));
    for (const [index, mallory] of crowd.entries()) await mallory.join(channelId, tokenOf(`mallory ${index}`));
    await host.settle();
    host.socket.pause();
    for (const mallory of crowd) for (let i = 0; i < 3; i++) mallory.say(Buffer.alloc(120_000));
    expect((await Promise.race(crowd.map(({ closed }) => closed))).code).toBe(4013);
    guest.say(Buffer.of(7));
    await guest.settle();

    host.socket.resume();
    let floodBytes = 0;
    for (;;) {
      const frame = await host.nextFrame();
      if (isGameFrame(frame) && readPlayerId(frame) === guestId) break;
      floodBytes += frame.length;
    }
    // Of the flood's 10.8 MB, at most four frames of 120,000 bytes may come before the guest's
    // single byte, though it was sent last.
    expect(floodBytes).toBeLessThan(MB / 2);
    expect(host.socket.readyState).toBe(WebSocket.OPEN);
    for (const { socket } of crowd) socket.terminate();
  });
});

describe('answers to one address', () => {
  // Closes only when told to, so it stays under way for as long as a test wants.
  class UnreadAnswer extends EventEmitter {
    destroyed = false;
    destroy() {
      this.destroyed = true;
      this.emit('close');
    }
  }

  it('wait until those before them have been read, or given up', async () => {
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
    onTestFinished(() => void vi.useRealTimers());
    const turns = new Turns({ ...LIMITS, answersUnderWay: 2 });
    const built: number[] = [];
    const answers = Array.from({ length: 5 }, () => new UnreadAnswer());
    const outcomes = answers.map((answer, index) => turns.run(answer, async () => void built.push(index)));
    await Promise.all(outcomes.slice(0, 2));
    // Its turn has not come, so nothing listens for its closing yet. Only the `destroyed` flag
    // makes `Turns` skip it later.
    answers[3]?.destroy();
    answers[1]?.emit('close');
    await outcomes[2];
    expect(built).toEqual([0, 1, 2]);
    // Answers 0 and 2 now fill both places, and the patience with 0 has begun. Advancing the clock
    // before that timer exists would leave it with its full 15 seconds to run.
    await vi.waitFor(() => expect(vi.getTimerCount()).toBe(1), 30_000);
    vi.advanceTimersByTime(15_000);
    expect(await Promise.all(outcomes)).toEqual([true, true, true, false, true]);
    expect(answers.map(({ destroyed }) => destroyed)).toEqual([true, false, false, true, false]);
  });

  it('come in order on one connection, which may ask for one ahead but not for two', async () => {
    const { matchmakerIp } = await serveWith({});
    const { hostname, port, pathname } = new URL(matchmakerIp);
    const ask = async (...endings: string[]) => {
      const socket = connect(Number(port), hostname);
      for (const ending of endings) {
        socket.write(`GET ${pathname}/${ending} HTTP/1.1\r\nHost: a\r\n${REQUEST_MARKER_HEADER}: test\r\n`);
        // Only the last request asks for the connection to be closed, which lets `text` come to
        // its end.
        socket.write(ending === endings.at(-1) ? 'Connection: close\r\n\r\n' : '\r\n');
      }
      return (await text(socket)).match(/HTTP\/1.1 \d+/g);
    };
    expect(await ask('currentGameVersion', 'nothing')).toEqual(['HTTP/1.1 200', 'HTTP/1.1 404']);
    // Null means that no status line came at all, not even for the first request.
    expect(await ask('currentGameVersion', 'nothing', 'more')).toBeNull();
  });
});

it('an account is in so many games at a time', async () => {
  const { open, tokenOf } = await serveWith({ gamesPerAccount: 2 });
  const [first, second, third] = [await open(), await open(), await open()];
  for (const probe of [first, second]) await probe.host(tokenOf('mallory'));
  third.tell({ type: types.REGISTER_HOST, token: tokenOf('mallory') });
  expect((await third.closed).code).toBe(4603);
});

it('an address has so many sockets at a time, and opens only so many', async () => {
  const { open } = await serveWith({ relaySockets: 2, newRelaySockets: { burst: 3, perSecond: 0 } });
  const [first, second] = [await open(), await open()];
  await expect(open()).rejects.toThrow();
  first.socket.close();
  // Repeated until the server has noticed the closing. A try refused for want of a seat takes
  // nothing from the allowance, so the third and last opening is still there to be used.
  await vi.waitFor(open, 30_000);
  second.socket.close();
  await second.closed;
  await expect(open()).rejects.toThrow();
});

it('an address lists so many games, and each so many names of mods', async () => {
  const { open, tokenOf, matchmakerIp } = await serveWith({ listedGames: 2 });
  const ask = (path: string, body: object) => {
    const headers = { [REQUEST_MARKER_HEADER]: 'test', Authorization: `Bearer ${tokenOf('mallory')}` };
    return fetch(matchmakerIp + path, { method: 'POST', headers, body: JSON.stringify(body) });
  };
  const modNames = ['short', ...Array(100).fill('x'.repeat(100))];
  for (const serverName of ['first', 'second', 'third']) {
    const relayChannelId = await (await open()).host(tokenOf('mallory'));
    await ask('/customGameServerInfoReport', { relayChannelId, isPublicGame: true, serverName, modNames });
  }
  const { servers } = await (await ask('/getLobbyGames', {})).json();
  // Names are cut to 80 characters: 5 + 12 × 80 = 965 fits into 1000, and a thirteenth would make
  // 1045.
  const listedNames = ['short', ...Array(12).fill('x'.repeat(80))];
  expect(servers).toMatchObject(['first', 'second'].map((serverName) => ({ serverName, modNames: listedNames })));
});

it.each([
  ['without a proxy, whatever it claims', false, ['1.1.1.1', '2.2.2.2'], 429],
  ['behind a proxy, as forwarded', true, ['1.1.1.1', '2.2.2.2'], 200],
  ['behind a proxy, whatever it claims', true, ['8.8.8.8, 1.1.1.1', '9.9.9.9, 1.1.1.1'], 429],
  ['within one IPv6 network', true, ['2001:db8::1', '2001:db8:0:0:5::2'], 429],
  ['in two IPv6 networks', true, ['2001:db8::1', '2001:db8:0:1::1'], 200],
])('new accounts are counted by address: %s', async (_, isBehindProxy, [here = '', there = ''], status) => {
  const { matchmakerIp } = await serveWith({ newAccounts: { burst: 1, perSecond: 0 } }, isBehindProxy);
  const signIn = async (seed: string, address: string) => {
    const headers = { [REQUEST_MARKER_HEADER]: 'test', 'X-Forwarded-For': address };
    return (await fetch(`${matchmakerIp}/auth/dev`, { method: 'POST', headers, body: JSON.stringify({ seed }) }))
      .status;
  };
  // The third sign-in repeats a known seed, and succeeds although the allowance is used up, since
  // it makes no account.
  const statuses = [
    await signIn('first seed', here),
    await signIn('second seed', there),
    await signIn('first seed', here),
  ];
  expect(statuses).toEqual([200, status, 200]);
});

it('publications are counted by address, whatever the account and the answer', async () => {
  const { matchmakerIp, tokenOf } = await serveWith({ publishedBytes: { burst: 1500, perSecond: 0 } });
  const publish = async (name: string) => {
    const headers = { [REQUEST_MARKER_HEADER]: 'test', Authorization: `Bearer ${tokenOf(name)}` };
    return (await fetch(`${matchmakerIp}/scenarios/publish`, { method: 'POST', headers, body: 'x'.repeat(1000) }))
      .status;
  };
  // The first 1000 bytes are refused as a scenario but still counted. That leaves 500 of 1500, too
  // few for the second account.
  expect([await publish('mallory'), await publish('his twin')]).toEqual([400, 429]);
});
