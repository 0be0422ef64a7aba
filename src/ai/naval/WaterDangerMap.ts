/*
 * Keeps two separate checks on sending troops by sea. Seas near a strong enemy sighting or a lost
 * land unit are marked with an expiry tick, which the periodic scan renews or clears and
 * isDangerous compares with the game clock. Crossings are limited per planning round:
 * resetTransitCounter sets the allowance, each planned crossing is then counted, and the limit is
 * tested against both. The scan measures enemies against the fleets held by the naval AI, so it
 * depends on those being up to date.
 */
import { gameConfig } from '@/simulation/config/gameConfig';
import { countOf, sumOf } from '@/simulation/foundations/collections';
import { unitCategories } from '@/simulation/kinds';
import { detMat } from '@/simulation/maths/detMat';
import { daysToTicks, monthsToTicks } from '@/simulation/maths/time';
import { findWithinSteps, isWater } from '@/simulation/movement/terrain';
import type { Province } from '@/simulation/provinces/Province';
import type { Unit } from '@/simulation/units/Unit';
import type { AiActor } from '../AiActor';
import { filterOwnUnits } from '../ownUnits';
import { Planner } from '../Planner';

const SCAN_PERIOD_TICKS = 200;
const DANGER_RADIUS_STEPS = 3;
/** Of the strength of the country's own fleets. */
const DANGEROUS_STRENGTH_SHARE = 0.6;
const SHARE_OF_ARMY_AT_SEA = 0.25;

export interface WaterDangerMapRecord {
  dangerMap: [provinceId: number, expiryTick: number][];
}

/** Remembers the waters that are unsafe for troops, and keeps most of the army ashore. */
export class WaterDangerMap extends Planner<WaterDangerMapRecord> {
  private readonly _sightingDurationTicks = monthsToTicks(1.5);
  /**
   * A loss marks the sea for about three times as long as a sighting.
   */
  private readonly _deathDurationTicks = monthsToTicks(140 / 30);
  /** From the id of a sea to the tick from which it is safe again. */
  private readonly _dangerMap: Map<number, number>;
  private _plannedCrossings = 0;
  /**
   * No limit applies until the first round has been started.
   */
  private _permittedCrossings = Infinity;

  constructor(aiActor: AiActor, saved?: Partial<WaterDangerMapRecord> | null) {
    super(aiActor);
    this._dangerMap = new Map(saved?.dangerMap);
  }

  onTick(): void {
    if (!this.isDue(SCAN_PERIOD_TICKS)) return;
    for (const id of this._dangerMap.keys()) if (!this.isDangerous(id)) this._dangerMap.delete(id);
    // In peace nothing new is sighted, and older marks simply run out.
    if (this.country.isAtWar) this.scanForThreats();
    if (gameConfig.aiDebug && this.country.isWatchedByPlayer) this.showDangers();
  }

  /**
   * Needs the province in which the unit was lost, so it must be called while the unit still has
   * it.
   */
  onUnitRemove({ ownerCountry, category, currentProvince }: Unit): void {
    if (ownerCountry !== this.country || category !== unitCategories.LAND || !isWater(currentProvince)) return;
    this.mark(currentProvince, this._deathDurationTicks);
  }

  isDangerous(provinceId: number): boolean {
    // A sea without a mark falls back to -Infinity and is never dangerous. At the expiry tick
    // itself the danger is already over.
    return this.gameProcessor.gameTickCounter < (this._dangerMap.get(provinceId) ?? -Infinity);
  }

  /** Begins a round of planning. No unit moves during one, so those at sea are counted here, once. */
  resetTransitCounter(): void {
    const army = filterOwnUnits(
      this.country,
      (unit) => unit.category === unitCategories.LAND && !unit.aiReservedNavalInvasion,
    );
    // Ten units allow two at sea. Three would give 0, which is raised to 1 so that a small army
    // can still cross.
    const limit = detMat.max(1, detMat.floor(SHARE_OF_ARMY_AT_SEA * army.length));
    // Turns negative when more units are at sea than the limit allows, and the limit then counts
    // as reached before any crossing is planned.
    this._permittedCrossings = limit - countOf(army, (unit) => isWater(unit.currentProvince));
    this._plannedCrossings = 0;
  }

  incrementTransitCounter(): void {
    this._plannedCrossings++;
  }

  isWaterTransitLimitReached(): boolean {
    return this._plannedCrossings >= this._permittedCrossings;
  }

  private scanForThreats(): void {
    const ownStrength = sumOf(this.ai.navalUnitsAi.fleetsArray.flat(), strengthOf);
    const threatOf = (unit: Unit) => (this.isRaider(unit) ? strengthOf(unit) : 0);
    for (const province of this.country.visibleProvincesSet) {
      // Each sea is judged alone, so enemies in neighbouring seas are not added together.
      const threat = isWater(province) && province.unitSet.size > 0 ? sumOf(province.unitSet, threatOf) : 0;
      // With no fleets the threshold is 0, and the first test keeps empty seas from being marked.
      if (threat > 0 && threat >= DANGEROUS_STRENGTH_SHARE * ownStrength)
        this.mark(province, this._sightingDurationTicks);
    }
  }

  private isRaider({ ownerCountry, category, isForcedRetreat, isExiled }: Unit): boolean {
    // Enemy land units at sea pose no threat here, but landing craft do, as they are not of the
    // land category.
    return category !== unitCategories.LAND && !isForcedRetreat && !isExiled && this.country.isAtWarWith(ownerCountry);
  }

  /** A mark is never shortened. */
  private mark(centre: Province, durationTicks: number): void {
    const expiry = this.gameProcessor.gameTickCounter + durationTicks;
    for (const { id } of findWithinSteps(centre, DANGER_RADIUS_STEPS, isWater).keys()) {
      // A sighting near a recent loss leaves the later expiry in place. A sea without a mark takes
      // the new one.
      this._dangerMap.set(id, Math.max(expiry, this._dangerMap.get(id) ?? expiry));
    }
  }

  private showDangers(): void {
    const { provincesByIndex, gameTickCounter, events } = this.gameProcessor;
    const noteOn = ({ id }: Province) => {
      const daysLeft = detMat.ceil(((this._dangerMap.get(id) ?? 0) - gameTickCounter) / daysToTicks(1));
      return this.isDangerous(id) ? `DANGEROUS: ${daysLeft}d` : '';
    };
    events.emit('onAiDebugNotes', new Map(provincesByIndex.filter(isWater).map((sea) => [sea, noteOn(sea)])));
  }

  serialize(): WaterDangerMapRecord {
    // The crossing counters are left out, since each planning round sets them anew.
    return { dangerMap: [...this._dangerMap] };
  }
}

/**
 * Scales with damage: a unit of 1000 maximum manpower at a fraction of 0.6 counts 600.
 */
function strengthOf(unit: Unit): number {
  return unit.maxManpower * unit.strengthFraction;
}
