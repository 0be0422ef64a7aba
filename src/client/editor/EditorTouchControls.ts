import type { MapPointer } from '../input/pointer/mapPointer';
import { TouchControls } from '../input/touch/TouchControls';

/** With no units to select, a tap is a click, a drag always pans and a hold is nothing. */
export class EditorTouchControls extends TouchControls {
  protected override get isPainting(): boolean {
    return this.game.editorPaintMode;
  }

  protected override get isDragToSelect(): boolean {
    return false;
  }

  protected override onTap(point: MapPointer): void {
    this.game.scenarioEditorInputManager?.onLeftClick(point);
  }

  protected override onHold(): void {}

  protected override onDrawing(): void {}

  protected override dropDrawing(): void {}
}
