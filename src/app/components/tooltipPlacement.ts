import type { Point } from '@/simulation/maths/geometry';
import { keepInside } from '../clamp';
import { wasLastPointerTouch } from '../touch/touchTooltips';

const MOUSE_GAP_PX = 15;
const FINGER_GAP_PX = 40;

export function getElementZoom(element: Element): number {
  return Number.parseFloat(getComputedStyle(element).zoom) || 1;
}

/** How many screen pixels one of the element's own pixels takes. */
export function getCumulativeZoom(element: Element | null): number {
  if (!element) return 1;
  const scale = Number.parseFloat(getComputedStyle(element).scale) || 1;
  return scale * getElementZoom(element) * getCumulativeZoom(element.parentElement);
}

/** One that has no room on either side starts at the window's edge: its first lines matter most. */
function besideMouse(position: number, size: number, limit: number): number {
  const after = position + MOUSE_GAP_PX;
  return after + size > limit ? Math.max(0, position - MOUSE_GAP_PX - size) : after;
}

/** Above the finger where there is room, else beside it, and always toward the middle of the window. */
function clearOfFinger(x: number, y: number, width: number, height: number): Point {
  const clampX = (left: number) => keepInside(left, width, window.innerWidth);
  const isRightHalf = x > window.innerWidth / 2;
  const above = y - FINGER_GAP_PX - height;
  if (above >= 0) return { x: clampX(isRightHalf ? x - width : x), y: above };
  return {
    x: clampX(isRightHalf ? x - FINGER_GAP_PX - width : x + FINGER_GAP_PX),
    y: keepInside(y - height / 2, height, window.innerHeight),
  };
}

/** The top-left corner for a tooltip of this size, shown for a pointer at (x, y). */
export function getTooltipPosition(
  x: number,
  y: number,
  width: number,
  height: number,
  touch = wasLastPointerTouch(),
): Point {
  if (touch) return clearOfFinger(x, y, width, height);
  return { x: besideMouse(x, width, window.innerWidth), y: besideMouse(y, height, window.innerHeight) };
}

/** The same for a tooltip element, in the pixels of its own zoom. */
export function getElementTooltipPosition(element: HTMLElement, x: number, y: number): Point {
  const zoom = getElementZoom(element);
  const position = getTooltipPosition(x, y, element.offsetWidth * zoom, element.offsetHeight * zoom);
  return { x: position.x / zoom, y: position.y / zoom };
}
