/*
 * Gives flat names, one set per side, to what two BattleSide objects hold, so a caller can ask the
 * battle directly. Each getter reads through to its side at the moment of access and nothing is
 * stored here, so there is no second record to keep in step. The getters make no copy either:
 * treat a returned set as the side's live state, and change it only where changing the side is
 * meant.
 */
import type { Country } from '../countries/Country';
import type { Unit } from '../units/Unit';
import type { BattleSide } from './BattleSide';
import type { BattleSideModifiers } from './modifiers';

/** What a battle's two sides hold, under the names by which the interface and mods read it. */
export abstract class SideViews {
  /**
   * Supplied by the subclass; a getter read before its side is assigned throws a TypeError.
   */
  abstract readonly attackers: BattleSide;
  abstract readonly defenders: BattleSide;

  get attackingUnitSet(): Set<Unit> {
    return this.attackers.units;
  }

  get defendingUnitSet(): Set<Unit> {
    return this.defenders.units;
  }

  get attackingCountrySet(): Set<Country> {
    return this.attackers.countries;
  }

  get defendingCountrySet(): Set<Country> {
    return this.defenders.countries;
  }

  get attackerSideModifiers(): BattleSideModifiers {
    return this.attackers.modifiers;
  }

  get defenderSideModifiers(): BattleSideModifiers {
    return this.defenders.modifiers;
  }

  get attackingUnitTypesSet(): Set<string> {
    return this.attackers.types;
  }

  get defendingUnitTypesSet(): Set<string> {
    return this.defenders.types;
  }

  get engagingUnitsAttacking(): Set<Unit> {
    return this.attackers.engaging;
  }

  get engagedUnitsAttacking(): Set<Unit> {
    return this.attackers.engaged;
  }

  get disengagingUnitsAttacking(): Set<Unit> {
    return this.attackers.disengaging;
  }

  get disengagedUnitsAttacking(): Set<Unit> {
    return this.attackers.disengaged;
  }

  get engagingUnitsDefending(): Set<Unit> {
    return this.defenders.engaging;
  }

  get engagedUnitsDefending(): Set<Unit> {
    return this.defenders.engaged;
  }

  get disengagingUnitsDefending(): Set<Unit> {
    return this.defenders.disengaging;
  }

  get disengagedUnitsDefending(): Set<Unit> {
    return this.defenders.disengaged;
  }
}
