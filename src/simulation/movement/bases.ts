/*
 * Keeps each aircraft's stored airportProvince in step with its carrier or its country's airports,
 * for one wing or a whole country, and answers two position questions: the nearest usable port and
 * whether a fighter is with its carrier.
 */
import type { Country } from '../countries/Country';
import type { GameProcessor } from '../GameProcessor';
import { unitCategories } from '../kinds';
import type { Province } from '../provinces/Province';
import type { Unit } from '../units/Unit';
import { withAllies } from '../wars/allegiance';
import { distanceBetween, findNearest, hasPort } from './terrain';

/** The airports, carriers and ports that air wings and ships call home. */
export class Bases {
  /** The carrier, or else the country's own nearest airport: allies do not resupply it. */
  updateAirUnitAirportProvince(this: GameProcessor, unit: Unit): void {
    if (unit.carrierId === null) {
      // Measured from where the wing is now, so the answer can change with each move as well as
      // with the set of airports.
      unit.airportProvince = findNearest(unit.currentProvince, unit.ownerCountry.airportProvinceSet);
    } else if (unit.carrier) {
      unit.airportProvince = unit.carrier.currentProvince;
    } else {
      // A carrierId whose carrier is gone leaves the fighter without a home, so callers must
      // expect the unit to be destroyed here.
      this.destroyUnit(unit);
    }
  }

  refreshAllAirUnitAirports(this: GameProcessor, country: Country): void {
    for (const unit of country.unitSet) {
      if (unit.category === unitCategories.AIR) this.updateAirUnitAirportProvince(unit);
    }
  }

  /**
   * Allied ports count as well as own ones; callers must handle null.
   */
  getNearestFriendlyPort(unit: Unit): Province | null {
    const ports = withAllies(unit.ownerCountry).flatMap((country) => [...country.portProvinceSet]);
    return findNearest(unit.currentProvince, ports.filter(hasPort), distanceBetween);
  }

  isCarrierFighterAtCarrierProvince(unit: Unit): boolean {
    return unit.carrier?.currentProvince === unit.currentProvince;
  }
}
