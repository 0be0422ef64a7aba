import { detMat } from '@/simulation/maths/detMat';
import type { Draw } from '@/simulation/maths/random';

/** How often each concern is looked at. Every country draws its own periods, which spreads the work over the ticks. */
const PERIOD_TICKS = {
  economy: { shortest: 45, spread: 30 },
  air: { shortest: 50, spread: 40 },
  troops: { shortest: 60, spread: 30 },
  visibility: { shortest: 100, spread: 20 },
  invasion: { shortest: 100, spread: 50 },
  nuclear: { shortest: 100, spread: 50 },
  navy: { shortest: 110, spread: 40 },
  diplomacy: { shortest: 150, spread: 40 },
};

export function drawPeriod(concern: keyof typeof PERIOD_TICKS, draw: Draw): number {
  const { shortest, spread } = PERIOD_TICKS[concern];
  return shortest + detMat.floor(spread * draw());
}
