/*
 * Decides, for a unit standing in a province, which battles it joins and whether its presence
 * opens a new one. The checks fan out by kind of battle, and those for air, sea and bombing look
 * for a battle already under way before starting another. Joining goes through the game's
 * membership methods; opening one means packing both sides into a record and handing it to the
 * matching add method. The class methods take the game processor as `this`, so they share its
 * state and call each other through it.
 */
import type { Country } from '../countries/Country';
import { someOf } from '../foundations/collections';
import { idsOf } from '../foundations/values';
import type { GameProcessor } from '../GameProcessor';
import { unitCategories } from '../kinds';
import { isLand, isWater } from '../movement/terrain';
import type { Province } from '../provinces/Province';
import type { Unit } from '../units/Unit';
import { isEnemyOf } from '../wars/allegiance';
import type { Battle } from './Battle';
import type { BattleSide } from './BattleSide';
import type { NewBattleRecord } from './battleRecord';

/**
 * The categories are bit flags: they are combined with `|` and tested with `&`.
 */
const { LAND, AIR, WATER } = unitCategories;
const EVERY_CATEGORY = LAND | AIR | WATER;

/** Who is whose enemy, and which battles a unit is drawn into where it stands. */
export class BattleEntry {
  /** The country whose wars the unit fights. */
  getUnitWarCountry(unit: Unit): Country {
    // A host takes precedence, so a unit serving abroad counts as an enemy through its host's
    // wars, not its owner's.
    return unit.hostCountry ?? unit.ownerCountry;
  }

  /**
   * Checks war countries rather than owners, and is false for an empty set.
   */
  hasEnemyUnitInSet(this: GameProcessor, country: Country, units: Iterable<Unit>): boolean {
    return someOf(units, (unit) => country.isAtWarWith(this.getUnitWarCountry(unit)));
  }

  /** Retreating units are nobody's enemies. */
  getEnemyUnitListInProvince(
    this: GameProcessor,
    country: Country,
    province: Province,
    categoryMask: number = EVERY_CATEGORY,
    enemyCountries: ReadonlySet<Country> = country.countriesAtWarWithSet,
  ): Unit[] {
    const enemies: Unit[] = [];
    if (enemyCountries.size === 0) return enemies;
    for (const unit of province.unitSet) {
      // Ownership is compared directly here, so a country's own units are left out even when they
      // serve a host it is at war with.
      if (unit.ownerCountry === country || unit.isForcedRetreat || (unit.category & categoryMask) === 0) continue;
      if (enemyCountries.has(this.getUnitWarCountry(unit))) enemies.push(unit);
    }
    return enemies;
  }

  /** The troops that would hold the province against the unit: its own country's enemies, or else its host's. */
  getLandUnitsOpposing(this: GameProcessor, unit: Unit, province: Province): Unit[] {
    const enemies = this.getEnemyUnitListInProvince(unit.ownerCountry, province, LAND);
    // The host's enemies are looked up only for a volunteer whose own country has no enemy troops
    // here; the two lists are never merged.
    if (enemies.length > 0 || unit.volunteerForCountryId === null) return enemies;
    return this.diplomacyProcessor.getEnemyUnitsForVolunteerUnit(unit, province, LAND);
  }

  checkIfUnitEntersAnyBattle(this: GameProcessor, unit: Unit): void {
    this.checkIfUnitEntersLandBattle(unit);
    this.checkIfUnitEntersBattleInsideProvince(unit);
  }

  /**
   * The air battle is checked before the bombing, so a wing that meets enemies is already tied up
   * in the air when it takes up a raid, and adds no bombing power while that lasts.
   */
  checkIfUnitEntersBattleInsideProvince(this: GameProcessor, unit: Unit): void {
    this.checkIfUnitEntersAirBattle(unit);
    this.checkIfUnitEntersNavalBattle(unit);
    this.checkIfUnitEntersBombingBattle(unit);
  }

  /** Land battles are opened by movement; this only brings defenders to them. */
  checkIfUnitEntersLandBattle(this: GameProcessor, unit: Unit): void {
    if (unit.category !== LAND) return;
    // One defender can be drawn into several land battles, one for each attack on the province
    // that includes an enemy.
    for (const battle of unit.currentProvince.battleSet) {
      const isAgainstUs = someOf(battle.attackers.units, (attacker) => battle.areUnitsEnemies(attacker, unit));
      if (isAgainstUs) this.addUnitToBattleDefender(battle, unit);
    }
  }

  checkIfUnitEntersAirBattle(this: GameProcessor, unit: Unit): void {
    if (unit.category !== AIR || unit.isForcedRetreat) return;
    const province = unit.currentProvince;
    const enemies = findEnemies(this, unit, AIR);
    // A wing passing through without meeting enemies flies on; a stationary one may still join a
    // battle here.
    if (!unit.isStationary && enemies.length === 0) return;

    for (const battle of province.airBattleSet) joinOwnSide(this, battle, unit);
    // Any air battle in the province, even one the wing could not join, prevents a second from
    // opening. The arriving wing is the attacker.
    if (province.airBattleSet.size === 0 && enemies.length > 0) this.addNewAirBattle(clash(province, [unit], enemies));
  }

  checkIfUnitEntersNavalBattle(this: GameProcessor, unit: Unit): void {
    const sea = unit.currentProvince;
    // Land units pass this test too: on water they are aboard transports and fight in the naval
    // battle.
    if (unit.category === AIR || unit.isForcedRetreat || !isWater(sea)) return;

    for (const battle of sea.navalBattleSet) joinOwnSide(this, battle, unit);
    // Enemies are searched for only when the sea has no battle yet, so it gets no second one
    // alongside.
    const enemies = sea.navalBattleSet.size === 0 ? findEnemiesAfloat(this, unit) : [];
    if (enemies.length > 0) this.addNewNavalBattle(clash(sea, [unit], enemies));
  }

  /**
   * Only stationary wings bomb; ships and troops are handled as possible targets whether or not
   * they are moving.
   */
  checkIfUnitEntersBombingBattle(this: GameProcessor, unit: Unit): void {
    if (unit.category !== AIR) comeUnderBombing(this, unit);
    else if (unit.isStationary) takeUpBombing(this, unit);
  }
}

/** An outsider joins a battle only when it is at war with all of one side and not with all of the other. */
export function joinByAlignment(game: GameProcessor, battle: Battle, unit: Unit): void {
  // `every` is true for an empty list, so without the size check a side with no countries would
  // count as hostile.
  const isHostileTo = ({ countries }: BattleSide) =>
    countries.size > 0 && [...countries].every((country) => unit.ownerCountry.isAtWarWith(country));
  const isAgainstAttackers = isHostileTo(battle.attackers);
  // Equal answers mean the unit is hostile to both sides or to neither, and it stays out. With A
  // and B attacking C, a unit at war with A and B but not C defends; one at war with C alone
  // attacks.
  if (isAgainstAttackers === isHostileTo(battle.defenders)) return;
  if (isAgainstAttackers) game.addUnitToBattleDefender(battle, unit);
  else game.addUnitToBattleAttacker(battle, unit);
}

/**
 * A side that already holds the unit's own country takes it without weighing wars; only outsiders
 * are judged by alignment.
 */
function joinOwnSide(game: GameProcessor, battle: Battle, unit: Unit): void {
  if (battle.defenders.countries.has(unit.ownerCountry)) game.addUnitToBattleDefender(battle, unit);
  else if (battle.attackers.countries.has(unit.ownerCountry)) game.addUnitToBattleAttacker(battle, unit);
  else joinByAlignment(game, battle, unit);
}

/** Enemy land is bombed even when empty; the sea only where the enemy sails. */
function takeUpBombing(game: GameProcessor, wing: Unit): void {
  // On land the owner of the province makes it a target; at sea only the enemy units present do.
  const province = wing.currentProvince;
  const hasTarget = isLand(province)
    ? isEnemyOf(wing.ownerCountry, province.ownerCountry)
    : findEnemiesAfloat(game, wing).length > 0;
  if (!hasTarget) return;

  if (province.bombingBattle) {
    game.addUnitToBattleAttacker(province.bombingBattle, wing);
  } else {
    // The list may be empty on land, which opens a raid without defenders.
    const defenders = isLand(province) ? findEnemies(game, wing, LAND | WATER) : findEnemiesAfloat(game, wing);
    game.addNewBombingBattle(clash(province, [wing], defenders));
  }
}

/** Whoever stands under a raid is listed among its defenders, but only enemies hit each other. */
function comeUnderBombing(game: GameProcessor, unit: Unit): void {
  const province = unit.currentProvince;
  if (province.bombingBattle) {
    game.addUnitToBattleDefender(province.bombingBattle, unit);
  } else if (isWater(province)) {
    // At sea a patrolling wing has no raid until a target arrives, so the arrival opens it, with
    // all stationary enemy wings as attackers. Over land the wings need no target below and open
    // the raid themselves.
    const patrols = findEnemies(game, unit, AIR).filter((wing) => wing.isStationary);
    if (patrols.length > 0) game.addNewBombingBattle(clash(province, patrols, [unit]));
  }
}

function findEnemies(game: GameProcessor, unit: Unit, categoryMask: number): Unit[] {
  return game.getEnemyUnitListInProvince(unit.ownerCountry, unit.currentProvince, categoryMask);
}

/**
 * Ships come before transported troops, and the record lists them in that order.
 */
function findEnemiesAfloat(game: GameProcessor, unit: Unit): Unit[] {
  return [...findEnemies(game, unit, WATER), ...findEnemies(game, unit, LAND)];
}

/**
 * Both sides meet in the same province, so it serves as attacking and defending province alike.
 * Without an id the record counts as a new battle.
 */
function clash(province: Province, attackers: Unit[], defenders: Unit[]): NewBattleRecord {
  return {
    attackingUnitsIdList: idsOf(attackers),
    defendingUnitsIdList: idsOf(defenders),
    attackingProvinceId: province.id,
    defendingProvinceId: province.id,
  };
}
