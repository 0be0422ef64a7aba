/*
 * Plays one side's strikes in a round: every engaged striker draws one target by weight, pays
 * supplies and deals a hit. The hit becomes a damage figure according to what the target is and
 * where it stands, and that one figure then drives the losses of manpower, supplies and morale.
 * The methods take a Battle as `this`, so they work only as part of one. Damage is summed and
 * returned to the caller.
 */
import { gameConfig } from '../config/gameConfig';
import { unitCategories } from '../kinds';
import { detMat } from '../maths/detMat';
import type { SeededRandom } from '../maths/random';
import { isLand, isWater } from '../movement/terrain';
import type { Unit } from '../units/Unit';
import type { Battle } from './Battle';
import { type BattleSideModifiers, type Hit, scaleAttack } from './modifiers';

/**
 * Only the ratio between weights counts: in a first-liner's draw, a second-line unit attracts a
 * quarter of the fire.
 */
const TARGET_WEIGHT = 100;
const SECOND_LINE_TARGET_WEIGHT = 25;
/** Ships at this strength or below draw twice the fire. */
const CRIPPLED_SHIP_STRENGTH = 0.5;
const MORALE_LOST_PER_DAMAGE = 4;

/** The supplies that one round of attacking, or one bombing run, costs a unit. */
export function getAttackSupplyCost(unit: Unit): number {
  // Based on the maximum, not on what is left: with a maximum of 500 and a setting of 2, the cost
  // is 10.
  return 0.01 * unit.maxSupply * gameConfig.supplyLossFromAttackingPercent;
}

/** Who hits whom in a round, and what a hit does. */
export class BattleStrikes {
  /** Returns the damage dealt. */
  attackOneSide(
    this: Battle,
    strikingSide: Iterable<Unit>,
    targetSide: Iterable<Unit>,
    factors: BattleSideModifiers,
    random: SeededRandom,
  ): number {
    // Both lists are fixed before the first strike, so a unit that starts disengaging during the
    // loop still strikes and can still be drawn.
    const strikers = [...strikingSide].filter((unit) => this.isUnitEngaged(unit));
    const targets = [...targetSide].filter((unit) => this.isUnitEngaged(unit));
    if (strikers.length === 0 || targets.length === 0) return 0;

    const firstLineWeights = this.getDefenderSelectionWeightsForFirstLiners(targets);
    const secondLineWeights = this.getDefenderSelectionWeightsForSecondLiners(targets);
    let total = 0;
    for (const striker of strikers) {
      const weights = striker.isSecondBattleLineUnit || this.isBombingBattle ? secondLineWeights : firstLineWeights;
      const target = this.getWeightedRandomDefender(targets, weights, random);
      // A drawn non-enemy costs the striker its turn: there is no second draw, and no supplies are
      // spent.
      if (!this.areUnitsEnemies(striker, target)) continue;

      const chain = 0.01 * this.getBaseModifierChain(factors, striker.getAttackStrengthFraction());
      const hit = scaleAttack(striker, chain, factors);
      // Paid after the hit is scaled, so the cost cannot weaken the strike it pays for.
      striker.removeSupplies(getAttackSupplyCost(striker) * factors.battleCount);
      if (!this.isAirBattle && !this.isBombingBattle) this.defendingProvince.addDevastation(hit.devastation);
      total += this.inflictDamageToUnit(striker, target, hit);
    }
    return total;
  }

  getDefenderSelectionWeightsForFirstLiners(this: Battle, targets: Unit[]): number[] {
    return targets.map((target) => {
      // The factors multiply: a crippled second-line ship in a naval battle weighs 25 * 2 = 50.
      let weight = this.isUnitSecondLine(target) ? SECOND_LINE_TARGET_WEIGHT : TARGET_WEIGHT;
      if (this.isUnitBrokenOff(target)) weight *= gameConfig.disengagingTargetWeightModifier;
      const isCrippled = target.category === unitCategories.WATER && target.strengthFraction <= CRIPPLED_SHIP_STRENGTH;
      return this.isNavalBattle && isCrippled ? weight * 2 : weight;
    });
  }

  getDefenderSelectionWeightsForSecondLiners(targets: Unit[]): number[] {
    return targets.map(() => TARGET_WEIGHT);
  }

  /** Draws even when there is only one target. */
  getWeightedRandomDefender(targets: Unit[], weights: number[], random: SeededRandom): Unit {
    // With weights 100 and 25, a draw of 0.9 gives 112.5; taking off 100 leaves 12.5, which
    // selects the second target. The loop stops at the last index, so rounding cannot run past the
    // end.
    let rest = random.quick() * weights.reduce((sum, weight) => sum + weight, 0);
    let index = 0;
    while (index < targets.length - 1 && weights[index]! <= rest) rest -= weights[index++]!;
    return targets[index]!;
  }

  calculateDamageToUnit(this: Battle, _striker: Unit, target: Unit, hit: Hit): number {
    const damage = getRawDamage(this, target, hit);
    // Zero keeps an unusable number out of manpower, supplies, morale and the round's total.
    if (Number.isNaN(damage) || damage === Number.POSITIVE_INFINITY) {
      console.warn(`Battle ${this.id}: Damage for unit ${target.id} is NaN or Infinity`);
      return 0;
    }
    return damage * gameConfig.totalBattleDamageMultiplier;
  }

  calculateMoraleDamage(_striker: Unit, _target: Unit, damage: number): number {
    return MORALE_LOST_PER_DAMAGE * damage;
  }

  /** Returns the damage dealt. */
  inflictDamageToUnit(this: Battle, striker: Unit, target: Unit, hit: Hit): number {
    const damage = this.calculateDamageToUnit(striker, target, hit);
    const moraleDamage = this.calculateMoraleDamage(striker, target, damage);
    // Morale is read before this hit lowers it, so the hit that breaks a ship does not get the
    // extra factor; later ones do.
    let frailty = target.receivedDamageMultiplier;
    if (this.isNavalBattle && target.morale <= 0) frailty *= gameConfig.navalMoraleBrokenDamageMultiplier;

    let killed = detMat.min(
      target.manpower,
      target.maxManpower * damage * 0.01 * gameConfig.manpowerKillsFromGettingHitPercent * frailty,
    );
    target.killManpower(killed);
    target.removeSupplies(0.01 * target.maxSupply * damage * gameConfig.supplyLossFromGettingHitPercent * frailty);

    const mayBreak = !(this.isBombingBattle && target.category === unitCategories.LAND);
    // What removeMorale returns is counted as killed too, so the statistics must be updated after
    // it.
    killed += target.removeMorale(moraleDamage, mayBreak);
    if (target.morale <= 0) this.setUnitDisengaging(target);

    if (killed > 0) {
      striker.ownerCountry.gameplayStats.troopsKilled += killed;
      target.ownerCountry.gameplayStats.troopsDied += killed;
    }
    return damage;
  }
}

function getRawDamage(battle: Battle, target: Unit, hit: Hit): number {
  if (target.category === unitCategories.AIR) return hit.airAttack;
  if (target.category === unitCategories.WATER) {
    const isBombedInPort = battle.isBombingBattle && isLand(battle.defendingProvince);
    return isBombedInPort ? hit.waterAttack * gameConfig.shipInPortBombingDamageMod : hit.waterAttack;
  }
  if (isWater(target.currentProvince)) return hit.waterAttack * gameConfig.landUnitInWaterDamageMod;

  // Piercing beyond the armour turns it against its wearer, by at most its own share.
  const armour = 0.01 * target.attackModifiers.armor;
  // With armour 0.3, piercing 0.1 leaves 0.2 absorbed and damage times 0.8; piercing 0.9 is held
  // at -0.3, giving times 1.3. Without armour, piercing adds nothing.
  const absorbed = detMat.max(-armour, armour - hit.armorPiercing);
  return hit.landAttack * (1 - target.entrenchment) * (1 - absorbed);
}
