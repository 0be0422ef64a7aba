import { TOUCH_HOLD_MS, TOUCH_MOVE_THRESHOLD_PX } from '../device/device';

/** A finger that has come down on an element and may turn into a hold. */
export class HeldFinger {
  private readonly timer: number;

  constructor(
    readonly target: Element,
    private readonly start: PointerEvent,
    onHold: (finger: HeldFinger) => void,
  ) {
    this.timer = window.setTimeout(() => onHold(this), TOUCH_HOLD_MS);
  }

  /** Nothing for a mouse, a second finger or a finger on the map, which has gestures of its own. */
  static from(event: PointerEvent, onHold: (finger: HeldFinger) => void): HeldFinger | null {
    const { target } = event;
    if (event.pointerType !== 'touch' || !event.isPrimary) return null;
    if (!(target instanceof Element) || target instanceof HTMLCanvasElement) return null;
    return new HeldFinger(target, event, onHold);
  }

  hasStrayed({ clientX, clientY }: PointerEvent): boolean {
    return Math.hypot(clientX - this.start.clientX, clientY - this.start.clientY) > TOUCH_MOVE_THRESHOLD_PX;
  }

  cancel(): void {
    window.clearTimeout(this.timer);
  }

  /** Sends what a mouse would have sent at the place of the finger. */
  imitateMouse(element: Element, type: string, init: MouseEventInit): boolean {
    const { clientX, clientY } = this.start;
    return element.dispatchEvent(new MouseEvent(type, { clientX, clientY, ...init }));
  }
}
