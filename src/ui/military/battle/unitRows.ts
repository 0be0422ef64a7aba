// The order of the cards in the battle window: who fights stands in the middle, who has broken off at the ends.
import type { BattleInfoData, BattleUnitData } from '@/app/snapshots/battles';
import { findByIds, idsOf } from '@/simulation/foundations/values';

const MIN_BOXES_IN_ROW = 9;
const GHOST_OPACITY = 0.1;

/** From top to bottom: the two front lines face each other. */
export const ROW_KEYS = ['attackerSecond', 'attackerFront', 'defenderFront', 'defenderSecond'] as const;
export type RowKey = (typeof ROW_KEYS)[number];

type RowUnit = Pick<BattleUnitData, 'id' | 'engagementState'>;

export const isAttackerRow = (key: RowKey) => key.startsWith('attacker');

export function unitsInRow(battle: BattleInfoData, key: RowKey): BattleUnitData[] {
  const side = isAttackerRow(key) ? battle.attackingUnits : battle.defendingUnits;
  return side.filter(({ isSecondLine }) => isSecondLine === key.endsWith('Second'));
}

export function inOrder<Unit extends RowUnit>(units: readonly Unit[], order: readonly number[]): Unit[] {
  return findByIds(new Map(units.map((unit) => [unit.id, unit])), order);
}

function engagementScore({ engagementState }: RowUnit): number {
  if (engagementState === 'disengaged') return 2;
  return engagementState === 'engaging' ? 1 : 0;
}

export function fullSortRow(units: readonly RowUnit[]): number[] {
  const outermostFirst = idsOf(units.toSorted((a, b) => engagementScore(b) - engagementScore(a)));
  const dealtTo = (end: number) => outermostFirst.filter((_, turn) => turn % 2 === end);
  return [...dealtTo(0), ...dealtTo(1).reverse()];
}

/** Moves no card by more than one place, so that the eye can follow. Newcomers enter at the right. */
export function bubbleSortRow(units: readonly RowUnit[], order: readonly number[]): number[] {
  const row = [...inOrder(units, order), ...units.filter(({ id }) => !order.includes(id))];
  const centre = (row.length - 1) / 2;
  for (let place = 0; place < row.length - 1; place++) {
    const [left, right] = [row[place], row[place + 1]];
    const outwards = Math.sign(place + 0.5 - centre);
    if (!left || !right || outwards * (engagementScore(left) - engagementScore(right)) <= 0) continue;
    row.splice(place, 2, right, left);
    place++;
  }
  return idsOf(row);
}

/** The opacities of the empty boxes on one side of a row, from the edge inwards. */
export function ghostBoxes(rowLength: number, longestRow: number): number[] {
  const length = Math.floor((Math.max(longestRow, MIN_BOXES_IN_ROW) - rowLength) / 2);
  return Array.from({ length }, (_, index) => (GHOST_OPACITY * (index + 1)) / length);
}
