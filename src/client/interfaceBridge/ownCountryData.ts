/*
 * Keeps the interface store's record of the player's country in step with the simulation.
 * setOwnCountry writes the whole record, after which updateOwnCountryDataForUi refreshes the
 * figures and event handlers refresh the diplomatic lists and cooldowns. The nations that can be
 * formed or released are costlier to list, so events just set areFormableNationsStale, and the
 * next update of the figures rebuilds them. The full record has to be in the store before the
 * figures are updated, because they are compared with it.
 */
import { markRaw } from 'vue';
import type { OwnCountryUiUpdate } from '@/app/snapshots/CountryUiData';
import type { Country } from '@/simulation/countries/Country';
import { countUnits } from '@/simulation/countries/countryStats';
import { sumOf } from '@/simulation/foundations/collections';
import { arraysEqual, deepEqualsJsonValue, idsOf } from '@/simulation/foundations/values';
import { unitCategories } from '@/simulation/kinds';
import { watchWorld } from '../game/watchWorld';
import { readEconomy } from './countryRecords';
import { listFormableNations, showSameNations } from './formableNations';
import type { UiController } from './UiController';

/**
 * Takes a snapshot for one update. modResources and ideologyReform are shallow copies, so that
 * later changes in the simulation do not reach into the store. markRaw returns the simulation's
 * own object and keeps Vue from wrapping it in a reactive proxy, so changes within it trigger no
 * redraw.
 */
function readOwnFigures(country: Country): OwnCountryUiUpdate {
  const puppets = [...country.puppetCountriesSet];
  return {
    ...readEconomy(country),
    grossIncome: country.grossIncome,
    loanInterestRate: country.loanInterestRate,
    marketAccess: country.marketAccess,
    simpleGainableResources: markRaw(country.simpleGainableResources),
    modResources: { ...country.modResources },
    unitCount: country.unitSet.size,
    landUnitCount: countUnits(country, unitCategories.LAND),
    worldTension: country.gameProcessor.globalAi.worldTension,
    ideologyReform: country.ideologyReform && { ...country.ideologyReform },
    mobilisationSpeedIndex: country.mobilisationSpeedIndex,
    mobilisationProductionModifier: country.mobilisationProductionModifier,
    recruitablePopulation: country.recruitablePopulation,
    weightedBasePopulation: country.weightedBasePopulation,
    goodsExportAmount: country.goodsExternalConsumption,
    provinceCount: country.provinceSet.size,
    puppetProvinceCount: sumOf(puppets, (puppet) => puppet.provinceSet.size),
    puppetCountryIdList: idsOf(puppets),
  };
}

/** The store's copy of the own country: its figures, its relations and the nations that it could become. */
export class OwnCountryRecords {
  /**
   * The order counts. The full record goes in first, as the update after it reads that record, and
   * the stale mark is set before the update so that the nation lists are rebuilt in the same call.
   * With null nothing happens, and the store keeps what it had.
   */
  setOwnCountry(this: UiController, country: Country | null): void {
    if (!country) return;
    this.game.$store.commit('ownCountryData', this.getFullCountryUiData(country));
    this.areFormableNationsStale = true;
    this.updateOwnCountryDataForUi();
    this.updateCountryWarAllianceLists(country);
    this.updateDiplomaticCooldowns(country);
  }

  updateDiplomaticCooldowns(this: UiController, country: Country): void {
    if (country.id !== this.game.ownCountryId) return;
    // A new Map each time: the store does not share the simulation's map, and its readers see a
    // changed reference.
    this.game.$store.commit('ownlastDiplomaticActionTimes', new Map(country.lastDiplomaticActionTimes));
  }

  updateOwnCountryDataForUi(this: UiController): void {
    const { ownCountry, $store } = this.game;
    if (!ownCountry) return;
    const figures: Partial<OwnCountryUiUpdate> = readOwnFigures(ownCountry);
    // A fresh copy of the same content would redraw its readers in every frame.
    const shown = $store.state.ownCountryData;
    // A deleted key is absent from the commit, which is why the figures are typed as Partial. The
    // plain numbers need no such check, because an equal number does not count as a change for
    // Vue.
    if (deepEqualsJsonValue(figures.modResources, shown.modResources)) delete figures.modResources;
    if (arraysEqual(figures.puppetCountryIdList, shown.puppetCountryIdList)) delete figures.puppetCountryIdList;
    $store.commit('updateOwnCountryData', figures);
    if (this.areFormableNationsStale) this.updateFormableNationsStore();
  }

  /** Does nothing unless one of the two is the own country. */
  updateCountryWarAllianceLists(this: UiController, first: Country, second?: Country): void {
    const { ownCountryId, gameProcessor, $store } = this.game;
    if (first.id !== ownCountryId && second?.id !== ownCountryId) return;
    // The lists are read anew and in full, whichever treaty changed, so a missed or repeated event
    // is made good by the next call. If the own country is no longer in COUNTRIES, the store keeps
    // its last lists.
    const own = gameProcessor.COUNTRIES.get(ownCountryId);
    if (!own) return;
    $store.commit('countriesAlliedWithIdList', idsOf(own.countriesAlliedWithSet));
    $store.commit('countriesNonAggressionPactWithIdList', [...own.nonAggressionPactMap.keys()]);
    $store.commit('countriesAtWarWithIdList', idsOf(own.countriesAtWarWithSet));
    $store.commit('countriesGuaranteeingIdList', idsOf(own.countriesGuaranteeingSet));
    $store.commit('countriesEmbargoingIdList', idsOf(own.countriesEmbargoingSet));
    $store.commit('countriesSendingVolunteersToIdList', [...own.volunteersSentMap.keys()]);
    $store.commit('countriesReceivingVolunteersFromIdList', [...own.volunteersReceivedMap.keys()]);
    $store.commit('puppetMasterCountryId', own.puppetMasterCountry?.id ?? null);
    $store.commit('puppetCountryIdList', idsOf(own.puppetCountriesSet));
  }

  /**
   * Without an own country the mark stays set, so the work is done once there is one. Each list is
   * committed separately and just when its nations differ, which spares its readers a needless
   * redraw.
   */
  updateFormableNationsStore(this: UiController): void {
    const { ownCountry, $store } = this.game;
    if (!ownCountry) return;
    this.areFormableNationsStale = false;
    const { formable, releasable } = listFormableNations(ownCountry, this.strings);
    if (!showSameNations(formable, $store.state.availableFormableNations))
      $store.commit('availableFormableNations', formable);
    if (!showSameNations(releasable, $store.state.availableReleasableNations)) {
      $store.commit('availableReleasableNations', releasable);
    }
  }

  followOwnCountry(this: UiController): void {
    const events = watchWorld(this.game.gameProcessor);
    // The order of the two countries does not matter, since either may be the own one; the
    // handlers below pass them as their events name them.
    const lists = (first: Country, second: Country) => this.updateCountryWarAllianceLists(first, second);
    // Both give the country another name, and perhaps another flag.
    for (const name of ['onCountryFormed', 'onCountryIdeologyChanged'] as const) {
      events.on(name, ({ country }) => {
        if (country === this.game.ownCountry) this.setOwnCountry(country);
      });
    }
    events.on('onDiplomaticActionPerformed', ({ country }) => this.updateDiplomaticCooldowns(country));
    // The fall of a country ends the cooldowns towards it, and its return renews guarantees, without a word of either.
    for (const name of ['onDestroyCountry', 'onCountryRestored'] as const) {
      // Runs for the fall or return of any country, not just the own one, because the own
      // country's relations with it may have changed.
      events.on(name, () => {
        const { ownCountry } = this.game;
        if (!ownCountry) return;
        this.updateCountryWarAllianceLists(ownCountry);
        this.updateDiplomaticCooldowns(ownCountry);
      });
    }
    events.on('onAddWar', (war) => lists(war.attackingCountry, war.defendingCountry));
    events.on('onRemoveWar', (war) => lists(war.attackingCountry, war.defendingCountry));
    for (const name of ['onAddAlliance', 'onAddNonAggressionPact'] as const) {
      events.on(name, (treaty) => lists(treaty.countryResponding, treaty.countryProposing));
    }
    for (const name of ['onRemoveAlliance', 'onRemoveNonAggressionPact', 'onSignPeace'] as const) {
      events.on(name, (treaty) => lists(treaty.country1, treaty.country2));
    }
    for (const name of ['onAddGuarantee', 'onRemoveGuarantee', 'onAddEmbargo', 'onRemoveEmbargo'] as const) {
      events.on(name, (treaty) => lists(treaty.country, treaty.otherCountry));
    }
    for (const name of ['onVolunteerAgreementAdded', 'onVolunteerAgreementRemoved'] as const) {
      events.on(name, (agreement) => lists(agreement.senderCountry, agreement.receiverCountry));
    }
    for (const name of ['onAddPuppet', 'onRemovePuppet', 'onFormablePuppetEstablished'] as const) {
      events.on(name, (bond) => lists(bond.masterCountry, bond.puppetCountry));
    }
  }

  /** An annexation moves provinces by the hundred, so the lists are only marked here and made with the next frame. */
  followFormableNations(this: UiController): void {
    const events = watchWorld(this.game.gameProcessor);
    const markStale = () => {
      this.areFormableNationsStale = true;
    };
    // Without an own country, a null party matches too. That does no harm: the mark waits until
    // there is a country to list nations for.
    const markStaleIfOwn = (...countries: (Country | null)[]) => {
      if (countries.includes(this.game.ownCountry)) markStale();
    };
    // These two mark the lists whichever country is concerned, unlike the handlers below, which
    // first check that the own country takes part.
    events.on('onCountryFormed', markStale);
    events.on('onFormablePuppetEstablished', markStale);
    events.on('onProvinceChangeOwnership', (change) => markStaleIfOwn(change.previousCountry, change.newCountry));
    events.on('onRemovePuppet', ({ puppetCountry }) => markStaleIfOwn(puppetCountry));
  }
}
