/*
 * Scores how strongly a province attracts the aircraft of a country, as separate terms that a
 * caller adds up. The methods run with an AirUnitsAi as `this` and take the country, its enemies
 * and the game processor from there, so the class holds no state of its own. Industry terms come
 * from weighted buildings, troop terms from the units and battles found in the province. Enemy air
 * defences give zero or less, and the water term can turn negative too, so a caller has to expect
 * sums below zero.
 */
import type { Battle } from '@/simulation/battles/Battle';
import type { BuildingType } from '@/simulation/config/buildableItems';
import { gameConfig } from '@/simulation/config/gameConfig';
import type { Country } from '@/simulation/countries/Country';
import { countOf, sumOf } from '@/simulation/foundations/collections';
import { unitCategories } from '@/simulation/kinds';
import { isWater } from '@/simulation/movement/terrain';
import type { Province } from '@/simulation/provinces/Province';
import type { Unit } from '@/simulation/units/Unit';
import { isFriendOf } from '@/simulation/wars/allegiance';
import type { AirUnitsAi } from './AirUnitsAi';

/**
 * Compared with === for a single unit, but joined with | into a mask for countEnemies.
 */
const { LAND, AIR, WATER } = unitCategories;

type BuildingWeights = ReadonlyMap<string, number>;

/** A mod's building is not worth defending. */
const WORTH_DEFENDING: BuildingWeights = new Map(
  Object.entries({
    developmentFactory: 1,
    goodsFactory: 1,
    city: 1,
    suppliesFactory: 1,
    fort: 0.8,
    researchLab: 0.7,
    airport: 3,
    port: 0.5,
    constructionFactory: 0.5,
    supplyHub: 0,
    nuclearPlant: 0,
  } satisfies Record<BuildingType | 'developmentFactory', number>),
);

/** A mod's building weighs 1. */
const WORTH_BOMBING: BuildingWeights = new Map(
  Object.entries({
    goodsFactory: 1,
    city: 1,
    suppliesFactory: 1,
    supplyHub: 1,
    nuclearPlant: 1,
    researchLab: 0.3,
    airport: 0.3,
    constructionFactory: 0.3,
    port: 0.2,
    fort: 0.1,
  } satisfies Record<BuildingType, number>),
);

/** Aircraft are needed most where a battle is going badly but is not yet lost. */
const NEED_BY_TREND = [
  { below: -0.5, need: 3 },
  { below: -0.2, need: 4 },
  { below: 0.2, need: 3 },
  { below: 0.5, need: 2 },
];
/**
 * Reached at a trend of 0.5 or more, where no entry of NEED_BY_TREND matches.
 */
const NEED_WHEN_WINNING = 1.5;

/** What draws aircraft to a province, and what keeps them away. */
export class AirFactors {
  getOwnIndustryDefenceFactor(this: AirUnitsAi, province: Province): number {
    const { isOwnable, ownerCountry, devastation, bombingBattle } = province;
    // A province without an owner passes this test and is rated like an own one.
    if (!isOwnable || (ownerCountry && ownerCountry !== this.country)) return 0;
    // The leading 1 keeps a province without buildings above 0. An undamaged one with a single
    // airport gives (1 + 3) * 0.5 = 2 while it is being bombed, and 0.02 otherwise.
    return (1 + weighBuildings(province, WORTH_DEFENDING, 0) * (1 - devastation)) * (bombingBattle ? 0.5 : 0.005);
  }

  getEnemyIndustryAttackFactor(this: AirUnitsAi, province: Province): number {
    const { isOwnable, ownerCountry, devastation } = province;
    // Whether the owner is an enemy is not asked here; the caller chooses whose provinces it
    // passes in.
    if (!isOwnable || ownerCountry === this.country) return 0;
    let industry = weighBuildings(province, WORTH_BOMBING, 1);
    if (ownerCountry && !province.isCoreOf(ownerCountry)) industry *= gameConfig.nonCoreProvinceProductionMod;
    // Two cities on core land at a devastation of 0.5 give (1 + 2 * 0.5) * 0.5 = 1. The least an
    // ownable foreign province gets is 0.5.
    return (1 + industry * (1 - devastation)) * 0.5;
  }

  getEnemyAirDefencesFactor(this: AirUnitsAi, province: Province): number {
    let factor = 0;
    for (const unit of province.unitSet) {
      const owner = unit.ownerCountry;
      if (owner === this.country || unit.isForcedRetreat || !this.enemyCountriesSet.has(owner)) continue;
      // Bombers and carrier fighters count as much as fighters. A single enemy aircraft takes away
      // the 0.5 that a province without buildings is worth to bombers.
      if (unit.category === AIR) factor -= 0.5;
      else if (unit.type === 'antiAir') factor -= 0.75;
    }
    return factor;
  }

  getDefendFriendlyAirUnitsFactor(this: AirUnitsAi, province: Province): number {
    if (province.airBattleSet.size === 0 && !province.bombingBattle) return 0;
    return sumOf(province.unitSet, (unit) => {
      if (!isLandBasedAircraft(unit) || !isFriendOf(this.country, unit.ownerCountry)) return 0;
      // An own aircraft in an air battle adds 3, a friend's 1.5.
      return getNeedOfEscort(unit) * (unit.ownerCountry === this.country ? 1 : 0.5);
    });
  }

  /** The country's attacks on the province and the enemy's attacks from it; without any, the enemy troops there. */
  getEnemyLandTroopsFactor(this: AirUnitsAi, province: Province): number {
    const { country } = this;
    const battles: Battle[] = [];
    for (const battle of province.battleSet) {
      if (battle.defendingProvince === province && battle.attackingCountrySet.has(country)) battles.push(battle);
    }
    // The attacks that start here belong to battles elsewhere, so they are found through the units
    // standing in the province. Several units can share one attack, and `includes` keeps it from
    // counting once for each of them.
    for (const { attackingBattle: battle, category } of province.unitSet) {
      if (!battle || category !== LAND || battles.includes(battle)) continue;
      if (battle.defendingCountrySet.has(country)) battles.push(battle);
    }
    if (battles.length === 0) return countEnemies(this, province, LAND);
    // Each battle adds between 3 and 8, whereas without battles an enemy unit adds just 1.
    return sumOf(battles, (battle) => 2 * getNeedOfAirSupport(battle, country));
  }

  getTroopsInWaterFactor(this: AirUnitsAi, province: Province): number {
    if (!isWater(province)) return 0;
    const { country } = this;
    const raiders = countEnemies(this, province, AIR | WATER);
    const ownTroops = countOf(province.unitSet, (unit) => unit.category === LAND && unit.ownerCountry === country);
    const fightingShips = countOf(
      province.unitSet,
      (unit) => isFightingShip(unit) && isFriendOf(country, unit.ownerCountry),
    );
    const perOwnTroop = raiders > 0 ? 7 : 2;
    // Two own land units at sea add 4, but 14 once an enemy ship is near; with its penalty of 3
    // that makes 11, so the threat still raises the total.
    return 4 * countEnemies(this, province, LAND) - 3 * raiders + perOwnTroop * ownTroops + fightingShips;
  }
}

export function isLandBasedAircraft(unit: Unit): boolean {
  return unit.category === AIR && unit.type !== 'carrierFighter';
}

/**
 * A building missing from the table gets `otherWeight`, which for bombing also covers
 * developmentFactory. A listed weight of 0 stays 0, because ?? replaces nothing but null and
 * undefined.
 */
function weighBuildings({ buildings }: Province, weights: BuildingWeights, otherWeight: number): number {
  let sum = 0;
  for (const building in buildings) sum += (buildings[building] ?? 0) * (weights.get(building) ?? otherWeight);
  return sum;
}

function countEnemies(air: AirUnitsAi, province: Province, categoryMask: number): number {
  return air.gameProcessor.getEnemyUnitListInProvince(air.country, province, categoryMask, air.enemyCountriesSet)
    .length;
}

function getNeedOfEscort(unit: Unit): number {
  if (unit.airBattle) return 3;
  return unit.type === 'bomber' && unit.bombingBattle ? 1.5 : 0;
}

function getNeedOfAirSupport(battle: Battle, country: Country): number {
  // The trend is positive when the attackers gain, so it is negated for a country that is not
  // among them.
  const trend = battle.attackingCountrySet.has(country) ? battle.progressTrend : -battle.progressTrend;
  // The first match wins, which requires the table to ascend by `below`: a trend of -0.3 fails
  // -0.5, passes -0.2 and gives 4.
  return NEED_BY_TREND.find(({ below }) => trend < below)?.need ?? NEED_WHEN_WINNING;
}

function isFightingShip(unit: Unit): boolean {
  return unit.category === WATER && (unit.attackingBattle !== null || unit.defendingBattleSet.size > 0);
}
