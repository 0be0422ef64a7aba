export const LEFT_BUTTON = 0;
export const MIDDLE_BUTTON = 1;
export const RIGHT_BUTTON = 2;

/** A mouse, pen or finger on the map, in window pixels. */
export interface MapPointer {
  x: number;
  y: number;
  pointerType: string;
  button: number;
  isPrimary: boolean;
  shiftKey: boolean;
  ctrlKey: boolean;
  /** When it happened, in ms, which after a slow frame is well before it is handled. */
  timeStamp: number;
}

export function toMapPointer(event: PointerEvent): MapPointer {
  const { clientX: x, clientY: y, pointerType, button, isPrimary, shiftKey, ctrlKey, timeStamp } = event;
  return { x, y, pointerType, button, isPrimary, shiftKey, ctrlKey, timeStamp };
}

export function distanceOnScreen(a: MapPointer, b: MapPointer): number {
  return Math.hypot(a.x - b.x, a.y - b.y);
}
