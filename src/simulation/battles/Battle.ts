/*
 * Fights one battle between two sides, a round at a time. The constructor turns a record into
 * sides, provinces and counters, and either restores the saved engagement states or starts afresh.
 * Each call of onBattleTick then rolls dice when they are due, lets broken units slip away, works
 * out the factors of both sides, has them strike and records the progress. The factors and the
 * strikes come from classes mixed in at the end. Chance enters only through the generator passed
 * in, so the order of the draws is part of the result.
 */
import { gameConfig } from '../config/gameConfig';
import { sumOf } from '../foundations/collections';
import { include } from '../foundations/include';
import { findByIds } from '../foundations/values';
import type { GameProcessor } from '../GameProcessor';
import { unitCategories } from '../kinds';
import { detMat } from '../maths/detMat';
import type { SeededRandom } from '../maths/random';
import type { Province } from '../provinces/Province';
import type { Unit } from '../units/Unit';
import { BattleSide, type EngagementState, engagementStates } from './BattleSide';
import { type BattleKind, type BattleType, battleKinds } from './battleKinds';
import { type BattleRecord, type IdentifiedBattleRecord, writeBattleRecord } from './battleRecord';
import { BattleModifiers } from './modifiers';
import { SideViews } from './sideViews';
import { BattleStrikes } from './strikes';

export type { BattleRecord, NewBattleRecord } from './battleRecord';

const ROUNDS_PER_DICE_ROLL = 10;
const LOWEST_DIE = 0.75;
const HIGHEST_DIE = 1.25;
/**
 * Keeps a unit without strength from causing a division by zero, and caps its inverse at 100.
 */
const SMALLEST_COUNTED_STRENGTH = 0.01;

/**
 * Merges with the class below so that the compiler knows the mixed-in methods. It creates nothing
 * at run time; the include call after the class does that, and the two lists have to match.
 */
export interface Battle extends BattleModifiers, BattleStrikes {}

/** One fight between two sides, round by round. Who enters it and what comes of it is the processor's business. */
export class Battle extends SideViews {
  readonly gameProcessor: GameProcessor;
  readonly id: number;
  readonly kind: BattleKind;
  readonly isFoughtInsideProvince: boolean;
  readonly isAirBattle: boolean;
  readonly isNavalBattle: boolean;
  readonly isBombingBattle: boolean;
  maxUnitsPerSideUntilOvercrowdingStarts: number;
  overcrowdingPenaltyMultiplier: number;

  readonly attackers: BattleSide;
  readonly defenders: BattleSide;
  /** The same province for every kind but a land battle. */
  readonly attackingProvince: Province;
  readonly defendingProvince: Province;
  readonly isCrossingStrait: boolean;
  supportingWarshipsCount: number;

  fightTicksCounter: number;
  attackDiceRoll: number;
  defenceDiceRoll: number;
  /** By both sides together in the last round. */
  lastDamageDone: number;

  /** From 0 to 100; above 50 the attackers lead. */
  progress: number;
  previousProgress: number;
  maxProgressHistory = 10;
  readonly recentProgressChanges: number[];
  progressTrend: number;
  /**
   * Both initialisers run right after super(), before the constructor body, so a first
   * calculateProgress there is not overwritten. When the record brings its own progress, they stay
   * 0 until the next round.
   */
  attackersMorale = 0;
  defendersMorale = 0;

  constructor(gameProcessor: GameProcessor, record: IdentifiedBattleRecord, kind: BattleKind = battleKinds.land) {
    super();
    this.gameProcessor = gameProcessor;
    this.id = record.id;
    this.kind = kind;
    this.isFoughtInsideProvince = kind !== battleKinds.land;
    this.isAirBattle = kind === battleKinds.air;
    this.isNavalBattle = kind === battleKinds.naval;
    this.isBombingBattle = kind === battleKinds.bombing;
    this.maxUnitsPerSideUntilOvercrowdingStarts = kind.roomFor;
    this.overcrowdingPenaltyMultiplier = kind.crowdingPerUnit;

    this.attackers = new BattleSide(findByIds(gameProcessor.UNITS, record.attackingUnitsIdList));
    this.defenders = new BattleSide(findByIds(gameProcessor.UNITS, record.defendingUnitsIdList));
    // A unit list may be empty, but a battle without its provinces cannot exist, so an unknown id
    // throws here.
    this.attackingProvince = requireProvince(gameProcessor, record.attackingProvinceId);
    this.defendingProvince = requireProvince(gameProcessor, record.defendingProvinceId);
    this.isCrossingStrait = record.isCrossingStrait || this.attackingProvince.waterLinkMap.has(this.defendingProvince);
    this.supportingWarshipsCount = record.supportingWarshipsCount ?? 0;
    this.fightTicksCounter = record.fightTicksCounter ?? 0;
    this.attackDiceRoll = record.attackDiceRoll ?? 0;
    this.defenceDiceRoll = record.defenceDiceRoll ?? 0;
    this.lastDamageDone = record.lastDamageDone ?? 0;

    // This one list decides whether the record holds saved states. An empty list counts as saved
    // too, since only a missing one is falsy.
    if (record.engagingUnitsAttackingIds) this.restoreEngagementState(record);
    else this.initializeEngagementState();

    // Has to follow the engagement states, because only fighting units are weighed.
    this.progress = record.progress ?? this.calculateProgress();
    this.previousProgress = this.progress;
    this.recentProgressChanges = [...(record.recentProgressChanges ?? [])];
    this.progressTrend = record.progressTrend ?? 0;
  }

  /** How far the foremost attacker has come; others join once they have caught up with it. */
  get attackingUnitMovementProgress(): number {
    // The leading 0 is the answer for a side without units, where Math.max alone would give
    // -Infinity.
    return Math.max(0, ...Array.from(this.attackers.units, (unit) => unit.travelProgress));
  }

  /** Attackers first, which is the order of every draw. */
  get sides(): [BattleSide, BattleSide] {
    return [this.attackers, this.defenders];
  }

  getBattleType(): BattleType {
    return this.kind.name;
  }

  /**
   * Called from the constructor, so an override runs before the fields of its own subclass are
   * set.
   */
  protected initializeEngagementState(): void {
    for (const side of this.sides) {
      for (const unit of side.units) side.engaged.add(unit);
    }
  }

  private restoreEngagementState(record: IdentifiedBattleRecord): void {
    const { UNITS } = this.gameProcessor;
    // The state name is also the start of the record's field names: 'engaging' reads
    // engagingUnitsAttackingIds and engagingUnitsDefendingIds.
    for (const state of engagementStates) {
      for (const unit of findByIds(UNITS, record[`${state}UnitsAttackingIds`])) this.attackers[state].add(unit);
      for (const unit of findByIds(UNITS, record[`${state}UnitsDefendingIds`])) this.defenders[state].add(unit);
    }
  }

  private sideOf(unit: Unit): BattleSide | undefined {
    return this.sides.find((side) => side.units.has(unit));
  }

  /** After the unit was added to a side. */
  onUnitJoin(unit: Unit): void {
    for (const side of this.sides) side.takeStock();
    // A unit that already has a state keeps it. At sea a newcomer must first wait its turn as
    // 'engaging', while elsewhere it fights at once.
    if (this.getUnitEngagementState(unit)) return;
    this.sideOf(unit)?.setState(unit, this.isNavalBattle ? 'engaging' : 'engaged');
  }

  /** After the unit was taken off its side. */
  onUnitLeave(unit: Unit): void {
    // The unit is no longer in either side's units, so sideOf could not find it, and both sides
    // are cleared. This comes before the morale flag, which stays set only while some battle still
    // has the unit as broken off.
    for (const side of this.sides) {
      side.setState(unit, null);
      side.takeStock();
    }
    if (!unit.isBrokenOffInAnyBattle()) unit.isMoraleBrokenInBattle = false;
  }

  getUnitEngagementState(unit: Unit): EngagementState | null {
    return this.attackers.stateOf(unit) ?? this.defenders.stateOf(unit);
  }

  /** It strikes and can be hit, which a disengaging unit still does. */
  isUnitEngaged(unit: Unit): boolean {
    return this.attackers.isFighting(unit) || this.defenders.isFighting(unit);
  }

  isUnitBrokenOff(unit: Unit): boolean {
    const state = this.getUnitEngagementState(unit);
    return state === 'disengaging' || state === 'disengaged';
  }

  isSideFullyDisengaged(isAttackers: boolean): boolean {
    return (isAttackers ? this.attackers : this.defenders).isFullyDisengaged;
  }

  isUnitSecondLine(unit: Unit): boolean {
    return unit.isSecondBattleLineUnit || (this.isNavalBattle && unit.category === unitCategories.LAND);
  }

  /** A volunteer fights its host's wars, and at sea it is also drawn into those of its own country. */
  areUnitsEnemies(a: Unit, b: Unit): boolean {
    // Both directions are asked, and then each unit's own country against the other's war country.
    // The two own countries are not compared directly, so a war between the homes of two
    // volunteers does not by itself make them enemies.
    const first = this.gameProcessor.getUnitWarCountry(a);
    const second = this.gameProcessor.getUnitWarCountry(b);
    if (first.isAtWarWith(second) || second.isAtWarWith(first)) return true;
    return a.ownerCountry.isAtWarWith(second) || b.ownerCountry.isAtWarWith(first);
  }

  setUnitDisengaging(unit: Unit): void {
    // Looks only among units that fight or wait to fight, so one that is already leaving or gone
    // is not set back to 'disengaging'. A final stand never breaks off this way.
    const side = this.sides.find(({ engaged, engaging }) => engaged.has(unit) || engaging.has(unit));
    if (!side || unit.isFinalStand) return;
    side.setState(unit, 'disengaging');
    unit.isMoraleBrokenInBattle = true;
  }

  setUnitFinalStandEngaged(unit: Unit): void {
    unit.isMoraleBrokenInBattle = false;
    this.sideOf(unit)?.setState(unit, 'engaged');
  }

  /** One round. The defenders strike first, and the attackers answer with what strength is left to them. */
  onBattleTick(random: SeededRandom): void {
    const { attackers, defenders } = this;
    // Tested before the counter goes up, so dice fall in rounds 1, 11, 21 and so on, and a battle
    // restored in between keeps its saved dice.
    if (this.fightTicksCounter % ROUNDS_PER_DICE_ROLL === 0) this.rollNewDice(random);
    this.fightTicksCounter++;
    this.processDisengagement(random);

    // The ship count feeds the factors, so it comes first. Both sides' factors are fixed before
    // anyone strikes: the defenders' hits lower the attackers' strength in this round, but not
    // their factors.
    this.supportingWarshipsCount = this.getSupportingWarshipsCount();
    this.calculateSideBattleModifiers(attackers.modifiers, attackers.getFightingUnits(), false);
    this.calculateSideBattleModifiers(defenders.modifiers, defenders.getFightingUnits(), true);

    this.lastDamageDone = this.attackOneSide(defenders.units, attackers.units, defenders.modifiers, random);
    this.lastDamageDone += this.attackOneSide(attackers.units, defenders.units, attackers.modifiers, random);
    this.recordProgress();
  }

  rollNewDice(random: SeededRandom): void {
    // The attackers' die takes the first draw. Swapping the two lines would swap the dice of the
    // sides for the same seed.
    this.attackDiceRoll = this.diceRoll(random, LOWEST_DIE, HIGHEST_DIE);
    this.defenceDiceRoll = this.diceRoll(random, LOWEST_DIE, HIGHEST_DIE);
  }

  diceRoll(random: SeededRandom, low: number, high: number): number {
    // A draw of 0.9 between 0.75 and 1.25 gives 0.75 + 0.9 * 0.5 = 1.2.
    return low + random.quick() * (high - low);
  }

  getDisengageChance(): number {
    return gameConfig[this.kind.disengageChance];
  }

  private processDisengagement(random: SeededRandom): void {
    const chance = this.getDisengageChance();
    for (const side of this.sides) {
      // Each leaving unit costs one draw per round. It may change sets during the loop, since a
      // JavaScript Set tolerates removal of the current member. Units that break in this round's
      // strikes get their first draw in the next round.
      for (const unit of side.disengaging) {
        if (random.quick() < chance) side.setState(unit, 'disengaged');
      }
    }
  }

  private recordProgress(): void {
    const changes = this.recentProgressChanges;
    // Must be kept before the next line, as calculateProgress overwrites progress. A move from 50
    // to 60 is recorded as 10, and the trend is the mean of the last ten changes at most.
    this.previousProgress = this.progress;
    changes.push(this.calculateProgress() - this.previousProgress);
    if (changes.length > this.maxProgressHistory) changes.shift();
    this.progressTrend = changes.reduce((sum, change) => sum + change, 0) / changes.length;
  }

  /** Weighs the morale of the two sides. A defender's final stand counts for a little even without any. */
  calculateProgress(): number {
    const attack = sumOf(this.attackers.getFightingUnits(), (unit) => unit.morale);
    const defence = this.defenders
      .getFightingUnits()
      .reduce((sum, unit) => sum + unit.morale + (unit.isFinalStand ? unit.strengthFraction : 0), 0);
    this.attackersMorale = attack;
    this.defendersMorale = defence;

    // The weaker side gets its share of 50: morale of 100 against 50 gives 25, so progress is 75
    // when the attackers lead and 25 when they trail. Equal sides give 50. When neither has any
    // morale the result is 0, wholly the defenders', and the division by zero is avoided.
    const weaker = attack === 0 && defence === 0 ? 0 : (50 * detMat.min(defence, attack)) / detMat.max(defence, attack);
    this.progress = detMat.clamp(attack > defence ? 100 - weaker : weaker, 0, 100);
    return this.progress;
  }

  getTotalStrength(units: Iterable<Unit>): number {
    return sumOf(units, (unit) => unit.strengthFraction);
  }

  /** Shares that add up to 1, the larger the weaker a unit is. */
  generateInverseStrengthProportions(units: Iterable<Unit>): number[] {
    // Strengths of 1 and 0.5 have the inverses 1 and 2, which become shares of 1/3 and 2/3. No
    // units give an empty list.
    const inverses = Array.from(units, (unit) => 1 / detMat.max(SMALLEST_COUNTED_STRENGTH, unit.strengthFraction));
    const total = inverses.reduce((sum, inverse) => sum + inverse, 0);
    return inverses.map((inverse) => inverse / total);
  }

  serialize(): BattleRecord {
    return writeBattleRecord(this);
  }

  /**
   * JSON.stringify calls this, so a battle is written as its record and the game processor it
   * points to is left out.
   */
  toJSON(): BattleRecord {
    return this.serialize();
  }
}

// Runs as the module loads, before a battle can be built from it. Without it the first round would
// call methods that do not exist.
include(Battle, BattleModifiers, BattleStrikes);

function requireProvince(game: GameProcessor, id: number): Province {
  const province = game.PROVINCES.get(id);
  if (!province) throw new Error(`Cannot find province id: ${id}`);
  return province;
}
