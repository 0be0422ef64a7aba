/*
 * Works out which provinces a country sees, in two ways that must agree. The check of single
 * provinces looks inwards, for a lookout in the province or beside it; the full rebuild goes
 * outwards from every lookout. Both write to the country's own set, and they match only while
 * connections run both ways.
 */
import type { Country } from '../countries/Country';
import type { GameProcessor } from '../GameProcessor';
import type { Province } from '../provinces/Province';
import { isFriendOf, withAllies } from '../wars/allegiance';

/** A country sees where it or an ally has land or a unit, and one province further. */
export class Visibility {
  isProvinceVisibleToCountry(province: Province, country: Country): boolean {
    return isLookout(province, country) || province.connectingProvinces.some((next) => isLookout(next, country));
  }

  /** The country's computer player works the marks off in its own time. */
  markProvinceForVisibilityRecalculation(province: Province, country: Country): void {
    // Marks this province alone; neighbours whose sight may change with it need marks of their
    // own.
    country.provincesNeedingVisibilityRecalculation.add(province);
    for (const ally of country.countriesAlliedWithSet) ally.provincesNeedingVisibilityRecalculation.add(province);
  }

  calculateVisibilityForProvinces(this: GameProcessor, country: Country, provinces: Iterable<Province>): void {
    for (const province of provinces) {
      if (this.isProvinceVisibleToCountry(province, country)) country.visibleProvincesSet.add(province);
      else country.visibleProvincesSet.delete(province);
    }
  }

  calculateInitialVisibilityForCountry(country: Country): void {
    const friends = withAllies(country);
    const land = friends.flatMap((friend) => [...friend.provinceSet]);
    const outposts = friends.flatMap((friend) => Array.from(friend.unitSet, (unit) => unit.currentProvince));
    // Emptied first, so that lost sight goes too. A province that is both land and outpost comes
    // up twice, which a set absorbs.
    country.visibleProvincesSet.clear();
    for (const lookout of [...land, ...outposts]) {
      country.visibleProvincesSet.add(lookout);
      for (const neighbour of lookout.connectingProvinces) country.visibleProvincesSet.add(neighbour);
    }
  }
}

function isLookout(province: Province, country: Country): boolean {
  if (isFriendOf(country, province.ownerCountry)) return true;
  for (const unit of province.unitSet) {
    if (isFriendOf(country, unit.ownerCountry)) return true;
  }
  return false;
}
