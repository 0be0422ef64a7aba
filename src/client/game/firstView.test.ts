// @vitest-environment happy-dom
import { expect, it } from 'vitest';
import type { GameSession } from '@/server/session';
import { recruit } from '@/simulation/testing/testForces';
import { testCountryIds } from '@/simulation/testing/testMap';
import { connectAlone, createLoadedClient } from '../testing/testClient';

/** Arland is two provinces wide and three high, 80 units each. Its stacks are given as column, row and divisions. */
function beginAsArland(stacks: [number, number, number][], screenHeight: number, session: Partial<GameSession> = {}) {
  const client = createLoadedClient(session);
  const { game, at } = client;
  connectAlone(client);
  const arland = client.country('A');
  // Walks a copy, so that units can leave the set meanwhile. Only the stacks given by the test are
  // to count.
  for (const unit of [...arland.unitSet]) game.gameProcessor.destroyUnit(unit);
  for (const [column, row, divisions] of stacks)
    for (let i = 0; i < divisions; i++) recruit(arland, 'infantry', at(column, row).gameProvince);
  Object.assign(game.renderer.screen, { width: 2 * screenHeight, height: screenHeight });
  // Far from Arland, so that a camera left alone can be told from one that was moved.
  game.camera.setPosition(9000, 4000);
  game.$globalEvents.$emit('button-country-selected', testCountryIds.A);
  client.run(40);
  return { ...game.camera.getCameraCenter(), scale: game.camera.pixelsPerWorldUnit };
}

it('opens on the middle of a homeland that fits the screen, but leaves the tutorial its own view', () => {
  // The free part of the screen is 1728 by 864 pixels, and the outermost centres lie 40 and 80
  // units from the middle. A scale of 432 / 80 = 5.4 would still fit, but it is capped at 2.
  expect(beginAsArland([[0, 0, 1]], 1080)).toEqual({ x: 1080, y: 1120, scale: 2 });
  expect(beginAsArland([[0, 0, 1]], 1080, { isTutorial: true })).toEqual({ x: 9000, y: 4000, scale: 0.6 });
});

it('goes near enough to part the stacks, and then shows the part with most units', () => {
  const stacks: [number, number, number][] = [
    [0, 0, 1],
    [1, 0, 1],
    [0, 2, 2],
    [1, 2, 2],
  ];
  // 128 pixels of height are free, so above scale 1 the rows at 1040 and 1200 cannot both be in
  // view. The lower one wins with 4 divisions against 2.
  const { x, y, scale } = beginAsArland(stacks, 160);
  expect({ x, y }).toEqual({ x: 1080, y: 1200 });
  expect(scale).toBeGreaterThan(1);
});
