/*
 * Floats a red text up from a unit's label in two chained animations, a rise of 3000 ms and then a
 * fade of 500 ms. The label stays in the controller's finalStandLabels until the fade completes,
 * which keeps a second text from starting over the same stack.
 */
import { BitmapText } from 'pixi.js';
import type { Unit } from '@/simulation/units/Unit';
import { between } from './models/effects';
import type { UnitController } from './UnitController';

const RISE_MS = 3000;
const FADE_MS = 500;
const STYLE = { fontFamily: 'buildingLevelText', fontSize: 64, letterSpacing: 2 };

/** Lets the words rise from a stack that will fight to the last, unless they are still there from before. */
export function showFinalStand(controller: UnitController, unit: Unit): void {
  const { finalStandLabels, game } = controller;
  const label = controller.labelOf(unit);
  // A unit without a label, or out of view, is not recorded, so a later call can still show the
  // text.
  if (!label?.stack.isInView || finalStandLabels.has(label)) return;
  finalStandLabels.add(label);

  const { x, y } = label.unitSprite?.parent ? label.unitSprite : label.baseWorldPosition;
  const scale = between(0.05, 0.06);
  const text = new BitmapText({ text: 'Final Stand', style: STYLE, tint: 0xff3333, anchor: 0.5, scale, x, y });
  game.miscEffectsTextContainer.addChild(text);

  const [dx, dy] = [between(-5, 5), between(-22, -18)];
  const { animations } = game;
  const vanish = () => {
    finalStandLabels.delete(label);
    text.destroy();
  };
  // Growth to double size spans both phases, 3500 ms, and so ends with the fade.
  animations.animate(text.scale, { x: 2 * scale, y: 2 * scale }, RISE_MS + FADE_MS);
  animations.animate(text, { x: x + dx, y: y + dy }, RISE_MS, {
    onComplete: () => {
      text.x = x + dx;
      animations.animate(text, { x: x + 1.1 * dx, y: y + 1.1 * dy, alpha: 0 }, FADE_MS, { onComplete: vanish });
    },
  });
}
