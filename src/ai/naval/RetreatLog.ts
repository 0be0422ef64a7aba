import type { Unit } from '@/simulation/units/Unit';
import { daysToTicks } from '@/simulation/utilFuncs/time';

const BASE_COOLDOWN_DAYS = 20;
/** A retreat this soon after the last counts as a repeat. */
const REPEAT_WINDOW_DAYS = 60;
const REMEMBERED_DAYS = 120;

interface RetreatHistory {
  readonly lastRetreatTick: number;
  readonly retreatCount: number;
  readonly cooldownUntilTick: number;
}

export type RetreatLogRecord = [unitId: number, RetreatHistory][];

/** A ship that is driven off again and again rests in port for longer each time. */
export class RetreatLog {
  private readonly histories: Map<number, RetreatHistory>;

  constructor(saved?: RetreatLogRecord) {
    this.histories = new Map(saved);
  }

  record(ship: Unit, tick: number): void {
    const last = this.histories.get(ship.id);
    const isRepeat = last && tick - last.lastRetreatTick < daysToTicks(REPEAT_WINDOW_DAYS);
    const retreatCount = isRepeat ? last.retreatCount + 1 : 1;
    const cooldownUntilTick = tick + daysToTicks(BASE_COOLDOWN_DAYS) * retreatCount * retreatCount;
    this.histories.set(ship.id, { lastRetreatTick: tick, retreatCount, cooldownUntilTick });
  }

  isResting(ship: Unit, tick: number): boolean {
    return tick < (this.histories.get(ship.id)?.cooldownUntilTick ?? -Infinity);
  }

  forgetOld(tick: number): void {
    for (const [id, { cooldownUntilTick, lastRetreatTick }] of this.histories) {
      if (tick > cooldownUntilTick && tick - lastRetreatTick > daysToTicks(REMEMBERED_DAYS)) this.histories.delete(id);
    }
  }

  serialize(): RetreatLogRecord {
    return [...this.histories];
  }
}
