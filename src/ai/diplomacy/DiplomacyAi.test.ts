/*
 * Runs the diplomacy planner of a country one step at a time, or within the running game, and
 * checks which orders come out. The helper `step` takes the orders off the queue before the game
 * can carry them out, so a test that needs their effect, such as an alliance or the end of a war,
 * brings it about by hand. Timeouts are passed by moving the tick counter or by setting back the
 * tick of the last action. Limits are mostly tested with a value on either side.
 */
import { describe, expect, it, vi } from 'vitest';
import { approach } from '@/rules/testing/orders';
import { setUpNewWorld } from '@/server/setup/newWorld';
import { gameConfig } from '@/simulation/config/gameConfig';
import type { Country } from '@/simulation/countries/Country';
import type { DiplomaticProposal, StoryEvent } from '@/simulation/countries/holdings';
import { createRandom } from '@/simulation/maths/random';
import { yearsToTicks } from '@/simulation/maths/time';
import { actionTypes } from '@/simulation/orders/actions';
import { recruit, runUntil, startWar } from '@/simulation/testing/testForces';
import { createTestScenario, testCountryIds } from '@/simulation/testing/testMap';
import { createEmptyWorld, present } from '@/simulation/testing/testWorld';
import { actorOf, createPlannedWorld, restoreConfigAfterEach } from '../testing/statecraft';
import { chooseInStoryEvent } from './answers';

// Tests here write to gameConfig, which is one shared object, so a changed value would leak into
// the tests that follow.
restoreConfigAfterEach();

/** One diplomacy step; returns its orders. */
function step(country: Country) {
  // `onTick` merely returns a deferred action; the order is queued by `execute`. Emptying the
  // queue afterwards means that the next step returns nothing but its own orders.
  actorOf(country).diplomacyAi.onTick().execute();
  return country.gameProcessor.aiActionQueue.splice(0);
}

describe('the road to war', () => {
  it('leads from a target over a casus belli to the declaration', () => {
    const game = createEmptyWorld();
    setUpNewWorld(game, { mapConfiguration: createTestScenario() }, createRandom('road').quick);
    game.gameStartCooldownMonths = 0;
    const b = present(game.COUNTRIES.get(testCountryIds.B));
    // With the other actors switched off, whatever happens on the way to war comes from B.
    for (const actor of game.AI_ACTORS) actor.isEnabled = actor.country === b;
    b.aiAggressiveness = 10;
    const { diplomacyAi, troopsAi } = actorOf(b);
    // The troops planner is silenced so that the test alone decides when the army is ready.
    vi.spyOn(troopsAi, 'onTick').mockReturnValue();

    runUntil(game, () => b.casusBelliQueue.size > 0);
    const target = present(game.COUNTRIES.get(diplomacyAi.nextInvasionTargetCountryId));
    runUntil(game, () => b.casusBelliMap.get(target.id)?.length);
    // Holding a casus belli is not enough: the declaration waits for the flag set on the next
    // line.
    expect(b.warMap.size).toBe(0);
    troopsAi.troopsReadyForNextInvasion = true;
    runUntil(game, () => b.isAtWarWith(target), 950);
    // The new war reaches `onAddWar`, which clears the target.
    expect(diplomacyAi.nextInvasionTargetCountryId).toBeNull();
  });

  // The mock hands out the same candidate object on each call, so a test can change its score
  // between two steps.
  function createPlot(score: number) {
    const world = createPlannedWorld();
    const { diplomacyAi, troopsAi } = actorOf(world.b);
    const candidate = { country: world.a, score, scoreData: { unreachable: true as const } };
    vi.spyOn(diplomacyAi.warDeclarationAi, 'getPotentialWarTargetList').mockReturnValue([candidate]);
    return { ...world, diplomacyAi, troopsAi, candidate };
  }

  it('begins at a score of 1, and saves up for the fastest casus belli', () => {
    // Just under `scoreThresholdForInvasion`, which is 1.
    const { a, b, at, diplomacyAi, candidate } = createPlot(0.999);
    b.money = 0;
    step(b);
    expect(diplomacyAi.nextInvasionTargetCountryId).toBeNull();
    candidate.score = 1;
    // The target is chosen, but without money no order follows; the wish for a casus belli stays
    // set so that the economy saves for it.
    expect(step(b)).toEqual([]);
    expect(diplomacyAi).toMatchObject({ nextInvasionTargetCountryId: a.id, wantsToCreateCasusBelli: true });
    b.money = 1e6;
    // The claim to this province is what makes casus belli 2 available.
    b.addCoreProvince(at(1, 0));
    expect(step(b)).toMatchObject([
      { type: actionTypes.CREATE_CASUS_BELLI, targetCountryId: a.id, casusBelliIndex: 2 },
    ]);
  });

  it('halts below a score of 0.6, and is left when the army has waited half a year', () => {
    const { game, a, b, diplomacyAi, troopsAi } = createPlot(0.59);
    diplomacyAi.setInvasionTarget(a.id);
    b.casusBelliMap.set(a.id, [{ casusBelliIndex: 0, endTick: -1 }]);
    troopsAi.troopsReadyForNextInvasion = true;
    // The ticks add up: the first step notes that the army is ready, after 9257 ticks the target
    // still stands, and at 9258 it is dropped. The limit itself therefore still counts as waiting.
    // The low score keeps war from being declared meanwhile.
    for (const [ticks, target] of [
      [0, a.id],
      [9257, a.id],
      [1, null],
    ] as const) {
      game.gameTickCounter += ticks;
      expect(step(b)).toEqual([]);
      expect(diplomacyAi.nextInvasionTargetCountryId).toBe(target);
    }
  });

  it('ends when the target strikes first; an actor that is gone hears nothing more', () => {
    const { game, a, b, c, diplomacyAi } = createPlot(0);
    diplomacyAi.setInvasionTarget(a.id);
    // A war of the target against a third country is none of B's business and must leave the plan
    // alone.
    startWar(a, c);
    expect(diplomacyAi.nextInvasionTargetCountryId).toBe(a.id);
    startWar(a, b);
    expect(diplomacyAi.nextInvasionTargetCountryId).toBeNull();

    diplomacyAi.setInvasionTarget(c.id);
    // Removing the actor has to unsubscribe its planner from `onAddWar`. The reference kept here
    // shows it: the next war would otherwise clear the target.
    game.removeCountryAiActor(b);
    startWar(c, b);
    expect(diplomacyAi.nextInvasionTargetCountryId).toBe(c.id);
  });
});

describe('an initiative', () => {
  /** A has been given so much by B that it likes it very much. */
  function createFriends() {
    const world = createPlannedWorld();
    const { a, b } = world;
    b.ideology = a.ideology;
    a.countryRelationsTickerMap.set(b.id, 1);
    // An entry is a pair of tick and amount.
    a.diplomaticActionHistory.set(b.id, { resourcesSent: [[10_000, 1e6]] });
    return world;
  }
  // One inner list for each step, so an empty one stands for a step without an order.
  const typesOf = (steps: number, country: Country) =>
    Array.from({ length: steps }, () => step(country).map(({ type }) => type));

  it('is one a step, and the same is not tried again before its time', () => {
    const { game, a, b } = createFriends();
    const { OFFER_ALLIANCE, OFFER_NON_AGGRESSION_PACT, GUARANTEE } = actionTypes;
    // The clock stands still over these four steps, so each approach already tried is barred and
    // the next best gets its turn, until none is left.
    expect(typesOf(4, a)).toEqual([[OFFER_ALLIANCE], [OFFER_NON_AGGRESSION_PACT], [GUARANTEE], []]);
    game.gameTickCounter += actorOf(a).diplomacyAi.diplomaticActionTimeoutTicks;
    // The clock has jumped ahead, so the gift is entered again at the present tick to keep A's
    // liking up.
    a.diplomaticActionHistory.set(b.id, { resourcesSent: [[game.gameTickCounter, 1e6]] });
    expect(typesOf(1, a)).toEqual([[OFFER_ALLIANCE]]);
  });

  it('for a friend at war is supplies, else money, and then volunteers until his war is over', () => {
    const { game, a, b, c, at } = createFriends();
    const { diplomacyAi } = actorOf(a);
    b.puppetMasterCountry = c;
    const war = startWar(c, b);
    Object.assign(a, { money: 4050, supplies: 5000 });
    a.previousResourceGainLoss.money.totalWithoutReinforcement = 1000;
    a.previousResourceGainLoss.supplies.totalWithoutReinforcement = 12;
    for (let i = 0; i < 14; i++) recruit(a, 'infantry', at(0, 0));

    // One below the limit: at 1500 B no longer counts as short of supplies, and money is sent
    // instead.
    b.supplies = 1499;
    expect(step(a)).toMatchObject([
      { type: actionTypes.SEND_RESOURCES, targetCountryId: b.id, resourceType: 1, amount: 600 },
    ]);
    b.supplies = 1500;
    // Longer ago than the longest timeout that can be drawn, which is seven months.
    diplomacyAi.tickLastSentResources = -20_000;
    expect(step(a)).toMatchObject([{ resourceType: 0, amount: 40 }]);
    // Resources were sent a step ago and are barred again, which leaves room for volunteers.
    expect(step(a)).toMatchObject([{ type: actionTypes.SEND_VOLUNTEERS, targetCountryId: b.id, divisionCount: 2 }]);

    // The order to send volunteers was never carried out, so the agreement is entered directly;
    // without it there would be nobody to call back.
    game.diplomacyProcessor.removeWar(war);
    game.diplomacyProcessor.addVolunteerAgreement(a, b, 2);
    expect(step(a)).toMatchObject([{ type: actionTypes.REMOVE_VOLUNTEERS, targetCountryId: b.id }]);
  });

  it("returns an ally's cores, a few at a time, to the one with most claims or the lower id", () => {
    const { game, a, b, c, at } = createPlannedWorld();
    // Both allies have two claims, so the lower id decides for B. C is allied first, which rules
    // out that the order of the alliances decides.
    for (const [ally, row] of [
      [c, 0],
      [b, 1],
    ] as const) {
      game.diplomacyProcessor.addNewAlliance(a, ally);
      for (const column of [0, 1]) at(column, row).coreCountryIdSet = new Set([ally.id]);
    }
    expect(step(a)).toMatchObject([
      { type: actionTypes.TRANSFER_PROVINCES, targetCountryId: b.id, provinceIds: [at(0, 1).id] },
    ]);
    // C's claims are still open, but the timeout for such transfers has begun.
    expect(step(a)).toEqual([]);
  });

  it('neither gives land, leaves allies nor offers peace at the price of more devastation than it can bear', () => {
    const { game, a, b, c, at } = createPlannedWorld();
    const { diplomacyAi } = actorOf(a);
    const layWaste = (devastation: number) => {
      for (const province of a.provinceSet) province.devastation = devastation;
    };
    // Types missing from the map score -0.01, just too little to be proposed. The mock reads the
    // map on each call, so later changes take effect at once.
    const scores = new Map<number, number>([[actionTypes.OFFER_PEACE, 0]]);
    vi.spyOn(diplomacyAi, 'getProposalScore').mockImplementation((_, type) => scores.get(type) ?? -0.01);
    game.diplomacyProcessor.addNewAlliance(a, b);
    at(0, 1).coreCountryIdSet = new Set([b.id]);
    layWaste(0.14);
    expect(step(a)).toEqual([]);
    // Back to the starting value of a new planner, so that the timeout cannot be what holds the
    // transfer up.
    diplomacyAi.tickLastOfferedAllyCoreProvinces = -gameConfig.aiAllyCoreTransferTimeoutTicks;
    layWaste(0.12);
    expect(step(a)).toMatchObject([{ type: actionTypes.TRANSFER_PROVINCES }]);

    // A strongly negative score for the alliance makes A want to leave it; devastation of 0.06
    // still prevents that, 0.05 does not.
    scores.set(actionTypes.OFFER_ALLIANCE, -1);
    layWaste(0.06);
    expect(step(a)).toEqual([]);
    layWaste(0.05);
    expect(step(a)).toMatchObject([{ type: actionTypes.EXIT_ALLIANCE }]);

    startWar(c, a);
    layWaste(0.06);
    expect(step(a)).toEqual([]);
    // Once this time has passed, even a devastation of 0.9 no longer holds back the offer of
    // peace.
    game.gameTickCounter += yearsToTicks(gameConfig.earlyPeaceDecayYears);
    layWaste(0.9);
    expect(step(a)).toMatchObject([{ type: actionTypes.OFFER_PEACE }]);
  });
});

describe('an answer', () => {
  it('comes one busy step after the step that first sees the offer', () => {
    const { game, b, d } = createPlannedWorld();
    const actor = actorOf(d);
    const period = actor.diplomacyActionTickFrequency;
    for (const other of game.AI_ACTORS) other.isEnabled = other === actor;
    d.countryRelationsTickerMap.set(b.id, 1);
    d.diplomaticActionHistory.set(b.id, { resourcesSent: [[10_000, 5000]] });
    // The very next tick is a diplomacy step. It notes when the answer is due, and the step one
    // period later gives it, hence 1 + period.
    game.gameTickCounter = 61 * period - 1;
    approach(b, 'OFFER_NON_AGGRESSION_PACT', d);
    expect(runUntil(game, () => b.isNonAggressionPactWith(d))).toBe(1 + period);
    expect(actor.diplomacyAi.proposalResponseTimes.size).toBe(0);
  });

  const offer = (fields: Partial<DiplomaticProposal>): DiplomaticProposal => ({
    id: 1,
    type: actionTypes.TRANSFER_PROVINCES,
    countryTakingActionId: testCountryIds.B,
    targetCountryId: testCountryIds.A,
    tickReceived: 0,
    ...fields,
  });

  // Calls the planner directly, which skips the delay before an answer. A proposal that gets no
  // answer counts as refused here.
  function accepts(country: Country, proposal: DiplomaticProposal): boolean {
    actorOf(country).diplomacyAi.considerDiplomaticProposal(proposal);
    const answer = country.gameProcessor.aiActionQueue.pop();
    return answer?.type === actionTypes.DIPLOMATIC_PROPOSAL_RESPONSE && answer.isAccepted === 1;
  }

  it('is yes as often as the diplomacy window says, and from a puppet never', () => {
    const { a, c } = createPlannedWorld();
    const offers = Array.from({ length: 400 }, (_, id) => offer({ id, type: actionTypes.SEND_VOLUNTEERS }));
    const share = () => offers.filter((proposal) => accepts(a, proposal)).length / offers.length;
    // One digit of precision allows a deviation of less than 0.05, or fewer than 20 of the 400
    // offers.
    expect(share()).toBeCloseTo(0.75, 1);
    a.puppetMasterCountry = c;
    expect(share()).toBe(0);
  });

  it('to land is yes when it touches the own and opens no new front, or comes from the master', () => {
    const { a, b, c, at } = createPlannedWorld();
    const takes = (...columns: number[]) =>
      accepts(a, offer({ provinceIds: columns.map((column) => at(column, 1).id) }));
    // Column 2 borders A's land and column 3 does not, but together they form a connected strip.
    // Column 0 is A's already, so there is nothing to gain.
    expect([takes(2), takes(3), takes(2, 3), takes(0)]).toEqual([true, false, true, false]);
    startWar(a, c);
    // At war with C, column 2 alone is still welcome, while adding column 3 would open a front.
    expect([takes(2), takes(2, 3)]).toEqual([true, false]);
    a.puppetMasterCountry = b;
    // B is now the master, so even land that does not touch A's own is accepted.
    expect(takes(3)).toBe(true);
  });

  // A weight of 0 is never picked beside a positive one, and a missing weight counts as positive.
  // If all are 0, the first choice is made. With history forced, the highest weight wins, and the
  // first of equals.
  it.each([
    [[1, 0, 3], false, [0, 2]],
    [[0, undefined], false, [1]],
    [[0, 0], false, [0]],
    [[1, 3, 3], true, [1]],
  ])('to a story with the weights %j (history forced: %s) is one of %j', (weights, isForced, picks) => {
    gameConfig.forceHistoricalStoryEventChoices = isForced;
    const { a } = createPlannedWorld();
    const choices: StoryEvent['choices'] = weights.map((aiWeight) => ({ aiWeight }));
    // Fifty events with different ids give both possible choices of the first row room to turn up.
    const made = Array.from({ length: 50 }, (_, id) => chooseInStoryEvent(a, { id, choices }));
    expect([...new Set(made)].sort()).toEqual(picks);
  });
});
