/*
 * Steers a country's mobilisation by comparing a running average of its manpower with a reserve
 * reckoned from its provinces. Every 300 ticks the average moves on, and the ratio of the two
 * decides whether to go one step up, one step down or stay. The ticks of the last step each way
 * hold back the next one, and are saved with the average so that a restored planner goes on as
 * before.
 */
import { gameConfig } from '@/simulation/config/gameConfig';
import { countOf } from '@/simulation/foundations/collections';
import { detMat } from '@/simulation/maths/detMat';
import { monthsToTicks } from '@/simulation/maths/time';
import { actionTypes } from '@/simulation/orders/actions';
import type { AiActor } from './AiActor';
import { Planner } from './Planner';

const PERIOD_TICKS = 300;
/**
 * Men wanted for each core province; other provinces count for a configured share of this.
 */
const RESERVE_PER_CORE_PROVINCE = { atPeace: 12_000, atWar: 16_000 };
/** Mobilisation is raised below this share of the wanted reserve. */
const SHORT_OF_MEN = 0.5;
/** It is lowered only when it has cut production to less than this share. */
const BEARABLE_PRODUCTION = 0.9;

export interface ManpowerAiRecord {
  /**
   * Null until the first due check; the two ticks below are null until a step that way is ordered.
   */
  manpowerEma: number | null;
  lastIncreaseTick: number | null;
  lastDecreaseTick: number | null;
}

/** Raises and lowers mobilisation, slowly, to keep a reserve of men that fits the country. */
export class ManpowerAi extends Planner<ManpowerAiRecord> {
  private _manpowerEma: number | null;
  private _lastIncreaseTick: number | null;
  private _lastDecreaseTick: number | null;
  /**
   * Turning round takes longer than going on, which keeps the speed from swinging to and fro.
   */
  private readonly _directionChangeCooldownTicks = monthsToTicks(9);
  private readonly _sameDirectionCooldownTicks = monthsToTicks(6);

  constructor(aiActor: AiActor, saved?: Partial<ManpowerAiRecord> | null) {
    super(aiActor);
    this._manpowerEma = saved?.manpowerEma ?? null;
    this._lastIncreaseTick = saved?.lastIncreaseTick ?? null;
    this._lastDecreaseTick = saved?.lastDecreaseTick ?? null;
  }

  onTick(): void {
    const { country } = this;
    if (!this.isDue(PERIOD_TICKS) || country.provinceSet.size === 0) return;
    // The first check only sets the starting value, so no step can come before the next one.
    if (this._manpowerEma === null) {
      this._manpowerEma = country.manpower;
      return;
    }
    // An average of 100,000 with 50,000 men at hand becomes 4,000 + 92,000 = 96,000, so one sudden
    // loss hardly moves it.
    this._manpowerEma = 0.08 * country.manpower + 0.92 * this._manpowerEma;

    // The floor of 1 prevents a division by zero when the wanted reserve comes to nothing.
    const ratio = this._manpowerEma / detMat.max(1, this.wantedReserve());
    // At a ratio of 2.5, index 4 may go down to 3 but 3 stays; index 2 and lower are never
    // reduced.
    const index = country.mobilisationSpeedIndex;
    // The higher steps of mobilisation are given up sooner; the reserves are always called.
    const hasMenToSpare = (ratio > 3 && index > 2) || (ratio > 2 && index > 3);
    if (ratio < SHORT_OF_MEN && index < gameConfig.mobilisationSpeeds.length - 1) {
      if (this.mayStep(this._lastIncreaseTick, this._lastDecreaseTick))
        this._lastIncreaseTick = this.setSpeed(index + 1);
    } else if (country.mobilisationProductionModifier < BEARABLE_PRODUCTION && hasMenToSpare) {
      if (this.mayStep(this._lastDecreaseTick, this._lastIncreaseTick))
        this._lastDecreaseTick = this.setSpeed(index - 1);
    }
  }

  private wantedReserve(): number {
    const { provinceSet, isAtWar } = this.country;
    const perProvince = RESERVE_PER_CORE_PROVINCE[isAtWar ? 'atWar' : 'atPeace'];
    // With 10 provinces at peace, 4 of them cores, the reserve is 48,000 plus 72,000 times the
    // non-core modifier.
    const cores = countOf(provinceSet, (province) => province.isCoreOf(this.country));
    return cores * perProvince + (provinceSet.size - cores) * perProvince * gameConfig.nonCoreProvincePopulationMod;
  }

  private mayStep(lastSameWay: number | null, lastOtherWay: number | null): boolean {
    // A step never taken counts as infinitely long ago, so null passes either cooldown.
    const ticksSince = (tick: number | null) => this.gameProcessor.gameTickCounter - (tick ?? -Infinity);
    return (
      ticksSince(lastOtherWay) >= this._directionChangeCooldownTicks &&
      ticksSince(lastSameWay) >= this._sameDirectionCooldownTicks
    );
  }

  /** Returns the tick of the step. */
  private setSpeed(mobilisationSpeedIndex: number): number {
    this.order({ type: actionTypes.SET_MOBILISATION_SPEED, mobilisationSpeedIndex });
    return this.gameProcessor.gameTickCounter;
  }

  serialize(): ManpowerAiRecord {
    return {
      manpowerEma: this._manpowerEma,
      lastIncreaseTick: this._lastIncreaseTick,
      lastDecreaseTick: this._lastDecreaseTick,
    };
  }
}
