import { gameConfig } from '@/simulation/config/gameConfig';
import type { GameProcessor } from '@/simulation/GameProcessor';
import { detMat } from '@/simulation/maths/detMat';
import { monthsToTicks } from '@/simulation/maths/time';

const REFRESH_INTERVAL_TICKS = 100;
const FULL_DRAMA = 100;

export interface AiDirectorRecord {
  dramaScore: number;
}

/** Paces the game: the calmer the world, and the later in its opening years, the keener everybody is on war. */
export class AiDirector {
  /** How much of the world's power is at war, from 0 to 100. */
  dramaScore = FULL_DRAMA;
  aggressivenessMultiplierMin = 1;
  aggressivenessMultiplierMax = 2;
  aggressivenessMultiplier = this.aggressivenessMultiplierMin;

  constructor(readonly gameProcessor: GameProcessor) {}

  onTick(): void {
    if (this.gameProcessor.gameTickCounter % REFRESH_INTERVAL_TICKS !== 0) return;
    this.dramaScore = this.computeDramaScore();
    this.updateAggressivenessMultiplier();
  }

  computeDramaScore(): number {
    let total = 0;
    let atWar = 0;
    for (const { stats, isAtWar } of this.gameProcessor.COUNTRIES) {
      if (!(stats.countryPowerScore > 0)) continue;
      total += stats.countryPowerScore;
      if (isAtWar) atWar += stats.countryPowerScore;
    }
    if (total <= 0) return FULL_DRAMA;
    return detMat.min(FULL_DRAMA, (atWar / total / gameConfig.aiDirectorFullWarEngagement) * FULL_DRAMA);
  }

  /** As of the last refresh, so that a world rebuilt between two refreshes gets the value the others still use. */
  updateAggressivenessMultiplier(): void {
    const { gameTickCounter } = this.gameProcessor;
    const tick = gameTickCounter - (gameTickCounter % REFRESH_INTERVAL_TICKS);
    const calm = 1 - this.dramaScore / FULL_DRAMA;
    const ramp = getOpeningRamp(this.gameProcessor, tick);
    const { aggressivenessMultiplierMin: min, aggressivenessMultiplierMax: max } = this;
    this.aggressivenessMultiplier = min + calm * (max - min) * ramp;
  }

  serialize(): AiDirectorRecord {
    return { dramaScore: this.dramaScore };
  }

  serializeForJoin(): AiDirectorRecord {
    return this.serialize();
  }

  deserialize(record?: Partial<AiDirectorRecord> | null): void {
    if (!record) return;
    this.dramaScore = record.dramaScore ?? FULL_DRAMA;
    this.updateAggressivenessMultiplier();
  }
}

/** The appetite for war in a game's opening years: from 0 at the start to 1, slowly at first. */
export function getOpeningRamp({ gameStartCooldownMonths }: GameProcessor, tick: number): number {
  const cooldownTicks = monthsToTicks(gameStartCooldownMonths);
  return cooldownTicks <= 0 ? 1 : detMat.pow(detMat.min(tick / cooldownTicks, 1), 1.5);
}
