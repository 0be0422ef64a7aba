/*
 * Interprets a single finger on the map as one gesture with a state that decides what moving and
 * lifting do. A finger starts as pending; straying turns it into a pan or a box, and resting until
 * the timer fires turns it into a move order or a box. Lifting completes the gesture and then
 * resets it, while a second finger or a cancelled touch resets it without completing. The drawing
 * itself is done by the InputManager's mouse tools, which are called directly. Camera dragging is
 * switched on and off with the pan.
 */
import { TOUCH_HOLD_MS, TOUCH_MOVE_THRESHOLD_PX } from '@/app/device/device';
import { KeyboardManager } from '@/app/keys/KeyboardManager';
import type { ClientGame } from '../../game/ClientGame';
import { distanceOnScreen, type MapPointer, toMapPointer } from '../pointer/mapPointer';
import { isOnSelectButton, moveSelectButton } from './touchSelectButton';

const VIBRATION_MS = 15;

/** A finger is "pending" until it moves, lifts or has rested long enough. "selectMode" follows the select button. */
type GestureState = 'pending' | 'pan' | 'boxSelect' | 'selectMode' | 'moveOrder' | 'moveSelectButton';

interface Gesture {
  state: GestureState;
  pointerId: number;
  /**
   * Stays fixed, as straying is measured from here, while lastPanPoint moves along with the pan.
   */
  startPoint: MapPointer;
  lastPanPoint: MapPointer;
}

/**
 * One finger on the map. A tap is a click and a drag pans; a hold draws a move order, or without a selection shows
 * the province card and draws a box. Two fingers are the camera's pinch.
 */
export class TouchControls {
  /**
   * Null while fingers may still be down: during a pinch, while painting, or after a touch that
   * only closed the keyboard.
   */
  gesture: Gesture | null = null;
  /** Where each finger on the map is, by its pointer id. */
  private readonly fingers = new Map<number, MapPointer>();
  private holdTimeout: ReturnType<typeof setTimeout> | undefined;

  constructor(protected readonly game: ClientGame) {
    const canvas: HTMLElement = game.renderer.canvas;
    const listen = (
      type: 'pointerdown' | 'pointermove' | 'pointerup' | 'pointercancel',
      handle: (pointerId: number, point: MapPointer) => void,
    ) =>
      canvas.addEventListener(type, (event) => {
        // Mouse and pen are left to the pointer dispatch, which in turn leaves touches to this
        // class.
        if (event.pointerType === 'touch') handle(event.pointerId, toMapPointer(event));
      });
    listen('pointerdown', (pointerId, point) => this.onFingerDown(pointerId, point));
    listen('pointermove', (pointerId, point) => this.onFingerMove(pointerId, point));
    listen('pointerup', (pointerId, point) => this.onFingerUp(pointerId, point));
    listen('pointercancel', (pointerId) => {
      // The gesture is dropped without being completed, so an interrupted touch neither clicks nor
      // gives an order.
      this.fingers.delete(pointerId);
      if (pointerId === this.gesture?.pointerId) this.reset();
    });
    // The browser would follow a tap with a click, on the window that the tap has just opened under the finger.
    canvas.addEventListener('touchend', (event) => event.cancelable && event.preventDefault());
  }

  protected get isPainting(): boolean {
    return this.game.inputManager.activePainter !== undefined;
  }

  protected get isDragToSelect(): boolean {
    return this.game.$store.state.touchDragToSelect;
  }

  protected onTap(point: MapPointer): void {
    this.game.inputManager.onMouse1Up(point);
  }

  /** A box or a move order follows the finger; the province card goes once it strays. */
  protected onDrawing(gesture: Gesture, point: MapPointer): void {
    const { inputManager } = this.game;
    if (hasStrayed(gesture, point) && inputManager.lastProvinceInfoMouseEvent) inputManager.cancelProvinceInfoMenu();
    inputManager.dragSelector.onMouseMove(point);
    inputManager.slidingProvinceSelector.onMouseMove(point);
  }

  protected dropDrawing(): void {
    this.game.inputManager.cancelDrags();
    this.game.inputManager.cancelProvinceInfoMenu();
  }

  private onFingerDown(pointerId: number, point: MapPointer): void {
    const { $store } = this.game;
    // A primary finger is the first of a new touch, so entries left from an earlier one are stale
    // and would make it look like a pinch.
    if (point.isPrimary) this.fingers.clear();
    this.fingers.set(pointerId, point);
    // A second finger ends the first one's gesture here, before the check below returns.
    this.reset();
    if (this.fingers.size > 1 || this.isPainting) return;
    // With the keyboard open, the touch only closes it; no gesture is made, so lifting the finger
    // does not click.
    if (KeyboardManager.isInputFocused()) {
      KeyboardManager.closeOnScreenKeyboard();
      return;
    }
    const gesture: Gesture = { state: 'pending', pointerId, startPoint: point, lastPanPoint: point };
    this.gesture = gesture;
    if ($store.state.isMovingTouchSelectButton) {
      gesture.state = 'moveSelectButton';
      moveSelectButton($store, point);
    } else if (!isOnSelectButton(point)) {
      // A finger on the select button gets no hold timer and so stays pending until it lifts or
      // strays.
      if ($store.state.isTouchSelectModeActive) this.startBox(gesture, 'selectMode');
      else this.holdTimeout = setTimeout(() => this.onHold(gesture), TOUCH_HOLD_MS);
    }
  }

  private startBox(gesture: Gesture, state: 'boxSelect' | 'selectMode'): void {
    gesture.state = state;
    // Starts where the finger came down, not where it is now, so the distance needed to stray is
    // part of the box.
    this.game.inputManager.dragSelector.onMouseDown(gesture.startPoint);
  }

  protected onHold(gesture: Gesture): void {
    const { inputManager } = this.game;
    navigator.vibrate?.(VIBRATION_MS);
    // With units selected a hold can only mean an order, which runs through the same path as the
    // right mouse button.
    if (inputManager.selectedUnitLabels.length > 0) {
      gesture.state = 'moveOrder';
      inputManager.onMouse2down(gesture.startPoint);
    } else {
      this.startBox(gesture, 'boxSelect');
      inputManager.onMouseMoveProvinceInfoMenu(gesture.startPoint);
      this.game.tutorialController?.notice('tutorial:province-info-shown');
    }
  }

  private onFingerMove(pointerId: number, point: MapPointer): void {
    const { gesture } = this;
    const { camera, $store } = this.game;
    if (this.fingers.has(pointerId)) this.fingers.set(pointerId, point);
    if (gesture?.pointerId !== pointerId) return;
    // Comes before the states are handled, so the move that starts a pan also pans. With a
    // threshold of 10 px, a finger found at 12 px moves the map by the full 12.
    if (gesture.state === 'pending' && hasStrayed(gesture, point)) this.onStrayed(gesture);

    if (gesture.state === 'pan') {
      camera.isDragging = true;
      camera.panByScreenDrag(gesture.lastPanPoint, point);
      gesture.lastPanPoint = point;
    }
    if (gesture.state === 'moveSelectButton') moveSelectButton($store, point);
    this.onDrawing(gesture, point);
  }

  private onStrayed(gesture: Gesture): void {
    // Otherwise the timer would fire during the drag and turn it into a hold.
    clearTimeout(this.holdTimeout);
    if (this.isDragToSelect) this.startBox(gesture, 'boxSelect');
    else gesture.state = 'pan';
  }

  private onFingerUp(pointerId: number, point: MapPointer): void {
    const { gesture } = this;
    // Removed first, so that resumePanning counts only the fingers that remain.
    this.fingers.delete(pointerId);
    if (!gesture) this.resumePanning();
    if (gesture?.pointerId !== pointerId) return;
    // Must come before reset, which cancels the box or order that is being completed.
    this.complete(gesture, point);
    this.reset();
  }

  private complete(gesture: Gesture, point: MapPointer): void {
    const { inputManager, $store, $globalEvents } = this.game;
    switch (gesture.state) {
      case 'pending':
        // Judged by where the finger came down, so a slight slip off the button still counts as a
        // tap on it.
        if (isOnSelectButton(gesture.startPoint)) $globalEvents.$emit('touch-select-button-tap');
        else this.onTap(point);
        break;
      case 'boxSelect':
        inputManager.dragSelector.onMouseUp(point);
        this.game.tutorialController?.notice('tutorial:units-box-selected');
        break;
      case 'selectMode':
        // Select mode serves one touch and is switched off whether that was a box or a tap.
        $store.commit('isTouchSelectModeActive', false);
        if (hasStrayed(gesture, point)) inputManager.dragSelector.onMouseUp(point);
        else inputManager.onMouse1Up({ ...point, shiftKey: true });
        break;
      case 'moveOrder':
        inputManager.onMouse2Up(point);
        break;
      case 'moveSelectButton':
        $store.commit('isMovingTouchSelectButton', false);
    }
  }

  /** The finger that stays down after a pinch pans on. */
  private resumePanning(): void {
    // Takes the first entry of the map, an id with its latest point, or undefined when no finger
    // is left.
    const [finger] = this.fingers;
    if (!finger || this.fingers.size > 1 || this.isDragToSelect || this.isPainting) return;
    const [pointerId, point] = finger;
    // The pan starts at the finger's present place, so the map does not jump by the distance
    // covered during the pinch.
    this.gesture = { state: 'pan', pointerId, startPoint: point, lastPanPoint: point };
  }

  /** Whatever the gesture had drawn and not completed is dropped. */
  private reset(): void {
    // With no gesture there is nothing to drop, and the drags of a painter or the mouse are left
    // alone.
    if (!this.gesture) return;
    clearTimeout(this.holdTimeout);
    if (this.gesture.state === 'pan') this.game.camera.isDragging = false;
    this.gesture = null;
    this.dropDrawing();
  }
}

/**
 * Measures the straight distance from the start, not the path, and exactly the threshold does not
 * count. A finger that goes out 80 px and comes back to its start has not strayed at the end, so
 * in select mode it clicks.
 */
function hasStrayed({ startPoint }: Gesture, point: MapPointer): boolean {
  return distanceOnScreen(startPoint, point) > TOUCH_MOVE_THRESHOLD_PX;
}
