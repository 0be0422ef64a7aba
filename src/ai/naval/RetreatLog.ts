import { daysToTicks } from '@/simulation/maths/time';
import type { Unit } from '@/simulation/units/Unit';

interface RetreatHistory {
  readonly lastRetreatTick: number;
  readonly retreatCount: number;
  readonly cooldownUntilTick: number;
}

export type RetreatLogRecord = [unitId: number, RetreatHistory][];

/** A ship that is driven off again and again rests in port for longer each time. */
export class RetreatLog {
  private readonly _retreatBaseCooldownDays = 20;
  /** A retreat this soon after the last counts as a repeat. */
  private readonly _retreatConsecutiveWindowDays = 60;
  /** This long after its last retreat a ship's record is forgotten. */
  private readonly _retreatDecayWindowDays = 120;
  private readonly _unitRetreatData: Map<number, RetreatHistory>;

  constructor(saved?: RetreatLogRecord) {
    this._unitRetreatData = new Map(saved);
  }

  record(ship: Unit, tick: number): void {
    const last = this._unitRetreatData.get(ship.id);
    const isRepeat = last && tick - last.lastRetreatTick < daysToTicks(this._retreatConsecutiveWindowDays);
    const retreatCount = isRepeat ? last.retreatCount + 1 : 1;
    const cooldownUntilTick = tick + daysToTicks(this._retreatBaseCooldownDays) * retreatCount * retreatCount;
    this._unitRetreatData.set(ship.id, { lastRetreatTick: tick, retreatCount, cooldownUntilTick });
  }

  isResting(ship: Unit, tick: number): boolean {
    return tick < (this._unitRetreatData.get(ship.id)?.cooldownUntilTick ?? -Infinity);
  }

  forgetOld(tick: number): void {
    const decayTicks = daysToTicks(this._retreatDecayWindowDays);
    for (const [id, { cooldownUntilTick, lastRetreatTick }] of this._unitRetreatData) {
      if (tick > cooldownUntilTick && tick - lastRetreatTick > decayTicks) this._unitRetreatData.delete(id);
    }
  }

  serialize(): RetreatLogRecord {
    return [...this._unitRetreatData];
  }
}
