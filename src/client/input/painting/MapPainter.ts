import { TOUCH_MOVE_THRESHOLD_PX } from '@/app/device/device';
import { KeyboardManager } from '@/app/keys/KeyboardManager';
import type { Province } from '@/simulation/provinces/Province';
import type { ClientGame } from '../../game/ClientGame';
import { distanceOnScreen, LEFT_BUTTON, type MapPointer, RIGHT_BUTTON } from '../pointer/mapPointer';

export interface Brush {
  onPaint(province: Province, pointer: MapPointer): void;
  onErase(province: Province, pointer: MapPointer): void;
  /** If the brush knows this, a tap on what it has painted erases it: a finger has no other button. */
  isPainted?(province: Province): boolean;
}

type Stroke = 'onPaint' | 'onErase';

/** Turns strokes into provinces: the left button or a finger paints, the right button erases. */
export class MapPainter {
  active = false;
  private stroke: Stroke | null = null;
  /** A finger paints only once it moves or lifts, because it may yet become half of a pinch. */
  private touchStart: MapPointer | null = null;

  constructor(
    private readonly game: Pick<ClientGame, 'camera'>,
    private readonly brush: Brush,
  ) {}

  setActive(isActive: boolean): void {
    this.active = isActive;
    if (!isActive) this.endStroke();
  }

  onPointerDown(pointer: MapPointer): void {
    const isSecondFinger = this.touchStart !== null || this.stroke !== null;
    this.endStroke();
    if (pointer.pointerType === 'touch') {
      if (KeyboardManager.isInputFocused()) KeyboardManager.closeOnScreenKeyboard();
      else if (!isSecondFinger) this.touchStart = pointer;
    } else if (pointer.button === LEFT_BUTTON) this.beginStroke('onPaint', pointer);
    else if (pointer.button === RIGHT_BUTTON) this.beginStroke('onErase', pointer);
  }

  onPointerMove(pointer: MapPointer): void {
    const { touchStart } = this;
    if (touchStart && distanceOnScreen(touchStart, pointer) > TOUCH_MOVE_THRESHOLD_PX)
      this.beginStroke('onPaint', touchStart);
    this.apply(pointer);
  }

  onPointerUp(): void {
    if (this.touchStart) {
      const province = this.game.camera.getProvinceFromMousePosition(this.touchStart);
      const isPainted = province && this.brush.isPainted?.(province);
      this.beginStroke(isPainted ? 'onErase' : 'onPaint', this.touchStart);
    }
    this.endStroke();
  }

  endStroke(): void {
    this.stroke = null;
    this.touchStart = null;
  }

  private beginStroke(stroke: Stroke, pointer: MapPointer): void {
    this.stroke = stroke;
    this.touchStart = null;
    this.apply(pointer);
  }

  private apply(pointer: MapPointer): void {
    const province = this.stroke && this.game.camera.getProvinceFromMousePosition(pointer);
    if (this.stroke && province) this.brush[this.stroke](province, pointer);
  }
}
