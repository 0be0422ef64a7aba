/*
 * Restores a second director from the first one's record after 250 ticks, between two refreshes,
 * where its multiplier must follow from the saved drama score and the last refresh tick.
 */
import { expect, it } from 'vitest';
import { createTestWorld, runTicks } from '@/simulation/testing/testWorld';
import { AiDirector } from './AiDirector';

it('gives a director that is rebuilt between two refreshes the multiplier that the others still use', () => {
  const { game } = createTestWorld({ gameStartCooldownMonths: 1 });
  runTicks(game, 250);
  const rebuilt = new AiDirector(game);
  rebuilt.deserialize(game.aiDirector.serialize());
  expect(game.aiDirector.aggressivenessMultiplier).toBeGreaterThan(1);
  expect(rebuilt.aggressivenessMultiplier).toBe(game.aiDirector.aggressivenessMultiplier);
});
