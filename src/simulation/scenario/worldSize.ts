// A small document can ask for a world that no machine can run. These limits refuse it before it is built.

import { contentLimits } from '../content/contentLimits';
import type { Country } from '../countries/Country';
import { countOf, sumOf } from '../utilFuncs/collections';
import type { EventDefinition, ScenarioCountry } from './MapConfiguration';
import { refuseAbove } from './readScenario';

/** Every living country keeps an opinion of every other, and a distance to it. */
const MAX_COUNTRIES_WITH_LAND = 500;
/** At the start, and once more from events. The built-in scenarios start with under 1,500. */
const MAX_UNITS = 20_000;
/** Each founds a country, which goes to war with all the earlier rebels. */
const MAX_SCRIPTED_CIVIL_WARS = 100;

export function checkCountriesSize(entries: ScenarioCountry[]): void {
  const landed = entries.filter(({ provincesIdList }) => provincesIdList?.length);
  refuseAbove(MAX_COUNTRIES_WITH_LAND, landed.length, 'countries with land');

  // A point of military industry raises one unit at most.
  const units = sumOf(
    landed,
    ({ startingLandUnits = 0, militaryIndustry = 0 }) => startingLandUnits + militaryIndustry,
  );
  refuseAbove(MAX_UNITS, Math.ceil(units), 'starting units and points of military industry');
}

/** Every member of one side fights a war of its own against every member of the other. */
export function checkWarSize(attacker: Country, defender: Country): void {
  if (attacker.isAtWarWith(defender)) return;
  const { diplomacyProcessor: diplomacy, WARS } = attacker.gameProcessor;
  const newWars = diplomacy.getWarSide(attacker).size * diplomacy.getWarSide(defender).size;
  refuseAbove(contentLimits.WARS_MAX, WARS.getCount() + newWars, 'wars with those of the puppets');
}

export function checkScriptSize(events: EventDefinition[]): void {
  const effects = events.flatMap((event) => [event, ...(event.choices ?? [])]).flatMap(({ effects = [] }) => effects);
  const units = sumOf(effects, ({ type, unitCount = 0 }) =>
    type === 'addUnits' && unitCount > 0 ? Math.min(Math.floor(unitCount), contentLimits.EVENT_ADD_UNITS_MAX) : 0,
  );
  refuseAbove(MAX_UNITS, units, 'units in its events');

  const civilWars = countOf(effects, ({ type }) => type === 'startCivilWar' || type === 'startCustomCivilWar');
  refuseAbove(MAX_SCRIPTED_CIVIL_WARS, civilWars, 'civil wars in its events');
}
