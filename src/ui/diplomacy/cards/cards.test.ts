// @vitest-environment happy-dom
import { flushPromises, type VueWrapper } from '@vue/test-utils';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import type { FullCountryUiData } from '@/app/snapshots/CountryUiData';
import type { StoryEventOffer } from '@/app/snapshots/diplomacy';
import { store } from '@/app/store/store';
import { type ActionName, actionTypes, type ProposalName } from '@/simulation/orders/actions';
import HistoricalTimeDisplay from '../../hud/historicalTimeDisplay.vue';
import GameEscMenu from '../../menus/session/gameEscMenu.vue';
import {
  beginEachInGame,
  countryNamed,
  heard,
  onBus,
  press,
  pressEscape,
  show,
  tell,
  textsOf,
} from '../../testing/screen';
import DiplomaticProposalPopup from './diplomaticProposalPopup.vue';
import StoryEventPopup from './storyEventPopup.vue';

const country = countryNamed('Poland', 120) as FullCountryUiData;
const speed = () => store.state.gameSpeed;
let screen: VueWrapper;

beginEachInGame();
beforeEach(() => {
  // Timeouts and microtasks stay real, since `flushPromises` and the answer to a change of speed
  // need them to run by themselves.
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval', 'Date'] });
  store.commit('gameSpeed', 5);
  // Stands in for the game, which does not change its speed at once. The microtask leaves a gap
  // between the wish and the change, in which another card can open.
  onBus('click-game-speed-change', (wanted) => queueMicrotask(() => store.commit('gameSpeed', wanted)));
  screen = show(HistoricalTimeDisplay, GameEscMenu, DiplomaticProposalPopup, StoryEventPopup);
});
afterEach(() => vi.useRealTimers());

/**
 * By default the time of the offer starts at tick 0, so it lapses at tick 630.
 */
function propose(name: ProposalName, { id = 1, silent = false, startTick = 0 } = {}) {
  const action = {
    id,
    type: actionTypes[name],
    countryTakingActionId: 120,
    targetCountryId: 108,
    tickReceived: startTick,
  };
  const texts = { title: name, message: '', textCountry1: country, textCountry2: null };
  return tell('diplomatic-proposal-offered', { ...texts, country, action, silent, startTick });
}

const inform = (name: ActionName, isAccepted?: boolean) =>
  tell('diplomatic-notification', { country, title: name, message: '', actionType: actionTypes[name], isAccepted });

/**
 * `Yield` has the index 0, the choice taken when the time runs out, and `Defy` the index 1.
 */
const narrate = (changes: Partial<StoryEventOffer> = {}) =>
  tell('story-event-offered', {
    storyEventId: 7,
    title: '',
    description: '',
    choices: [{ label: 'Yield' }, { label: 'Defy' }],
    ...changes,
  });

/**
 * The tick is set before the clock moves, so that the updates which then run see it already. 100
 * ms are enough for one update of the cards. Without `toTick` the game stands still and the clock
 * alone moves on.
 */
async function pass(ms: number, toTick = store.state.gameTickCounter): Promise<void> {
  store.commit('gameTickCounter', toTick);
  vi.advanceTimersByTime(ms);
  await flushPromises();
}

describe('the speed while cards are open', () => {
  // 3 is the slowed speed and 5 the one set before each test. The same action can give either: an
  // offer of alliance slows as a question but not as an answer, and a call to arms slows when it
  // is refused.
  it.each([
    ['an offer of alliance', () => propose('OFFER_ALLIANCE'), 3],
    ['an offer of a pact', () => propose('OFFER_NON_AGGRESSION_PACT'), 5],
    ['a declaration of war', () => inform('DECLARE_WAR'), 3],
    ['an answer to an offer', () => inform('OFFER_ALLIANCE', false), 5],
    ['an ally who stays out', () => inform('DEFEND_ALLY', false), 3],
    ['an ally who comes', () => inform('DEFEND_ALLY', true), 5],
  ])('with %s', async (_, open, expected) => {
    await open();
    expect(speed()).toBe(expected);
  });

  // The offer carries `tickReceived` 0 but no `startTick`, and is shown at tick 1000. It must last
  // until 1000 + 630 = 1630. Counted from tick 0 it would be gone at the first update.
  it('comes back when the offer of a mod lapses, whose time began when it was shown', async () => {
    await pass(0, 1000);
    const action = { id: 1, type: actionTypes.OFFER_PEACE, countryTakingActionId: 120, targetCountryId: 108 };
    const texts = { title: '', message: '', textCountry1: country, textCountry2: null };
    await tell('diplomatic-proposal-offered', { ...texts, country, action: { ...action, tickReceived: 0 } });
    await pass(100, 1620);
    expect(speed()).toBe(3);
    await pass(100, 1630);
    expect(speed()).toBe(5);
  });

  // The time runs from the given tick 500 and not from 1000, when the news came, so it ends at 500
  // + 630 = 1130. As the news is silent, it leaves the paused game at 0 and slows it once the
  // pause ends.
  it("is held by a mod's news under its own id, from its own tick, and not before the game runs if it is silent", async () => {
    await pass(0, 1000);
    await tell('keyboard-toggle-pause');
    const news = { country, title: '', message: '', actionType: actionTypes.DECLARE_WAR };
    await tell('diplomatic-notification', { ...news, id: 'raid', silent: true, startTick: 500 });
    expect(screen.getComponent(DiplomaticProposalPopup).vm.notifications).toMatchObject([{ id: 'raid' }]);
    expect(speed()).toBe(0);
    await tell('keyboard-toggle-pause');
    await pass(100, 1129);
    expect(speed()).toBe(3);
    await pass(100, 1130);
    expect(speed()).toBe(5);
  });

  // The story still holds the speed after the proposal is declined, so closing the menu must lead
  // back to 3 and not to 5.
  it('comes back with the last card, and not with the pause menu', async () => {
    await propose('OFFER_PEACE');
    await narrate();
    await press(screen, 'Decline');
    await tell('open-esc-menu');
    pressEscape();
    await flushPromises();
    expect(speed()).toBe(3);
    await press(screen, 'Defy');
    expect(speed()).toBe(5);
  });

  // The war is announced in a microtask, before the speed has settled at 5 again. The new card
  // must not take the slowed 3 for the speed to return to, hence the check of `speedBeforePause`.
  it('is held by a card that opens while the speed of the last one is still on its way back', async () => {
    await narrate();
    const warFollows = () => queueMicrotask(() => void inform('DECLARE_WAR'));
    onBus('story-event-response', warFollows);
    await press(screen, 'Defy');
    expect([speed(), store.state.speedBeforePause]).toEqual([3, 5]);
  });

  // The card lapses at tick 630 while the menu holds the game at 0. Giving the speed back then
  // would start the game behind the menu, so it has to wait until the menu closes, and goes to 5
  // rather than 3.
  it('stays at a stop behind the pause menu when a card runs out', async () => {
    await propose('OFFER_PEACE');
    await tell('open-esc-menu');
    await pass(100, 630);
    expect([speed(), textsOf(screen, '.proposal_container')]).toEqual([0, []]);
    pressEscape();
    await flushPromises();
    expect(speed()).toBe(5);
  });

  // After the player's own pause, closing the card must not set the game going again.
  it('belongs to the player once he has set it', async () => {
    await narrate();
    await tell('keyboard-toggle-pause');
    await press(screen, 'Defy');
    expect(speed()).toBe(0);
  });

  // Answering one of the two silent cards during the pause must neither start the game nor release
  // the hold of the other, which takes effect when the pause ends.
  it('does not start a loaded game, but is held once that runs', async () => {
    await tell('keyboard-toggle-pause');
    await propose('OFFER_ALLIANCE', { silent: true });
    await narrate({ silent: true });
    await press(screen, 'Yield');
    expect(speed()).toBe(0);
    await tell('keyboard-toggle-pause');
    expect(speed()).toBe(3);
    await press(screen, 'Accept');
    expect(speed()).toBe(5);
  });

  it('is left alone in a game with others', async () => {
    store.commit('gameSession', { isSingleplayer: false });
    await narrate();
    expect(speed()).toBe(5);
  });
});

describe('the time of a card', () => {
  // The cards are shown at tick 400 but count from tick 0, so the proposal ends at 630 and the
  // stories at 945. Story 8 is a mere notification and sends no answer when it closes.
  it('ends a proposal without an answer, and a story with its first choice', async () => {
    const answers = [heard('diplomatic-proposal-response'), heard('story-event-response')];
    store.commit('gameTickCounter', 400);
    await propose('OFFER_PEACE', { startTick: 0 });
    await narrate({ startTick: 0 });
    await narrate({ storyEventId: 8, startTick: 0, isNotification: true });
    for (const [tick, cardsLeft] of [
      [629, 3],
      [630, 2],
      [944, 2],
      [945, 0],
    ] as const) {
      await pass(100, tick);
      expect(screen.findAll('.floating_card')).toHaveLength(cardsLeft);
    }
    expect(answers).toEqual([[], [{ storyEventId: 7, choiceIndex: 0 }]]);
  });

  // News is timed by the clock and not by ticks. The second piece starts when the first has
  // closed, within 10.7 seconds. The minute under the pointer does not count, so after 5 + 5
  // seconds it is still there, and one more second ends it.
  it('runs for one piece of news after the other, and not under the pointer', async () => {
    const titles = () => textsOf(screen, '.proposal_container h2');
    await inform('GUARANTEE');
    await inform('DECLARE_EMBARGO');
    await pass(10_700);
    expect(titles()).toEqual(['DECLARE_EMBARGO']);
    await pass(5000);
    await screen.get('.proposal_container').trigger('mouseenter');
    await pass(60_000);
    await screen.get('.proposal_container').trigger('mouseleave');
    await pass(5000);
    expect(titles()).toHaveLength(1);
    await pass(1000);
    expect(titles()).toEqual([]);
  });
});

it('shows twenty notices at once and lets the others follow, but every question and, before all news, a war', async () => {
  const titles = (cards: string) => textsOf(screen, `${cards} .card_header h2`);
  for (let id = 0; id < 25; id++) {
    await narrate({ storyEventId: id, title: `Story ${id}`, isNotification: true });
    await inform('GUARANTEE');
  }
  await narrate({ storyEventId: 30, title: 'A question' });
  await propose('OFFER_ALLIANCE');
  await inform('DECLARE_WAR');
  // Each stack shows twenty notices and its one question. The war is among the twenty, in the
  // place of a guarantee, although it came last.
  expect([titles('.story_event_container').length, titles('.proposal_container').length]).toEqual([21, 21]);
  expect(titles('.story_event_container')).toContain('A question');
  expect(titles('.proposal_container')).toEqual(expect.arrayContaining(['OFFER_ALLIANCE', 'DECLARE_WAR']));
  await pass(100, 944);
  await pass(100, 945);
  // The stories on show have lapsed, the question too, and the five that waited move up, the
  // newest first.
  expect(titles('.story_event_container')).toEqual([24, 23, 22, 21, 20].map((id) => `Story ${id}`));
  await pass(100, 1800);
  // Their time began when they were shown. Counted from their arrival, it would have been over
  // long before tick 1800.
  expect(titles('.story_event_container')).toHaveLength(5);
});

it('gathers gifts in one card, whose time does not start again', async () => {
  const give = (name: string, id: number, resourceName: string, resourceAmount: number) =>
    tell('diplomatic-notification', {
      country: countryNamed(name, id) as FullCountryUiData,
      ...{ title: 'Gifts', message: ' has sent you resources', resourceName, resourceAmount },
    });
  await give('France', 108, 'money', 1000);
  await pass(6000);
  await give('France', 108, 'supplies', 7);
  await give('Poland', 120, 'money', 550);
  // Two totals run together here: 15 for the money, 1000 + 550 in the game's own units, and 7 for
  // the supplies.
  expect(textsOf(screen, '.proposal_gifts')).toEqual(['157']);
  expect(screen.findAll('.proposal_body [aria-label]').map((flag) => flag.attributes('aria-label'))).toEqual([
    'France',
    'Poland',
  ]);
  // Eleven seconds after the first gift the card is gone. Had a later gift started its time again,
  // five seconds would not have been enough.
  await pass(5000);
  expect(textsOf(screen, '.proposal_container')).toEqual([]);
});

// The report is a story too, but as a notification it asks nothing of the country, so it stays and
// goes on holding the speed until it is closed.
it('withdraws the questions put to a country that the player has left, and keeps the news', async () => {
  await propose('OFFER_PEACE');
  await inform('GUARANTEE');
  await narrate({ title: 'A question' });
  await narrate({ title: 'A report', storyEventId: 8, isNotification: true });
  await tell('own-country-changed');
  expect(textsOf(screen, '.card_header h2')).toEqual(['GUARANTEE', 'A report']);
  expect(speed()).toBe(3);
  await press(screen, 'Yield');
  expect(speed()).toBe(5);
});

it('lets news be dismissed, but a proposal only be answered', async () => {
  const answers = heard('diplomatic-proposal-response');
  await propose('OFFER_ALLIANCE', { id: 4 });
  // The same offer comes again under the same id, as after loading a game, and must not make a
  // second card.
  await propose('OFFER_ALLIANCE', { id: 4, silent: true });
  await inform('GUARANTEE');
  // A right click closes the news, while the proposal stays until a button answers it.
  for (const card of screen.findAll('.proposal_container')) await card.trigger('contextmenu');
  expect(textsOf(screen, '.proposal_container h2')).toEqual(['OFFER_ALLIANCE']);
  await press(screen, 'Decline');
  expect(answers).toMatchObject([{ action: { id: 4 }, isAccepted: false }]);
});
