/*
 * Moves provinces between countries and decides who receives land that a unit walks into.
 * `onUnitOccupyProvince` picks the claimant in a fixed order: a living ally with a core there,
 * then a fallen ally, then the country whose land the unit came from or its own. The result goes
 * to `changeProvinceOwner`, which updates both owners, units, bases and supply, emits the event
 * that wars listen to, and brings down an owner left without land. The methods run with the game
 * as `this`.
 */
import { gameConfig } from '../config/gameConfig';
import type { Country } from '../countries/Country';
import type { GameProcessor } from '../GameProcessor';
import { unitCategories } from '../kinds';
import { hasPort } from '../movement/terrain';
import type { Province } from '../provinces/Province';
import type { Unit } from '../units/Unit';
import { isEnemyOf, isFriendOf, withAllies } from './allegiance';

/** How provinces change hands, and who gets what an army takes. */
export class Ownership {
  /** The previous owner falls inside this call if that was its last province, and its units and wars go with it. */
  changeProvinceOwner(this: GameProcessor, province: Province, newCountry: Country): void {
    // Kept because `ownerCountry` is overwritten below while later steps still need the loser;
    // null means the land was unowned.
    const previousCountry = province.ownerCountry;
    if (province.isImpassable || previousCountry === newCountry) return;
    const parties = partiesTo(previousCountry, newCountry);

    previousCountry?.provinceSet.delete(province);
    newCountry.provinceSet.add(province);
    province.ownerCountry = newCountry;
    if (province.buildings.nuclearPlant) {
      for (const country of parties) country.invalidateNuclearReactorCount();
    }
    // Manpower returns to the local pool: 300 on top of 1000 leaves 1300 recruitable and 0
    // manpower.
    province.recruitablePopulation += province.manpower;
    province.manpower = 0;

    // Comes after the new owner is set, because that decides who is unfriendly here.
    this.retreatAllUnfriendlyUnitsFromProvince(province);
    if (previousCountry) this.buildProcessor.removeAllBuildingInProgressFromProvince(province, previousCountry);
    this.changeProvinceAirportOwnership(province, previousCountry, newCountry);
    this.changeProvinceNavalPortOwnership(province, previousCountry, newCountry);
    this.resourcesProcessor.markSupplyGraphDirtyAround(province);
    this.events.emit('onProvinceChangeOwnership', { province, previousCountry, newCountry });
    for (const country of parties) this.markProvinceForVisibilityRecalculation(province, country);

    // The event has already gone out, so a war between the two still counted this loss before the
    // fall ends it.
    if (previousCountry?.provinceSet.size === 0) this.destroyCountry(previousCountry);
    this.refreshBombingBattleOnProvince(province);
  }

  changeProvinceAirportOwnership(
    this: GameProcessor,
    province: Province,
    previous: Country | null,
    next: Country,
  ): void {
    const parties = partiesTo(previous, next);
    if (province.buildings.airport) {
      previous?.removeAirportProvince(province);
      next.addNewAirportProvince(province);
      for (const country of parties) this.refreshAllAirUnitAirports(country);
    }
    // Runs without an airport too, and for the allies of both sides.
    for (const country of parties.flatMap(withAllies)) this.markCountryForAircraftRangeRecalculation(country);
  }

  changeProvinceNavalPortOwnership(
    this: GameProcessor,
    province: Province,
    previous: Country | null,
    next: Country,
  ): void {
    if (hasPort(province)) {
      previous?.removePortProvince(province);
      next.addNewPortProvince(province);
    } else if (province.isCoastalProvince) {
      // Bare coast moves no port, yet the ranges of both owners and their allies are marked for
      // recalculation.
      const parties = partiesTo(previous, next);
      for (const country of parties.flatMap(withAllies)) this.markCountryForNavalRangeRecalculation(country);
    }
  }

  /** Called before the unit enters, while `currentProvince` still says where it comes from. */
  onUnitOccupyProvince(this: GameProcessor, unit: Unit, province: Province): void {
    if (!mayOccupy(unit, province)) return;
    // Read before the change fills in an owner; land that had none takes no devastation.
    const hadOwner = province.ownerCountry !== null;
    const claimant =
      findLiberatedAlly(this, unit.ownerCountry, province) ??
      reviveFallenAlly(this, unit.ownerCountry, province) ??
      findCountryAdvancedFor(unit);
    // A puppet keeps only its own cores; other land passes to its master.
    const newOwner = province.isCoreOf(claimant) ? claimant : (claimant.puppetMasterCountry ?? claimant);

    this.changeProvinceOwner(province, newOwner);
    if (!hadOwner) return;
    province.addDevastation(
      province.isCoreOf(newOwner)
        ? gameConfig.devastationOnProvinceOccupyCore
        : gameConfig.devastationOnProvinceOccupyEnemy,
    );
  }

  /** The first neighbour that the unit could walk into unopposed. */
  findConnectedProvinceForOccupation(this: GameProcessor, unit: Unit, province: Province): Province | null {
    const owner = unit.ownerCountry;
    const isOpen = (next: Province) => {
      const holder = next.ownerCountry;
      if (!next.isPassableLand) return false;
      // Unowned land passes this test, as does land of friends and enemies; only a neutral holder
      // closes it.
      if (holder && !isFriendOf(owner, holder) && !isEnemyOf(owner, holder)) return false;
      return this.getEnemyUnitListInProvince(owner, next, unitCategories.LAND).length === 0;
    };
    return province.connectingProvinces.find(isOpen) ?? null;
  }

  exileUnitsFromTerritory(this: GameProcessor, country: Country, territoryOwner: Country): void {
    for (const unit of [...country.unitSet]) {
      if (!unit.isExiled && unit.currentProvince.ownerCountry === territoryOwner) this.exileUnit(unit);
    }
  }
}

function partiesTo(previous: Country | null, next: Country): Country[] {
  return previous ? [previous, next] : [next];
}

function mayOccupy({ ownerCountry: owner, hostCountry: host }: Unit, province: Province): boolean {
  const holder = province.ownerCountry;
  if (!province.isOwnable || holder === owner) return false;
  // A volunteer may take land from its host's enemy even while its own country is at peace with
  // the holder.
  return !holder || owner.isAtWarWith(holder) || (host?.isAtWarWith(holder) ?? false);
}

/** Troops that advance from the land of an ally or a host conquer for that country; never for their own puppet. */
function findCountryAdvancedFor({ ownerCountry: owner, hostCountry: host, currentProvince }: Unit): Country {
  const base = currentProvince.ownerCountry;
  if (!base) return owner;
  // A unit that advances from its own country's land gets its owner by either branch.
  return base === host || (owner.isAlliedWith(base) && !owner.isPuppetMasterOf(base)) ? base : owner;
}

function findLiberatedAlly(game: GameProcessor, liberator: Country, province: Province): Country | null {
  const holder = province.ownerCountry;
  for (const id of province.coreCountryIdSet) {
    const claimant = game.COUNTRIES.get(id);
    // The first core country that fits is taken. An ally at peace with the holder is passed over.
    if (claimant && liberator.isAlliedWith(claimant) && (!holder || claimant.isAtWarWith(holder))) return claimant;
  }
  return null;
}

function reviveFallenAlly(game: GameProcessor, liberator: Country, province: Province): Country | null {
  for (const id of province.coreCountryIdSet) {
    const fallen = game.CAPITULATED_COUNTRIES.get(id);
    // The ids stored at its fall decide, and they have to be read before `restoreCountry` clears
    // them. The country is then back but landless until `onUnitOccupyProvince` gives it this
    // province.
    if (!fallen?.formerAllyIds.has(liberator.id)) continue;
    game.restoreCountry(fallen);
    return fallen;
  }
  return null;
}
