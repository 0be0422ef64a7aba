/*
 * Turns wheel, pointer and touch events on the canvas into zooms and pans of the camera. The
 * methods are mixed into `Camera`, so the state of a gesture lives in the camera's fields, and the
 * drag flag is shared by the middle button and the pinch. Moves are ignored until a press or a
 * touch with two fingers has set that state. The wheel asks for an eased zoom, while a pinch sets
 * the zoom directly and then pans.
 */
import { MIDDLE_BUTTON, RIGHT_BUTTON } from '../pointer/mapPointer';
import type { Camera } from './Camera';

/** Shares of the zoom by which one notch of the wheel changes it. */
const NOTCH_IN = 0.25;
/**
 * Not the inverse of a notch in: one in and one out leave 1.25 × 0.825, about 1.03 times the zoom.
 */
const NOTCH_OUT = 0.175;
/** A Mac's trackpad sends many more wheel events than a mouse. */
const MAC_NOTCH_SHARE = 0.5;

/** Of the fingers on the map: a thumb that rests on a panel has no part in it. */
function measurePinch({ targetTouches }: TouchEvent) {
  const [a, b] = [targetTouches[0], targetTouches[1]];
  if (targetTouches.length !== 2 || !a || !b) return null;
  return {
    distance: Math.hypot(a.clientX - b.clientX, a.clientY - b.clientY),
    midpoint: { x: (a.clientX + b.clientX) / 2, y: (a.clientY + b.clientY) / 2 },
  };
}

/** The wheel, the middle button and the pinch. */
export class CameraGestures {
  listenToGestures(this: Camera, canvas: HTMLElement): void {
    // The handlers call `preventDefault`, which a browser ignores in passive listeners; the page
    // itself would then scroll or zoom.
    const active = { passive: false };
    canvas.addEventListener('wheel', (event) => this.onScroll(event), active);
    canvas.addEventListener('pointerdown', (event) => this.onMouseDown(event));
    canvas.addEventListener('pointermove', (event) => this.onMouseMove(event));
    canvas.addEventListener('pointerup', (event) => this.onMouseUp(event));
    canvas.addEventListener('contextmenu', (event) => event.preventDefault());
    canvas.addEventListener('touchstart', (event) => this.onTouchStart(event), active);
    canvas.addEventListener('touchmove', (event) => this.onTouchMove(event), active);
    canvas.addEventListener('touchend', (event) => this.onTouchEnd(event), active);
    canvas.addEventListener('touchcancel', (event) => this.onTouchEnd(event), active);
  }

  onScroll(this: Camera, event: WheelEvent): void {
    event.preventDefault();
    event.stopPropagation();
    if (this.isLocked) return;
    // Only the direction of the wheel counts, not the size of its delta. A delta of 0, as in
    // sideways scrolling, gives a notch of 0.
    const notch = event.deltaY < 0 ? NOTCH_IN : -NOTCH_OUT * Math.sign(event.deltaY);
    const share = navigator.platform.includes('Mac') ? MAC_NOTCH_SHARE : 1;
    // Builds on the zoom asked for, not on the one shown, so quick notches add up during the
    // animation: 0.6, 0.75, 0.9375.
    this.zoomTowards(this.targetGameZoom * (1 + notch * share), { x: event.clientX, y: event.clientY });
  }

  onMouseDown(this: Camera, event: PointerEvent): void {
    if (event.button === MIDDLE_BUTTON || event.button === RIGHT_BUTTON) event.preventDefault();
    if (event.button !== MIDDLE_BUTTON) return;
    // Keeps the moves and the release coming to the canvas when the pointer leaves it during the
    // drag.
    this.game.renderer.canvas.setPointerCapture(event.pointerId);
    this.isDragging = true;
    this.draggingOriginScreen = { x: event.clientX, y: event.clientY };
  }

  onMouseMove(this: Camera, event: PointerEvent): void {
    if (!this.draggingOriginScreen) return;
    const pointer = { x: event.clientX, y: event.clientY };
    this.panByScreenDrag(this.draggingOriginScreen, pointer);
    // The next move is measured from here; without this step the distance already covered would be
    // panned again.
    this.draggingOriginScreen = pointer;
  }

  /** The page reports only the release of the last button held, which need not be the middle one. */
  onMouseUp(this: Camera, event: PointerEvent): void {
    if (!this.draggingOriginScreen || event.pointerType === 'touch') return;
    this.draggingOriginScreen = null;
    this.isDragging = false;
  }

  onTouchStart(this: Camera, event: TouchEvent): void {
    const pinch = measurePinch(event);
    if (!pinch) return;
    event.preventDefault();
    this.touchPinching = true;
    this.isDragging = true;
    this.lastTouchDistance = pinch.distance;
    this.lastTouchMidpoint = pinch.midpoint;
  }

  onTouchMove(this: Camera, event: TouchEvent): void {
    const pinch = measurePinch(event);
    if (!pinch || !this.touchPinching) return;
    event.preventDefault();
    if (this.isLocked) return;
    // Fingers that met in one point have a distance of 0, and dividing by it would ruin the zoom.
    const spread = this.lastTouchDistance > 0 ? pinch.distance / this.lastTouchDistance : 1;
    // Zooms about the old midpoint first, then drags that point to the new one. The pan converts
    // pixels with the current scale, so it has to follow the zoom.
    this.zoomAtScreenPoint(this.lastTouchMidpoint, this.currentGameZoomScale * spread);
    this.panByScreenDrag(this.lastTouchMidpoint, pinch.midpoint);
    this.lastTouchDistance = pinch.distance;
    this.lastTouchMidpoint = pinch.midpoint;
  }

  onTouchEnd(this: Camera, event: TouchEvent): void {
    // Lifting a third finger leaves two on the map, and the pinch goes on.
    if (!this.touchPinching || event.targetTouches.length >= 2) return;
    this.touchPinching = false;
    this.isDragging = false;
    this.touchPinchEndTime = performance.now();
  }
}
