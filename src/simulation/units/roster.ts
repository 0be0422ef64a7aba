/*
 * Units are created from records and destroyed here, with three collections kept in step: the
 * world's UNITS, the province's unitSet and the owner country's unitSet. A record passes the id
 * and owner checks, becomes an object of the class chosen by its type, is entered in all three,
 * and is then announced by an event. Carriers make both directions recursive, since their fighters
 * are added and destroyed through the same two methods.
 */
import type { GameProcessor } from '../GameProcessor';
import { unitCategories } from '../kinds';
import type { Unit } from './Unit';
import { unitClassRegistry } from './unitClassRegistry';
import type { IdentifiedUnitRecord, NewUnitRecord } from './unitRecord';
import { AircraftCarrierUnit, builtInUnitClasses, CustomUnit } from './unitTypes';

/** How units enter and leave the world. */
export class UnitRoster {
  /** `isNew` is false for a unit of a saved or received state, whose fighter and battles come with that state. */
  addNewUnit(this: GameProcessor, record: NewUnitRecord, isNew = true): Unit | undefined {
    // The id is written into the caller's own record, and it stays used up even if the owner check
    // below refuses the unit.
    record.id ??= this.takeId('nextUnitId');
    const { id, ownerCountryId } = record;
    if (this.UNITS.get(id)) {
      console.warn(`Unit ${id} already exists`);
      return undefined;
    }
    if (!this.COUNTRIES.get(ownerCountryId)) {
      console.warn(`Skipping unit ${id}: owner country ${ownerCountryId} does not exist`);
      return undefined;
    }

    const unit = buildUnit(this, { ...record, id });
    this.UNITS.add(unit);
    unit.currentProvince.unitSet.add(unit);
    unit.ownerCountry.unitSet.add(unit);

    if (isNew && unit.type === 'atomicBomb') unit.ownerCountry.invalidateAtomicBombCount();
    // The carrier is already registered here, so the nested addNewUnit call can link the fighter
    // to it.
    if (isNew && unit instanceof AircraftCarrierUnit) unit.addFighter();
    if (unit.category === unitCategories.AIR && !unit.airportProvince) this.updateAirUnitAirportProvince(unit);
    // A unit that did not survive the steps above gets no battle check and no creation event.
    if (!unit.isAlive) return undefined;
    if (isNew) this.checkIfUnitEntersAnyBattle(unit);
    this.events.emit('onUnitCreate', { unit });
    return unit;
  }

  destroyUnit(this: GameProcessor, unit: Unit): void {
    if (!unit.isAlive) return;
    const { ownerCountry, currentProvince, volunteerForCountryId, carrier } = unit;

    const agreement = volunteerForCountryId !== null && ownerCountry.volunteersSentMap.get(volunteerForCountryId);
    if (agreement) agreement.currentVolunteers--;
    this.removeUnitFromAllBattles(unit);
    currentProvince.unitSet.delete(unit);
    ownerCountry.unitSet.delete(unit);

    if (unit.type === 'atomicBomb') ownerCountry.invalidateAtomicBombCount();
    if (unit instanceof AircraftCarrierUnit) {
      // The matches are copied into an array first, because each nested call removes a fighter
      // from UNITS.
      const fighters = [...this.UNITS].filter((other) => other.carrierId === unit.id);
      for (const fighter of fighters) this.destroyUnit(fighter);
    }
    if (carrier) carrier.carrierFighterId = null;

    this.markProvinceForVisibilityRecalculation(currentProvince, ownerCountry);
    this.UNITS.remove(unit);
    this.events.emit('onUnitRemove', { unit });
  }
}

function buildUnit(game: GameProcessor, record: IdentifiedUnitRecord): Unit {
  // Built-in classes win over a mod's class for the same type.
  const UnitClass = builtInUnitClasses.get(record.type) ?? unitClassRegistry.getUnitClass(record.type) ?? CustomUnit;
  try {
    return new UnitClass(game, record);
  } catch (error) {
    console.error('Cannot build a unit from', record);
    throw error;
  }
}
