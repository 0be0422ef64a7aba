// A small document can ask for a world that no machine can run. These limits refuse it before it is built.

import { contentLimits } from '../content/contentLimits';
import { countOf, groupBy, sumOf } from '../foundations/collections';
import type { EventDefinition, MapConfiguration, ScenarioCountry } from './MapConfiguration';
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

/**
 * Every member of one side fights a war of its own against every member of the other. Counted as the editor would
 * have them, where countries without land stay in the world.
 */
export function checkWarSize({ wars = [], puppets = [] }: Pick<MapConfiguration, 'wars' | 'puppets'>): void {
  const byMaster = groupBy(puppets, ({ masterCountryId }) => masterCountryId);
  const byPuppet = groupBy(puppets, ({ puppetCountryId }) => puppetCountryId);
  const withPuppets = (id: number) => [id, ...(byMaster.get(id) ?? []).map(({ puppetCountryId }) => puppetCountryId)];
  const sideOf = (id: number) => {
    const masters = new Set(byPuppet.get(id)?.map(({ masterCountryId }) => masterCountryId));
    return new Set([id, ...masters].flatMap(withPuppets));
  };
  const fronts = new Set<string>();
  const frontOf = (a: number, b: number) => (a < b ? `${a} ${b}` : `${b} ${a}`);
  for (const { attackingCountryId, defendingCountryId } of wars) {
    if (attackingCountryId === defendingCountryId || fronts.has(frontOf(attackingCountryId, defendingCountryId)))
      continue;
    const [attackers, defenders] = [sideOf(attackingCountryId), sideOf(defendingCountryId)];
    refuseAbove(
      contentLimits.WARS_MAX,
      fronts.size + attackers.size * defenders.size,
      'wars with those of the puppets',
    );
    for (const attacker of attackers) for (const defender of defenders) fronts.add(frontOf(attacker, defender));
  }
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
