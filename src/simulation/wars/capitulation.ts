/*
 * Takes a fallen country out of play and can bring it back later. The methods run with the game
 * itself as `this`. `destroyCountry` first stores the ids of allies, enemies and guarantees on the
 * country, then ends its treaties, wars and units, frees its land and moves it from `COUNTRIES` to
 * `CAPITULATED_COUNTRIES`. `restoreCountry` reverses the move and rebuilds alliances, wars and
 * guarantees from those ids. Embargoes, pacts and puppet ties are not stored, so they stay ended.
 */
import type { Country } from '../countries/Country';
import { SILENTLY } from '../events';
import { findByIds, idsOf } from '../foundations/values';
import type { GameProcessor } from '../GameProcessor';

/** The fall of a country, and its return. */
export class Capitulation {
  destroyCountry(this: GameProcessor, country: Country): void {
    if (country.isCapitulated) return;
    this.checkCivilWarEnd(country);
    // Handing its last provinces to the civil war's winner may have finished it already.
    if (country.isCapitulated) return;

    // Read before the flag is cleared further down; the name at the end depends on it.
    const wasHuman = country._isHuman;
    // Set before the teardown, so a nested call for the same country returns at the top.
    country.isCapitulated = true;
    // Has to run before `endTreaties` and `disarm`, which end the very relations it copies.
    rememberRelations(country);
    endTreaties(this, country);
    for (const other of this.COUNTRIES) {
      if (other !== country) dropBusinessWith(other, country.id);
    }

    this.COUNTRIES.remove(country);
    this.CAPITULATED_COUNTRIES.set(country.id, country);
    // Land it still holds becomes unowned without an ownership event; the set itself stays filled
    // for the listeners below.
    for (const province of country.provinceSet) {
      if (province.ownerCountry === country) province.ownerCountry = null;
    }
    disarm(this, country);
    country.buildItemQueue.clear();
    country._isHuman = false;
    this.removeCountryAiActor(country);
    this.resourcesProcessor.markSupplyGraphDirty();

    // Listeners still find the provinces it held, to repaint them.
    this.events.emit('onDestroyCountry', country);
    country.provinceSet.clear();
    country.airportProvinceSet.clear();
    country.portProvinceSet.clear();
    if (wasHuman) country.name = country.aiName;
  }

  /** It returns with its old friends and enemies but without land, which the caller has to give it. */
  restoreCountry(this: GameProcessor, country: Country): void {
    this.CAPITULATED_COUNTRIES.delete(country.id);
    this.COUNTRIES.add(country);
    country.isCapitulated = false;
    resumeRelations(this, country);

    // Cleared only after `resumeRelations` has read them; the next fall fills them afresh.
    country.formerAllyIds.clear();
    country.formerWarEnemyIds.clear();
    country.formerGuaranteeingIds.clear();
    country.formerGuaranteedByIds.clear();
    country.formerRelationsTicker.clear();
    this.resourcesProcessor.markSupplyGraphDirty();
    this.events.emit('onCountryRestored', country);
  }
}

function rememberRelations(country: Country): void {
  country.formerAllyIds = new Set(idsOf(country.countriesAlliedWithSet));
  country.formerWarEnemyIds = new Set(idsOf(country.countriesAtWarWithSet));
  country.formerGuaranteeingIds = new Set(idsOf(country.countriesGuaranteeingSet));
  country.formerGuaranteedByIds = new Set(idsOf(country.countriesGuaranteeingThisCountrySet));
  country.formerRelationsTicker = new Map(country.countryRelationsTickerMap);
}

/** The fall of a country is news enough: its treaties end without any. */
function endTreaties(game: GameProcessor, country: Country): void {
  const diplomacy = game.diplomacyProcessor;
  const endGuarantee = (guarantor: Country, ward: Country) =>
    diplomacy.removeGuarantee({ countryTakingActionId: guarantor.id, targetCountryId: ward.id }, SILENTLY);

  // The loops over sets walk copies, because a removal may take entries out of the set being
  // walked.
  for (const ally of [...country.countriesAlliedWithSet]) diplomacy.removeAlliance(country, ally, SILENTLY);
  for (const ward of [...country.countriesGuaranteeingSet]) endGuarantee(country, ward);
  for (const guarantor of [...country.countriesGuaranteeingThisCountrySet]) endGuarantee(guarantor, country);
  for (const other of [...country.countriesEmbargoingSet]) diplomacy.removeEmbargo(country, other, SILENTLY);
  for (const partner of findByIds(game.COUNTRIES, country.nonAggressionPactMap.keys())) {
    diplomacy.removeNonAggressionPact(country, partner, SILENTLY);
  }
  if (country.puppetMasterCountry) diplomacy.removePuppet(country.puppetMasterCountry, country, SILENTLY);
  for (const puppet of [...country.puppetCountriesSet]) diplomacy.removePuppet(country, puppet, SILENTLY);
}

function dropBusinessWith(country: Country, fallenId: number): void {
  for (const [id, { countryTakingActionId, targetCountryId }] of country.diplomaticProposalsMap) {
    if (countryTakingActionId === fallenId || targetCountryId === fallenId) country.diplomaticProposalsMap.delete(id);
  }
  for (const [id, { targetCountryId }] of country.storyEventsMap) {
    if (targetCountryId === fallenId) country.storyEventsMap.delete(id);
  }
  for (const key of country.lastDiplomaticActionTimes.keys()) {
    // The underscore keeps ids apart: for 12, a key ending in `_12` goes and one ending in `_112`
    // stays.
    if (key.endsWith(`_${fallenId}`)) country.lastDiplomaticActionTimes.delete(key);
  }
}

function disarm(game: GameProcessor, country: Country): void {
  const diplomacy = game.diplomacyProcessor;
  // Wars go before units, and the volunteer agreements are looked at after both.
  for (const war of [...country.warMap.values()]) diplomacy.removeWar(war);
  for (const unit of [...country.unitSet]) game.destroyUnit(unit);
  diplomacy.checkVolunteerAgreementsAfterWarEnd(country);
  diplomacy.removeAllVolunteerSentAgreements(country);
}

function resumeRelations(game: GameProcessor, country: Country): void {
  const diplomacy = game.diplomacyProcessor;
  // A copy, since `restoreCountry` clears the stored map right afterwards and would empty the live
  // one with it.
  country.countryRelationsTickerMap = new Map(country.formerRelationsTicker);
  // Countries that have fallen in the meantime are not in `COUNTRIES`, so ties to them do not come
  // back.
  for (const ally of findByIds(game.COUNTRIES, country.formerAllyIds)) {
    diplomacy.addNewAlliance(country, ally, SILENTLY);
  }
  for (const enemy of findByIds(game.COUNTRIES, country.formerWarEnemyIds)) {
    // The former enemy becomes the attacker whichever side it was on before, and `isDefendingAlly`
    // keeps further allies from being called in.
    const sides = { attackingCountryId: enemy.id, defendingCountryId: country.id };
    diplomacy.addNewWar({ ...sides, isDefendingAlly: true, isCountryRestored: true }, false, false);
  }
  for (const ward of findByIds(game.COUNTRIES, country.formerGuaranteeingIds)) renewGuarantee(country, ward);
  for (const guarantor of findByIds(game.COUNTRIES, country.formerGuaranteedByIds)) renewGuarantee(guarantor, country);
}

function renewGuarantee(guarantor: Country, ward: Country): void {
  // The two sets describe one guarantee from its two ends, so they have to change together.
  guarantor.countriesGuaranteeingSet.add(ward);
  ward.countriesGuaranteeingThisCountrySet.add(guarantor);
}
