/*
 * These tests run a whole multiplayer game in memory: a table holds the host's server and world,
 * guests connect to it with worlds of their own, and a simulated environment supplies the time.
 * Guests send messages, the test lets time or ticks pass, and the outcome is read from what the
 * guests heard, how they were closed, or a comparison of worlds. Time passes only when a test asks
 * for it, so waiting periods can be checked exactly. Waiting and running ticks are separate steps,
 * and many tests need both in a certain order.
 */
import { describe, expect, it } from 'vitest';
import { gameConfig } from '@/simulation/config/gameConfig';
import { ideologies } from '@/simulation/kinds';
import { createRandom } from '@/simulation/maths/random';
import { actionTypes, type GameOrder } from '@/simulation/orders/actions';
import { findWorldDifference, getDebugCompareGameState } from '@/simulation/state/compareState';
import { rebuildWorld } from '@/simulation/state/rebuild';
import { testCountryIds } from '@/simulation/testing/testMap';
import { present } from '@/simulation/testing/testWorld';
import { gameVersion } from '@/simulation/version';
import { JoinQueue } from './JoinQueue';
import { LocalGameServer } from './LocalGameServer';
import { decodeClientMessage, encodeClientMessage } from './protocol/envelopes';
import { messageCodes } from './protocol/messages';
import type { GameSession } from './session';
import { copyThroughBytes } from './testing/ResumeCheck';
import { type Guest, Table } from './testing/Table';
import { LocalHostTransport } from './transports/localTransports';

const { A, B, C, D } = testCountryIds;
const { CHAT_MESSAGE, JOIN_GAME, KICK_VOTE, PONG, SELECT_COUNTRY, SELECT_SPECTATE } = messageCodes;

/** The host plays A; Bea, Cy and Dee play B, C and D. */
function runningGame(session: Partial<GameSession> = {}) {
  const table = new Table(session);
  table.hostSays(SELECT_COUNTRY, A);
  const seat = (name: string, countryId: number) => {
    const guest = table.join(name);
    guest.send(SELECT_COUNTRY, countryId);
    return guest;
  };
  const guests = { bea: seat('Bea', B), cy: seat('Cy', C), dee: seat('Dee', D) };
  // Everybody has chosen by now, so the game is on. The tick carries the changes of control into
  // the worlds.
  table.runTicks(1);
  return { table, ...guests, country: (id: number) => present(table.world.COUNTRIES.get(id)) };
}

/**
 * System messages are shown by their type and players' lines by their text, so one list can hold
 * both in the order heard.
 */
const linesOf = (guest: Guest) => guest.heardOf(CHAT_MESSAGE).map((message) => message.type ?? message.text);

describe('joining', () => {
  // A request that is no list, or that names another version, gets 4018. The right version with a
  // different fourth entry gets 4021, and leaving that entry out is fine.
  it.each([
    [['Bea', null, '0.9', null], 4018],
    ['hello', 4018],
    [['Bea', null, gameVersion, 'modded'], 4021],
    [['Bea', null, gameVersion], undefined],
  ])('answers %j with close code %s', (request, code) => {
    const guest = new Table().connect();
    guest.send(JOIN_GAME, request);
    // Exactly one of the two must happen: a close code, or a world.
    expect([guest.closure?.code, Boolean(guest.world)]).toEqual([code, !code]);
  });

  it('is refused to one who keeps coming and going, until he has rested', () => {
    const table = new Table();
    for (let i = 0; i < 5; i++) table.join('Bea').disconnect();
    expect(table.join('Bea').closure?.reason).toBe('Joined too often');
    table.environment.wait(20_000);
    expect(table.join('Bea').world).toBeDefined();
  });

  // Eight get in at once. The other 22 follow at one every two seconds, which makes the 44 seconds
  // waited below.
  it('goes by turns for a crowd, even under a hidden host, and nobody times out in the queue', () => {
    const table = new Table();
    const crowd = Array.from({ length: 30 }, (_, index) => table.join(`Guest ${index}`));
    expect(crowd.filter(({ world }) => world)).toHaveLength(8);
    table.environment.wait(44_000);
    expect(crowd.at(-1)).toMatchObject({ world: expect.anything(), closure: undefined });
  });

  it('goes more slowly the larger the world is', () => {
    const queue = new JoinQueue();
    const [{ socket }, { socket: next }] = [new Table().connect(), new Table().connect()];
    for (const each of [socket, next]) queue.add(each, null, 0);
    expect(queue.takeNext(0)).toBe(socket);
    // A world of 1 MiB blocks the queue for two seconds: at 1900 ms nobody is let in, at 2000 ms
    // the next one is.
    queue.charge(1024 * 1024, 0);
    expect([queue.takeNext(1900), queue.takeNext(2000)]).toEqual([null, next]);
  });

  it('waits until the last world has left the line, and in a running game until the ticks have had it too', () => {
    const { table } = runningGame();
    const lobby = new Table();
    const joinOnSlowLine = (host: Table) => {
      // Replaces the table's own report of a finished sending: each world now takes four seconds
      // and arrives without loss.
      const afterSending = (run: (isLost: boolean) => void) => host.environment.after(4000, () => run(false));
      Object.assign(host, { afterSending });
      const crowd = ['Ann', 'Bob', 'Cyd'].map((name) => host.join(name));
      return Array.from({ length: 13 }, (_, seconds) => {
        // The first sample is taken without waiting, so the index in the result equals the seconds
        // gone by.
        if (seconds > 0) host.environment.wait(1000);
        host.runTicks(1);
        return crowd.filter(({ world }) => world).length;
      });
    };
    expect(joinOnSlowLine(lobby)).toEqual([1, 1, 1, 1, 2, 2, 2, 2, 3, 3, 3, 3, 3]);
    // With four seconds for each world, the lobby lets somebody in every four seconds. In a
    // running game the second guest has to wait twelve, so that the ticks have the line for twice
    // as long as the world had it.
    expect(joinOnSlowLine(table)).toEqual([1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 2]);
  });

  it('lets whoever led a country go first, but not again within two minutes', () => {
    const { table, bea } = runningGame({ lockCountrySelection: true });
    const afterSending = (run: (isLost: boolean) => void) => table.environment.after(6000, () => run(false));
    Object.assign(table, { afterSending });
    const strangers = Array.from({ length: 30 }, (_, index) => table.join(`Stranger ${index}`));
    const countBeforeBea = (player: Guest) => {
      player.disconnect();
      // Counts the strangers who have their world, so the difference before and after Bea's return
      // is the number who went ahead of her.
      const countLetIn = () => strangers.filter(({ world }) => world).length;
      const before = countLetIn();
      const returned = table.join('Bea');
      // The limit keeps a lost turn from hanging the test.
      for (let seconds = 0; seconds < 200 && !returned.world; seconds++) table.environment.wait(1000);
      return { returned, overtakenBy: countLetIn() - before };
    };
    const { returned, overtakenBy } = countBeforeBea(bea);
    expect([returned.socket.country?.id, overtakenBy]).toEqual([B, 0]);
    // At six seconds a world, a running game gives a turn every 18 seconds, by the threefold pause
    // seen in the test above. Six strangers take 108 seconds; at the next turn the two minutes are
    // over and Bea goes first again.
    expect(countBeforeBea(returned).overtakenBy).toBe(6);
  });

  it('lets a newcomer in after three who go first, however many there are', () => {
    const queue = new JoinQueue();
    const names = ['Newcomer', 'Ann', 'Bea', 'Cy', 'Dan'];
    for (const name of names) queue.add(new Table().connect(name).socket, name, 0);
    // Everybody but the newcomer may go first, although he was added before them. After three have
    // passed him it is his turn, and the fourth, Dan, has to wait despite his privilege.
    for (const name of names.slice(1)) queue.letGoFirst(name);
    expect(names.map(() => queue.takeNext(0)?.userId)).toEqual(['Ann', 'Bea', 'Cy', 'Newcomer', 'Dan']);
  });

  it('lets somebody go first who overtook nobody the last time', () => {
    const queue = new JoinQueue();
    const [{ socket: ann }, { socket: newcomer }] = [new Table().connect('Ann'), new Table().connect('Newcomer')];
    queue.letGoFirst('Ann');
    queue.add(ann, 'Ann', 0);
    // Ann is alone in the queue here, so her privilege gains her nothing and must not count as
    // used. That is why she can still pass the newcomer below.
    expect(queue.takeNext(0)).toBe(ann);
    queue.add(newcomer, 'Newcomer', 0);
    queue.add(ann, 'Ann', 0);
    expect(queue.takeNext(0)).toBe(ann);
  });

  it('brings the text for comparing the worlds where no tick has to wait long behind it', () => {
    const comparisonsIn = (table: Table, worldMs: number) => {
      const afterSending = (run: (isLost: boolean) => void) => table.environment.after(worldMs, () => run(false));
      Object.assign(table, { afterSending });
      return ['Ann', 'Bob'].map((name) => {
        const guest = table.join(name);
        // Four times the sending time is more than the pause after a world in a running game, so
        // the next guest does not have to queue.
        table.environment.wait(4 * worldMs);
        return guest.heardOf(messageCodes.JOIN_GAME).map((world) => 'debugFullGameState' in world);
      });
    };
    expect(comparisonsIn(new Table(), 4000)).toEqual([[true], [true]]);
    // In a running game Bob's world comes without the text when a world needs four seconds, but
    // with it when half a second is enough. In the lobby there are no ticks to hold up, so both
    // get it.
    expect(comparisonsIn(runningGame().table, 4000)).toEqual([[true], [false]]);
    expect(comparisonsIn(runningGame().table, 500)).toEqual([[true], [true]]);
  });

  it('comes before everything else: nobody hears of one who leaves again without it', () => {
    const table = new Table();
    const bea = table.join('Bea');
    // Sam connects but never asks to join. He therefore must not appear in Cy's list, and his
    // leaving must not be reported to Bea.
    const stranger = table.connect('Sam');
    const cy = table.join('Cy');
    stranger.disconnect();
    const [list = {}] = cy.heardOf(messageCodes.CONNECTED_PLAYERS_FULL_LIST);
    expect(Object.keys(list).map(Number)).toEqual([table.server.hostSocketId, bea.socket.id, cy.socket.id]);
    expect(bea.heardOf(messageCodes.CONNECTED_PLAYER_DISCONNECT)).toEqual([]);
  });

  it('waits until a saved game is in the world, and starts it paused and unchanged', () => {
    const earlier = runningGame().table;
    // The ticks move the saved world away from a fresh one, so a start that set anything anew
    // would show up in the comparison below.
    earlier.runTicks(150);
    const saveData = earlier.world.serializeFullGameState();
    const table = new Table({ saveData, mapConfiguration: undefined });
    const guest = table.join('Bea');
    expect(guest.world).toBeUndefined();

    // The host loads the save into his world, and the next tick can then answer the guest, who has
    // been waiting since he joined.
    rebuildWorld(table.world, saveData);
    table.runTicks(1);
    expect(table.server.getMatchmakerUpdateMessage().startingYear).toBe(1936);
    table.server.game.startGame();
    expect(table.world.gameSpeed).toBe(0);
    expect(findWorldDifference(table.world, present(guest.world))).toBeNull();
  });
});

describe('the start', () => {
  it.each([
    [{ allowCustomPuppets: true }, true],
    [{ allowCustomPuppets: false }, false],
    [{ isSingleplayer: true }, true],
  ])('of a saved game with %j allows custom puppets (%s), however it was saved', (session, isAllowed) => {
    // The save carries the opposite of the expected setting, so the result must come from the
    // session. A singleplayer session allows custom puppets without saying so.
    const saveData = { ...new Table().world.serializeFullGameState(), allowCustomPuppets: !isAllowed };
    const table = new Table({ saveData, ...session });
    rebuildWorld(table.world, saveData);
    table.hostSays(SELECT_COUNTRY, A);
    // The configuration is one object shared by all tests of the module, so each case has to set
    // it anew for this to hold.
    expect(gameConfig.creatingCustomPuppetsAllowed).toBe(isAllowed);
  });

  it('under a new host leaves the world as the other players have it', () => {
    const { table, country } = runningGame();
    // A province that has changed hands makes the world differ from its beginning. If starting
    // under the new host set up the land again, the two worlds would part.
    table.world.changeProvinceOwner(present([...country(D).provinceSet][0]), country(A));
    const heir = copyThroughBytes(table.world, table.map);
    const server = new LocalGameServer(
      { gameProcessor: heir, gameSession: { isSingleplayer: false }, onServerTick() {} },
      {
        isMultiplayer: true,
        migration: { players: [], gameState: 'select_country', elapsedTime: 0 },
        environment: table.environment,
      },
    );
    server.game.startGame();
    expect(findWorldDifference(table.world, heir)).toBeNull();
  });

  it('under a new host is no longer barred by the countries that the old one held back', () => {
    const { world, environment } = new Table();
    const heir = { gameProcessor: world, gameSession: { isSingleplayer: false }, onServerTick() {} };
    const players = [{ socketId: 7, relayPlayerId: 1, playerName: 'Bea', countryId: null, isSpectator: false }];
    const migration = { players, gameState: 'game_started', elapsedTime: 0 } as const;
    const server = new LocalGameServer(heir, { isMultiplayer: true, migration, environment });
    const told: unknown[] = [];
    // The listener has to be in place before the game goes on, because the news about held
    // countries is sent as part of that.
    new LocalHostTransport(server, heir, 7).clientTransport.on(messageCodes.RESERVED_COUNTRIES, (held) =>
      told.push(held),
    );
    server.startMigratedGame('Bea');
    environment.frame(1);
    expect(told).toEqual([{ reservedCountryIds: [], reselectCountryId: null }]);
  });

  it('comes when everybody has chosen, and forgets orders given before it', () => {
    const table = new Table();
    const bea = table.join('Bea');
    bea.send(SELECT_COUNTRY, B);
    bea.order({ type: actionTypes.TAKE_LOAN });
    // Choosing the same country again takes the choice back. Otherwise the host's choice of A
    // would complete the round and start the game too early.
    bea.send(SELECT_COUNTRY, B);
    table.hostSays(SELECT_COUNTRY, A);
    // A belongs to the host already, so Bea still counts as undecided.
    bea.send(SELECT_COUNTRY, A);
    expect(table.server.game.isGameStarted).toBe(false);
    bea.send(SELECT_COUNTRY, C);
    // The loan was ordered before the start and must not turn up in the first tick.
    expect(table.server.game).toMatchObject({ isGameStarted: true, actionsThisTick: [] });
    expect([...table.world.COUNTRIES].map(({ isHuman }) => isHuman)).toEqual([true, false, true, false]);
  });

  it('comes when the last who has not chosen leaves, but not for one who is alone then', () => {
    const table = new Table();
    const [bea, cy] = [table.join('Bea'), table.join('Cy')];
    table.hostSays(SELECT_COUNTRY, A);
    const startsWithout = (guest: Guest) => {
      guest.disconnect();
      table.runTicks(1);
      return table.server.game.isGameStarted;
    };
    // When Cy leaves, Bea is still undecided. When she leaves too, the host is alone, and that
    // must not start a game either.
    expect([startsWithout(cy), startsWithout(bea)]).toEqual([false, false]);
    const [dee, eve] = [table.join('Dee'), table.join('Eve')];
    dee.send(SELECT_COUNTRY, B);
    expect(startsWithout(eve)).toBe(true);
  });

  it('comes after three minutes without them', () => {
    const table = new Table();
    // At ten ticks a second, three minutes are 1800 ticks. The counter stays at -1 until the game
    // has begun, and the next tick is number 0.
    table.runTicks(1800);
    expect(table.world.gameTickCounter).toBe(-1);
    table.runTicks(1);
    expect(table.world.gameTickCounter).toBe(0);
  });
});

describe('orders', () => {
  it('count for the sender alone, and reach every world alike', () => {
    const { table, bea, cy, dee, country } = runningGame();
    // The order claims to come from C. The server has to put the sender's own country in its
    // place, so the loan is B's.
    bea.send(messageCodes.GAME_ACTION_ORDER, { type: actionTypes.TAKE_LOAN, countryTakingActionId: C });
    // Game speed and human control are not for guests to order. The game runs on and B stays
    // human, as the expectations show.
    bea.order({ type: actionTypes.SET_GAME_SPEED, gameSpeed: 0 });
    bea.order({ type: actionTypes.SET_COUNTRY_HUMAN, isHuman: 0 });
    dee.disconnect();
    table.runTicks(2100);
    expect([country(B).loans.length, country(C).loans.length, country(B).isHuman, country(D).isHuman]).toEqual([
      1,
      0,
      true,
      false,
    ]);
    expect(findWorldDifference(table.world, present(cy.world))).toBeNull();
    // The run is long enough for a hash to have been computed; two zeros would be equal without
    // proving anything.
    expect(table.world.gameHash).not.toBe(0);
    expect(bea.world?.gameHash).toBe(table.world.gameHash);
  });

  it('of one guest enter the ticks a share at a time and in their order; one who floods on is dropped', () => {
    const { table, bea, cy } = runningGame();
    const flood = (count: number) => {
      // The tech ids serve as serial numbers, which show later both how many orders got into a
      // tick and in which order.
      for (let techId = 0; techId < count; techId++) bea.order({ type: actionTypes.SELECT_TECH, techId });
    };
    const nextTick = () => {
      // The list must be fetched before the tick runs, since the tick uses it up.
      const actions = table.server.game.actionsThisTick;
      table.runTicks(1);
      return actions.flatMap((action) => ('techId' in action ? action.techId : []));
    };
    flood(700);
    cy.order({ type: actionTypes.SELECT_TECH, techId: 9999 });
    const ticks = [nextTick(), nextTick(), nextTick()];
    // Cy's order gets into the first tick although 700 of Bea's came before it, because the share
    // is counted for each guest. Taking it off leaves Bea's 300 for the next check.
    expect(ticks[0]?.pop()).toBe(9999);
    expect(ticks.map(({ length }) => length)).toEqual([300, 300, 100]);
    expect(ticks.flat()).toEqual([...Array(700).keys()]);

    expect(bea.closure).toBeUndefined();
    flood(4970);
    // Orders that had already entered the coming tick are still carried out. Those waiting behind
    // them vanish with the connection.
    expect([bea.closure?.reason, nextTick().length, nextTick().length]).toEqual(['Too many orders', 300, 0]);
    expect(findWorldDifference(table.world, present(cy.world))).toBeNull();
  });

  it.each<GameOrder>([
    { type: actionTypes.UNIT_HALT, unitsIdList: Array(4000).fill(1) },
    { type: actionTypes.TRANSFER_PROVINCES, targetCountryId: A, provinceIds: Array(4000).fill(1) },
  ])('that are long weigh more', (order) => {
    const { table, bea } = runningGame();
    // Five orders are far below the share of 300, yet one alone enters the tick: the length of the
    // id list counts, in whichever field it is.
    for (let i = 0; i < 5; i++) bea.order(order);
    expect(table.server.game.actionsThisTick).toHaveLength(1);
  });

  it('in the name of a country that its player has left for the rebels do nothing', () => {
    const { table, bea, country } = runningGame();
    table.world.gameEventProcessor.queueCivilWarSideChoice(country(B), ideologies.Communist, 0.5);
    const [storyEventId = 0] = country(B).storyEventsMap.keys();
    const { mobilisationSpeedIndex } = country(B);
    bea.order({ type: actionTypes.STORY_EVENT_RESPONSE, storyEventId, choiceIndex: 1 });
    // 400 orders are more than the 300 that fit in a tick, so some come up in the second tick,
    // when Bea already leads the rebels. Both those in the same tick as her choice and the later
    // ones must leave B's mobilisation alone.
    for (let i = 0; i < 400; i++)
      bea.order({ type: actionTypes.SET_MOBILISATION_SPEED, mobilisationSpeedIndex: mobilisationSpeedIndex + 1 });
    table.runTicks(2);
    expect(bea.socket.country?.isRebel).toBe(true);
    expect([country(B).mobilisationSpeedIndex, table.server.game.actionsThisTick]).toEqual([
      mobilisationSpeedIndex,
      [],
    ]);
  });

  it('are never made of random or cut frames', () => {
    const { table, bea } = runningGame();
    // A seeded generator gives the same noise on each run, so a failure can be repeated.
    const chance = createRandom('noise').quick;
    const sound = encodeClientMessage(messageCodes.GAME_ACTION_ORDER, { type: actionTypes.TAKE_LOAN });
    const noise = () =>
      Uint8Array.of(0x92, 1 + chance() * 10, ...Array.from({ length: 1 + chance() * 4 }, () => chance() * 256));
    const frames = [
      ...Array.from(sound, (_, length) => sound.subarray(0, length)),
      ...Array.from({ length: 5000 }, noise),
    ];
    // Frames that cannot be decoded throw or give nothing. Both become an empty list, which
    // flatMap drops.
    const messages = frames.flatMap((frame) => {
      try {
        return decodeClientMessage(frame) ?? [];
      } catch {
        return [];
      }
    });
    const before = getDebugCompareGameState(table.world);
    for (const { code, payload } of messages) table.server.onPlayerMessage(bea.socket, code, payload);
    // Makes sure that enough noise got through decoding; otherwise the checks after it would pass
    // without testing anything.
    expect(messages.length).toBeGreaterThan(100);
    expect(table.server.game.actionsThisTick).toEqual([]);
    expect(getDebugCompareGameState(table.world)).toBe(before);
  });
});

it('whoever has everybody told of him without end is not listened to until he has rested', () => {
  const table = new Table();
  const [bea, cy] = [table.join('Bea'), table.join('Cy')];
  // Each choice by Bea, whether it takes the country or gives it back, is told to everybody. The
  // updates Cy hears thus show how many of her messages were listened to.
  const newsAfter = (choices: number) => {
    const before = cy.heardOf(messageCodes.CONNECTED_PLAYER_UPDATE).length;
    for (let i = 0; i < choices; i++) bea.send(SELECT_COUNTRY, B);
    return cy.heardOf(messageCodes.CONNECTED_PLAYER_UPDATE).length - before;
  };
  expect(newsAfter(100)).toBe(100);
  expect(newsAfter(3000)).toBeLessThan(100);
  expect(newsAfter(100)).toBe(0);
  // The limit is Bea's own: Cy is still heard while she is ignored.
  cy.send(SELECT_COUNTRY, C);
  expect(cy.socket.country?.id).toBe(C);
  // Four seconds of rest are enough for another hundred choices to pass.
  table.environment.wait(4000);
  expect(newsAfter(100)).toBe(100);
});

it('everybody hears that a beaten player has no country any more, but only after the tick of his defeat', () => {
  const { table, bea, cy, country } = runningGame();
  const news = () =>
    cy.heardOf(messageCodes.CONNECTED_PLAYER_UPDATE).filter(({ socketId }) => socketId === bea.socket.id);
  const fallen = country(B);
  // The hook runs before each tick is sent, so the second tick destroys a country that has already
  // fallen. That must not produce a second piece of news.
  table.server.game.preNetworkTick = () => table.world.destroyCountry(fallen);
  const newsBeforeTick: number[] = [];
  cy.on(messageCodes.SERVER_TICK, () => newsBeforeTick.push(news().length));
  table.runTicks(2);
  // Counted whenever Cy receives a tick: none before the first, one before the second. The news
  // therefore arrives between the two.
  expect(newsBeforeTick).toEqual([0, 1]);
  expect(news()).toMatchObject([{ countryId: null }]);
});

describe('a new host', () => {
  /** Bea's page goes on with the game of a host who is gone. */
  function inherit(table: Table, bea: Guest, session: Partial<GameSession> = {}) {
    const { game, SOCKETS } = table.server;
    const players = [...SOCKETS].map((socket) => game.getConnectedPlayerData(socket));
    const gameSession = { isSingleplayer: false, ...session };
    // The heir goes on with the world on Bea's own page, not with a copy of the old host's.
    const heir = { gameProcessor: present(bea.world), gameSession, onServerTick() {} };
    const migration = { players, gameState: game.gameState, elapsedTime: 0 };
    const server = new LocalGameServer(heir, { isMultiplayer: true, migration, environment: table.environment });
    // Bea's page joins its own server under her old socket id, so the player list of the migration
    // still fits her.
    new LocalHostTransport(server, heir, bea.socket.id);
    return server;
  }

  it('makes the changes of control that the old one announced but took with him', () => {
    const table = new Table();
    table.hostSays(SELECT_COUNTRY, A);
    const [bea, cy] = [table.join('Bea'), table.join('Cy')];
    cy.send(SELECT_COUNTRY, C);
    table.runTicks(1);
    bea.send(SELECT_COUNTRY, B);
    // No tick follows Bea's choice and Cy's leaving, so both are announced but not yet in any
    // world.
    cy.disconnect();

    const server = inherit(table, bea);
    const humans = () => [...server.game.gameProcessor.COUNTRIES].filter(({ isHuman }) => isHuman).map(({ id }) => id);
    server.startMigratedGame('Bea');
    // The other players learn of it from the next tick, so the heir's world has to wait for that too.
    expect(humans()).toEqual([A, C]);
    server.runServerTick();
    // One tick makes up for all of it: the old host's A and Cy's C go to the computer, and Bea
    // takes B.
    expect(humans()).toEqual([B]);
  });

  // After the session come the user id that the relay gives for the former host, the country Sam
  // ends up with, and the one Ann has when she returns.
  it.each([
    ['keeps the country of the old one for him', { lockCountrySelection: true }, 'Ann', undefined, A],
    ['keeps nothing where countries are free', {}, 'Ann', A, undefined],
    ['keeps nothing if the relay does not name him', { lockCountrySelection: true }, undefined, A, undefined],
  ])('%s', (_, session, formerHostUserId, countryOfStranger, countryOfAnn) => {
    const { table, bea } = runningGame(session);
    const server = inherit(table, bea, session);
    server.startMigratedGame('Bea', formerHostUserId);
    // From here on, those who join the table reach the new host.
    table.server = server;
    const stranger = table.join('Sam');
    stranger.send(SELECT_COUNTRY, A);
    expect([stranger, table.join('Ann')].map(({ socket }) => socket.country?.id)).toEqual([
      countryOfStranger,
      countryOfAnn,
    ]);
  });
});

describe('the pace', () => {
  it('follows the speed from the next frame on, and drops the time of a stall', () => {
    const { environment, world, server } = new Table({ isSingleplayer: true });
    const ticksIn = (ms: number) => {
      const before = world.gameTickCounter;
      environment.frame(ms);
      return world.gameTickCounter - before;
    };
    server.game.startGame();
    // A tick takes 100 ms at first, and 99 ms are kept until the missing one arrives. Of the 5000
    // ms just one tick is made, so a stall is not caught up.
    expect([ticksIn(99), ticksIn(1), ticksIn(5000)]).toEqual([0, 1, 1]);
    server.game.queueGameSpeedAction(5);
    // The first frame still runs at the old speed, because the change itself is carried out by
    // that tick. Then a tick takes 5 ms: 16 ms give three with 1 ms left over, and 4 more complete
    // the fourth. The 60 ms would hold twelve, but a frame yields ten here.
    expect([ticksIn(100), ticksIn(16), ticksIn(4), ticksIn(60)]).toEqual([1, 3, 1, 10]);
    // Changing the speed must not leave a second loop running beside the first.
    expect(environment.pendingFrames.size).toBe(1);
    server.destroy();
    expect(ticksIn(100)).toBe(0);
  });
});

describe('silence', () => {
  it('closes a connection, but not for the time the host was away, and late while the world may be on its way', () => {
    const { table, bea, cy, dee } = runningGame();
    const mute = table.connect();
    // Dee does not answer, so for the server her world may still be on its way. Mute never asked
    // for one and gets no such patience.
    for (const guest of [bea, cy]) guest.send(PONG, 0);
    table.environment.stall(120_000);
    table.environment.wait(30_000);
    // The two minutes in which the host stood still do not count as silence; with them, everybody
    // would be gone by now.
    expect(table.guests.size).toBe(4);
    bea.send(PONG, 0);
    table.environment.wait(8000);
    const codes = () => [bea, cy, mute, dee].map(({ closure }) => closure?.code);
    // Cy has been silent for 38 seconds and is closed, while Bea answered 8 seconds ago. Dee is
    // spared until the longer limit, which the next wait exceeds.
    expect(codes()).toEqual([undefined, 4017, 4017, undefined]);
    table.environment.wait(140_000);
    expect(codes()).toEqual([4017, 4017, 4017, 4017]);
  });

  it('keeps the country of a player who drops out, for two minutes; he himself gets no other', () => {
    const { table, bea, cy, dee } = runningGame({ lockCountrySelection: true });
    // Sam sends no answers during the two minutes below and would otherwise be closed for silence.
    table.server.stopPingLoop();
    for (const guest of [bea, cy, dee]) guest.disconnect();
    const stranger = table.join('Sam');
    stranger.send(SELECT_COUNTRY, B);
    expect([stranger.socket.country, table.join('Cy').socket.country?.id]).toEqual([undefined, C]);
    table.environment.wait(120_000);
    stranger.send(SELECT_COUNTRY, B);
    expect(stranger.socket.country?.id).toBe(B);
    const returned = table.join('Bea');
    returned.send(SELECT_COUNTRY, D);
    // Her own country has gone to Sam by now, and D is refused to her although its player has left
    // too.
    expect(returned.socket.country).toBeUndefined();
  });

  it('keeps no country for a player who is kicked after he has left', () => {
    const { table, bea, cy } = runningGame({ lockCountrySelection: true });
    bea.disconnect();
    const stranger = table.join('Sam');
    table.hostSays(KICK_VOTE, bea.socket.id);
    // The kick must also give up the country that was held for Bea when she left. Everybody is
    // told so, and Sam can take it at once.
    expect(cy.heardOf(messageCodes.RESERVED_COUNTRIES).at(-1)?.reservedCountryIds).toEqual([]);
    stranger.send(SELECT_COUNTRY, B);
    expect(stranger.socket.country?.id).toBe(B);
  });
});

describe('chat', () => {
  it('goes to those who are mentioned; a line to allies goes to nobody who is none', () => {
    const { table, bea, cy, dee } = runningGame();
    // The mention decides who hears a line: the first reaches both others, the second Cy alone,
    // and the third nobody, as Bea has no allies. The sender does not get her own lines back.
    for (const text of ['all @999', `psst @${C}`, 'secret @2']) {
      bea.send(CHAT_MESSAGE, text);
      // Sent without a pause after the last line, so it is dropped. The second waited afterwards
      // makes room for the next one.
      bea.send(CHAT_MESSAGE, 'too soon');
      table.environment.wait(1000);
    }
    bea.send(CHAT_MESSAGE, 'x'.repeat(301));
    // Cy has no country after this, so a line addressed to C finds no reader.
    table.world.destroyCountry(present(table.world.COUNTRIES.get(C)));
    bea.send(CHAT_MESSAGE, `too late @${C}`);
    expect([bea, cy, dee].map(linesOf)).toEqual([[], ['all @999', `psst @${C}`], ['all @999']]);
  });

  it('of a spectator goes to the other spectators', () => {
    const { table, bea } = runningGame();
    const [eve, fay] = [table.join('Eve'), table.join('Fay')];
    for (const watcher of [eve, fay]) watcher.send(SELECT_SPECTATE, null);
    eve.send(CHAT_MESSAGE, 'B is doomed');
    expect([bea, fay].map(linesOf)).toEqual([[], ['B is doomed']]);
  });

  it('votes nobody out who is the host', () => {
    const { table, bea, cy, dee } = runningGame({ isPublicGame: true });
    for (const guest of [bea, cy, dee]) guest.send(KICK_VOTE, table.server.hostSocketId);
    // Not even a line about a vote appears, so the ballots against the host do not open one.
    expect(linesOf(bea)).toEqual([]);
  });

  it('votes a player out with one ballot an account, and for good', () => {
    const { table, bea, cy, dee } = runningGame({ isPublicGame: true });
    // The chat command counts as Bea's ballot, just like the message used further down.
    bea.send(CHAT_MESSAGE, `/votekick @${D}`);
    // A second connection of the same account adds no ballot and no chat line, which is why Cy
    // hears of two votes and not of three.
    table.join('Bea').send(KICK_VOTE, dee.socket.id);
    expect(dee.closure).toBeUndefined();
    cy.send(KICK_VOTE, dee.socket.id);
    // The ban holds for the account: a new connection as Dee is closed with the same code.
    expect([dee.closure?.code, table.join('Dee').closure?.code]).toEqual([4019, 4019]);
    expect(linesOf(cy)).toEqual(['system_kick_vote', 'system_kick_vote', 'system_player_kicked']);
  });

  it('counts no ballot of one who has left, and ends a vote that has none', () => {
    const { table, bea, cy, dee } = runningGame({ isPublicGame: true });
    const newsOfVotes = () => cy.heardOf(messageCodes.KICK_VOTES_UPDATE).at(-1);
    const [eve, fay] = [table.join('Eve'), table.join('Fay')];
    for (const voter of [bea, eve]) voter.send(KICK_VOTE, dee.socket.id);
    bea.disconnect();
    // Bea's ballot went with her, and the number required is given for those who are still there.
    expect(newsOfVotes()).toMatchObject([{ targetSocketId: dee.socket.id, voteCount: 1, requiredVotes: 2 }]);
    eve.disconnect();
    expect(newsOfVotes()).toEqual([]);
    // Had the two withdrawn ballots been kept, Fay's would be enough to remove Dee.
    fay.send(KICK_VOTE, dee.socket.id);
    expect(dee.closure).toBeUndefined();
  });

  it('lets a vote run out', () => {
    const { table, bea, dee } = runningGame();
    table.server.stopPingLoop();
    bea.send(KICK_VOTE, dee.socket.id);
    table.environment.wait(300_000);
    // Waiting alone does not end the vote; the tick afterwards finds that the five minutes are
    // over.
    table.runTicks(1);
    expect([linesOf(bea).at(-1), bea.heardOf(messageCodes.KICK_VOTES_UPDATE).at(-1)]).toEqual([
      'system_kick_vote_failed',
      [],
    ]);
  });
});
