/*
 * Checks accounts, the lobby and the relay from outside, with HTTP requests and WebSockets,
 * against services that are started afresh before each test. A game is set up by openGame, which
 * has already read the host's announcements, so that what he reads next comes from the test
 * itself. Two clocks are moved by hand: Date, for the age of lobby reports, and the relay's own,
 * through site.pass and site.standStill. Events on different sockets have no fixed order, so a
 * test awaits a message or settle before it goes on to a step that depends on the last one.
 */
import { randomUUID } from 'node:crypto';
import { mkdtempSync, readdirSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest';
import { BROWSER_DISPLAY_NAME, REQUEST_MARKER_HEADER } from '@/server/protocol/lobby';
import { messageCodes } from '@/server/protocol/messages';
import { encodeControl, relayMessageTypes as types } from '@/server/protocol/relayFrames';
import { Accounts } from './matchmaker/Accounts';
import { type LocalServices, serveAtWill, serveLocally } from './testing/localServices';
import { RelayProbe } from './testing/RelayProbe';

let site: Awaited<ReturnType<typeof serveAtWill>>;

beforeEach(async () => {
  site = await serveAtWill();
});
// A moved Date would otherwise carry over into the next test. The result of close is returned so
// that Vitest waits for it before the next services start.
afterEach(() => {
  vi.useRealTimers();
  return site.close();
});

/**
 * A string or null goes out as it is, which lets a test send broken JSON; anything else is
 * encoded. A null token leaves the Authorization header out altogether. The answer has to be JSON,
 * or the call rejects.
 */
async function ask(path: string, token: string | null, body: unknown = {}, method = 'POST', to: LocalServices = site) {
  const headers = { [REQUEST_MARKER_HEADER]: 'test', ...(token && { Authorization: `Bearer ${token}` }) };
  const text = typeof body === 'string' || body === null ? body : JSON.stringify(body);
  const response = await fetch(to.matchmakerIp + path, { method, headers, body: text });
  return { status: response.status, ...(await response.json()) };
}

/**
 * Signs in without HTTP. The seed comes from the name, so the same name means the same account
 * within a test. The socket is open but not registered yet, and id stays 0 until a test stores
 * what join returns.
 */
async function arrive(name: string) {
  const { gameToken: token, user } = site.services.accounts.signIn(`seed of ${name}`, name);
  return Object.assign(await RelayProbe.open(site.relayUrl), { token, userId: user.id, userName: user.name, id: 0 });
}

async function openGame() {
  const [host, ann, bob, cyd] = await Promise.all([arrive('host'), arrive('ann'), arrive('bob'), arrive('cyd')]);
  const channelId = await host.host(host.token);
  // One after another, although they arrived together: ann has to be the oldest guest and cyd the
  // newest, since the order of heirs depends on it.
  for (const player of [ann, bob, cyd]) {
    player.id = await player.join(channelId, player.token);
    const { id: playerId, userId, userName } = player;
    // Besides checking the announcement, this takes it out of the host's way, so that his next
    // control message is a later one.
    expect(await host.nextControl()).toEqual({ type: types.PLAYER_CONNECTED, playerId, userId, userName });
    await host.letIn(player, player.id);
  }
  return { channelId, host, ann, bob, cyd };
}

const bytes = (...values: number[]) => Buffer.from(values);

describe('accounts', () => {
  it('belong to a seed, outlive a restart, and leave no secret in their file', async () => {
    const folder = mkdtempSync(join(tmpdir(), 'kestrova-accounts-'));
    onTestFinished(() => rmSync(folder, { recursive: true }));
    // Each call starts services on the same file and closes them again, so a second call sees only
    // what the first has left on disk.
    const signInOnce = async (seed: string) => {
      const run = await serveLocally(join(folder, 'accounts.db'));
      const answer = await ask('/auth/dev', null, { seed, displayName: BROWSER_DISPLAY_NAME }, 'POST', run);
      await run.close();
      return answer;
    };
    const first = await signInOnce('my own seed');
    expect((await signInOnce('my own seed')).user).toEqual(first.user);
    expect((await signInOnce('another seed')).user.id).not.toBe(first.user.id);

    // The whole folder is read, as a database may keep more than one file. In latin1 each byte
    // becomes one character, so text can be searched for in binary data.
    const stored = readdirSync(folder).map((file) => readFileSync(join(folder, file), 'latin1'));
    const isStored = (text: string) => stored.join().includes(text);
    // The name has to be found: that shows that the search works, without which the two misses
    // would prove nothing.
    expect([first.user.name, first.gameToken, 'my own seed'].map(isStored)).toEqual([true, false, false]);
  });

  it('have names that a reader can tell apart', async () => {
    // A fresh seed makes a new account each time; with a known one the answer would be the name
    // that its account already has.
    const nameOf = async (displayName: string) =>
      (await ask('/auth/dev', null, { seed: randomUUID(), displayName })).user.name;
    expect(await nameOf('Ann Lee')).toBe('Ann Lee');
    // Case, doubled spaces, full-width letters and invisible characters do not make a name
    // different. The newcomer keeps his spelling and gets a number after it.
    for (const alike of ['Ann Lee', 'ANN  lee', 'Ａnn\u200bLee']) {
      expect(await nameOf(alike)).toMatch(new RegExp(`^${alike} \\d+$`));
    }
    // Control characters and the mark that reverses the reading direction are dropped, which
    // leaves Ann Lee, a name already taken.
    expect(await nameOf('\0Ann\n Lee\u202e')).toMatch(/^Ann Lee \d+$/);
    // The same kind of invisible character stays where the spelling needs it, as in this Persian
    // word.
    expect(await nameOf('می\u200cروم')).toBe('می\u200cروم');
    expect(await nameOf('x'.repeat(32))).toHaveLength(32);
    // The number has to fit into the 32 characters too: 30 letters, a space and one digit, or 29
    // letters, a space and two digits.
    expect(await nameOf('x'.repeat(32))).toMatch(/^x{29,30} \d+$/);
    // Nothing visible is left of this one, so a name of two words is given instead.
    expect(await nameOf('\u200b')).toMatch(/^\w+ \w+$/);
    // The requests run at the same time, so two of them must not end up with the same drawn name
    // either.
    const drawn = await Promise.all(Array.from({ length: 100 }, () => nameOf(BROWSER_DISPLAY_NAME)));
    expect(new Set(drawn).size).toBe(100);
  });

  it('keep the names that they were once given unchecked', () => {
    const folder = mkdtempSync(join(tmpdir(), 'kestrova-accounts-'));
    onTestFinished(() => rmSync(folder, { recursive: true }));
    const open = () => new Accounts(join(folder, 'accounts.db'));
    const before = open();
    const token = before.signIn('seed of Ann', 'Ann').gameToken;
    // Makes a state that signIn does not allow: Ann and ANN side by side, and no table of folded
    // names. Opening the file again has to cope with the two that fold alike.
    before.database.exec(`DROP TABLE folded_names; INSERT INTO accounts VALUES ('old', 'hash', 'ANN')`);
    before.close();
    const after = open();
    // Ann keeps her name although ANN shares it, while a newcomer called ann gets a number.
    expect([after.authenticate(token)?.name, after.signIn('another seed', 'ann').user.name]).toEqual([
      'Ann',
      expect.stringMatching(/^ann \d+$/),
    ]);
    after.close();
  });

  it('are deleted by their own token only, which is worthless afterwards', async () => {
    const [ann, bob] = [await arrive('ann'), await arrive('bob')];
    expect((await ask('/account', 'forged', null, 'DELETE')).status).toBe(401);
    await ask('/account', ann.token, null, 'DELETE');
    expect((await ask('/getLobbyGames', ann.token)).status).toBe(401);
    expect((await ask('/getLobbyGames', bob.token)).status).toBe(200);
  });

  it.each([
    ['no JSON', '{', 400],
    ['a guessable seed', { seed: 'a' }, 400],
    ['an oversized body', { seed: 'x'.repeat(100_000) }, 413],
  ])('are not made from %s', async (_, body, status) => {
    // An exact match, so an answer that also held a user or a token would fail.
    expect(await ask('/auth/dev', null, body)).toEqual({ status, message: expect.any(String) });
  });
});

describe('the lobby', () => {
  // The fields come last and so override the defaults, as isPublicGame does for a private game.
  const report = (token: string | null, relayChannelId: string, increment: number, fields = {}) =>
    ask('/customGameServerInfoReport', token, { relayChannelId, increment, isPublicGame: true, ...fields });
  // Each call moves Date on by a second, which adds to the age of earlier reports. Timers and
  // sockets go on in real time.
  const listed = async (token: string) => {
    vi.setSystemTime(Date.now() + 1000);
    return (await ask('/getLobbyGames', token)).servers;
  };

  it('believes only the present host, and his newest report', async () => {
    const { channelId, host, ann } = await openGame();
    await report(host.token, channelId, 8, { playerCount: 4 });
    // It arrives later but has the lower number, so the list still shows 4 players.
    await report(host.token, channelId, 7, { playerCount: 3 });
    expect((await report(ann.token, channelId, 9)).status).toBe(403);
    expect((await report(null, channelId, 9)).status).toBe(401);
    expect(await listed(ann.token)).toMatchObject([{ relayChannelId: channelId, playerCount: 4 }]);

    host.socket.close();
    // Waits for the news that ann is the heir; before it, the relay might still name the old host.
    await ann.nextControl();
    expect((await report(host.token, channelId, 9)).status).toBe(403);
    // Number 1 is accepted although the old host had reached 8: the count starts anew with each
    // host.
    await report(ann.token, channelId, 1, { playerCount: 2 });
    expect(await listed(ann.token)).toMatchObject([{ playerCount: 2 }]);
  });

  it('lists no private game, and none that is no longer reported', async () => {
    const { channelId, host } = await openGame();
    await report(host.token, channelId, 1, { isPublicGame: false });
    expect(await listed(host.token)).toEqual([]);
    await report(host.token, channelId, 2);
    expect(await listed(host.token)).toHaveLength(1);
    // With the second that each call of listed adds, the last report is 13 s old when the list is
    // read again.
    vi.setSystemTime(Date.now() + 11_000);
    expect(await listed(host.token)).toEqual([]);
  });
});

describe('the relay', () => {
  it('stamps the true sender, delivers to one or to all, and lets only the host kick', async () => {
    const { host, ann, bob } = await openGame();
    ann.tell({ type: types.KICK_PLAYER, playerId: bob.id, reasonCode: 4019 });
    // Though she names bob, the frame goes to the host, with her own id in the two bytes after the
    // 3. That bob reads 8 first shows that neither this nor her kick reached him.
    ann.say(bytes(7), bob.id);
    expect(await host.nextFrame()).toEqual(bytes(3, 0, ann.id, 7));

    host.say(bytes(8), bob.id);
    host.say(bytes(9));
    expect([await bob.nextFrame(), await bob.nextFrame()]).toEqual([bytes(3, 8), bytes(3, 9)]);
    expect(await ann.nextFrame()).toEqual(bytes(3, 9));

    host.tell({ type: types.KICK_PLAYER, playerId: bob.id, reasonCode: 4018, message: 'Too old' });
    // A close frame can carry neither code 1 nor 999 characters, as its reason is limited to 123
    // bytes. The kick still works, with 4019 and no reason.
    host.tell({ type: types.KICK_PLAYER, playerId: ann.id, reasonCode: 1, message: 'x'.repeat(999) });
    expect(await bob.closed).toEqual({ code: 4018, reason: 'Too old' });
    expect(await ann.closed).toEqual({ code: 4019, reason: '' });
  });

  it('turns away a forged token, an unknown channel and a second connection of one account', async () => {
    const { channelId, ann } = await openGame();
    // Ann's token gets as far as 4601 in the third attempt, so she is below the limit of games per
    // account, which register checks first. The 4607 of the fourth therefore comes from the
    // channel, where she already is.
    const attempts = [
      [{ type: types.REGISTER_HOST, token: null }, 4015],
      [{ type: types.REGISTER_PLAYER, channelId, token: 'forged' }, 4015],
      [{ type: types.REGISTER_PLAYER, channelId: 'elsewhere', token: ann.token }, 4601],
      [{ type: types.REGISTER_PLAYER, channelId, token: ann.token }, 4607],
    ] as const;
    for (const [message, code] of attempts) {
      const probe = await RelayProbe.open(site.relayUrl);
      probe.tell(message);
      expect((await probe.closed).code).toBe(code);
    }
  });

  it('lets a player back in whose old connection has fallen silent, even with a world on its way to him', async () => {
    const { channelId, host, ann, bob } = await openGame();
    host.say(Buffer.alloc(800_000, messageCodes.JOIN_GAME), ann.id);
    site.pass(6000);
    await bob.settle();
    // Bob is heard at 6 s and ann is not. At 8 s she has been silent for 8 s and he for 2, so her
    // new connection replaces the old one while his twin is turned away.
    bob.say(bytes(1));
    await bob.settle();
    site.pass(2000);
    const [again, twin] = [await RelayProbe.open(site.relayUrl), await RelayProbe.open(site.relayUrl)];
    const id = await again.join(channelId, ann.token);
    expect((await ann.closed).code).toBe(4607);
    twin.tell({ type: types.REGISTER_PLAYER, channelId, token: bob.token });
    expect((await twin.closed).code).toBe(4607);
    await host.nextFrame();
    expect(await host.nextControl()).toEqual({ type: types.PLAYER_DISCONNECTED, playerId: ann.id });
    expect(await host.nextControl()).toMatchObject({ type: types.PLAYER_CONNECTED, playerId: id });
  });

  // The flood of 1 MiB is below the server's maxPayload of 8 MiB and is cut off by countChunk,
  // once more than a player's 128 KB have arrived. The 17 MiB are refused by ws itself, from the
  // length in the frame's header, hence 1009.
  it.each([
    ['a text', 'hello', 4013],
    ['a frame without an address', bytes(3, 0), 4013],
    ['a cut control message', encodeControl({ type: 8, more: 'words' }).subarray(0, 9), 4013],
    ['a flood', Buffer.alloc(2 ** 20, 3), 4013],
    ['a frame beyond all bounds', Buffer.alloc(17 * 2 ** 20, 3), 1009],
    ['a long control message', encodeControl({ type: 8, more: Array(5000).fill({}) }), 4013],
  ])('closes a player who sends %s, and the game goes on', async (_, data, code) => {
    const { host, ann, bob } = await openGame();
    ann.socket.send(data);
    expect((await ann.closed).code).toBe(code);
    expect(await host.nextControl()).toEqual({ type: types.PLAYER_DISCONNECTED, playerId: ann.id });
    host.say(bytes(1));
    expect(await bob.nextFrame()).toEqual(bytes(3, 1));
  });

  it('closes a player who sends many frames without end, but not for a burst', async () => {
    const { ann, bob } = await openGame();
    const sendMany = async (player: typeof ann, count: number) => {
      for (let i = 0; i < count; i++) player.say(bytes(1));
      // A player who is cut off may never settle, so his closing ends the wait as well.
      await Promise.race([player.settle(), player.closed]);
      site.standStill(2000);
    };
    await sendMany(bob, 4500);
    // Each sweep takes 1000 off the count. After 4500 it falls to 3500, and 1000 more bring it
    // back to 4500, so bob never passes the 5000 that a player may send.
    for (let i = 0; i < 5; i++) await sendMany(bob, 1000);
    expect(bob.socket.readyState).toBe(bob.socket.OPEN);
    // The relay's own sweeps may fall in between.
    while (ann.socket.readyState === ann.socket.OPEN) await sendMany(ann, 3000);
    // Her count grows by 3000 a round and falls by only 1000: 3000, 5000, then 7000, which is over
    // the limit. Further sweeps in between only delay that, so the loop runs until she is closed.
    expect((await ann.closed).code).toBe(4013);
  });

  it("promotes players until one accepts, and holds the others' frames until he does", async () => {
    const { channelId, host, ann, bob, cyd } = await openGame();
    host.socket.terminate();
    expect(await ann.nextControl()).toMatchObject({ type: types.HOST_MIGRATED, playerIds: [bob.id, cyd.id] });
    cyd.say(bytes(1));
    // The relay must have cyd's frame while ann is still the heir, or it would not show that a
    // held frame outlasts her.
    await cyd.settle();
    ann.socket.close();
    const staying = { playerIds: [cyd.id], playerUserIds: [cyd.userId], playerUserNames: ['cyd'] };
    // The former host is still the first one, not ann, who never accepted.
    const told = { type: types.HOST_MIGRATED, channelId, ...staying, formerHostUserId: host.userId };
    expect(await bob.nextControl()).toEqual(told);

    // An order that he sent as a player looks like a host's broadcast.
    bob.say(bytes(66));
    expect(await bob.settle()).toEqual([]);
    bob.tell({ type: types.HOST_PING });
    bob.say(bytes(2));
    // Once HOST_PING has accepted the game, the frame held since ann's time comes out, stamped
    // with cyd's id. Next, cyd reads 2 and no 66, so what bob said before accepting was dropped.
    expect(await bob.nextFrame()).toEqual(bytes(3, 0, cyd.id, 1));
    expect(await cyd.nextFrame()).toEqual(bytes(3, 2));
  });

  it('offers a game to the oldest guest who looks at it, and only to those whom its host has let in', async () => {
    const { channelId, host, ann, bob, cyd } = await openGame();
    const stranger = await arrive('mallory');
    const strangerId = await stranger.join(channelId, stranger.token);
    host.say(bytes(9));
    for (const player of [ann, bob]) player.tell({ type: types.PAGE_VISIBILITY, isVisible: false });
    // The host must not leave before the relay knows who has hidden his page.
    for (const player of [ann, bob]) await player.settle();

    // Cyd comes first, though the newest, since only he is looking. Then ann goes before bob by
    // age, as both are hidden. The stranger is listed among the players but never becomes an heir.
    const heirs = [
      { heir: cyd, playerIds: [ann.id, bob.id, strangerId] },
      { heir: ann, playerIds: [bob.id, strangerId] },
      { heir: bob, playerIds: [strangerId] },
    ];
    let former = host;
    for (const { heir, playerIds } of heirs) {
      former.socket.close();
      expect(await heir.nextFrame()).toEqual(bytes(3, 9));
      expect(await heir.nextControl()).toMatchObject({ type: types.HOST_MIGRATED, playerIds });
      former = heir;
    }
    bob.socket.close();
    expect(await stranger.closed).toEqual({ code: 4600, reason: 'Host disconnected' });
    expect(site.services.relay.hostOf(channelId)).toBeUndefined();
  });

  it('replaces a silent host and heir once somebody looks, but takes no standstill of its own for their silence', async () => {
    const lone = await arrive('lone');
    const loneChannelId = await lone.host(lone.token);
    const { channelId, host, ann, bob, cyd } = await openGame();
    // A sweep that comes 60 s late moves the relay's clock by 2 s at most. Counted in full, the
    // time would exceed the 30 s of patience and everybody would be closed.
    site.standStill(60_000);
    site.pass(22_000);
    expect(site.services.relay.hostOf(channelId)).toBe(host.userId);
    site.pass(2000);
    expect((await host.closed).code).toBe(4608);
    expect((await ann.nextControl()).type).toBe(types.HOST_MIGRATED);
    // Twice: the first brings the relay's ping in, the second sees the answer out.
    for (const probe of [lone, lone, ann, ann, bob, bob]) await probe.settle();

    const look = async (isVisible: boolean) => {
      for (const guest of [bob, cyd]) guest.tell({ type: types.PAGE_VISIBILITY, isVisible });
      for (const guest of [bob, cyd]) await guest.settle();
    };
    await look(false);
    site.pass(18_000);
    // Ann has been silent for 18 s as well, but nobody looks at the game, so she stays. One second
    // after the guests look again, she is replaced.
    expect(site.services.relay.hostOf(channelId)).toBe(ann.userId);
    await look(true);
    site.pass(1000);
    expect((await bob.nextControl()).type).toBe(types.HOST_MIGRATED);
    // No guest could take over from him, and his answer to a ping 19 s ago keeps sweep from
    // closing him.
    expect(site.services.relay.hostOf(loneChannelId)).toBe(lone.userId);
  });

  it('gives a returning host his game back soon from an heir whose line is dead, and late from one who hangs', async () => {
    const { channelId, host, ann, bob, cyd } = await openGame();
    // Either answer ends the wait: a control message if he may host again, or the code with which
    // he is turned away.
    const askForGame = async () => {
      const again = await RelayProbe.open(site.relayUrl);
      again.tell({ type: types.REGISTER_HOST, token: host.token, channelId });
      return Promise.race([again.nextControl(), again.closed]);
    };
    const heirs: (string | undefined)[] = [];
    const passAndAsk = async (ms: number) => {
      site.pass(ms);
      // Cyd goes on answering pings but never accepts the game: he is the heir who hangs, not one
      // whose line is dead.
      for (let i = 0; i < 2; i++) await cyd.settle();
      expect(await askForGame()).toMatchObject({ code: 4600 });
      heirs.push(site.services.relay.hostOf(channelId));
    };
    for (const { id } of [ann, bob]) host.say(Buffer.alloc(800_000, messageCodes.JOIN_GAME), id);
    await host.settle();
    // None of the three reads any more, so pings to them stay unanswered, as on a dead line.
    for (const { socket } of [host, ann, bob]) socket.pause();
    for (const ms of [0, 4000, 1000, 17_000, 1000]) await passAndAsk(ms);
    // The requests come at 0, 4, 5, 22 and 23 s. Ann is given up at 5 s and bob, just as dead, is
    // passed over. Cyd, whose line works, has 18 s from then until the channel ends.
    expect(heirs).toEqual([ann.userId, ann.userId, cyd.userId, cyd.userId, undefined]);
    expect(await cyd.nextControl()).toMatchObject({ type: types.HOST_MIGRATED, playerIds: [] });
    // The old channel is gone, so the same request now opens a new one.
    expect(await askForGame()).toMatchObject({ type: types.REGISTER_HOST });
    for (const { socket } of [host, ann, bob]) socket.terminate();
  });

  it('waits for a world on a slow line: for the host who sends it and for the guest who reads it', async () => {
    const [host, ann] = [await arrive('host'), await arrive('ann')];
    const channelId = await host.host(host.token);
    const annId = await ann.join(channelId, ann.token);
    await host.nextControl();
    ann.socket.pause();
    // Nobody calls letIn here: it is the world itself that makes ann a possible heir.
    host.say(Buffer.alloc(800_000, messageCodes.JOIN_GAME), annId);
    for (let part = 0; part < 6; part++) {
      // The message never ends, so no frame is ever complete. Each part is longer than the 512
      // bytes from which a chunk counts as a sign of life, and that keeps the host through 120 s.
      host.socket.send(Buffer.alloc(600, types.RELAY_GAME_MESSAGE), { fin: false });
      expect(await host.settle()).toEqual([]);
      site.pass(20_000);
    }
    expect(site.services.relay.hostOf(channelId)).toBe(host.userId);
    // With the 20 s of the last round this makes 26 s without a part, and now he is replaced.
    site.pass(6000);
    expect(site.services.relay.hostOf(channelId)).toBe(ann.userId);
    ann.socket.terminate();
  });
});
