/*
 * Pins the figures and limits in `terms.ts` with worked values, partly on plain numbers and partly
 * on a small test world. The expected numbers depend on the values in `gameConfig`, so a change of
 * balance there can fail these tests.
 */
import { describe, expect, it } from 'vitest';
import { ideologies } from '@/simulation/kinds';
import { createTestWorld } from '@/simulation/testing/testWorld';
import {
  calculateCasusBelliCost,
  canTransferProvinceTo,
  getMaxPuppetCount,
  getPeaceTimeoutDevastationPenalty,
} from './terms';

describe('diplomacy', () => {
  // At tension 0.5 both figures fall to 0.55 of their calm value. At tension 1 the floor holds:
  // time stops at a quarter of 10,000, but cost at a quarter of 5000, because the floor leaves out
  // the share for income.
  it.each([
    [ideologies.Authoritarian, 0, 11_000, 10_000],
    [ideologies.Authoritarian, 0.5, 6050, 5500],
    [ideologies.Authoritarian, 1, 1250, 2500],
    [ideologies.Democratic, 1, 2500, 5000],
  ])('prices a conquest for ideology %d at tension %d', (ideology, tension, cost, timeToBuild) => {
    expect(calculateCasusBelliCost({ grossIncome: 1000, ideology }, tension, 0)).toEqual({ cost, timeToBuild });
  });

  // Tick 0 is a real date, so only null or undefined may mean that there was no peace.
  it('remembers a peace signed at tick 0, for a year', () => {
    expect([0, 18_771].map((tick) => getPeaceTimeoutDevastationPenalty(0, tick))).toEqual([0.3, 0]);
    expect(getPeaceTimeoutDevastationPenalty(null, 0)).toBe(0);
  });

  // The country and its puppet hold twelve provinces between them, which allows 3. Five allow 1,
  // and a sixth, held by a puppet, lifts that to 2, as 1.5 rounds up.
  it('counts the land of puppets towards the limit of puppets', () => {
    const { a } = createTestWorld({ puppets: [{ masterCountryId: 101, puppetCountryId: 102 }] });
    expect([a, { provinceCount: 5 }, { provinceCount: 5, puppetProvinceCount: 1 }].map(getMaxPuppetCount)).toEqual([
      3, 1, 2,
    ]);
  });

  it("lets a country give away neither its own cores nor, to a bystander, an enemy's", () => {
    const { game, a, b, c, at } = createTestWorld({ wars: [{ attackingCountryId: 101, defendingCountryId: 102 }] });
    // This is a core of b, now held by a. It may go to c only once c is at war with b too.
    game.changeProvinceOwner(at(2, 0), a);
    expect([at(0, 0), at(2, 0)].map((province) => canTransferProvinceTo(province, a, c))).toEqual([false, false]);
    game.diplomacyProcessor.addNewWar({ attackingCountryId: c.id, defendingCountryId: b.id });
    expect(canTransferProvinceTo(at(2, 0), a, c)).toBe(true);
  });
});
