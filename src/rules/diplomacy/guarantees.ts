/*
 * Starts and ends guarantees of one country by another. Orders pass through the `process` methods,
 * which check relations and cooldown; the add and remove methods skip those checks, so other rules
 * can call them directly. A guarantee is stored twice, in a set on the guarantor and in a mirror
 * set on the guaranteed country, and both must change together.
 */
import type { Country } from '@/simulation/countries/Country';
import { type ActionOf, actionTypes } from '@/simulation/orders/actions';
import type { DirectedRelation } from '@/simulation/scenario/MapConfiguration';
import type { DiplomacyProcessor } from './DiplomacyProcessor';
import { findParties, findSovereignParties } from './parties';

/** A guarantor is called to arms when the country that it guarantees is attacked, and may refuse without loss. */
export class Guarantees {
  processGuarantee(this: DiplomacyProcessor, action: ActionOf<'GUARANTEE'>): void {
    const parties = findSovereignParties(this.gameProcessor, action);
    if (!parties) return;
    const { actor, target } = parties;
    // These checks come before the cooldown check, because passing that one starts the cooldown,
    // and a refused order must not use it up.
    if (actor.isAlliedWith(target) || actor.isAtWarWith(target) || actor.countriesGuaranteeingSet.has(target)) return;
    if (this.canPerformDiplomaticAction(actor, actionTypes.GUARANTEE, target)) this.addNewGuarantee(action);
  }

  processStopGuarantee(this: DiplomacyProcessor, action: ActionOf<'STOP_GUARANTEE'>): void {
    const parties = findSovereignParties(this.gameProcessor, action);
    // Missing parties yield undefined here, so this one test covers both an invalid order and a
    // guarantee that does not exist.
    if (!parties?.actor.countriesGuaranteeingSet.has(parties.target)) return;
    if (this.canPerformDiplomaticAction(parties.actor, actionTypes.STOP_GUARANTEE, parties.target)) {
      this.removeGuarantee(action);
    }
  }

  /** The acting country is the guarantor. */
  addNewGuarantee(this: DiplomacyProcessor, ids: DirectedRelation, isSilent = false): void {
    const parties = findParties(this.gameProcessor, ids);
    if (!parties) return;
    const { actor, target } = parties;
    actor.countriesGuaranteeingSet.add(target);
    target.countriesGuaranteeingThisCountrySet.add(actor);
    this.gameProcessor.events.emit('onAddGuarantee', { country: actor, otherCountry: target, isSilent });
  }

  removeGuarantee(this: DiplomacyProcessor, ids: DirectedRelation, isSilent = false): void {
    const parties = findParties(this.gameProcessor, ids);
    if (!parties) return;
    const { actor, target } = parties;
    // Whether the guarantee existed is not checked, and the event goes out regardless, so callers
    // test for it first.
    actor.countriesGuaranteeingSet.delete(target);
    target.countriesGuaranteeingThisCountrySet.delete(actor);
    this.gameProcessor.events.emit('onRemoveGuarantee', { country: actor, otherCountry: target, isSilent });
  }

  removeGuaranteesBetween(this: DiplomacyProcessor, a: Country, b: Country, isSilent = false): void {
    // Two countries may guarantee each other, so both directions are tested on their own, and
    // none, one or two events follow. No cooldown is checked or started.
    if (a.countriesGuaranteeingSet.has(b)) {
      this.removeGuarantee({ countryTakingActionId: a.id, targetCountryId: b.id }, isSilent);
    }
    if (b.countriesGuaranteeingSet.has(a)) {
      this.removeGuarantee({ countryTakingActionId: b.id, targetCountryId: a.id }, isSilent);
    }
  }
}
