/** A finger that rests on an element hovers over it, so that touch screens get the tooltips of the mouse. */
import type { EventBus } from '../bus/bus';
import { HeldFinger } from './HeldFinger';

const TAPPED_TOOLTIP_MS = 3000;
const HIDE_EVENTS = ['hide-basic-tooltip', 'hide-rich-tooltip', 'hide-tooltip', 'hide-build-tooltip'] as const;
const HOVER_EVENTS = ['mouseover', 'mouseenter', 'mousemove', 'mouseout', 'mouseleave'] as const;

/** The elements under the resting finger, from its target outward. */
let hovered: Element[] = [];
let lastPointerWasTouch = false;

export function wasLastPointerTouch(): boolean {
  return lastPointerWasTouch;
}

/**
 * Stops short of the html element: a button in a div gives [button, div, body]. No element gives
 * an empty list.
 */
function chainFrom(element: Element | null): Element[] {
  return element && element !== document.documentElement ? [element, ...chainFrom(element.parentElement)] : [];
}

/**
 * Runs when the hold timer fires. From here on a filled `hovered` means that a hover has begun,
 * which endHover and onPointerUp rely on. 'mouseenter' does not bubble, so each element gets its
 * own, outermost first as with a real mouse; the list itself stays innermost first for
 * 'mouseleave'.
 */
function startHover(finger: HeldFinger): void {
  hovered = chainFrom(finger.target);
  finger.imitateMouse(finger.target, 'mousemove', { bubbles: true });
  finger.imitateMouse(finger.target, 'mouseover', { bubbles: true });
  for (const element of hovered.toReversed()) finger.imitateMouse(element, 'mouseenter', { bubbles: false });
}

export function installTouchHover(bus: EventBus): void {
  let finger: HeldFinger | null = null;
  let hideTimer: number | undefined;

  function hideTooltips(): void {
    for (const event of HIDE_EVENTS) bus.$emit(event);
  }

  // Also called when no hover has begun; then it only stops the hold timer, and no mouse events or
  // hide events go out.
  function endHover(): void {
    finger?.cancel();
    if (finger && hovered.length > 0) {
      finger.imitateMouse(finger.target, 'mouseout', { bubbles: true });
      for (const element of hovered) finger.imitateMouse(element, 'mouseleave', { bubbles: false });
      hideTooltips();
    }
    finger = null;
    hovered = [];
  }

  function onPointerDown(event: PointerEvent): void {
    lastPointerWasTouch = event.pointerType === 'touch';
    if (!lastPointerWasTouch) return;
    endHover();
    // A timer left from an earlier tap would otherwise close a tooltip that this touch is about to
    // open.
    window.clearTimeout(hideTimer);
    hideTooltips();
    finger = HeldFinger.from(event, startHover);
  }

  function onPointerMove(event: PointerEvent): void {
    if (event.pointerType !== 'touch') lastPointerWasTouch = false;
    else if (finger?.hasStrayed(event)) endHover();
  }

  function onPointerUp(event: PointerEvent): void {
    if (event.pointerType !== 'touch') return;
    // Still empty means that the hold never became a hover, as with a tap. What the tap opens gets
    // no 'mouseleave' to close it, so a timer does. This has to be asked before endHover empties
    // the list.
    if (hovered.length === 0) {
      window.clearTimeout(hideTimer);
      hideTimer = window.setTimeout(hideTooltips, TAPPED_TOOLTIP_MS);
    }
    endHover();
  }

  /** After a tap the browser pretends that a mouse came by, and never takes it away again. */
  function dropBrowserImitation(event: Event): void {
    // Events sent by imitateMouse are not trusted and pass. Listening on the window in the capture
    // phase stops the browser's own before they reach an element.
    if (lastPointerWasTouch && event.isTrusted) event.stopImmediatePropagation();
  }

  window.addEventListener('pointerdown', onPointerDown, true);
  window.addEventListener('pointermove', onPointerMove, true);
  window.addEventListener('pointerup', onPointerUp, true);
  window.addEventListener('pointercancel', endHover, true);
  for (const type of HOVER_EVENTS) window.addEventListener(type, dropBrowserImitation, true);
}
