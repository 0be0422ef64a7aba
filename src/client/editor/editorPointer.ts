/*
 * Translates pointer events on the map into painting, building, demolishing or selecting,
 * depending on the mode that the input manager is in. In paint mode a press starts a stroke, moves
 * extend it in small steps, and the release or a cancel closes it and puts it into the history.
 * Outside it, a mouse click acts at once on the press. The last mouse position is kept, so that
 * the hover menu, the demolition highlight and the cursor can be worked out again after an edit
 * without a new event.
 */
import { playEffect } from '@/app/sound/sound';
import { gameConfig } from '@/simulation/config/gameConfig';
import type { Province } from '@/simulation/provinces/Province';
import { distanceOnScreen, LEFT_BUTTON, type MapPointer, RIGHT_BUTTON } from '../input/pointer/mapPointer';
import { isAfterPinch } from '../input/pointer/pointerDispatch';
import type { ScenarioEditorInputManager } from './ScenarioEditorInputManager';

/** A quick hand leaps over whole provinces between two events, so its way is painted in steps of this length. */
const PAINT_STEP_PX = 4;

/** What a press, a move and a release on the map mean in each of the editor's modes. */
export class EditorPointer {
  onPointerDown(this: ScenarioEditorInputManager, pointer: MapPointer): void {
    if (this.game.camera.touchPinching) return;
    if (this.paintMode) {
      // Also the sign that a stroke is under way: onPointerMove paints only while this is set, and
      // cancelDrags clears it.
      this.lastPaintPointer = pointer;
      this.mapPainter.onPointerDown(pointer);
    } else if (pointer.pointerType !== 'touch') {
      if (pointer.button === LEFT_BUTTON) this.onLeftClick(pointer);
      // With a building type chosen, the left button adds and the right one removes, without a
      // change of mode.
      if (pointer.button === RIGHT_BUTTON && this.selectedBuildingType) this.removeBuildingAt(pointer);
    }
    this.updateHover();
  }

  onPointerMove(this: ScenarioEditorInputManager, pointer: MapPointer): void {
    if (this.game.camera.touchPinching) return;
    if (this.lastPaintPointer) {
      for (const step of stepsBetween(this.lastPaintPointer, pointer)) this.mapPainter.onPointerMove(step);
      this.lastPaintPointer = pointer;
    }
    // A finger does not hover, so it paints but leaves the remembered mouse position and the menu
    // alone.
    if (pointer.pointerType === 'touch') return;
    this.mouse = pointer;
    this.updateHover();
  }

  onPointerUp(this: ScenarioEditorInputManager, pointer: MapPointer): void {
    const { camera } = this.game;
    // A release that belongs to a pinch is kept from the painter, but the drag is ended below in
    // either case.
    if (!camera.touchPinching && !isAfterPinch(camera, pointer)) this.mapPainter.onPointerUp();
    this.cancelDrags();
  }

  cancelDrags(this: ScenarioEditorInputManager): void {
    this.lastPaintPointer = null;
    this.mapPainter.endStroke();
    // Comes last because it records how the provinces stand at this moment as the end of the
    // stroke.
    this.finishStroke();
  }

  onPointerLeave(this: ScenarioEditorInputManager): void {
    // With no mouse position updateHover returns at once, so an edit made after the pointer has
    // left cannot open the menu again.
    this.mouse = null;
    this.game.$globalEvents.$emit('hide-province-info-menu');
  }

  /** After each edit too: the land changes hands under a resting mouse. */
  updateHover(this: ScenarioEditorInputManager): void {
    const { game, mouse, demolishHelper, buildDeleteMode } = this;
    if (!mouse) return;
    const province = buildDeleteMode ? null : game.camera.getProvinceFromMousePosition(mouse);
    // Must run before `highlightedBuilding` is read below, since in delete mode that alone decides
    // whether the cursor shows something clickable.
    demolishHelper.updateHighlight(buildDeleteMode ? mouse : null);
    if (province?.isOwnable) {
      game.$globalEvents.$emit('show-province-info-menu', { province, event: mouse, isProvinceVisible: true });
    } else {
      game.$globalEvents.$emit('hide-province-info-menu');
    }
    // These modes can act on land that nobody owns, so ownable land is enough for the pointing
    // cursor. Without them the province needs an owner.
    const takesAnyLand = this.paintMode || this.buildMode || this.provinceSelectionMode;
    const isClickable =
      demolishHelper.highlightedBuilding ?? (takesAnyLand ? province?.isOwnable : province?.ownerCountry);
    this.cursorController.setLayer('mode', isClickable ? gameConfig.cursorPointer : gameConfig.cursorDefault);
  }

  /** Also a tap. */
  onLeftClick(this: ScenarioEditorInputManager, pointer: MapPointer): void {
    const { camera, editorProvinceSelectionIds: selection, $globalEvents } = this.game;
    const province = camera.getProvinceFromMousePosition(pointer);
    if (!province) return;
    // The order decides which mode wins: deleting, then building, then picking provinces, and only
    // then the plain selection of a province and its owner.
    if (this.buildDeleteMode) {
      this.removeBuildingAt(pointer);
    } else if (this.selectedBuildingType) {
      if (this.addBuilding(province, this.selectedBuildingType)) playEffect('buildBuilding');
    } else if (selection) {
      if (province.isOwnable) toggleSelected(this, selection, province);
    } else {
      $globalEvents.$emit('canvas-map-editor-select-province', {
        provinceId: province.id,
        provinceName: province.name,
      });
      if (province.ownerCountry) $globalEvents.$emit('cavas-map-editor-select-country', province.ownerCountry.id);
    }
  }
}

function stepsBetween(from: MapPointer, to: MapPointer): MapPointer[] {
  // A distance of 10 gives ceil(10 / 4) = 3 steps, at a third, two thirds and the whole of the
  // way. The starting point is left out because it was painted before, and the end is always hit
  // exactly. No distance gives no steps.
  const count = Math.ceil(distanceOnScreen(from, to) / PAINT_STEP_PX);
  return Array.from({ length: count }, (_, index) => {
    const share = (index + 1) / count;
    // Everything but the position comes from the newer pointer, including the held keys that may
    // force another brush.
    return { ...to, x: from.x + share * (to.x - from.x), y: from.y + share * (to.y - from.y) };
  });
}

function toggleSelected({ game }: ScenarioEditorInputManager, selection: Set<number>, { id }: Province): void {
  // `delete` returns false for an id that was not selected, so one call both tests and removes. An
  // id that is picked again goes to the end of the list sent below.
  if (!selection.delete(id)) selection.add(id);
  game.countryController.markProvinceTintDirty();
  const named = Array.from(selection, (provinceId) => ({
    provinceId,
    provinceName: game.gameProcessor.PROVINCES.get(provinceId)?.name ?? null,
  }));
  game.$globalEvents.$emit('editor-province-selection-changed', named);
}
