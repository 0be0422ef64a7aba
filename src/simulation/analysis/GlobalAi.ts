/*
 * Keeps the analysis that the computer players consult: connected areas of land, borders,
 * neighbours, distances, power ranks and world tension. A refresh clears the maps, surveys country
 * after country, and then derives the province index, the ranking and the distances from what the
 * surveys recorded. Between refreshes most getters answer from those maps, while borders are kept
 * current by events. Two caches outlive a refresh, so a country whose shape has not changed keeps
 * its blob objects, and the index only has to follow the differences.
 */
import { gameConfig } from '../config/gameConfig';
import type { Country } from '../countries/Country';
import { countOf, sumOf } from '../foundations/collections';
import { idsOf } from '../foundations/values';
import type { GameProcessor } from '../GameProcessor';
import { detMat } from '../maths/detMat';
import type { Province } from '../provinces/Province';
import { modPresence } from '../registries';
import {
  type GlobalAiJoinRecord,
  type GlobalAiRecord,
  readAnalysis,
  writeAnalysis,
  writeAnalysisForJoin,
} from './analysisRecord';
import { type Blob, type BlobData, computeBlobData, findCountryBlobs, getProvinceStrategicValue } from './blobs';
import { type BorderMap, findCountryBorders } from './borders';
import { CountryDistances, type DistanceTable } from './CountryDistances';

/**
 * Without force, a refresh falls on ticks 0, 100, 200 and so on.
 */
const ANALYSIS_INTERVAL_TICKS = 100;
export const RANKED_POWER_COUNT = 10;
const NO_IDS: ReadonlySet<number> = new Set();

interface BlobSurvey {
  blob: Blob;
  neighbours: Set<Country> | undefined;
  strategicValue: number;
  coast: Set<Province>;
}

/** The picture of the world that all computer players share. It is as old as its last refresh. */
export class GlobalAi {
  /** From 0 to 1. */
  worldTension = 0;
  /** The share of the world's land that must be tense for full tension. */
  worldTensionMaxThreshold = 0.6;
  /** A conquered province at peace counts for this many at war. */
  worldTensionAnnexedProvinceWeight = 4;

  readonly countryBlobsMap = new Map<Country, Blob[]>();
  /**
   * Not emptied by `clearBlobMaps`: `indexBlobs` alters only the entries of blobs that came or
   * went.
   */
  readonly provinceIdToBlobMap = new Map<number, Blob>();
  readonly blobToCountryMap = new Map<Blob, Country>();
  /** Only of blobs that touch another country. */
  readonly blobToNeighbourCountriesMap = new Map<Blob, Set<Country>>();
  readonly blobToStrategicValueMap = new Map<Blob, number>();
  readonly blobToCoastalProvinceMap = new Map<Blob, Set<Province>>();
  readonly countryBorderProvincesMap = new Map<number, Province[]>();
  readonly countryNeighbourIdsMap = new Map<number, Set<number>>();

  // These three keep entries of countries that are gone, and the state hash covers those too.
  countryCoastalProvinceCountCache = new Map<number, number>();
  countryAverageDevastationCache = new Map<number, number>();
  countryDistanceCache: DistanceTable = new Map();

  topPowerRankMap = new Map<number, number>();
  significantPowerIdSet = new Set<number>();

  /** A blob stays the same object for as long as its country's entry stays here. */
  private readonly countryBlobCache = new Map<number, BlobData>();
  /**
   * Filled on demand by `getCountryBorders`, and dropped by the same events as the blob cache.
   */
  private readonly countryBorderCache = new Map<number, BorderMap>();
  /** Those that `provinceIdToBlobMap` lists. */
  private indexedBlobs = new Set<Blob>();
  private readonly distances: CountryDistances;
  /**
   * Counted at the first refresh and then kept, since conquests change who owns a province but not
   * how many can be owned.
   */
  private _totalOwnableProvincesCount: number | null = null;

  constructor(readonly gameProcessor: GameProcessor) {
    this.distances = new CountryDistances(gameProcessor);
    const { events } = gameProcessor;
    const shapeCaches = [this.countryBlobCache, this.countryBorderCache];
    events.on('onProvinceChangeOwnership', ({ province, previousCountry, newCountry }) => {
      // The neighbours' entries go too, because their borders now face somebody else. If a
      // province passes from B to C, a country A beside it has changed no land of its own, yet its
      // list for B is out of date.
      const neighbours = province.connectingProvinces.map(({ ownerCountry }) => ownerCountry);
      for (const country of [previousCountry, newCountry, ...neighbours]) {
        if (country) for (const cache of shapeCaches) cache.delete(country.id);
      }
    });
    // These can move provinces without announcing each.
    for (const name of ['onNewCountry', 'onDestroyCountry', 'onCountryRestored'] as const) {
      events.on(name, () => {
        for (const cache of shapeCaches) cache.clear();
      });
    }
  }

  /**
   * The order matters. The index and the distances read what the surveys record, and the surveys
   * write into maps that must be empty of fallen countries.
   */
  onTick(force = false): void {
    if (!force && this.gameProcessor.gameTickCounter % ANALYSIS_INTERVAL_TICKS !== 0) return;
    this.clearBlobMaps();
    this.calculateWorldTension();
    for (const country of this.gameProcessor.COUNTRIES) {
      // The highest size belongs to the country and not to this analysis. A forced refresh, such
      // as the one `deserialize` makes without a record, leaves it alone and so does not alter the
      // world.
      if (!force && country.provinceSet.size > country.maxProvincesCount)
        country.maxProvincesCount = country.provinceSet.size;
      this.survey(country);
    }
    this.indexBlobs();
    this.updateTopPowers();
    this.updateCountryDistances();
  }

  /**
   * Leaves the two shape caches and the province index standing. The caches give back the same
   * blob objects, by which `indexBlobs` recognises what has stayed.
   */
  clearBlobMaps(): void {
    this.countryBlobsMap.clear();
    this.blobToCountryMap.clear();
    this.blobToNeighbourCountriesMap.clear();
    this.blobToStrategicValueMap.clear();
    this.blobToCoastalProvinceMap.clear();
    this.countryBorderProvincesMap.clear();
    this.countryNeighbourIdsMap.clear();
  }

  private survey(country: Country): void {
    // Only the shape comes from the cache. Values and devastation can change while the borders
    // stand still, so they are added up anew below.
    const data = this.countryBlobCache.get(country.id) ?? computeBlobData(country, this.findCountryBlobs(country));
    this.countryBlobCache.set(country.id, data);
    let devastation = 0;
    const surveys = data.blobs.map((blob) => {
      const coast = data.blobCoasts.get(blob) ?? new Set();
      const survey = { blob, neighbours: data.blobNeighbours.get(blob), strategicValue: 0, coast };
      for (const province of blob) {
        survey.strategicValue += getProvinceStrategicValue(province);
        devastation += province.devastation;
      }
      return survey;
    });
    this.recordCountry(country, surveys, data.borderProvinces);
    const { size } = country.provinceSet;
    this.countryCoastalProvinceCountCache.set(
      country.id,
      sumOf(surveys, ({ coast }) => coast.size),
    );
    // A country without land gets 0 instead of a division by zero.
    this.countryAverageDevastationCache.set(country.id, size > 0 ? devastation / size : 0);
  }

  recordCountry(country: Country, surveys: BlobSurvey[], borderProvinces: Province[]): void {
    const neighbourIds = new Set<number>();
    for (const { blob, neighbours, strategicValue, coast } of surveys) {
      // A neighbour that touches several blobs of the country is listed once, as the ids go into
      // one set.
      if (neighbours) for (const { id } of neighbours) neighbourIds.add(id);
      this.blobToCountryMap.set(blob, country);
      if (neighbours?.size) this.blobToNeighbourCountriesMap.set(blob, neighbours);
      this.blobToStrategicValueMap.set(blob, strategicValue);
      this.blobToCoastalProvinceMap.set(blob, coast);
    }
    this.countryBlobsMap.set(
      country,
      surveys.map(({ blob }) => blob),
    );
    this.countryNeighbourIdsMap.set(country.id, neighbourIds);
    this.countryBorderProvincesMap.set(country.id, borderProvinces);
  }

  /** Brings `provinceIdToBlobMap` in line with the recorded blobs. Most of them are those of the last refresh. */
  indexBlobs(): void {
    // Removal has to come before adding. If province 7 leaves an old blob for a new one, adding
    // first would write the new entry and the removal of the old blob would then delete it.
    for (const blob of this.indexedBlobs) {
      if (!this.blobToCountryMap.has(blob)) for (const { id } of blob) this.provinceIdToBlobMap.delete(id);
    }
    for (const blob of this.blobToCountryMap.keys()) {
      if (!this.indexedBlobs.has(blob)) for (const { id } of blob) this.provinceIdToBlobMap.set(id, blob);
    }
    this.indexedBlobs = new Set(this.blobToCountryMap.keys());
  }

  calculateWorldTension(): void {
    const { PROVINCES, COUNTRIES } = this.gameProcessor;
    this._totalOwnableProvincesCount ??= countOf(PROVINCES, ({ isOwnable }) => isOwnable);
    let tenseProvinces = 0;
    for (const country of COUNTRIES) {
      // At war all land of the country counts once, its conquests included. At peace only the
      // conquests count, each with the weight: two of them add 8.
      tenseProvinces += country.isAtWar
        ? country.provinceSet.size
        : this.worldTensionAnnexedProvinceWeight * countAnnexedProvinces(country);
    }
    const total = this._totalOwnableProvincesCount;
    // With 21 provinces and 8 of them tense this gives 8 / 21 / 0.6, about 0.63. Full tension is
    // reached at 60 percent and is capped there. A map without land that can be owned stays at 0.
    this.worldTension = total === 0 ? 0 : detMat.min(1, tenseProvinces / total / this.worldTensionMaxThreshold);
  }

  updateTopPowers(): void {
    // The sort is stable, so countries of equal power keep the order of the collection, and
    // participants with the same collection get the same ranks.
    const ranking = idsOf(
      [...this.gameProcessor.COUNTRIES].sort((a, b) => b.stats.countryPowerScore - a.stats.countryPowerScore),
    );
    this.topPowerRankMap = new Map(ranking.slice(0, RANKED_POWER_COUNT).map((id, rank) => [id, rank]));
    // A limit of its own, taken from the configuration: a country can be significant without
    // having a rank, or the other way round.
    this.significantPowerIdSet = new Set(ranking.slice(0, gameConfig.aiDistanceReliefTopPowerCount));
  }

  /**
   * Needs the border and neighbour maps of all countries, so it may run only after the last
   * survey. The table is updated in place.
   */
  updateCountryDistances(): void {
    this.distances.update(this.countryDistanceCache, this.countryBorderProvincesMap, this.countryNeighbourIdsMap);
  }

  /** A fresh search, not the last refresh's. */
  findCountryBlobs(country: Country): Blob[] {
    return findCountryBlobs(country);
  }

  /** As they are now, not as of the last refresh. The answer is shared: change neither it nor its lists. */
  getCountryBorders(country: Country): BorderMap {
    // Mods can change an owner without the event that empties the cache, so with any mod enabled
    // each call searches anew.
    if (modPresence.isAnyEnabled) return findCountryBorders(country);
    const borders = this.countryBorderCache.get(country.id) ?? findCountryBorders(country);
    this.countryBorderCache.set(country.id, borders);
    return borders;
  }

  /** 0 for neighbours, and for a country that is newer than the last refresh. */
  getCountryDistance(countryIdA: number, countryIdB: number): number {
    // A country asked about itself gets 0 as well, because the table holds no entry from a country
    // to itself.
    return this.countryDistanceCache.get(countryIdA)?.get(countryIdB) ?? 0;
  }

  /** From 0, the strongest, to 9; -1 for all others. */
  getCountryPowerRank(countryId: number): number {
    return this.topPowerRankMap.get(countryId) ?? -1;
  }

  isSignificantPower(countryId: number): boolean {
    return this.significantPowerIdSet.has(countryId);
  }

  getCountryNeighbourIdSet(countryId: number): ReadonlySet<number> {
    return this.countryNeighbourIdsMap.get(countryId) ?? NO_IDS;
  }

  getCountryCoastalProvinceCount(countryId: number): number {
    return this.countryCoastalProvinceCountCache.get(countryId) ?? 0;
  }

  getCountryAverageDevastation(countryId: number): number {
    return this.countryAverageDevastationCache.get(countryId) ?? 0;
  }

  serialize(): GlobalAiRecord {
    return writeAnalysis(this);
  }

  serializeForJoin(): GlobalAiJoinRecord {
    return writeAnalysisForJoin(this);
  }

  /**
   * Without a record the analysis is made from the world as it stands, so countries and provinces
   * have to be in place before this call.
   */
  deserialize(record?: GlobalAiJoinRecord | null): void {
    if (record) readAnalysis(this, record);
    else this.onTick(true);
  }
}

/** Somebody's cores that the country did not start with. */
function countAnnexedProvinces(country: Country): number {
  // Land that is nobody's core does not count, and neither does a starting core that was lost and
  // won back.
  const { provinceSet, startingCoreProvinceIdSet: homeland } = country;
  return countOf(provinceSet, ({ id, coreCountryIdSet }) => coreCountryIdSet.size > 0 && !homeland.has(id));
}
