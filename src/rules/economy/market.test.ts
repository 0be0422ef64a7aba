/*
 * Checks trade, market access, loans, money printing, mobilisation and ideology reform on a small
 * test world. Most cases overwrite a country's figures, send orders or call the resources
 * processor directly, and compare the result with sums worked out by hand. Market pressure belongs
 * to the processor and not to a country, so one country's trade changes the next one's price.
 */
import { describe, expect, it, vi } from 'vitest';
import { createTestWorld, runTicks } from '@/simulation/testing/testWorld';
import { approach, give } from '../testing/orders';

describe('the market', () => {
  it('moves one world price with every trade and refuses what a country cannot cover', () => {
    const { game, a, d } = createTestWorld();
    Object.assign(a, { money: 11000, construction: 0 });
    Object.assign(d, { money: 20000, construction: 0, supplies: 700 });
    give(a, 'BUY_CONSTRUCTION_SUPPLIES');
    for (let i = 0; i < 2; i++) {
      give(d, 'BUY_CONSTRUCTION_SUPPLIES');
      give(d, 'BUY_MILITARY_SUPPLIES');
    }
    // The first lot costs exactly the 11000 that a holds, which is enough. It adds 300 × 0.0004 =
    // 0.12 pressure, so d pays 10000 × exp(0.3 × 0.12) × 1.1 = 11403. The 8597 left to d covers no
    // further lot of either kind.
    expect([a.money, a.construction, d.money, d.construction]).toEqual([0, 300, 20000 - 11403, 300]);

    give(d, 'SELL_MILITARY_SUPPLIES');
    give(d, 'SELL_MILITARY_SUPPLIES');
    expect([d.money, d.supplies]).toEqual([20000 - 11403 + 9000, 0]);
    // Refused orders leave no pressure: two lots bought make 0.24 and one lot of 700 sold makes
    // -0.28, and the tick then moves both 0.001 towards 0.
    runTicks(game, 1);
    expect(game.resourcesProcessor.buySellMarketPressure).toEqual({
      construction: expect.closeTo(0.239, 5),
      supplies: expect.closeTo(-0.279, 5),
    });
  });

  // At no pressure and full access, a lot of supplies costs 11000 and lifts the price to 10876, of
  // which a seller gets 90 %, or 9789. The money check also fails if the orders were all refused,
  // since the balance would then still be 1e6.
  it.each([0, 8, -8, -40])('never pays for trading to and fro, under the pressure of %d lots', (lots) => {
    const { game, d } = createTestWorld();
    for (const marketAccess of [0.8, 1, 1.3]) {
      for (const [amount, lot, buy, sell] of [
        [700, 'supplies', 'BUY_MILITARY_SUPPLIES', 'SELL_MILITARY_SUPPLIES'],
        [300, 'construction', 'BUY_CONSTRUCTION_SUPPLIES', 'SELL_CONSTRUCTION_SUPPLIES'],
      ] as const) {
        for (const orders of [
          [buy, sell],
          [sell, buy],
          [buy, buy, buy, sell, sell, sell],
        ]) {
          // One lot in stock lets the sequence that sells first go through.
          Object.assign(d, { marketAccess, money: 1e6, [lot]: amount });
          game.resourcesProcessor.buySellMarketPressure = {};
          game.resourcesProcessor.incrementBuySellMarketPressure(lot, amount * Math.abs(lots), lots > 0);
          for (const order of orders) give(d, order);
          expect([d[lot], d.money < 1e6]).toEqual([amount, true]);
        }
      }
    }
  });

  it('closes to a country by the share of world income that embargoes it', () => {
    const { game, a, b, c, d } = createTestWorld();
    // Without this tick the incomes are still 0, and market access is not recalculated for a
    // country without income.
    runTicks(game, 1);
    approach(a, 'DECLARE_EMBARGO', d);
    // The rest of the world earns 3 × 263 = 789, and 526 of it stays open to d.
    expect(d.marketAccess).toBeCloseTo(2 / 3);
    expect([a.grossIncome, b.grossIncome, c.grossIncome]).toEqual([263, 263, 263]);
    game.diplomacyProcessor.removeEmbargo(a, d);
    expect(d.marketAccess).toBe(1);
  });

  it('counts the income of a country that has returned since the last resource tick', () => {
    const { game, a, b, c, d } = createTestWorld();
    runTicks(game, 1);
    approach(a, 'DECLARE_WAR', d);
    d.grossIncome = 1000;
    game.destroyCountry(d);
    runTicks(game, 72);
    game.restoreCountry(d);
    const others = b.grossIncome + c.grossIncome;
    // The income of d counts both in the rest of the world and in the closed part. A world total
    // kept from a tick without d would lack the 1000 in the divisor.
    expect(a.marketAccess).toBeCloseTo(others / (others + 1000));
  });
});

describe('loans and the printing press', () => {
  it('lend twelve incomes to a country that can pay, up to the limit, until the last instalment', () => {
    const { game, d } = createTestWorld();
    Object.assign(d, { money: 0, grossIncome: 1000, netIncome: 12, maxLoanCount: 1 });
    give(d, 'TAKE_LOAN');
    // The instalment is 12, and net income must exceed it, not just equal it.
    expect(d.loans).toEqual([]);
    d.netIncome = 13;
    give(d, 'TAKE_LOAN');
    give(d, 'TAKE_LOAN');
    expect(d.money).toBe(12000);
    expect(d.loans).toEqual([{ loanAmount: 12000, paymentPerResupplyTick: 12, resupplyTicksLeft: 1300 }]);

    for (let i = 0; i < 1300; i++) game.resourcesProcessor.processCountryLoanPayments(d);
    // The loss is that of the last instalment alone, not a sum over all 1300.
    expect([d.loans, d.previousResourceGainLoss.money.lossFromLoanPayments]).toEqual([[], -12]);
  });

  it('print only with an income, and only until the land is half ruined', () => {
    const { d, at } = createTestWorld();
    d.money = 0;
    give(d, 'PRINT_MONEY');
    d.grossIncome = 100;
    for (let i = 0; i < 20; i++) give(d, 'PRINT_MONEY');
    // Each printing adds 0.03 devastation and is allowed up to an average of 0.471. The sixteenth
    // starts from 0.45 and passes; the seventeenth would start from 0.48.
    expect(d.money).toBe(16 * 1800);
    expect(at(1, 4).devastation).toBeCloseTo(0.48);
  });
});

describe('mobilisation', () => {
  it('devastates by the steps raised, and is lowered for nothing', () => {
    const { d, at } = createTestWorld();
    // Index 7 lies outside the table and is ignored, and the step down to 1 leaves the devastation
    // of the rise in place.
    for (const mobilisationSpeedIndex of [6, 7, 1]) give(d, 'SET_MOBILISATION_SPEED', { mobilisationSpeedIndex });
    expect([d.mobilisationSpeedIndex, at(1, 4).devastation]).toEqual([1, expect.closeTo(0.2, 5)]);
  });

  it.each([
    ['total war calls up a fifth as many on occupied land', 6, 144, 0.61988],
    ['demobilising sends 1 % home everywhere', 0, -8000, 0.624],
  ])('%s', (_, speedIndex, gain, productionModifier) => {
    const { game, d, at } = createTestWorld();
    for (const province of d.provinceSet) {
      Object.assign(province, { basePopulation: 1e6, recruitablePopulation: 6e5, manpower: 4e5 });
    }
    // The province stops being a core of d, which cuts its population weight to a fifth: total war
    // then calls up 120 men in one province and 24 in the other.
    at(1, 4).coreCountryIdSet.delete(d.id);
    d.mobilisationSpeedIndex = speedIndex;
    game.resourcesProcessor.applyMobilisationAndRecalculate(d);
    expect(d.manpower).toBeCloseTo(8e5 + gain);
    expect(d.previousResourceGainLoss.manpower.gainFromMobilisation).toBeCloseTo(gain);
    expect(d.mobilisationProductionModifier).toBeCloseTo(productionModifier, 4);
  });

  it('takes men from provinces in proportion, never below 0, and refills empty ones evenly', () => {
    const { game, d, at } = createTestWorld();
    const menAfter = (change: number) => {
      game.resourcesProcessor.distributeManpowerChangeAndRecalculate(d, change);
      return [at(1, 4).manpower, at(2, 4).manpower, d.manpower];
    };
    at(1, 4).manpower = 300;
    at(2, 4).manpower = 100;
    // The calls build on one another: the second asks for more men than are left, and the third
    // finds both provinces empty.
    expect([menAfter(-200), menAfter(-999), menAfter(50)]).toEqual([
      [150, 50, 200],
      [0, 0, 0],
      [25, 25, 50],
    ]);
  });
});

describe('an ideology reform', () => {
  it('is charged at every step, hurried by misery and neighbours, and ends in the new ideology', () => {
    const { game, a, b, d } = createTestWorld();
    // Fixed devastation and distances make the bonuses independent of the test map; only b and d
    // count as near.
    vi.spyOn(game.globalAi, 'getCountryAverageDevastation').mockReturnValue(0.25);
    vi.spyOn(game.globalAi, 'getCountryDistance').mockImplementation((_, id) => (id === b.id || id === d.id ? 0 : 100));
    Object.assign(a, { money: 1000, grossIncome: 1000 });
    a.ideologyReform = {
      targetIdeology: b.ideology,
      ticksElapsed: 0,
      totalTicks: 288,
      speedMultiplier: 1,
      devastationBonus: 0,
      neighborBonus: 0,
      moneyCostPerTick: 0,
    };
    game.resourcesProcessor.processIdeologyReform(a);
    expect(a.ideologyReform).toMatchObject({ neighborBonus: 0.75, ticksElapsed: 144, moneyCostPerTick: 150 });
    game.resourcesProcessor.processIdeologyReform(a);
    // The second step completes the 288 ticks, and two charges of 150 leave 700.
    expect([a.ideologyReform, a.ideology, a.money]).toEqual([null, b.ideology, 700]);
  });
});
