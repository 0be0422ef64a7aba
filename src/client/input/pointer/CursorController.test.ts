// @vitest-environment happy-dom
import { expect, it } from 'vitest';
import { CursorController } from './CursorController';

it("shows the mode's cursor over a label's, and the label's again when the mode lets go", () => {
  const canvas = document.createElement('canvas');
  const cursors = new CursorController(canvas);
  cursors.setLayer('mode', 'crosshair');
  // Set second and still outranked: the layer decides, not the order of calls.
  cursors.setLayer('labelHover', 'pointer');
  expect(canvas.style.cursor).toBe('crosshair');
  cursors.clearLayer('mode');
  expect(canvas.style.cursor).toBe('pointer');

  // Changes the style directly, so restore must bring back the remembered winner.
  canvas.style.cursor = 'inherit';
  cursors.restore();
  expect(canvas.style.cursor).toBe('pointer');
});
