/*
 * Runs a nuclear strike as a small state machine that advances on the planner's due ticks. From
 * notStarted, a long enough war, a ready bomb, a worthwhile target and at least one free fighter
 * lead to preparing, where the escorts gather at the bomb's province. Once they are all there the
 * state becomes inProgress, and bomb and escorts are sent to the target. Success, failure and
 * timeout all end in resetStrike. The plan lives in nukeStrikeState, while a flag on each reserved
 * fighter keeps it from being picked again, so the two have to be set and cleared together.
 */
import { gameConfig } from '@/simulation/config/gameConfig';
import { someOf } from '@/simulation/foundations/collections';
import { findHighest, lowestFirst } from '@/simulation/foundations/ordering';
import { idsOf } from '@/simulation/foundations/values';
import { unitCategories } from '@/simulation/kinds';
import { detMat } from '@/simulation/maths/detMat';
import { monthsToTicks } from '@/simulation/maths/time';
import { isLand, squaredDistanceBetween } from '@/simulation/movement/terrain';
import { actionTypes } from '@/simulation/orders/actions';
import type { Province } from '@/simulation/provinces/Province';
import type { Unit } from '@/simulation/units/Unit';
import { isEnemyOf } from '@/simulation/wars/allegiance';
import type { AiActor } from '../AiActor';
import { filterOwnUnits, findOwnUnits, isItemUnlocked } from '../ownUnits';
import { Planner } from '../Planner';
import { drawPeriod } from '../periods';

const MONTHS_OF_WAR_BEFORE_THE_BOMB = 12;
const MONTHS_ALLOWED_PER_STATE = 1;
const LEAST_TARGET_SCORE = 5;
const SCORE_PER_ENEMY_DIVISION = 0.5;
const LEAST_STRENGTH = 0.5;
const LEAST_SHARE_OF_FIGHTERS = 0.2;
const NO_ESCORTS = ['bomber', 'atomicBomb', 'carrierFighter'];

/**
 * Values must follow the order of the keys, because log uses the state as an index into them.
 * notStarted must stay 0, because the constructor takes a falsy state for no strike.
 */
export const nukeStates = { notStarted: 0, preparing: 1, inProgress: 2 } as const;
type NukeState = (typeof nukeStates)[keyof typeof nukeStates];

interface Strike {
  nukeUnitId: number | null;
  targetProvince: Province | null;
  /** Where the bomb waits for its escorts. */
  stagingProvince: Province | null;
  reservedFighterIds: number[];
}

export interface NukeAiRecord {
  tickFrequency: number;
  lastNukeTick: number;
  nukeState: NukeState;
  stateStartTick: number | null;
  strikeStats: {
    nukeUnitId: number | null;
    targetProvinceId: number | null;
    stagingProvinceId: number | null;
    reservedFighterIds: number[];
  };
}

/** Gathers fighters around an atomic bomb and sends them all to the richest target in sight, one strike at a time. */
export class NukeAi extends Planner<NukeAiRecord> {
  readonly tickFrequency: number;
  retryCooldownTicks = monthsToTicks(0);
  /** When the last strike ended, however it did. */
  lastNukeTick: number;
  nukeState: NukeState = nukeStates.notStarted;
  stateStartTick: number | null = null;
  /**
   * Initialised after super() and before the rest of the constructor, so readStrike can already
   * use what Planner provides.
   */
  nukeStrikeState: Strike = this.readStrike();

  constructor(aiActor: AiActor, saved?: Partial<NukeAiRecord> | null) {
    super(aiActor);
    this.tickFrequency = saved?.tickFrequency ?? drawPeriod('nuclear', aiActor.constructionRng.quick);
    this.lastNukeTick = saved?.lastNukeTick ?? 0;
    if (!saved?.nukeState) return;

    this.nukeState = saved.nukeState;
    this.stateStartTick = saved.stateStartTick ?? null;
    this.nukeStrikeState = this.readStrike(saved.strikeStats);
    // A saved target that no longer resolves to a province leaves nothing to strike, so the
    // escorts are released at once.
    if (!this.nukeStrikeState.targetProvince) this.resetStrike();
  }

  /**
   * Looked up by id on each access, so a bomb that was destroyed or changed sides reads as
   * undefined.
   */
  private get bomb(): Unit | undefined {
    const { nukeUnitId } = this.nukeStrikeState;
    return nukeUnitId === null ? undefined : findOwnUnits(this.country, [nukeUnitId])[0];
  }

  private get escorts(): Unit[] {
    return findOwnUnits(this.country, this.nukeStrikeState.reservedFighterIds);
  }

  onTick(): void {
    if (!this.isDue(this.tickFrequency)) return;
    if (this.nukeState !== nukeStates.notStarted) this.continueStrike();
    else if (this.shouldUseNukes()) this.startStrike(this.selectTarget());
  }

  /**
   * True does not promise a strike: startStrike can still give up for want of a target or of
   * escorts.
   */
  shouldUseNukes(): boolean {
    return (
      this.country.isAtWar &&
      this.hasUnlockedNukes() &&
      this.gameProcessor.gameTickCounter - this.lastNukeTick >= this.retryCooldownTicks &&
      this.getAvailableNuke() !== null &&
      this.isWarLongEnough()
    );
  }

  hasUnlockedNukes(): boolean {
    return isItemUnlocked(this.country, 'atomicBomb');
  }

  /**
   * One old war is enough, and the target may belong to an enemy from a more recent one.
   */
  isWarLongEnough(): boolean {
    const latestStart = this.gameProcessor.gameTickCounter - monthsToTicks(MONTHS_OF_WAR_BEFORE_THE_BOMB);
    return someOf(this.country.warMap.values(), (war) => war.warStartTick <= latestStart);
  }

  getAvailableNuke(): Unit | null {
    return filterOwnUnits(this.country, (unit) => unit.type === 'atomicBomb' && isFitToFly(unit))[0] ?? null;
  }

  selectTarget(): Province | null {
    const { country } = this;
    const candidates = [...country.provincesWithinAircraftRangeSet].filter(
      (each) => isLand(each) && isEnemyOf(country, each.ownerCountry) && country.visibleProvincesSet.has(each),
    );
    const best = findHighest(candidates, (province) => this.getTargetScore(province));
    const score = best ? this.getTargetScore(best) : 0;
    // A score of exactly 5 is enough.
    if (!best || score < LEAST_TARGET_SCORE) return null;
    this.log(`Selected target province ${best.id} (score: ${score.toFixed(2)})`);
    return best;
  }

  /**
   * Six enemy land units add 3, so industry and air defences must bring another 2 to reach the
   * least score.
   */
  getTargetScore(province: Province): number {
    const { airUnitsAi } = this.ai;
    const troops = this.gameProcessor.getEnemyUnitListInProvince(this.country, province, unitCategories.LAND);
    return (
      airUnitsAi.getEnemyIndustryAttackFactor(province) +
      SCORE_PER_ENEMY_DIVISION * troops.length +
      airUnitsAi.getEnemyAirDefencesFactor(province)
    );
  }

  /** No bomb flies alone. */
  startStrike(targetProvince: Province | null): void {
    const bomb = this.getAvailableNuke();
    if (!bomb || !targetProvince) return;
    const stagingProvince = bomb.currentProvince;
    // Reserving flags the fighters, so it waits until bomb and target are certain. An empty result
    // has flagged nobody, and the return below leaves nothing to undo.
    const reservedFighterIds = idsOf(this.reserveFighters(stagingProvince));
    if (reservedFighterIds.length === 0) return;
    this.nukeStrikeState = { nukeUnitId: bomb.id, targetProvince, stagingProvince, reservedFighterIds };
    // Entered before logging, since the message shows the current state.
    this.enter(nukeStates.preparing);
    this.log(`Strike started -> staging ${stagingProvince.id}, ${reservedFighterIds.length} escorts`);
  }

  getAvailableFighterList(): Unit[] {
    return filterOwnUnits(this.country, (unit) => {
      // The excluded types need naming because the category check alone would let them through.
      const isFighter = unit.category === unitCategories.AIR && !NO_ESCORTS.includes(unit.type);
      return isFighter && !unit.aiReservedNavalInvasion && !unit.aiReservedNukeEscort && isFitToFly(unit);
    });
  }

  reserveFighters(staging: Province): Unit[] {
    const nearest = lowestFirst(this.getAvailableFighterList(), (unit) =>
      squaredDistanceBetween(unit.currentProvince, staging),
    );
    // With no fighter available the desired count is still 1, but the slice of an empty list stays
    // empty and startStrike gives up.
    const escorts = nearest.slice(0, this.getDesiredEscortCount(nearest.length));
    for (const fighter of escorts) fighter.aiReservedNukeEscort = true;
    return escorts;
  }

  /** The worse the war in the air is going, the more fighters go along. */
  getDesiredEscortCount(availableCount: number): number {
    const { unitSpreadOutFactor, unitSpreadOutMax } = this.ai.airUnitsAi;
    // Runs from 0 at full spread to 1 at none, or when the maximum is not positive. Of 7 fighters,
    // a distress of 0 sends 2, 0.5 sends ceil(7 * 0.6) = 5, and 1 sends all 7.
    const distress = unitSpreadOutMax > 0 ? 1 - unitSpreadOutFactor / unitSpreadOutMax : 1;
    return detMat.max(1, detMat.ceil(availableCount * (LEAST_SHARE_OF_FIGHTERS + 0.8 * distress)));
  }

  private continueStrike(): void {
    // Drops lost escorts first, so the checks and the saved record deal only with those that
    // remain. No replacements are reserved.
    this.nukeStrikeState.reservedFighterIds = idsOf(this.escorts);
    const isPreparing = this.nukeState === nukeStates.preparing;
    if (this.hasStrikeFailed()) this.resetStrike();
    else if (this.isStateTimedOut(MONTHS_ALLOWED_PER_STATE))
      this.resetStrike(isPreparing ? 'Prep timed out' : 'In progress timed out');
    else if (isPreparing) this.processPreparing();
    else this.processInProgress();
  }

  processPreparing(): void {
    const { stagingProvince } = this.nukeStrikeState;
    this.summon(this.escorts, stagingProvince);
    // Advancing takes a pass of its own: the move to the target is ordered on the next due tick,
    // not here.
    if (!this.areAllFightersInProvince(stagingProvince)) return;
    this.log('Escorts gathered -> advancing to target');
    this.enter(nukeStates.inProgress);
  }

  processInProgress(): void {
    const { bomb } = this;
    // Repeated on each due pass, so units that have not arrived are ordered again.
    if (bomb) this.summon([bomb, ...this.escorts], this.nukeStrikeState.targetProvince);
  }

  /** A bomb that has been dropped is gone too, so this also ends a strike that succeeded. */
  hasStrikeFailed(): boolean {
    const victim = this.nukeStrikeState.targetProvince?.ownerCountry ?? null;
    // The strike also ends when the province passes to someone who is no enemy, or when the last
    // escort is lost.
    return !this.bomb || !isEnemyOf(this.country, victim) || this.escorts.length === 0;
  }

  isStateTimedOut(months: number): boolean {
    // Each state has its own month, as enter restarts the clock, and exactly one month is still in
    // time. A missing start tick counts as infinitely long ago and times out at once.
    return this.gameProcessor.gameTickCounter - (this.stateStartTick ?? -Infinity) > monthsToTicks(months);
  }

  areAllFightersInProvince(province: Province | null): boolean {
    const { escorts } = this;
    // The length check matters because every() is true for an empty list.
    return escorts.length > 0 && escorts.every((fighter) => fighter.currentProvince === province);
  }

  /** A strike that never began leaves no trace, or a loaded game would differ from its save. */
  abandonStrike(): void {
    // resetStrike would stamp lastNukeTick even with no strike to end.
    if (this.nukeState !== nukeStates.notStarted) this.resetStrike();
  }

  resetStrike(reason?: string): void {
    if (reason) this.log(reason);
    // Has to precede readStrike below, which empties the list of ids the escorts are found by.
    for (const fighter of this.escorts) fighter.aiReservedNukeEscort = false;
    this.nukeState = nukeStates.notStarted;
    this.nukeStrikeState = this.readStrike();
    this.stateStartTick = null;
    this.lastNukeTick = this.gameProcessor.gameTickCounter;
  }

  private enter(state: NukeState): void {
    this.nukeState = state;
    this.stateStartTick = this.gameProcessor.gameTickCounter;
  }

  /** Those who are there get no order, which for the bomb would start its countdown again. */
  private summon(units: Unit[], province: Province | null): void {
    const absent = units.filter((unit) => unit.currentProvince !== province);
    if (province && absent.length > 0) this.moveUnits(idsOf(absent), province.id);
  }

  moveUnits(unitsIdList: number[], targetProvinceId: number): void {
    this.order({ type: actionTypes.UNIT_MOVE, unitsIdList, targetProvinceId });
  }

  private log(message: string): void {
    if (!gameConfig.aiDebugNukes || !this.country.isWatchedByPlayer) return;
    console.log(`[Nuke][${this.country.name}][${Object.keys(nukeStates)[this.nukeState]}] ${message}`);
  }

  /** Without a record, no strike. */
  private readStrike(saved?: NukeAiRecord['strikeStats']): Strike {
    const { PROVINCES } = this.gameProcessor;
    return {
      nukeUnitId: saved?.nukeUnitId ?? null,
      targetProvince: PROVINCES.get(saved?.targetProvinceId) ?? null,
      stagingProvince: PROVINCES.get(saved?.stagingProvinceId) ?? null,
      reservedFighterIds: [...(saved?.reservedFighterIds ?? [])],
    };
  }

  /**
   * Provinces are stored by id and resolved again in readStrike. The fighter ids are copied, so
   * the record does not share its array with the running strike.
   */
  serialize(): NukeAiRecord {
    const { nukeUnitId, targetProvince, stagingProvince, reservedFighterIds } = this.nukeStrikeState;
    return {
      tickFrequency: this.tickFrequency,
      lastNukeTick: this.lastNukeTick,
      nukeState: this.nukeState,
      stateStartTick: this.stateStartTick,
      strikeStats: {
        nukeUnitId,
        targetProvinceId: targetProvince?.id ?? null,
        stagingProvinceId: stagingProvince?.id ?? null,
        reservedFighterIds: [...reservedFighterIds],
      },
    };
  }
}

/**
 * Tested only when units are chosen: a bomb or escort damaged later stays in the strike. Exactly
 * half strength passes.
 */
function isFitToFly(unit: Unit): boolean {
  return !unit.isForcedRetreat && unit.strengthFraction >= LEAST_STRENGTH;
}
