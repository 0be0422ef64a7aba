import { Graphics, type PointData } from 'pixi.js';
import type { Edges } from '@/simulation/maths/geometry';
import type { ClientGame } from '../../game/ClientGame';
import type { MapPointer } from '../pointer/mapPointer';

/** A press that strays no more pixels than this is still a click. */
const CLICK_TOLERANCE = 5;
const FILL = { color: 0x005f73, alpha: 0.3 };
const OUTLINE = { width: 2, color: 0x001219, alpha: 0.9 };

/** The box that the player draws around units. */
export class DragSelector {
  readonly graphics = new Graphics({ label: 'DragSelector', visible: false });
  private drag: { from: PointData; to: PointData } | null = null;

  constructor(private readonly game: ClientGame) {
    game.uiStage.addChild(this.graphics);
  }

  onMouseDown(point: PointData): void {
    this.drag = { from: point, to: point };
  }

  onMouseMove(point: PointData): void {
    if (this.drag) this.drag.to = point;
  }

  /** Selects what is in the box; a mere line holds nothing. False when the press never became a box. */
  onMouseUp(pointer: MapPointer): boolean {
    this.onMouseMove(pointer);
    const { box } = this;
    this.cancel();
    const hasArea = box && box.right > box.left && box.bottom > box.top;
    if (hasArea) this.game.inputManager.selectUnitsInRectangle(box, pointer.shiftKey);
    return box !== null;
  }

  cancel(): void {
    this.drag = null;
  }

  update(): void {
    const { box, graphics } = this;
    graphics.visible = box !== null;
    if (!box) return;
    const { left, top, right, bottom } = box;
    graphics
      .clear()
      .rect(left, top, right - left, bottom - top)
      .fill(FILL)
      .stroke(OUTLINE);
  }

  private get box(): Edges | null {
    const { isBuildMode, isChoosingCountry } = this.game.inputManager;
    if (!this.drag || isBuildMode || isChoosingCountry) return null;
    const { from, to } = this.drag;
    if (Math.abs(to.x - from.x) <= CLICK_TOLERANCE && Math.abs(to.y - from.y) <= CLICK_TOLERANCE) return null;
    const [left, right] = [Math.min(from.x, to.x), Math.max(from.x, to.x)];
    return { left, right, top: Math.min(from.y, to.y), bottom: Math.max(from.y, to.y) };
  }
}
