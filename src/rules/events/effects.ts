// What an event can do to the world, one row for each type of effect. An effect that cannot be done does nothing.
import type { Country } from '@/simulation/countries/Country';
import type { GameProcessor } from '@/simulation/GameProcessor';
import type { EventEffect, EventEffectType } from '@/simulation/scenario/MapConfiguration';
import * as diplomacy from './diplomaticEffects';
import * as domestic from './domesticEffects';
import type { GameEventProcessor } from './GameEventProcessor';
import { resolveEventCountry } from './references';
import * as territory from './territorialEffects';

/**
 * Each field an effect can carry besides its type. Field lists are checked against it, so a
 * misspelt name in a row does not compile.
 */
export type EffectField = Exclude<keyof EventEffect, 'type'>;

/**
 * A row reports nothing back, so the caller cannot tell an effect that did something from one that
 * was skipped.
 */
export interface EffectRow {
  /** What an author fills in. */
  fields: readonly EffectField[];
  apply(game: GameProcessor, events: GameEventProcessor, effect: EventEffect): void;
}

// Countries are looked up effect by effect: the one before may have wiped one off the map.

function onCountry(
  apply: (game: GameProcessor, country: Country, effect: EventEffect) => void,
  ...fields: EffectField[]
): EffectRow {
  // countryId goes first in the list, so a row made here names its extra fields and nothing else.
  return {
    fields: ['countryId', ...fields],
    apply(game, _events, effect) {
      const country = resolveEventCountry(game, effect.countryId);
      // With a former map of 900 to 12, the reference 900 finds country 12, while 12 itself finds
      // nothing and the effect is skipped.
      if (country) apply(game, country, effect);
    },
  };
}

/**
 * Built on onCountry, so both countries pass the same lookup. The handler does not receive the
 * effect; a row whose handler needs a further field, such as casusBelliIndex, has to use onCountry
 * and gets the raw target id.
 */
function onPair(apply: (game: GameProcessor, country: Country, target: Country) => void): EffectRow {
  return onCountry((game, country, { targetCountryId }) => {
    const target = resolveEventCountry(game, targetCountryId);
    // Compares the countries found, not the ids written: two different formed ids can lead to one
    // country, which must not annex or fight itself.
    if (target && target !== country) apply(game, country, target);
  }, 'targetCountryId');
}

/**
 * The Record type demands a row for each effect type. The keys also serve isEffectType as the list
 * of known types, so a new row is at once accepted by readEvent.
 */
export const EFFECTS: Record<EventEffectType, EffectRow> = {
  addCasusBelli: onCountry(diplomacy.addCasusBelli, 'targetCountryId', 'casusBelliIndex'),
  resetRelationsWithCountry: onPair(diplomacy.resetRelations),
  setNextInvasionTarget: onPair(diplomacy.setInvasionTarget),
  setVariable: {
    fields: ['variableName', 'value'],
    // The default true stands in for a missing value alone; null, false and 0 are stored as they
    // are. Without a name nothing is stored.
    apply: (_game, events, { variableName, value = true }) => variableName && events.variables.set(variableName, value),
  },
  triggerEvent: { fields: ['eventName'], apply: (_game, events, { eventName }) => events.fireEventByName(eventName) },
  annexCountry: onPair(territory.annex),
  annexCountryWithCores: onPair(territory.annexWithCores),
  annexCountryWithCoresAndMilitary: onPair(territory.annexWithCoresAndMilitary),
  makePuppet: onPair(diplomacy.makePuppet),
  transferPuppet: onPair(diplomacy.transferPuppet),
  releasePuppet: onCountry(diplomacy.releasePuppet),
  removeAlliance: onPair(diplomacy.removeAlliance),
  removeGuarantee: onPair(diplomacy.removeGuarantee),
  addGuarantee: onPair(diplomacy.addGuarantee),
  addDevastationToCountry: onCountry(domestic.addDevastation, 'amount'),
  removeDevastationFromCountry: onCountry(domestic.removeDevastation, 'amount'),
  setAiAggressiveness: onCountry(domestic.setAggressiveness, 'amount'),
  startCivilWar: onCountry(domestic.startCivilWar, 'ideology', 'supportPercentage', 'displayName', 'flagData'),
  startCustomCivilWar: onCountry(domestic.startCustomCivilWar, 'rebelCountryId', 'ideology', 'supportPercentage'),
  gainProvincesAndCores: {
    fields: ['countryId', 'provinceIds'],
    // Not built with onCountry, because that skips a capitulated country, and this effect has to
    // reach one in order to restore it.
    apply: (game, _events, effect) => territory.gainProvinces(game, effect, { asCores: true }),
  },
  gainProvinces: {
    fields: ['countryId', 'provinceIds'],
    apply: (game, _events, effect) => territory.gainProvinces(game, effect, { asCores: false }),
  },
  declareWar: onPair(diplomacy.declareWar),
  makePeace: onPair(diplomacy.makePeace),
  changeIdeology: onCountry(domestic.changeIdeology, 'ideology', 'flagData'),
  addResources: onCountry(domestic.addResources, 'resource', 'amount'),
  addBuilding: onCountry(domestic.addBuilding, 'buildingType', 'level', 'provinceId'),
  addUnits: onCountry(domestic.addUnits, 'unitCount'),
  formAlliance: onPair(diplomacy.formAlliance),
  addNonAggressionPact: onPair(diplomacy.addNonAggressionPact),
  addEmbargo: onPair((game, country, target) => game.diplomacyProcessor.addNewEmbargo(country, target)),
  removeEmbargo: onPair(diplomacy.removeEmbargo),
};

export function isEffectType(type: unknown): type is EventEffectType {
  // Own keys alone count. With the in operator, inherited names such as "toString" would pass as
  // effect types.
  return typeof type === 'string' && Object.hasOwn(EFFECTS, type);
}
