import type { Country } from '@/simulation/countries/Country';
import type { Province } from '@/simulation/provinces/Province';
import { isFriendOf } from '@/simulation/wars/allegiance';

/** Tells whether supply may cross the strait that runs through this water province. */
type StraitTest = (water: Province) => boolean;

/**
 * Breadth-first search over the land of a country and its allies.
 * Hot: it runs for every province after any change of ownership, so visits are stamped in an array, not kept in sets.
 */
export class SupplySearch {
  /** By province index, the number of the search that last reached it. */
  private reachedBy = new Uint32Array(0);
  private searchNumber = 0;

  /**
   * The friendly provinces within `hops` steps, nearest first and without the start.
   * Without a strait test the search gives up, with null, as soon as it could cross a strait.
   */
  find(start: Province, country: Country, hops: number, isStraitOpen?: StraitTest): Province[] | null {
    const reachedBy = this.startSearch(start);
    const stamp = this.searchNumber;
    const found: Province[] = [];
    let next = -1; // The start stands before the list.
    for (let hop = 0; hop < hops; hop++) {
      for (const levelEnd = found.length; next < levelEnd; next++) {
        const province = next < 0 ? start : found[next]!;
        const hasStraits = province.hasStraits && province.waterLinkMap.size > 0;
        if (hasStraits && !isStraitOpen) return null;
        for (const neighbor of province.connectingProvinces) {
          if (reachedBy[neighbor.index] === stamp || !isFriendOf(country, neighbor.ownerCountry)) continue;
          const strait = hasStraits ? province.waterLinkMap.get(neighbor) : undefined;
          if (strait && !isStraitOpen?.(strait)) continue;
          reachedBy[neighbor.index] = stamp;
          found.push(neighbor);
        }
      }
    }
    return found;
  }

  private startSearch(start: Province): Uint32Array {
    const provinceCount = start.gameProcessor.provincesByIndex.length;
    if (this.reachedBy.length !== provinceCount) this.reachedBy = new Uint32Array(provinceCount);
    this.searchNumber += 1;
    this.reachedBy[start.index] = this.searchNumber;
    return this.reachedBy;
  }
}
