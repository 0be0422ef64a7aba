/*
 * Checks the money formulas on bare figures, without a world, and then follows one order through
 * payment and refund on a test country. The tables cover the edges: no income, access above 1,
 * very low pressure and the exact printing limit.
 */
import { describe, expect, it } from 'vitest';
import { createTestWorld } from '@/simulation/testing/testWorld';
import { canAfford, pay, refund } from './costs';
import { calculateBuySellMarketPrice, calculateLoanResults, canPrintMoney } from './money';

describe('money', () => {
  // Repaying 12,000 over 1300 instalments takes about 9.2 each, and interest brings that to 12.
  // Access of 0.5 raises the interest, while access of 1.5 earns no discount.
  it.each([
    [1000, 1, { loanAmount: 12_000, paymentPerResupplyTick: 12, resupplyTicksLeft: 1300 }],
    [1000, 0.5, { paymentPerResupplyTick: 22 }],
    [1000, 1.5, { paymentPerResupplyTick: 12 }],
    [0, 1, { loanAmount: 0, resupplyTicksLeft: 0 }],
  ])('is lent on an income of %d with market access %d', (grossIncome, marketAccess, terms) => {
    expect(calculateLoanResults({ grossIncome, marketAccess, loanInterestRate: 0.05 })).toMatchObject(terms);
  });

  // The base price is 10,000. Pressure 1 multiplies it by exp(0.3), and pressure -50 runs into the
  // floor of 100. Access of 0.5 widens the spread from 0.1 to 0.35.
  it.each([
    [1, 0, 11_000, 9000],
    [1, 1, 14_848, 12_149],
    [1, -1, 8149, 6667],
    [1, -50, 110, 90],
    [0.5, 0, 13_500, 6500],
    [1.5, 0, 11_000, 9000],
  ])(
    'buys supplies with access %d under pressure %d for %d, and sells them for %d',
    (marketAccess, supplies, ...prices) => {
      const price = (isBuying: boolean) =>
        calculateBuySellMarketPrice({ marketAccess }, 'supplies', { supplies }, isBuying);
      expect([price(true), price(false)]).toEqual(prices);
    },
  );

  it('is printed only up to a limit of devastation', () => {
    // The limit itself is allowed, and an unknown average counts as a refusal.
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
    Object.assign(a, { money: 1000, supplies: 100, construction: 8, nuclearFuel: 1, modResources: { ore: 9 } });
    const { manpower } = a;
    // One unit of ore too few is enough to refuse the whole item.
    expect(canAfford(a, item)).toBe(false);
    a.modResources.ore = 10;
    expect(canAfford(a, item)).toBe(true);

    pay(game, a, item);
    expect(a.manpower).toBeCloseTo(manpower - 600);
    refund(game, a, item, 0.25);
    // Paying used up these stocks entirely, so what is here is the refund alone: a quarter of
    // each, except the fuel.
    expect([a.money, a.supplies, a.construction, a.nuclearFuel, a.modResources.ore]).toEqual([250, 25, 2, 1, 2.5]);
    expect(a.manpower).toBeCloseTo(manpower);
  });
});
