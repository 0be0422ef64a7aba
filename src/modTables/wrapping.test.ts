// @vitest-environment happy-dom
// What a mod wraps on a class of the table is called, also where the game has a fast path of its own.
import { afterEach, expect, it, vi } from 'vitest';
import { actorOf, createPlannedWorld } from '@/ai/testing/statecraft';
import { actionTypes } from '@/simulation/orders/actions';
import { order, recruit, runUntil, startWar } from '@/simulation/testing/testForces';
import { createTestWorld, present, runTicks } from '@/simulation/testing/testWorld';
import { classes } from './classes';
import { components } from './components';

afterEach(() => vi.restoreAllMocks());

it('the step rule bends routes and stops marches', () => {
  const { game, a, at } = createTestWorld();
  const unit = recruit(a, 'infantry', at(0, 0));
  const closed = new Set([at(0, 1)]);
  const { isUnitMovementBlocked } = classes.Pathfinder.prototype;
  vi.spyOn(classes.Pathfinder.prototype, 'isUnitMovementBlocked').mockImplementation(
    (...step) => closed.has(step[3]) || isUnitMovementBlocked(...step),
  );
  order(unit, at(0, 2));
  expect(unit.targetPath).toContain(at(1, 1));
  closed.add(at(1, 1));
  runUntil(game, () => unit.isStationary);
  expect(unit.currentProvince).not.toBe(at(0, 2));
});

it('troops dig in as the wrapped rule says', () => {
  const { game, a, at } = createTestWorld();
  const unit = recruit(a, 'infantry', at(0, 0));
  vi.spyOn(classes.GameProcessor.prototype, 'updateUnitEntrenchment').mockImplementation((digger) => {
    digger.entrenchment = 0.25;
  });
  runTicks(game, 1);
  expect(unit.entrenchment).toBe(0.25);
});

it('a battle ends when the wrapped rule finds a side disengaged', () => {
  const { game, a, b, at } = createTestWorld();
  startWar(a, b);
  const defender = recruit(b, 'infantry', at(2, 0));
  order(recruit(a, 'infantry', at(1, 0)), at(2, 0));
  vi.spyOn(classes.Battle.prototype, 'isSideFullyDisengaged').mockImplementation((isAttackers) => !isAttackers);
  runUntil(game, () => a.gameplayStats.battlesWon > 0);
  expect(defender.morale).toBeGreaterThan(80);
});

it('a computer player proposes what the wrapped evaluation favours', () => {
  const { game, a, c } = createPlannedWorld();
  const { prototype } = classes.DiplomacyAi;
  const { _evaluateAction } = prototype;
  vi.spyOn(prototype, '_evaluateAction').mockImplementation(function (this: typeof prototype, other, type) {
    const isFavoured = other === c && type === actionTypes.GUARANTEE;
    return { ...present(_evaluateAction.call(this, other, type)), proposalScore: isFavoured ? 1 : -0.1 };
  });
  actorOf(a).diplomacyAi.chooseApproach()?.execute();
  expect(game.aiActionQueue).toMatchObject([{ type: actionTypes.GUARANTEE, targetCountryId: c.id }]);
});

it('the methods of a mixin are found on the component', () => {
  expect(components.gameUI?.methods).toHaveProperty('getResourceTooltip');
  expect(Object.keys(components)).toEqual(expect.arrayContaining(['chatBox', 'basicProgressBar', 'app']));
});
