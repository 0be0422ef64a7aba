/*
 * The helper functions for time, money, diplomacy, buildings, statistics, geometry and value
 * comparison are pinned down by worked numbers. Many are called with plain objects holding just
 * the fields they read; a test world is built where ownership, cores or wars matter. The expected
 * values sit mostly at limits, such as zero income, tick 0 or a country without land.
 */
import { describe, expect, it } from 'vitest';
import { ideologies } from '../kinds';
import { createTestWorld } from '../testing/testWorld';
import { calculateBuildingLevelChangeGains } from './buildings';
import { canAfford, pay, refund } from './costFuncs';
import { calculateCountryStats } from './countryStats';
import {
  calculateCasusBelliCost,
  canTransferProvinceTo,
  getMaxPuppetCount,
  getPeaceTimeoutDevastationPenalty,
} from './diplomacy';
import { angleDifference, findLineIntersectPoint } from './geometry';
import { calculateBuySellMarketPrice, calculateLoanResults, canPrintMoney } from './money';
import { getTickTimeForSpeed, monthsToTicks, yearsToTicks } from './time';
import { deepEqualsJsonValue } from './values';

it('converts time, rounding only once', () => {
  // Three months give 4628 ticks, whereas three times the rounded 1542 would give 4626. The
  // fraction must survive until the final rounding.
  expect([0.5, 1, 3, 4].map(monthsToTicks)).toEqual([771, 1542, 4628, 6171]);
  expect([0.5, 2].map(yearsToTicks)).toEqual([9385, 37542]);
  // Speeds outside 1 to 5 fall back to 100, the same as speed 2.
  expect([0, 1, 2, 3, 4, 5, 7].map(getTickTimeForSpeed)).toEqual([100, 200, 100, 50, 10, 5, 100]);
});

describe('money', () => {
  it.each([
    [1000, 1, { loanAmount: 12_000, paymentPerResupplyTick: 12, resupplyTicksLeft: 1300 }],
    [1000, 0.5, { paymentPerResupplyTick: 22 }],
    [0, 1, { loanAmount: 0, resupplyTicksLeft: 0 }],
  ])('is lent on an income of %d with market access %d', (grossIncome, marketAccess, terms) => {
    expect(calculateLoanResults({ grossIncome, marketAccess, loanInterestRate: 0.05 })).toMatchObject(terms);
  });

  // At full access and no pressure, buying costs 10% more than 10,000 and selling brings 10% less.
  // Positive pressure raises both prices and negative pressure lowers them, but even -50 leaves
  // 110 and 90 rather than zero or less. Half the access widens the margin to 35% each way.
  it.each([
    [1, 0, 11_000, 9000],
    [1, 1, 14_848, 12_149],
    [1, -1, 7700, 6300],
    [1, -50, 110, 90],
    [0.5, 0, 13_500, 6500],
  ])(
    'buys supplies with access %d under pressure %d for %d, and sells them for %d',
    (marketAccess, supplies, ...prices) => {
      const price = (isBuying: boolean) =>
        calculateBuySellMarketPrice({ marketAccess }, 'supplies', { supplies }, isBuying);
      expect([price(true), price(false)]).toEqual(prices);
    },
  );

  it('is printed only up to a limit of devastation', () => {
    // The limit itself still allows printing, and an unknown average counts as a refusal.
    expect([0, 0.471, 0.4711, undefined].map((average) => canPrintMoney({}, average))).toEqual([
      true,
      true,
      false,
      false,
    ]);
  });

  it('comes back in part from a cancelled order, while men and nuclear fuel come back whole', () => {
    const { game, a } = createTestWorld();
    const item = {
      cost: 1000,
      manpowerCost: 600,
      supplyCost: 100,
      costConstruction: 8,
      nuclearFuelCost: 1,
      resourceCosts: { ore: 10 },
    };
    // Every stock matches its cost exactly except ore, which is one short, so ore alone decides
    // the first check.
    Object.assign(a, { money: 1000, supplies: 100, construction: 8, nuclearFuel: 1, modResources: { ore: 9 } });
    const { manpower } = a;
    expect(canAfford(a, item)).toBe(false);
    a.modResources.ore = 10;
    expect(canAfford(a, item)).toBe(true);

    pay(game, a, item);
    expect(a.manpower).toBeCloseTo(manpower - 600);
    // Paying emptied the stocks, so what they hold now is the refund: a quarter of money,
    // supplies, construction and ore. The nuclear fuel and the 600 men ignore the fraction.
    refund(game, a, item, 0.25);
    expect([a.money, a.supplies, a.construction, a.nuclearFuel, a.modResources.ore]).toEqual([250, 25, 2, 1, 2.5]);
    expect(a.manpower).toBeCloseTo(manpower);
  });
});

describe('diplomacy', () => {
  // Tension 0.5 leaves 55% of both cost and time. A straight fall would reach 1100 and 1000 at
  // tension 1, but 1250 and 2500 are expected, so the fall stops earlier. For a democracy both are
  // twice as high there.
  it.each([
    [ideologies.Authoritarian, 0, 11_000, 10_000],
    [ideologies.Authoritarian, 0.5, 6050, 5500],
    [ideologies.Authoritarian, 1, 1250, 2500],
    [ideologies.Democratic, 1, 2500, 5000],
  ])('prices a conquest for ideology %d at tension %d', (ideology, tension, cost, timeToBuild) => {
    expect(calculateCasusBelliCost({ grossIncome: 1000, ideology }, tension, 0)).toEqual({ cost, timeToBuild });
  });

  it('remembers a peace signed at tick 0, for a year', () => {
    // Tick 0 is a valid date of peace, and only null means that there was none; a check for a
    // falsy value would mix them up. The penalty of 0.3 is gone after 18,771 ticks, one year.
    expect([0, 18_771].map((tick) => getPeaceTimeoutDevastationPenalty(0, tick))).toEqual([0.3, 0]);
    expect(getPeaceTimeoutDevastationPenalty(null, 0)).toBe(0);
  });

  it('counts the land of puppets towards the limit of puppets', () => {
    const { a } = createTestWorld({ puppets: [{ masterCountryId: 101, puppetCountryId: 102 }] });
    // Five provinces allow one puppet, and a single province held by a puppet is enough to raise
    // that to two.
    expect([a, { provinceCount: 5 }, { provinceCount: 5, puppetProvinceCount: 1 }].map(getMaxPuppetCount)).toEqual([
      3, 1, 2,
    ]);
  });

  it("lets a country give away neither its own cores nor, to a bystander, an enemy's", () => {
    const { game, a, b, c, at } = createTestWorld({ wars: [{ attackingCountryId: 101, defendingCountryId: 102 }] });
    // Country a now holds land of its enemy b, while c is not yet at war with b.
    game.changeProvinceOwner(at(2, 0), a);
    expect([at(0, 0), at(2, 0)].map((province) => canTransferProvinceTo(province, a, c))).toEqual([false, false]);
    // Nothing changes but c's war against b, so that war is what makes the transfer possible.
    game.diplomacyProcessor.addNewWar({ attackingCountryId: c.id, defendingCountryId: b.id });
    expect(canTransferProvinceTo(at(2, 0), a, c)).toBe(true);
  });
});

it('previews less from a factory on foreign, damaged land', () => {
  const { b, at } = createTestWorld();
  // On b's own, undamaged land the lab gives its full values, the base for the second case. There,
  // foreign ownership and devastation together leave 30% of the science and 45% of the upkeep.
  expect(calculateBuildingLevelChangeGains(b, at(2, 0), 'researchLab', 0, 1)).toEqual({ science: 100, upkeep: -10 });
  at(0, 0).addDevastation(0.5);
  expect(calculateBuildingLevelChangeGains(b, at(0, 0), 'researchLab', 0, 1)).toEqual({ science: 30, upkeep: -4.5 });
});

it('rates a country without land or units without dividing by zero', () => {
  const country = createTestWorld().game.addNewCountry({ name: 'Nowhere' });
  // A nonzero gain over zero units would divide to Infinity, which the expected 1 rules out.
  country.previousResourceGainLoss.supplies.total = 5;
  expect(calculateCountryStats(country)).toMatchObject({
    supplyGain: 1,
    supplyAmount: 0,
    moneyGain: 0,
    targetLandTroops: 0,
  });
});

it('tells crossing, parallel and missing segments apart, and measures angles the short way', () => {
  // Touching at an endpoint counts as crossing.
  expect(findLineIntersectPoint([0, 0], [2, 2], [2, 2], [4, 0])).toEqual({ x: 2, y: 2 });
  expect(findLineIntersectPoint([0, 0], [2, 0], [0, 1], [2, 1])).toBeNull();
  // Null means parallel, while false means that the lines meet outside the segments: here at (3,
  // 3), beyond the end of the first.
  expect(findLineIntersectPoint([0, 0], [1, 1], [3, 0], [3, 9])).toBe(false);
  // Plain subtraction gives a distance of 6; going across the ±π seam gives about 0.283.
  expect(angleDifference(3, -3)).toBeCloseTo(2 * Math.PI - 6);
});

it('compares JSON values by structure', () => {
  expect(deepEqualsJsonValue({ a: [1], b: null }, { b: null, a: [1] })).toBe(true);
  // Both objects have one key and reading either key gives undefined, so the names of the keys
  // have to be compared too.
  expect(deepEqualsJsonValue({ a: undefined }, { b: undefined })).toBe(false);
  // Neither has any keys, so only the check for an array tells them apart.
  expect(deepEqualsJsonValue([], {})).toBe(false);
});
