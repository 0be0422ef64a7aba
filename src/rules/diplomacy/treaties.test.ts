/*
 * Plays short scripts of orders on a small test world and checks what they leave behind. `play`
 * carries out steps such as `a DECLARE_WAR b` one by one, on a fresh world or on one handed in, so
 * a test can set the scene first and then play the step that matters. Outcomes are read as a line
 * of relations, as a JSON snapshot, as collected events or as devastation. The later suites also
 * set the tick counter or run ticks, for cooldowns, ageing penalties, expiry and the drift of
 * opinions.
 */
import { describe, expect, it, vi } from 'vitest';
import type { ActionName } from '@/simulation/orders/actions';
import { createTestWorld, listen, runTicks, type TestWorld } from '@/simulation/testing/testWorld';
import { answer, approach, give } from '../testing/orders';
import { describeRelations } from '../testing/relations';

/**
 * These are the keys under which `play` finds the countries in the test world.
 */
type Letter = 'a' | 'b' | 'c' | 'd';
/** An order against a country, the answer to the oldest proposal, or a puppet made by decree. */
type Step = `${Letter} ${ActionName | 'subjects'} ${Letter}` | `${Letter} ${'accepts' | 'refuses'}`;

/**
 * The default world is created anew for each call, so scripts do not affect one another unless a
 * world is passed on. It is returned for the test to inspect.
 */
function play(steps: Step[], world = createTestWorld()): TestWorld {
  for (const step of steps) {
    // An answer has only two words, so `target` is undefined then, whatever the cast says. The
    // branch for answers does not read it.
    const [actor, verb, target] = step.split(' ') as [Letter, ActionName | 'subjects' | 'accepts' | 'refuses', Letter];
    if (verb === 'accepts' || verb === 'refuses') answer(world[actor], verb === 'accepts');
    else if (verb === 'subjects') world.game.diplomacyProcessor.addPuppet(world[actor], world[target]);
    else approach(world[actor], verb, world[target]);
  }
  return world;
}

/**
 * These fragments are spread into longer scripts. The first two end with the answer, so they leave
 * no open proposal of their own that a later `accepts` would hit first.
 */
const ALLIES: Step[] = ['a OFFER_ALLIANCE b', 'b accepts'];
const PACT: Step[] = ['a OFFER_NON_AGGRESSION_PACT b', 'b accepts'];
const WAR: Step[] = ['a DECLARE_WAR b'];

describe('what comes of an order', () => {
  // In the expected text a one-sided tie names its holder first: `guarantee CB` means that c
  // guarantees b, and `puppet AB` that a is the master. A war is written in alphabetical order
  // whoever declared it, so `c DECLARE_WAR b` shows as `war BC`. Making a puppet also brings an
  // alliance with the master, which is why the two appear together.
  it.each<[string, Step[], string]>([
    ['an alliance lifts embargoes and guarantees', ['a DECLARE_EMBARGO b', 'b GUARANTEE a', ...ALLIES], 'alliance AB'],
    ['a refused alliance', ['a OFFER_ALLIANCE b', 'b refuses'], ''],
    ["an enemy is nobody's puppet", [...WAR, 'a subjects b'], 'war AB, embargo AB'],
    [
      'treaties accepted after war broke out',
      [
        'a OFFER_ALLIANCE b',
        'a OFFER_NON_AGGRESSION_PACT b',
        'a OFFER_END_EMBARGO b',
        ...WAR,
        'b accepts',
        'b accepts',
        'b accepts',
      ],
      'war AB, embargo AB',
    ],
    ['a pact and a guarantee', [...PACT, 'a GUARANTEE b'], 'pact AB, guarantee AB'],
    [
      'leaving every treaty',
      [...PACT, ...ALLIES, 'a GUARANTEE c', 'b EXIT_ALLIANCE a', 'b EXIT_NON_AGGRESSION_PACT a', 'a STOP_GUARANTEE c'],
      '',
    ],
    ['war ends pacts and guarantees', [...PACT, 'a GUARANTEE b', 'b GUARANTEE a', ...WAR], 'war AB, embargo AB'],
    ['peace leaves the embargo', [...WAR, 'b OFFER_PEACE a', 'a accepts'], 'embargo AB'],
    [
      'an ally comes without its own allies',
      [...ALLIES, 'a OFFER_ALLIANCE d', 'd accepts', 'c DECLARE_WAR b', 'a accepts'],
      'war AC, war BC, alliance AB, alliance AD, embargo AC, embargo BC',
    ],
    ['an ally that stays away is one no more', [...ALLIES, 'c DECLARE_WAR b', 'a refuses'], 'war BC, embargo BC'],
    [
      'an ally that has become the master stays one',
      [...ALLIES, 'c DECLARE_WAR b', 'a subjects b', 'a refuses'],
      'war BC, alliance AB, embargo BC, puppet AB',
    ],
    [
      'a guarantor comes, and fights on after the peace',
      ['c GUARANTEE b', ...WAR, 'c accepts', 'a OFFER_PEACE b', 'b accepts'],
      'war AC, embargo AB, embargo AC, guarantee CB',
    ],
    [
      'a guarantor that stays away loses nothing',
      ['c GUARANTEE b', ...WAR, 'c refuses'],
      'war AB, embargo AB, guarantee CB',
    ],
    [
      'a war on a puppet is a war of both families',
      ['a subjects c', 'b subjects d', 'a DECLARE_WAR d'],
      'war AB, war AD, war BC, war CD, alliance AC, alliance BD, embargo AB, embargo AD, embargo BC, embargo CD, puppet AC, puppet BD',
    ],
    [
      'masters make peace and trade again for their puppets',
      ['a subjects c', 'b subjects d', ...WAR, 'a OFFER_PEACE b', 'b accepts', 'a OFFER_END_EMBARGO b', 'b accepts'],
      'alliance AC, alliance BD, puppet AC, puppet BD',
    ],
    [
      'a new puppet takes on wars and embargoes, and keeps them when released',
      [...WAR, 'a DECLARE_EMBARGO d', 'a subjects c', 'a RELEASE_PUPPET c'],
      'war AB, war BC, embargo AB, embargo AD, embargo BC, embargo CD',
    ],
    [
      'enemies who come under one master make peace and trade again',
      ['b DECLARE_WAR c', 'a subjects b', 'a subjects c'],
      'alliance AB, alliance AC, puppet AB, puppet AC',
    ],
    [
      'a war of independence is fought against the other puppets too',
      ['a subjects b', 'a subjects c', 'b DECLARE_WAR a'],
      'war AB, war BC, alliance AC, embargo AB, embargo BC, puppet AC',
    ],
    [
      'an embargo on a puppet is answered by its master',
      ['b subjects c', 'a DECLARE_EMBARGO c'],
      'alliance BC, embargo AB, embargo AC, puppet BC',
    ],
    ['a puppet cannot answer', ['a subjects b', 'c OFFER_ALLIANCE b', 'b accepts'], 'alliance AB, puppet AB'],
    [
      "two countries that are each other's puppet",
      ['b subjects c', 'c subjects b', ...WAR, 'a DECLARE_EMBARGO c'],
      'war AB, war AC, alliance BC, embargo AB, embargo AC, puppet BC, puppet CB',
    ],
  ])('%s', (_, steps, relations) => {
    // Comparing the whole line means that a relation too many fails a case just as one too few
    // does.
    expect(describeRelations(play(steps).game)).toBe(relations);
  });
});

describe('an order that is refused leaves no trace', () => {
  // Each of these is tried twice below: aimed by a at itself, and aimed at b while a is the puppet
  // of c. The six names thus make twelve cases.
  const sovereignOrders = [
    'DECLARE_WAR',
    'OFFER_ALLIANCE',
    'OFFER_NON_AGGRESSION_PACT',
    'GUARANTEE',
    'DECLARE_EMBARGO',
    'OFFER_END_EMBARGO',
  ] as const;

  // The refused order comes first, then the steps that make it inadmissible, to suit the title `%s
  // after %j`.
  it.each<[Step, Step[]]>([
    ...sovereignOrders.map((name): [Step, Step[]] => [`a ${name} a`, []]),
    ...sovereignOrders.map((name): [Step, Step[]] => [`a ${name} b`, ['c subjects a']]),
    ['a OFFER_PEACE b', [...WAR, 'c subjects a']],
    ['a EXIT_ALLIANCE c', ['c subjects a']],
    ['a EXIT_NON_AGGRESSION_PACT b', [...PACT, 'c subjects a']],
    ['a STOP_GUARANTEE b', ['a GUARANTEE b', 'c subjects a']],
    ['a DECLARE_WAR b', WAR],
    ['a OFFER_NON_AGGRESSION_PACT b', WAR],
    ['a OFFER_END_EMBARGO b', WAR],
    ['b OFFER_ALLIANCE a', ALLIES],
    ['a OFFER_NON_AGGRESSION_PACT b', ALLIES],
    ['a GUARANTEE b', ALLIES],
    ['b OFFER_NON_AGGRESSION_PACT a', PACT],
    ['a DECLARE_EMBARGO b', ['a subjects b']],
    ['c RELEASE_PUPPET b', ['a subjects b']],
    ['a OFFER_PEACE b', []],
    ['a EXIT_ALLIANCE b', ['a subjects b']],
    ['a GUARANTEE b', WAR],
    ['a EXIT_ALLIANCE b', []],
    ['a EXIT_NON_AGGRESSION_PACT b', []],
    ['a STOP_GUARANTEE b', []],
  ])('%s after %j', (step, before) => {
    const world = play(before);
    // Taken as text because orders change the countries and provinces in place; a kept reference
    // would change along with them. Whatever their JSON contains is covered, beyond the relations
    // that the other suites read.
    const snapshot = () => JSON.stringify([...world.game.COUNTRIES, ...world.game.PROVINCES]);
    const untouched = snapshot();
    play([step], world);
    expect(snapshot()).toBe(untouched);
  });
});

describe('an answer that comes too late changes nothing and says nothing', () => {
  // The attack on b leaves its ally a with an open call to defend it. `PEACE` then ends that war
  // while the call is still unanswered.
  const CALL: Step[] = [...ALLIES, 'c DECLARE_WAR b'];
  const PEACE: Step[] = ['b OFFER_PEACE c', 'c accepts'];

  // In the first case b's offer waits with a while a's own offer is accepted by b. The alliance
  // therefore exists already when a gets round to accepting.
  it.each<[string, Step[], Step]>([
    ['two countries that offered each other an alliance', ['b OFFER_ALLIANCE a', ...ALLIES], 'a accepts'],
    ['two that offered each other a pact', ['b OFFER_NON_AGGRESSION_PACT a', ...PACT], 'a accepts'],
    [
      'two that offered each other to trade again',
      ['a DECLARE_EMBARGO b', 'a OFFER_END_EMBARGO b', 'b OFFER_END_EMBARGO a', 'a accepts'],
      'b accepts',
    ],
    ['a call to a war that is over', [...CALL, ...PEACE], 'a accepts'],
    ['staying out of a war that is over', [...CALL, ...PEACE], 'a refuses'],
    ['a guarantor called to a war that is over', ['a GUARANTEE b', 'c DECLARE_WAR b', ...PEACE], 'a accepts'],
    ['a call against what is now an own puppet', [...CALL, 'a subjects c'], 'a accepts'],
  ])('%s', (_, before, late) => {
    const world = play(before);
    // Listening starts after the preparation, so the list holds only what the late answer itself
    // sets off.
    const answers = listen(world.game, 'diplomaticActionTaken');
    const relations = describeRelations(world.game);
    play([late], world);
    expect([describeRelations(world.game), answers]).toEqual([relations, []]);
  });
});

it('a master is not asked to defend his puppet, for whom he fights anyway', () => {
  // As master, a is drawn into the war by a side war before allies are called. By then it is at
  // war with c, so `canBeCalledAgainst` rules it out: one war, no proposal.
  const { a } = play(['a subjects b', 'c DECLARE_WAR b']);
  expect([a.warMap.size, a.diplomaticProposalsMap.size]).toEqual([1, 0]);
});

it('an offer of peace counts only in the war in which it was made', () => {
  // Both sides offer peace and a accepts the offer from b. The offer from a, still waiting with b,
  // has to disappear with the war.
  const { b } = play([...WAR, 'a OFFER_PEACE b', 'b OFFER_PEACE a', 'a accepts']);
  expect(b.diplomaticProposalsMap.size).toBe(0);
});

describe('cooldowns', () => {
  // The third entry restores the conditions for the order before each attempt, so that only the
  // cooldown can stop it. A guarantee given at the first attempt must be gone before the next
  // `GUARANTEE`, and one must stand before each `STOP_GUARANTEE`.
  it.each<[ActionName, Step[], (world: TestWorld) => void]>([
    ['OFFER_ALLIANCE', [], () => {}],
    ['OFFER_NON_AGGRESSION_PACT', [], () => {}],
    ['OFFER_PEACE', WAR, () => {}],
    ['OFFER_END_EMBARGO', [], () => {}],
    ['DECLARE_EMBARGO', [], () => {}],
    ['GUARANTEE', [], ({ game, a, b }) => game.diplomacyProcessor.removeGuaranteesBetween(a, b)],
    [
      'STOP_GUARANTEE',
      [],
      ({ game, a, b }) =>
        game.diplomacyProcessor.addNewGuarantee({ countryTakingActionId: a.id, targetCountryId: b.id }),
    ],
  ])('%s waits 6000 ticks', (name, before, makePossible) => {
    const world = play(before);
    const performed = listen(world.game, 'onDiplomaticActionPerformed');
    // The count is cumulative: performed at tick 0, refused at 5999, performed again at 6000,
    // hence 1, 1, 2. Setting the counter instead of running ticks keeps proposals from expiring in
    // between.
    const counts = [0, 5999, 6000].map((tick) => {
      world.game.gameTickCounter = tick;
      makePossible(world);
      approach(world.a, name, world.b);
      return performed.length;
    });
    expect(counts).toEqual([1, 1, 2]);
  });

  it('run for each target by itself', () => {
    // The offer to b does not hold up the first one to c, but that one blocks the second. A
    // cooldown shared by all targets would leave c with no proposal.
    const { c } = play(['a OFFER_ALLIANCE b', 'a OFFER_ALLIANCE c', 'a OFFER_ALLIANCE c']);
    expect(c.diplomaticProposalsMap.size).toBe(1);
  });
});

describe('devastation that the acting country brings on itself', () => {
  const HALF_A_YEAR = 9385;

  // The parts add up. Each war here costs 0.2 for the missing justification; breaking an alliance
  // and a fresh pact adds another 0.2, and a peace signed half a year ago adds 0.15. Where the
  // preparation needs a war or a peace offer, b acts, so that a has paid nothing before the step
  // under test.
  it.each<[string, Step[], number, Step, number]>([
    ['war without a justification', [], 0, 'a DECLARE_WAR b', 0.2],
    ['war on an ally and pact partner', [...PACT, ...ALLIES], 0, 'a DECLARE_WAR b', 0.4],
    [
      'war half a year after a peace',
      ['b DECLARE_WAR a', 'b OFFER_PEACE a', 'a accepts'],
      HALF_A_YEAR,
      'a DECLARE_WAR b',
      0.35,
    ],
    ['a war of independence breaks no alliance', ['b subjects a'], 0, 'a DECLARE_WAR b', 0.2],
    ['leaving an alliance', ALLIES, 0, 'a EXIT_ALLIANCE b', 0.1],
    ['leaving a pact half a year old', PACT, HALF_A_YEAR, 'a EXIT_NON_AGGRESSION_PACT b', 0.075],
    ['offering peace at once', ['b DECLARE_WAR a'], 0, 'a OFFER_PEACE b', 0.1],
    ['offering peace after half a year', ['b DECLARE_WAR a'], HALF_A_YEAR, 'a OFFER_PEACE b', 0],
  ])('%s', (_, before, ticksLater, step, devastation) => {
    const world = play(before);
    // Moves the clock without running the ticks, so only the age of the war, pact or peace
    // changes.
    world.game.gameTickCounter += ticksLater;
    // The province at (0, 0) belongs to a, which takes the tested step in each case.
    expect(play([step], world).at(0, 0).devastation).toBeCloseTo(devastation, 4);
  });

  it('none for a justified war, which uses the justification up', () => {
    const { a, b, at } = createTestWorld();
    // The justification with index 2 sits at position 1 of the list, so the test fails if the
    // order's index is used as a list position.
    a.casusBelliMap.set(
      b.id,
      [0, 2].map((casusBelliIndex) => ({ casusBelliIndex, endTick: -1 })),
    );
    // Starts below the neutrality threshold to show that being attacked raises the value to 0.5.
    b.aiAggressiveness = 0;
    give(a, 'DECLARE_WAR', { targetCountryId: b.id, casusBelliIndex: 2 });
    expect([at(0, 0).devastation, a.declaredWarsCount, b.aiAggressiveness]).toEqual([0, 1, 0.5]);
    expect(a.casusBelliMap.get(b.id)).toEqual([{ casusBelliIndex: 0, endTick: -1 }]);
  });
});

describe('as time passes', () => {
  it('an unanswered proposal is refused after 720 ticks, with the consequences of a refusal', () => {
    const world = createTestWorld();
    const { game, a, b, d } = world;
    runTicks(game, 1);
    play([...ALLIES, 'c DECLARE_WAR b', 'd OFFER_ALLIANCE a'], world);
    runTicks(game, 729);
    // The two are b's call for help and d's offer of an alliance. Both are still open here, and
    // the next tick refuses both.
    expect(a.diplomaticProposalsMap.size).toBe(2);
    runTicks(game, 1);
    expect(describeRelations(game)).toBe('war BC, embargo BC');
    // A refusal is remembered by the country that was let down: b and d each hold the entry under
    // the id of a.
    expect(b.diplomaticActionHistory.get(a.id)?.allianceBroken).toBe(730);
    expect(d.diplomaticActionHistory.get(a.id)?.allianceOfferRejected).toBe(730);
  });

  it('opinions drift by one draw for each ordered pair, within their limits', () => {
    const { game, a, b } = createTestWorld();
    game.gameTickCounter = 100;
    a.countryRelationsTickerMap.set(b.id, 0.99);
    const draw = vi.spyOn(game.random, 'quick').mockReturnValueOnce(0).mockReturnValue(0.75);
    game.diplomacyProcessor.updateCountryRelationsTicker();
    // Four countries with four opinions each make 16 draws, a country's opinion of itself
    // included.
    expect(draw).toHaveBeenCalledTimes(16);
    // The first draw, 0, lowers a's opinion of itself by 0.04, and the later 0.75 raises an
    // opinion by 0.02. That would take 0.99 to 1.01, which is cut to 1. `Math.fround` matches the
    // single precision of the stored value.
    expect([
      a.countryRelationsTickerMap.get(a.id),
      a.countryRelationsTickerMap.get(b.id),
      b.countryRelationsTickerMap.get(a.id),
    ]).toEqual([Math.fround(-0.04), 1, expect.closeTo(0.02, 6)]);
  });
});
