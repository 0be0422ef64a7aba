/*
 * Runs a country's land army on a timer. A due tick calls command, whose steps depend on their
 * order: collect the borders, score the neighbours found on them, let the volunteer step see the
 * free units, share the army out over the blobs, then post, move and attack inside them. The steps
 * pass results on through fields of this object, so a later one reads what an earlier one has just
 * written. Methods of four other classes are mixed in at the bottom and work on the same fields.
 * What must outlast a run goes out through serialize and comes back in through the constructor.
 */
import type { Blob } from '@/simulation/analysis/blobs';
import type { BorderMap, NeighbourKey } from '@/simulation/analysis/borders';
import { gameConfig } from '@/simulation/config/gameConfig';
import type { Country } from '@/simulation/countries/Country';
import { countOf } from '@/simulation/foundations/collections';
import { include } from '@/simulation/foundations/include';
import { unitCategories } from '@/simulation/kinds';
import { actionTypes } from '@/simulation/orders/actions';
import type { Province } from '@/simulation/provinces/Province';
import { modPresence } from '@/simulation/registries';
import type { Unit } from '@/simulation/units/Unit';
import type { AiActor } from '../AiActor';
import { filterOwnUnits } from '../ownUnits';
import { Planner } from '../Planner';
import { drawPeriod } from '../periods';
import { Allocation } from './allocation';
import { Placement } from './placement';
import { Threats } from './threats';
import { VolunteerTroops } from './volunteers';

/**
 * Replaces the drawn period, and a saved one too, while the randomness setting is off.
 */
const PERIOD_WITHOUT_RANDOMNESS_TICKS = 100;

/**
 * Maps and sets are flattened to arrays of pairs, the form that the constructor can hand straight
 * back to new Map and new Set.
 */
export interface TroopsAiRecord {
  tickFrequency: number;
  countriesIdToRandomEstimationModifierMapArray: [countryId: number, modifier: number][];
  neighbourThreatScoreMapArray: [NeighbourKey, threat: number][];
  troopsReadyForNextInvasion: boolean;
  designatedVolunteerUnitIdsMapArray: [hostId: number, unitIds: number[]][];
  blobReachabilityCacheArray: [key: string, isReachable: boolean][];
  blobReachabilityCacheTick: number;
}

/**
 * TypeScript merges this interface with the class of the same name, which makes the mixed-in
 * methods callable on it. The include call at the end of the module has to supply them at run
 * time.
 */
export interface TroopsAi extends Threats, Allocation, Placement, VolunteerTroops {}

/** Commands the army: rates the neighbours, shares the units out over the country's land, mans the fronts, attacks. */
export class TroopsAi extends Planner<TroopsAiRecord> {
  readonly tickFrequency: number;
  /**
   * With a period of 100 ticks, the army is commanded every 100 ticks in war and every 1000 in
   * peace.
   */
  readonly peacetimeTickFrequencyMultiplier = 10;

  /**
   * Serves both as the score of the coastline and as the floor under a country's size and army
   * ratio.
   */
  readonly coastalThreatLevel = 1;
  /**
   * Used twice in a war rating, as a factor and doubled as an addend: a ratio of 1 becomes 1 * 3 +
   * 6 = 9.
   */
  readonly warThreatIncreaseMod = 3;
  /** What an ally's land is worth against the country's own. */
  readonly allyHelpModifier = 0.3;
  /** For an enemy that only allies border on. */
  readonly noDirectBorderAllyHelpModifierFactor = 2;
  /**
   * A floor for the country's own blobs only, so that a quiet one still gets a share. An ally's
   * blob may score 0.
   */
  readonly minimumBlobThreatScore = 100;
  /** Holds only while the army is large enough to give every blob as many. */
  readonly minimumTroopsPerBlob: number = 0;
  /** A blob's surplus is left alone below this share of its units and up to this number of them. */
  readonly blobReassignmentThreshold = 0.1;
  readonly blobReassignmentThresholdUnitCountMax = 3;
  readonly minFortLevelForGarrison = 3;
  readonly fortGarrisonInfluenceMultiplier = 1.3;
  readonly weakNeighbourFortMinimumPowerRatio = 5;

  readonly countriesIdToRandomEstimationModifierMap: Map<number, number>;
  /**
   * Written under keyOf(neighbour) but read in places by plain country id, so for a country the
   * two must be equal.
   */
  neighbourThreatScoreMap: Map<NeighbourKey, number>;
  /** The diplomats hurry their next war along while this is true. */
  troopsReadyForNextInvasion: boolean;
  /** By the id of their host: the units that are on their way to it. */
  designatedVolunteerUnitIdsMap: Map<number, Set<number>>;
  /** Keyed by the ids of the two blobs' first provinces, which outlive the blob objects. */
  readonly _blobReachabilityCache: Map<string, boolean>;
  _blobReachabilityCacheTick: number;

  // Of the last run. Each run makes them anew before it reads them, so they are not saved.
  neighbourBorderProvinceMap: BorderMap = new Map();
  /**
   * Compared with the next map, which goes by where the units stand, to tell whether troops are
   * still missing somewhere.
   */
  troopsAssignedToBlobMap = new Map<Blob, Unit[]>();
  troopsToCurrentBlobMap = new Map<Blob, Unit[]>();
  /**
   * Filled by computeInfluenceMap as a side effect.
   */
  readonly blobToBorderProvinceMap = new Map<Blob, BorderMap>();

  constructor(aiActor: AiActor, saved?: Partial<TroopsAiRecord> | null) {
    super(aiActor);
    // The period is drawn whenever none was saved, even if the next line discards it, so the
    // setting does not change how far constructionRng advances.
    const period = saved?.tickFrequency ?? drawPeriod('troops', aiActor.constructionRng.quick);
    this.tickFrequency = gameConfig.enableRandomnessForAiTroops ? period : PERIOD_WITHOUT_RANDOMNESS_TICKS;
    this.countriesIdToRandomEstimationModifierMap = new Map(saved?.countriesIdToRandomEstimationModifierMapArray);
    this.neighbourThreatScoreMap = new Map(saved?.neighbourThreatScoreMapArray);
    this.troopsReadyForNextInvasion = saved?.troopsReadyForNextInvasion ?? false;
    this.designatedVolunteerUnitIdsMap = new Map(
      saved?.designatedVolunteerUnitIdsMapArray?.map(([hostId, unitIds]) => [hostId, new Set(unitIds)]),
    );
    this._blobReachabilityCache = new Map(saved?.blobReachabilityCacheArray);
    // Tick at which the cache was last emptied, not when an entry was added.
    this._blobReachabilityCacheTick = saved?.blobReachabilityCacheTick ?? 0;
  }

  get ownBlobs(): readonly Blob[] {
    return this.gameProcessor.globalAi.countryBlobsMap.get(this.country) ?? [];
  }

  /** The country that the diplomats mean to attack next. */
  get plannedTarget(): Country | undefined {
    return this.gameProcessor.COUNTRIES.get(this.ai.diplomacyAi.nextInvasionTargetCountryId);
  }

  onTick(): void {
    const { isAtWar } = this.country;
    if (this.isDue(this.tickFrequency * (isAtWar ? 1 : this.peacetimeTickFrequencyMultiplier))) this.command();
  }

  command(): void {
    // Blob objects do not last, so old entries would pile up under keys that nobody looks up
    // again.
    this.blobToBorderProvinceMap.clear();
    // Must precede the scoring, which goes through the keys of this map.
    this.neighbourBorderProvinceMap = this.getReachableOwnAndAllyNeighbourProvinceMap();
    this.neighbourThreatScoreMap = this.calculateNeighbourThreatScores();
    // The same set goes to the volunteer step and later to assignUnitsToBlobs, so a unit deleted
    // from it by the former cannot be drafted by the latter.
    const pool = this.getAvailableLandUnitSet(this.country);
    this.handleVolunteerTroops(pool);

    // Taken after the volunteer step, because a unit with a volunteerForCountryId no longer passes
    // the filter.
    this.troopsToCurrentBlobMap = this.calculateTroopsToCurrentBlobMap();
    const counts = this.settleBlobTroopCounts(this.calculateBlobTroopCountAllocation());
    if (gameConfig.troopsAiDebug && this.country.isWatchedByPlayer) this.logBlobTroopDifferences(counts);
    this.troopsAssignedToBlobMap = this.assignUnitsToBlobs(counts, pool);
    for (const [blob, units] of this.troopsAssignedToBlobMap) this.deployInBlob(blob, units);
    // Comes last because it compares the two blob maps filled above.
    this.checkTroopsReadyForInvasion();
  }

  /**
   * Builds a new set on each call, so the caller may delete from it without touching the country's
   * own.
   */
  getAvailableLandUnitSet(country: Country): Set<Unit> {
    return new Set(filterOwnUnits(country, isAvailableLandUnit));
  }

  countAvailableLandUnits(country: Country): number {
    // With mods on, the count is taken from the very set that would be handed out, filterOwnUnits
    // included. Otherwise the units are counted without building a set.
    if (modPresence.isAnyEnabled) return this.getAvailableLandUnitSet(country).size;
    return countOf(country.unitSet, isAvailableLandUnit);
  }

  blobOf(province: Province | null): Blob | undefined {
    return province ? this.gameProcessor.globalAi.provinceIdToBlobMap.get(province.id) : undefined;
  }

  moveTroops(unitsIdList: number[], targetProvinceId: number): void {
    this.order({ type: actionTypes.UNIT_MOVE, unitsIdList, targetProvinceId });
  }

  supportAttack(unitsIdList: number[], targetProvinceId: number): void {
    this.order({ type: actionTypes.UNIT_SUPPORT_ATTACK, unitsIdList, targetProvinceId });
  }

  /**
   * Works the scores and influences out again for display. It runs before the units are assigned,
   * and the counts are the settled ones, which may include a tolerated surplus.
   */
  logBlobTroopDifferences(counts: Map<Blob, number>): void {
    const notes = new Map<Province, string>();
    for (const [blob, count] of counts) {
      const { total, ownStratValue, coastalThreat, neighborThreats } = this.calculateBlobThreatScore(blob);
      const influences = this.computeInfluenceMap(blob, count);
      const lines = [
        `DesiredTroops=${count}`,
        `CurrentTroops=${this.troopsToCurrentBlobMap.get(blob)?.length ?? 0}`,
        `TotalThreatScore=${total.toFixed(0)}`,
        `Own=${ownStratValue.toFixed(0)}`,
        `Coast=${coastalThreat.toFixed(0)}`,
        `Neighbors=${neighborThreats.toFixed(1)}`,
      ];
      for (const province of blob) {
        // Only border provinces have an influence, so inland ones show 0.0.
        notes.set(province, [`Influence=${(influences.get(province) ?? 0).toFixed(1)}`, ...lines].join('\n'));
      }
    }
    this.gameProcessor.events.emit('onAiDebugNotes', notes);
  }

  serialize(): TroopsAiRecord {
    return {
      tickFrequency: this.tickFrequency,
      countriesIdToRandomEstimationModifierMapArray: [...this.countriesIdToRandomEstimationModifierMap],
      neighbourThreatScoreMapArray: [...this.neighbourThreatScoreMap],
      troopsReadyForNextInvasion: this.troopsReadyForNextInvasion,
      designatedVolunteerUnitIdsMapArray: Array.from(this.designatedVolunteerUnitIdsMap, ([id, ids]) => [id, [...ids]]),
      blobReachabilityCacheArray: [...this._blobReachabilityCache],
      blobReachabilityCacheTick: this._blobReachabilityCacheTick,
    };
  }
}

include(TroopsAi, Threats, Allocation, Placement, VolunteerTroops);

/**
 * Also applied to foreign armies when they are rated, so units reserved for a naval invasion or
 * lent out as volunteers do not add to a neighbour's threat.
 */
function isAvailableLandUnit(unit: Unit): boolean {
  return unit.category === unitCategories.LAND && !unit.aiReservedNavalInvasion && unit.volunteerForCountryId === null;
}
