// The words in which the scripted events are written. Countries go by their name keys.

import { ideologies } from '@/simulation/kinds';
import type {
  EventCondition,
  EventConditionType,
  EventDefinition,
  EventEffect,
  EventEffectType,
} from '@/simulation/scenario/MapConfiguration';
import { idOf } from '../countryTables';

/** The key of its label, how much computer players favour it, and what comes of it. */
type Choice = [id: string, aiWeight: number, ...effects: EventEffect[]];

const CONQUEST = 0;

/** A question to one country. Left unanswered, it takes its first choice. Without conditions it waits for `fire`. */
export function decision(name: string, key: string, conditions: EventCondition[], choices: Choice[]): EventDefinition {
  return {
    ...event(name, conditions),
    targetCountryId: idOf(key),
    choices: choices.map(([id, aiWeight, ...effects]) => ({
      labelKey: `event_${name}_choice_${id}`,
      aiWeight,
      effects,
    })),
  };
}

/** Told to the whole world. */
export function news(name: string, conditions: EventCondition[] = [], effects: EventEffect[] = []): EventDefinition {
  return { ...event(name, conditions), broadcast: true, effects };
}

/** Told to one country. */
export function report(
  name: string,
  key: string,
  conditions: EventCondition[] = [],
  effects: EventEffect[] = [],
): EventDefinition {
  return { ...event(name, conditions), targetCountryId: idOf(key), effects };
}

function event(name: string, conditions: EventCondition[]): EventDefinition {
  return {
    name,
    titleKey: `event_${name}_title`,
    descriptionKey: `event_${name}_desc`,
    conditions,
    triggeredOnly: conditions.length === 0,
  };
}

function between<Type extends EventConditionType | EventEffectType>(type: Type) {
  return (key: string, targetKey: string) => ({ type, countryId: idOf(key), targetCountryId: idOf(targetKey) });
}

export function from(year: number, month: number, day: number): EventCondition {
  return { type: 'dateAtLeast', date: { year, month, day } };
}

export function exists(key: string): EventCondition {
  return { type: 'countryExists', countryId: idOf(key) };
}

export function isFascist(key: string): EventCondition {
  return { type: 'countryHasIdeology', countryId: idOf(key), ideology: ideologies.Fascist };
}

export function owns(key: string, provinceId: number): EventCondition {
  return { type: 'countryOwnsProvince', countryId: idOf(key), provinceId };
}

export function happened(variableName: string): EventCondition {
  return { type: 'checkVariable', variableName, operator: 'isSet' };
}

export const atWar = between('countryIsAtWarWith');
/** Also false when either country is gone. */
export const atPeace = between('countryIsNotAtWarWith');

export const ally = between('formAlliance');
export const annex = between('annexCountry');
export const absorb = between('annexCountryWithCoresAndMilitary');
export const embargo = between('addEmbargo');
export const guarantee = between('addGuarantee');
export const abandon = between('removeGuarantee');
export const makePuppet = between('makePuppet');
export const signPact = between('addNonAggressionPact');

/**
 * What a puppet conquers goes to its master, unless it belongs to an ally of the puppet itself. A computer player hands
 * an ally's land back, and each province that it gives away devastates all of its own.
 */
export function allyWithBritain(key: string): EventEffect[] {
  return ['uk', 'british_raj', 'egypt'].map((member) => ally(key, member));
}

export function fire(eventName: string): EventEffect {
  return { type: 'triggerEvent', eventName };
}

export function remember(variableName: string): EventEffect {
  return { type: 'setVariable', variableName };
}

export function justifyWar(key: string, targetKey: string): EventEffect {
  return { ...between('addCasusBelli')(key, targetKey), casusBelliIndex: CONQUEST };
}

/** War at once, without the penalty for a war that has no justification. */
export function attack(key: string, ...targetKeys: string[]): EventEffect[] {
  return targetKeys.flatMap((targetKey) => [justifyWar(key, targetKey), between('declareWar')(key, targetKey)]);
}

/** A player gets the justification; a computer player also masses its troops and strikes when ready. */
export function threaten(key: string, targetKey: string): EventEffect[] {
  return [justifyWar(key, targetKey), between('setNextInvasionTarget')(key, targetKey)];
}

export function occupy(key: string, provinceIds: number[]): EventEffect {
  return { type: 'gainProvinces', countryId: idOf(key), provinceIds };
}

export function incorporate(key: string, provinceIds: number[]): EventEffect {
  return { type: 'gainProvincesAndCores', countryId: idOf(key), provinceIds };
}

export function grant(key: string, resource: string, amount: number): EventEffect {
  return { type: 'addResources', countryId: idOf(key), resource, amount };
}

export function build(key: string, buildingType: string, level: number, provinceId: number): EventEffect {
  return { type: 'addBuilding', countryId: idOf(key), buildingType, level, provinceId };
}

export function raiseTroops(key: string, unitCount: number): EventEffect {
  return { type: 'addUnits', countryId: idOf(key), unitCount };
}

export function setAggressiveness(key: string, amount: number): EventEffect {
  return { type: 'setAiAggressiveness', countryId: idOf(key), amount };
}

/**
 * A computer player that is outnumbered offers peace to each new enemy at once, and every such offer devastates its
 * own land. This much aggressiveness keeps it from asking; more would send it to war with distant neutrals.
 */
export function fightToTheEnd(key: string): EventEffect {
  return setAggressiveness(key, 1);
}

export function devastate(key: string, amount: number): EventEffect {
  return { type: 'addDevastationToCountry', countryId: idOf(key), amount };
}
