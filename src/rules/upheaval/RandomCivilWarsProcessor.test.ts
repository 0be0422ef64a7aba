/*
 * Checks the random civil wars from both ends: first the schedule drawn for a built-in scenario,
 * then the carrying out of a schedule written by hand. The first test leaves the draws to the
 * game's own random numbers and so asserts ranges. The second replaces the schedule through
 * deserialize, which makes each outcome exact.
 */
import { expect, it } from 'vitest';
import { ideologies } from '@/simulation/kinds';
import { readBuiltInMap, readBuiltInScenario } from '@/simulation/testing/builtInWorld';
import { createEmptyWorld, createTestWorld, present, runTicks } from '@/simulation/testing/testWorld';

it('schedules another ideology for five or six great powers and for several small countries', () => {
  const game = createEmptyWorld(readBuiltInMap());
  game.loadMapConfiguration({ ...readBuiltInScenario('1936'), enableRandomCivilWars: true });
  const schedule = game.randomCivilWarsProcessor.scheduledCivilWars;
  const greatest = [...game.COUNTRIES].sort((a, b) => b.provinceSet.size - a.provinceSet.size).slice(0, 10);
  // Ranks by province count as the processor does, so these ten are the pool of its major picks.
  const greatCount = schedule.filter((entry) => greatest.some(({ id }) => id === entry.countryId)).length;

  expect([5, 6]).toContain(greatCount);
  expect(schedule.length - greatCount).toBeGreaterThanOrEqual(5);
  expect(new Set(schedule.map((entry) => entry.countryId)).size).toBe(schedule.length);
  for (const { countryId, ideology, triggerTick } of schedule) {
    expect(ideology).not.toBe(present(game.COUNTRIES.get(countryId)).ideology);
    // The bounds are month 3 and month 50, as floor(48 * draw) adds at most 47.
    expect(triggerTick).toBeGreaterThanOrEqual(4628);
    expect(triggerTick).toBeLessThanOrEqual(77_142);
  }
});

it('acts when the tick has come, and spares for good whoever is played, at war or tiny', () => {
  const { game, a, b, c, d } = createTestWorld({ wars: [{ attackingCountryId: 102, defendingCountryId: 104 }] });
  const entry = (countryId: number, peaceful: boolean, triggerTick = 10) => ({
    countryId,
    ideology: ideologies.Communist,
    triggerTick,
    peaceful,
  });
  // The third entry asks for Fascist because that country is already Communist; only the human
  // check can spare it.
  const scheduledCivilWars = [
    entry(a.id, false),
    entry(b.id, true),
    { ...entry(c.id, true), ideology: ideologies.Fascist },
    entry(d.id, true, 20),
  ];
  game.randomCivilWarsProcessor.deserialize({ enabled: true, scheduledCivilWars });
  c.isHuman = true;

  runTicks(game, 10);
  expect(a.provinceSet.size).toBe(6);
  runTicks(game, 1);
  // Of six provinces, round(6 * 0.54) = 3 go to the rebels.
  expect(a.provinceSet.size).toBe(3);
  // Peace comes after the second country's entry was used up, so it is not tried again. It also
  // comes before tick 20, so war is not what spares the fourth.
  game.diplomacyProcessor.signPeace(b, d);
  runTicks(game, 20);
  expect([b.ideology, c.ideology, d.ideology]).toEqual([
    ideologies.Fascist,
    ideologies.Communist,
    ideologies.Authoritarian,
  ]);
  expect(game.randomCivilWarsProcessor.scheduledCivilWars).toEqual([]);
});
