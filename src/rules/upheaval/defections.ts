/*
 * Moves units from one country to another, singly or in bulk. The split of a civil war, the
 * carrier fighters that follow their ships and the handover of a whole army all go through the
 * same single transfer, which keeps both countries' unit sets and the unit's owner in step. Exile
 * is a separate step: a transfer can lift it but does not impose it.
 */
import type { Country } from '@/simulation/countries/Country';
import type { GameProcessor } from '@/simulation/GameProcessor';
import { detMat } from '@/simulation/maths/detMat';
import { squaredDistanceBetween } from '@/simulation/movement/terrain';
import type { Province } from '@/simulation/provinces/Province';
import type { Unit } from '@/simulation/units/Unit';
import { AircraftCarrierUnit } from '@/simulation/units/unitTypes';
import { isFriendOf } from '@/simulation/wars/allegiance';

/** Units that change their flag. */
export class Defections {
  /** Every second unit goes over, beginning with those nearest to where the rising began. */
  splitUnitsForCivilWar(this: GameProcessor, units: Unit[], fraction: number, seed: Province, rebels: Country): void {
    const distanceOf = (unit: Unit) => squaredDistanceBetween(unit.currentProvince, seed);
    const loyal = units.toSorted((a, b) => distanceOf(a) - distanceOf(b));
    let position = 0;
    // Removing a unit shifts the rest down, so advancing by one skips a neighbour. Of A B C D E
    // with three wanted, A, C and E go; a fourth would wrap round to the start and take B.
    for (let wanted = detMat.round(units.length * fraction); wanted > 0; wanted--) {
      if (position >= loyal.length) position = 0;
      const [defector] = loyal.splice(position++, 1);
      if (defector) this.transferUnitToCountry(defector, rebels);
    }
  }

  /** The unit stays where it stands, out of its battles, without orders and nobody's volunteer. */
  transferUnitToCountry(this: GameProcessor, unit: Unit, country: Country): void {
    // Kept because the unit's owner changes below, while the old owner's set and bomb count must
    // still be updated.
    const previous = unit.ownerCountry;
    this.removeUnitFromAllBattles(unit);
    unit.resetTravel();
    this.diplomacyProcessor.endVolunteerService(unit);
    if (unit.type === 'atomicBomb') {
      previous.invalidateAtomicBombCount();
      country.invalidateAtomicBombCount();
    }
    // Changes the set of the old owner, so callers that loop over it take a copy first.
    previous.unitSet.delete(unit);
    country.unitSet.add(unit);
    unit.changeOwnerCountry(country);
    if (isFriendOf(country, unit.currentProvince.ownerCountry)) unit.isExiled = false;
  }

  keepCarrierFightersWithCarriers(this: GameProcessor, ships: Unit[]): void {
    for (const ship of ships) {
      // A civil war leaves these fighters out of the split, so they follow here once the ships
      // have their final owner. Other ships give false, and a carrier whose fighter is not found
      // is passed over.
      const fighter = ship instanceof AircraftCarrierUnit && this.UNITS.get(ship.carrierFighterId);
      if (fighter && fighter.ownerCountry !== ship.ownerCountry) this.transferUnitToCountry(fighter, ship.ownerCountry);
    }
  }

  transferAllUnitsToCountry(this: GameProcessor, from: Country, to: Country): Unit[] {
    this.diplomacyProcessor.removeAllVolunteerSentAgreements(from);
    const units = [...from.unitSet];
    for (const unit of units) this.transferUnitToCountry(unit, to);
    this.events.emit('onUnitsTransferred', { units });
    return units;
  }

  exileUnitsInUnfriendlyTerritory(this: GameProcessor, units: Unit[]): void {
    for (const unit of units) {
      const holder = unit.currentProvince.ownerCountry;
      // Unowned land exiles nobody.
      if (holder && !isFriendOf(unit.ownerCountry, holder)) this.exileUnit(unit);
    }
  }
}
