/*
 * Works out how much supply each province can hand out, in two passes over all countries. The
 * first settles port blockades and each province's own score; the second adds the own scores of
 * the neighbourhood and then repairs devastation. Between them the stored neighbour lists are
 * brought up to date, but only where a change of land was marked. Provinces for which no list is
 * stored are searched anew at each calculation, with the warships in the water taken into account.
 */
import { gameConfig } from '@/simulation/config/gameConfig';
import type { Country } from '@/simulation/countries/Country';
import { detMat } from '@/simulation/maths/detMat';
import { findWithinSteps } from '@/simulation/movement/terrain';
import type { Province } from '@/simulation/provinces/Province';
import { asLoss, breakdownOf } from './breakdown';
import type { ResourcesProcessor } from './ResourcesProcessor';

/** Near a strait supply reaches one step further than `supplyPropagationHops` carries it inland. */
const HOPS_NEAR_STRAITS = 3;

/** How much supply each province can hand out, port blockades, and the repair of devastation. */
export class Supply {
  /** To be called whenever the network of own and allied land may have changed. */
  markSupplyGraphDirty(this: ResourcesProcessor): void {
    // Only sets a flag. The search waits for the next calculation, so several changes before it
    // cost one rebuild.
    this._supplyNeighborsDirty = true;
  }

  /** Enough when one province has changed hands: only the neighbourhoods that reach it are searched again. */
  markSupplyGraphDirtyAround(this: ResourcesProcessor, province: Province): void {
    // A province marked twice is held once, and a pending full rebuild covers it anyway.
    this._provincesWithNewOwner.add(province);
  }

  calculateProvinceResupplyScores(this: ResourcesProcessor): void {
    const countries = this.gameProcessor.COUNTRIES;
    for (const country of countries) {
      for (const province of country.provinceSet) {
        // The blockade has to be settled first, because the own score leaves out a blockaded port.
        this.updatePortBlockade(province, country);
        province.ownResupplyScore = getOwnResupplyScore(province);
      }
    }
    // Both loops need their place: totals add up own scores across borders of allies, so every own
    // score and every neighbour list must be ready before the first total is gathered.
    this._rebuildSupplyNeighborhoods();
    for (const country of countries) {
      for (const province of country.provinceSet) this.gatherResupplyScore(province, country);
      // Repairs come after the scores, so they raise supply only from the next calculation on.
      repairDevastation(country);
    }
  }

  isPortBlockaded(this: ResourcesProcessor, province: Province, country: Country): boolean {
    return province.portWaterProvince !== null && this._isWaterLinkBlocked(province.portWaterProvince, country);
  }

  updatePortBlockade(this: ResourcesProcessor, province: Province, country: Country): void {
    // A province without a port counts as not blockaded, so losing the port also ends a blockade,
    // with an event.
    const isBlockaded = Boolean(province.buildings.port) && this.isPortBlockaded(province, country);
    if (isBlockaded === province.isPortBlockaded) return;
    province.isPortBlockaded = isBlockaded;
    this.gameProcessor.events.emit('onPortBlockadeChanged', { provinceId: province.id, isBlockaded });
  }

  gatherResupplyScore(this: ResourcesProcessor, province: Province, country: Country): void {
    // The list must not contain the province itself, whose own score already starts the sum.
    const neighbors = this._provinceSupplyNeighbors[province.index] ?? this._liveWaterCheckNeighbors(province, country);
    let total = province.ownResupplyScore;
    for (const neighbor of neighbors) total += neighbor.ownResupplyScore;
    province.totalResupplyScore = total;
    // Keeps the full figure, while reinforcement lowers `totalResupplyScore` as land units draw on
    // it.
    province.lastTotalResupplyScore = total;
    province.totalResupplyDemand = 0;
  }

  _rebuildSupplyNeighborhoods(this: ResourcesProcessor): void {
    const stale = this._supplyNeighborsDirty
      ? this.gameProcessor.provincesByIndex
      : findSupplyReach(this._provincesWithNewOwner);
    this._provinceSupplyNeighbors.length = this.gameProcessor.provincesByIndex.length;
    for (const province of stale) {
      // The old entry of an unowned province may stay, since totals are gathered only for
      // provinces that a country holds.
      if (!province.ownerCountry) continue;
      const neighbors = this._supplySearch.find(province, province.ownerCountry, gameConfig.supplyPropagationHops);
      this._provinceSupplyNeighbors[province.index] = neighbors;
    }
    // The marks are cleared only after the search has used them; a full rebuild settles the single
    // provinces too.
    this._supplyNeighborsDirty = false;
    this._provincesWithNewOwner.clear();
  }

  _liveWaterCheckNeighbors(this: ResourcesProcessor, province: Province, country: Country): Province[] {
    // Depends on the units in the water at this moment and on whom the country is fighting, so the
    // result is not stored.
    const isStraitOpen = (water: Province) => !this._isWaterLinkBlocked(water, country);
    return this._supplySearch.find(province, country, HOPS_NEAR_STRAITS, isStraitOpen) ?? [];
  }

  /**
   * One enemy unit is enough. Units of the country itself, of allies and of neutrals leave the way
   * open.
   */
  _isWaterLinkBlocked(water: Province, country: Country): boolean {
    for (const unit of water.unitSet) {
      if (country.isAtWarWith(unit.ownerCountry)) return true;
    }
    return false;
  }
}

/** These provinces, and all from which supply could reach one of them, whoever owns the land between. */
function findSupplyReach(provinces: Set<Province>): Set<Province> {
  // Land of any owner may be crossed, so the result can include provinces that supply would not
  // really reach. That costs a few extra searches, whereas a province left out would keep an
  // outdated list.
  const isOwned = ({ ownerCountry }: Province) => ownerCountry !== null;
  const reach = new Set<Province>();
  for (const province of provinces) {
    for (const near of findWithinSteps(province, gameConfig.supplyPropagationHops, isOwned).keys()) reach.add(near);
  }
  return reach;
}

/**
 * Mountains and devastation scale the whole sum, port and hub included. With a base of 1 and 20
 * for a hub, the score is 21, and a devastation of 0.5 leaves 10.5.
 */
function getOwnResupplyScore(province: Province): number {
  const { supplyHub = 0, port = 0 } = province.buildings;
  let score = gameConfig.baseProvinceResupplyScore + supplyHub * gameConfig.supplyHubResupplyScore;
  if (province.portWaterProvince && !province.isPortBlockaded) score += port * gameConfig.portResupplyScore;
  if (province.isMountains) score *= gameConfig.mountainResupplyScoreMod;
  return score * (1 - province.devastation);
}

function repairDevastation(country: Country): void {
  const speed = payForRepairs(country);
  country.devastationRepairSpeedFraction = speed;
  const fullRegain = gameConfig.devastationRegainPerResupplyTick * country.ideologyDevastationRecoveryModifier;
  for (const province of country.provinceSet) {
    // Taking the smaller of the two keeps the repair from going below 0 devastation.
    if (province.devastation > 0) province.removeDevastation(detMat.min(fullRegain, province.devastation) * speed);
  }
}

/** Pays what the country can and returns the share of the full repair speed that it gets for it. */
function payForRepairs(country: Country): number {
  let devastation = 0;
  for (const province of country.provinceSet) devastation += province.devastation;
  const cost = devastation * gameConfig.devastationRepairConstructionCost;
  // Nothing to repair counts as full speed; it also avoids dividing by a cost of 0 below.
  if (cost === 0) return 1;

  const available = detMat.max(0, country.construction);
  // With a cost of 10 and 4 available, the speed is 0.4 and 4 is paid. The minimum holds even for
  // an empty stock: with a minimum of 0.1 and 0.5 available, the speed is 0.1 and the price of 1
  // is cut to the 0.5 there is.
  const speed = detMat.max(gameConfig.devastationRepairMinSpeedFraction, detMat.min(1, available / cost));
  const paid = detMat.min(cost * speed, available);
  const record = breakdownOf(country, 'construction');
  record.lossFromDevastationRepair = asLoss(paid);
  // The payment also lowers the record's total, so that it stays in step with the entry above.
  record.total -= paid;
  // In 32 bits the payment can come to a hair more than there was.
  country.construction = Math.max(0, country.construction - paid);
  return speed;
}
