/*
 * Offers, starts and ends non-aggression pacts. Each country maps the other's id to the tick at
 * which the pact began, and the age worked out from that tick decides the penalty for breaking it.
 * The two maps are written and cleared together.
 */
import type { Country } from '@/simulation/countries/Country';
import { type ActionOf, actionTypes } from '@/simulation/orders/actions';
import { devastateCountry } from '../devastation';
import type { DiplomacyProcessor } from './DiplomacyProcessor';
import { areEnemies, findSovereignParties } from './parties';
import { getNonAggressionPactDevastationPenalty } from './terms';

/**
 * An alliance rules out a new pact, and so does a pact that is still in force, so an offer cannot
 * be used to renew one.
 */
export function canMakePact(a: Country, b: Country): boolean {
  return !a.isAtWarWith(b) && !a.isAlliedWith(b) && !a.isNonAggressionPactWith(b);
}

/** Non-aggression pacts. They forbid nothing, but breaking a young one devastates the country that does. */
export class Pacts {
  processOfferNonAggressionPact(this: DiplomacyProcessor, action: ActionOf<'OFFER_NON_AGGRESSION_PACT'>): void {
    const parties = findSovereignParties(this.gameProcessor, action);
    if (!parties || !canMakePact(parties.actor, parties.target)) return;
    this.makeOffer(actionTypes.OFFER_NON_AGGRESSION_PACT, parties);
  }

  processExitNonAggressionPact(this: DiplomacyProcessor, action: ActionOf<'EXIT_NON_AGGRESSION_PACT'>): void {
    const parties = findSovereignParties(this.gameProcessor, action);
    if (!parties?.actor.isNonAggressionPactWith(parties.target)) return;
    // Must come before the removal, which deletes the start tick that the penalty is worked out
    // from.
    this.applyNonAggressionPactDevastation(parties.actor, parties.target);
    this.removeNonAggressionPact(parties.actor, parties.target);
  }

  /** A pact that exists already starts afresh. */
  addNonAggressionPact(
    this: DiplomacyProcessor,
    a: Country | undefined,
    b: Country | undefined,
    isSilent = false,
  ): void {
    // An alliance is not refused here; `canMakePact` does that when the offer is made.
    if (!a || !b || a === b || areEnemies(a, b)) return;
    const game = this.gameProcessor;
    a.nonAggressionPactMap.set(b.id, game.gameTickCounter);
    b.nonAggressionPactMap.set(a.id, game.gameTickCounter);
    game.events.emit('onAddNonAggressionPact', { countryResponding: a, countryProposing: b, isSilent });
  }

  removeNonAggressionPact(
    this: DiplomacyProcessor,
    a: Country | undefined,
    b: Country | undefined,
    isSilent = false,
  ): void {
    // A pact known to only one side is enough to go on, and both entries are then deleted. With no
    // pact at all, no event goes out.
    if (!a || !b || !(a.isNonAggressionPactWith(b) || b.isNonAggressionPactWith(a))) return;
    a.nonAggressionPactMap.delete(b.id);
    b.nonAggressionPactMap.delete(a.id);
    this.gameProcessor.events.emit('onRemoveNonAggressionPact', { country1: a, country2: b, isSilent });
  }

  applyNonAggressionPactDevastation(this: DiplomacyProcessor, country: Country, other: Country): void {
    const startTick = country.nonAggressionPactMap.get(other.id);
    // Compared with undefined because tick 0 is a valid start. A pact begun at tick 300 and broken
    // at tick 1000 is judged by an age of 700, and only `country` suffers.
    if (startTick === undefined) return;
    devastateCountry(country, getNonAggressionPactDevastationPenalty(this.gameProcessor.gameTickCounter - startTick));
  }
}
