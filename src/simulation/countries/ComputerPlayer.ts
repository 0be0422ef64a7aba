import type { Draw } from '../maths/random';
import type { Unit } from '../units/Unit';

/** All that `simulation` and `rules` ask and tell a country's computer player, whose planners lie in `ai`. */
export interface ComputerPlayer {
  readonly waterDangerMap: { isDangerous(seaId: number): boolean };
  readonly airUnitsAi: { onUnitRetreating(unit: Unit): void };
  readonly navalUnitsAi: { onUnitForcedRetreat(unit: Unit): void };
  readonly diplomacyAi: { setInvasionTarget(countryId: number): void; updateCountryRelationsMap(): void };
  /** The weight of each unit type in its army. */
  getUnitSelectionList(): Record<string, number>;
  getWeightedRandomFromList(weights: Record<string, number>, draw?: Draw): string | undefined;
}
