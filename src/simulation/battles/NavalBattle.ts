/*
 * Feeds ships and transported troops into a sea battle in stages. The opening splits each side
 * into a vanguard that fights and a remainder that waits; later rounds move waiting units into the
 * fight before the base class resolves the round. Both stages prefer first-line units and pick at
 * random among equals.
 */
import { gameConfig } from '../config/gameConfig';
import type { GameProcessor } from '../GameProcessor';
import { detMat } from '../maths/detMat';
import type { SeededRandom } from '../maths/random';
import type { Unit } from '../units/Unit';
import { Battle } from './Battle';
import type { BattleSide } from './BattleSide';
import { battleKinds } from './battleKinds';
import type { IdentifiedBattleRecord } from './battleRecord';

const LEAST_UNITS_ENGAGED_AT_START = 3;

/** Ships, and troops on their transports, in one sea. Only a vanguard fights at first; the rest arrive one by one. */
export class NavalBattle extends Battle {
  ticksPerNewUnitEngagement = 2;

  constructor(gameProcessor: GameProcessor, record: IdentifiedBattleRecord) {
    super(gameProcessor, record, battleKinds.naval);
  }

  /**
   * If the configured fraction were 0.25, a side of 20 would start with 5 engaged and 15 waiting,
   * while a side of 4 would get floor(1) raised to 3. A side smaller than the minimum is engaged
   * whole.
   */
  protected override initializeEngagementState(): void {
    for (const side of this.sides) {
      const share = detMat.floor(side.units.size * gameConfig.navalBattleInitialEngagementFraction);
      const vanguard = detMat.max(LEAST_UNITS_ENGAGED_AT_START, share);
      for (const [place, unit] of this.sortFirstLineBefore([...side.units]).entries()) {
        side.setState(unit, place < vanguard ? 'engaged' : 'engaging');
      }
    }
  }

  private sortFirstLineBefore(units: Unit[]): Unit[] {
    const firstLine = units.filter((unit) => !this.isUnitSecondLine(unit));
    const secondLine = units.filter((unit) => this.isUnitSecondLine(unit));
    this.gameProcessor.randomShuffleArray(firstLine);
    this.gameProcessor.randomShuffleArray(secondLine);
    return [...firstLine, ...secondLine];
  }

  override onBattleTick(random: SeededRandom): void {
    // Counter values 0, 2, 4 and so on bring one more unit to each side.
    if (this.fightTicksCounter % this.ticksPerNewUnitEngagement === 0) {
      for (const side of this.sides) this.engageNextUnit(side);
    }
    // A side with nobody in contact gets a replacement even in an off round, provided somebody is
    // waiting.
    for (const side of this.sides) {
      if (side.fightingCount === 0) this.engageNextUnit(side);
    }
    super.onBattleTick(random);
  }

  private engageNextUnit(side: BattleSide): void {
    const waiting = [...side.engaging];
    const firstLine = waiting.filter((unit) => !this.isUnitSecondLine(unit));
    // The second line is drawn on only once no first-line unit is left waiting.
    const candidates = firstLine.length > 0 ? firstLine : waiting;
    this.gameProcessor.randomShuffleArray(candidates);
    if (candidates[0]) side.setState(candidates[0], 'engaged');
  }
}
