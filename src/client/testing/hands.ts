// A player at the test client: mouse, fingers and keys, as events on its canvas.

import type { PointData } from 'pixi.js';
import { expect, vi } from 'vitest';
import { recruit } from '@/simulation/testing/testForces';
import { createTestMap } from '@/simulation/testing/testMap';
import { present } from '@/simulation/testing/testWorld';
import type { Unit } from '@/simulation/units/Unit';
import { createPlayingClient } from './testClient';

export type Cell = [column: number, row: number];

/** A paused game as country A with no unit in it and no computer player awake, seen from close by. */
export function createCommandPost(map = createTestMap()) {
  const client = createPlayingClient('A', {}, map);
  const { game, run, at, country } = client;
  for (const actor of game.gameProcessor.AI_ACTORS) actor.isEnabled = false;
  for (const unit of game.gameProcessor.UNITS) game.gameProcessor.destroyUnit(unit);
  const setSpeed = (speed: number) => {
    game.$globalEvents.$emit('click-game-speed-change', speed);
    run(200);
  };
  game.camera.zoomAtScreenPoint(game.camera.screenCenter, 2);
  setSpeed(0);

  const send = vi.spyOn(game.networkCommunicator, 'sendGameActionOrder');
  const pointer = (type: 'down' | 'move' | 'up' | 'cancel', { x, y }: PointData, more: PointerEventInit = {}) => {
    const init = { clientX: x, clientY: y, pointerType: 'mouse', isPrimary: true, button: 0, ...more };
    game.renderer.canvas.dispatchEvent(new PointerEvent(`pointer${type}`, init));
  };
  /** Presses at the first point and releases at the last; one point makes a click. */
  const drag = (points: PointData[], more: PointerEventInit = {}) => {
    pointer('down', present(points[0]), more);
    for (const point of points) pointer('move', point, more);
    pointer('up', present(points.at(-1)), more);
  };
  const labelOf = (unit: Unit | undefined) => present(game.unitController.labelOf(unit));

  return {
    ...client,
    setSpeed,
    pointer,
    drag,
    labelOf,
    deploy(letter: Parameters<typeof country>[0], type: string, count: number, cell: Cell): Unit[] {
      const units = Array.from({ length: count }, () => recruit(country(letter), type, at(...cell).gameProvince));
      run();
      return units;
    },
    runUntil(isDone: () => boolean): void {
      for (let frame = 0; frame < 3000 && !isDone(); frame++) run();
      expect(isDone()).toBe(true);
    },
    /** A point of the province that no label covers. */
    spot: (...cell: Cell) => game.camera.worldToScreenPosition({ x: at(...cell).x - 25, y: at(...cell).y + 25 }),
    clickLabel(unit: Unit | undefined, more: PointerEventInit = {}): void {
      drag([{ x: labelOf(unit).screenX, y: labelOf(unit).screenY }], more);
    },
    selectedSizes: () => game.$store.state.selectedUnitIds.map((ids) => ids.length),
    /** The orders sent since this was last asked. */
    takeOrders() {
      const orders = send.mock.calls.map(([order]) => order);
      send.mockClear();
      return orders;
    },
  };
}
