// @vitest-environment happy-dom
import { mount } from '@vue/test-utils';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { scenarioStorage } from '@/app/storage/scenarioStorage';
import { store } from '@/app/store/store';
import { cutAnswer, fakeLibrary, refusal } from '../../testing/library';
import { beginEachInGame, inApp, onBus, press } from '../../testing/screen';
import ScenarioEditorUI from '../ScenarioEditorUI.vue';

/**
 * With the signed-in player as author and a publishing time set, this counts as an update. Tests
 * override single fields to turn it into a draft or another's work.
 */
const published = {
  scenarioId: 'old',
  authorId: 'me',
  publishedAt: 1,
  scenarioVersion: 3,
  displayName: 'Mine',
  shortDescription: 'A world',
  countries: [],
  events: [{ name: 'start', title: 'A start', titleKey: 'a_key' }],
};

/**
 * Holds the requests still waiting for an answer: once one is answered, the next is again the
 * first entry.
 */
let requests: ReturnType<typeof fakeLibrary>;

beginEachInGame();
beforeEach(() => {
  requests = fakeLibrary();
  store.commit('user', { id: 'me', name: 'Me' });
  vi.spyOn(console, 'error').mockImplementation(() => {});
  // Runs the action at once, as if the player were already signed in.
  onBus('run-when-signed-in', (action) => action());
  // Publishing asks the map for its land over the bus; an empty answer is enough here.
  onBus('editor-request-export-data', (answer) => answer({ countryProvinces: [], buildings: {} }));
});
afterEach(() => void vi.restoreAllMocks());

const edit = (mapConfiguration = published) =>
  mount(ScenarioEditorUI, { ...inApp(), props: { scenario: { mapConfiguration } } });

/** Up to the request. Returns the question that was asked. */
async function publish(screen: ReturnType<typeof edit>): Promise<string> {
  await press(screen, 'Publish Scenario');
  const question = screen.get('.notification_message').text();
  // The button carries a different label for an update than for a first publication, so the
  // question decides which to press.
  await press(screen, question.startsWith('Update') ? 'Update' : 'Publish');
  return question;
}

it("sends another's scenario as a new one, which is the player's own from then on", async () => {
  // The local copy fails on purpose: the identity given by the server must be adopted even so,
  // which the second publication proves.
  vi.spyOn(scenarioStorage, 'persistPublishedScenario').mockRejectedValue(new Error('The disk is full'));
  const screen = edit({ ...published, authorId: 'ann' });
  expect(await publish(screen)).toContain('Publish New Scenario "Mine"');
  // The stranger's id is replaced by a fresh one of 36 characters, the length of a UUID.
  const identity = { scenarioId: expect.stringMatching(/^.{36}$/), authorId: null, publishedAt: null };
  expect(requests).toMatchObject([{ body: { scenario: { ...identity, events: [{ title: 'A start' }] } } }]);
  expect(JSON.stringify(requests[0]?.body)).not.toContain('titleKey');
  await requests[0]?.answer({ scenarioId: 'new', scenarioVersion: 1 });
  expect(screen.text()).toContain('saving a local copy failed');

  await press(screen, 'Ok');
  expect(await publish(screen)).toContain('Update your published version');
  expect(requests).toMatchObject([{ body: { scenario: { scenarioId: 'new', authorId: 'me', author: 'Me' } } }]);
});

it('publishes a draft under its own id, though the account that made it is gone', async () => {
  // A publishing time of 0 marks a draft. Unlike another's published scenario, it keeps its id
  // although the author differs.
  await publish(edit({ ...published, authorId: 'me before', publishedAt: 0 }));
  expect(requests).toMatchObject([{ body: { scenario: { scenarioId: 'old', authorId: null } } }]);
});

it('speaks of a new scenario after it has been saved as one', async () => {
  vi.spyOn(scenarioStorage, 'listScenarios').mockResolvedValue([]);
  vi.spyOn(scenarioStorage, 'saveScenario').mockResolvedValue({ saveName: 'copy', scenarioId: 'new', authorId: 'me' });
  const screen = edit();
  // Starts from a scenario that would be an update; saving it as new gives it another identity, so
  // the question must change with it.
  for (const button of ['Save Scenario', 'Save as New Scenario', 'Ok']) await press(screen, button);
  expect(await publish(screen)).toContain('Publish New Scenario');
});

it('shows every failure, leaves the local copy alone, and reports the first that was not to be expected', async () => {
  const persist = vi.spyOn(scenarioStorage, 'persistPublishedScenario');
  const screen = edit();
  // Two refusals by the server, a lost connection, an answer that breaks off and one without the
  // expected confirmation. All go through the same open editor, so each failure must leave it able
  // to publish again.
  for (const [answer, message] of [
    [refusal(429, 'Try later'), 'Try later'],
    [refusal(500, 'Broken'), 'Broken'],
    [new Error('Offline'), 'Offline'],
    [cutAnswer(), 'cut off'],
    [{}, 'did not confirm'],
  ] as const) {
    await publish(screen);
    await requests[0]?.answer(answer);
    expect(screen.get('.notification_box').text()).toMatch(new RegExp(`Publish Failed.*${message}`));
    await press(screen, 'Ok');
  }
  expect(persist).not.toHaveBeenCalled();
  // Exactly one report is expected from five failures. The 429 is shown but not reported, the 500
  // is, and the three after it add nothing more.
  expect(vi.mocked(console.error).mock.calls.map((call) => call[2])).toMatchObject([
    { status: 500, serverMessage: 'Broken', eventCount: 1, isUpdate: true },
  ]);
});
