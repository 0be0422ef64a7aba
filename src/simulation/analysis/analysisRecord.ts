// The world analysis written down. Records keyed by country id sort themselves in ascending order.
import type { Country } from '../countries/Country';
import { findByIds, idsOf } from '../foundations/values';
import type { GlobalAi } from './GlobalAi';

type ById<T> = Record<number, T>;

export interface GlobalAiRecord {
  worldTension: number;
  countryCoastalProvinceCount: ById<number>;
  countryAverageDevastation: ById<number>;
  /** Null stands for an infinite distance. */
  countryDistanceCache: ById<ById<number | null>>;
  topPowerRanks: ById<number>;
  significantPowerIds: number[];
}

interface BlobRecord {
  provinceIds: number[];
  neighbourCountryIds: number[];
  stratValue: number;
  coastalProvinceIds: number[];
}

/** With the blobs of the last refresh, which the world of the moment no longer tells. */
export interface GlobalAiJoinRecord extends GlobalAiRecord {
  blobs: ById<BlobRecord[]>;
  borderProvinces: ById<number[]>;
}

/**
 * Map order is lost here, since an object lists integer keys from low to high: a map filled as 7,
 * 3 is written as 3, 7.
 */
function toRecord<T, U>(map: Map<number, T>, write: (value: T) => U): ById<U> {
  const record: ById<U> = {};
  for (const [id, value] of map) record[id] = write(value);
  return record;
}

/**
 * Object keys come back as strings, so each goes through Number before lookups by numeric id can
 * work. A missing record gives an empty map.
 */
function toMap<T, U>(record: ById<T> | undefined, read: (value: T) => U): Map<number, U> {
  return new Map(Object.entries(record ?? {}).map(([id, value]) => [Number(id), read(value)]));
}

const asIs = (value: number) => value;

/**
 * Only finite distances pass, so NaN would also be written as null and come back as Infinity. The
 * significant ids leave their Set in insertion order, and sorting them makes equal sets write
 * alike.
 */
export function writeAnalysis(analysis: GlobalAi): GlobalAiRecord {
  return {
    worldTension: analysis.worldTension,
    countryCoastalProvinceCount: toRecord(analysis.countryCoastalProvinceCountCache, asIs),
    countryAverageDevastation: toRecord(analysis.countryAverageDevastationCache, asIs),
    countryDistanceCache: toRecord(analysis.countryDistanceCache, (row) =>
      toRecord(row, (distance) => (Number.isFinite(distance) ? distance : null)),
    ),
    topPowerRanks: toRecord(analysis.topPowerRankMap, asIs),
    significantPowerIds: [...analysis.significantPowerIdSet].sort((a, b) => a - b),
  };
}

/**
 * A blob without an entry in one of the side maps gets an empty list or a value of 0, so each blob
 * record has all four fields.
 */
export function writeAnalysisForJoin(analysis: GlobalAi): GlobalAiJoinRecord {
  const blobs: ById<BlobRecord[]> = {};
  for (const [country, countryBlobs] of analysis.countryBlobsMap) {
    blobs[country.id] = countryBlobs.map((blob) => ({
      provinceIds: idsOf(blob),
      neighbourCountryIds: idsOf(analysis.blobToNeighbourCountriesMap.get(blob) ?? []),
      stratValue: analysis.blobToStrategicValueMap.get(blob) ?? 0,
      coastalProvinceIds: idsOf(analysis.blobToCoastalProvinceMap.get(blob) ?? []),
    }));
  }
  return { ...writeAnalysis(analysis), blobs, borderProvinces: toRecord(analysis.countryBorderProvincesMap, idsOf) };
}

/**
 * Replaces the state of the analysis with the record. A missing tension reads as 0, and missing
 * maps or blobs as empty ones.
 */
export function readAnalysis(analysis: GlobalAi, record: GlobalAiJoinRecord): void {
  analysis.worldTension = record.worldTension ?? 0;
  analysis.countryCoastalProvinceCountCache = toMap(record.countryCoastalProvinceCount, asIs);
  analysis.countryAverageDevastationCache = toMap(record.countryAverageDevastation, asIs);
  analysis.countryDistanceCache = toMap(record.countryDistanceCache, (row) =>
    toMap(row, (distance) => distance ?? Infinity),
  );
  analysis.topPowerRankMap = toMap(record.topPowerRanks, asIs);
  analysis.significantPowerIdSet = new Set(record.significantPowerIds);

  // The old blobs go first, then each country is recorded, and the index is built once after the
  // last of them.
  analysis.clearBlobMaps();
  for (const [id, blobRecords] of Object.entries(record.blobs ?? {})) {
    const country = analysis.gameProcessor.resolveCountry(Number(id));
    // A country id that resolves to nothing is passed over together with its blobs and borders.
    if (country) readBlobs(analysis, country, blobRecords, record.borderProvinces?.[country.id]);
  }
  analysis.indexBlobs();
}

/**
 * A blob is a map key by identity, not by its provinces, so the Sets built here are new keys even
 * where the members are the same. Neighbour ids that resolve to no country drop out in the
 * flatMap.
 */
function readBlobs(analysis: GlobalAi, country: Country, records: BlobRecord[], borderIds: number[] | undefined): void {
  const game = analysis.gameProcessor;
  const provincesOf = (ids: number[] | undefined) => findByIds(game.PROVINCES, ids);
  analysis.recordCountry(
    country,
    records.map((record) => ({
      blob: new Set(provincesOf(record.provinceIds)),
      neighbours: new Set(record.neighbourCountryIds.flatMap((id) => game.resolveCountry(id) ?? [])),
      strategicValue: record.stratValue,
      coast: new Set(provincesOf(record.coastalProvinceIds)),
    })),
    provincesOf(borderIds),
  );
}
