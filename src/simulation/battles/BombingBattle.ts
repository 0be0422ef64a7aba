/*
 * Runs an air raid on one province round by round. Each round first counts down the atomic bombs,
 * then works towards the next conventional run, and fights ordinary combat through the base class
 * only if defenders are listed. Conventional power is summed over the attacking wings, and the
 * same sum decides whether the round counts as contested. The ticker and the contested flag go
 * into the record, so a restored raid resumes at the same point of its cycle.
 */
import { gameConfig } from '../config/gameConfig';
import type { GameProcessor } from '../GameProcessor';
import type { SeededRandom } from '../maths/random';
import { isWater } from '../movement/terrain';
import type { Unit } from '../units/Unit';
import { AtomicBombUnit } from '../units/unitTypes';
import { Battle } from './Battle';
import { battleKinds } from './battleKinds';
import type { BattleRecord, IdentifiedBattleRecord } from './battleRecord';
import { getFortFactor } from './modifiers';
import { getAttackSupplyCost } from './strikes';

/** Air wings against a province and whatever stands in it. It goes on without defenders. */
export class BombingBattle extends Battle {
  /** Rounds since the last bombing run, and between two runs. */
  bombingTicker: number;
  ticksToBombing = gameConfig.ticksToBombing;
  /** No bomber was free to bomb in the last round. */
  isContested: boolean;

  constructor(gameProcessor: GameProcessor, record: IdentifiedBattleRecord) {
    super(gameProcessor, record, battleKinds.bombing);
    this.bombingTicker = record.bombingTicker ?? 0;
    this.isContested = record.isContested ?? false;
  }

  override onBattleTick(random: SeededRandom): void {
    this.processAtomicBombingTick();
    this.processBombingTick();
    if (this.defenders.units.size > 0) super.onBattleTick(random);
  }

  /** Wings caught in an air battle drop nothing, but still crowd the sky. */
  getTotalStrategicBombingPower(units: Iterable<Unit>): number {
    // Every attacker counts towards the crowding, even if `units` is a smaller selection.
    const crowding = 1 / this.getOvercrowdingPenalty(this.attackers.units.size);
    let power = 0;
    for (const unit of units) {
      if (unit.airBattle) continue;
      // A wing at half strength with `stratBombing` 40 gives 0.5 * 40 / 100 = 0.2 before crowding.
      power += ((unit.getAttackStrengthFraction() * unit.attackModifiers.stratBombing) / 100) * crowding;
    }
    return power;
  }

  private processAtomicBombingTick(): void {
    // Walks a copy, so the attackers can change while a bomb is dropped.
    for (const unit of [...this.attackers.units]) {
      if (!(unit instanceof AtomicBombUnit) || unit.airBattle) continue;
      unit.bombingTicksToDroppingNuke--;
      if (unit.bombingTicksToDroppingNuke <= 0) this.gameProcessor.dropAtomicBomb(unit);
    }
  }

  private processBombingTick(): void {
    const power = this.getTotalStrategicBombingPower(this.attackers.units);
    this.isContested = power <= 0;
    // A contested round holds the ticker where it is; progress towards the next run is kept, not
    // lost.
    if (this.isContested) return;
    this.bombingTicker++;
    // With `ticksToBombing` at 4, the ticker passes 1, 2 and 3 quietly and the fourth free round
    // bombs.
    if (this.bombingTicker < this.ticksToBombing) return;

    this.bombingTicker = 0;
    // Over water the cycle restarts, but nothing is bombed and no supplies are spent on the run.
    if (isWater(this.defendingProvince)) return;
    this.defendingProvince.onBombed(power * getFortFactor(this.defendingProvince));
    for (const unit of this.attackers.units) {
      if (unit.attackModifiers.stratBombing > 0) unit.removeSupplies(getAttackSupplyCost(unit));
    }
  }

  override serialize(): BattleRecord {
    return { ...super.serialize(), bombingTicker: this.bombingTicker, isContested: this.isContested };
  }
}
