/*
 * Checks the attack decisions by feeding them a fixed list of random draws and comparing the
 * orders that come out. A small front is set up, changed by one arranging step and then run
 * through decide, which turns orders into words. The draws left over are checked as well, so a
 * change in their number or order fails a test even if the orders stay the same.
 */
import { expect, test } from 'vitest';
import { order, recruit, runUntil, startWar } from '@/simulation/testing/testForces';
import { createTestWorld, present } from '@/simulation/testing/testWorld';
import type { Unit } from '@/simulation/units/Unit';
import { decideTroopAttacks } from './troopAttacks';

/** One division of each side, facing each other. A pass must use exactly the draws that it is given. */
function createFront() {
  const { game, a, b, at } = createTestWorld();
  startWar(a, b);
  const [here, there] = [at(1, 0), at(2, 0)];
  const unit = recruit(a, 'infantry', here);
  const defender = recruit(b, 'infantry', there);
  function decide(draws: number[], troopsArray: Unit[] = [unit]): string {
    // A copy, so that the caller's array survives the shifting.
    const left = [...draws];
    const orders: string[] = [];
    decideTroopAttacks({
      troopsArray,
      enemyCountriesSet: a.countriesAtWarWithSet,
      ownCountry: a,
      // Calling an attack off is a move order to the unit's own province, so a target other than
      // the enemy's land reads as a retreat.
      sendMoveOrder: (_, provinceId) => orders.push(provinceId === there.id ? 'attack' : 'retire'),
      sendSupportOrder: () => orders.push('support'),
      rng: () => present(left.shift()),
    });
    expect(left).toEqual([]);
    return orders.join();
  }
  return { game, a, here, there, unit, defender, decide };
}

type Front = ReturnType<typeof createFront>;

const fresh = () => {};
const emptied = ({ game, defender }: Front) => game.destroyUnit(defender);
/**
 * Just under the lowest bar: a draw of 0 demands 0.5 to the power of 0.6, about 0.66, and 0.65
 * falls short of it.
 */
const tired = ({ unit }: Front) => Object.assign(unit, { morale: 0.65 * unit.maxMorale });
const enemyFort = ({ there }: Front) => Object.assign(there.buildings, { fort: 10 });
/**
 * The unit stays if 10/11, about 0.91, exceeds the draw, as it does with 0.9.
 */
const ownFort = ({ here }: Front) => Object.assign(here.buildings, { fort: 10 });
/**
 * Below both supply limits, so two separate doubts take a draw each.
 */
const starving = ({ a }: Front) => Object.assign(a.stats, { supplyAmount: 0.05 });

// The first draw picks the target. The second is the chance for empty land or the nerve for
// defended land, and further ones belong to forts and supplies.
test.each<[string, (front: Front) => unknown, number[], string]>([
  ['a fresh unit always attacks', fresh, [0, 0.999], 'attack'],
  ['empty land is taken on a low draw', emptied, [0, 0.39], 'attack'],
  ['and left on a high one', emptied, [0, 0.4], ''],
  ['a tired unit never attacks', tired, [0, 0], ''],
  ['the strongest fort deters nearly always', enemyFort, [0, 0, 0.97], ''],
  ['but not always', enemyFort, [0, 0, 0.98], 'attack'],
  ['a garrison keeps to its fort', ownFort, [0, 0, 0.9], ''],
  ['without supplies both doubts draw, though the first settles it', starving, [0, 0, 0.6, 0], ''],
  ['and both can be overcome', starving, [0, 0, 0.5, 0.5], 'attack'],
])('%s', (_, arrange, draws, orders) => {
  const front = createFront();
  arrange(front);
  expect(front.decide(draws)).toBe(orders);
});

test('a unit that held back joins or supports the attack of another, but anti-air does neither', () => {
  const { a, here, unit, decide } = createFront();
  const troops = [unit, recruit(a, 'antiAir', here), recruit(a, 'infantry', here, { morale: 0.5 * unit.maxMorale })];
  // Two draws for each infantry unit, target and nerve; anti-air takes none. The second infantry
  // unit has a morale of 0.5, below the 0.66 needed, and so holds back.
  const firstPass = [0, 0, 0, 0];
  // Joining needs a morale of at least 0.75 times the draw: 0.6 asks for 0.45 and passes, while
  // 0.7 asks for 0.525 and ends the matter before a third draw. Above 0.5 that third draw means
  // attack, otherwise support.
  expect(decide([...firstPass, 0, 0.6, 0.51], troops)).toBe('attack,attack');
  expect(decide([...firstPass, 0, 0.6, 0.5], troops)).toBe('attack,support');
  expect(decide([...firstPass, 0, 0.7], troops)).toBe('attack');
});

test('an attack is called off when it goes badly and morale is low', () => {
  const { game, there, unit, decide } = createFront();
  order(unit, there);
  runUntil(game, () => unit.attackingBattle);
  unit.morale = 0.5 * unit.maxMorale;
  present(unit.attackingBattle).progressTrend = -0.5;
  // A trend of exactly -0.5 is not yet losing, so nothing is drawn.
  expect(decide([])).toBe('');
  present(unit.attackingBattle).progressTrend = -0.6;
  // The unit gives up if its morale of 0.5 is below 0.3 plus half the draw: 0.45 lets it fight on,
  // 0.55 makes it retire.
  expect(decide([0.3])).toBe('');
  expect(decide([0.5])).toBe('retire');
});
