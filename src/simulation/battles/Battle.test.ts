/*
 * Plays battles in a small test world, whole rounds at a time, and compares what is left of the
 * units and the factors of both sides with numbers worked out by hand. openBattle sets up the war
 * and the troops, and loadedDice replaces chance with a fixed list of draws. The expected values
 * therefore depend on the order in which a round draws: dice first, then the defenders' strikes,
 * then the attackers'. The last test checks that a battle survives being saved and rebuilt.
 */
import { describe, expect, it } from 'vitest';
import type { SeededRandom } from '../maths/random';
import { order, recruit, startWar } from '../testing/testForces';
import { createTestWorld, present } from '../testing/testWorld';
import type { Unit } from '../units/Unit';
import { createNeutralModifiers } from './modifiers';

/** Gives the listed numbers, then 0.5 for ever: a die of exactly 1. */
function loadedDice(...draws: number[]): SeededRandom {
  const random = { seed: '', drawCount: 0, quick: () => draws[random.drawCount++] ?? 0.5 };
  return random;
}

type Cell = [column: number, row: number];

/** Arland against Dunmore, whose ideologies leave attack values alone. Dunmore holds Borvia's border. */
function openBattle(attackerTypes: string[], from: Cell, defenderTypes: string[], into: Cell) {
  const world = createTestWorld();
  const { game, a, d, at } = world;
  for (const province of [at(2, 0), at(2, 2), at(5, 1)]) game.changeProvinceOwner(province, d);
  game.changeProvinceOwner(at(3, 1), a);
  startWar(a, d);
  const defenders = defenderTypes.map((type) => recruit(d, type, at(...into)));
  const attackers = attackerTypes.map((type) => recruit(a, type, at(...from)));
  // Enemies recruited into one and the same province are already fighting by now, which yields the
  // air, naval and bombing battles. Only when the two cells differ and nothing has started is a
  // land battle opened by hand.
  if (game.BATTLES.getCount() === 0) {
    game.addNewLandBattle({
      attackingUnitsIdList: attackers.map(({ id }) => id),
      defendingUnitsIdList: defenders.map(({ id }) => id),
      attackingProvinceId: at(...from).id,
      defendingProvinceId: at(...into).id,
    });
  }
  const [battle] = game.BATTLES;
  return { ...world, battle: present(battle), attackers, defenders };
}

const times = (count: number, type: string) => Array<string>(count).fill(type);

describe('one round, worked out by hand', () => {
  // In the first row 0.675 damage takes 2.7 morale from 100, 81 men from 20000 and 1.35 supplies
  // from 500. The unit's own strike costs another 0.25 supplies, which leaves 97.3, 19919 and
  // 498.4.
  type Left = [morale: number, manpower: number, supply: number];
  // A hit of 1 deals 0.5 damage; each damage costs 4 morale, 0.6 % of the men and 0.4 % of the supplies.
  // Striking costs 0.05 % of the supplies, and the attacker strikes with the strength that is left to it.
  // biome-ignore format: a table
  it.each<[string, string, Cell, string, Cell, Left, Left]>([
    // 1.35 * 0.5 = 0.675; then 0.99595 * (1 - 0.2 entrenched) * 0.5 = 0.39838
    ['land', 'infantry', [1, 0], 'infantry', [2, 0], [97.3, 19919, 498.4], [98.40648, 19952.1944, 498.95324]],
    // 1.35 * (1 - (0.3 armour - 0.03375 piercing)) * 0.5 = 0.49528125; then 1.2 * 0.9970283125 * 0.8 * 0.5
    ['land', 'tank', [1, 0], 'infantry', [2, 0], [98.018875, 19940.56625, 1296.77454], [98.08571, 19942.57117, 498.79285]],
    // 0.5; then 0.997 * 0.5
    ['air', 'fighter', [2, 1], 'fighter', [2, 1], [98, 997, 748.125], [98.006, 997.009, 748.1295]],
    // Transports cannot hit back, and take double: 2 * 2 * 0.5
    ['naval', 'warship', [1, 3], 'infantry', [1, 3], [100, 100, 49.975], [92, 19760, 495.75]],
    // 1.6 * 0.5 = 0.8; then 0.2 * 0.9952 * 1.2 for combined arms * 0.8 * 0.5 = 0.0955392
    ['bombing', 'bomber', [2, 0], 'antiAir', [2, 0], [96.8, 995.2, 846.855], [99.61784, 19988.5353, 799.29427]],
  ])('%s: %s from %j against %s', (type, attackerType, from, defenderType, into, attackerLeft, defenderLeft) => {
    const { battle, attackers, defenders } = openBattle([attackerType], from, [defenderType], into);
    // This is the 0.8 in the attackers' strikes of the land and bombing rows. The air row has no
    // such factor, although its defender is given the same value.
    for (const unit of defenders) unit.entrenchment = 0.2;
    const random = loadedDice();
    battle.onBattleTick(random);

    const left = ({ morale, manpower, supply }: Unit) => [morale, manpower, supply];
    expect(battle.getBattleType()).toBe(type);
    expect([...attackers, ...defenders].flatMap(left)).toEqual(
      [...attackerLeft, ...defenderLeft].map((value) => expect.closeTo(value, 2)),
    );
    // Two draws for the dice and one for the strike of each unit. An extra draw would shift the
    // results of everything that shares the generator.
    expect(random.drawCount).toBe(4);
  });
});

describe('the factors of the two sides', () => {
  // Factors that a test does not list are expected to be neutral, so one that applies where it
  // should not fails the test as well.
  const closeTo = (factors: object) =>
    Object.fromEntries(
      Object.entries({ ...createNeutralModifiers(), ...factors }).map(([key, value]) => [
        key,
        expect.closeTo(value, 5),
      ]),
    );

  it('of a crowded attack on a mountain fort', () => {
    const { battle, at } = openBattle([...times(4, 'infantry'), 'tank'], [1, 2], ['infantry'], [2, 2]);
    at(2, 2).buildings.fort = 2;
    battle.onBattleTick(loadedDice(0, 0.9));
    // The draws 0 and 0.9 give dice of 0.75 and 0.75 + 0.9 * 0.5 = 1.2. Two fort levels give 0.85
    // * 0.85 = 0.7225, and 1.1236 is 1.06 squared: the crowd strikes more weakly and is hit harder
    // by the same factor.
    expect(battle.attackerSideModifiers).toEqual(
      closeTo({ diceRoll: 0.75, fort: 0.7225, terrain: 0.5, overcrowding: 1 / 1.1236, combinedArms: 1.2 }),
    );
    expect(battle.defenderSideModifiers).toEqual(
      closeTo({ diceRoll: 1.2, defenderAdvantage: 1.35, targetOvercrowding: 1.1236 }),
    );
  });

  it('of a landing under the guns of a warship', () => {
    const { battle, a, at } = openBattle(times(2, 'infantry'), [1, 3], ['infantry'], [1, 4]);
    // The warship arrives after the battle has opened and still counts, because each round counts
    // the supporting ships anew.
    recruit(a, 'warship', at(1, 3));
    battle.onBattleTick(loadedDice());
    expect(battle.attackerSideModifiers).toEqual(closeTo({ shoreBombardment: 1.175, combinedArms: 1.2 }));
    expect(battle.defenderSideModifiers).toEqual(closeTo({ defenderAdvantage: 1.35, navalInvasion: 2.5 }));
  });

  it('of a strait whose defenders are also attacked from behind', () => {
    const { game, battle, a, at } = openBattle(['infantry'], [3, 1], ['infantry'], [5, 1]);
    game.changeProvinceOwner(at(6, 1), a);
    // The second attack has to be under way before the round is fought, since the round itself
    // works out the factors. Two battles halve the defenders' strength.
    order(recruit(a, 'infantry', at(6, 1)), at(5, 1));
    game.updateUnitMovement();
    battle.onBattleTick(loadedDice());
    expect(battle.defenderSideModifiers).toEqual(
      closeTo({ defenderAdvantage: 1.35, straitDefense: 2.5, battleCount: 0.5 }),
    );
  });
});

it('dice last ten rounds', () => {
  const { battle } = openBattle(['infantry'], [1, 0], ['infantry'], [2, 0]);
  const random = loadedDice(0, 0);
  const dice = Array.from({ length: 11 }, () => {
    battle.onBattleTick(random);
    return battle.attackDiceRoll;
  });
  expect(dice).toEqual([...Array(10).fill(0.75), 1]);
});

// The weights are 1 for the infantry and 0.25 for the second line, so the infantry takes draws
// below 1 / 1.25 = 0.8. The fifth draw decides: two go to the dice and one to each defender, who
// strike before the attacker.
it.each([
  [0.79, 'infantry'],
  [0.8, 'antiAir'],
])('the second line draws a quarter of the fire: a draw of %f hits the %s', (draw, type) => {
  const { battle, defenders } = openBattle(['infantry'], [1, 0], ['infantry', 'antiAir'], [2, 0]);
  battle.onBattleTick(loadedDice(0.5, 0.5, 0.5, 0.5, draw));
  expect(defenders.filter((unit) => unit.morale < 100).map((unit) => unit.type)).toEqual([type]);
});

it('a fleet opens with a quarter of its ships, and another comes in every second round, transports last', () => {
  const { battle } = openBattle(['warship'], [1, 3], [...times(10, 'infantry'), ...times(10, 'landingCraft')], [1, 3]);
  // The count is taken before each round, so the first 6 shows the ship that came in during round
  // one. Of twenty defenders a quarter is 5.
  const engaged = Array.from({ length: 4 }, () => {
    const count = battle.defenders.fightingCount;
    battle.onBattleTick(loadedDice());
    return count;
  });
  expect(engaged).toEqual([5, 6, 6, 7]);
  expect(battle.defenders.getFightingUnits().map((unit) => unit.type)).toEqual(times(7, 'landingCraft'));
});

it('bombs fall every tenth round, softened by a fort, and never break the troops below', () => {
  const { battle, defenders, at } = openBattle(['bomber'], [2, 0], ['tank'], [2, 0]);
  const tank = present(defenders[0]);
  tank.morale = 1;
  tank.attackModifiers.airAttack = 0;
  at(2, 0).buildings.fort = 1;
  for (let round = 0; round < 9; round++) battle.onBattleTick(loadedDice());
  expect(at(2, 0).devastation).toBe(0);
  battle.onBattleTick(loadedDice());
  // The 0.9955 is 1 - 9 * 0.0005, the supplies that nine earlier strikes have cost the bomber, and
  // 0.85 is one fort level.
  expect(at(2, 0).devastation).toBeCloseTo((0.8 * 0.9955 * 0.85) / 100, 6);
  // Morale stops at 0.1 instead of 0. It is kept in 32-bit precision, so the expected number has
  // to be rounded the same way for an exact comparison.
  expect([tank.morale, battle.isUnitBrokenOff(tank)]).toEqual([Math.fround(0.1), false]);
});

it('a battle rebuilt from its record goes on as the first would have', () => {
  const { game, battle } = openBattle(times(3, 'warship'), [1, 3], times(8, 'landingCraft'), [1, 3]);
  // After 25 rounds the dice are halfway through their ten rounds, so the copy must go on with the
  // saved dice instead of rolling its own.
  for (let round = 0; round < 25; round++) battle.onBattleTick(loadedDice());
  expect(battle.defenders.disengaging.size).toBeGreaterThan(0);

  const copy = openBattle(['infantry'], [1, 0], ['infantry'], [2, 0]).game;
  for (const unit of copy.UNITS) copy.destroyUnit(unit);
  for (const old of copy.BATTLES) copy.removeBattle(old);
  // The units have to exist before the battle is restored, because its record names them only by
  // id.
  for (const unit of game.UNITS) copy.addNewUnit(unit.serialize(), false);
  // The array is complete before the loop begins, so the record is taken before either battle
  // fights its next round.
  for (const each of [battle, copy.restoreBattle(battle.serialize())]) each.onBattleTick(loadedDice(0.1));
  expect(JSON.stringify([...copy.BATTLES, ...copy.UNITS])).toBe(JSON.stringify([...game.BATTLES, ...game.UNITS]));
});
