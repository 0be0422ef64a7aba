/**
 * On touch screens sliders ignore the pointer, so that a swipe across one scrolls its list, and the element around it
 * gets the touch. They are moved from here.
 */
import { TOUCH_MOVE_THRESHOLD_PX } from '../device/device';
import { isPointerWithin } from '../device/pressedButton';

interface SliderDrag {
  input: HTMLInputElement;
  startX: number;
  startValue: string;
  isSliding: boolean;
}

function moveThumb(input: HTMLInputElement, clientX: number): void {
  const { left, width } = input.getBoundingClientRect();
  const min = Number(input.min || 0);
  const max = Number(input.max || 100);
  // The input itself clamps the value and snaps it to its step.
  input.value = String(min + ((clientX - left) / width) * (max - min));
  input.dispatchEvent(new Event('input', { bubbles: true }));
}

/** Not one below a menu or a list, which would be the target. */
function findTouchedSlider(event: PointerEvent): HTMLInputElement | undefined {
  const { target } = event;
  if (!(target instanceof Node)) return undefined;
  const sliders = [...document.querySelectorAll<HTMLInputElement>('input[type="range"]:enabled')];
  return sliders.find((slider) => slider.parentElement?.contains(target) && isPointerWithin(slider, event));
}

export function installTouchSliders(): void {
  let drag: SliderDrag | null = null;

  function onPointerDown(event: PointerEvent): void {
    if (event.pointerType !== 'touch' || !event.isPrimary) return;
    const input = findTouchedSlider(event);
    drag = input ? { input, startX: event.clientX, startValue: input.value, isSliding: false } : null;
  }

  function onPointerMove({ isPrimary, clientX }: PointerEvent): void {
    if (!drag || !isPrimary) return;
    drag.isSliding ||= Math.abs(clientX - drag.startX) > TOUCH_MOVE_THRESHOLD_PX;
    if (drag.isSliding) moveThumb(drag.input, clientX);
  }

  function onPointerUp({ isPrimary, clientX }: PointerEvent): void {
    if (!drag || !isPrimary) return;
    if (!drag.isSliding) moveThumb(drag.input, clientX);
    if (drag.input.value !== drag.startValue) drag.input.dispatchEvent(new Event('change', { bubbles: true }));
    drag = null;
  }

  function onPointerCancel(): void {
    drag = null;
  }

  document.addEventListener('pointerdown', onPointerDown, true);
  document.addEventListener('pointermove', onPointerMove, true);
  document.addEventListener('pointerup', onPointerUp, true);
  document.addEventListener('pointercancel', onPointerCancel, true);
}
