import { clamp } from '@/app/clamp';

export interface DragHandlers {
  move: (event: PointerEvent) => void;
  /** The pointer was lifted; not called when the browser takes the gesture over. */
  release?: (event: PointerEvent) => void;
}

/** Follows the pressed pointer all over the window until it is lifted. Returns a function that ends the drag early. */
export function followPointer({ move, release }: DragHandlers): () => void {
  const onRelease = (event: PointerEvent) => {
    release?.(event);
    stop();
  };
  const stop = () => {
    window.removeEventListener('pointermove', move);
    window.removeEventListener('pointerup', onRelease);
    window.removeEventListener('pointercancel', stop);
  };
  window.addEventListener('pointermove', move);
  window.addEventListener('pointerup', onRelease);
  window.addEventListener('pointercancel', stop);
  return stop;
}

/** How far along an element the pointer is, from 0 at its left edge to 1 at its right. */
export function fractionAlong(element: Element, event: { clientX: number }): number {
  const { left, width } = element.getBoundingClientRect();
  return width > 0 ? clamp((event.clientX - left) / width, 0, 1) : 0;
}
