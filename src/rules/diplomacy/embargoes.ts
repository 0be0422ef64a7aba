import type { Country } from '@/simulation/countries/Country';
import { SILENTLY } from '@/simulation/events';
import type { GameProcessor } from '@/simulation/GameProcessor';
import { type ActionOf, actionTypes } from '@/simulation/orders/actions';
import type { DiplomacyProcessor } from './DiplomacyProcessor';
import { findSovereignParties } from './parties';

/**
 * An embargo stops trade both ways, and spreads along puppet links. It cannot spread for ever,
 * even round a ring of puppets, because only a call that changes a pair goes on to others.
 */
export class Embargoes {
  processDeclareEmbargo(this: DiplomacyProcessor, action: ActionOf<'DECLARE_EMBARGO'>): void {
    const parties = findSovereignParties(this.gameProcessor, action);
    if (!parties) return;
    const { actor, target } = parties;
    if (actor.isPuppetMasterOf(target)) return;
    if (this.canPerformDiplomaticAction(actor, actionTypes.DECLARE_EMBARGO, target)) this.addNewEmbargo(actor, target);
  }

  processOfferEndEmbargo(this: DiplomacyProcessor, action: ActionOf<'OFFER_END_EMBARGO'>): void {
    const parties = findSovereignParties(this.gameProcessor, action);
    if (!parties || parties.actor.isAtWarWith(parties.target)) return;
    this.makeOffer(actionTypes.OFFER_END_EMBARGO, parties);
  }

  /** The declarer's puppets follow it, and the other side's master answers in kind. */
  addNewEmbargo(this: DiplomacyProcessor, country: Country, other: Country, isSilent = false): void {
    if (country === other || country.isCapitulated || other.isCapitulated) return;
    if (country.countriesEmbargoingSet.has(other)) return;
    country.countriesEmbargoingSet.add(other);
    other.countriesEmbargoingSet.add(country);
    updateMarketAccess(this.gameProcessor, country, other);
    this.gameProcessor.events.emit('onAddEmbargo', { country, otherCountry: other, isSilent });

    for (const puppet of country.puppetCountriesSet) this.addNewEmbargo(puppet, other, SILENTLY);
    if (other.puppetMasterCountry) this.addNewEmbargo(other.puppetMasterCountry, country, SILENTLY);
  }

  /** The puppets of both sides follow, unless they are at war with the other side. */
  removeEmbargo(this: DiplomacyProcessor, country: Country, other: Country, isSilent = false): void {
    if (!country.countriesEmbargoingSet.has(other)) return;
    country.countriesEmbargoingSet.delete(other);
    other.countriesEmbargoingSet.delete(country);
    updateMarketAccess(this.gameProcessor, country, other);
    this.gameProcessor.events.emit('onRemoveEmbargo', { country, otherCountry: other, isSilent });

    for (const puppet of country.puppetCountriesSet) {
      if (!puppet.isAtWarWith(other)) this.removeEmbargo(puppet, other, SILENTLY);
    }
    for (const puppet of other.puppetCountriesSet) {
      if (!puppet.isAtWarWith(country)) this.removeEmbargo(country, puppet, SILENTLY);
    }
  }
}

function updateMarketAccess(game: GameProcessor, ...countries: Country[]): void {
  for (const country of countries) game.resourcesProcessor.calculateCountryMarketAccess(country);
}
