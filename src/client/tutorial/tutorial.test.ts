// @vitest-environment happy-dom
import { existsSync } from 'node:fs';
import { afterEach, describe, expect, it, vi } from 'vitest';
import { analytics } from '@/app/reporting/analytics';
import { actionTypes } from '@/simulation/orders/actions';
import { buildBase, order, recruit, startWar } from '@/simulation/testing/testForces';
import { createTestScenario } from '@/simulation/testing/testMap';
import { present } from '@/simulation/testing/testWorld';
import { createCommandPost } from '../testing/hands';
import { connectAlone, createLoadedClient } from '../testing/testClient';
import { ONE_TIME_HINTS } from './hints';
import { TUTORIAL_STEPS } from './steps';
import { TutorialController } from './TutorialController';

// Spies on shared objects such as `console`, `analytics` and `Date` would outlive the test that
// set them, and so would anything kept in storage.
afterEach(() => {
  vi.restoreAllMocks();
  localStorage.clear();
});

/** On the test map, whose first three countries play France, Belgium and the Netherlands. */
function startTutorial() {
  // Spreading `undefined` adds nothing, so countries from the fourth on keep their names and ids;
  // of the first three, only France also gets another id.
  const cast = [{ id: 108, name: 'France' }, { name: 'Belgium' }, { name: 'Netherlands' }];
  const countries = createTestScenario().countries.map((country, index) => ({ ...country, ...cast[index] }));
  const client = createLoadedClient({ isTutorial: true, mapConfiguration: createTestScenario({ countries }) });
  const { game, run } = client;
  const tutorial = new TutorialController(game);
  game.tutorialController = tutorial;
  // The provinces of the starting force are not on this map.
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  connectAlone(client);
  run(200);
  // The actors stay enabled through the 200 runs above and are switched off only now, before the
  // test proper begins.
  for (const actor of game.gameProcessor.AI_ACTORS) actor.isEnabled = false;
  const { state } = game.$store;
  return {
    ...client,
    tutorial,
    state,
    france: present(tutorial.country),
    // The step must be the current one or still ahead, because an id that never comes up would
    // keep this loop going for ever.
    skipTo(id: string) {
      while (state.tutorialStep?.id !== id) game.$globalEvents.$emit('tutorial:skip-step');
    },
    // The condition is checked before each frame, so one that already holds runs none. After 5000
    // frames the expectation fails the test instead of letting it hang.
    runUntil(isDone: () => unknown) {
      for (let frame = 0; frame < 5000 && !isDone(); frame++) run();
      expect(isDone()).toBeTruthy();
    },
  };
}

describe('the tutorial', () => {
  it('holds the camera for the first order only, and reports what is done but not what is skipped', () => {
    const { game, state, skipTo, heard } = startTutorial();
    const reported = vi.spyOn(analytics, 'completeTutorialStepEvent');
    const pans = heard('tutorial:camera-moved');
    const pan = () => game.camera.panByScreenDrag({ x: 0, y: 0 }, { x: 50, y: 0 });
    const view = game.camera.getCameraCenter();
    // During the first step neither a drag nor the wheel may change the view, and no camera
    // movement may be announced.
    pan();
    game.renderer.canvas.dispatchEvent(new WheelEvent('wheel', { deltaY: -1 }));
    expect([game.camera.getCameraCenter(), game.camera.targetGameZoom, pans]).toEqual([view, 2, []]);

    skipTo('moveCamera');
    pan();
    pan();
    // Two drags but one report: the second must not complete the step again, and the steps skipped
    // on the way here must not appear at all.
    expect([state.tutorialStepCompleted, reported.mock.calls]).toEqual([true, [['1:moveCamera']]]);
  });

  it('leaves no lock, highlight or listener behind when every step is skipped', () => {
    const { game, tutorial, state, run, at, france } = startTutorial();
    // Set after the start, so only subscriptions made from here on are compared. Both spies still
    // call the real methods.
    const [subscribed, unsubscribed] = [vi.spyOn(game.$globalEvents, '$on'), vi.spyOn(game.$globalEvents, '$off')];
    // Whichever province a step looks up, it gets the one at (0, 0), so a single place shows every
    // highlight made through this lookup.
    vi.spyOn(game.PROVINCE_SPRITES, 'get').mockReturnValue(at(0, 0));
    let wasHighlighted = false;
    while (state.tutorialStep?.id !== 'completed') {
      // Gives the final checks a pause to see undone: the speed must be unlocked and above 0
      // again.
      if (state.tutorialStep?.id === 'explainBattleScreen') tutorial.forcePause();
      game.$globalEvents.$emit('tutorial:skip-step');
      run();
      // Remembers a highlight from any step; without it, the check for empty filters would also
      // pass if nothing had ever been highlighted.
      wasHighlighted ||= at(0, 0).filters?.includes(tutorial.highlightFilter) ?? false;
    }
    run(300);
    expect([wasHighlighted, at(0, 0).filters ?? []]).toEqual([true, []]);
    expect([game.camera.isLocked, state.tutorialSpeedLocked, france.science]).toEqual([false, false, 0]);
    expect(state.gameSpeed).toBeGreaterThan(0);
    // Each recorded pair of event and handler must turn up among the removals, with the very same
    // function. Order and extra removals do not matter.
    expect(unsubscribed.mock.calls).toEqual(expect.arrayContaining(subscribed.mock.calls));
  });

  it('counts an early war, waits through a raid for a battle that can be opened, and holds the game only while there is one', () => {
    const { game, state, skipTo, run, runUntil, at, france, country } = startTutorial();
    const { BATTLES } = game.gameProcessor;
    const [home, border] = [at(1, 0).gameProvince, at(2, 0).gameProvince];
    // Clears the starting force, so that only the units recruited below can fight.
    for (const unit of game.gameProcessor.UNITS) game.gameProcessor.destroyUnit(unit);
    // War comes before the step that asks for it. Reaching `attackBelgium` below without a further
    // declaration or skip shows that it counted.
    startWar(france, country('B'));
    skipTo('declareWarOnBelgium');
    buildBase('airport', border);
    order(recruit(country('B'), 'bomber', border), at(1, 1).gameProvince);
    runUntil(() => [...BATTLES].length);
    // The raid is under way by now, and 200 more runs must not carry the tutorial past
    // `attackBelgium`.
    run(200);
    expect(state.tutorialStep?.id).toBe('attackBelgium');

    recruit(country('B'), 'infantry', border);
    const attacker = recruit(france, 'infantry', home);
    order(attacker, border);
    runUntil(() => state.gameSpeed === 0);
    // A player's request for another speed must have no effect while the lock holds.
    game.$globalEvents.$emit('click-game-speed-change', 4);
    expect([state.tutorialStep?.id, state.tutorialSpeedLocked]).toEqual(['explainBattleScreen', true]);
    run(300);
    expect(state.gameSpeed).toBe(0);

    // Bombing battles are left alone, so the release may depend only on the other kind. The
    // attacker goes too, or it could start the fight anew.
    for (const battle of BATTLES) if (!battle.isBombingBattle) game.gameProcessor.removeBattle(battle);
    game.gameProcessor.destroyUnit(attacker);
    runUntil(() => state.gameSpeed > 0);
    expect([state.tutorialSpeedLocked, state.tutorialStepCompleted]).toEqual([false, false]);
  });

  it('has every clip that it names', () => {
    const lessons = [...TUTORIAL_STEPS, ONE_TIME_HINTS.landingCraft];
    // A clip may be absent, a single path or a list; the inner `flat` makes one list of all three
    // cases.
    const paths = lessons.flatMap(({ video, videoTouch }) => [video ?? [], videoTouch ?? []].flat());
    // Relative paths are looked up from the working directory. A failure lists the missing clips.
    expect(paths.filter((path) => !existsSync(path))).toEqual([]);
  });
});

describe('an ordinary game', () => {
  it('shows a hint at the first landing without craft, again at the fifth within 40 s, and tells no tutorial', () => {
    const { game, deploy, clickLabel, drag, spot, country } = createCommandPost();
    const emitted = vi.spyOn(game.$globalEvents, '$emit');
    const now = vi.spyOn(Date, 'now');
    startWar(country('A'), country('D'));
    clickLabel(deploy('A', 'infantry', 2, [0, 0])[0]);
    const isHintedAt = (second: number) => {
      now.mockReturnValue(1000 * second);
      drag([spot(1, 4)], { button: 2 });
      const hint = game.$store.state.tutorialStep;
      // Cleared after each landing, so that every answer tells of its own drag alone.
      game.$store.commit('tutorialStep', null);
      return hint?.id === 'hint_landingCraft';
    };
    // `filter` makes the eight tries in order. At 40 only four have followed the first hint (1,
    // 20, 30, 40), and at 50 only four lie within 40 s. At 60 the tries from 20 to 60 make five,
    // and at 61 the count has begun afresh.
    expect([0, 1, 20, 30, 40, 50, 60, 61].filter(isHintedAt)).toEqual([0, 60]);

    game.$globalEvents.$emit('unit-control-split');
    // In the tutorial a camera move is announced as `tutorial:camera-moved`; here no event with
    // that prefix may have been emitted since the spy was set.
    game.camera.panBy(1, 1);
    expect(emitted.mock.calls.filter(([event]) => event.startsWith('tutorial:'))).toEqual([]);
  });

  it('explains volunteers when the own ones are accepted', () => {
    const { game, deploy, country, setSpeed, runUntil } = createCommandPost();
    const { diplomacyProcessor } = game.gameProcessor;
    startWar(country('B'), country('C'));
    // Volunteers between two other countries must not bring up the hint.
    diplomacyProcessor.addVolunteerAgreement(country('D'), country('C'), 1);
    expect(game.$store.state.tutorialStep).toBeNull();

    deploy('A', 'infantry', 10, [0, 0]);
    // Only the country that receives the offer keeps its actor, so that it can answer.
    for (const actor of game.gameProcessor.AI_ACTORS) actor.isEnabled = actor.country === country('C');
    const offer = { targetCountryId: country('C').id, divisionCount: 1 };
    game.networkCommunicator.sendGameActionOrder({ type: actionTypes.SEND_VOLUNTEERS, ...offer });
    setSpeed(5);
    runUntil(() => game.$store.state.tutorialStep?.id === 'hint_volunteers');
  });
});
