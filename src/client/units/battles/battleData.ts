// The battle window's snapshot of a battle.

import type { BattleBombingData, BattleInfoData, BattleStatStep, BattleUnitData } from '@/app/snapshots/battles';
import type { Battle } from '@/simulation/battles/Battle';
import type { BattleSideModifiers } from '@/simulation/battles/modifiers';
import { groupBy, sumOf } from '@/simulation/foundations/collections';
import type { Province } from '@/simulation/provinces/Province';
import type { Unit } from '@/simulation/units/Unit';
import { isDefendersSide } from '../intelligence';
import type { BattleSpriteController } from './BattleSpriteController';

/**
 * Mixed into BattleSpriteController, so "this" is the controller, whose game supplies the own
 * country. Each call reads the battle afresh and builds new objects; the controller asks when the
 * window opens, and again when the store's uiUpdateCounter has moved while it is open.
 */
export class BattleData {
  extractBattleData(this: BattleSpriteController, battle: Battle): BattleInfoData {
    const { attackingProvince, defendingProvince, attackerSideModifiers, defenderSideModifiers } = battle;
    const battleType = battle.getBattleType();
    // Combined arms help an attack on land; ships and aircraft gain nothing from them.
    const isOffLand = battleType === 'naval' || battleType === 'air';
    // The spread makes a copy, so setting combinedArms to 1 leaves the battle's own modifiers
    // untouched. On land, spreading false adds nothing and the real factor stays.
    const factorsOf = (side: BattleSideModifiers) => ({ ...side, ...(isOffLand && { combinedArms: 1 }) });
    // When both provinces point to the same raid, it is reported under the attacker only, so that
    // it does not appear twice. With no raid on either side null equals null, and the result is
    // null all the same.
    const isSameRaid = attackingProvince.bombingBattle === defendingProvince.bombingBattle;
    return {
      id: battle.id,
      battleType,
      progress: battle.progress,
      defendingProvinceName: defendingProvince.name,
      defendingProvinceFortLevel: defendingProvince.buildings.fort ?? 0,
      attackerSideModifiers: factorsOf(attackerSideModifiers),
      defenderSideModifiers: factorsOf(defenderSideModifiers),
      attackingUnits: this.extractUnits(battle.attackingUnitSet, battle, attackerSideModifiers),
      defendingUnits: this.extractUnits(battle.defendingUnitSet, battle, defenderSideModifiers),
      isPlayerAttacker: !isDefendersSide(this.game.ownCountry, battle),
      attackerProvinceBombing: this.extractBombingData(attackingProvince),
      defenderProvinceBombing: isSameRaid ? null : this.extractBombingData(defendingProvince),
    };
  }

  extractUnits(
    this: BattleSpriteController,
    units: Set<Unit>,
    battle: Battle,
    modifiers: BattleSideModifiers,
  ): BattleUnitData[] {
    return Array.from(units, (unit) => this.extractUnit(unit, battle, modifiers));
  }

  /**
   * The modifiers must be those of the unit's own side, since they feed both the effective values
   * and the breakdowns.
   */
  extractUnit(
    this: BattleSpriteController,
    unit: Unit,
    battle: Battle,
    modifiers: BattleSideModifiers,
  ): BattleUnitData {
    const { id, type, category, strengthFraction, entrenchment, isFinalStand } = unit;
    const { landAttack, airAttack, waterAttack, armorPiercing, armor, maxEntrenchment } = unit.attackModifiers;
    const stats = battle.getUnitDisplayStats(unit, modifiers);
    const breakdown = (value: number, factors: BattleSideModifiers, usesLandMods: boolean) =>
      this.buildStatBreakdown(value, unit, battle.getCombinedBattleModifier(factors, usesLandMods));
    // A unit that is being bombed shoots at the bombers under the raid's modifiers, not under this battle's.
    const raid = unit.bombingBattle?.defendingUnitSet.has(unit) ? unit.bombingBattle : null;
    // For a bomber raid is null, as it is not in the raid's defending set, so it keeps the
    // modifiers of this battle.
    const airModifiers = raid?.defenderSideModifiers ?? modifiers;
    // The primary breakdown takes its base value and its choice of land modifiers from stats,
    // which also gives the effective value. Armour piercing is broken down with land modifiers,
    // air attack without them. A unit that has none of the one or the other gets an empty list for
    // it, not a breakdown of 0.
    return {
      id,
      type,
      category,
      isSecondLine: battle.isUnitSecondLine(unit),
      engagementState: battle.getUnitEngagementState(unit),
      strengthFraction,
      moraleFraction: unit.getMoraleFraction(),
      entrenchment,
      maxEntrenchment,
      isFinalStand,
      flagData: { ...unit.ownerCountry.flagData },
      landAttack,
      airAttack,
      waterAttack,
      armorPiercing,
      armor,
      effectivePrimaryAttack: stats.effectivePrimary,
      effectiveArmorPiercing: stats.effectiveAP,
      effectiveAirAttack: (raid?.getUnitDisplayStats(unit, airModifiers) ?? stats).effectiveAirAttack,
      primaryBreakdown: breakdown(stats.basePrimary, modifiers, stats.usesLandMods),
      apBreakdown: armorPiercing > 0 ? breakdown(armorPiercing, modifiers, true) : [],
      airAttackBreakdown: airAttack > 0 ? breakdown(airAttack, airModifiers, false) : [],
    };
  }

  /**
   * The steps run from the base value through the unit's own modifiers to one combined battle
   * factor; nothing is multiplied out here.
   */
  buildStatBreakdown(value: number, unit: Unit, battleModifier: number): BattleStatStep[] {
    return [
      { labelKey: 'battleUnitTooltipBase', value, isBase: true },
      ...unit.getAttackStrengthModifiers(),
      { labelKey: 'battleUnitTooltipBattleModifiers', multiplier: battleModifier },
    ];
  }

  extractBombingData({ bombingBattle: raid, devastation }: Province): BattleBombingData | null {
    if (!raid) return null;
    const bombers = [...raid.attackingUnitSet];
    const defenders = [...raid.defendingUnitSet];
    // The divisor is at least 1, so a raid without bombers gives a mean of 0 instead of NaN.
    const meanOfBombers = (measure: (unit: Unit) => number) => sumOf(bombers, measure) / Math.max(1, bombers.length);
    // Rounds the sum and not its parts: two units worth 2.4 each give 5, where rounding each first
    // would give 4.
    const totalAttack = (units: Unit[], kind: 'landAttack' | 'airAttack') =>
      Math.round(sumOf(units, (unit) => unit.attackModifiers[kind] * unit.getAttackStrengthFraction()));
    // Bombing power and devastation are scaled by 100 and rounded, so a devastation of 0.256
    // becomes 26, whereas mean strength and morale stay unscaled.
    return {
      bomberCount: bombers.length,
      defenderCount: defenders.length,
      bombingPower: Math.round(100 * raid.getTotalStrategicBombingPower(bombers)),
      avgBomberStrength: meanOfBombers((unit) => unit.strengthFraction),
      avgBomberMorale: meanOfBombers((unit) => unit.getMoraleFraction()),
      totalLandAttack: totalAttack(bombers, 'landAttack'),
      isContested: raid.isContested,
      progress: raid.progress,
      devastation: Math.round(100 * devastation),
      totalDefenderAirAttack: totalAttack(defenders, 'airAttack'),
      unitTypes: Array.from(
        groupBy(bombers, (unit) => unit.type),
        ([type, alike]) => ({ type, count: alike.length }),
      ),
    };
  }
}
