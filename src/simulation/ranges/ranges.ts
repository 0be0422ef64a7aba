import { gameConfig } from '../config/gameConfig';
import type { Country } from '../countries/Country';
import type { GameProcessor } from '../GameProcessor';
import { distanceBetween, findNearest, isWater, squaredDistanceBetween } from '../movement/terrain';
import type { Province } from '../provinces/Province';
import type { Unit } from '../units/Unit';
import { withAllies } from '../wars/allegiance';
import { addToMask, BITS_PER_MASK_WORD, ProvinceRange } from './ProvinceRange';

const NO_BLOB = -1;

/** From a range, to an airport or port, to the provinces it reaches. The map never changes, so neither do these. */
export type RangeMaskCache = Map<number, Map<Province, Uint32Array>>;

/** How far each country's aircraft and ships reach. */
export class Ranges {
  markCountryForAircraftRangeRecalculation(this: GameProcessor, country: Country): void {
    this.countriesNeedingAircraftRangeRecalculation.add(country);
  }

  markCountryForNavalRangeRecalculation(this: GameProcessor, country: Country): void {
    this.countriesNeedingNavalRangeRecalculation.add(country);
  }

  /** The end of a tick: a country is recomputed once, however often it was marked. */
  updatePendingRanges(this: GameProcessor): void {
    const { countriesNeedingAircraftRangeRecalculation: air, countriesNeedingNavalRangeRecalculation: naval } = this;
    for (const country of air) this.calculateCountryAircraftReachableProvinceSet(country);
    air.clear();
    for (const country of naval) {
      this.calculateCountryNavalReachableProvinceSet(country);
      this.exileShipsOutOfRange(country);
    }
    naval.clear();
  }

  /** All friendly land, and the reach of every friendly airport that is not blockaded. */
  calculateCountryAircraftReachableProvinceSet(this: GameProcessor, country: Country): void {
    const range = getAircraftRange(country);
    const mask = this.provinceRangeScratchMask.fill(0);
    for (const airport of getUsableAirports(country)) {
      addMask(mask, this.getSourceRangeMask(this.airportRangeMaskCache, airport, range));
    }
    for (const friend of withAllies(country)) {
      for (const province of friend.provinceSet) addToMask(mask, province);
    }
    if (country.aircraftRangeBlobsByIndex && country.provincesWithinAircraftRangeSet.matches(mask)) return;
    country.provincesWithinAircraftRangeSet = this.buildProvinceSetFromMask(mask);
    this.computeAircraftRangeSeperateBlobs(country);
  }

  /** The reach of every friendly port, and the waters off every friendly coast. */
  calculateCountryNavalReachableProvinceSet(this: GameProcessor, country: Country): void {
    const range = gameConfig.baseNavalRange * country.navalRangeModifier;
    const mask = this.provinceRangeScratchMask.fill(0);
    for (const friend of withAllies(country)) {
      for (const port of friend.portProvinceSet) {
        addMask(mask, this.getSourceRangeMask(this.navalPortRangeMaskCache, port, range, isWaterOrCoastal));
      }
      for (const province of friend.provinceSet) {
        if (province.isCoastalProvince) addOpenWaters(mask, province);
      }
    }
    if (country.provincesWithinNavalRangeSet.matches(mask)) return;
    country.provincesWithinNavalRangeSet = this.buildProvinceSetFromMask(mask);
  }

  /** Walks outwards from the origin; a province beyond the range is neither taken nor walked through. */
  getProvincesWithinRange(origin: Province, range: number): Province[] {
    const isMet = new Uint8Array(origin.gameProcessor.provincesByIndex.length);
    isMet[origin.index] = 1;
    const within = [origin];
    for (const province of within) {
      for (const neighbour of province.connectingProvinces) {
        if (isMet[neighbour.index]) continue;
        isMet[neighbour.index] = 1;
        if (squaredDistanceBetween(origin, neighbour) <= range * range) within.push(neighbour);
      }
    }
    return within;
  }

  /** The source and its neighbours are always in it, whatever the filter says. */
  getSourceRangeMask(
    this: GameProcessor,
    cache: RangeMaskCache,
    source: Province,
    range: number,
    filter?: (province: Province) => boolean,
  ): Uint32Array {
    const known = cache.get(range)?.get(source);
    if (known) return known;

    const mask = new Uint32Array(this.provinceMaskWordCount);
    for (const province of [source, ...source.connectingProvinces]) addToMask(mask, province);
    for (const province of this.getProvincesWithinRange(source, range)) {
      if (!filter || filter(province)) addToMask(mask, province);
    }
    const masksOfRange = cache.get(range) ?? new Map<Province, Uint32Array>();
    cache.set(range, masksOfRange.set(source, mask));
    return mask;
  }

  buildProvinceSetFromMask(this: GameProcessor, mask: Uint32Array): ProvinceRange {
    const provinces: Province[] = [];
    for (let word = 0; word < mask.length; word++) {
      for (let bits = mask[word]!; bits !== 0; bits &= bits - 1) {
        const lowestBit = BITS_PER_MASK_WORD - 1 - Math.clz32(bits & -bits);
        provinces.push(this.provincesByIndex[word * BITS_PER_MASK_WORD + lowestBit]!);
      }
    }
    return new ProvinceRange(provinces, mask.length);
  }

  /** Numbers the connected pieces of the aircraft range, by union-find. */
  computeAircraftRangeSeperateBlobs(this: GameProcessor, country: Country): void {
    const length = this.provinceMaskWordCount * BITS_PER_MASK_WORD;
    const previous = country.aircraftRangeBlobsByIndex;
    const blobs = (previous?.length === length ? previous : new Int32Array(length)).fill(NO_BLOB);
    const range = country.provincesWithinAircraftRangeSet;

    for (const { index, connectingProvinces } of range) {
      blobs[index] = index;
      for (const neighbour of connectingProvinces) {
        if (blobs[neighbour.index] !== NO_BLOB) blobs[findRoot(blobs, index)] = findRoot(blobs, neighbour.index);
      }
    }
    for (const { index } of range) blobs[index] = findRoot(blobs, index);
    country.aircraftRangeBlobsByIndex = blobs;
  }

  /** -1 outside the range. Blob numbers mean nothing but whether two provinces share one. */
  getAircraftRangeBlob(country: Country, province: Province): number {
    return country.aircraftRangeBlobsByIndex?.[province.index] ?? NO_BLOB;
  }

  /** The nearest usable airport from which the target can be reached without leaving the range. */
  findAirStagingProvince(this: GameProcessor, country: Country, target: Province): Province | null {
    const blob = this.getAircraftRangeBlob(country, target);
    if (blob === NO_BLOB) return null;
    const airports = getUsableAirports(country).filter((each) => this.getAircraftRangeBlob(country, each) === blob);
    airports.sort((a, b) => a.id - b.id);
    return findNearest(target, airports);
  }

  /** An airport is closed while it is bombed unopposed. */
  checkAirportBlockade(this: GameProcessor, province: Province): void {
    const { ownerCountry, bombingBattle } = province;
    const isBlockaded = Boolean(province.buildings.airport) && bombingBattle !== null && !bombingBattle.isContested;
    if (!ownerCountry || isBlockaded === province.isAirportBlockaded) return;

    province.isAirportBlockaded = isBlockaded;
    this.events.emit('onAirportBlockadeChanged', { provinceId: province.id, isBlockaded });
    for (const country of withAllies(ownerCountry)) this.markCountryForAircraftRangeRecalculation(country);
  }

  /** As the crow flies. Without its carrier, a fighter is out of range everywhere. */
  checkIfCarrierFighterIsOutOfRange(fighter: Unit, province: Province): boolean {
    const deck = fighter.carrier?.currentProvince;
    if (!deck) return true;
    if (province === deck || deck.connectingProvinces.includes(province)) return false;
    return distanceBetween(deck, province) > getAircraftRange(fighter.ownerCountry);
  }

  getCarrierFighterRangeProvinceSet(this: GameProcessor, carrier: Unit): Set<Province> {
    const deck = carrier.currentProvince;
    const within = this.getProvincesWithinRange(deck, getAircraftRange(carrier.ownerCountry));
    return new Set([deck, ...deck.connectingProvinces, ...within]);
  }
}

function getAircraftRange(country: Country): number {
  return gameConfig.baseAircraftRange * country.aircraftRangeModifier;
}

function getUsableAirports(country: Country): Province[] {
  return withAllies(country)
    .flatMap((friend) => [...friend.airportProvinceSet])
    .filter((airport) => !airport.isAirportBlockaded);
}

function isWaterOrCoastal(province: Province): boolean {
  return isWater(province) || province.isCoastalProvince;
}

function addMask(mask: Uint32Array, other: Uint32Array): void {
  for (let word = 0; word < mask.length; word++) mask[word]! |= other[word]!;
}

function addOpenWaters(mask: Uint32Array, coast: Province): void {
  for (const neighbour of coast.connectingProvinces) {
    if (neighbour.isPassableWater) addToMask(mask, neighbour);
  }
}

/** Halves the chain as it goes. */
function findRoot(parents: Int32Array, index: number): number {
  let node = index;
  while (parents[node] !== node) {
    parents[node] = parents[parents[node]!]!;
    node = parents[node]!;
  }
  return node;
}
