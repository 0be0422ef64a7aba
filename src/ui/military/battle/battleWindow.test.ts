// @vitest-environment happy-dom
import { expect, it } from 'vitest';
import type { BattleInfoData, BattleUnitData } from '@/app/snapshots/battles';
import { createNeutralModifiers } from '@/simulation/battles/modifiers';
import { beginEachInGame, heard, press, show, tell, textsOf } from '../../testing/screen';
import BattleInfoMenu from './BattleInfoMenu.vue';
import { bubbleSortRow, fullSortRow } from './unitRows';

beginEachInGame();

/**
 * Each state stands at the index of its score in unitRows: 2 for those who have broken off, 1 for
 * those still engaging, 0 for the rest.
 */
const STATES = ['engaged', 'engaging', 'disengaged'] as const;
/**
 * A unit's id is its place in the list, so an expected order can be read as a list of starting
 * places.
 */
const rowOf = (scores: number[]) => scores.map((score, id) => ({ id, engagementState: STATES[score] ?? null }));

/**
 * Entrenchment of 0.004 rounds to 0 per cent, so it adds no value to the card although the maximum
 * is above zero.
 */
function unit(id: number, changes: Partial<BattleUnitData> = {}): BattleUnitData {
  const primaryBreakdown = [
    { labelKey: 'battleUnitTooltipBase', value: 10, isBase: true },
    { labelKey: 'battleUnitTooltipStrength', multiplier: 0.92, suffix: ' (tired)' },
  ];
  const values = { landAttack: 10, effectivePrimaryAttack: 9.2, primaryBreakdown, armor: 0, armorPiercing: 0 };
  return {
    id,
    type: 'infantry',
    isSecondLine: false,
    moraleFraction: 1,
    strengthFraction: 1,
    entrenchment: 0.004,
    maxEntrenchment: 0.3,
    ...values,
    ...changes,
  } as BattleUnitData;
}

/**
 * The attacker's armour of 20 meets piercing of 5, so both values are shown. The fort and combined
 * arms are the only factors set apart from neutral.
 */
const battle: BattleInfoData = {
  id: 1,
  battleType: 'land',
  progress: 30.4,
  defendingProvinceName: 'Metz',
  defendingProvinceFortLevel: 3,
  attackerSideModifiers: { ...createNeutralModifiers(), fort: 0.5, combinedArms: 1.2 },
  defenderSideModifiers: createNeutralModifiers(),
  attackingUnits: [unit(1, { armor: 20 })],
  defendingUnits: [unit(2, { armor: 30, armorPiercing: 5, effectiveArmorPiercing: 5, apBreakdown: [] })],
  isPlayerAttacker: false,
  attackerProvinceBombing: null,
  defenderProvinceBombing: null,
};

it('shows the battle from the side of the player, with what makes a difference in it', async () => {
  const tooltips = heard('show-basic-tooltip');
  const screen = show(BattleInfoMenu);
  await tell('show-battle-info', battle);
  // The defender's share is 100 − 30.4 = 69.6, and 69 is expected, not the rounded 70.
  expect(screen.get('.battle_progress_bar').text()).toBe('69%');
  // The attacker's chain comes first: 1 × 0.5 × 1.2 = 0.6. Neutral factors are left out, except
  // for the dice.
  expect(textsOf(screen, '.modifier_chain')).toEqual([
    'Dice×1.00×Fort Lv3×0.50×Combined Arms×1.20=×0.60',
    'Dice×1.00=×1.00',
  ]);
  // The defender's armour meets nothing that pierces it.
  expect(textsOf(screen, '.unit_stats > span')).toEqual(['9', '20', '9', '5']);

  // The first box belongs to the attacking unit, as the armour of 20 in its tooltip shows.
  await screen.get('.battle_unit_box').trigger('mouseenter');
  expect(tooltips[0]).toMatchObject({
    lines: [
      { header: 'Land Attack' },
      { label: 'Base', value: '10' },
      { label: 'Strength (tired)', value: '×0.92', color: 'negative' },
      { result: 'Total', value: '9.2' },
      { separator: true },
      { label: 'Armor', value: '20' },
      { value: '-20%' },
    ],
  });
});

it('follows its own battle only, and only until that has ended', async () => {
  const closings = heard('close-battle-info');
  const screen = show(BattleInfoMenu);
  await tell('show-battle-info', battle);
  await tell('update-battle-info', { ...battle, attackingUnits: [unit(1), unit(3)] });
  // Another battle's id, so its single attacker must not replace the two shown.
  await tell('update-battle-info', { ...battle, id: 2 });
  await tell('battle-ended');
  // The id is right, but the battle is over: the row has to keep its two attackers.
  await tell('update-battle-info', battle);
  expect(screen.findAll('.attackers .battle_unit_box')).toHaveLength(2);
  await press(screen, 'BATTLE ENDED');
  expect([closings.length, screen.text()]).toEqual([1, '']);
});

it('deals those who have broken off to the ends of a row', () => {
  // Sorted by falling score the ids are 1, 4, 2, 0, 3. Turns 0, 2 and 4 deal 1, 2, 3 to the left,
  // and the others, 4 and 0, are reversed on the right.
  expect(fullSortRow(rowOf([0, 2, 1, 0, 2]))).toEqual([1, 2, 3, 0, 4]);
});

// The columns are scores, old order and expected order. In the first case the centre is 2, so card
// 2 with score 2 trades places with card 1 and moves left. With two cards the only pair straddles
// the centre and has no outward direction. In the last case 9 has no unit and drops out, while 1
// is added at the end.
it.each([
  ['moves a card outwards by one place', [0, 0, 2, 0, 0], [0, 1, 2, 3, 4], [0, 2, 1, 3, 4]],
  ['does so on the right too', [0, 0, 0, 1, 0, 0], [0, 1, 2, 3, 4, 5], [0, 1, 2, 4, 3, 5]],
  ['swaps nothing across the middle', [0, 2], [0, 1], [0, 1]],
  ['drops who has left and adds who is new', [0, 0, 0], [2, 9, 0], [2, 0, 1]],
])('a pass over a row %s', (_, scores, order, expected) => {
  expect(bubbleSortRow(rowOf(scores), order)).toEqual(expected);
});
