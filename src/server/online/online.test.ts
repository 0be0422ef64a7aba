/*
 * Runs the sign-in, the matchmaker requests and the choice of a connection against a mocked fetch
 * and a fake clock, so that minutes of waiting pass at once. The sign-in tests each build their
 * own Auth and starter through startOn and read the outcome from a plain state object and a list
 * of toasts. The token test instead uses the shared auth, because matchmakerApi takes its token
 * from there. The last tests cover slow answers, lobby callbacks that throw, and the addresses a
 * game may be reached at.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import type { GameAddress, LobbyAnswer } from '../protocol/lobby';
import { Auth, auth, type SignInPlatform } from './auth';
import { chooseConnection } from './chooseConnection';
import { LoginStarter } from './loginStarter';
import { matchmakerApi } from './matchmakerApi';
import { requestMatchmaker } from './matchmakerRequest';
import { onlineSettings } from './serverEndpoints';

// The fake clock also drives Date.now, which lets a test read off at what second each request was
// made.
beforeEach(() => {
  vi.useFakeTimers();
  vi.spyOn(console, 'error').mockImplementation(() => {});
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

/**
 * A fresh Auth for each call keeps one test's token out of the next. The commit function stands in
 * for the store and writes every value under its name into one flat object.
 */
function startOn(platform: SignInPlatform) {
  const auth = Object.assign(new Auth(), { platform });
  const starter = new LoginStarter(auth);
  const state: Record<string, unknown> = {};
  const toasts: string[] = [];
  starter.start(
    { commit: (name: string, value: unknown) => Object.assign(state, { [name]: value }) },
    ({ title, text }) => toasts.push(`${title}: ${text}`),
  );
  return { auth, starter, state, toasts };
}

/**
 * A function, since the body of a Response can be read only once and repeated sign-ins need a new
 * one.
 */
const signedIn = () => Response.json({ gameToken: 'secret', user: { id: '7', name: 'Ann' } });

describe('signing in', () => {
  it('retries ever more slowly, tells of the first failure and of the recovery, and then rests', async () => {
    const startedAt = Date.now();
    const seconds: number[] = [];
    // push returns the new length, so requests one to five get the 503 and the sixth signs in.
    vi.spyOn(globalThis, 'fetch').mockImplementation(async () =>
      seconds.push((Date.now() - startedAt) / 1000) < 6
        ? Response.json({ message: 'Closed' }, { status: 503 })
        : signedIn(),
    );
    const { auth, state, toasts } = startOn({ kind: 'browser', seed: 'my own seed' });
    // The starter has already begun its own attempt. The single 0 in the list below shows that
    // this call joins it instead of sending a second request.
    await expect(auth.login()).rejects.toThrow('Closed');
    await vi.runAllTimersAsync();
    // The gaps are 10, 30, 70, 300 and 300 seconds: they grow up to five minutes and stay there. A
    // further request after the success would add a seventh entry.
    expect(seconds).toEqual([0, 10, 40, 110, 410, 710]);
    expect(toasts).toEqual(['Login failed: Closed', 'Back online: Logged in successfully.']);
    expect(state).toMatchObject({ gameDisplayName: 'Ann', gameAuthHeaders: { Authorization: 'Bearer secret' } });
  });

  it('reaches the store when something else brings it about after a failure', async () => {
    vi.spyOn(globalThis, 'fetch').mockRejectedValueOnce(new Error('Offline')).mockResolvedValue(signedIn());
    const { auth, state, toasts } = startOn({ kind: 'browser', seed: 'my own seed' });
    // Lets the starter's first attempt fail, while its retry is still waiting for its timer.
    await vi.advanceTimersByTimeAsync(0);
    await auth.login();
    // Checked before the timers run on, so the values can only come from the direct login and not
    // from the retry.
    expect(state).toMatchObject({ user: { id: '7' }, gameToken: 'secret' });
    await vi.runAllTimersAsync();
    expect(toasts).toEqual(['Login failed: Offline', 'Back online: Logged in successfully.']);
  });

  it('takes a desktop answer without a user for a failure, and tries again', async () => {
    const login = vi
      .fn()
      .mockResolvedValueOnce({})
      .mockResolvedValue({ user: { id: '7' } });
    const { state, toasts } = startOn({ kind: 'desktop', getAuth: async () => ({}), login });
    await vi.advanceTimersByTimeAsync(0);
    expect([state.user, toasts.length]).toEqual([undefined, 1]);
    // Ten seconds is the first gap between attempts, so exactly the second answer arrives here.
    await vi.advanceTimersByTimeAsync(10_000);
    expect(state).toMatchObject({ user: { id: '7' }, gameToken: null });
    // The user has no name, and then the key must be missing altogether: toHaveProperty would also
    // find one set to undefined.
    expect(state).not.toHaveProperty('gameDisplayName');
  });

  it('on a phone asks for the platform sign-in instead of complaining', async () => {
    vi.spyOn(globalThis, 'fetch').mockResolvedValue(signedIn());
    // The first request for a code fails as it does for a player who is not signed in; the one
    // after the prompt succeeds.
    const getGooglePlayGamesAuthCode = vi
      .fn()
      .mockRejectedValueOnce({ code: 'NOT_SIGNED_IN' })
      .mockResolvedValue('code');
    const { starter, state, toasts } = startOn({
      kind: 'phone',
      getGooglePlayGamesAuthCode,
      promptGooglePlayGamesSignIn: async () => {},
    });
    await vi.advanceTimersByTimeAsync(0);
    expect(state.platformSignInRequired).toBe(true);
    await starter.signInWithPrompt();
    // The empty list shows that neither the failure nor the later success raised a toast.
    expect([state.platformSignInRequired, state.gameToken, toasts]).toEqual([false, 'secret', []]);
  });
});

it('a token that the server has lost is replaced once, for all who ask meanwhile', async () => {
  let known = 'first';
  let signIns = 0;
  vi.spyOn(globalThis, 'fetch').mockImplementation(async (url, options) => {
    // Hands out whichever token is valid now and counts the sign-ins. Every other path answers 401
    // unless it carries that token.
    if (String(url).endsWith('/auth/dev')) return Response.json({ gameToken: known, user: { id: `${++signIns}` } });
    const isKnown = new Headers(options?.headers).get('Authorization') === `Bearer ${known}`;
    return isKnown ? Response.json({ version: '1', servers: [] }) : new Response(null, { status: 401 });
  });
  auth.platform = { kind: 'browser', seed: 'my own seed' };
  await auth.login();
  known = 'second';
  // Both callbacks resolve, so a failure shows up as a wrong answer instead of leaving the test
  // hanging.
  const askLobby = () => new Promise((resolve) => matchmakerApi.getLobbyGames('1', 'eu', resolve, resolve));
  const answers = await Promise.all([askLobby(), matchmakerApi.browsePublishedScenarios('newest')]);
  // Both requests are refused, yet there are only two sign-ins: the one above and one shared
  // replacement. The mock's answer has no scenarios, which must read as an empty list.
  expect([answers, signIns]).toEqual([[{ version: '1', servers: [] }, { scenarios: [] }], 2]);
});

// The columns are the length of the text sent, the ms before the answer begins, the ms for each
// byte of it, and whether it succeeds. In the last row the patience is 20,000 + 1,000,011 / 2,
// about 520,000 ms, well over the 120,000 needed.
it.each([
  ['a slow answer is waited for', 0, 0, 15_000, true],
  ['one that stalls is not', 0, 0, 25_000, false],
  ['nor one that does not begin', 0, 25_000, 0, false],
  ['unless much had to be sent first', 1e6, 120_000, 0, true],
])('a request on a slow line: %s', async (_, sentLength, uploadMs, msPerByte, succeeds) => {
  vi.spyOn(globalThis, 'fetch').mockImplementation(async (_url, options) => {
    // Like a real fetch, the mock has to fail once its signal is aborted; otherwise a stalled
    // answer would still arrive.
    const take = async (ms: number) => {
      await new Promise((resolve) => setTimeout(resolve, ms));
      options?.signal?.throwIfAborted();
    };
    // Each Cyrillic letter takes two bytes, and these arrive in separate chunks, so the name
    // survives only if the decoder keeps half a letter for the next chunk.
    const bytes = [...new TextEncoder().encode('{"name":"Київ"}')];
    await take(uploadMs);
    const pull = async (stream: ReadableStreamDefaultController) => {
      await take(msPerByte);
      if (bytes.length > 0) stream.enqueue(Uint8Array.from(bytes.splice(0, 1)));
      else stream.close();
    };
    return new Response(new ReadableStream({ pull }));
  });
  const answer = requestMatchmaker('POST', '/', {}, { text: 'x'.repeat(sentLength) }).catch(() => null);
  await vi.runAllTimersAsync();
  expect(await answer).toEqual(succeeds ? { name: 'Київ' } : null);
});

it('a lobby answer whose handling throws is a failure like any other', async () => {
  vi.spyOn(globalThis, 'fetch').mockResolvedValue(Response.json({ version: '1', servers: [null] }));
  // Taking serverName out of the null entry throws a TypeError inside the success callback, and
  // onError has to receive it.
  const readNames = ({ servers }: LobbyAnswer) => servers.map(({ serverName }) => serverName);
  const failure = await new Promise((onError) => matchmakerApi.getLobbyGames('1', 'eu', readNames, onError));
  expect(failure).toBeInstanceOf(TypeError);
});

const official = { ip: 'ws://eu.games.test:81', ip_ssl: 'wss://eu.games.test' };

// The columns are the game, the page's host, whether it is the phone app, and the address
// expected; null means no connection.
it.each<[string, GameAddress, string, boolean, string | null]>([
  ['a public page takes the secure address', official, 'play.test', false, official.ip_ssl],
  ['a local page takes the plain one', official, 'localhost', false, official.ip],
  ['the phone app is no local page', official, 'localhost', true, official.ip_ssl],
  [
    'a custom game without a channel is official',
    { ...official, serverType: 'custom' },
    'play.test',
    false,
    official.ip_ssl,
  ],
  ['the secure address must be secure', { ip_ssl: official.ip }, 'play.test', false, null],
  ['the domain must end the name', { ip_ssl: 'wss://eu.games.test.evil.test' }, 'play.test', false, null],
  ['the domain must follow a dot', { ip_ssl: 'wss://evilgames.test' }, 'play.test', false, null],
  ['an address must be there', {}, 'play.test', false, null],
])('the token goes only to a trusted server: %s', (_, game, pageHost, isPhoneApp, address) => {
  onlineSettings.officialServerDomain = 'games.test';
  expect(chooseConnection(game, pageHost, isPhoneApp)).toEqual(address && { type: 'direct_official', address });
});
