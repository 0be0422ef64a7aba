/*
 * Turns the state of a battle into the factors that scale a side's hits, and applies them to a
 * unit's attack values. `calculateSideBattleModifiers` refills one side's record in place from the
 * dice, the crowding, the mix of types and the ground. `getBaseModifierChain` multiplies the
 * factors that all attack values share with the unit's strength, and `scaleAttack` adds those that
 * depend on the kind of attack. The display figures take the same two steps.
 */
import { gameConfig } from '../config/gameConfig';
import { countOf, sumOf } from '../foundations/collections';
import { detMat } from '../maths/detMat';
import { isLand, isWater } from '../movement/terrain';
import type { Province } from '../provinces/Province';
import type { Unit } from '../units/Unit';
import type { Battle } from './Battle';
import type { BattleType } from './battleKinds';

const MAX_COMBINED_ARMS_TYPES = 4;
const MAX_NAVAL_INVASION_ADVANTAGE = 5;

/** The factors on one side's hits, in the order in which the battle window lists them. 1 means no effect. */
export function createNeutralModifiers() {
  return {
    diceRoll: 1,
    fort: 1,
    terrain: 1,
    defenderAdvantage: 1,
    navalInvasion: 1,
    straitDefense: 1,
    overcrowding: 1,
    targetOvercrowding: 1,
    combinedArms: 1,
    shoreBombardment: 1,
    battleCount: 1,
  };
}

/**
 * Derived from the function above, so a new factor needs its neutral 1 there. It has no effect
 * until the chain or `scaleAttack` multiplies by it.
 */
export type BattleSideModifiers = ReturnType<typeof createNeutralModifiers>;

export interface UnitDisplayStats {
  /** The attack value that counts in this kind of battle, before and after the side's factors. */
  basePrimary: number;
  effectivePrimary: number;
  effectiveAP: number;
  effectiveAirAttack: number;
  /** Combined arms and shore bombardment count towards the primary attack. */
  usesLandMods: boolean;
  battleType: BattleType;
}

/** What a fort leaves of an attack or a bombing run. */
export function getFortFactor(province: Province): number {
  const level = isLand(province) ? (province.buildings.fort ?? 0) : 0;
  // Levels compound: at 0.9 per level, a fort of level 2 leaves 0.9 × 0.9 = 0.81.
  return level >= 1 ? detMat.pow(gameConfig.fortDamageModPerLevel, level) : 1;
}

/** Everything that scales a hit. The rounds and the battle window both read it from here. */
export class BattleModifiers {
  calculateSideBattleModifiers(
    this: Battle,
    factors: BattleSideModifiers,
    fighting: Unit[],
    isDefender: boolean,
  ): void {
    const opponents = isDefender ? this.attackers : this.defenders;
    // The ground helpers write only the factors that apply, so without this reset a bonus from an
    // earlier call would linger.
    Object.assign(factors, createNeutralModifiers());
    factors.diceRoll = isDefender ? this.defenceDiceRoll : this.attackDiceRoll;
    factors.overcrowding = 1 / this.getOvercrowdingPenalty(fighting.length);
    // Crowding hurts a side twice: at a penalty of 1.5 its own hits shrink to 1 / 1.5, about 0.67,
    // and the hits it takes grow by half.
    factors.targetOvercrowding = this.getOvercrowdingPenalty(opponents.fightingCount);
    factors.combinedArms = getCombinedArmsFactor(this, isDefender);
    factors.battleCount = this.calculateSideBattleCountMod(fighting);

    if (this.isAirBattle) return;
    if (isDefender) setDefendersGround(this, factors);
    else setAttackersGround(this, factors, fighting.length);
  }

  getOvercrowdingPenalty(this: Battle, count: number): number {
    // Up to the limit the excess is 0, and the power of 0 makes the penalty 1.
    const excess = detMat.max(0, count - this.maxUnitsPerSideUntilOvercrowdingStarts);
    const penalty = detMat.pow(this.overcrowdingPenaltyMultiplier, excess);
    return detMat.min(penalty, gameConfig.maxOvercrowdingPenaltyMultiplier);
  }

  /** A unit in several battles divides its strength between them. */
  calculateSideBattleCountMod(this: Battle, units: Unit[]): number {
    // An empty side has to leave here, because the average below would be 0 / 0. One unit in a
    // single battle and one in two give (1 + 0.5) / 2 = 0.75.
    if (units.length === 0 || this.isBombingBattle) return 1;
    return sumOf(units, (unit) => 1 / detMat.max(1, unit.getFightingBattles().length)) / units.length;
  }

  /** The attackers' warships that lie off the coast of a landing. */
  getSupportingWarshipsCount(this: Battle): number {
    if (!isLanding(this)) return 0;
    // An ally's ships count too if their country takes part in the attack. A ship that has a
    // target province does not.
    return countOf(
      this.attackingProvince.unitSet,
      (unit) => unit.type === 'warship' && this.attackers.countries.has(unit.ownerCountry) && !unit.targetProvince,
    );
  }

  /**
   * Target overcrowding, combined arms and shore bombardment are left out, because they do not
   * apply to all of the attack values.
   */
  getBaseModifierChain(factors: BattleSideModifiers, strength: number): number {
    return (
      strength *
      factors.diceRoll *
      factors.fort *
      factors.terrain *
      factors.defenderAdvantage *
      factors.navalInvasion *
      factors.straitDefense *
      factors.battleCount *
      factors.overcrowding
    );
  }

  getCombinedBattleModifier(factors: BattleSideModifiers, usesLandMods: boolean): number {
    const combined = this.getBaseModifierChain(factors, 1) * factors.targetOvercrowding;
    // Has to stay in step with `landAttack` and `waterAttack` in `scaleAttack`, which multiply by
    // the same factors.
    return usesLandMods ? combined * factors.combinedArms * factors.shoreBombardment : combined;
  }

  getUnitDisplayStats(this: Battle, unit: Unit, factors: BattleSideModifiers): UnitDisplayStats {
    const chain = this.getBaseModifierChain(factors, unit.getAttackStrengthFraction());
    const attack = scaleAttack(unit, chain, factors);
    const primary = PRIMARY_ATTACK[this.getBattleType()];
    return {
      basePrimary: unit.attackModifiers[primary],
      effectivePrimary: attack[primary],
      effectiveAP: attack.armorPiercing,
      effectiveAirAttack: attack.airAttack,
      usesLandMods: primary === 'landAttack',
      battleType: this.getBattleType(),
    };
  }
}

const PRIMARY_ATTACK = { land: 'landAttack', bombing: 'landAttack', air: 'airAttack', naval: 'waterAttack' } as const;

export type Hit = ReturnType<typeof scaleAttack>;

/** A unit's attack values under its side's factors; `chain` is its share of `getBaseModifierChain`. */
export function scaleAttack({ attackModifiers: own }: Unit, chain: number, factors: BattleSideModifiers) {
  const { combinedArms, shoreBombardment, targetOvercrowding } = factors;
  return {
    landAttack: own.landAttack * chain * combinedArms * shoreBombardment * targetOvercrowding,
    airAttack: own.airAttack * chain * targetOvercrowding,
    waterAttack: own.waterAttack * chain * targetOvercrowding,
    armorPiercing: own.armorPiercing * chain * combinedArms * shoreBombardment * targetOvercrowding,
    devastation: 0.01 * own.devastation * chain * shoreBombardment,
  };
}

function isLanding({ attackingProvince, defendingProvince }: Battle): boolean {
  return isWater(attackingProvince) && isLand(defendingProvince);
}

/** Every type on the side counts, fighting or not; warships offshore and bombers overhead add to the attackers'. */
function getCombinedArmsFactor(battle: Battle, isDefender: boolean): number {
  const side = isDefender ? battle.defenders : battle.attackers;
  let types = side.types.size;
  if (!isDefender && battle.supportingWarshipsCount > 0) types++;
  if (!isDefender && battle.defendingProvince.bombingBattle) types++;
  if (types < 2) return 1;

  // The best bonus on the side counts, not the sum. The 0 is the floor, also for an empty list,
  // where Math.max alone gives -Infinity.
  const bonus = Math.max(0, ...Array.from(side.countries, (country) => country.combinedArmsBonus));
  // At a bonus of 0.05, three types give 1.15, and four or more give 1.2.
  return 1 + bonus * detMat.min(types, MAX_COMBINED_ARMS_TYPES);
}

function setAttackersGround(battle: Battle, factors: BattleSideModifiers, fightingCount: number): void {
  factors.fort = getFortFactor(battle.defendingProvince);
  if (battle.defendingProvince.isMountains) factors.terrain = gameConfig.mountainTerrainDisadvantage;
  if (battle.supportingWarshipsCount > 0 && fightingCount > 0) {
    const bonus = gameConfig.shoreBombardmentBonusPerWarship;
    // The ships are shared out among the fighting units: at a bonus of 0.1, two ships behind eight
    // units give 1.025, and eight or more give the full 1.1.
    factors.shoreBombardment = 1 + detMat.min(bonus, (battle.supportingWarshipsCount * bonus) / fightingCount);
  }
}

function setDefendersGround(battle: Battle, factors: BattleSideModifiers): void {
  if (!battle.isFoughtInsideProvince) factors.defenderAdvantage = gameConfig.defenderAdvantage;
  if (battle.isCrossingStrait) factors.straitDefense = gameConfig.defendingStraitAdvantage;
  if (isLanding(battle)) {
    const multipliers = Array.from(battle.attackers.countries, (country) => country.navalInvasionDamageMultiplier);
    // The attacking country with the lowest multiplier sets the figure for the whole landing.
    // Without any country the inner minimum is Infinity, which the cap turns into 5.
    factors.navalInvasion = detMat.min(MAX_NAVAL_INVASION_ADVANTAGE, Math.min(...multipliers));
  }
}
