import type { PointData } from 'pixi.js';
import { idsOf } from '@/simulation/foundations/values';
import type { Province } from '@/simulation/provinces/Province';
import type { Unit } from '@/simulation/units/Unit';
import type { ProvinceGraphics } from '../map/ProvinceGraphics';
import type { UnitController } from './UnitController';
import { UnitLabel } from './UnitLabel';

interface Group {
  units: Unit[];
  isSelected: boolean;
}

/** What the units of a dissolved label hand on to their next one. */
type Heritage = Map<Unit, { position: PointData; isSelected: boolean }>;

interface Round {
  due: Set<Province>;
  heritage: Heritage;
}

/** Which units share a label. A label is never refilled: any change of its members replaces it. */
export class Regrouping {
  /** Without a position the label starts at rest in its province. */
  createLabel(this: UnitController, units: Unit[], worldPosition?: PointData | null): UnitLabel {
    const label = new UnitLabel(this, units, worldPosition);
    this.allLabels.add(label);
    for (const unit of units) this.labelsByUnit.set(unit, label);
    label.stack.add(label);
    return label;
  }

  /** Units that no other label takes meanwhile get a new one in the next frame. */
  removeLabel(this: UnitController, label: UnitLabel | null | undefined): void {
    if (!label || !this.allLabels.delete(label)) return;
    for (const unit of label.unitList) this.labelsByUnit.delete(unit);
    this.markUnitsForRegroup(label.unitList);
    label.stack.remove(label);
    this.game.inputManager.unselectLabel(label);
    label.onRemove();
  }

  /** The unit is gone. Those that it stood with stay where they were drawn, and stay selected. */
  removeFromLabel(this: UnitController, unit: Unit): void {
    const { inputManager } = this.game;
    const label = this.labelOf(unit);
    if (!label) return;
    const { baseWorldPosition, isSelected } = label;
    const others = label.unitList.filter((other) => other !== unit);
    inputManager.changeSelection(() => {
      this.removeLabel(label);
      if (others.length === 0) return;
      const rest = this.createLabel(others, baseWorldPosition);
      if (isSelected) inputManager.selectUnit(rest);
    });
  }

  /** Replaces a label with one for the chosen units, which it returns, and one for the others. */
  splitLabel(this: UnitController, label: UnitLabel, chosen: Unit[]): UnitLabel {
    const others = label.unitList.filter((unit) => !chosen.includes(unit));
    if (others.length === 0) return label;
    const { baseWorldPosition, isSelected } = label;
    this.removeLabel(label);
    const rest = this.createLabel(others, baseWorldPosition);
    const part = this.createLabel(chosen, baseWorldPosition);
    // The halves are alike, and must not be merged again just for having been made.
    for (const unit of label.unitList) this.unitsNeedingRegroup.delete(unit);
    if (isSelected) this.game.inputManager.selectUnit(rest);
    return part;
  }

  moveLabelToProvince(this: UnitController, label: UnitLabel, from: ProvinceGraphics, to: ProvinceGraphics): void {
    this.stackIn(from.gameProvince).remove(label);
    label.stack = this.stackIn(to.gameProvince);
    label.stack.add(label);
  }

  markUnitsForRegroup(this: UnitController, units: Iterable<Unit>): void {
    for (const unit of units) this.unitsNeedingRegroup.add(unit);
  }

  regroupMarkedUnits(this: UnitController): void {
    if (this.unitsNeedingRegroup.size === 0) return;
    const marked = [...this.unitsNeedingRegroup].filter((unit) => unit.isAlive);
    this.regroupProvinces(marked.map((unit) => unit.currentProvince));
    this.unitsNeedingRegroup.clear();
  }

  getSelectedLabelProvinces(labels: readonly UnitLabel[]): Province[] {
    return [...new Set(labels.flatMap((label) => label.unitList.map((unit) => unit.currentProvince)))];
  }

  /** A regrouped stack stays where it was drawn and stays selected, unless it is in a forced retreat. */
  regroupProvinces(this: UnitController, provinces: Iterable<Province>): void {
    const round: Round = { due: new Set(provinces), heritage: new Map() };
    this.game.inputManager.changeSelection(() => {
      for (const province of round.due) this.regroupProvinceLabels(province, round);
    });
  }

  /** The members of a dissolved label can stand in other provinces, which then become due as well. */
  regroupProvinceLabels(
    this: UnitController,
    province: Province,
    { due, heritage }: Round = { due: new Set(), heritage: new Map() },
  ): void {
    const changed = groupProvinceUnits(this, province, heritage).filter((group) => !hasLabel(this, group));
    for (const label of this.labelsOf(changed.flatMap((group) => group.units))) {
      for (const unit of label.unitList) {
        heritage.set(unit, { position: label.baseWorldPosition, isSelected: label.isSelected });
        due.add(unit.currentProvince);
      }
      this.removeLabel(label);
    }
    for (const { units, isSelected } of changed) {
      const position = units.map((unit) => heritage.get(unit)?.position).find(Boolean);
      const label = this.createLabel(units, position);
      if (isSelected) this.game.inputManager.selectUnit(label);
    }
  }
}

/** Units stack when nothing about them differs that a label shows or follows. Selected groups come first. */
function groupProvinceUnits(controller: UnitController, province: Province, heritage: Heritage): Group[] {
  const groups = new Map<string, Group>();
  for (const unit of province.unitSet) {
    const isSelected = !unit.isForcedRetreat && (controller.labelOf(unit) ?? heritage.get(unit))?.isSelected === true;
    const path = unit.targetPath && idsOf(unit.targetPath);
    const key = `${isSelected} ${unit.ownerCountry.id} ${unit.type} ${unit.travelProgress} ${path} ${unit.volunteerForCountryId}`;
    const group = groups.get(key) ?? { units: [], isSelected };
    group.units.push(unit);
    groups.set(key, group);
  }
  return [...groups.values()].sort((a, b) => Number(b.isSelected) - Number(a.isSelected));
}

function hasLabel(controller: UnitController, { units, isSelected }: Group): boolean {
  const label = controller.labelOf(units[0]);
  if (label?.unitList.length !== units.length || label.isSelected !== isSelected) return false;
  return units.every(
    (unit) =>
      controller.labelOf(unit) === label &&
      unit.ownerCountry === label.ownerCountry &&
      unit.volunteerForCountryId === label.volunteerForCountryId,
  );
}
