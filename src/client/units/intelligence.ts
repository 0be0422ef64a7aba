// What the player knows of a stack: whose side it is on, and how many it is.
import type { Country } from '@/simulation/countries/Country';
import { isLand } from '@/simulation/movement/terrain';
import type { Unit } from '@/simulation/units/Unit';
import { findByIds } from '@/simulation/utilFuncs/values';
import { isEnemyOf, isFriendOf } from '@/simulation/wars/allegiance';

export type Relation = 'own' | 'ally' | 'enemy' | 'neutral';

/** How wide a guessed count is, as a share of the true one, by the enemy's lead in encryption. */
const GUESS_WIDTHS = [1, 0.5, 1.2];

export function relationTo(own: Country | null, unit: Unit): Relation {
  if (!own) return 'neutral';
  const { ownerCountry: owner, hostCountry: host } = unit;
  if (owner === own) return 'own';
  for (const country of [owner, host]) {
    if (isEnemyOf(own, country)) return 'enemy';
    if (isFriendOf(own, country)) return 'ally';
  }
  for (const helped of findByIds(own.gameProcessor.COUNTRIES, own.volunteersSentMap.keys())) {
    if (helped === owner) return 'ally';
    if (helped.isAtWarWith(owner)) return 'enemy';
  }
  return 'neutral';
}

export function includesFriendOf(own: Country | null, countries: Iterable<Country>): boolean {
  return own !== null && [...countries].some((country) => isFriendOf(own, country));
}

export function isLackingSupply({ currentProvince: province, proportionResuppliedLastTick }: Unit): boolean {
  return isLand(province) && (province.totalResupplyScore <= 0 || proportionResuppliedLastTick < 1);
}

/** The count as a label shows it: exact, a range or "?". The label's id keeps its range the same for its life. */
export function describeCount(own: Country | null, unit: Unit, count: number, labelId: number): string {
  if (!own || isFriendOf(own, unit.ownerCountry)) return String(count);
  const lead = unit.ownerCountry.encryptionStrength - own.decryptionStrength;
  if (lead <= 0 || isFightingFriendly(own, unit)) return String(count);
  const share = GUESS_WIDTHS[Math.floor(lead)];
  return share === undefined ? '?' : getFuzzyCountText(count, share, labelId % 1000);
}

function getFuzzyCountText(count: number, share: number, seed: number): string {
  const widest = Math.floor(count * share);
  const width = Math.max(2, Math.min(widest, 2 + (seed % Math.max(1, widest - 1))));
  const low = Math.max(1, count - ((7 * seed) % (width + 1)));
  return `${low}-${low + width}`;
}

function isFightingFriendly(own: Country, unit: Unit): boolean {
  const { attackingBattle, defendingBattleSet, airBattle, navalBattle, bombingBattle } = unit;
  if (attackingBattle && includesFriendOf(own, attackingBattle.defendingCountrySet)) return true;
  for (const battle of defendingBattleSet) if (includesFriendOf(own, battle.attackingCountrySet)) return true;
  if (bombingBattle && isFriendOf(own, bombingBattle.defendingProvince.ownerCountry)) return true;
  return [airBattle, navalBattle, bombingBattle].some((battle) =>
    battle?.sides.some((side) => includesFriendOf(own, side.countries)),
  );
}
