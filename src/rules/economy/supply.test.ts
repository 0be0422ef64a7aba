/*
 * Checks supply scores and reinforcement with exact numbers in a small test world, whose provinces
 * are picked by coordinates. The score tests change alliances, owners, straits or warships and
 * calculate again; the reinforcement tests empty some units, run one refill and compare what
 * arrived with the records of the country and the province.
 */
import { describe, expect, it } from 'vitest';
import type { GameProcessor } from '@/simulation/GameProcessor';
import type { Province } from '@/simulation/provinces/Province';
import { addBuilding, recruit, startWar } from '@/simulation/testing/testForces';
import { createTestWorld, listen, present } from '@/simulation/testing/testWorld';

/**
 * More than a read: each call recalculates the whole world, which also repairs devastation and can
 * announce blockades.
 */
function scoreOf(province: Province): number {
  province.gameProcessor.resourcesProcessor.calculateProvinceResupplyScores();
  return province.totalResupplyScore;
}

/**
 * The scores come first because the refill divides `totalResupplyScore` and lowers it.
 */
function reinforce(game: GameProcessor): void {
  game.resourcesProcessor.calculateProvinceResupplyScores();
  game.resourcesProcessor.calculateAndApplyUnitReinforcement();
}

describe('supply scores', () => {
  it('gather two steps of own and allied land', () => {
    const { game, a, b, at } = createTestWorld();
    addBuilding(at(2, 0), 'supplyHub');
    expect(scoreOf(at(0, 0))).toBe(5);
    game.diplomacyProcessor.addNewAlliance(a, b);
    // The hub's province is worth 21 and counts for its neighbour only while the two owners are
    // allied.
    expect(scoreOf(at(0, 0))).toBe(5 + 21);
    game.diplomacyProcessor.removeAlliance(a, b);
    expect(scoreOf(at(0, 0))).toBe(5);
  });

  it('follow a conquest two steps away, on both sides of the new border', () => {
    const { game, a, at } = createTestWorld();
    addBuilding(at(2, 0), 'supplyHub');
    const scores = () => [scoreOf(at(0, 0)), scoreOf(at(3, 1))];
    // The defaults of 0 are there for the type checker; `scores` returns two numbers.
    const [winner = 0, loser = 0] = scores();
    game.changeProvinceOwner(at(2, 0), a);
    // Both provinces have the hub within reach, so the conquest moves the same 21 from one side to
    // the other.
    expect(scores()).toEqual([winner + 21, loser - 21]);
  });

  it('are the same while a mod may add straits anywhere', () => {
    const { game, at } = createTestWorld();
    addBuilding(at(0, 2), 'supplyHub');
    // The flag alone must not lengthen the reach: the hub at (0, 2) still adds nothing.
    for (const province of game.PROVINCES) province.hasStraits = true;
    expect(scoreOf(at(1, 0))).toBe(5);
  });

  it('reach three steps across a strait until an enemy ship lies in it', () => {
    const { game, b, c, d, at } = createTestWorld();
    game.diplomacyProcessor.addNewAlliance(b, c);
    // The ship lies in the strait from the start, but the 5.5 from the far side is lost only once
    // its owner is at war.
    recruit(d, 'warship', at(4, 1));
    expect(scoreOf(at(5, 1))).toBe(6 + 5.5);
    startWar(d, c);
    expect(scoreOf(at(5, 1))).toBe(6);
  });

  it('announce a blockade once when it begins and once when it ends', () => {
    const { game, a, d, at } = createTestWorld();
    const changes = listen(game, 'onPortBlockadeChanged');
    addBuilding(at(1, 4), 'port', 2);
    recruit(a, 'warship', present(at(1, 4).portWaterProvince));
    expect(scoreOf(at(1, 4))).toBe(42);
    startWar(a, d);
    // Calculated twice on purpose: the second run finds the port still blockaded and must not
    // announce it again. The 40 that are missing are the share of the two port levels.
    expect([scoreOf(at(1, 4)), scoreOf(at(1, 4))]).toEqual([2, 2]);
    game.diplomacyProcessor.signPeace(a, d);
    expect(scoreOf(at(1, 4))).toBe(42);
    expect(changes.map(({ isBlockaded }) => isBlockaded)).toEqual([true, false]);
  });
});

describe('reinforcement', () => {
  it('splits a province between its land units by need, while aircraft and docked ships draw on their own', () => {
    const { game, d, at } = createTestWorld();
    addBuilding(at(1, 4), 'airport');
    addBuilding(at(2, 4), 'port');
    // Brings this province's own score to 0, so its port adds nothing to the score of (1, 4).
    at(2, 4).devastation = 1;
    const units = [
      recruit(d, 'infantry', at(1, 4)),
      recruit(d, 'tank', at(1, 4)),
      recruit(d, 'fighter', at(1, 4)),
      recruit(d, 'warship', at(2, 4)),
      recruit(d, 'warship', at(3, 3)),
    ];
    for (const unit of units) unit.supply = 0;
    reinforce(game);
    // The land units need 3.75 and 9.75 from a score of 1, hence 3.75 / 13.5 = 5/18 and 9.75 /
    // 13.5 = 13/18. The fighter still gets a full 1 from the same province.
    expect(units.map((unit) => unit.supply)).toEqual(
      [5 / 18, 13 / 18, 1, 0.375, 0].map((supply) => expect.closeTo(supply, 5)),
    );
    expect(at(1, 4)).toMatchObject({
      totalResupplyScore: expect.closeTo(0, 5),
      lastTotalResupplyScore: 1,
      totalResupplyDemand: 13.5,
    });
  });

  // A worn infantry division asks for 3.75 supplies and 400 men, who cost 40 money.
  it.each([
    ['plenty', {}, [3.75, 400, 1]],
    ['half the supplies', { supplies: 1.875 }, [1.875, 400, 0.5]],
    ['a quarter of the men', { manpower: 100 }, [3.75, 100, 0.25]],
    ['half the money', { money: 20 }, [3.75, 200, 0.5]],
    ['debts', { money: -500 }, [3.75, 0, 0]],
  ])('is capped by the stockpiles: %s', (_, stocks, [supply = 0, men = 0, proportion]) => {
    const { game, d, at } = createTestWorld();
    // The hub lifts the province's score above the 3.75 asked for, which leaves the stockpiles as
    // the only limit.
    addBuilding(at(1, 4), 'supplyHub');
    const unit = Object.assign(recruit(d, 'infantry', at(1, 4)), { supply: 0, manpower: 0 });
    Object.assign(d, stocks);
    reinforce(game);
    // With debts the money share is clamped to 0, so no men arrive while supply still does, and
    // the proportion falls to 0.
    expect([unit.supply, unit.manpower, unit.proportionResuppliedLastTick]).toEqual([supply, men, proportion]);
    expect(d.previousResourceGainLoss.money.lossFromTroopReinforcement).toBeCloseTo(-men / 10);
    expect(d.previousResourceGainLoss.manpower.lossFromTroopReinforcement).toBeCloseTo(-men);
  });

  it('goes on beside a unit type that needs no men and an aircraft without an airfield', () => {
    const { game, d, at } = createTestWorld();
    // Dividing by this 0 could spoil the money sum that all units of the country share, and then
    // the infantry would not get its 400 men.
    present(d.buildableItems.find(({ value }) => value === 'tank')).manpowerCost = 0;
    recruit(d, 'tank', at(1, 4));
    const fighter = recruit(d, 'fighter', at(1, 4));
    const infantry = Object.assign(recruit(d, 'infantry', at(1, 4)), { manpower: 0 });
    reinforce(game);
    expect([infantry.manpower, fighter.proportionResuppliedLastTick]).toEqual([400, 0]);
  });
});
