/*
 * Scans the sea provinces beside a country's coastal provinces and turns the enemy units there
 * into a threat list and a set of threatened provinces. A sea is red when a land unit in it is
 * heading for land that the country owns, and yellow when it holds landing craft but no such unit.
 * Nothing is kept between calls, and a country at peace gets empty results.
 */
import type { NavalInvasionThreat } from '@/app/snapshots/armies';
import type { Country } from '@/simulation/countries/Country';
import { unitCategories } from '@/simulation/kinds';
import { isLand, isWater } from '@/simulation/movement/terrain';
import type { Province } from '@/simulation/provinces/Province';
import type { Unit } from '@/simulation/units/Unit';

export interface CoastWatch {
  /** One for each sea province, the landings first. */
  threats: NavalInvasionThreat[];
  threatenedProvinces: Set<Province>;
}

/** Looks along a country's coasts for enemy troops that are about to land, and for enemy landing craft. */
export function findNavalInvasionThreats(country: Country): CoastWatch {
  const threatBySea = new Map<Province, NavalInvasionThreat>();
  const threatenedProvinces = new Set<Province>();
  const isLanding = ({ category, targetProvince: beach }: Unit) =>
    category === unitCategories.LAND && beach?.ownerCountry === country && isLand(beach);

  for (const coast of country.countriesAtWarWithSet.size > 0 ? country.provinceSet : []) {
    if (!coast.isCoastalProvince) continue;
    for (const sea of coast.connectingProvinces.filter(isWater)) {
      const enemies = [...sea.unitSet].filter((unit) => country.isAtWarWith(unit.ownerCountry));
      const beach = enemies.find(isLanding)?.targetProvince;
      if (!beach && !enemies.some((unit) => unit.type === 'landingCraft')) continue;
      const threatened = beach ?? coast;
      threatenedProvinces.add(threatened);
      // Keyed by sea, so a sea that touches two coasts is written twice. Its level stays the same,
      // but for yellow the later coast gives the name, while both coasts stay in the set.
      threatBySea.set(sea, { level: beach ? 'red' : 'yellow', provinceName: threatened.name, waterProvinceId: sea.id });
    }
  }
  const urgency = ({ level }: NavalInvasionThreat) => Number(level === 'red');
  return { threats: [...threatBySea.values()].sort((a, b) => urgency(b) - urgency(a)), threatenedProvinces };
}
