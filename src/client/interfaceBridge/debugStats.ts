/*
 * Gathers a computer player's inner figures for the debug display: its tension and drama scores,
 * the course of its wars seen from its own side, and its best and worst relations.
 */
import type { CountryDebugStats } from '@/app/snapshots/CountryUiData';
import type { StringTable } from '@/localisation/StringTable';
import type { Country } from '@/simulation/countries/Country';
import { getLocalizedCountryName } from '@/simulation/countries/countryNaming';
import { sumOf } from '@/simulation/foundations/collections';

const LISTED_RELATIONS = 10;

export function includeDebugStats(country: Country, strings: StringTable): CountryDebugStats {
  const { AI_ACTORS, globalAi, aiDirector } = country.gameProcessor;
  const warMomentums = [...country.warMap.values()].map((war) => {
    // War momentum is stored from the attacker's side. At a momentum of 30 the attacker reads 30
    // and the defender -30, which lets the total add up wars of both kinds.
    const attacks = war.attackingCountry === country;
    const enemy = attacks ? war.defendingCountry : war.attackingCountry;
    return {
      countryName: getLocalizedCountryName(enemy, strings),
      momentum: attacks ? war.warMomentum : -war.warMomentum,
    };
  });
  // A country without an AI actor yields an empty list. Relations with ids no longer among the
  // countries are dropped by the empty array inside `flatMap`.
  const relations = [...(AI_ACTORS.get(country.id)?.diplomacyAi.countryRelationsMap ?? [])]
    .flatMap(([countryId, { totalRelationsValue: totalRelations }]) => {
      const other = country.gameProcessor.COUNTRIES.get(countryId);
      return other ? { countryId, countryName: getLocalizedCountryName(other, strings), totalRelations } : [];
    })
    .sort((a, b) => b.totalRelations - a.totalRelations);
  // The worst come first in their list because the tail is reversed. Both lists may share
  // countries: with 12 relations, 8 stand in both.
  return {
    stats: { ...country.stats },
    worldTension: globalAi.worldTension,
    militaryPressureScore: country.militaryPressureScore,
    dramaScore: aiDirector.dramaScore,
    aggressivenessMultiplier: aiDirector.aggressivenessMultiplier,
    warMomentums,
    totalWarMomentum: sumOf(warMomentums, ({ momentum }) => momentum),
    bestRelations: relations.slice(0, LISTED_RELATIONS),
    worstRelations: relations.slice(-LISTED_RELATIONS).reverse(),
  };
}
