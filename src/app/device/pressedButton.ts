export function isPointerWithin(element: Element, { clientX, clientY }: MouseEvent): boolean {
  const { left, right, top, bottom } = element.getBoundingClientRect();
  return clientX >= left && clientX <= right && clientY >= top && clientY <= bottom;
}

/**
 * A button shrinks while it is pressed, so a press near its edge is released beside it and the browser gives the click
 * to its parent. This hands such a click back to the button.
 */
export function installPressedButtonCorrection(): void {
  let pressed: Element | null = null;

  function onPointerDown({ target }: PointerEvent): void {
    pressed = target instanceof Element ? target.closest('.standard_button') : null;
  }

  function onClick(event: MouseEvent): void {
    const button = pressed;
    const { target } = event;
    pressed = null;
    if (!button || !event.isTrusted || !(target instanceof Node)) return;
    if (button.contains(target) || !target.contains(button) || !isPointerWithin(button, event)) return;
    event.stopPropagation();
    button.dispatchEvent(new MouseEvent('click', event));
  }

  document.addEventListener('pointerdown', onPointerDown, true);
  document.addEventListener('click', onClick, true);
}
