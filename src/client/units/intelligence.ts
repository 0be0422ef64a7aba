// What the player knows of a stack: whose side it is on, and how many it is.

import type { Battle } from '@/simulation/battles/Battle';
import type { Country } from '@/simulation/countries/Country';
import { findByIds } from '@/simulation/foundations/values';
import { isLand } from '@/simulation/movement/terrain';
import type { Unit } from '@/simulation/units/Unit';
import { isEnemyOf, isFriendOf } from '@/simulation/wars/allegiance';
import type { UnitLabel } from './UnitLabel';

export type Relation = 'own' | 'ally' | 'enemy' | 'neutral';
type Side = 'ally' | 'enemy' | null;

/** How wide a guessed count is, as a share of the true one, by the enemy's lead in encryption. */
const GUESS_WIDTHS = [1, 0.5, 1.2];

export class Intelligence {
  getRelation(this: UnitLabel): Relation {
    if (this.isOwn) return 'own';
    const own = this.game.ownCountry;
    return sideOf(own, this.ownerCountry) ?? this.getVolunteerForRelation() ?? this.getVolunteerRelation() ?? 'neutral';
  }

  /** How the own country stands to the country that the stack serves. */
  getVolunteerForRelation(this: UnitLabel): Side {
    return sideOf(this.game.ownCountry, this.gameUnit.hostCountry);
  }

  /** How the stack stands to the countries that the own volunteers serve. */
  getVolunteerRelation(this: UnitLabel): Side {
    const { ownCountry, gameProcessor } = this.game;
    for (const helped of findByIds(gameProcessor.COUNTRIES, ownCountry?.volunteersSentMap.keys())) {
      if (helped === this.ownerCountry) return 'ally';
      if (helped.isAtWarWith(this.ownerCountry)) return 'enemy';
    }
    return null;
  }

  isCountKnown(this: UnitLabel): boolean {
    const own = this.game.ownCountry;
    return !own || isFriendOf(own, this.ownerCountry) || encryptionLead(this) <= 0 || this.isFightingFriendly();
  }

  getCountText(this: UnitLabel): string {
    return String(this.unitList.length);
  }

  /** A range or "?". The label's id keeps its range the same for its life. */
  getFuzzyCountText(this: UnitLabel): string {
    const lead = encryptionLead(this);
    if (lead <= 0) return this.getCountText();
    const share = GUESS_WIDTHS[Math.floor(lead)];
    if (share === undefined) return '?';
    const count = this.unitList.length;
    const seed = this.id % 1000;
    const widest = Math.floor(count * share);
    const width = Math.max(2, Math.min(widest, 2 + (seed % Math.max(1, widest - 1))));
    const low = Math.max(1, count - ((7 * seed) % (width + 1)));
    return `${low}-${low + width}`;
  }

  isFightingFriendly(this: UnitLabel): boolean {
    const own = this.game.ownCountry;
    const { attackingBattle, defendingBattleSet, airBattle, navalBattle, bombingBattle } = this.gameUnit;
    if (attackingBattle && includesFriendOf(own, attackingBattle.defendingCountrySet)) return true;
    for (const battle of defendingBattleSet) if (includesFriendOf(own, battle.attackingCountrySet)) return true;
    if (bombingBattle && sideOf(own, bombingBattle.defendingProvince.ownerCountry) === 'ally') return true;
    return [airBattle, navalBattle, bombingBattle].some((battle) =>
      battle?.sides.some((side) => includesFriendOf(own, side.countries)),
    );
  }
}

function sideOf(own: Country | null, country: Country | null): Side {
  if (!own) return null;
  if (isEnemyOf(own, country)) return 'enemy';
  return isFriendOf(own, country) ? 'ally' : null;
}

function encryptionLead({ ownerCountry, game }: UnitLabel): number {
  return game.ownCountry ? ownerCountry.encryptionStrength - game.ownCountry.decryptionStrength : Infinity;
}

export function includesFriendOf(own: Country | null, countries: Iterable<Country>): boolean {
  return own !== null && [...countries].some((country) => isFriendOf(own, country));
}

/** Without the player and his allies on either side, his is the one that his volunteers serve. */
export function isDefendersSide(own: Country | null, { attackingCountrySet, defendingCountrySet }: Battle): boolean {
  if (includesFriendOf(own, defendingCountrySet)) return true;
  if (own === null || includesFriendOf(own, attackingCountrySet)) return false;
  return [...defendingCountrySet].some(({ id }) => own.volunteersSentMap.has(id));
}

export function isLackingSupply({ currentProvince, proportionResuppliedLastTick }: Unit): boolean {
  return isLand(currentProvince) && proportionResuppliedLastTick < 1;
}
