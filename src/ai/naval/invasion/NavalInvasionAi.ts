/*
 * Runs a country's seaborne invasions as a small state machine that moves from rest to preparation
 * to crossing and back. Each due tick refreshes the reserved unit ids, picks an enemy if none is
 * set, and hands over to the preparation or the crossing. Those steps answer null to go on or a
 * reason to stop, and any reason leads to the reset, which releases the units and blanks the plan.
 * The choosing, preparing and crossing methods are mixed in from three classes and share the plan
 * and timers through `this`. A saved record restores all of this in the constructor.
 */
import { gameConfig } from '@/simulation/config/gameConfig';
import { include } from '@/simulation/foundations/include';
import { idsOf } from '@/simulation/foundations/values';
import { monthsToTicks } from '@/simulation/maths/time';
import type { Province } from '@/simulation/provinces/Province';
import type { Unit } from '@/simulation/units/Unit';
import type { AiActor } from '../../AiActor';
import { findOwnUnits } from '../../ownUnits';
import { Planner } from '../../Planner';
import { drawPeriod } from '../../periods';
import { InvasionChoices } from './choices';
import { InvasionCrossing } from './crossing';
import {
  type InvasionPlan,
  type InvasionPlanRecord,
  type NavalInvasionState,
  navalInvasionStates,
  readPlan,
  writePlan,
} from './plan';
import { InvasionPreparation } from './preparation';

/**
 * The map of failures is kept as pairs and the plan as ids, so the record holds no live game
 * objects.
 */
export interface NavalInvasionAiRecord {
  tickFrequency: number;
  lastNavalInvasionTicks: [countryId: number, tick: number][];
  navalInvasionState: NavalInvasionState;
  navalInvasionInProgressTicks: number;
  navalInvasionPrepTimer: number;
  prepStats: InvasionPlanRecord;
}

/**
 * Merging this interface with the class gives the mixed-in methods their types only. The methods
 * themselves come from the `include` call after the class, and both lists have to name the same
 * classes.
 */
export interface NavalInvasionAi extends InvasionChoices, InvasionPreparation, InvasionCrossing {}

/** Carries out one landing from the sea at a time. The other planners leave the units that it has reserved alone. */
export class NavalInvasionAi extends Planner<NavalInvasionAiRecord> {
  readonly tickFrequency: number;
  readonly maxPrepTime = monthsToTicks(8);
  readonly inProgressMaxTicks = monthsToTicks(7);
  /** The wish to invade a country takes this long to come back after a failure. */
  readonly navalInvasionTimeoutTicks = monthsToTicks(6);
  /** By the enemy's id: when the last attempt ended without taking its whole target. */
  readonly lastNavalInvasionTickMap: Map<number, number>;

  navalInvasionState: NavalInvasionState = navalInvasionStates.notStarted;
  /** Ticks left of `maxPrepTime`. */
  navalInvasionPrepTimer = this.maxPrepTime;
  /** Since the launch, without the time spent fighting. */
  navalInvasionInProgressTicks = 0;
  /**
   * Field initialisers run as soon as `super` returns, so the base class must have provided
   * `gameProcessor` by then.
   */
  navalInvasionPrepStats: InvasionPlan = readPlan(this.gameProcessor);

  constructor(aiActor: AiActor, saved?: Partial<NavalInvasionAiRecord> | null) {
    super(aiActor);
    // The period is drawn only when none was saved, so a resumed planner keeps its rhythm and
    // takes no extra draw.
    this.tickFrequency = saved?.tickFrequency ?? drawPeriod('invasion', aiActor.constructionRng.quick);
    this.lastNavalInvasionTickMap = new Map(saved?.lastNavalInvasionTicks);
    // `notStarted` is 0 and so counts as absent here: a planner saved at rest keeps the blank
    // defaults.
    if (!saved?.navalInvasionState) return;

    this.navalInvasionState = saved.navalInvasionState;
    this.navalInvasionInProgressTicks = saved.navalInvasionInProgressTicks ?? 0;
    this.navalInvasionPrepTimer = saved.navalInvasionPrepTimer ?? this.maxPrepTime;
    this.navalInvasionPrepStats = readPlan(this.gameProcessor, saved.prepStats);
    // A target that no longer resolves to a country leaves nothing to invade. The reset frees the
    // units, and without a target it records no failure.
    if (!this.navalInvasionPrepStats.targetCountry) this.resetNavalInvasion();
  }

  /**
   * The plan holds ids only, and the units are looked up at every read.
   */
  get reservedLandUnits(): Unit[] {
    return findOwnUnits(this.country, this.navalInvasionPrepStats.reservedLandUnitIds);
  }

  get reservedLandingCrafts(): Unit[] {
    return findOwnUnits(this.country, this.navalInvasionPrepStats.reservedLandingCraftIds);
  }

  get reservedNavyFleet(): Unit[] {
    return findOwnUnits(this.country, this.navalInvasionPrepStats.reservedNavyFleetIds);
  }

  get reservedUnits(): Unit[] {
    return [...this.reservedLandUnits, ...this.reservedLandingCrafts, ...this.reservedNavyFleet];
  }

  onTick(): void {
    if (!this.isDue(this.tickFrequency)) return;
    const plan = this.navalInvasionPrepStats;
    // Writing the found units back drops the ids that the look-up no longer yields, so later
    // checks for an empty list see real losses.
    plan.reservedLandUnitIds = idsOf(this.reservedLandUnits);
    plan.reservedLandingCraftIds = idsOf(this.reservedLandingCrafts);
    plan.reservedNavyFleetIds = idsOf(this.reservedNavyFleet);

    // A target in the plan means that an invasion is under way, so enemies are rated only at rest.
    // A newly chosen enemy goes into preparation in the same tick.
    const enemy = plan.targetCountry ?? this.evaluateShouldDoNavalInvasion();
    if (!enemy) return;
    const isUnderWay = this.navalInvasionState === navalInvasionStates.inProgress;
    const ending = isUnderWay ? this.processOngoingNavalInvasion() : this.prepForNavalInvasion(enemy);
    if (!ending) return;
    // The log names the current state, so it has to come before the reset.
    this.log(ending);
    this.resetNavalInvasion();
  }

  calculateLandingCraftCount(): number {
    return this.findLandingCrafts().length;
  }

  moveUnits(units: readonly Unit[], target: Province): void {
    this.ai.troopsAi.moveTroops(idsOf(units), target.id);
  }

  /** Ends the invasion, won or lost, and lets its units go. */
  resetNavalInvasion(): void {
    // The units are found through the plan's ids, so their flags must be cleared before the plan
    // is replaced.
    for (const unit of this.reservedUnits) unit.aiReservedNavalInvasion = false;
    const { targetCountry, targetBlob } = this.navalInvasionPrepStats;
    if (targetCountry) {
      // One province left to the enemy makes it a failure: 4 of 5 taken still starts the timeout.
      // A plan that never found its target land counts as failed too, while land lost to a third
      // country counts as taken.
      const isTaken = targetBlob && [...targetBlob].every(({ ownerCountry }) => ownerCountry !== targetCountry);
      if (isTaken) this.lastNavalInvasionTickMap.delete(targetCountry.id);
      else this.lastNavalInvasionTickMap.set(targetCountry.id, this.gameProcessor.gameTickCounter);
    }
    this.navalInvasionState = navalInvasionStates.notStarted;
    this.navalInvasionPrepStats = readPlan(this.gameProcessor);
    this.navalInvasionPrepTimer = this.maxPrepTime;
    this.navalInvasionInProgressTicks = 0;
  }

  log(message: string): void {
    if (!gameConfig.aiDebugNavalInvasions || !this.country.isWatchedByPlayer) return;
    // This works because the keys are listed in the order of their values 0, 1 and 2. A state
    // inserted out of order would be logged under the wrong name.
    const state = Object.keys(navalInvasionStates)[this.navalInvasionState];
    console.log(`[NavalInvasion][${this.country.name}][${state}] ${message}`);
  }

  /**
   * The lists are copied, so later changes to the planner do not alter a record already made.
   */
  serialize(): NavalInvasionAiRecord {
    return {
      tickFrequency: this.tickFrequency,
      lastNavalInvasionTicks: [...this.lastNavalInvasionTickMap],
      navalInvasionState: this.navalInvasionState,
      navalInvasionInProgressTicks: this.navalInvasionInProgressTicks,
      navalInvasionPrepTimer: this.navalInvasionPrepTimer,
      prepStats: writePlan(this.navalInvasionPrepStats),
    };
  }
}

// This has to run before the first planner is used, since `onTick` already calls methods of these
// classes.
include(NavalInvasionAi, InvasionChoices, InvasionPreparation, InvasionCrossing);
