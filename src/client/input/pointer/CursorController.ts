import { gameConfig } from '@/simulation/config/gameConfig';

type CursorLayer = 'labelHover' | 'mode';

/** The canvas's cursor, from layers that do not undo each other: the mode's wins over that of a hovered label. */
export class CursorController {
  private readonly layers: Record<CursorLayer, string | null> = { labelHover: null, mode: null };
  private currentCursor: string | null = null;

  constructor(private readonly canvas: HTMLElement) {}

  setLayer(name: CursorLayer, cursor: string | null): void {
    this.layers[name] = cursor;
    const winner = this.layers.mode ?? this.layers.labelHover ?? gameConfig.cursorDefault;
    if (winner !== this.currentCursor) this.canvas.style.cursor = winner;
    this.currentCursor = winner;
  }

  /** For when something else has changed the canvas's cursor. */
  restore(): void {
    this.canvas.style.cursor = this.currentCursor ?? '';
  }

  clearLayer(name: CursorLayer): void {
    this.setLayer(name, null);
  }
}
