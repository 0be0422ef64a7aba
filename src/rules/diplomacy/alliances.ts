/*
 * Offers, forms and breaks alliances, and marks what must be worked out again when one changes. An
 * offer only goes out through `makeOffer`; the alliance itself is made by `addNewAlliance`. Both
 * countries hold the other in their `countriesAlliedWithSet`, and the two sets are changed
 * together, before units are moved or ranges and visibility are marked.
 */
import { gameConfig } from '@/simulation/config/gameConfig';
import type { Country } from '@/simulation/countries/Country';
import { SILENTLY } from '@/simulation/events';
import type { GameProcessor } from '@/simulation/GameProcessor';
import { type ActionOf, actionTypes } from '@/simulation/orders/actions';
import { devastateCountry } from '../devastation';
import type { DiplomacyProcessor } from './DiplomacyProcessor';
import { areEnemies, findSovereignParties } from './parties';

/** A master and his puppet stay allies for as long as their bond lasts. */
export function canEndAlliance(country: Country, ally: Country): boolean {
  // The bond is tested in both directions, since either of the two may be the puppet.
  return country.isAlliedWith(ally) && !country.isPuppetOf(ally) && !ally.isPuppetOf(country);
}

/** Allies share their land, their supply, their bases and what they see. */
export class Alliances {
  processOfferAlliance(this: DiplomacyProcessor, action: ActionOf<'OFFER_ALLIANCE'>): void {
    const parties = findSovereignParties(this.gameProcessor, action);
    if (!parties || parties.actor.isAlliedWith(parties.target)) return;
    this.makeOffer(actionTypes.OFFER_ALLIANCE, parties);
  }

  processExitAlliance(this: DiplomacyProcessor, action: ActionOf<'EXIT_ALLIANCE'>): void {
    const parties = findSovereignParties(this.gameProcessor, action);
    // Checked before the devastation, so a refused order costs nothing. Only the country that
    // leaves pays.
    if (!parties || !canEndAlliance(parties.actor, parties.target)) return;
    devastateCountry(parties.actor, gameConfig.breakAllianceDevastationPenalty);
    this.removeAlliance(parties.actor, parties.target);
  }

  addNewAlliance(this: DiplomacyProcessor, a: Country | undefined, b: Country | undefined, isSilent = false): void {
    // Enemies are refused here too, whatever was checked when the offer was made.
    if (!a || !b || areEnemies(a, b)) return;
    const game = this.gameProcessor;
    a.countriesAlliedWithSet.add(b);
    b.countriesAlliedWithSet.add(a);
    this.recordDiplomaticEvent(a, b.id, 'allianceFormed');
    this.recordDiplomaticEvent(b, a.id, 'allianceFormed');
    // An alliance replaces guarantees in either direction and ends an embargo. Both go silently,
    // while `isSilent` applies to the alliance event alone: the history is written either way.
    this.removeGuaranteesBetween(a, b, SILENTLY);
    this.removeEmbargo(a, b, SILENTLY);
    markRanges(game, [b, a]);
    markVisibility(game, [b, a]);
    game.resourcesProcessor.markSupplyGraphDirty();
    game.events.emit('onAddAlliance', { countryResponding: a, countryProposing: b, isSilent });
  }

  removeAlliance(this: DiplomacyProcessor, leaver: Country, other: Country, isSilent = false): void {
    const game = this.gameProcessor;
    leaver.countriesAlliedWithSet.delete(other);
    other.countriesAlliedWithSet.delete(leaver);
    // Only the country that was left remembers the break, and a silent removal leaves no memory at
    // all.
    if (!isSilent) this.recordDiplomaticEvent(other, leaver.id, 'allianceBroken');
    markRanges(game, [leaver, other]);
    // Former allies may no longer stand on each other's land. Between countries at war the units
    // stay where they are.
    if (!leaver.isAtWarWith(other)) {
      game.exileUnitsFromTerritory(leaver, other);
      game.exileUnitsFromTerritory(other, leaver);
    }
    markVisibility(game, [leaver, other]);
    game.events.emit('onRemoveAlliance', { country1: leaver, country2: other, isSilent });
    game.resourcesProcessor.markSupplyGraphDirty();
  }
}

function markRanges(game: GameProcessor, countries: Country[]): void {
  for (const country of countries) {
    game.markCountryForAircraftRangeRecalculation(country);
    game.markCountryForNavalRangeRecalculation(country);
  }
}

function markVisibility(game: GameProcessor, countries: Country[]): void {
  // Each province of either country is marked for both viewers: with 3 and 2 provinces, that makes
  // 10 marks.
  for (const province of countries.flatMap((country) => [...country.provinceSet])) {
    for (const viewer of countries) game.markProvinceForVisibilityRecalculation(province, viewer);
  }
}
