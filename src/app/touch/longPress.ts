/** A long press is the touch screen's right click. */
import { TOUCH_HOLD_MS } from '../device/device';
import { HeldFinger } from './HeldFinger';

/** Text fields keep the platform's own menu; sliders and the select button are held in order to be dragged. */
const EXCLUDED = 'input, textarea, [contenteditable], .touch_select_button';

const isExcluded = ({ target }: Event): boolean => target instanceof Element && target.closest(EXCLUDED) !== null;

function swallow(event: Event): void {
  event.preventDefault();
  event.stopImmediatePropagation();
}

export function installLongPress(): void {
  let pending: HeldFinger | null = null;
  let lastPointerWasTouch = false;
  let swallowsNextClick = false;
  let pressedAt = 0;

  function cancel(): void {
    pending?.cancel();
    pending = null;
  }

  function fire(finger: HeldFinger): void {
    cancel();
    swallowsNextClick = true;
    finger.imitateMouse(finger.target, 'contextmenu', { bubbles: true, cancelable: true, button: 2 });
  }

  function onPointerDown(event: PointerEvent): void {
    cancel();
    swallowsNextClick = false;
    pressedAt = event.timeStamp;
    lastPointerWasTouch = event.pointerType === 'touch';
    if (!isExcluded(event)) pending = HeldFinger.from(event, fire);
  }

  /** After a stall the timer can run ahead of a lift that came in time. That was a tap, and keeps its click. */
  function onPointerUp(event: PointerEvent): void {
    cancel();
    if (event.isTrusted && event.timeStamp - pressedAt < TOUCH_HOLD_MS) swallowsNextClick = false;
  }

  function onContextMenu(event: Event): void {
    if (!event.isTrusted || !lastPointerWasTouch || isExcluded(event)) return;
    swallow(event);
    if (pending) fire(pending);
  }

  window.addEventListener('pointerdown', onPointerDown, true);
  window.addEventListener('pointermove', (event) => pending?.hasStrayed(event) && cancel(), true);
  window.addEventListener('pointerup', onPointerUp, true);
  window.addEventListener('pointercancel', cancel, true);
  window.addEventListener('contextmenu', onContextMenu, true);
  window.addEventListener('click', (event) => event.isTrusted && swallowsNextClick && swallow(event), true);
}
