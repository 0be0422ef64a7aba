/*
 * Tests the scoring of economy actions and the planner that ranks them, in a small planned world.
 * Most tests pick one action by its description through createEconomy, then read its raw factors,
 * move the clock and evaluate it, or execute it and let the game process the orders. Evaluation
 * and execution both change what an action remembers, so the order of the calls within a test
 * matters.
 */
import { describe, expect, it } from 'vitest';
import { gameConfig } from '@/simulation/config/gameConfig';
import type { Country } from '@/simulation/countries/Country';
import { actionTypes } from '@/simulation/orders/actions';
import { addBuilding, buildBase, recruit, startWar } from '@/simulation/testing/testForces';
import { listen, present } from '@/simulation/testing/testWorld';
import { actorOf, createPlannedWorld, restoreConfigAfterEach } from '../testing/statecraft';
import { Action } from './Action';
import { EconomyAi } from './EconomyAi';

// Tests here write to the shared gameConfig, and a changed switch would otherwise carry over into
// the next test.
restoreConfigAfterEach();

const { SQRT1_2 } = Math;
/**
 * Plenty of everything, so that price does not decide a result unless a test lowers one of these
 * figures.
 */
const RICH = { money: 1e6, supplies: 1e5, construction: 1e5, manpower: 1e6 };

function createEconomy(description: string) {
  const world = createPlannedWorld();
  const { game, a } = world;
  Object.assign(a, RICH);
  const actor = actorOf(a);
  const action = present(actor.economyAi.actionsList.find((action) => action.description === description));
  return {
    ...world,
    actor,
    action,
    /** The factors as they are before the boost. */
    factors: () => action.factors.map(({ callback }) => Number(callback().toFixed(3))),
    /** The score after so many economy steps. */
    step(count = 1, ticks = 50) {
      // Evaluates at each step and not just at the end, because some actions gather their history
      // while being evaluated. Only the last score is returned.
      const scores = Array.from({ length: count }, () => {
        game.gameTickCounter += ticks;
        return action.evaluate();
      });
      return scores.at(-1);
    },
    /** What the action orders, once the rules have accepted it. */
    build() {
      // Must listen before the orders are processed, or the events would be missed.
      const builds = listen(game, 'onBuildAction');
      action.execute();
      // Processing puts the accepted orders into the build queue, which a second build() in the
      // same test then takes into account.
      game.processActions(world.takeOrders());
      return builds.map(({ value, targetProvinceId }) => [value, targetProvinceId]);
    },
  };
}

describe('an action', () => {
  // The third row has one 0.5 among four factors, boosted to 0.6875, and its 1.5 is cut to 1.
  // Negative and NaN values count as 0, and an action without factors scores 0.
  it.each([
    [[], 0],
    [[0.5], 0.5],
    [[0.5, 1, 1.5, 1], 0.6875],
    [[1, -1], 0],
    [[1, Number.NaN], 0],
  ])('with the factors %j scores %f', (values, score) => {
    const action = new Action('Test', actorOf(createPlannedWorld().a));
    for (const value of values) action.addFactor('Factor', () => value);
    expect(action.evaluate()).toBe(score);
  });

  it('gathers industry where it stands, short of full and ruined provinces', () => {
    const { at, build } = createEconomy('Build Goods Factory');
    // One level short of full, so the first order lands here with 0.38 + 0.6 = 0.98 and fills it
    // up in the queue.
    addBuilding(at(0, 1), 'goodsFactory', 19);
    addBuilding(at(1, 1), 'goodsFactory', 10);
    addBuilding(at(1, 2), 'goodsFactory', 2);
    // The damage lowers this province to 0.2 + 0.36 = 0.56, below the 0.04 + 0.6 = 0.64 of the one
    // with two levels, which therefore gets the second order.
    at(1, 1).devastation = 0.2;
    expect([...build(), ...build()]).toEqual([
      ['goodsFactory', at(0, 1).id],
      ['goodsFactory', at(1, 2).id],
    ]);
  });
});

describe('the economy step', () => {
  it('has an action for every building but those that computer players leave alone', () => {
    const { actor, takeOrders } = createEconomy('Idle');
    // Executes directly, whatever the scores and conditions say.
    for (const action of actor.economyAi.actionsList) action.execute();
    // Orders without an item, such as printing money, become false here and match no building. The
    // index is looked up in the config's list, so it must have the same order as the country's.
    const ordered = takeOrders().map((order) => 'itemIndex' in order && gameConfig.buildableItems[order.itemIndex]);
    const others = gameConfig.buildableItems.filter((item) => item.type === 'building' && !ordered.includes(item));
    // A hub is ordered only where supplies are short.
    expect(others.map(({ value }) => value)).toEqual(['supplyHub', 'port', 'fort']);
  });

  it('draws once for every action and ranks the impossible ones last, in list order', () => {
    const { game, actor } = createEconomy('Idle');
    const ranking = actor.economyAi.chooseAction();
    const { actionsList } = actor.economyAi;
    // The noise is drawn even for an action whose condition fails, so the number of draws does not
    // depend on the state of the country.
    expect(game.aiRandom.drawCount).toBe(actionsList.length);
    const impossible = actionsList.filter((action) => action.evaluate() === -Infinity);
    expect(impossible.map(({ description }) => description)).toContain('Build Atomic Bomb');
    // Noise added to minus infinity changes nothing, so these tie and keep their list order. The
    // check above ensures at least one, without which slice(-0) would return the whole ranking.
    expect(ranking.slice(-impossible.length).map(({ action }) => action)).toEqual(impossible);
  });

  it('tires of what it does, but not of what it cannot pay for', () => {
    gameConfig.enableRandomnessForAiBuildingSelections = false;
    const { game, a, actor, action, takeOrders } = createEconomy('Build Military Factories');
    // Heavy enough to stay first in the ranking even when tired.
    action.weight = 100;
    game.gameTickCounter = 0;
    for (let step = 0; step < 10; step++) actor.onEconomyTick();
    expect(takeOrders()).toHaveLength(10);
    // Each step first recovers a hundredth of what is missing and then loses 0.01, which comes to
    // a factor of 0.99 per step; ten steps leave about 0.904.
    expect(actor.economyAi.actionFatigue.get(action.description)).toBeCloseTo(0.99 ** 10);
    // The action still ranks first but gives no order. executeBest stops there without trying the
    // next one, and with no penalty the fatigue only recovers, to about 0.905.
    a.money = 0;
    actor.onEconomyTick();
    expect(takeOrders()).toEqual([]);
    expect(actor.economyAi.actionFatigue.get(action.description)).toBeCloseTo(1 - (1 - 0.99 ** 10) * 0.99, 5);
  });

  it('saves for a casus belli while there is an income to save', () => {
    const { a, actor } = createEconomy('Idle');
    actor.diplomacyAi.wantsToCreateCasusBelli = true;
    a.stats.moneyAmount = 1;
    const best = () => actor.economyAi.chooseAction()[0]?.action.description;
    expect(best()).toBe('Idle');
    // Nothing but the income changes between the two checks, so it alone makes Idle lose the first
    // place.
    a.stats.moneyGain = 0.1;
    expect(best()).not.toBe('Idle');
  });

  it('takes back its record and ignores actions that no longer exist', () => {
    const { actor } = createEconomy('Idle');
    const actions = {
      'Print Money': { lowIncomeTickCount: 1, lastCheckedTick: 2, lastPrintMoneyTick: 3 },
      'Buy Supplies': { supplyGainHistory: [{ tick: 4, value: -5 }], lastRecordedTick: 4, lastBuyTick: 6 },
      'Build Airports': { severityEma: 0.5 },
      'Build Supply Hubs': { ema: { 7: 0.25 } },
    };
    // Starts from the full set of a fresh planner, since the restored one also writes an entry for
    // each of its actions.
    const fatigue = { ...actor.economyAi.serialize().fatigue, 'Build Cities': 0.8 };
    // The constructor looks records up by the descriptions of its own actions, so the two entries
    // for Gone are not read.
    const restored = new EconomyAi(actor, { actions: { ...actions, Gone: {} }, fatigue: { ...fatigue, Gone: 0.5 } });
    expect(restored.serialize()).toEqual({ actions, fatigue });
  });
});

describe('the factors', () => {
  // Every figure of `stats` is 0.5 unless the row changes it.
  it.each<[string, Partial<Country>, number[]]>([
    ['Build Goods Factory', { netIncome: 150 }, [0.947, 0.894, 0.6, SQRT1_2, 1]],
    ['Build Goods Factory', { netIncome: 300, construction: 299 }, [0.947, 0.894, 0.3, 0.25, 1]],
    ['Build Military Factories', { construction: 299 }, [1, 0.823, 0.646, 0.354]],
    [
      'Build Cities',
      { netIncome: 150, goodsInternalConsumption: 8, goodsExternalConsumption: 2 },
      [SQRT1_2, 0.4, 0.66, 0.66],
    ],
    ['Build Cities', { netIncome: 301 }, [SQRT1_2, 1, 0.66, 0]],
    ['Build Nuclear Reactor', { construction: 999, _nuclearReactorCount: 3 }, [0.574, 0.031, 0.212]],
    ['Build Atomic Bomb', { _atomicBombCount: 3 }, [0.616, 0.2, 0.5, 0.25]],
    ['Build Troops', { manpower: 29_999 }, [0, 1, SQRT1_2, 0.66, 0.7, 1]],
  ])('of "%s" with %j', (description, changes, expected) => {
    const { a, factors } = createEconomy(description);
    Object.assign(a, changes);
    // The factors come rounded to three decimals, while expected values such as SQRT1_2 are not,
    // hence the tolerance.
    expect(factors()).toEqual(expected.map((value) => expect.closeTo(value, 3)));
  });

  it('put construction factories off in a fresh war that goes badly', () => {
    const { a, b, factors } = createEconomy('Build Construction Factories');
    // The slice starts at the fourth factor; two values in the result also mean that the action
    // has five in all.
    expect(factors().slice(3)).toEqual([1, 1]);
    startWar(b, a).warMomentum = 0.75;
    expect(factors().slice(3)).toEqual([0.2, 0.25]);
  });

  it('count labs and troops against what the country can carry', () => {
    const labs = createEconomy('Build Research Labs');
    addBuilding(labs.at(0, 0), 'researchLab');
    // Leaves another lab in the queue beside the finished one.
    labs.build();
    expect(labs.factors()[1]).toBe(0.667);

    const { a, at, factors } = createEconomy('Build Troops');
    a.stats.targetLandTroops = 2;
    for (const type of ['infantry', 'tank', 'infantry', 'fighter']) recruit(a, type, at(0, 0));
    expect(factors()[1]).toBe(0.5);
  });
});

describe('gaps on the map', () => {
  it('an airport is wanted slowly, never twice in one place, and at once less when there is one', () => {
    const { at, step, factors, build } = createEconomy('Build Airports');
    // Wanting an airport builds up over evaluations: ten bring the factor to 0.2, and 55 in total
    // bring it to 1.
    step(10);
    expect(factors()[0]).toBe(0.2);
    step(45);
    expect(factors()[0]).toBe(1);
    at(1, 0).devastation = 0.1;
    // The second order goes elsewhere because the first is already queued at the first place.
    expect([...build(), ...build()]).toEqual([
      ['airport', at(0, 0).id],
      ['airport', at(1, 1).id],
    ]);
    buildBase('airport', at(1, 1));
    step();
    // A distance of 80 by 80 is about 113.1, and over 225 that gives 0.503. The fall takes one
    // step, where the rise took dozens.
    expect(factors()[0]).toBeCloseTo(Math.hypot(80, 80) / 225, 2);
  });

  it('a lasting shortage of supply gets one hub, on the best land nearby', () => {
    const { a, b, at, step, build } = createEconomy('Build Supply Hubs');
    at(1, 1).totalResupplyDemand = 40;
    at(1, 1).devastation = 0.5;
    // In peace the condition fails before any factor is read, so these fifty steps do not shorten
    // the wait that follows.
    expect(step(50)).toBe(-Infinity);
    startWar(b, a);
    // After 22 steps of war the score is still 0; the next one lifts it above 0.5.
    expect(step(22)).toBe(0);
    expect(step()).toBeGreaterThan(0.5);
    // The demand is at (1, 1), but that land is half ruined, so the hub goes to a province nearby.
    expect(build()).toEqual([['supplyHub', at(1, 0).id]]);
    step();
    expect(build()).toEqual([['supplyHub', at(0, 1).id]]);
    expect(step()).toBe(0);
  });
});

describe('ships', () => {
  it('are only ever of an unlocked type, and with none unlocked nothing is drawn', () => {
    const { game, a, at, action, build } = createEconomy('Build Naval Units');
    buildBase('port', at(0, 2));
    for (const item of a.buildableItems) item.isTechUnlocked = false;
    expect(action.execute()).toBe(false);
    // A failed attempt must not use up random numbers, as that would shift every later draw.
    expect(game.aiRandom.drawCount).toBe(0);
    // With a single type unlocked the random choice has one possible result.
    present(action.findItem('aircraftCarrier')).isTechUnlocked = true;
    expect(build()).toEqual([['aircraftCarrier', at(0, 2).id]]);
  });

  it('are built for an invasion in its port, until there are enough', () => {
    const { actor, at, step, build } = createEconomy('Build Landing Craft');
    // Two ports, so that the order shows whether the port named in the request is respected.
    buildBase('port', at(0, 2), at(1, 2));
    expect(step()).toBe(0);
    const request = { minimumLandingCraftRequiredCount: 3, startingPortProvince: at(1, 2) };
    Object.assign(actor.navalInvasionAi.navalInvasionPrepStats, request);
    // No craft is finished in between, so those in the queue have to count towards the three
    // required.
    for (let i = 0; i < 3; i++) {
      expect(step()).toBeGreaterThan(0.9);
      expect(build()).toEqual([['landingCraft', at(1, 2).id]]);
    }
    expect(step()).toBe(0);
  });
});

describe('the last resorts', () => {
  it('money is printed after a long want of income, and then not again for a while', () => {
    const { a, action, step, takeOrders } = createEconomy('Print Money');
    a.money = 0;
    // Fifteen steps of want are too few; the sixteen after them make 31 and bring the full score.
    expect(step(15)).toBe(0);
    expect(step(16)).toBe(1);
    action.execute();
    expect(takeOrders()).toMatchObject([{ type: actionTypes.PRINT_MONEY }]);
    // The order was taken out and not processed, so the action itself must remember that it has
    // printed.
    expect(step(15)).toBe(0);
    a.netIncome = 30;
    expect(step(40)).toBe(0);
  });

  it('supplies are bought when they are gone and have been dwindling of late', () => {
    const { a, action, step, takeOrders } = createEconomy('Buy Supplies');
    // Five steps of good income go into the history first. Ten steps of loss do not yet outweigh
    // them, but the eleventh does.
    a.previousResourceGainLoss.supplies.total = 500;
    step(5, 100);
    a.previousResourceGainLoss.supplies.total = -15;
    a.supplies = 99;
    expect(step(10, 100)).toBe(0);
    expect(step(1, 100)).toBeGreaterThan(0.9);
    action.execute();
    expect(takeOrders()).toMatchObject([{ type: actionTypes.BUY_MILITARY_SUPPLIES }]);
    // The clock stands still and the supplies are as low as before, so it is the purchase just
    // made that brings the score to 0.
    expect(step(1, 0)).toBe(0);
  });
});
