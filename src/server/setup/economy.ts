// The ports, factories, cities and airfields that a country starts with, from its figures in the scenario.

import { DEVELOPMENT_FACTORY } from '@/rules/construction/BuildProcessor';
import type { BuildingType } from '@/simulation/config/buildableItems';
import type { Country } from '@/simulation/countries/Country';
import { type Draw, pickRandom } from '@/simulation/maths/random';
import { findBuildingItem, getMaxLevel } from '@/simulation/provinces/buildings';
import type { Province } from '@/simulation/provinces/Province';
import type { ScenarioCountry } from '@/simulation/scenario/MapConfiguration';
import type { WorldSetUp } from './newWorld';

const { ceil, floor, max, min, round } = Math;

type Levels = (economy: number, militaryIndustry: number) => number;

/** How many levels a country starts with. The order is that of the draws. */
const STARTING_LEVELS: Record<Exclude<BuildingType, 'port'>, Levels | null> = {
  // The only amount without a minimum: an economy of 0 gives no goods factories, but still one
  // level of each other type that has a formula. An economy of 10 gives 14 here.
  goodsFactory: (economy) => ceil(1.4 * economy),
  constructionFactory: (economy) => max(1, ceil(0.15 * economy)),
  suppliesFactory: (_, militaryIndustry) => max(1, round(0.5 * militaryIndustry)),
  city: (economy) => max(1, round(0.7 * economy)),
  researchLab: (economy) => max(1, round(0.15 * economy)),
  airport: (economy) => max(1, round(0.25 * economy)),
  supplyHub: (economy) => max(1, round(0.3 * economy)),
  fort: null,
  nuclearPlant: null,
};
const SHARE_OF_COAST_WITH_PORTS = 0.25;
const SHARE_OF_LEVELS_IN_HEARTLAND = 0.9;
/** Industry gathers in this share of a region's provinces. */
const SPREAD = 0.25;
/** What is left over after an even split goes out in portions of at most one more than this. */
const BUILDING_AMOUNT_VARIANCE = 3;
/**
 * The first draw counts as a try.
 */
const MAX_PLACEMENT_TRIES = 50;

interface Concentration {
  spread?: number;
  buildingAmountVariance?: number;
  maxBuildingsPerProvince?: number;
}

export class StartingEconomy {
  /**
   * Expects the country to exist and to hold its provinces already; an unknown id is passed over.
   * Missing figures count as 0.
   */
  addCountryEconomy(this: WorldSetUp, entry: ScenarioCountry): void {
    const country = this.gameProcessor.COUNTRIES.get(entry.id);
    if (!country) return;
    const { economy = 0, militaryIndustry = 0 } = entry;
    addPorts(this, country);
    for (const [type, levelsOf] of Object.entries(STARTING_LEVELS)) {
      // Types set to null get nothing at the start. They are listed because the table's type
      // demands an entry for every building but the port.
      if (!levelsOf) continue;
      const count = levelsOf(economy, militaryIndustry);
      // Airfields are scattered one level at a time over the whole country, with no more levels
      // than it has provinces. The other types gather in a few provinces.
      if (type === 'airport') this.addBuildingsToRandomProvinces(country, min(country.provinceSet.size, count), type);
      else this.addBuildingsToConcentratedProvinces(country, count, type, entry);
    }
  }

  addBuildingsToConcentratedProvinces(
    this: WorldSetUp,
    country: Country,
    count: number,
    type: string,
    entry: ScenarioCountry,
    options: Concentration = {},
  ): void {
    // An option can lower the limit of the building type but not raise it.
    const maxLevel = min(maxLevelOf(type), options.maxBuildingsPerProvince ?? Infinity);
    const place = (provinces: Province[], total: number) => {
      if (provinces.length === 0) return;
      // The shuffle decides which provinces are chosen: distributeLevels returns amounts for the
      // first few only, and its earliest entries tend to be the largest.
      this.unsafeRandomShuffleArray(provinces);
      for (const [index, levels] of distributeLevels(total, provinces.length, maxLevel, options).entries()) {
        addLevels(provinces[index]!, type, levels, maxLevel);
      }
    };
    const [heartland, outskirts] = splitHeartland(this, country, entry);
    // Of 14 levels, 12 go to the heartland and 2 to the outskirts. A side without provinces places
    // nothing, and its levels do not pass to the other side.
    const inHeartland = floor(SHARE_OF_LEVELS_IN_HEARTLAND * count);
    place(heartland, inHeartland);
    place(outskirts, count - inHeartland);
  }

  addBuildingsToRandomProvinces(this: WorldSetUp, country: Country, count: number, type: string): void {
    const provinces = [...country.provinceSet];
    for (let placed = 0; placed < count; placed++) {
      const province = drawProvinceUntil(provinces, (drawn) => roomFor(drawn, type) > 0, this.chance);
      // The draw may end on a province that is full, hence the second check. It ends the whole
      // placement, not just this level.
      if (!province || roomFor(province, type) <= 0) return;
      addLevels(province, type, 1);
    }
  }

  findCountryProvinceBlobs(this: WorldSetUp, country: Country): Province[][] {
    // Copies each blob into an array, so that callers can sort and filter.
    return this.gameProcessor.globalAi.findCountryBlobs(country).map((blob) => [...blob]);
  }
}

/** The cores that the scenario lists, or else the largest connected territory; and the rest. */
function splitHeartland(
  setUp: WorldSetUp,
  country: Country,
  { coreProvinceIdList = [] }: ScenarioCountry,
): [Province[], Province[]] {
  // A function, so that the search for blobs runs only when the scenario lists no cores.
  const largestBlob = () => setUp.findCountryProvinceBlobs(country).sort((a, b) => b.length - a.length)[0] ?? [];
  const ids = new Set(coreProvinceIdList.length > 0 ? coreProvinceIdList : largestBlob().map(({ id }) => id));
  const provinces = [...country.provinceSet];
  // Starts from the country's own provinces, so a listed core that another country holds is in
  // neither part.
  return [provinces.filter(({ id }) => ids.has(id)), provinces.filter(({ id }) => !ids.has(id))];
}

function addPorts(setUp: WorldSetUp, country: Country): void {
  for (const blob of setUp.findCountryProvinceBlobs(country)) {
    const coast = blob.filter((province) => province.isCoastalProvince);
    setUp.unsafeRandomShuffleArray(coast);
    // Rounded up for each territory by itself: 5 coastal provinces give 2 ports and a single one
    // gives 1, so an island with a coast is not left out.
    for (const province of coast.slice(0, ceil(SHARE_OF_COAST_WITH_PORTS * coast.length)))
      addLevels(province, 'port', 1);
  }
}

/** How many levels each of the chosen provinces gets. */
export function distributeLevels(
  count: number,
  provinceCount: number,
  maxLevel: number,
  { spread = SPREAD, buildingAmountVariance = BUILDING_AMOUNT_VARIANCE }: Concentration = {},
): number[] {
  // Takes more provinces than the spread asks for if the levels would not fit otherwise. For 19
  // levels, 20 provinces and a limit of 10 this is 5 provinces with 3 levels each and 4 left over.
  const chosenCount = min(provinceCount, max(1, round(provinceCount * spread), ceil(count / maxLevel)));
  let amounts = Array<number>(chosenCount).fill(floor(count / chosenCount));
  let remainder = count % chosenCount;
  // The first pass hands out the remainder in portions of up to 4 by default, so the example
  // becomes 7, 3, 3, 3, 3. The second gives what is still left to whoever has room.
  for (const portion of [1 + floor(buildingAmountVariance), Infinity]) {
    amounts = amounts.map((amount) => {
      // The lower bound of 0 matters when there are more levels than all provinces can hold: the
      // even share then exceeds the limit, and the difference would be negative. addLevels cuts
      // such amounts down.
      const extra = max(0, min(remainder, portion, maxLevel - amount));
      remainder -= extra;
      return amount + extra;
    });
  }
  return amounts;
}

/** The first drawn province that suits, or the last one drawn when none does. */
export function drawProvinceUntil(provinces: Province[], suits: (province: Province) => boolean, chance: Draw) {
  let province = pickRandom(provinces, chance);
  // An empty list gives no province and ends the loop at once. Otherwise callers must check the
  // result themselves if it has to suit.
  for (let tries = 1; province && !suits(province) && tries < MAX_PLACEMENT_TRIES; tries++) {
    province = pickRandom(provinces, chance);
  }
  return province;
}

const maxLevelOf = (type: string) => getMaxLevel(findBuildingItem(type));
const roomFor = (province: Province, type: string, maxLevel = maxLevelOf(type)) =>
  maxLevel - (province.buildings[type] ?? 0);

/** What does not fit is not placed. */
function addLevels(province: Province, type: string, levels: number, maxLevel?: number): void {
  const { gameProcessor, ownerCountry: owner } = province;
  const itemToBuild = findBuildingItem(type);
  // The room is measured once, before the first level is built. A type without a building item
  // builds nothing.
  for (let left = min(levels, roomFor(province, type, maxLevel)); itemToBuild && left > 0; left--) {
    gameProcessor.addNewBuilding({ currentProvinceId: province.id, itemToBuild });
    // Levels are added here directly, so the owner's count of these factories has to be raised
    // along with them.
    if (type === DEVELOPMENT_FACTORY && owner) gameProcessor.buildProcessor.countDevelopmentFactories(owner, 1);
  }
}
