/*
 * Routes presses, moves and releases on the canvas to the active painter, the drag tools or a
 * click. A press records its button, moves feed the drags and the hover, and a release either
 * completes a drag or becomes a click, after which cancelDrags clears what is left. A click goes
 * first to the modes that pick a country, then to a battle or label, then to building or the land.
 * A pinch suspends this path, and for a short time after it a release does not count.
 */
import type { PointData } from 'pixi.js';
import type { Province } from '@/simulation/provinces/Province';
import { BattleMarker } from '../../units/battles/BattleMarker';
import type { UnitLabel } from '../../units/UnitLabel';
import type { Camera } from '../camera/Camera';
import type { InputManager } from '../InputManager';
import { pickArmyTargetCountry, pickOwnCountry, pickSpectatedCountry } from '../painting/countryPicks';
import { LEFT_BUTTON, type MapPointer, RIGHT_BUTTON, toMapPointer } from './mapPointer';

/** The fingers of a pinch do not leave the screen together. */
const PINCH_AFTERMATH_MS = 300;

/**
 * Names only the handlers that the canvas needs, so listenToCanvas does not depend on the whole
 * InputManager.
 */
type PointerListener = Record<'onPointerDown' | 'onPointerMove' | 'onPointerUp', (pointer: MapPointer) => void> &
  Record<'cancelDrags' | 'onPointerLeave', () => void>;

export function listenToCanvas(canvas: HTMLElement, input: PointerListener): void {
  canvas.addEventListener('pointerdown', (event) => {
    // A drag goes on over the panels and outside the window, and its release arrives here.
    if (event.isTrusted) canvas.setPointerCapture(event.pointerId);
    input.onPointerDown(toMapPointer(event));
  });
  canvas.addEventListener('pointermove', (event) => input.onPointerMove(toMapPointer(event)));
  canvas.addEventListener('pointerup', (event) => input.onPointerUp(toMapPointer(event)));
  // No release follows a cancelled pointer, so its drags are ended here.
  canvas.addEventListener('pointercancel', () => input.cancelDrags());
  canvas.addEventListener('pointerleave', () => input.onPointerLeave());
}

/**
 * With a pinch that ended at 10000 ms, an event at 10200 still belongs to it and one at 10300 does
 * not. An end time of 0 means no pinch; without that check, events in the page's first 300 ms
 * would match.
 */
export function isAfterPinch({ touchPinchEndTime }: Camera, { timeStamp }: MapPointer): boolean {
  return touchPinchEndTime > 0 && timeStamp - touchPinchEndTime < PINCH_AFTERMATH_MS;
}

/** Presses, moves and releases on the canvas. Fingers are left to the touch controls, unless a painter wants them. */
export class PointerDispatch {
  listenToPointer(this: InputManager): void {
    listenToCanvas(this.game.renderer.canvas, this);
  }

  onPointerDown(this: InputManager, pointer: MapPointer): void {
    if (this.game.camera.touchPinching) return;
    this.activePainter?.onPointerDown(pointer);
    // A painter's press is not recorded in pressedButton, so its release does not also click on
    // the map.
    if (this.activePainter || pointer.pointerType === 'touch') return;
    this.pressedButton = pointer.button;
    if (pointer.button === LEFT_BUTTON) this.dragSelector.onMouseDown(pointer);
    if (pointer.button === RIGHT_BUTTON) this.onMouse2down(pointer);
  }

  onPointerMove(this: InputManager, pointer: MapPointer): void {
    if (this.game.camera.touchPinching) return;
    // Comes before the touch check, because fingers paint too.
    this.activePainter?.onPointerMove(pointer);
    if (pointer.pointerType === 'touch') return;
    // Must be stored before updateProvinceHighlight, which reads the position from here.
    this.mouse = pointer;
    this.onMouseMoveProvinceInfoMenu(pointer);
    this.slidingProvinceSelector.onMouseMove(pointer);
    this.dragSelector.onMouseMove(pointer);
    this.updateProvinceHighlight();
  }

  onPointerUp(this: InputManager, pointer: MapPointer): void {
    const { camera } = this.game;
    const hasJustPinched = isAfterPinch(camera, pointer);
    // After a pinch the stroke is only ended; it does not get the painter's normal release.
    if (camera.touchPinching || hasJustPinched) this.activePainter?.endStroke();
    else this.activePainter?.onPointerUp();
    if (pointer.pointerType === 'touch') return;

    // A release counts only with its own press: not one on a panel, nor that of another button held meanwhile.
    const button = pointer.button === this.pressedButton && !hasJustPinched ? pointer.button : null;
    if (button === RIGHT_BUTTON) this.onMouse2Up(pointer);
    // The drag selector is asked first, and a release that it takes as its own is not a click as
    // well.
    if (button === LEFT_BUTTON && !this.dragSelector.onMouseUp(pointer)) this.onMouse1Up(pointer);
    // Runs for mismatched releases too: with left (0) pressed and right (2) released, neither
    // branch above applies and the drags are dropped.
    this.cancelDrags();
  }

  cancelDrags(this: InputManager): void {
    this.pressedButton = null;
    this.dragSelector.cancel();
    // The result is ignored, so a slide that ends here gives no move order.
    this.slidingProvinceSelector.onMouse2up();
    this.activePainter?.endStroke();
  }

  /** A left click or a tap. */
  onMouse1Up(this: InputManager, pointer: MapPointer): void {
    const { game } = this;
    // The modes are tested in order of precedence, and the click goes to the first that is on.
    if (game.spectatorPickMode) pickSpectatedCountry(game, pointer);
    else if (this.isArmyCountrySelectionMode) pickArmyTargetCountry(game, pointer);
    else if (this.isChoosingCountry) pickOwnCountry(game, pointer);
    else clickInGame(this, pointer);
  }

  /** Opens the diplomacy window of the province's owner, or closes it. */
  onProvinceClickPolitical(this: InputManager, { ownerCountry: owner }: Province, _pointer: MapPointer): void {
    const { uiController, $store, $globalEvents } = this.game;
    if (!owner) return;
    if (owner.id === $store.state.diplomacyMapModeCountryId) $globalEvents.$emit('close-diplomacy-menu');
    else uiController.showProvinceDiplomacyMenu(owner.id);
  }

  onMouse2down(this: InputManager, pointer: MapPointer): void {
    this.slidingProvinceSelector.onMouse2down(pointer);
  }

  onMouse2Up(this: InputManager, pointer: MapPointer): void {
    // Ending the slide also yields what it selected, so that must happen before the cancelDrags at
    // the end of onPointerUp.
    this.createMoveOrderForSelectedUnits(pointer, this.slidingProvinceSelector.onMouse2up());
  }

  /** Battle markers lie above labels. Foreign labels let a click through to the map. */
  findTargetAt(this: InputManager, point: PointData): BattleMarker | UnitLabel | undefined {
    const markers = [...this.game.battleSpritesController.markers.values()];
    // Where several markers cover the point, the one added last wins.
    const marker = markers.findLast((candidate) => candidate.covers(point));
    if (marker) return marker;
    // A box without width or height: only labels at this very point are wanted.
    const labels = this.findOwnLabelsIn({ left: point.x, right: point.x, top: point.y, bottom: point.y });
    const drawn = this.game.UNIT_LABELS.container.children;
    // A higher zIndex wins; between equals, the later child does, as at index 7 against 3. The
    // topmost label is thus the last after sorting, and an empty list gives undefined.
    const byDrawingOrder = (a: UnitLabel, b: UnitLabel) => a.zIndex - b.zIndex || drawn.indexOf(a) - drawn.indexOf(b);
    return labels
      .filter((label) => label.parent)
      .sort(byDrawingOrder)
      .at(-1);
  }
}

/**
 * Battles and own labels come before building, so a click on a label in build mode does not build
 * beneath it.
 */
function clickInGame(input: InputManager, pointer: MapPointer): void {
  const target = input.findTargetAt(pointer);
  if (target instanceof BattleMarker) target.showBattleInfo();
  else if (target) input.onLabelClick(target, pointer);
  else if (input.isBuildMode) input.onBuildClick(pointer);
  else if (input.game.isPoliticalMapMode()) clickOnLand(input, pointer);
}

/** Lets go of the selection first. */
function clickOnLand(input: InputManager, pointer: MapPointer): void {
  // This click is used up by letting go; it takes another one to open the diplomacy window.
  if (input.selectedUnitLabels.length > 0) {
    input.unselectEverything(true);
    input.previouslySelectedUnitIds.clear();
    return;
  }
  const province = input.game.camera.getProvinceFromMousePosition(pointer);
  if (province) input.onProvinceClickPolitical(province, pointer);
}
