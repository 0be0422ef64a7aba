// @vitest-environment happy-dom
import { notify } from '@kyvg/vue3-notification';
import { enableAutoUnmount, flushPromises, mount, type VueWrapper } from '@vue/test-utils';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { type Component, h } from 'vue';
import { globalEvents } from '@/app/bus/bus';
import { appGlobals } from '@/app/components/globals';
import { keepAcrossReload } from '@/app/page/reload';
import { store } from '@/app/store/store';
import { createInitialState } from '@/app/store/storeState';
import { auth } from '@/server/online/auth';
import { loginStarter } from '@/server/online/loginStarter';
import { matchmakerApi } from '@/server/online/matchmakerApi';
import type { GameAddress, LobbyServer } from '@/server/protocol/lobby';
import { gameVersion } from '@/simulation/version';
import ScenarioDetailsDialog from '../scenarios/ScenarioDetailsDialog.vue';
import LandingPage from '../start/landingPage.vue';
import Invitations from './Invitations.vue';
import { rankLobbyServers } from './lobbyRanking';
import MultiplayerLobby from './MultiplayerLobby.vue';
import PlatformSignInPrompt from './PlatformSignInPrompt.vue';

// Vitest moves this call above the imports, so the components get the mock too and no toast is
// really shown.
vi.mock('@kyvg/vue3-notification', () => ({ notify: vi.fn() }));

const MINUTE_MS = 60_000;

/**
 * By default a game of the player's own version, without mods and still waiting; `fields` comes
 * last and overrides any of it.
 */
const game = (serverName: string, fields: Partial<LobbyServer> = {}): LobbyServer => ({
  serverName,
  serverType: 'custom',
  version: gameVersion,
  startingYear: 1936,
  scenarioName: 'World',
  gameState: 'select_country',
  playerCount: 1,
  maxPlayers: 100,
  ...fields,
});

let screen: VueWrapper;

/**
 * Unlike a bare mount, this also waits for what the component starts when it is created.
 */
async function show(component: Component, stubs = {}): Promise<void> {
  screen = mount(component, { attachTo: document.body, global: { plugins: [appGlobals], stubs } });
  await flushPromises();
}

async function click(text: string): Promise<void> {
  // Takes the last match, so that a button further down the page wins over an earlier one with the
  // same words.
  const button = screen.findAll('.standard_button').findLast((candidate) => candidate.text().includes(text));
  if (!button) throw new Error(`No button says "${text}"`);
  await button.trigger('click');
}

async function signIn(): Promise<void> {
  // Puts a user straight into the store, without a login or a request.
  store.commit('user', { id: '7', name: 'Ann' });
  await flushPromises();
}

const toasts = () => vi.mocked(notify).mock.calls.map(([toast]) => (typeof toast === 'string' ? toast : toast.title));

enableAutoUnmount(afterEach);
beforeEach(() => {
  // Lets the tests skip through polls and time limits; the clock itself stays real.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  vi.mocked(notify).mockClear();
  Object.assign(store.state, createInitialState());
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
  // Removes the `desktopBridge` that an invitation test puts on the global object.
  vi.unstubAllGlobals();
});

// Each game is named after the score that it should get.
it('ranks full, fresh and official games first', () => {
  const now = 100 * MINUTE_MS;
  const started = (minutes: number) => ({ gameState: 'game_started', gameStartedAt: now - minutes * MINUTE_MS });
  // 400 for the players and 50 for a recency halved after 20 minutes.
  const games = [
    game('450', { playerCount: 4, ...started(20) }),
    game('650', { playerCount: 3, createdAt: now - 5 * MINUTE_MS }),
    game('600', { playerCount: 0, createdAt: now }),
    game('750', { playerCount: 4, createdAt: now - 10 * MINUTE_MS, serverType: 'official' }),
    game('700', started(0)),
  ];
  // The 700 is one player, full recency and full newness: 100 + 100 + 500. An almost empty game
  // can therefore outrank one with more players for a while.
  expect(rankLobbyServers(games, now).map(({ serverName }) => serverName)).toEqual(['750', '700', '650', '600', '450']);
});

describe('the lobby', () => {
  it('gives up when nobody signs in', async () => {
    await show(MultiplayerLobby);
    await vi.advanceTimersByTimeAsync(10_000);
    expect([toasts(), screen.emitted('back')?.length]).toEqual([['Login timed out'], 1]);
  });

  it('signs a player in anew who has deleted his account', async () => {
    let accounts = 0;
    // Each login creates the next account, and all other requests get an empty answer, so an id of
    // 2 can only come from a second login.
    vi.spyOn(globalThis, 'fetch').mockImplementation(async (url) =>
      Response.json(String(url).endsWith('/auth/dev') ? { user: { id: `${++accounts}` } } : {}),
    );
    auth.platform = { kind: 'browser', seed: 'my own seed' };
    loginStarter.start(store, notify);
    await auth.deleteAccount();
    store.commit('user', null);
    // The lobby is opened without a user, and has to bring about the new login by itself.
    await show(MultiplayerLobby);
    expect([store.state.user?.id, screen.text()]).toEqual(['2', expect.stringContaining('Create Custom Game')]);
  });

  it('keeps asking through failures, complains once, and stops when it closes', async () => {
    vi.spyOn(console, 'error').mockImplementation(() => {});
    // Fails at once, before the call returns, so the number of requests depends on the timeouts
    // alone.
    const ask = vi.spyOn(matchmakerApi, 'getLobbyGames').mockImplementation((_, __, ___, onError) => onError('down'));
    await show(MultiplayerLobby);
    await signIn();
    await vi.advanceTimersByTimeAsync(12_000);
    screen.unmount();
    // An answer that arrives after the lobby has closed. It must not set a new timeout, which the
    // next five seconds would reveal.
    ask.mock.lastCall?.[2]({ version: gameVersion, servers: [] });
    await vi.advanceTimersByTimeAsync(5000);
    // One request at the sign-in and one in each of the 12 seconds after it make 13, with a single
    // toast for all the failures.
    expect([toasts(), ask.mock.calls.length]).toEqual([['Error'], 13]);
  });

  it('lets the player into no game of another version or with other mods, and finds games by id', async () => {
    const servers = [
      game('Plain', { joinCode: 'AB12' }),
      game('Old', { version: '0.1' }),
      game('Modded', { modHash: 'f' }),
    ];
    // Echoes the version of the player, so the lobby sees no update and only the games themselves
    // differ.
    vi.spyOn(matchmakerApi, 'getLobbyGames').mockImplementation((version, _, answer) => answer({ version, servers }));
    await signIn();
    await show(MultiplayerLobby);
    expect(screen.findAll('.lobby_card')).toHaveLength(2);
    await click('Modded');
    expect(screen.text()).toContain('This game runs different mods than you.');
    await click('All Game Browser');
    // Clicking this row must not join anything; the list of joined games at the end would show it.
    await screen.findAll('.browser_row')[1]?.trigger('click');

    // The first is found as a join code in spite of its spaces and lower case. The second has 16
    // characters and matches no game, which gives the toast. The third has 17 and is passed on as
    // a relay channel without being in the list.
    for (const id of [' ab12 ', 'sixteen letters.', 'Seventeen letters']) {
      await click('Join by ID');
      await screen.get('input').setValue(id);
      await click('Connect');
    }
    const joined = [servers[0], { serverType: 'custom', relayChannelId: 'Seventeen letters' }];
    expect([screen.emitted('game-server-click')?.flat(), toasts()]).toEqual([joined, ['Not Found']]);
  });
});

it('a closed host dialog is forgotten: the single-player list starts a single-player game', async () => {
  // A promise that never settles, so no answer from a server can interfere.
  vi.spyOn(globalThis, 'fetch').mockReturnValue(new Promise(() => {}));
  // Stands in for the game component, so the test sees which kind of start the landing page asks
  // for.
  const methods = { onStartSingleplayerGameClick: vi.fn(), onStartCustomGameClick: vi.fn() };
  const play = async () => {
    // Plays the choice of a scenario, without going through the dialog's own controls.
    screen.getComponent(ScenarioDetailsDialog).vm.$emit('play', { displayName: 'World' });
    await flushPromises();
  };
  await signIn();
  await show(LandingPage, { Game: { methods, render: () => h('div') }, ScenarioSelectBox: true });
  await click('Multiplayer');
  await click('No');
  expect(store.state.tutorialFinished).toBe(true);
  await click('Create Custom Game');
  await play();
  expect(screen.text()).toContain('Multiplayer Options');
  // Two steps back, out of the options and of the scenario choice. If the page still remembered
  // that it was hosting, the next choice would lead to the multiplayer options again.
  screen.vm.$keyboardManager.goBack();
  screen.vm.$keyboardManager.goBack();
  await flushPromises();
  await click('Singleplayer');
  await play();
  expect(methods.onStartSingleplayerGameClick).toHaveBeenCalledWith(expect.objectContaining({ isSingleplayer: true }));
  expect(methods.onStartCustomGameClick).not.toHaveBeenCalled();
});

it('the sign-in gate runs the newest request once the player has signed in', async () => {
  const opened: string[] = [];
  store.commit('platformSignInRequired', true);
  await show(PlatformSignInPrompt);
  // Both requests come before the sign-in, so the second replaces the first instead of queueing
  // behind it.
  for (const feature of ['older', 'newer']) globalEvents.$emit('run-when-signed-in', () => opened.push(feature));
  expect(opened).toEqual([]);
  await signIn();
  // The empty text shows that the prompt has gone as well.
  expect([opened, screen.text()]).toEqual([['newer'], '']);
});

describe('an invitation', () => {
  const to = (relayChannelId: string): GameAddress => ({ serverType: 'custom', relayChannelId });

  it('to another game outlives the reload and waits for the sign-in; one to this game changes nothing', async () => {
    const onSteamJoinGame = vi.fn();
    // The component hands its listener to this mock, so calling the first argument of the last
    // call delivers an invitation.
    vi.stubGlobal('desktopBridge', { onSteamJoinGame });
    const leave = vi.fn();
    globalEvents.$on('return-to-main-menu', leave);
    // As after a change of host and a dropped connection.
    store.commit('connectionConfig', { type: 'relay_join', relayUrl: '', relayChannelId: 'former' });
    // Differs from the channel in the connection config, and it is this one that decides whether
    // an invitation is to the current game.
    store.commit('activeRelayChannelId', 'mine');
    await show(Invitations);
    onSteamJoinGame.mock.lastCall?.[0](to('mine'));
    onSteamJoinGame.mock.lastCall?.[0](to('other'));
    // The first invitation gives only a toast, the second only the order to leave.
    expect([toasts(), leave.mock.calls.length]).toEqual([['Already in game'], 1]);

    // A second mount plays the page after the reload. It gets no invitation from the bridge, so it
    // can know of the other game only from what the first one kept.
    await show(Invitations);
    expect(screen.text()).toBe('Logging in');
    await signIn();
    // Joined only now: until the sign-in the component just shows that it is logging in.
    expect(screen.emitted('join')).toEqual([[to('other')]]);
  });

  it('that cannot be read opens the black bars again', async () => {
    const openBars = vi.fn();
    globalEvents.$on('hide-fullscreen-loading-bars', openBars);
    // Cut off in the middle, so it cannot be parsed.
    keepAcrossReload('steamPendingJoin', '{cut');
    await show(Invitations);
    // Besides the toast, the bars must be told to open, or the player would be left behind them.
    expect([toasts(), openBars.mock.calls.length]).toEqual([['Could not join game'], 1]);
  });
});
