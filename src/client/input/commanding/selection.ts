/*
 * Holds the player's selection as an array of stack labels, with handlers for clicks, boxes, army
 * requests and hotkey events that change it. The methods run on an InputManager, which carries the
 * shared state: the array, the flag of a running change, the last click and the unit ids last
 * heard. Each change replaces the array instead of editing it, and changeSelection relies on that
 * to see whether anything happened. When the outermost change is over, the store gets the new ids,
 * the bus gets the unit data, and the select sound follows for newcomers.
 */
import type { BusEvents } from '@/app/bus/bus';
import { armyCategoryOf, armyIdOf } from '@/app/snapshots/armies';
import type { SelectedUnitData } from '@/app/snapshots/units';
import { playEffect, sound } from '@/app/sound/sound';
import { idsOf } from '@/simulation/foundations/values';
import { doRectanglesIntersect, type Edges, rectangleContains } from '@/simulation/maths/geometry';
import type { Unit } from '@/simulation/units/Unit';
import { isLackingSupply } from '../../units/intelligence';
import { unitsOf } from '../../units/selectionCommands';
import type { UnitLabel } from '../../units/UnitLabel';
import type { InputManager } from '../InputManager';
import type { MapPointer } from '../pointer/mapPointer';

const DOUBLE_CLICK_MS = 500;

/** Which own stacks the player holds. The selection is this client's alone; the server never hears of it. */
export class Selection {
  /**
   * The handlers read the selection when the event arrives. An array taken here would go stale at
   * the first change, because each change puts a new one in its place.
   */
  listenToSelectionRequests(this: InputManager): void {
    const { unitController, $globalEvents } = this.game;
    $globalEvents.$onEach({
      'unit-control-split': () => unitController.splitSelectedUnits(this.selectedUnitLabels),
      'unit-control-select-one': () => unitController.selectOneUnit(this.selectedUnitLabels),
      'unit-control-halt': () => unitController.haltSelectedUnits(this.selectedUnitLabels),
      'army-select-units': (request) => this.selectUnitsInArmy(request),
    });
  }

  /** Tells the interface once, at the end, however many labels the change takes in or lets go. */
  changeSelection(this: InputManager, change: () => void): void {
    // A nested call just does its work and leaves the notice to the outermost one. Selecting three
    // labels through select thus ends in one commit and one event, not three.
    if (this.isChangingSelection) {
      change();
      return;
    }
    const before = this.selectedUnitLabels;
    this.isChangingSelection = true;
    // If the change throws, the flag must still fall. Otherwise later changes would count as
    // nested and the interface would hear of none of them.
    try {
      change();
    } finally {
      this.isChangingSelection = false;
    }
    // Compares the arrays themselves, not their contents. Letting a stack go and taking the same
    // one again counts as a change, while a call that finds nothing to do stays silent.
    if (this.selectedUnitLabels === before) return;
    this.updateSelectedUnitIds();
    this.emitSelectedUnitsData();
  }

  /**
   * One list of ids per stack, so the store keeps the grouping into stacks.
   */
  updateSelectedUnitIds(this: InputManager): void {
    const unitIds = this.selectedUnitLabels.map((label) => idsOf(label.unitList));
    this.game.$store.commit('selectedUnitIds', unitIds);
  }

  /**
   * Passes over labels that are selected already, belong to others or are no longer held by the
   * unit controller, so callers may hand in any list without checking it first.
   */
  selectUnit(this: InputManager, label: UnitLabel): void {
    if (label.isSelected || !label.isOwn || !this.game.unitController.allLabels.has(label)) return;
    this.changeSelection(() => {
      label.onSelect();
      this.selectedUnitLabels = [...this.selectedUnitLabels, label];
    });
  }

  /**
   * The filter builds a new array even for one label, which is what changeSelection looks for.
   */
  unselectLabel(this: InputManager, label: UnitLabel): void {
    if (!label.isSelected) return;
    this.changeSelection(() => {
      label.onUnselect();
      this.selectedUnitLabels = this.selectedUnitLabels.filter((other) => other !== label);
    });
  }

  /** With `regroup`, units that stood apart only for being selected join their like again. */
  unselectEverything(this: InputManager, regroup: boolean): void {
    // Kept aside because the field is replaced with every label let go. After the loop it is
    // empty, yet the regrouping still has to know in which provinces the labels stood.
    const labels = this.selectedUnitLabels;
    const { unitController } = this.game;
    this.changeSelection(() => {
      for (const label of labels) this.unselectLabel(label);
      if (regroup) unitController.regroupProvinces(unitController.getSelectedLabelProvinces(labels));
    });
  }

  /**
   * A stack counts as soon as its hit box overlaps the box; it need not lie wholly inside.
   */
  findOwnLabelsIn(this: InputManager, box: Edges): UnitLabel[] {
    return shownOwnLabels(this).filter((label) => doRectanglesIntersect(label.hitBox, box));
  }

  selectUnitsInRectangle(this: InputManager, box: Edges, isAdditive: boolean): void {
    const labels = this.findOwnLabelsIn(box);
    // An empty box without shift is a plain letting go, so here the units regroup. With shift, an
    // empty box leaves the selection as it is.
    if (labels.length === 0 && !isAdditive) this.unselectEverything(true);
    select(this, isAdditive, () => labels);
  }

  /** Shift toggles the label. A double click takes every stack of its category on the screen. */
  onLabelClick(this: InputManager, label: UnitLabel, { shiftKey, timeStamp }: MapPointer): void {
    // Two clicks on one label at 1000 and 1400 ms make a double click. At 1000 and 1500 ms they do
    // not, since the gap must be below 500.
    const isDouble = label === this.lastClickedLabel && timeStamp - this.lastLabelClickTime < DOUBLE_CLICK_MS;
    // Forgetting the label after a double click makes a quick third click count as a first one
    // again.
    this.lastClickedLabel = isDouble ? null : label;
    this.lastLabelClickTime = timeStamp;
    if (isDouble) {
      select(this, shiftKey, () => findAlikeOnScreen(this, label));
    } else if (shiftKey && label.isSelected) {
      this.unselectLabel(label);
      // Renews the remembered ids, so that the units just let go sound again when they are picked
      // next.
      this.playSelectSoundIfNewUnits();
    } else {
      select(this, shiftKey, () => [label]);
    }
  }

  /** A stack that is only partly in the army is split. */
  selectUnitsInArmy(this: InputManager, request: BusEvents['army-select-units'][0]): void {
    const { armyId, unitAssignments, category, shiftKey = false } = request;
    const { unitController } = this.game;
    const isInArmy = (unit: Unit) => armyCategoryOf(unit) === category && armyIdOf(unit, unitAssignments) === armyId;
    // The search and the splitting run inside the change, after the old selection has been let go,
    // so whatever they do to the selection goes into the same single notice.
    select(this, shiftKey, () =>
      [...unitController.allLabels]
        .filter((label) => label.isOwn && label.unitList.some(isInArmy))
        .map((label) => unitController.splitLabel(label, label.unitList.filter(isInArmy))),
    );
  }

  /**
   * Plays one sound per category among the newcomers, not one per unit. With ids 1 and 2
   * remembered and 1, 2 and 3 now selected, just the category of 3 is heard.
   */
  playSelectSoundIfNewUnits(this: InputManager): void {
    const units = unitsOf(this.selectedUnitLabels);
    const newcomers = units.filter((unit) => !this.previouslySelectedUnitIds.has(unit.id));
    for (const category of new Set(newcomers.map((unit) => unit.category)))
      playEffect(sound.getUnitSelectSound(category));
    this.previouslySelectedUnitIds = new Set(idsOf(units));
  }

  emitSelectedUnitsData(this: InputManager): void {
    this.game.$globalEvents.$emit('selected-units-data', unitsOf(this.selectedUnitLabels).map(describeUnit));
  }
}

/**
 * Takes a function rather than a list, so that labels can be looked up after the old ones are let
 * go. It does not regroup, as merging stacks at that moment could take away labels about to be
 * selected.
 */
function select(input: InputManager, isAdditive: boolean, findLabels: () => UnitLabel[]): void {
  input.changeSelection(() => {
    if (!isAdditive) input.unselectEverything(false);
    for (const label of findLabels()) input.selectUnit(label);
  });
  input.playSelectSoundIfNewUnits();
}

function shownOwnLabels({ game }: InputManager): UnitLabel[] {
  // While the whole label layer is hidden, boxes and double clicks find nothing.
  if (!game.UNIT_LABELS.container.visible) return [];
  return [...game.unitController.allLabels].filter((label) => !label.isCulled && label.isOwn);
}

function findAlikeOnScreen(input: InputManager, { gameUnit: { category } }: UnitLabel): UnitLabel[] {
  const { screen } = input.game.renderer;
  return shownOwnLabels(input).filter(
    ({ gameUnit, screenX: x, screenY: y }) => gameUnit.category === category && rectangleContains({ x, y }, screen),
  );
}

/**
 * Flattens a unit into plain values for the interface. A maximum of 0 gives the fraction 0 instead
 * of a division by zero; 450 of 1000 gives 0.45.
 */
function describeUnit(unit: Unit): SelectedUnitData {
  const { id, type, morale, maxMorale, strengthFraction, manpower, maxManpower, supply, maxSupply } = unit;
  return {
    id,
    type,
    morale,
    maxMorale,
    moraleFraction: unit.getMoraleFraction(),
    strengthFraction,
    manpower,
    maxManpower,
    manpowerFraction: maxManpower > 0 ? manpower / maxManpower : 0,
    supply,
    maxSupply,
    supplyFraction: maxSupply > 0 ? supply / maxSupply : 0,
    isLackingSupply: isLackingSupply(unit),
    proportionResupplied: unit.proportionResuppliedLastTick,
  };
}
