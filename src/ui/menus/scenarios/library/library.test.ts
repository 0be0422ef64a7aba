// @vitest-environment happy-dom
import { notify } from '@kyvg/vue3-notification';
import { flushPromises, mount, type VueWrapper } from '@vue/test-utils';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { h } from 'vue';
import { type ListedScenario, scenarioStorage } from '@/app/storage/scenarioStorage';
import { store } from '@/app/store/store';
import { auth } from '@/server/online/auth';
import { MatchmakerRefusal } from '@/server/online/matchmakerRequest';
import { cutAnswer, fakeLibrary, refusal } from '../../../testing/library';
import { beginEachInGame, inApp, press, show, tell, textsOf, wordsOf } from '../../../testing/screen';
import GameSelect from '../../../widgets/controls/GameSelect.vue';
import GameEscMenu from '../../session/gameEscMenu.vue';
import ScenarioSelectBox from '../ScenarioSelectBox.vue';
import ScenarioBrowser from './ScenarioBrowser.vue';

// Vitest hoists this above the imports, so the code under test gets the mock and its toasts can be
// read from the calls.
vi.mock('@kyvg/vue3-notification', () => ({ notify: vi.fn() }));

/**
 * Holds the requests still waiting: an answered one leaves the array, so `requests[0]` is the
 * oldest unanswered request and means a different one after each answer.
 */
let requests: ReturnType<typeof fakeLibrary>;
let screen: VueWrapper;

beginEachInGame();
beforeEach(() => {
  // Fakes just the timeouts and the clock, which lets tests step through typing pauses and the
  // five minute limit; other scheduling stays real.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'] });
  vi.spyOn(console, 'error').mockImplementation(() => {});
  vi.mocked(notify).mockClear();
  requests = fakeLibrary();
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

/**
 * `notify` also takes a plain string, for which this yields false instead of a title.
 */
const toasts = () => vi.mocked(notify).mock.calls.map(([toast]) => typeof toast === 'object' && toast.title);
const paths = () => requests.map(({ path }) => path);
const listOf = (...names: string[]) => ({ scenarios: names.map((name) => ({ id: name, displayName: name })) });

describe('the browser', () => {
  // Mounting already sends the first request, `browse?sort=newest`, so it is waiting at index 0
  // when a test begins.
  beforeEach(async () => {
    screen = mount(ScenarioBrowser, { ...inApp(), props: { show: true } });
    await flushPromises();
  });

  // `restMs` is how long the typing rests after the change; whatever falls due in that time has
  // run when this resolves.
  async function type(text: string, restMs: number): Promise<void> {
    await screen.get('input').setValue(text);
    await vi.advanceTimersByTimeAsync(restMs);
  }

  it('searches once the typing rests, and browses again in the order that was chosen', async () => {
    // Two characters send no search, even after a full second.
    await type('ab', 1000);
    screen.getComponent(GameSelect).vm.$emit('update:modelValue', 'rated');
    // A rest of 200 ms is too short, so 'abc' never reaches the library. The next text, after 300
    // ms, is sent trimmed and encoded as `Abc%26`.
    await type('abc', 200);
    await type(' Abc& ', 300);
    // The choice of order is gone while search results are shown.
    expect(screen.findComponent(GameSelect).exists()).toBe(false);
    // Falling back to two characters leaves the search, and the order chosen before it is still in
    // force.
    await type('ab', 300);
    expect(paths()).toEqual([
      'browse?sort=newest',
      'browse?sort=rated_week',
      'search?q=Abc%26',
      'browse?sort=rated_week',
    ]);
  });

  it('shows the outcome of the newest request only', async () => {
    await type('one', 300);
    await type('two', 300);
    // This is the browse request from mounting, overtaken by two searches. Its failure must
    // neither show an error nor end the spinner.
    await requests[0]?.answer(new Error('Offline'));
    expect(screen.find('.loading_spinner').exists()).toBe(true);
    // With the first request gone, index 1 is the search for 'two' and index 0 the one for 'one',
    // which is answered last and must not replace the newer result.
    await requests[1]?.answer(listOf('Two'));
    await requests[0]?.answer(listOf('One'));
    expect(textsOf(screen, '.name')).toEqual(['Two']);

    await type('three', 300);
    // A broken answer to the newest request does count, and its message takes the place of the
    // rows.
    await requests[0]?.answer(cutAnswer());
    expect(screen.get('.list').text()).toBe('Failed to load scenarios. Please try again.');
  });

  it('builds the rows of a long list as it is scrolled', async () => {
    // Of 45 rows the first 30 are built at once; one scroll event adds the other 15 and with them
    // the end mark.
    await requests[0]?.answer(listOf(...Array.from({ length: 45 }, (_, index) => `No. ${index}`)));
    const shown = () => [textsOf(screen, '.name').length, screen.text().includes('End of list')];
    expect(shown()).toEqual([30, false]);
    await screen.get('.list').trigger('scroll');
    expect(shown()).toEqual([45, true]);
  });
});

describe('a downloaded scenario', () => {
  const copy: ListedScenario = {
    saveName: 'copy',
    scenarioId: 'id',
    scenarioVersion: 1,
    downloadedAt: 1,
    countries: [],
  };
  // Differs from the copy in having no download time. Its id must not be sent to the library, and
  // no version may flag it.
  const draft: ListedScenario = { ...copy, saveName: 'draft', scenarioId: 'secret', downloadedAt: null };

  async function showList(): Promise<void> {
    vi.spyOn(scenarioStorage, 'listScenarios').mockResolvedValue([copy, draft]);
    screen = show({ render: () => h(ScenarioSelectBox, { title: '' }) });
    await flushPromises();
  }

  it('is checked for a later version every five minutes at most', async () => {
    await showList();
    // The draft's id 'secret' is left out of the request.
    expect(requests[0]?.body).toEqual({ scenarioIds: ['id'] });
    // Version 2 is later than the stored 1, so the copy gets the one update button; the 999 for
    // the draft must change nothing.
    await requests[0]?.answer({ versions: { id: 2, secret: 999 } });
    // Shown again within the interval, the list sends no request and takes its flag from the
    // cached versions.
    await showList();
    expect([paths(), screen.findAll('.icon_button').length]).toEqual([[], 1]);
    // Exactly 300,000 ms is no longer below the limit, so the next list asks again. Published
    // version 1 equals the stored one, and the button goes.
    vi.advanceTimersByTime(300_000);
    await showList();
    await requests[0]?.answer({ versions: { id: 1 } });
    expect(screen.findAll('.icon_button')).toEqual([]);
  });

  it('troubles the player with a failed check only when the library has refused it', async () => {
    // The first check meets a refused login, which must stay as silent as the lost connection and
    // the cut answer after it.
    vi.mocked(auth.login).mockRejectedValueOnce(new MatchmakerRefusal(503, null));
    await showList();
    for (const failure of [new Error('Offline'), cutAnswer(), refusal(500)]) {
      // Runs before the next failure is given, so it judges the previous one. Only the refusal at
      // the end of the array may leave a toast.
      expect(toasts()).toEqual([]);
      await showList();
      await requests[0]?.answer(failure);
    }
    expect(toasts()).toEqual(['Could not check for scenario updates']);
  });

  it('is replaced by nothing but its own next version', async () => {
    const save = vi
      .spyOn(scenarioStorage, 'saveDownloadedScenario')
      .mockResolvedValue({ saveName: '', scenarioId: '' });
    const next = { scenarioId: 'id', scenarioVersion: 2, countries: [] };
    // The last two answers arrive intact but are not the wanted scenario: one is empty, the other
    // carries a different id. Both must be rejected before anything is saved.
    const failures = [new Error('Offline'), refusal(404), cutAnswer(), {}, { ...next, scenarioId: 'other' }];
    await showList();
    await requests[0]?.answer({ versions: { id: 2 } });
    // The button has to survive five failures, as the sixth round presses it once more and
    // succeeds.
    for (const answer of [...failures, next]) {
      await screen.get('.icon_button').trigger('click');
      await flushPromises();
      expect(screen.text()).toContain('Downloading...');
      await requests[0]?.answer(answer);
    }
    expect(toasts()).toEqual(failures.map(() => 'Download failed'));
    // The single save passes the name 'copy', so the update replaces the stored copy instead of
    // adding another.
    expect(save.mock.calls).toEqual([[next, 'copy']]);
  });
});

describe('the stars in the pause menu', () => {
  async function pauseIn(scenario: object): Promise<void> {
    store.commit('user', { id: 'me', name: 'Me' });
    // The defaults describe a scenario that can be rated, by another author and with a library id;
    // the argument overrides single fields.
    store.commit('gameSession', { isSingleplayer: true, scenario: { scenarioId: 'id', authorId: 'ann', ...scenario } });
    screen = show(GameEscMenu);
    await tell('open-esc-menu');
  }

  // Each case breaks one condition: the player's own scenario, no author, not a user scenario, no
  // library id.
  it.each([{ authorId: 'me' }, { authorId: null }, { isUserScenario: false }, { scenarioId: null }])(
    'are not for %o',
    async (scenario) => {
      await pauseIn(scenario);
      expect(wordsOf(screen)).not.toContain('Rate this scenario');
    },
  );

  it('show what the library has stored, and send one rating at a time', async () => {
    const stars = () => textsOf(screen, '.stars button').join('');
    await pauseIn({});
    await requests[0]?.answer({ ratings: { id: 4 } });
    // With a stored rating of 4 the only empty star is the fifth. Its request fails, and the
    // display must show four again.
    await press(screen, '☆');
    await requests[0]?.answer(cutAnswer());
    expect([stars(), toasts()]).toEqual(['★★★★☆', ['Rating failed']]);

    await screen.get('.stars button').trigger('click');
    // Pressed while the rating of 1 is still unanswered, so it must not add a second request.
    await press(screen, '☆');
    expect(requests).toMatchObject([{ path: 'rate/id', body: { rating: 1 } }]);
    await requests[0]?.answer({});
    expect([stars(), screen.get('.confirmation').text()]).toEqual(['★☆☆☆☆', 'Rating saved!']);
  });
});
