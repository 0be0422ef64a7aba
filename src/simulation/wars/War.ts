/*
 * Holds one war between two countries, its momentum and, for a civil war, the run-up to an
 * outright win. Changes of a province's owner reach the war through the game's events and move the
 * momentum, while `onTick` lets it fade and then checks who holds the rebels' cores. The
 * constructor subscribes to those events, so `destroy` has to be called when the war ends, or the
 * dead war keeps listening. `serialize` gives a record that the constructor accepts again.
 */
import { gameConfig } from '../config/gameConfig';
import type { Country } from '../countries/Country';
import { countOf } from '../foundations/collections';
import type { GameProcessor } from '../GameProcessor';
import { detMat } from '../maths/detMat';
import { monthsToTicks } from '../maths/time';
import { getEnemyIn } from './allegiance';

/**
 * From 0, and without decay in between, six provinces in a row give 0.9 and the seventh stops at
 * the limit of 1.
 */
const MOMENTUM_PER_PROVINCE = 0.15;
const MOMENTUM_KEPT_PER_TICK = 0.9999;
/**
 * Decay alone would only creep toward 0; a single province's 0.15 drops under this after about
 * 50,000 ticks and becomes exactly 0.
 */
const SMALLEST_MOMENTUM = 0.001;

export interface WarRecord {
  id: number;
  attackingCountryId: number;
  defendingCountryId: number;
  isDefendingAlly: boolean;
  isCivilWar: boolean;
  warMomentum: number;
  warStartTick: number;
  civilWarDominantCountryId: number | null;
  civilWarDominanceStartTick: number;
}

/** What it takes to start a war; the rest has defaults. */
export type NewWarRecord = Pick<WarRecord, 'attackingCountryId' | 'defendingCountryId'> &
  Partial<WarRecord> & { isCountryRestored?: boolean };

/** One attacker against one defender. A coalition is several wars. */
export class War {
  readonly gameProcessor: GameProcessor;
  readonly id: number;
  /** In a civil war, the rebels. */
  readonly attackingCountry: Country;
  readonly defendingCountry: Country;
  warStartTick: number;
  /** Joined in support of another war, so no further allies are called into it. */
  isDefendingAlly: boolean;
  isCivilWar: boolean;
  /** Taken up again by a revived country; it makes no news and is not saved. */
  readonly isCountryRestored: boolean;
  /** From -1 to 1; positive while the attacker is winning ground. */
  warMomentum: number;
  /** The side that holds enough of the rebels' cores to win by holding on, and since when. */
  civilWarDominantCountryId: number | null;
  /**
   * Counts only while a dominant side is set; losing dominance leaves the old tick here until the
   * next dominant side overwrites it.
   */
  civilWarDominanceStartTick: number;

  constructor(gameProcessor: GameProcessor, record: NewWarRecord & { id: number }) {
    this.gameProcessor = gameProcessor;
    this.id = record.id;
    // Both lookups throw for an unknown id, and they come before the subscription, so a failed
    // construction leaves no listener behind.
    this.attackingCountry = requireCountry(gameProcessor, record.attackingCountryId);
    this.defendingCountry = requireCountry(gameProcessor, record.defendingCountryId);
    this.warStartTick = record.warStartTick ?? gameProcessor.gameTickCounter;
    this.isDefendingAlly = record.isDefendingAlly ?? false;
    this.isCivilWar = record.isCivilWar ?? false;
    this.isCountryRestored = record.isCountryRestored ?? false;
    this.warMomentum = record.warMomentum ?? 0;
    this.civilWarDominantCountryId = record.civilWarDominantCountryId ?? null;
    this.civilWarDominanceStartTick = record.civilWarDominanceStartTick ?? 0;
    gameProcessor.events.on('onProvinceChangeOwnership', this.onProvinceChangeOwnership);
  }

  isOnAttackingSide(country: Country): boolean {
    return country === this.attackingCountry;
  }

  isOnDefendingSide(country: Country): boolean {
    return country === this.defendingCountry;
  }

  /**
   * An arrow function kept in a field, so `on` and `off` get the same bound function. Land taken
   * from or by a third country, or from nobody, moves nothing.
   */
  readonly onProvinceChangeOwnership = (change: { previousCountry: Country | null; newCountry: Country | null }) => {
    const { previousCountry, newCountry } = change;
    if (previousCountry === this.defendingCountry && newCountry === this.attackingCountry) {
      this.addMomentum(MOMENTUM_PER_PROVINCE);
    } else if (previousCountry === this.attackingCountry && newCountry === this.defendingCountry) {
      this.addMomentum(-MOMENTUM_PER_PROVINCE);
    }
  };

  addMomentum(amount: number): void {
    this.warMomentum = detMat.clamp(this.warMomentum + amount, -1, 1);
  }

  onTick(): void {
    this.warMomentum *= MOMENTUM_KEPT_PER_TICK;
    if (detMat.abs(this.warMomentum) < SMALLEST_MOMENTUM) this.warMomentum = 0;
    this.updateCivilWarCapitulation();
  }

  /** A side that holds the rebels' heartland for long enough wins the civil war outright. */
  updateCivilWarCapitulation(): void {
    const tick = this.gameProcessor.gameTickCounter;
    if (!this.isCivilWar || tick % gameConfig.civilWarCapitulationCheckIntervalTicks !== 0) return;
    // With no cores the threshold would be 0, and the attacker would dominate while holding none.
    if (this.attackingCountry.coreProvinceSet.size === 0) return;

    const dominant = this.findDominantSide();
    if (!dominant) {
      this.civilWarDominantCountryId = null;
    } else if (dominant.id !== this.civilWarDominantCountryId) {
      // A new side, or a return after a break, restarts the clock; the same side seen again leaves
      // the start alone.
      this.civilWarDominantCountryId = dominant.id;
      this.civilWarDominanceStartTick = tick;
    } else if (tick - this.civilWarDominanceStartTick >= monthsToTicks(gameConfig.civilWarCapitulationMonths)) {
      this.gameProcessor.capitulateCivilWarLoser(dominant, getEnemyIn(this, dominant));
    }
  }

  private findDominantSide(): Country | undefined {
    const cores = this.attackingCountry.coreProvinceSet;
    const threshold = cores.size * gameConfig.civilWarCapitulationCoreFraction;
    // The attacker is asked first, so it is the one chosen if both sides reach the threshold.
    return [this.attackingCountry, this.defendingCountry].find(
      (side) => countOf(cores, (core) => core.ownerCountry === side) >= threshold,
    );
  }

  destroy(): void {
    this.gameProcessor.events.off('onProvinceChangeOwnership', this.onProvinceChangeOwnership);
  }

  serialize(): WarRecord {
    return {
      id: this.id,
      attackingCountryId: this.attackingCountry.id,
      defendingCountryId: this.defendingCountry.id,
      isDefendingAlly: this.isDefendingAlly,
      isCivilWar: this.isCivilWar,
      warMomentum: this.warMomentum,
      warStartTick: this.warStartTick,
      civilWarDominantCountryId: this.civilWarDominantCountryId,
      civilWarDominanceStartTick: this.civilWarDominanceStartTick,
    };
  }

  /**
   * `JSON.stringify` calls this, so a war is written with country ids and not with the whole game
   * it points to.
   */
  toJSON(): WarRecord {
    return this.serialize();
  }
}

function requireCountry(game: GameProcessor, id: number): Country {
  const country = game.resolveCountry(id);
  if (!country) throw new Error(`Cannot find country id: ${id}`);
  return country;
}
