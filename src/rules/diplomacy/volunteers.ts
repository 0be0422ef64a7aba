import type { Country } from '@/simulation/countries/Country';
import { countUnits } from '@/simulation/countries/countryStats';
import type { VolunteerAgreement } from '@/simulation/countries/holdings';
import { unitCategories } from '@/simulation/kinds';
import { detMat } from '@/simulation/maths/detMat';
import { type ActionOf, actionTypes } from '@/simulation/orders/actions';
import type { Province } from '@/simulation/provinces/Province';
import type { Unit } from '@/simulation/units/Unit';
import { isFriendOf } from '@/simulation/wars/allegiance';
import type { DiplomacyProcessor } from './DiplomacyProcessor';
import { findParties } from './parties';
import { getMaxVolunteerDivisions } from './terms';

export function canLendVolunteers(sender: Country, receiver: Country): boolean {
  if (sender.isAtWarWith(receiver) || !receiver.isAtWar) return false;
  return !sender.volunteersSentMap.has(receiver.id) && !sender.volunteersReceivedMap.has(receiver.id);
}

/** Lending land divisions to a country at war. A unit serves from its arrival on the receiver's land. */
export class Volunteers {
  processSendVolunteers(this: DiplomacyProcessor, action: ActionOf<'SEND_VOLUNTEERS'>): void {
    const parties = findParties(this.gameProcessor, action);
    if (!parties || !canLendVolunteers(parties.actor, parties.target)) return;
    const divisionCount = detMat.min(
      action.divisionCount,
      getMaxVolunteerDivisions(countUnits(parties.actor, unitCategories.LAND)),
    );
    if (divisionCount >= 1) this.makeOffer(actionTypes.SEND_VOLUNTEERS, parties, { divisionCount });
  }

  /** Either side may end the agreement. */
  processRemoveVolunteers(this: DiplomacyProcessor, action: ActionOf<'REMOVE_VOLUNTEERS'>): void {
    const parties = findParties(this.gameProcessor, action);
    if (!parties) return;
    const { actor, target } = parties;
    if (actor.volunteersSentMap.has(target.id)) this.removeVolunteerAgreement(actor, target);
    else if (actor.volunteersReceivedMap.has(target.id)) this.removeVolunteerAgreement(target, actor);
  }

  addVolunteerAgreement(this: DiplomacyProcessor, sender: Country, receiver: Country, divisionCount: number): void {
    // One record for both sides: the serving units are counted on it.
    const agreement: VolunteerAgreement = {
      senderCountryId: sender.id,
      receiverCountryId: receiver.id,
      divisionCount,
      currentVolunteers: 0,
    };
    sender.volunteersSentMap.set(receiver.id, agreement);
    receiver.volunteersReceivedMap.set(sender.id, agreement);
    this.gameProcessor.events.emit('onVolunteerAgreementAdded', {
      senderCountry: sender,
      receiverCountry: receiver,
      divisionCount,
    });
  }

  removeVolunteerAgreement(this: DiplomacyProcessor, sender: Country, receiver: Country): void {
    sender.volunteersSentMap.delete(receiver.id);
    receiver.volunteersReceivedMap.delete(sender.id);
    for (const unit of sender.unitSet) {
      if (unit.volunteerForCountryId === receiver.id) recall(unit);
    }
    // An ally's volunteers stay where they are.
    this.gameProcessor.removeNonWarringUnitsFromFightingBattles();
    this.gameProcessor.events.emit('onVolunteerAgreementRemoved', { senderCountry: sender, receiverCountry: receiver });
  }

  removeAllVolunteerSentAgreements(this: DiplomacyProcessor, sender: Country): void {
    for (const receiverId of sender.volunteersSentMap.keys()) {
      const receiver = this.gameProcessor.COUNTRIES.get(receiverId);
      if (receiver) this.removeVolunteerAgreement(sender, receiver);
    }
  }

  /** A country whose last war has ended sends its volunteers home. */
  checkVolunteerAgreementsAfterWarEnd(this: DiplomacyProcessor, receiver: Country): void {
    if (receiver.warMap.size > 0) return;
    for (const senderId of receiver.volunteersReceivedMap.keys()) {
      const sender = this.gameProcessor.COUNTRIES.get(senderId);
      if (sender) this.removeVolunteerAgreement(sender, receiver);
    }
  }

  /** To be called when a unit arrives in a province. Under a full agreement it keeps the status that it has. */
  updateUnitVolunteerStatus(unit: Unit): void {
    const host = unit.currentProvince.ownerCountry;
    if (unit.category !== unitCategories.LAND || !host || unit.volunteerForCountryId === host.id) return;
    const agreement = unit.ownerCountry.volunteersSentMap.get(host.id);
    if (agreement && agreement.currentVolunteers < agreement.divisionCount) changeService(unit, agreement);
    if (!agreement) this.endVolunteerService(unit);
  }

  /** Frees the unit's place under its agreement. The unit stays where it is. */
  endVolunteerService(unit: Unit): void {
    if (unit.volunteerForCountryId !== null) changeService(unit, null);
  }

  /** The units in a province that a volunteer fights on behalf of the country it serves. */
  getEnemyUnitsForVolunteerUnit(
    this: DiplomacyProcessor,
    unit: Unit,
    province: Province,
    categoryMask?: number,
  ): Unit[] {
    const { ownerCountry: owner, hostCountry: host } = unit;
    if (!host) return [];
    return this.gameProcessor.getEnemyUnitListInProvince(owner, province, categoryMask, host.countriesAtWarWithSet);
  }
}

/** Counts the unit off the agreement that it served under, if that still stands, and onto the new one. */
function changeService(unit: Unit, agreement: VolunteerAgreement | null): void {
  const servedId = unit.volunteerForCountryId;
  const previous = servedId === null ? undefined : unit.ownerCountry.volunteersSentMap.get(servedId);
  if (previous) previous.currentVolunteers -= 1;
  if (agreement) agreement.currentVolunteers += 1;
  unit.volunteerForCountryId = agreement?.receiverCountryId ?? null;
  unit.gameProcessor.events.emit('onUnitVolunteerStatusChanged', { unit });
}

function recall(unit: Unit): void {
  changeService(unit, null);
  if (!isFriendOf(unit.ownerCountry, unit.currentProvince.ownerCountry)) unit.gameProcessor.exileUnit(unit);
}
