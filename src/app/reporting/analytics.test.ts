// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { deployment } from '../page/deployment';
import { Store } from '../store/store';
import { Analytics } from './analytics';
import { reportCrash } from './crashReporter';

const baseUrls = new Map([
  ['EU', 'https://eu.example'],
  ['US', ''],
]);
/**
 * Shared by all the tests, so its calls are cleared before each. It makes a new Response every
 * time, because a body can be read only once.
 */
const post = vi.fn(async (_url: string, _request: { body: string }) => new Response());
const sent = () => post.mock.calls.map(([, { body }]) => JSON.parse(body));

function start(appKey: string): Analytics {
  const analytics = new Analytics({ appKey, baseUrls });
  analytics.init(new Store());
  return analytics;
}

beforeEach(() => {
  vi.stubGlobal('fetch', post);
  // Without a native shell init returns at once, and nothing would ever be sent.
  vi.stubGlobal('phoneShell', { isNativePlatform: () => true });
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  // Also takes over Date.now, from which the length of a pause is measured.
  vi.useFakeTimers();
  post.mockClear();
  localStorage.clear();
  sessionStorage.clear();
});
afterEach(() => {
  vi.unstubAllGlobals();
  vi.useRealTimers();
});

// K-SH names a region that the map lacks, and K-EU has two parts where init wants three.
it.each(['K-US-0123456789', 'K-SH-0123456789', 'K-EU'])('sends nothing with the key %s', async (appKey) => {
  expect(await start(appKey).fireEvent('Event')).toMatchObject({ success: false });
  expect(post).not.toHaveBeenCalled();
});

it('begins a new session after more than an hour without an event', async () => {
  const analytics = start('K-EU-0123456789');
  for (const seconds of [3600, 3601]) {
    vi.advanceTimersByTime(1000 * seconds);
    await analytics.fireEvent('Event');
  }
  // The first two events are NewPlayer and GameOpen, sent by init. A pause of 3600 seconds is
  // still within the limit; 3601 is over it.
  const [first, , afterAnHour, later] = sent().map(({ sessionId }) => sessionId);
  expect([afterAnHour === first, later === first]).toEqual([true, false]);
});

it('reports each step of the tutorial once, and a refusal as a result', async () => {
  const analytics = start('K-EU-0123456789');
  expect([1, 2].map(() => analytics.completeTutorialStepEvent('0:welcome'))).toEqual([true, false]);
  expect(analytics.startTutorialStepEvent('0:welcome')).toBe(false);
  // Skips the two events of init. One entry must remain, since the repeated completion and the
  // later start send nothing.
  expect(sent().slice(2)).toMatchObject([{ eventName: 'TutorialStepCompleted', props: { step: '0:welcome' } }]);

  post.mockResolvedValueOnce(new Response('Too many', { status: 429 }));
  expect(await analytics.fireEvent('A')).toEqual({ success: false, error: 'Failed to send event "A": 429 Too many' });
});

it('reports a crash once, though it comes in every frame', () => {
  deployment.crashReportUrl = 'https://crashes.example';
  // Needs no await: reportCrash runs up to its fetch before it first yields, so the posts are
  // already recorded.
  for (const message of ['A', 'A', 'B', 'A']) reportCrash(new Error(message));
  expect(sent().map(({ message }) => message)).toEqual(['A', 'B']);
});
