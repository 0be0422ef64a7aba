// The ports, factories, cities and airfields that a country starts with, from its figures in the scenario.

import type { Country } from '@/simulation/countries/Country';
import { type Draw, pickRandom, shuffle } from '@/simulation/maths/random';
import type { Province } from '@/simulation/provinces/Province';
import type { ScenarioCountry } from '@/simulation/scenario/MapConfiguration';
import { findBuildingItem, getMaxLevel } from '@/simulation/utilFuncs/buildings';

const { ceil, floor, max, min, round } = Math;

/** Levels for each point of the country's economy; for `suppliesFactory`, of its military industry. */
const LEVELS_PER_POINT = {
  goodsFactory: 1.4,
  constructionFactory: 0.15,
  suppliesFactory: 0.5,
  city: 0.7,
  researchLab: 0.15,
  airport: 0.25,
  supplyHub: 0.3,
};
const SHARE_OF_COAST_WITH_PORTS = 0.25;
const SHARE_OF_LEVELS_IN_HEARTLAND = 0.9;
/** Industry gathers in this share of a region's provinces. */
const SPREAD = 0.25;
/** What is left over after an even split goes out in portions of at most one more than this. */
const BUILDING_AMOUNT_VARIANCE = 3;
const MAX_PLACEMENT_TRIES = 50;

export function addCountryEconomy(country: Country, entry: ScenarioCountry, chance: Draw): void {
  const { economy = 0, militaryIndustry = 0 } = entry;
  const [heartland, outskirts] = splitHeartland(country, entry);
  const concentrate = (type: string, count: number) => {
    const inHeartland = floor(SHARE_OF_LEVELS_IN_HEARTLAND * count);
    addBuildingsToConcentratedProvinces(heartland, inHeartland, type, chance);
    addBuildingsToConcentratedProvinces(outskirts, count - inHeartland, type, chance);
  };

  addPorts(country, chance);
  concentrate('goodsFactory', ceil(LEVELS_PER_POINT.goodsFactory * economy));
  concentrate('constructionFactory', max(1, ceil(LEVELS_PER_POINT.constructionFactory * economy)));
  concentrate('suppliesFactory', levelsOf('suppliesFactory', militaryIndustry));
  concentrate('city', levelsOf('city', economy));
  concentrate('researchLab', levelsOf('researchLab', economy));
  addBuildingsToRandomProvinces(
    country,
    min(country.provinceSet.size, levelsOf('airport', economy)),
    'airport',
    chance,
  );
  concentrate('supplyHub', levelsOf('supplyHub', economy));
}

function levelsOf(type: keyof typeof LEVELS_PER_POINT, points: number): number {
  return max(1, round(LEVELS_PER_POINT[type] * points));
}

export function findCountryProvinceBlobs(country: Country): Province[][] {
  return country.gameProcessor.globalAi.findCountryBlobs(country).map((blob) => [...blob]);
}

/** The cores that the scenario lists, or else the largest connected territory; and the rest. */
function splitHeartland(country: Country, { coreProvinceIdList = [] }: ScenarioCountry): [Province[], Province[]] {
  const largestBlob = () => findCountryProvinceBlobs(country).sort((a, b) => b.length - a.length)[0] ?? [];
  const ids = new Set(coreProvinceIdList.length > 0 ? coreProvinceIdList : largestBlob().map(({ id }) => id));
  const provinces = [...country.provinceSet];
  return [provinces.filter(({ id }) => ids.has(id)), provinces.filter(({ id }) => !ids.has(id))];
}

function addPorts(country: Country, chance: Draw): void {
  for (const blob of findCountryProvinceBlobs(country)) {
    const coast = shuffle(
      blob.filter((province) => province.isCoastalProvince),
      chance,
    );
    for (const province of coast.slice(0, ceil(SHARE_OF_COAST_WITH_PORTS * coast.length)))
      addLevels(province, 'port', 1);
  }
}

function addBuildingsToConcentratedProvinces(provinces: Province[], count: number, type: string, chance: Draw): void {
  if (provinces.length === 0) return;
  const chosen = shuffle([...provinces], chance);
  for (const [index, levels] of distributeLevels(count, provinces.length, maxLevelOf(type)).entries()) {
    addLevels(chosen[index]!, type, levels);
  }
}

/** How many levels each of the chosen provinces gets. */
export function distributeLevels(count: number, provinceCount: number, maxLevel: number): number[] {
  const chosenCount = min(provinceCount, max(1, round(provinceCount * SPREAD), ceil(count / maxLevel)));
  let amounts = Array<number>(chosenCount).fill(floor(count / chosenCount));
  let remainder = count % chosenCount;
  for (const portion of [1 + BUILDING_AMOUNT_VARIANCE, Infinity]) {
    amounts = amounts.map((amount) => {
      const extra = max(0, min(remainder, portion, maxLevel - amount));
      remainder -= extra;
      return amount + extra;
    });
  }
  return amounts;
}

function addBuildingsToRandomProvinces(country: Country, count: number, type: string, chance: Draw): void {
  const provinces = [...country.provinceSet];
  for (let placed = 0; placed < count; placed++) {
    const province = drawProvinceUntil(provinces, (drawn) => roomFor(drawn, type) > 0, chance);
    if (!province || roomFor(province, type) <= 0) return;
    addLevels(province, type, 1);
  }
}

/** The first drawn province that suits, or the last one drawn when none does. */
export function drawProvinceUntil(provinces: Province[], suits: (province: Province) => boolean, chance: Draw) {
  let province = pickRandom(provinces, chance);
  for (let tries = 1; province && !suits(province) && tries < MAX_PLACEMENT_TRIES; tries++) {
    province = pickRandom(provinces, chance);
  }
  return province;
}

const maxLevelOf = (type: string) => getMaxLevel(findBuildingItem(type));
const roomFor = (province: Province, type: string) => maxLevelOf(type) - (province.buildings[type] ?? 0);

/** What does not fit is not placed. */
function addLevels(province: Province, type: string, levels: number): void {
  const itemToBuild = findBuildingItem(type);
  for (let left = min(levels, roomFor(province, type)); itemToBuild && left > 0; left--) {
    province.gameProcessor.addNewBuilding({ currentProvinceId: province.id, itemToBuild });
  }
}
