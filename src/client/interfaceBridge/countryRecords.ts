/*
 * Turns live countries into the plain records that the screens show. A short record holds
 * identity, name and flag; the full one merges it with the economy, the relation lists and the
 * standing towards the player's own country. Countries inside the relation lists are given as
 * short records, which keeps two allies from unfolding each other without end. The methods take
 * the `UiController` as their `this` and reach the game, the strings and one another through it.
 */
import { markRaw } from 'vue';
import { percentBuilt } from '@/app/formatting/percentBuilt';
import type {
  CasusBelliProgress,
  CountryEconomyData,
  CountryRelationLists,
  CountryUiData,
  FullCountryUiData,
  RelationToOwnCountry,
} from '@/app/snapshots/CountryUiData';
import { gameConfig } from '@/simulation/config/gameConfig';
import type { Country } from '@/simulation/countries/Country';
import { getLocalizedCountryName } from '@/simulation/countries/countryNaming';
import type { CasusBelli } from '@/simulation/countries/holdings';
import { findByIds } from '@/simulation/foundations/values';
import { getNonCoreProductionMod } from '@/simulation/provinces/buildings';
import { includeDebugStats } from './debugStats';
import type { UiController } from './UiController';

/** The two tables are the country's own, not copies: the screens read them and never observe them. */
export function readEconomy(country: Country): CountryEconomyData {
  // The share of output that non-core provinces keep. A share of 0.63 becomes a penalty of 100 *
  // (1 - 0.63), rounded to 37 percent.
  const keptInNonCores = getNonCoreProductionMod(country, false);
  // `markRaw` marks the country's own object and returns that same object, so Vue does not wrap it
  // in a proxy. An older record therefore shows later changes to its loans, while its numbers stay
  // as they were when read.
  return {
    ideology: country.ideology,
    unitAttackModifiers: markRaw(country.unitAttackModifiers),
    loans: markRaw(country.loans),
    money: country.money,
    netIncome: country.netIncome,
    construction: country.construction,
    supplies: country.supplies,
    manpower: country.manpower,
    nuclearFuel: country.nuclearFuel,
    maxLoanCount: country.maxLoanCount,
    effectiveNonCorePenaltyPercent: Math.round(100 * (1 - keptInNonCores)),
  };
}

/** The records in which the screens see countries. */
export class CountryRecords {
  localizedCountryName(this: UiController, country: Country): string {
    return getLocalizedCountryName(country, this.strings);
  }

  /**
   * The flag is copied one level deep, so a field later changed on the country's flag does not
   * alter a record already handed out.
   */
  getCountryUiData(this: UiController, country: Country): CountryUiData {
    return {
      id: country.id,
      name: this.localizedCountryName(country),
      playerName: this.game.getPlayerNameForCountry(country.id),
      landColor: country.landColor,
      flagData: { ...country.flagData },
    };
  }

  /**
   * Later spreads win over earlier ones where keys coincide. With `aiDebug` off, the last spread
   * gets a falsy value and adds nothing.
   */
  getFullCountryUiData(this: UiController, country: Country): FullCountryUiData {
    return {
      ...this.getCountryUiData(country),
      aiName: country.aiName,
      isHuman: country.isHuman,
      ...readEconomy(country),
      ...this.getRelationLists(country),
      ...this.getRelationToOwnCountry(country),
      ...(gameConfig.aiDebug && includeDebugStats(country, this.strings)),
    };
  }

  /**
   * Relations kept as sets hold the countries themselves and go through `records`; those kept as
   * maps are keyed by country id and have to be looked up first.
   */
  getRelationLists(this: UiController, country: Country): CountryRelationLists {
    const records = (countries: Iterable<Country>) => Array.from(countries, (other) => this.getCountryUiData(other));
    // Leaves the overlord and the puppets out of the allies, because they are told separately
    // under `puppetMaster` and `puppetCountries`.
    const isEqual = (ally: Country) => !country.isPuppetOf(ally) && !country.isPuppetMasterOf(ally);
    return {
      countriesAlliedWith: records([...country.countriesAlliedWithSet].filter(isEqual)),
      countriesNonAggressionPactWith: recordsOfLiving(this, country.nonAggressionPactMap.keys()),
      countriesAtWarWith: records(country.countriesAtWarWithSet),
      countriesGuaranteeing: records(country.countriesGuaranteeingSet),
      countriesEmbargoing: records(country.countriesEmbargoingSet),
      countriesGuaranteeingThisCountry: records(country.countriesGuaranteeingThisCountrySet),
      countriesWithCasusBelliAgainst: this.getCountriesWithCasusBelliAgainst(country),
      countriesSendingVolunteersTo: this.getVisibleVolunteersSent(country),
      countriesReceivingVolunteersFrom: this.getVisibleVolunteersReceived(country),
      puppetMaster: country.puppetMasterCountry && this.getCountryUiData(country.puppetMasterCountry),
      puppetCountries: records(country.puppetCountriesSet),
    };
  }

  /** Those against which the country holds one. */
  getCountriesWithCasusBelliAgainst(this: UiController, country: Country): CountryUiData[] {
    return recordsOfLiving(this, country.casusBelliMap.keys());
  }

  getVisibleVolunteersSent(this: UiController, country: Country): CountryUiData[] {
    return knownPartners(this, country, country.volunteersSentMap.keys());
  }

  getVisibleVolunteersReceived(this: UiController, country: Country): CountryUiData[] {
    return knownPartners(this, country, country.volunteersReceivedMap.keys());
  }

  getRelationToOwnCountry(this: UiController, country: Country): RelationToOwnCountry {
    const { ownCountry, gameProcessor } = this.game;
    // Null both when there is no own country and when the record is the own country's: it has no
    // pact, war or peace with itself.
    const own = ownCountry === country ? null : ownCountry;
    // The start ticks use `??`, so a pact or war that began at tick 0 keeps its 0 and does not
    // turn into null.
    return {
      nonAggressionPactStartTick: own?.nonAggressionPactMap.get(country.id) ?? null,
      warStartTick: this.getWarStartTickWithOwnCountry(country),
      peaceSignedTick: own && gameProcessor.diplomacyProcessor.getPeaceSignedTick(own, country),
      availableCasusBelli: gameProcessor.buildProcessor.getAvailableCasusBelliForCountry(own, country),
      casusBelliInProgress: this.getCasusBelliInProgressAgainst(country),
      completedCasusBelli: this.getCompletedCasusBelliAgainst(country),
    };
  }

  getWarStartTickWithOwnCountry(this: UiController, country: Country): number | null {
    const { ownCountry, gameProcessor } = this.game;
    if (!ownCountry || ownCountry === country) return null;
    return gameProcessor.diplomacyProcessor.getWarBetween(ownCountry, country)?.warStartTick ?? null;
  }

  getCasusBelliInProgressAgainst(this: UiController, country: Country): CasusBelliProgress | null {
    // The values are spread into an array to be searched, and a missing own country gives an empty
    // one. If several entries aim at the same country, the first in the queue is the one shown.
    const queue = [...(this.game.ownCountry?.casusBelliQueue.values() ?? [])];
    const item = queue.find(({ targetCountryId }) => targetCountryId === country.id);
    if (!item) return null;
    const { casusBelliIndex, timeToBuild, totalTimeToBuild } = item;
    // Only numbers are passed on, so the screens do not hold the queue entry itself and see
    // progress only when a new record is read.
    return { casusBelliIndex, timeToBuild, totalTimeToBuild, progress: percentBuilt(item) };
  }

  /**
   * Gives an empty list when nothing is held, and otherwise a shallow copy of each, so that a
   * screen cannot change the fields of the country's own entries.
   */
  getCompletedCasusBelliAgainst(this: UiController, country: Country): CasusBelli[] {
    return (this.game.ownCountry?.casusBelliMap.get(country.id) ?? []).map((held) => ({ ...held }));
  }
}

function recordsOfLiving(ui: UiController, ids: Iterable<number>): CountryUiData[] {
  return findByIds(ui.game.gameProcessor.COUNTRIES, ids).map((country) => ui.getCountryUiData(country));
}

/** Only the two parties know of volunteers. */
function knownPartners(ui: UiController, country: Country, partnerIds: Iterable<number>): CountryUiData[] {
  // In the own country's record all its partners pass. In another country's record only the own
  // country can pass: if C sends to A and D and the player leads A, C's record names just A.
  const { ownCountryId } = ui.game;
  return recordsOfLiving(
    ui,
    [...partnerIds].filter((id) => country.id === ownCountryId || id === ownCountryId),
  );
}
