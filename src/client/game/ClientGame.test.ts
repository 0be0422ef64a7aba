// @vitest-environment happy-dom
import { notify } from '@kyvg/vue3-notification';
import { afterEach, describe, expect, it, vi } from 'vitest';
import { SPECTATE_ENTRY_ID } from '@/app/bus/events/gameFrame';
import { saveManager } from '@/app/storage/saveManager';
import type { Closure } from '@/server/protocol/closeCodes';
import { encodeServerMessage } from '@/server/protocol/envelopes';
import { type ConnectedPlayerData, messageCodes } from '@/server/protocol/messages';
import { encodeSharedTickData } from '@/server/protocol/networkSchemas';
import { relayMessageTypes } from '@/server/protocol/relayFrames';
import { Table } from '@/server/testing/Table';
import { connectionManager } from '@/server/transports/connectionManager';
import { RelayClientTransport } from '@/server/transports/RelayClientTransport';
import { ClientTransport } from '@/server/transports/Transport';
import { ideologies } from '@/simulation/kinds';
import { actionTypes, type GameAction } from '@/simulation/orders/actions';
import { findWorldDifference } from '@/simulation/state/compareState';
import { createTestScenario, testCountryIds } from '@/simulation/testing/testMap';
import { present } from '@/simulation/testing/testWorld';
import { connectAlone, createLoadedClient, createPlayingClient } from '../testing/testClient';

// Vitest moves this call above the imports, so the game code gets the mocked `notify` as well, and
// tests can read which messages the player would have seen.
vi.mock('@kyvg/vue3-notification', () => ({ notify: vi.fn() }));

// Fake clocks, spies and replaced globals would otherwise leak into the next test, where a clock
// that stands still is hard to trace.
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
});

/**
 * Keeps what the client sends, in order, for tests to inspect. The other direction is played by
 * the test, which calls the inherited `receiveMessage` as if a server had spoken.
 */
class RecordingTransport extends ClientTransport {
  readonly sent: [code: number, payload: unknown][] = [];
  send(code: number, payload: unknown): void {
    this.sent.push([code, payload]);
  }
  disconnect(): void {}
}

/**
 * Takes every message and answers none, so no worker thread runs and nothing arrives at an
 * unexpected moment.
 */
class IdleWorker {
  postMessage() {}
  terminate() {}
}

/** A client that has joined somebody else's game before its start, as socket 7. */
function createGuest(timeElapsed = 0) {
  // This second client serves only to produce a world that can be sent to the guest as its start
  // state.
  const host = createLoadedClient();
  connectAlone(host);
  const client = createLoadedClient({ isSingleplayer: false, mapConfiguration: undefined });
  const transport = new RecordingTransport();
  client.game.networkCommunicator.sendJoinRequest(transport, 'relay_join');
  // Cloned, so that the guest shares no objects with the host's world. A negative `timeElapsed`
  // puts the start into the future.
  const start = { ...structuredClone(host.game.getSerializedGameStateForSave()), ownSocketId: 7, timeElapsed };
  transport.receiveMessage(messageCodes.JOIN_GAME, start);
  // Plays the server's notice about one player and runs the client, so that it has been handled on
  // return. Socket 7 is the guest himself and any other number is somebody else.
  const announce = (socketId: number, playerName: string, countryId: number | null) => {
    const player: Partial<ConnectedPlayerData> = { socketId, playerName, countryId };
    transport.receiveMessage(messageCodes.CONNECTED_PLAYER_UPDATE, player);
    client.run();
  };
  return { ...client, transport, announce };
}

describe('alone', () => {
  it('keeps the chosen country from the computer when an older player list is read after the choice', () => {
    const client = createLoadedClient();
    connectAlone(client);
    client.game.$globalEvents.$emit('button-country-selected', testCountryIds.A);
    client.environment.wait();
    // The empty list knows nothing of the choice made just before. Reading it must not hand A back
    // to the computer.
    client.game.onConnectedPlayersFullList({});
    expect(client.country('A').isHuman).toBe(true);
  });

  it('offers the strongest countries, starts with the chosen one, and lets the date run', () => {
    const client = createLoadedClient();
    const { game, run, heard, country } = client;
    const offers = heard('selectable-countries-data');
    connectAlone(client);
    const offered = offers.at(-1)?.map(({ name }) => name);
    // "Spectate" comes first, followed by four countries, of which D is the last.
    expect([offered?.[0], offered?.length]).toEqual(['Spectate', 5]);
    expect(offers.at(-1)?.at(-1)?.id).toBe(testCountryIds.D);
    expect(game.unitsContainer.visible).toBe(false);

    game.$globalEvents.$emit('button-country-selected', testCountryIds.B);
    run(1000);
    const { gameState, ownCountryData, gameTickCounter } = game.$store.state;
    expect([gameState, ownCountryData.id, game.unitsContainer.visible]).toEqual([
      'game_started',
      testCountryIds.B,
      true,
    ]);
    expect(country('B').isHuman).toBe(true);
    expect(gameTickCounter).toBeGreaterThan(5);
    // The interface reads the store and the simulation its own counter. After a frame both have to
    // agree.
    expect(gameTickCounter).toBe(game.gameProcessor.gameTickCounter);
  });

  it('tells the interface once a frame, however many ticks fell into it', () => {
    const { game, run, heard } = createPlayingClient();
    game.$globalEvents.$emit('click-game-speed-change', 5);
    run(400);
    // Listening starts only after the first 400 ms, so the lists cover just the 100 ms below.
    // These hold 20 ticks but five updates of each kind, which makes four ticks to an update.
    const updates = [heard('ui-resources-update'), heard('army-panel-update')];
    const before = game.$store.state.gameTickCounter;
    run(100);
    expect(game.$store.state.gameTickCounter - before).toBe(20);
    expect(updates.map((list) => list.length)).toEqual([5, 5]);
  });

  it('finishes a tick in which a panel fails, and reports the failure', () => {
    const { game, country } = createPlayingClient('A');
    const failure = new Error('A broken panel');
    // Silenced and recorded, since the test expects the failure to arrive here instead of breaking
    // the tick.
    const report = vi.spyOn(globalThis, 'reportError').mockImplementation(() => {});
    game.$globalEvents.$on('on-country-new-tech-select', () => {
      throw failure;
    });
    const scholars = [country('A'), country('B')];
    // Gives both countries exactly the science that a new technology needs, so that both draw
    // their choices in the one tick below.
    for (const scholar of scholars) scholar.science = scholar.getActualScienceNeededForNewTech();
    game.gameProcessor.gameTickCounter = 1;

    game.gameProcessor.onTick([]);
    // B has its three choices too, although the listener threw during the same tick. The error
    // itself must be reported once and unchanged.
    expect(scholars.map((scholar) => scholar.rolledTechsForSelection.length)).toEqual([3, 3]);
    expect(report.mock.calls).toEqual([[failure]]);
  });

  it('withdraws the questions put to his country from a player who goes over to the rebels', () => {
    const { game, run, heard, country } = createPlayingClient('A');
    const withdrawals = heard('own-country-changed');
    game.gameProcessor.startCivilWarFromEvent(country('A'), ideologies.Communist, 0.5);
    run(200);
    // The player now leads the rebels, and the event that withdraws the old country's questions
    // has come exactly once.
    expect([game.ownCountry?.isRebel, withdrawals.length]).toEqual([true, 1]);
  });

  it('loads a save paused, without players, and offers the country that it was played with', async () => {
    const played = createPlayingClient('C');
    played.run(1000);
    const saveData = structuredClone(played.game.getSerializedGameStateForSave());
    const client = createLoadedClient({ saveData, loadedCountryId: testCountryIds.C, mapConfiguration: undefined });
    const offers = client.heard('selectable-countries-data');
    connectAlone(client);
    // The slice drops the "Spectate" entry. What remains is a single offer, the country that the
    // save was played with, and it is free to take.
    expect(offers.at(-1)?.slice(1)).toMatchObject([{ id: testCountryIds.C, recommended: true, taken: false }]);
    expect(client.game.$store.state).toMatchObject({ gameSpeed: 0, gameTickCounter: saveData.gameTickCounter });
    // C was human in the game that was saved, but a loaded world has no players until somebody
    // chooses.
    expect(client.country('C').isHuman).toBe(false);
    expect(client.at(5, 0).tint).toBe(client.country('C').landColor);
    expect(client.game.camera.getCameraCenter()).toEqual({ x: 1480, y: 1120 });
  });

  it('autosaves on entering January and July only, and after a failure again, which it shows once', async () => {
    vi.spyOn(console, 'error').mockImplementation(() => {});
    const autosave = vi.spyOn(saveManager, 'autosave').mockRejectedValue(new Error('The disk is on fire.'));
    const { game } = createPlayingClient('A', { mapConfiguration: createTestScenario({ startingMonth: 7 }) });
    const savedMonths: number[] = [];
    // Months count from zero here, so 6 is the July in which the world begins and 19 is August of
    // the next year. Date.UTC carries month 12 over into January 1937.
    for (let month = 6; month < 20; month++) {
      game.gameProcessor.startDateMs = Date.UTC(1936, month, 2);
      game.checkAutosave();
      // The second call in the same month must not save again, even though the first attempt
      // fails.
      game.checkAutosave();
      // The rejection is handled asynchronously, so the test lets pending work finish before it
      // looks at the calls.
      await new Promise((resolve) => setTimeout(resolve));
      savedMonths.push(...autosave.mock.calls.map(() => month % 12));
      autosave.mockClear();
    }
    // The starting July is not saved, because the world did not enter it. Month 12 gives the 0 and
    // month 18 the 6, and the two failures together show one message.
    expect(savedMonths).toEqual([0, 6]);
    expect(vi.mocked(notify).mock.calls).toMatchObject([[{ title: 'Save Failed' }]]);
  });

  it('says that time stands still when every tick fails', () => {
    const { game, run } = createPlayingClient('A');
    // The mock is shared by the tests here, so calls from an earlier one are dropped before
    // counting.
    vi.mocked(notify).mockClear();
    vi.spyOn(game.gameProcessor, 'onTick').mockImplementation(() => JSON.parse('{'));
    // Parsing "{" throws a SyntaxError, and each frame passes it on. Over 200 such frames the
    // player must be told once, not once a frame.
    for (let frame = 0; frame < 200; frame++) expect(() => run(100)).toThrow(SyntaxError);
    expect(vi.mocked(notify).mock.calls).toMatchObject([[{ title: 'The Game Has Stopped' }]]);
  });

  it('does not autosave a world that begins on the first of January', () => {
    const autosave = vi.spyOn(saveManager, 'autosave').mockRejectedValue(new Error('Not now.'));
    const { game, run } = createPlayingClient('A', {
      mapConfiguration: createTestScenario({ startingMonth: 1, startingDay: 1 }),
    });
    run(1000);
    // Makes sure that time has passed. In a world that stood still, the missing autosave would
    // prove nothing.
    expect(game.gameProcessor.gameTickCounter).toBeGreaterThan(0);
    expect(autosave).not.toHaveBeenCalled();
  });

  it('slows down when the player is beaten, and lets him watch on without his fallen country', () => {
    const { game, run, at, country, heard } = createPlayingClient('D');
    game.$globalEvents.$emit('click-game-speed-change', 5);
    run(100);
    // Handing these two provinces to A leaves D beaten, which the next frames have to notice.
    for (const column of [1, 2]) game.gameProcessor.changeProvinceOwner(at(column, 4).gameProvince, country('A'));
    run(100);
    // Down from the 5 chosen above, without any request from the player.
    expect(game.gameProcessor.gameSpeed).toBe(3);

    const withdrawnOffers = heard('hide-new-tech-select');
    game.$globalEvents.$emit('button-spectate-selected');
    run(100);
    // Spectating clears both the id of the own country and its data in the store, so no panel goes
    // on showing D.
    expect([game.ownCountryId, game.$store.state.ownCountryData.id]).toEqual([null, undefined]);
    expect(withdrawnOffers).toEqual([null]);
  });

  it('leaves a spectator watching nothing when his country falls', () => {
    const client = createLoadedClient();
    const { game, run, heard, at, country } = client;
    connectAlone(client);
    const [watched, defeats] = [heard('spectator-country-changed'), heard('player-country-destroyed')];
    game.$globalEvents.$emit('button-spectate-selected');
    run(100);
    game.spectateNewCountry(testCountryIds.D);
    for (const column of [1, 2]) game.gameProcessor.changeProvinceOwner(at(column, 4).gameProvince, country('A'));
    run(100);
    // The watched country changes to D and then to null. No defeat is announced, for a spectator
    // has lost nothing.
    expect([watched, defeats, game.ownCountry]).toEqual([[testCountryIds.D, null], [], null]);
  });
});

describe('among others', () => {
  it('follows who holds which country, and says so in the chat', () => {
    const { game, announce, heard, country, transport, run } = createGuest();
    const [chat, offers] = [heard('chat-message'), heard('selectable-countries-data')];
    announce(7, 'Me', null);
    announce(8, 'Ann', null);
    announce(8, 'Ann', testCountryIds.A);
    // The same record comes twice on purpose. The chat check at the end of the test allows only
    // one line about Ann's choice.
    announce(8, 'Ann', testCountryIds.A);
    announce(7, 'Me', testCountryIds.B);
    expect(game.ownCountry).toBe(country('B'));
    // Ann's A is marked as taken, but the guest's own B is not, and B also stays selectable for
    // him below.
    expect(offers.at(-1)?.flatMap(({ id, taken }) => (taken ? id : []))).toEqual([testCountryIds.A]);
    expect((['A', 'B', 'C'] as const).map((letter) => game.canSelectCountry(country(letter)))).toEqual([
      false,
      true,
      true,
    ]);

    transport.receiveMessage(messageCodes.CONNECTED_PLAYER_DISCONNECT, { socketId: 8, disconnectedPlayer: null });
    run();
    expect(game.canSelectCountry(country('A'))).toBe(true);
    // Reserves A and returns which of A, C and D can still be chosen. Without a country to
    // reselect, C and D remain open; with C named, C is the only one left.
    const openAfter = (reselectCountryId: number | null) => {
      const reservedCountryIds = [testCountryIds.A];
      transport.receiveMessage(messageCodes.RESERVED_COUNTRIES, { reservedCountryIds, reselectCountryId });
      return (['A', 'C', 'D'] as const).filter((letter) => game.canSelectCountry(country(letter)));
    };
    expect([openAfter(null), openAfter(testCountryIds.C)]).toEqual([['C', 'D'], ['C']]);
    expect(chat.map(({ text }) => text).filter((text) => text.includes('Ann'))).toEqual([
      'Player [Ann] connected',
      expect.stringMatching(/^\[Ann\] selected .*Arland/),
      'Player [Ann] disconnected',
    ]);
  });

  it('learns from the player list who is human in a hosted save, but only until it starts', () => {
    const { game, announce, country, transport } = createGuest();
    // A tick counter far from zero marks the world as a save that is being continued, not a fresh
    // one.
    game.gameProcessor.gameTickCounter = 5000;
    announce(8, 'Ann', testCountryIds.A);
    transport.receiveMessage(messageCodes.GAME_STATE_UPDATE, 'game_started');
    // Ann was announced before the start and made A human. Bob comes after it, so the list must
    // leave B as the world has it.
    announce(9, 'Bob', testCountryIds.B);
    expect([country('A').isHuman, country('B').isHuman]).toEqual([true, false]);
  });

  it("keeps the host's world when countries are chosen after it was sent", () => {
    const table = new Table();
    const { game, run } = createLoadedClient({ isSingleplayer: false, mapConfiguration: undefined });
    const seat = table.connect();
    game.networkCommunicator.sendJoinRequest(seat, 'relay_join');
    // Both choices come after the join request, so they are not part of the world that the guest
    // was sent, and have to reach him in their proper order.
    table.hostSays(messageCodes.SELECT_COUNTRY, testCountryIds.A);
    seat.send(messageCodes.SELECT_COUNTRY, testCountryIds.B);
    table.runTicks(10);
    run();
    expect([game.gameProcessor.gameTickCounter, game.ownCountryId]).toEqual([9, testCountryIds.B]);
    // Null means that the comparison found no difference between the table's world and the
    // guest's.
    expect(findWorldDifference(table.world, game.gameProcessor)).toBeNull();
  });

  it('goes over to rebels that the server names before the tick in which they rise', () => {
    for (const level of ['warn', 'log'] as const) vi.spyOn(console, level).mockImplementation(() => {});
    const { game, announce, transport, run } = createGuest();
    const { A } = testCountryIds;
    // Hands a single order straight to the tick handler, without a transport or a frame in
    // between.
    const tick = (action: GameAction) =>
      game.onServerTick({ gameHash: 0, gameTickCounter: 0, actionsThisTick: [action] });
    const takeOver = (countryId: number) => {
      announce(7, 'Me', countryId);
      transport.receiveMessage(messageCodes.GAME_STATE_UPDATE, 'game_started');
      run();
    };
    takeOver(A);
    tick({ type: actionTypes.BEGIN_IDEOLOGY_REFORM, countryTakingActionId: A, targetIdeology: ideologies.Communist });
    const reform = present(game.ownCountry?.ideologyReform);
    // Puts the reform three quarters through at once, instead of running the ticks that this would
    // take.
    reform.ticksElapsed = 0.75 * reform.totalTicks;
    // This is the id that the next new country will get. No country has it yet, so the guest is
    // assigned to rebels who appear only with the tick below.
    takeOver(game.gameProcessor.nextCountryId);
    tick({ type: actionTypes.START_CIVIL_WAR, countryTakingActionId: A });
    run();

    const rebels = present(game.ownCountry);
    // The store must describe the rebels, not A: their ideology, their war against A and what they
    // can build.
    const { ownCountryData, countriesAtWarWithIdList, buildableItems } = game.$store.state;
    expect([ownCountryData.id, ownCountryData.ideology]).toEqual([rebels.id, ideologies.Communist]);
    expect(countriesAtWarWithIdList).toEqual([A]);
    expect(buildableItems).toEqual(rebels.buildableItems);
  });

  it('declines to host when the last ticks of the old host show that its world has diverged, or take too long', async () => {
    for (const level of ['warn', 'log'] as const) vi.spyOn(console, level).mockImplementation(() => {});
    vi.useFakeTimers({ toFake: ['performance'] });
    // Each message moves the faked clock on by a second, so a hundred of them are far more than a
    // client may spend before it takes over.
    const slowMessages = Array.from({ length: 100 }, () => () => void vi.advanceTimersByTime(1000));
    const { game: diverged } = createGuest();
    // A hash of -1 does not match the guest's world, so working off this tick reveals the
    // divergence.
    diverged._pendingNetworkMessages.push(() =>
      diverged.onServerTick({ gameHash: -1, gameTickCounter: 0, actionsThisTick: [] }),
    );
    const { game: slow } = createGuest();
    slow._pendingNetworkMessages.push(...slowMessages);
    for (const game of [diverged, slow]) {
      const close = vi.fn();
      // An object with this prototype passes for a WebSocket without opening a connection. `close`
      // and `readyState` are defined on the object itself and hide those of the prototype.
      const ws = Object.create(WebSocket.prototype, { close: { value: close }, readyState: { value: WebSocket.OPEN } });
      await game.onPromotedToRelayHost({ ws, channelId: 'channel', playerIds: [] });
      expect([close.mock.calls, game.hasLocalServer()]).toEqual([[[4600, 'Host disconnected']], false]);
    }
    // Twelve messages of a second each were worked off before the client gave up, and the other 88
    // still wait.
    expect(slow._pendingNetworkMessages).toHaveLength(100 - 12);
  });

  it('takes over once it has worked off all that the old host sent, a slice at a time', async () => {
    vi.useFakeTimers({ toFake: ['performance'] });
    vi.stubGlobal('Worker', IdleWorker);
    // A promise that never settles keeps requests from reaching the network or failing during the
    // test.
    vi.stubGlobal('fetch', () => new Promise(() => {}));
    const { game, announce } = createGuest();
    announce(7, 'Me', null);
    const handled: boolean[] = [];
    for (let i = 0; i < 20; i++) {
      game._pendingNetworkMessages.push(() => {
        vi.advanceTimersByTime(60);
        // Notes for each message whether the local server was already there. Had it been started
        // too early, a true would appear among the twenty values.
        handled.push(game.hasLocalServer());
      });
    }
    const ws = Object.create(WebSocket.prototype, {
      readyState: { value: WebSocket.OPEN },
      addEventListener: { value: vi.fn() },
      send: { value: vi.fn() },
      close: { value: vi.fn() },
    });
    await game.onPromotedToRelayHost({ ws, channelId: 'channel', playerIds: [] });
    expect([handled.length, handled.includes(true), game.hasLocalServer(), game.isHost]).toEqual([
      20,
      false,
      true,
      true,
    ]);
    // Ends the hosting that this test began, so that it does not run on into the next.
    game.disconnectFromServer();
  });

  // Each row gives the wording, whether the game has started, how the storage behaves, and how
  // long the client may wait for it. In the lobby row the storage would never answer, but it is
  // not asked either.
  it.each<[string, boolean, () => Promise<never>, number]>([
    ['at once from the lobby', false, () => new Promise(() => {}), 0],
    ['also when it cannot be saved', true, () => Promise.reject(new Error('The disk is on fire.')), 0],
    ['also when the storage never answers', true, () => new Promise(() => {}), 20_000],
  ])('saves a running game that a guest has taken over, and leaves it %s', async (_, isStarted, store, patienceMs) => {
    vi.useFakeTimers({ toFake: ['setTimeout'] });
    for (const level of ['warn', 'error'] as const) vi.spyOn(console, level).mockImplementation(() => {});
    // Collects every socket that the client opens, so that the newest can be closed by hand.
    const wires: EventTarget[] = [];
    class Wire extends EventTarget {
      constructor() {
        super();
        wires.push(this);
      }
      close() {}
    }
    vi.stubGlobal('WebSocket', Wire);
    vi.stubGlobal('Worker', IdleWorker);
    const autosave = vi.spyOn(saveManager, 'autosave').mockImplementation(store);
    const { game, heard } = createLoadedClient({ isSingleplayer: false });
    const closures = heard('socket-disconnect');
    connectionManager.connect({ type: 'custom_host' }, game, vi.fn(), vi.fn());
    if (isStarted) game.getLocalServerGame()?.startGame();
    // The first closure, 1006, is followed by three seconds in which the client can open a new
    // connection. The second, 4608, is then sent to the newest socket and is the only one that the
    // player hears of.
    for (const code of [1006, 4608]) {
      wires.at(-1)?.dispatchEvent(Object.assign(new Event('close'), { code, reason: '' }));
      if (code === 1006) vi.advanceTimersByTime(3000);
    }
    await vi.advanceTimersByTimeAsync(0);
    // A lobby is not saved, while a running game is saved once. The closure has arrived already
    // unless the storage keeps silent, in which case it comes after 20 seconds.
    expect([autosave.mock.calls.length, closures.length]).toEqual([Number(isStarted), Number(patienceMs === 0)]);
    await vi.advanceTimersByTimeAsync(patienceMs);
    expect(closures.map(({ code }) => code)).toEqual([4608]);
    connectionManager.disconnect();
  });

  it('works off its ticks in a hidden page, and leaves the game when too many wait', async () => {
    const { game, transport, heard } = createGuest();
    class Wire extends EventTarget {
      close() {
        const event = Object.assign(new Event('close'), { code: 1005, reason: '', wasClean: true });
        // A real socket reports its closure after `close` has returned, never during the call. The
        // microtask keeps that order.
        queueMicrotask(() => this.dispatchEvent(event));
      }
    }
    vi.stubGlobal('WebSocket', Wire);
    vi.spyOn(console, 'warn').mockImplementation(() => {});
    const onDisconnect = (closed: Closure) => game.onDisconnect(closed);
    connectionManager.connect({ type: 'direct_official', address: 'ws://server' }, game, () => {}, onDisconnect);
    const closures = heard('socket-disconnect');
    const bytes = encodeSharedTickData({ gameHash: 0, gameTickCounter: 0, actionsThisTick: [] });
    // A hidden page gets no animation frames, so there the tick must be handled on arrival. The
    // counter below moves without a call to `run`.
    const isHidden = vi.spyOn(document, 'hidden', 'get').mockReturnValue(true);
    const before = game.gameProcessor.gameTickCounter;
    transport.receiveMessage(messageCodes.SERVER_TICK, bytes);
    expect(game.gameProcessor.gameTickCounter).toBe(before + 1);

    isHidden.mockReturnValue(false);
    // In a visible page messages wait for the next frame, and none is run here. So 10,005 ticks
    // pile up, and the client leaves with code 4017.
    for (let i = 0; i < 10_005; i++) transport.receiveMessage(messageCodes.SERVER_TICK, bytes);
    // Gives the queued close event its turn before the closures are read.
    await Promise.resolve();
    expect(closures.map(({ code }) => code)).toEqual([4017]);
    // None of the waiting ticks was played, so the counter still shows just the one from the
    // hidden page.
    expect(game.gameProcessor.gameTickCounter).toBe(before + 1);
  });

  it('tells of a server that has fallen silent, until it is heard again', () => {
    vi.useFakeTimers({ toFake: ['performance'] });
    class Wire extends EventTarget {
      static readonly OPEN = 1;
      readonly readyState = Wire.OPEN;
      close = vi.fn();
    }
    vi.stubGlobal('WebSocket', Wire);
    const { game, run, heard } = createGuest();
    // The spy is there for its result: the socket that `connect` returns is where the test
    // delivers its pings.
    const connect = vi.spyOn(RelayClientTransport.prototype, 'connect');
    const config = { type: 'relay_join', relayUrl: 'ws://relay', relayChannelId: 'channel' } as const;
    connectionManager.connect(config, game, vi.fn(), vi.fn());
    // A relay frame starts with a byte for its kind, and the server's own message follows.
    const ping = Uint8Array.of(relayMessageTypes.RELAY_GAME_MESSAGE, ...encodeServerMessage(messageCodes.PING, 0));
    const stalls = heard('server-stalled');
    // Each round delivers a ping, lets the silence pass and runs a frame. After 9 seconds nothing
    // is said, after 11 the stall is told, and the ping of the last round takes it back.
    for (const silenceMs of [0, 9000, 11_000, 0]) {
      connect.mock.results[0]?.value.dispatchEvent(new MessageEvent('message', { data: ping.buffer }));
      vi.advanceTimersByTime(silenceMs);
      run();
    }
    expect(stalls).toEqual([true, false]);
    connectionManager.disconnect();
  });

  it('reports a start state that cannot be rebuilt, and takes no ticks after it', () => {
    const { game, heard } = createLoadedClient({ isSingleplayer: false, mapConfiguration: undefined });
    const failures = heard('game-start-failed');
    const transport = new RecordingTransport();
    game.networkCommunicator.sendJoinRequest(transport, 'relay_join');
    // No world can be built from a number in place of the countries. The tick that follows must
    // not be queued, for there is nothing to play it on.
    transport.receiveMessage(messageCodes.JOIN_GAME, { countries: 7 });
    transport.receiveMessage(messageCodes.SERVER_TICK, new Uint8Array());
    expect([failures.length, game._pendingNetworkMessages.length]).toEqual([1, 0]);
  });

  it('counts down to the start and then no further', () => {
    vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
    // The start lies three seconds ahead. In the ten seconds that pass, the text shows 2, 1 and 0
    // and then stops, so the timer has been cleared.
    const seconds = createGuest(-3000).heard('countdown-text');
    vi.advanceTimersByTime(10_000);
    expect(seconds.map(({ text }) => text)).toEqual([2, 1, 0]);
  });

  it('warns of a diverged world once, in the chat every ten seconds, and asks for the state every minute', () => {
    vi.useFakeTimers({ toFake: ['Date'] });
    for (const level of ['warn', 'log'] as const) vi.spyOn(console, level).mockImplementation(() => {});
    const { game, heard, transport } = createGuest();
    const [banners, chat] = [heard('desync-detected'), heard('chat-message')];
    // One wrong hash a second, at seconds 0 to 64. The chat warns at 0, 10 and so on up to 60,
    // which makes seven lines, and the state is asked for at 0 and 60.
    for (let second = 0; second < 65; second++) {
      game.onServerTick({ gameHash: -1, gameTickCounter: second, actionsThisTick: [] });
      vi.advanceTimersByTime(1000);
    }
    const requests = transport.sent.filter(([code]) => code === messageCodes.FULL_STATE_COMPARE);
    expect([banners.length, chat.length, requests.length]).toEqual([1, 7, 2]);
  });

  it.each([
    ['relay_join', 0],
    ['direct_official', 1],
  ] as const)('compares its world over %s %d times with a state that comes three times', (type, comparisons) => {
    vi.spyOn(console, 'log').mockImplementation(() => {});
    const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
    const { game, transport } = createGuest();
    game._connectionConfig = type;
    const receiveState = () => transport.receiveMessage(messageCodes.FULL_STATE_COMPARE, '{"units":{}}');
    // This state comes before any desync was noticed. Of the two that follow it, just one leads to
    // a comparison, and over a relay none does.
    receiveState();
    game.onDesyncThisTick();
    for (let i = 0; i < 2; i++) receiveState();
    expect(warn.mock.calls.filter(([text]) => text === 'Desync digest:')).toHaveLength(comparisons);
  });

  it('ends spectating once his own record holds a country, but not for what a spectator watches', () => {
    const { game, transport, run } = createGuest();
    const own = { socketId: 7, playerName: 'Me', countryId: null, isSpectator: false };
    // Sends the guest's own record with some fields changed, and returns what the client now makes
    // of itself.
    const receive = (change: Partial<ConnectedPlayerData>) => {
      transport.receiveMessage(messageCodes.CONNECTED_PLAYER_UPDATE, { ...own, ...change });
      run();
      return [game.isSpectator, game.$store.state.isSpectator, game.ownCountryId];
    };
    const { A, B } = testCountryIds;
    receive({});
    game.enterSpectatorMode();
    expect(receive({ isSpectator: true })).toEqual([true, true, null]);
    game.spectateNewCountry(B);
    // Watching B sets the own country id, but the record names no country, so he remains a
    // spectator. The next line names A in the record, and that ends it.
    expect(receive({ isSpectator: true })).toEqual([true, true, B]);
    expect(receive({ countryId: A })).toEqual([false, false, A]);
  });

  it('outlines the chosen country again when the pointer leaves "Spectate", unless that was chosen', () => {
    const { game, announce } = createGuest();
    // Moves the pointer onto "Spectate" and off again, and returns the id outlined during the
    // visit and after it.
    const outlinedAfterVisit = () => {
      game.$globalEvents.$emit('button-country-hover', SPECTATE_ENTRY_ID);
      const during = game.countryController.ownHighlightedCountryContainer;
      game.$globalEvents.$emit('button-country-unhover');
      return [during, game.countryController.ownHighlightedCountryContainer].map((outlined) => outlined?.id);
    };
    announce(7, 'Me', testCountryIds.A);
    expect(outlinedAfterVisit()).toEqual([undefined, testCountryIds.A]);
    game.enterSpectatorMode();
    expect(outlinedAfterVisit()).toEqual([undefined, undefined]);
  });

  it('hides nothing for a game state that no server knows', () => {
    const { game, announce } = createGuest();
    announce(7, 'Me', testCountryIds.A);
    game.onGameStateUpdate('game_started');
    // The cast lets a value past the type checker that only a faulty message could bring. The
    // state before it has to stay.
    game.onGameStateUpdate('nowhere' as 'game_started');
    expect(game.$store.state.gameState).toBe('game_started');
  });

  it('turns requests into orders, of which a spectator may give only the speed', () => {
    const { game, transport, announce } = createGuest();
    announce(7, 'Me', testCountryIds.A);
    const bus = game.$globalEvents;
    bus.$emit('declare-war', { targetCountryId: 102 });
    bus.$emit('send-resources', { targetCountryId: 102, resourceType: 'construction', amount: 5 });
    // An empty list of units must not become an order, so it is missing from the expected ones.
    bus.$emit('unit-control-disband', []);
    // This proposal is addressed to another country, so the answer is not sent. The next one is
    // addressed to 101 and goes through.
    bus.$emit('diplomatic-proposal-response', { action: { id: 1, targetCountryId: 102 }, isAccepted: true });
    bus.$emit('diplomatic-proposal-response', { action: { id: 2, targetCountryId: 101 }, isAccepted: true });
    game.enterSpectatorMode();
    bus.$emit('offer-peace', 102);
    bus.$emit('click-game-speed-change', 4);
    // Requests change shape on the way: a missing casus belli becomes -1, "construction" becomes 2
    // and true becomes 1. The peace offer is absent because it came from a spectator, while his
    // change of speed is let through.
    expect(transport.sent.flatMap(([code, order]) => (code === messageCodes.GAME_ACTION_ORDER ? [order] : []))).toEqual(
      [
        { type: actionTypes.DECLARE_WAR, targetCountryId: 102, casusBelliIndex: -1 },
        { type: actionTypes.SEND_RESOURCES, targetCountryId: 102, resourceType: 2, amount: 5 },
        { type: actionTypes.DIPLOMATIC_PROPOSAL_RESPONSE, proposalId: 2, isAccepted: 1 },
        { type: actionTypes.SET_GAME_SPEED, gameSpeed: 4 },
      ],
    );
  });

  it('works a backlog off over several frames, in order, and runs no message twice', () => {
    const { game } = createLoadedClient();
    vi.useFakeTimers({ toFake: ['performance'] });
    const handled: number[] = [];
    for (let i = 0; i < 6; i++) {
      game._pendingNetworkMessages.push(() => {
        handled.push(i);
        // Each message takes 40 ms on the faked clock. The first call stops after three of them,
        // at 120 ms, and leaves the rest for later frames.
        vi.advanceTimersByTime(40);
        if (i === 4) throw new Error('Broken message');
      });
    }
    game.processBufferedNetworkMessages();
    expect(handled).toEqual([0, 1, 2]);
    expect(() => game.processBufferedNetworkMessages()).toThrow('Broken message');
    game.processBufferedNetworkMessages();
    // Message 4 was noted before it threw and appears once, so it was taken off the queue despite
    // the failure. Message 5 follows in the third call.
    expect(handled).toEqual([0, 1, 2, 3, 4, 5]);
  });
});
