/*
 * Plays a small test world up to a resource tick and compares what a country gained with figures
 * worked out by hand. The table cases each change one condition of the same bare country and check
 * the stockpiles as well as the breakdown, so an amount that is charged but not booked fails. The
 * remaining tests cover what one tick's totals cannot show: the build preview, repairs, gross
 * income and military pressure. Some of those call the processor directly and so skip the rest of
 * the tick.
 */
import { afterEach, describe, expect, it } from 'vitest';
import type { Country } from '@/simulation/countries/Country';
import type { GameProcessor } from '@/simulation/GameProcessor';
import { DIFFICULTY } from '@/simulation/kinds';
import { calculateBuildingLevelChangeGains, getBuildingItems } from '@/simulation/provinces/buildings';
import { addBuilding, recruit, startWar } from '@/simulation/testing/testForces';
import { createTestWorld, present, runTicks, type TestWorld } from '@/simulation/testing/testWorld';
import { techTree } from '../technology/techTree';

/**
 * Gives the order of the four expected numbers in each case below.
 */
const STOCKS = ['money', 'supplies', 'construction', 'science'] as const;

/** Runs up to and including the next resource tick. */
function runResourceTick(game: GameProcessor): void {
  // Ticks before it tests, so a call made right on a multiple of 72 still goes on to the next
  // pay-out. The 72 has to agree with the configured resupply interval.
  do runTicks(game, 1);
  while (game.gameTickCounter % 72 !== 0);
}

/**
 * The port and its infantry together cost 20 money, which turns the bare 221 into 201.
 */
function garrisonPort({ d, at }: TestWorld): void {
  addBuilding(at(1, 4), 'port');
  recruit(d, 'infantry', at(1, 4)).supply = 250;
}

function exportGoods({ at }: TestWorld): void {
  addBuilding(at(1, 4), 'city');
  addBuilding(at(1, 4), 'goodsFactory', 4);
}

// The difficulty factors are read from the module-wide gameConfig, not from the world, so a level
// set by one test would otherwise last into the next.
afterEach(() => createTestWorld().game.applyDifficulty());

describe('one resource tick', () => {
  // Dunmore has two provinces and three million people. Bare, it earns 200 + 2 x 5 money and sells 0.5 goods at 22.
  const cases: [string, (world: TestWorld) => unknown, number[]][] = [
    ['core land', () => {}, [221, 5.2, 3.1, 1050]],
    ['occupied land yields 60 %', ({ d, at }) => at(1, 4).coreCountryIdSet.delete(d.id), [216.8, 5.16, 3.08, 1040]],
    ['4 ^ 1.1 + 0.5 goods are sold, less 40 upkeep', exportGoods, [287.085, 5.2, 3.1, 1050]],
    [
      'only the goods beyond the demand of 4 depend on market access',
      (world) => {
        exportGoods(world);
        // About 5.095 goods are sold. The 1.095 beyond the demand of 4 bring 24.085 at full access
        // and half of that here, so 287.085 falls by 12.043.
        world.d.marketAccess = 0.5;
      },
      [275.043, 5.2, 3.1, 1050],
    ],
    [
      'devastation halves output, eases upkeep and is repaired for construction',
      ({ at }) => {
        // A first level makes 1.5 supplies, halved here to 0.75. The province's own 0.1 is halved
        // too, which gives 5.2 - 0.05 + 0.75 = 5.9.
        addBuilding(at(1, 4), 'suppliesFactory');
        at(1, 4).devastation = 0.5;
      },
      [208.25, 5.9, 2.575, 1037.5],
    ],
    [
      'full mobilisation halves what provinces yield',
      ({ d }) => (d.mobilisationProductionModifier = 0.5),
      [210.5, 5.1, 3.05, 1025],
    ],
    [
      'a loan',
      ({ d }) => d.loans.push({ paymentPerResupplyTick: 12, resupplyTicksLeft: 5, loanAmount: 12000 }),
      [209, 5.2, 3.1, 1050],
    ],
    ['a puppet pays tribute', ({ game, a, d }) => game.diplomacyProcessor.addPuppet(a, d), [198.9, 4.16, 2.48, 1050]],
    [
      'a master receives it in the same tick',
      ({ game, a, d }) => game.diplomacyProcessor.addPuppet(d, a),
      [221 + 26.3, 5.2 + 1.12, 3.1 + 0.66, 1050],
    ],
    ['a garrison draws its 3.75 supplies through the port', garrisonPort, [201, 1.45, 3.1, 1050]],
    [
      'a blockade leaves it the score of two bare provinces',
      (world) => {
        garrisonPort(world);
        startWar(world.a, world.d);
        // The warship has to lie in the port's own water province. The garrison then draws 2
        // supplies in place of 3.75, which leaves 3.2.
        recruit(world.a, 'warship', present(world.at(1, 4).portWaterProvince));
      },
      [201, 3.2, 3.1, 1050],
    ],
    ['a ship in port costs half', ({ d, at }) => recruit(d, 'warship', at(1, 4)), [213.5, 5.2, 3.1, 1050]],
    [
      'a building of a mod that is gone costs nothing',
      ({ at }) => at(1, 4).addBuilding('zeppelinMast'),
      [221, 5.2, 3.1, 1050],
    ],
    [
      'a computer player on the hardest level',
      ({ game }) => game.applyDifficulty(DIFFICULTY.EXTREME),
      [254.15, 5.98, 3.1, 1312.5],
    ],
    [
      'a human on the hardest level',
      ({ game, d }) => {
        game.applyDifficulty(DIFFICULTY.EXTREME);
        // The flag is read when the totals are added up, so the factors in force leave this
        // country at the plain 221.
        d.isHuman = true;
      },
      [221, 5.2, 3.1, 1050],
    ],
  ];

  it.each(cases)('%s', (_, arrange, expected) => {
    const world = createTestWorld();
    const { game, d } = world;
    arrange(world);
    // Taken after the case is arranged, so whatever the setup itself does to the stockpiles does
    // not count.
    const before = STOCKS.map((stock) => d[stock]);
    runResourceTick(game);
    const closeToExpected = expected.map((amount) => expect.closeTo(amount, 2));
    // The stockpiles must move by the same amounts that the breakdown reports in the next check.
    expect(STOCKS.map((stock, index) => d[stock] - before[index]!)).toEqual(closeToExpected);
    expect(STOCKS.map((stock) => d.previousResourceGainLoss[stock].total)).toEqual(closeToExpected);
  });

  it('leaves difficulty out of the gross income, and stocks the base gain of goods', () => {
    const { game, d } = createTestWorld();
    game.applyDifficulty(DIFFICULTY.EXTREME);
    runResourceTick(game);
    // With the computer player's factor the first figure would be 254.15, as in the table above.
    expect([d.grossIncome, d.goodsInternalConsumption, d.goods]).toEqual([221, 0.5, 1.5]);
  });

  it('notices new buildings, technologies and owners', () => {
    const { game, a, d, at } = createTestWorld();
    // Each call plays a whole tick, so every figure below comes from a fresh calculation.
    const factoryOutputOf = (country: Country) => {
      runResourceTick(game);
      return country.previousResourceGainLoss.supplies.gainFromBuildings;
    };
    expect(factoryOutputOf(d)).toBe(0);
    addBuilding(at(1, 4), 'suppliesFactory');
    expect(factoryOutputOf(d)).toBeCloseTo(1.5);
    game.techProcessor.applyTechToCountry(d, techTree.get(801));
    expect(factoryOutputOf(d)).toBeCloseTo(1.56);
    game.changeProvinceOwner(at(1, 4), a);
    // The 0.6 is for land that is not core to its new owner. The four per cent from the old
    // owner's technology must be gone.
    expect(factoryOutputOf(a)).toBeCloseTo(1.5 * 0.95 * 0.6 * 1.05);
  });

  it('books for a second level what the build preview promises', () => {
    const createIndustry = (level: number) => {
      const { game, d, at } = createTestWorld();
      // Factors other than 1 make the test fail if the preview leaves one of them out.
      Object.assign(d, { marketAccess: 0.5, mobilisationProductionModifier: 0.7 });
      at(1, 4).coreCountryIdSet.delete(d.id);
      at(1, 4).devastation = 0.5;
      for (const { value } of getBuildingItems()) addBuilding(at(1, 4), value, level);
      // Asked before the tick, because the tick repairs some of the devastation that the preview
      // reckons with.
      const promises = getBuildingItems().map(({ value }) =>
        calculateBuildingLevelChangeGains(d, at(1, 4), value, level, level + 1),
      );
      // Merging keeps one value per key, so each resource may be promised by one building alone.
      // Upkeep is shared between buildings and is therefore dropped.
      const { upkeep: _allOfThem, ...promised } = Object.assign({}, ...promises);
      runResourceTick(game);
      const booked = (resource: string) => d.previousResourceGainLoss[resource]?.gainFromBuildings ?? 0;
      return { promised, booked };
    };
    const [small, large] = [createIndustry(1), createIndustry(2)];
    const resources = Object.keys(small.promised);
    // Without a fixed count the loop below would pass on an empty list.
    expect(resources).toHaveLength(7);
    for (const resource of resources) {
      // Two worlds that differ by one level in each building show what the second level adds.
      const added = large.booked(resource) - small.booked(resource);
      expect([resource, added]).toEqual([resource, expect.closeTo(small.promised[resource], 6)]);
    }
  });

  it('repairs at half speed for a country without construction', () => {
    const { game, a, d, at } = createTestWorld();
    // Income is added before the repairs, so the debt must be deep enough to outlast one tick's
    // gain of about 3.
    d.construction = -10;
    at(1, 4).devastation = 0.5;
    at(0, 0).devastation = 0.5;
    runResourceTick(game);
    // Half of the basic step of 0.0005 is 0.00025.
    expect(at(1, 4).devastation).toBeCloseTo(0.49975, 6);
    expect(at(0, 0).devastation).toBeCloseTo(0.5 - 0.0005 * a.ideologyDevastationRecoveryModifier, 6);
  });

  it('never takes more for repairs than there is', () => {
    const { game, d, at } = createTestWorld();
    at(1, 4).devastation = 0.5;
    for (let i = 1; i < 10; i++) {
      // Stocks from 0.01 to 0.09 all lie below the 0.5 that such a repair costs in the table
      // above.
      d.construction = i / 100;
      game.resourcesProcessor.calculateProvinceResupplyScores();
      expect(d.construction).toBeGreaterThanOrEqual(0);
    }
  });

  it('builds up military pressure from a lost province, and lets it fade in peace', () => {
    const { game, a, d, at } = createTestWorld();
    recruit(d, 'infantry', at(1, 4));
    startWar(a, d);
    game.changeProvinceOwner(at(2, 4), a);
    game.resourcesProcessor.updateMilitaryPressureScore(d);
    expect(d.militaryPressureScore).toBeCloseTo(0.1 * 0.1 * 0.15, 6);
    game.diplomacyProcessor.signPeace(a, d);
    game.resourcesProcessor.updateMilitaryPressureScore(d);
    // One update in peace takes off a hundredth: 0.0015 x 0.99.
    expect(d.militaryPressureScore).toBeCloseTo(0.001485, 6);
  });
});
