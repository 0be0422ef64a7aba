/*
 * Gathers the figures of one country for a debug display, turning the momentum of its wars to that
 * country's point of view before adding them up.
 */
import type { CountryDebugStats } from '@/app/snapshots/CountryUiData';
import type { StringTable } from '@/localisation/StringTable';
import type { Country } from '@/simulation/countries/Country';
import { getLocalizedCountryName } from '@/simulation/countries/countryNaming';

export function collectDebugStats(country: Country, strings: StringTable): CountryDebugStats {
  const { globalAi, aiDirector } = country.gameProcessor;
  const warMomentums = [...country.warMap.values()].map((war) => {
    // Momentum is stored as the attacker sees it, so a defender's sign is flipped. With 30 in a
    // war it started and 10 in one it defends, a country shows 30 and -10, and a total of 20.
    const attacks = war.attackingCountry === country;
    const enemy = attacks ? war.defendingCountry : war.attackingCountry;
    return {
      countryName: getLocalizedCountryName(enemy, strings),
      momentum: attacks ? war.warMomentum : -war.warMomentum,
    };
  });
  return {
    stats: { ...country.stats },
    worldTension: globalAi.worldTension,
    militaryPressureScore: country.militaryPressureScore,
    dramaScore: aiDirector.dramaScore,
    aggressivenessMultiplier: aiDirector.aggressivenessMultiplier,
    warMomentums,
    totalWarMomentum: warMomentums.reduce((sum, { momentum }) => sum + momentum, 0),
    bestRelations: [],
    worstRelations: [],
  };
}
