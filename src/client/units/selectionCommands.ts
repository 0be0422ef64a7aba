import { analytics } from '@/app/reporting/analytics';
import { idsOf } from '@/simulation/foundations/values';
import { actionTypes } from '@/simulation/orders/actions';
import type { Unit } from '@/simulation/units/Unit';
import { apportion } from './apportion';
import type { UnitController } from './UnitController';
import type { UnitLabel } from './UnitLabel';

export function unitsOf(labels: readonly UnitLabel[]): Unit[] {
  return labels.flatMap((label) => label.unitList);
}

/** Split and select-one change only this client's labels; halt is an order. */
export class SelectionCommands {
  /** Half of the units, rounded up, leave the selection; each stack gives its share. */
  splitSelectedUnits(this: UnitController, labels: readonly UnitLabel[]): void {
    const total = unitsOf(labels).length;
    if (total < 2) return;
    analytics.fireSingleTimeEvent('FeatureUsed:SplitUnits');
    this.game.tutorialController?.notice('tutorial:unit-split');
    const sizes = labels.map((label) => label.unitList.length);
    const leaving = apportion(Math.ceil(total / 2), sizes);
    keepSelected(this, labels, (label, index) => label.unitList.slice(leaving[index]));
  }

  /** Keeps one unit of every stack, or just the first where they are all single units already. */
  selectOneUnit(this: UnitController, labels: readonly UnitLabel[]): void {
    const areAllSingle = labels.every((label) => label.unitList.length === 1);
    keepSelected(this, areAllSingle ? labels.slice(0, 1) : labels, (label) => [label.gameUnit]);
  }

  haltSelectedUnits(this: UnitController, labels: readonly UnitLabel[]): void {
    if (labels.length === 0) return;
    const unitsIdList = idsOf(unitsOf(labels));
    this.game.networkCommunicator.sendGameActionOrder({ type: actionTypes.UNIT_HALT, unitsIdList });
  }
}

function keepSelected(
  controller: UnitController,
  labels: readonly UnitLabel[],
  choose: (label: UnitLabel, index: number) => Unit[],
): void {
  const { inputManager } = controller.game;
  inputManager.changeSelection(() => {
    inputManager.unselectEverything(false);
    labels.forEach((label, index) => {
      const kept = choose(label, index);
      if (kept.length > 0 && controller.allLabels.has(label))
        inputManager.selectUnit(controller.splitLabel(label, kept));
    });
  });
}
