/*
 * Plays nuclear strikes through in a small test world, from the reservation of escorts to their
 * release. A shared setup meets each condition for a strike, some of them only just, so that a
 * test can break a single one and see the strike fail to begin. The other tests let the game run
 * until the planner reaches a state, then check the bomb, the city and the reservation flags on
 * the fighters.
 */
import { expect, test } from 'vitest';
import { monthsToTicks } from '@/simulation/maths/time';
import { actionTypes } from '@/simulation/orders/actions';
import { buildBase, recruit, runUntil, startWar } from '@/simulation/testing/testForces';
import { createTestWorld } from '@/simulation/testing/testWorld';
import { recruitMany, takeCommand } from '../testing/commanders';
import { NukeAi, nukeStates } from './NukeAi';

/** A war that is a year old at tick 0, against a city that is just worth the bomb. */
function createNuclearPower() {
  const world = createTestWorld();
  const { a, b, at } = world;
  buildBase('airport', at(0, 1), at(1, 1));
  a.supplies = a.manpower = a.money = 1e6;
  for (const item of a.buildableItems) if (item.value === 'atomicBomb') item.isTechUnlocked = true;
  const city = at(2, 1);
  city.buildings.city = 9;
  const bomb = recruit(a, 'atomicBomb', at(0, 1));
  const fighters = recruitMany(7, a, 'fighter', at(1, 1));
  const war = startWar(a, b);
  // At tick 0 the war is exactly twelve months old, which the inclusive comparison in
  // isWarLongEnough just accepts. One tick later would be too late.
  war.warStartTick = -monthsToTicks(12);
  return { ...world, city, bomb, fighters, war, actor: takeCommand(a) };
}

test('a bomb waits for its escorts, is dropped with them overhead, and lets them go', () => {
  const { game, city, bomb, fighters, actor } = createNuclearPower();
  const { nukeAi } = actor;
  const findEscorts = () => fighters.filter((fighter) => fighter.aiReservedNukeEscort);
  runUntil(game, () => nukeAi.nukeState === nukeStates.inProgress);
  // Two of seven fighters go along when the air war is going well: 7 * 0.2 = 1.4, rounded up. The
  // pass that enters inProgress orders no move, so they still stand beside the bomb.
  expect(findEscorts().map((fighter) => fighter.currentProvince.id)).toEqual(Array(2).fill(bomb.currentProvince.id));
  // A planner rebuilt from its own record in mid-strike has to produce the same record again.
  expect(new NukeAi(actor, nukeAi.serialize()).serialize()).toEqual(nukeAi.serialize());

  runUntil(game, () => !bomb.isAlive);
  expect(city.devastation).toBeGreaterThanOrEqual(0.5);
  // The escorts stay reserved after the drop, until the planner's next due pass finds the bomb
  // gone and resets the strike.
  expect(findEscorts().map((fighter) => fighter.currentProvince.id)).toEqual([city.id, city.id]);
  runUntil(game, () => nukeAi.nukeState === nukeStates.notStarted, nukeAi.tickFrequency);
  expect(findEscorts()).toEqual([]);
});

test.each<[string, (world: ReturnType<typeof createNuclearPower>) => unknown]>([
  ['the war is a tick short of a year', ({ war }) => war.warStartTick++],
  ['the best target is not quite worth it', ({ city }) => city.addDevastation(0.01)],
  ['the target is out of sight', ({ a, city }) => a.visibleProvincesSet.delete(city)],
  ['no fighter can escort', ({ game, fighters }) => fighters.map((fighter) => game.destroyUnit(fighter))],
])('no strike begins when %s', (_, change) => {
  // The first world is left unchanged as a control: it must begin a strike, which shows that the
  // change alone prevents it in the second.
  const states = [() => {}, change].map((arrange) => {
    const world = createNuclearPower();
    arrange(world);
    world.game.gameTickCounter = 0;
    world.actor.nukeAi.onTick();
    return world.actor.nukeAi.nukeState;
  });
  expect(states).toEqual([nukeStates.preparing, nukeStates.notStarted]);
});

test('a strike ends when its target passes to a country at peace', () => {
  const { game, c, city, bomb, actor } = createNuclearPower();
  game.onTick([]);
  game.changeProvinceOwner(city, c);
  runUntil(game, () => actor.nukeAi.nukeState === nukeStates.notStarted, actor.nukeAi.tickFrequency);
  // A living bomb shows that the strike was called off, not carried out.
  expect(bomb.isAlive).toBe(true);
});

test('a player who takes the country over gets the escorts back', () => {
  const { game, a, fighters, actor } = createNuclearPower();
  // Waits until there is a reservation to give back, or the checks below would prove nothing.
  runUntil(game, () => fighters.some((fighter) => fighter.aiReservedNukeEscort));
  game.onTick([{ type: actionTypes.SET_COUNTRY_HUMAN, countryTakingActionId: a.id, isHuman: 1 }]);
  expect(fighters.some((fighter) => fighter.aiReservedNukeEscort)).toBe(false);
  expect(actor.nukeAi.nukeState).toBe(nukeStates.notStarted);
});
