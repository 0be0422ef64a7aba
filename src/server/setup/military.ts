// The army, fleet and air force that a country starts with.

import { gameConfig } from '@/simulation/config/gameConfig';
import type { Country } from '@/simulation/countries/Country';
import { sumOf } from '@/simulation/foundations/collections';
import { DIFFICULTY } from '@/simulation/kinds';
import { pickRandom } from '@/simulation/maths/random';
import { hasPort } from '@/simulation/movement/terrain';
import type { Province } from '@/simulation/provinces/Province';
import type { ScenarioCountry } from '@/simulation/scenario/MapConfiguration';
import { drawProvinceUntil } from './economy';
import type { WorldSetUp } from './newWorld';

const { ceil, floor, round } = Math;

const ARMY_PER = { militaryIndustry: 0.45, province: 0.05 };
const FIGHTERS_PER_MILITARY_INDUSTRY = 0.12;
const WARSHIPS = { perPortLevel: 2, exponent: 0.94 };
/**
 * Applied through eased to land units, warships and fighters, but not to carriers.
 */
const VERY_EASY_FORCE_SHARE = 0.75;
const WARTIME_EXTRA_SHARE = 0.8;
const EXTRA_INFANTRY_WEIGHT = 10;
const PORT_LEVELS_PER_CARRIER = 5;
const MIN_PROVINCES_FOR_A_FLEET = 3;

export class StartingMilitary {
  addCountryMilitary(this: WorldSetUp, entry: ScenarioCountry): void {
    const {
      chance,
      gameSession: { difficulty },
    } = this;
    const country = this.gameProcessor.COUNTRIES.get(entry.id);
    if (!country) return;
    const { militaryIndustry = 0, startingLandUnits } = entry;
    // Rounds up, so that a force of 1 stays 1 and does not vanish; 4 become 3.
    const eased = (count: number) =>
      difficulty === DIFFICULTY.VERY_EASY ? ceil(VERY_EASY_FORCE_SHARE * count) : count;
    const provinces = [...country.provinceSet];
    const isCore = (province: Province) => province.isCoreOf(country);

    // A number from the scenario takes precedence, even 0, which means no army. Otherwise a
    // military industry of 20 with 10 provinces gives 9 + 0.5, rounded up to 10.
    const peacetimeArmy =
      startingLandUnits ?? ceil(ARMY_PER.militaryIndustry * militaryIndustry + ARMY_PER.province * provinces.length);
    // A country at war gets the extra share on top, also when the scenario set the number: 10
    // become 18, and 14 of those remain on the very easy level.
    const army = eased(peacetimeArmy + (country.warMap.size > 0 ? ceil(WARTIME_EXTRA_SHARE * peacetimeArmy) : 0));
    if (army > 0) this.spawnCountryLandUnits(country, army);

    // Counts the ports that stand by now, so addCountryEconomy has to run first for its ports to
    // matter.
    const ports = provinces.filter(hasPort);
    if (ports.length > 0 && provinces.length >= MIN_PROVINCES_FOR_A_FLEET) {
      // The whole fleet starts in this one port, in a core province if any of those has one.
      const base = pickRandom(ports.some(isCore) ? ports.filter(isCore) : ports, chance);
      const portLevels = sumOf(ports, ({ buildings }) => buildings.port ?? 0);
      // The exponent below 1 makes large fleets grow more slowly than their ports: 4 levels give 7
      // warships, 10 levels give 17 and not 20.
      spawnUnits(country, 'warship', eased(round((WARSHIPS.perPortLevel * portLevels) ** WARSHIPS.exponent)), base);
      spawnUnits(country, 'aircraftCarrier', floor(portLevels / PORT_LEVELS_PER_CARRIER), base);
    }

    const fighters = eased(round(FIGHTERS_PER_MILITARY_INDUSTRY * militaryIndustry));
    // All fighters share one province. It is a core one unless the draws run out first, and a
    // country without provinces gets none.
    spawnUnits(country, 'fighter', fighters, drawProvinceUntil(provinces, isCore, chance));
  }

  /** The mix has bombers and fighters in it too. */
  spawnCountryLandUnits(this: WorldSetUp, country: Country, count: number): void {
    const actor = this.gameProcessor.AI_ACTORS.get(country.id);
    // A copy, because the infantry weight is raised next and the original belongs to the actor or
    // to the shared configuration.
    const weights = { ...(actor?.weightedUnitSelectionList ?? gameConfig.aiUnitWeights) };
    weights.infantry = (weights.infantry ?? 0) + EXTRA_INFANTRY_WEIGHT;
    const types = this.getUnitTypeDistribution(count, weights);
    // The types come grouped, all of one kind in a row, so they are mixed before they are spread
    // over the country.
    this.unsafeRandomShuffleArray(types);
    this.gameProcessor.spawnUnitsAcrossCountry(country, types, this.chance);
  }

  /** Splits a count among types by their weights; the largest remainders get the odd ones. */
  getUnitTypeDistribution(count: number, weights: Record<string, number>): string[] {
    // The weights must not add up to 0, since the shares are divided by their sum.
    const totalWeight = Object.values(weights).reduce((sum, weight) => sum + weight, 0);
    const shares = Object.entries(weights)
      .map(([type, weight]) => ({ type, exact: (count * weight) / totalWeight }))
      .sort((a, b) => (b.exact % 1) - (a.exact % 1));
    // With 7 units and weights of 5, 3 and 2 the exact shares are 3.5, 2.1 and 1.4. Rounded down
    // they make 6, and the one left goes to the share ending in .5, so the result is 4, 2 and 1.
    const oddOnes = count - sumOf(shares, ({ exact }) => floor(exact));
    return shares.flatMap(({ type, exact }, rank) => Array<string>(floor(exact) + (rank < oddOnes ? 1 : 0)).fill(type));
  }
}

/**
 * Without a province nothing is spawned, which covers a draw that found none.
 */
function spawnUnits(country: Country, type: string, count: number, province: Province | undefined): void {
  for (let i = 0; province && i < count; i++) {
    country.gameProcessor.addNewUnit({ type, ownerCountryId: country.id, currentProvinceId: province.id });
  }
}
