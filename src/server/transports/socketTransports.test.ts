/*
 * Runs the client and host transports over real WebSockets and checks what reaches either end. The
 * direct tests put a game server behind a listening socket; the relay tests start a relay with its
 * accounts and make a host transport anew for each test. Two clocks are moved by hand:
 * `table.environment.wait` moves the game server's and `site.pass` the services', while the
 * sockets themselves run in real time. So a test moves a clock, then lets the frames get through,
 * by `until` or by a ping and its pong, before it looks at the outcome.
 */
import { once } from 'node:events';
import { afterEach, beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest';
import { WebSocket, WebSocketServer } from 'ws';
import type { GameProcessor } from '@/simulation/GameProcessor';
import { actionTypes } from '@/simulation/orders/actions';
import { findWorldDifference } from '@/simulation/state/compareState';
import { rebuildWorld } from '@/simulation/state/rebuild';
import { testCountryIds } from '@/simulation/testing/testMap';
import { createEmptyWorld, present } from '@/simulation/testing/testWorld';
import { gameVersion } from '@/simulation/version';
import { serveAtWill } from '../../../services/testing/localServices';
import { RelayProbe } from '../../../services/testing/RelayProbe';
import { Auth } from '../online/auth';
import { serverEndpoints } from '../online/serverEndpoints';
import type { Closure } from '../protocol/closeCodes';
import { decodeClientMessage, encodeClientMessage, encodeServerMessage, isJoinReply } from '../protocol/envelopes';
import { messageCodes } from '../protocol/messages';
import { decodeTick } from '../protocol/networkSchemas';
import { isGameFrame, relayMessageTypes } from '../protocol/relayFrames';
import { Table } from '../testing/Table';
import { DirectClientTransport } from './DirectClientTransport';
import { RelayClientTransport, type RelayTakeover } from './RelayClientTransport';
import { RelayHostTransport } from './RelayHostTransport';
import { socketIds } from './socketIds';
import type { HostTransport } from './Transport';

/**
 * Polls in real time, whatever the hand-moved clocks say. A condition that does not come true
 * within 30 s rejects, and so fails the test.
 */
const until = (check: () => unknown) => vi.waitUntil(check, { timeout: 30_000, interval: 5 });

beforeEach(() => {
  // The transports open their sockets through the global. With the class from ws there, tests can
  // call `ping`, `pause` and `terminate` on them, which a browser's WebSocket does not have.
  vi.stubGlobal('WebSocket', WebSocket);
  vi.stubGlobal('reportError', vi.fn());
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  vi.spyOn(console, 'error').mockImplementation(() => {});
});
afterEach(() => {
  // Also takes away the `document` that `connectHiddenPage` puts up, so the next test does not
  // start with a hidden page.
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

describe('the direct transport', () => {
  /** The game server as an official one runs it: behind a listening socket. */
  async function serveDirectly({ server }: Table) {
    // Port 0 lets the system pick a free one, which `join` reads back from `listener.address()`.
    const listener = new WebSocketServer({ host: '127.0.0.1', port: 0 });
    listener.on('connection', (wire) => {
      const transport: HostTransport = {
        send: (_, code, payload) => wire.send(encodeServerMessage(code, payload)),
        // The tick comes as bytes that are encoded already, and they travel as the payload of an
        // ordinary message. The client therefore decodes twice: the message first, then the tick
        // with `decodeTick`.
        broadcastTick: (_, __, encodeOnce) => transport.send(socket, messageCodes.SERVER_TICK, encodeOnce()),
        disconnectSocket: (_, code, reason) => wire.close(code, reason),
        destroy: () => wire.close(),
      };
      // `transport` and `socket` refer to each other. The closure above may name `socket` before
      // it exists because the server learns of the transport only on the next line.
      const socket = { id: socketIds.getNewId(), transport };
      server.transports.push(transport);
      server.addSocket(socket);
      // Attached in the same turn as the connection is announced, so the client's first message
      // cannot slip past. A frame that decodes to nothing is dropped.
      wire.on('message', (frame: Buffer) => {
        const message = decodeClientMessage(frame);
        if (message) server.onPlayerMessage(socket, message.code, message.payload);
      });
    });
    // The port is known only once the listener is listening, and `join` needs it at once.
    await once(listener, 'listening');
    onTestFinished(() => {
      server.destroy();
      listener.close();
    });
    return listener;
  }

  // Returns the record at once and lets the callbacks fill it in: `world` when the server has let
  // the guest in, `closure` when the connection is lost. Tests poll for these two.
  function join(table: Table, listener: WebSocketServer, version: string = gameVersion) {
    const transport = new DirectClientTransport();
    const guest: { transport: DirectClientTransport; world?: GameProcessor; closure?: Closure } = { transport };
    transport.on(messageCodes.JOIN_GAME, (state) => {
      guest.world = createEmptyWorld(table.map);
      rebuildWorld(guest.world, state);
    });
    // Ticks that arrive before the world has been rebuilt are passed over, since the state that
    // comes with the join stands for all before it.
    transport.on(messageCodes.SERVER_TICK, (bytes) => guest.world?.onTick(decodeTick(bytes).actionsThisTick));
    const address = listener.address();
    transport.connect(
      `ws://127.0.0.1:${typeof address === 'object' && address?.port}`,
      () => transport.send(messageCodes.JOIN_GAME, ['Guest', 'token', version, null]),
      ({ code, reason }) => Object.assign(guest, { closure: { code, reason } }),
    );
    return guest;
  }

  it('joins a running game, carries an order there and keeps the same world', async () => {
    const table = new Table();
    table.hostSays(messageCodes.SELECT_COUNTRY, testCountryIds.A);
    // The guest must join a world that has moved on, so that the state he is sent matters and a
    // fresh world would not do.
    table.runTicks(50);
    const guest = join(table, await serveDirectly(table));
    await until(() => guest.world);
    // Unit and province are looked up in the host's world, but the order carries just their ids,
    // which mean the same in the guest's rebuilt copy.
    const unit = present([...table.world.UNITS].find(({ ownerCountry }) => ownerCountry.id === testCountryIds.B));
    const target = present([...unit.ownerCountry.provinceSet].find((province) => province !== unit.currentProvince));
    guest.transport.send(messageCodes.SELECT_COUNTRY, testCountryIds.B);
    const order = { type: actionTypes.UNIT_MOVE, unitsIdList: [unit.id], targetProvinceId: target.id };
    guest.transport.send(messageCodes.GAME_ACTION_ORDER, order);
    // The order has to be in the server's list before the ticks run. `runTicks` is not awaited, so
    // no frame could come in between its ticks.
    await until(() => table.server.game.actionsThisTick.some(({ type }) => type === actionTypes.UNIT_MOVE));

    table.runTicks(600);
    // The guest hears of the ticks over the socket and lags behind. The worlds can be compared
    // only when both counters agree.
    await until(() => guest.world?.gameTickCounter === table.world.gameTickCounter);
    expect(findWorldDifference(present(guest.world), table.world)).toBeNull();
  });

  // The columns are the client's version, what the server's side does to a new connection, the
  // closure that the client reports, and the calls of `reportError`. `terminate` sends no close
  // frame, for which WebSocket has the code 1006; it is the one case that counts as an error.
  it.each<[string, string, (wire: WebSocket) => void, Closure, number]>([
    ['a refusal', 'ancient', () => {}, { code: 4018, reason: 'Version mismatch' }, 0],
    ['unreadable data', gameVersion, (wire) => wire.send(Buffer.of(1, 9)), { code: 4013, reason: 'Bad data' }, 0],
    ['a cut line', gameVersion, (wire) => wire.terminate(), { code: 1006, reason: '' }, 1],
  ])('ends on %s, and takes only the unexpected for an error', async (_, version, greet, closure, errorCount) => {
    const table = new Table();
    // `greet` is added after the listener in `serveDirectly`, so it runs when the server already
    // has the socket.
    const guest = join(table, (await serveDirectly(table)).on('connection', greet), version);
    await until(() => guest.closure);
    expect(guest.closure).toEqual(closure);
    expect(reportError).toHaveBeenCalledTimes(errorCount);
  });
});

describe("the host's relay transport", () => {
  let site: Awaited<ReturnType<typeof serveAtWill>>;
  let table: Table;
  let transport: RelayHostTransport;
  let auth: Auth;
  // Every status that the transport reports, in order. A failed return adds another `false`, so
  // tests wait for the length to grow and not for the value to change.
  let statuses: boolean[];
  const onReplaced = vi.fn();

  // Signs in an account and comes back once the host has answered the join, so the player is in
  // the game. He calls himself 'Somebody else', which lets a test tell the account's name from his
  // own.
  async function connectPlayer(name = 'Guest'): Promise<RelayProbe> {
    const player = await RelayProbe.open(site.relayUrl);
    await player.join(String(transport.relayChannelId), site.services.accounts.signIn(`the ${name}`, name).gameToken);
    player.say(encodeClientMessage(messageCodes.JOIN_GAME, ['Somebody else', null, gameVersion, null]));
    // What is said to everybody can reach him first.
    while (!isJoinReply(await player.nextFrame()));
    return player;
  }

  beforeEach(async () => {
    // The mock is shared by the whole suite, so calls from an earlier test would count in this
    // one.
    onReplaced.mockClear();
    site = await serveAtWill();
    // Has to come before the login and the transport, which are to find this test's services and
    // no others.
    Object.assign(serverEndpoints.production, { matchmakerIp: site.matchmakerIp, relayUrl: site.relayUrl });
    auth = Object.assign(new Auth(), { platform: { kind: 'browser', seed: 'the host' } as const });
    await auth.login();
    table = new Table();
    statuses = [];
    const onStatus = (isConnected: boolean) => statuses.push(isConnected);
    transport = new RelayHostTransport(table.server, auth, () => 'Host', vi.fn(), onStatus, onReplaced);
    table.server.transports.push(transport);
    // The channel exists only after the relay has registered the host, and players need its id to
    // join.
    await until(() => transport.relayChannelId);
  });
  afterEach(() => {
    table.server.destroy();
    return site.close();
  });

  /** A guest as his page connects him, which nobody looks at yet. */
  async function connectHiddenPage(onPromoted: (takeover: RelayTakeover) => void) {
    // Stands in for the browser's document: a `hidden` flag and an event target. It is in place
    // before the transport is made, so the page is hidden from the start.
    const page = Object.assign(new EventTarget(), { hidden: true });
    vi.stubGlobal('document', page);
    const guest = new RelayClientTransport();
    const isIn = new Promise((resolve) => guest.on(messageCodes.JOIN_GAME, resolve));
    const joinGame = () => guest.send(messageCodes.JOIN_GAME, ['Oldest', null, gameVersion, null]);
    const token = site.services.accounts.signIn('the oldest guest', 'Oldest').gameToken;
    guest.connect(site.relayUrl, String(transport.relayChannelId), token, joinGame, vi.fn(), onPromoted);
    await isIn;
    const wire: WebSocket = Reflect.get(guest, 'socket');
    // Frames keep their order on a connection. When the pong is back, the relay has had all that
    // the page sent before the ping, and the page has had all that the relay sent before the pong.
    const settle = () => {
      wire.ping();
      return once(wire, 'pong');
    };
    const look = () => {
      // The flag changes before the event goes out, as in a browser, so a listener that reads it
      // sees the new value.
      page.hidden = false;
      page.dispatchEvent(new Event('visibilitychange'));
      return settle();
    };
    await settle();
    return { guest, wire, settle, look };
  }

  it('passes over data that is no message, and closes a player whose data cannot be read', async () => {
    const player = await connectPlayer();
    player.say(Buffer.of(7));
    player.say(Buffer.of(0x92, 0, 0));
    player.say(Buffer.of(0x92, 1));
    expect(await player.closed).toEqual({ code: 4013, reason: 'Bad data' });
    expect(console.warn).toHaveBeenCalledExactlyOnceWith(expect.stringContaining('Bad data'), expect.anything());
    // The one socket left is the host's own: the player is gone from the server as well as cut
    // off.
    expect(table.server.SOCKETS.getCount()).toBe(1);
  });

  it('sends one frame for all players, and one to each for what is not for everybody', async () => {
    const players = [await connectPlayer('Ann'), await connectPlayer('Bob'), await connectPlayer('Cy')];
    const { B, C } = testCountryIds;
    players[1]?.say(encodeClientMessage(messageCodes.SELECT_COUNTRY, B));
    players[2]?.say(encodeClientMessage(messageCodes.SELECT_COUNTRY, C));
    // The orders come over two connections in no fixed order, and a message to a country finds its
    // player through this map.
    await until(() => table.server.game.countryIdToSocketMap.size === 2);
    const wire: WebSocket = Reflect.get(transport, 'relayWs');
    const send = vi.spyOn(wire, 'send');
    // Pings would add frames of their own to the counts.
    table.server.stopPingLoop();
    // The order matters: first the host's frames must have reached the relay, then each player
    // must have received what the relay passed on.
    const settle = async () => {
      wire.ping();
      await once(wire, 'pong');
      return Promise.all(players.map((player) => player.settle()));
    };
    const countFrames = async (text: string) => {
      const before = await settle();
      send.mockClear();
      table.environment.wait(1000);
      table.hostSays(messageCodes.CHAT_MESSAGE, text);
      const after = await settle();
      // The frames that the host sent, then the growth in frames for Ann, Bob and Cy. `[2, 0, 1,
      // 1]` thus means two frames sent, none for Ann, who holds no country, and one each for the
      // other two.
      return [send.mock.calls.length, ...after.map(({ length }, index) => length - (before[index]?.length ?? 0))];
    };
    expect(await countFrames('hello')).toEqual([1, 1, 1, 1]);
    expect(await countFrames(`@${B} @${C}`)).toEqual([2, 0, 1, 1]);
  });

  it('says when all that it has sent has reached the relay, and when it never will', async () => {
    const wire: WebSocket = Reflect.get(transport, 'relayWs');
    const outcomes: (boolean | string)[] = [];
    table.environment.wait(10_000);
    transport.afterSending((isLost) => outcomes.push(isLost));
    // This listener comes after the transport's own, so for one and the same message the outcome
    // is noted before 'answer'. The first 'answer' has no outcome before it: a message from the
    // relay does not by itself prove that the latest sending is done.
    wire.on('message', () => outcomes.push('answer'));
    await until(() => outcomes.length === 3);
    transport.afterSending((isLost) => outcomes.push(isLost));
    // Cut in the same turn as the request, so no answer can come first and the loss must be
    // reported.
    wire.terminate();
    await until(() => outcomes.length === 4);
    expect(outcomes).toEqual(['answer', false, 'answer', true]);
  });

  it("calls a player by his account's name, whatever he says", async () => {
    // One after the other, so that their order in `SOCKETS` is known.
    for (const name of ['Guest', '']) await connectPlayer(name);
    expect([...table.server.SOCKETS].map(({ playerName }) => playerName)).toEqual(['Host', 'Guest', '']);
  });

  it('comes back when the relay took it for silent while it was alone, but not once a guest has taken over', async () => {
    // The host's clock stands still meanwhile, so its timers send nothing and the relay hears only
    // silence.
    site.pass(32_000);
    await until(() => statuses.length === 2);
    table.environment.wait(3000);
    await until(() => statuses.length === 3);

    await connectPlayer();
    site.pass(32_000);
    await until(() => onReplaced.mock.calls.length > 0);
    expect(onReplaced).toHaveBeenCalledWith(expect.objectContaining({ code: 4608 }));
    // Being replaced adds no status: the list ends with the return before it.
    expect(statuses).toEqual([true, false, true]);
  });

  it("takes a guest's silence for his own only while the relay answers, whatever others say meanwhile", async () => {
    const [silent, lively] = [await connectPlayer('Silent'), await connectPlayer('Lively')];
    // The server's clock moves only by `wait`, so a message that has just arrived bears exactly
    // the present time. Index 0 is the host, 1 the silent guest and 2 the lively one.
    const hear = async (player: RelayProbe, index: number) => {
      player.say(encodeClientMessage(messageCodes.PONG, 0));
      await until(() => [...table.server.SOCKETS][index]?.lastMessageDate === table.environment.now());
    };
    table.environment.wait(1000);
    await hear(silent, 1);
    // Swallows all that the host sends, so the relay has nothing to answer. For the next 6 × 10 s
    // just the lively guest is heard.
    const send = vi.spyOn(Reflect.get(transport, 'relayWs'), 'send').mockReturnValue(undefined);
    for (let i = 0; i < 6; i++) {
      table.environment.wait(10_000);
      await hear(lively, 2);
    }
    send.mockRestore();
    // Now neither guest speaks. Both stay through four steps of 10 s and go together at the fifth,
    // so the 60 s without the relay's answers were not held against the silent one.
    for (const count of [3, 3, 3, 3, 1]) {
      table.environment.wait(10_000);
      // Each step must have its answer before the next begins, or the following 10 s would count
      // as the relay's silence.
      await until(() => Reflect.get(transport, 'unansweredSince') === null);
      expect(table.server.SOCKETS.getCount()).toBe(count);
    }
  });

  it.each([
    ['passes by a guest whose page is hidden', false],
    ['goes to him when he looks again', true],
  ])('leaves a game that %s', async (_, looksAgain) => {
    const onPromoted = vi.fn();
    const { wire, settle, look } = await connectHiddenPage(onPromoted);
    const channelId = String(transport.relayChannelId);
    const other = await connectPlayer();
    if (looksAgain) await look();

    // Read before the host leaves, since afterwards the relay names the new one. The takeover must
    // carry this id.
    const host = site.services.relay.hostOf(channelId);
    transport.destroy();
    await until(() => site.services.relay.hostOf(channelId) !== host);
    // If the relay had promoted the guest, the message would have come before this pong. That
    // makes an empty list of calls a proof.
    await settle();
    expect(onPromoted.mock.calls).toMatchObject(looksAgain ? [[{ formerHostUserId: host }]] : []);
    other.socket.close();
    wire.close();
    await once(wire, 'close');
  });

  async function loseLine(isKnownToRelay = false): Promise<void> {
    const wire: WebSocket = Reflect.get(transport, 'relayWs');
    // A faked close leaves the real connection open, and a paused one does not read its end, so
    // the test has to cut it.
    onTestFinished(() => wire.terminate());
    wire.pause();
    // Cutting the connection lets the relay notice too. Emitting the event makes only the host
    // believe in the loss, while the relay still holds the old connection.
    if (isKnownToRelay) wire.terminate();
    else wire.emit('close', 1006, Buffer.of());
    await until(() => !statuses.at(-1));
  }

  async function comeBackTo(guest: RelayProbe): Promise<void> {
    // Any new status will do, also another `false`: what counts is that the attempt made after 3 s
    // has had its answer.
    const refusals = statuses.length;
    table.environment.wait(3000);
    await until(() => statuses.length > refusals);
    while (isGameFrame(await guest.nextFrame()));
  }

  it.each([
    ['while its page was frozen', 26_000, false],
    ['because its address changed', 0, false],
    ['because its line was cut', 0, true],
  ])('learns on its return that a guest has taken over %s', async (_, silenceMs, isKnownToRelay) => {
    const guest = await connectPlayer();
    Reflect.get(transport, 'relayWs').pause();
    site.pass(silenceMs);
    await loseLine(isKnownToRelay);
    await comeBackTo(guest);
    // The first return settles nothing yet. It is the guest's `HOST_PING` that shows him to be
    // hosting, and the attempt a second later learns of it.
    expect(onReplaced).not.toHaveBeenCalled();
    guest.tell({ type: relayMessageTypes.HOST_PING });
    await guest.settle();
    table.environment.wait(1000);
    await until(() => onReplaced.mock.calls.length > 0);
    expect(statuses).toEqual([true, false, false]);
  });

  it('learns of it too while its page takes the dead line for open', async () => {
    const guest = await connectPlayer();
    const wire: WebSocket = Reflect.get(transport, 'relayWs');
    wire.pause();
    onTestFinished(() => wire.terminate());
    // The socket reports no close here, so the host can tell only by the missing answers. It gives
    // the line up within 16 + 2 s.
    table.environment.wait(16_000);
    site.pass(26_000);
    guest.tell({ type: relayMessageTypes.HOST_PING });
    await guest.settle();
    table.environment.wait(2000);
    await until(() => statuses.length === 2);
    table.environment.wait(1000);
    await until(() => onReplaced.mock.calls.length > 0);
  });

  it('keeps the game on its return if the only guest cannot take over, or does not look', async () => {
    const guest = await connectPlayer();
    await loseLine();
    await comeBackTo(guest);
    guest.socket.close();
    await guest.closed;
    // With its only guest gone, the next attempt gets the game back.
    table.environment.wait(1000);
    await until(() => statuses.at(-1));

    const another = await connectPlayer('Other');
    another.tell({ type: relayMessageTypes.PAGE_VISIBILITY, isVisible: false });
    await another.settle();
    await loseLine();
    // A hidden guest is not waited for: he is closed and the first attempt succeeds, where the
    // case above took a second one.
    table.environment.wait(3000);
    expect((await another.closed).code).toBe(4600);
    await until(() => statuses.at(-1));
    expect(onReplaced).not.toHaveBeenCalled();
  });

  it.each([
    ['while the page of the promoted guest hung', true],
    ['that only a hidden page has kept', false],
  ])('goes on alone with a game %s', async (_, isLooking) => {
    // A second server for the promoted guest. Its clock is not moved, so whatever happens to him
    // comes from the relay.
    const { server } = new Table();
    const onRevoked = vi.fn();
    const { guest, wire, settle, look } = await connectHiddenPage((takeover) => {
      guest.detach();
      // The hung page: it takes the game over, but nothing that it says as host gets out.
      if (isLooking) vi.spyOn(wire, 'send').mockReturnValue(undefined);
      server.transports.push(new RelayHostTransport(server, auth, () => '', vi.fn(), vi.fn(), onRevoked, takeover));
    });
    onTestFinished(() => server.destroy());
    if (isLooking) await look();
    await loseLine(true);
    // A hidden guest is passed over while there is another. Here he is the only one, so he is
    // promoted in both cases.
    await until(() => server.transports.length > 0);
    // 18 s pass in steps, each with a pong. A ping of ws does not go through `send`, so the mock
    // leaves the line alive and silences just the page.
    for (let seconds = 0; isLooking && seconds < 18; seconds++) {
      site.pass(1000);
      await settle();
    }
    // Against the hung page the old host needs two attempts, after 3 s and 1 s. Against the hidden
    // one the first is enough.
    for (const ms of isLooking ? [3000, 1000] : [3000]) {
      const answers = statuses.length;
      table.environment.wait(ms);
      await until(() => statuses.length > answers);
    }
    expect(statuses.at(-1)).toBe(true);
    await until(() => onRevoked.mock.calls.length > 0);
    expect(onRevoked).toHaveBeenCalledExactlyOnceWith({ code: 4608, reason: 'Connection timed out' });
    expect(onReplaced).not.toHaveBeenCalled();
  });

  it('keeps a game that it has taken over when its own line dies in turn', async () => {
    const { server, environment } = new Table();
    onTestFinished(() => server.destroy());
    // One list for both kinds of news, so that their order is checked and a stray 'to leave' would
    // show up.
    const told: (boolean | 'to leave')[] = [];
    const onStatus = (isConnected: boolean) => told.push(isConnected);
    const onRevoked = () => told.push('to leave');
    const heir = Object.assign(new Auth(), { platform: { kind: 'browser', seed: 'the oldest guest' } as const });
    await heir.login();
    const { guest, wire, look } = await connectHiddenPage((takeover) => {
      guest.detach();
      server.transports.push(new RelayHostTransport(server, heir, () => '', vi.fn(), onStatus, onRevoked, takeover));
    });
    await look();
    transport.destroy();
    await until(() => told.length === 1);

    // The line goes dead without a close. The new host notices within 18 s of its own clock and is
    // back a second later, with nobody there to take the game from it.
    wire.pause();
    environment.wait(16_000);
    site.pass(32_000);
    environment.wait(2000);
    await until(() => told.length === 2);
    expect(told).toEqual([true, false]);
    environment.wait(1000);
    await until(() => told.length === 3);
    expect(told).toEqual([true, false, true]);
    // A paused socket does not read that it has been closed, so it must run again before its end
    // can be awaited.
    wire.resume();
    await once(wire, 'close');
  });

  it('drops its players with the relay, and comes back on a new channel, even if its account is gone', async () => {
    await connectPlayer();
    // Both are noted before anything breaks, to compare the new channel and token with.
    const [firstChannelId, lostToken] = [String(transport.relayChannelId), auth.getGameToken()];
    site.services.accounts.delete(String(site.services.relay.hostOf(firstChannelId)));
    site.services.relay.close();
    await until(() => statuses.length === 2);
    expect(table.server.SOCKETS.getCount()).toBe(1);

    table.environment.wait(3000);
    await until(() => statuses.length === 3);
    // The first return fails with the lost account's token, which gives the second `false`. The
    // next attempt can succeed only with a new token, so the clock waits for that.
    await until(() => auth.getGameToken() !== lostToken);
    table.environment.wait(3000);
    await until(() => transport.relayChannelId !== firstChannelId);
    expect(statuses).toEqual([true, false, false, true]);
    await connectPlayer();
  });
});
