/*
 * Draws lines on the given graphics from the labels of carriers to the labels of their fighters,
 * starting from the selected units.
 */
import type { Graphics } from 'pixi.js';
import type { ClientGame } from '../../game/ClientGame';
import { unitsOf } from '../../units/selectionCommands';

const LINE = { width: 4, color: 0xffffbb, alpha: 0.3 };

/** Joins each carrier to its fighters while either of them is selected. */
export function drawCarrierLinks(graphics: Graphics, game: ClientGame): void {
  const { unitController, inputManager, gameProcessor } = game;
  // A carrier stands for itself and a fighter for the carrier it belongs to; a unit with neither
  // adds an empty list, which `flatMap` drops.
  const carriers = unitsOf(inputManager.selectedUnitLabels).flatMap((unit) =>
    unit.type === 'aircraftCarrier' ? unit : (unit.carrier ?? []),
  );
  graphics.visible = carriers.length > 0;
  if (!graphics.visible) return;

  graphics.clear();
  for (const { unitList, baseLabelScreenPosition: from } of unitController.labelsOf(carriers)) {
    // The link is stored on the carrier's side, as the id of its fighter unit.
    const fighters = unitList.map((carrier) => gameProcessor.UNITS.get(carrier.carrierFighterId));
    for (const { baseLabelScreenPosition: to } of unitController.labelsOf(fighters)) {
      graphics.moveTo(from.x, from.y).lineTo(to.x, to.y).stroke(LINE);
    }
  }
}
