// The buildings that answer a gap on the map. Both wait to see whether the gap lasts.
import { gameConfig } from '@/simulation/config/gameConfig';
import { findHighestThenLowestId } from '@/simulation/foundations/ordering';
import { detMat } from '@/simulation/maths/detMat';
import { findWithinSteps, squaredDistanceBetween } from '@/simulation/movement/terrain';
import type { Province } from '@/simulation/provinces/Province';
import type { AiActor } from '../AiActor';
import { Action } from './Action';

const { max, min, pow, sqrt } = detMat;

/**
 * Added once per measurement, so a total gap needs 50 of them to reach a severity of 1.
 */
const AIR_GAP_RISE_PER_STEP = 0.02;
const NON_CORE_GAP_FACTOR = 0.7;
/**
 * Averages below this are dropped from the map, so provinces that recovered long ago do not pile
 * up in it or in the saved record.
 */
const SMALLEST_TRACKED_DEFICIT = 0.02;
const MAX_QUEUED_HUBS = 2;
const DEFAULT_MAX_HUB_LEVEL = 3;

interface Gap {
  /** From 0 to 1. */
  severity: number;
  /**
   * Missing when nothing suitable was found; both subclasses then report a severity of 0.
   */
  province?: Province;
}

/**
 * The rating factor and execute both go through getGap, so within one tick the order is placed for
 * the same province that was rated. Subclasses may therefore change their averages in measureGap,
 * but should never call it directly, as a second call in the same tick would move them twice.
 */
abstract class CloseGap extends Action {
  private gap: Gap = { severity: 0 };
  /**
   * Undefined rather than 0, so that the first call measures even at tick 0.
   */
  private gapTick: number | undefined;

  protected abstract measureGap(): Gap;

  /** Measuring moves the averages, so it happens once a tick. */
  protected getGap(): Gap {
    const tick = this.gameProcessor.gameTickCounter;
    if (this.gapTick !== tick) this.gap = this.measureGap();
    this.gapTick = tick;
    return this.gap;
  }

  /**
   * Falls back to the whole country only when the map has no entry for it; an entry that is empty
   * is used as it is. The callers check the owner again before they build.
   */
  protected getFrontier(): Iterable<Province> {
    return this.gameProcessor.globalAi.countryBorderProvincesMap.get(this.country.id) ?? this.country.provinceSet;
  }

  protected isBuildable(province: Province): boolean {
    return province.ownerCountry === this.country && !province.isImpassable;
  }
}

export class BuildAirports extends CloseGap {
  private severityEma = 0;

  constructor(ai: AiActor) {
    super('Build Airports', ai);
    this.addFactor('Air coverage gap', () => this.getGap().severity);
    this.addFactor('Money health', () => {
      const { moneyGain } = this.country.stats;
      return max(pow(moneyGain, 0.5) * (moneyGain < 0.3 ? 0.5 : 1), 0.1);
    });
  }

  protected measureGap(): Gap {
    // Candidates are compared by squared distance, which gives the same ranking without a root for
    // each one. Impassable land ranks below everything else.
    const province = findHighestThenLowestId(this.getFrontier(), (candidate) =>
      candidate.isImpassable ? -Infinity : this.getSquaredGap(candidate),
    );
    const fullRange =
      gameConfig.baseAircraftRange *
      this.country.aircraftRangeModifier *
      gameConfig.aiAirportFullCoverageRangeMultiplier;
    // The root is taken once, for the winner. With a full range of 200, a squared gap of 10000
    // gives 100 / 200 = 0.5; a country without airports has an infinite gap, which the min turns
    // into 1.
    const severity = province ? min(1, sqrt(this.getSquaredGap(province)) / fullRange) : 0;
    // Rises slowly but falls at once. From 0.1, a measured 0.5 gives 0.12, while a measured 0.05
    // gives 0.05 straight away, so a gap that closes stops asking for an airport immediately.
    this.severityEma = severity > this.severityEma ? min(severity, this.severityEma + AIR_GAP_RISE_PER_STEP) : severity;
    return { severity: this.severityEma, province };
  }

  /** Infinite without any airport. Land that is not a core is discounted once for every airport. */
  private getSquaredGap(province: Province): number {
    // An airport next door covers the province completely, which is why execute may also build on
    // a neighbour of the gap.
    for (const next of province.connectingProvinces) if (next.buildings.airport) return 0;
    const discount = this.country.coreProvinceSet.has(province) ? 1 : NON_CORE_GAP_FACTOR;
    let gap = Infinity;
    for (const airport of this.country.airportProvinceSet) {
      gap = Math.min(gap * discount, squaredDistanceBetween(province, airport));
    }
    return gap;
  }

  override execute(): boolean {
    const { province } = this.getGap();
    // Also ends here when no province was found, since undefined is never the country.
    if (province?.ownerCountry !== this.country) return false;
    const isFree = (site: Province) => !site.buildings.airport && this.getQueuedBuildingCount('airport', site.id) === 0;
    // The gap itself and its neighbours compete, and the least devastated site wins. Sites with an
    // airport, built or queued, are ranked out to prevent a second order.
    const best = findHighestThenLowestId([province, ...province.connectingProvinces], (site) =>
      this.isBuildable(site) && isFree(site) ? -site.devastation : -Infinity,
    );
    if (gameConfig.debugAiAirports && this.country.isWatchedByPlayer)
      console.log(`[Airport][${this.country.name}] Gap at ${province.name} -> ${best?.name ?? 'no site'}`);
    return this.queueBuildOrderAt('airport', best?.id);
  }

  /**
   * Only the average is kept; the cached gap is measured again after loading.
   */
  override serialize() {
    return this.severityEma === 0 ? null : { severityEma: this.severityEma };
  }

  override restore({ severityEma = 0 }: { severityEma?: number }): void {
    this.severityEma = severityEma;
  }
}

/**
 * Positive when the demand was larger than what the last resupply delivered.
 */
const getDeficit = (province: Province) => province.totalResupplyDemand - province.lastTotalResupplyScore;

export class BuildSupplyHubs extends CloseGap {
  /** By province id: its shortage of supply, averaged over the economy steps. */
  private deficits = new Map<number, number>();

  constructor(ai: AiActor) {
    super('Build Supply Hubs', ai);
    this.condition(() => this.country.isAtWar);
    this.addFactor('Sustained local supply shortage', () => this.getGap().severity);
    this.addFactor('Money health', () => max(pow(this.country.stats.moneyGain, 0.3) + 0.1, 0.2));
  }

  protected measureGap(): Gap {
    // Comes before the early return, so the averages keep moving even while enough hubs are on
    // order.
    this.trackDeficits();
    const worst = this.selectWorstDeficit();
    const queuedHubs = this.getQueuedBuildingCount('supplyHub');
    if (!worst || worst.deficit < gameConfig.aiSupplyHubMinDeficitRatio || queuedHubs >= MAX_QUEUED_HUBS) {
      return { severity: 0 };
    }
    const starved = this.gameProcessor.PROVINCES.get(worst.id);
    // The averages are keyed by id and outlive a change of owner, so the worst entry may be land
    // the country has lost since.
    const province = starved?.ownerCountry === this.country ? this.findHubSite(starved) : undefined;
    // At most one hub can be queued at this point, so the discount is 0 or 0.15: a deficit of 0.6
    // with one hub on order gives 0.45.
    return { severity: province ? max(0, worst.deficit - 0.15 * queuedHubs) : 0, province };
  }

  /** A shortage that has ended is forgotten three times as fast. */
  private trackDeficits(): void {
    const { deficits } = this;
    const smoothing = gameConfig.aiSupplyHubSmoothingFactor;
    for (const [id, value] of deficits) {
      const province = this.gameProcessor.PROVINCES.get(id);
      // With a smoothing of 0.1, a lasting shortage keeps 0.9 of its average and an ended one
      // 0.729. A province that no longer exists in the lookup fades at the faster rate too.
      deficits.set(id, value * (province && getDeficit(province) > 0 ? 1 - smoothing : pow(1 - smoothing, 3)));
    }
    // Has to follow the fading loop, or the new share would be faded in the same step. With a
    // smoothing of 0.1, an average of 0.5 and a shortage of 1, the result is 0.45 + 0.1 = 0.55; a
    // province seen for the first time starts at 0.1.
    for (const province of this.getFrontier()) {
      if (province.totalResupplyDemand <= 0 || getDeficit(province) <= 0) continue;
      // Measured in hubs: a deficit as large as the output of one hub, or larger, counts as 1.
      const shortage = min(1, getDeficit(province) / gameConfig.supplyHubResupplyScore);
      deficits.set(province.id, (deficits.get(province.id) ?? 0) + smoothing * shortage);
    }
  }

  /** Also forgets the shortages that have faded and those for which a hub is on order. */
  private selectWorstDeficit() {
    const open: { id: number; deficit: number }[] = [];
    for (const [id, deficit] of this.deficits) {
      if (deficit < SMALLEST_TRACKED_DEFICIT) this.deficits.delete(id);
      else if (this.getQueuedBuildingCount('supplyHub', id) > 0) this.deficits.set(id, 0);
      else open.push({ id, deficit });
    }
    return findHighestThenLowestId(open, ({ deficit }) => deficit);
  }

  /**
   * Looks only at the country's own provinces within reach of the starved one, which is itself a
   * candidate at 0 hops.
   */
  private findHubSite(starved: Province): Province | undefined {
    const isOwn = ({ ownerCountry }: Province) => ownerCountry === this.country;
    const hopsTo = findWithinSteps(starved, gameConfig.aiSupplyHubBuildRangeHops, isOwn);
    const maxLevel = this.getMaxBuildingLevel('supplyHub', DEFAULT_MAX_HUB_LEVEL);
    const rate = (site: Province) => {
      // Queued levels count as built, so the orders cannot add up to more than the maximum level.
      const level = (site.buildings.supplyHub ?? 0) + this.getQueuedBuildingCount('supplyHub', site.id);
      if (!this.isBuildable(site) || level >= maxLevel) return -Infinity;
      const nearness = 1 - (hopsTo.get(site) ?? 0) / 3;
      // Nearness is 1 on the spot, 0.67 one hop away and 0 at three. A site one hop away with
      // devastation 0.2 and one building queued gets 0.8 * 0.67 - 0.5, about 0.03.
      return (1 - site.devastation) * nearness - 0.5 * this.getQueuedBuildingCountInProvince(site.id);
    };
    if (gameConfig.debugAiSupplyHubs && this.country.isWatchedByPlayer) {
      const notes = Array.from(hopsTo.keys(), (site): [Province, string] => [site, `Hub=${rate(site).toFixed(2)}`]);
      this.gameProcessor.events.emit('onAiDebugNotes', new Map(notes));
    }
    return findHighestThenLowestId(hopsTo.keys(), rate);
  }

  override execute(): boolean {
    return this.queueBuildOrderAt('supplyHub', this.getGap().province?.id);
  }

  override serialize() {
    return this.deficits.size === 0 ? null : { ema: Object.fromEntries(this.deficits) };
  }

  override restore({ ema = {} }: { ema?: Record<string, number> }): void {
    // Object keys are strings, and a Map tells "12" from 12, so without Number the lookups by
    // province id would miss every restored entry.
    this.deficits = new Map(Object.entries(ema).map(([id, deficit]) => [Number(id), deficit]));
  }
}
