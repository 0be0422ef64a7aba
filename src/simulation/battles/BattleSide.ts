import type { Country } from '../countries/Country';
import type { Unit } from '../units/Unit';
import { createNeutralModifiers } from './modifiers';

/**
 * Engaging units wait to come into a naval battle; disengaging ones are broken but still in contact;
 * disengaged ones are out of the fight.
 */
export const engagementStates = ['engaging', 'engaged', 'disengaging', 'disengaged'] as const;
export type EngagementState = (typeof engagementStates)[number];

/** The attackers or the defenders of a battle. Each unit is in exactly one of the four engagement sets. */
export class BattleSide {
  readonly units: Set<Unit>;
  readonly types = new Set<string>();
  readonly countries = new Set<Country>();
  readonly engaging = new Set<Unit>();
  readonly engaged = new Set<Unit>();
  readonly disengaging = new Set<Unit>();
  readonly disengaged = new Set<Unit>();
  /** The factors of its last round. */
  readonly modifiers = createNeutralModifiers();

  constructor(units: Unit[]) {
    this.units = new Set(units);
    this.takeStock();
  }

  /** Brings `types` and `countries` up to date with `units`. */
  takeStock(): void {
    this.types.clear();
    this.countries.clear();
    for (const unit of this.units) {
      this.types.add(unit.type);
      this.countries.add(unit.ownerCountry);
    }
  }

  stateOf(unit: Unit): EngagementState | null {
    return engagementStates.find((state) => this[state].has(unit)) ?? null;
  }

  setState(unit: Unit, state: EngagementState | null): void {
    for (const each of engagementStates) this[each].delete(unit);
    if (state) this[state].add(unit);
  }

  isFighting(unit: Unit): boolean {
    return this.engaged.has(unit) || this.disengaging.has(unit);
  }

  /** The units that strike and can be hit, in the order they joined. */
  getFightingUnits(): Unit[] {
    return [...this.units].filter((unit) => this.isFighting(unit));
  }

  get fightingCount(): number {
    return this.engaged.size + this.disengaging.size;
  }

  get isFullyDisengaged(): boolean {
    return this.engaging.size + this.fightingCount === 0;
  }
}
