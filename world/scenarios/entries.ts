/*
 * Turns text rows and lists of building sites into the entries of a scenario. Figures arrive as
 * text and become numbers here. Names are resolved on the way, country keys through the nation
 * table and provinces through `Lands`, so both must be known there.
 */
import { createFlagData } from '@/simulation/countries/FlagData';
import type { MapConfiguration, ScenarioCountry } from '@/simulation/scenario/MapConfiguration';
import { parseList } from '../tables';
import { idOf, nation, parseIdeology } from './countryTables';
import type { Lands } from './Lands';

export interface CountryRow {
  key: string;
  name?: string;
  ideology: string;
  flag?: string;
  population: string;
  economy: string;
  industry: string;
  aggressiveness?: string;
}

export const BUILT_IN = { gameVersion: '1.0.9', scenarioVersion: 1, isUserScenario: false };

function modernFlagOf(key: string): string {
  return `${key === 'uk' ? 'great_britain' : key}_modern`;
}

export function countryEntry(
  row: CountryRow,
  landColor: string | undefined,
  provincesIdList: number[],
  coreProvinceIdList: number[],
): ScenarioCountry {
  // An empty name, flag or aggressiveness counts as missing and gets its fallback. The text "0" is
  // not empty, so an aggressiveness of 0 is kept.
  return {
    id: idOf(row.key),
    name: row.name || nation(row.key).name,
    nameKey: row.key,
    landColor,
    ideology: parseIdeology(row.ideology),
    flagData: createFlagData({ historicalFlagName: row.flag || modernFlagOf(row.key) }),
    population: Number(row.population),
    economy: Number(row.economy),
    militaryIndustry: Number(row.industry),
    aiAggressiveness: row.aggressiveness ? Number(row.aggressiveness) : undefined,
    provincesIdList,
    coreProvinceIdList,
  };
}

/** From building values to lists of province names, each followed by its level where that is above 1. */
export function startingBuildings(lands: Lands, sites: Record<string, string>): MapConfiguration['buildings'] {
  const toBuilding = (site: string) => {
    // Only a blank before a digit splits: "New York 3" gives "New York" and level 3, while "New
    // York" stays whole and gets level 1.
    const [name = '', level = '1'] = site.split(/ (?=\d)/);
    return { provinceId: lands.named(name).id, level: Number(level) };
  };
  return Object.fromEntries(Object.entries(sites).map(([value, list]) => [value, parseList(list).map(toBuilding)]));
}
