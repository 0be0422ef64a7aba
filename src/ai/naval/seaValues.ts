import { gameConfig } from '@/simulation/config/gameConfig';
import { countOf } from '@/simulation/foundations/collections';
import { unitCategories } from '@/simulation/kinds';
import { detMat } from '@/simulation/maths/detMat';
import { distanceBetween, hasPort, isLand, isWater } from '@/simulation/movement/terrain';
import type { Province } from '@/simulation/provinces/Province';
import type { Unit } from '@/simulation/units/Unit';
import { isFriendOf } from '@/simulation/wars/allegiance';
import { isLandingCraft } from '../ownUnits';
import { destinationOf, type Fleet, meanOf } from './fleets';
import type { NavalUnitsAi } from './NavalUnitsAi';

const { LAND, AIR, WATER } = unitCategories;

const LEAST_ESCORT_VALUE = 4;
const VALUE_PER_BATTLE = 2;
const KEEP_COURSE_FOR_PORT_BONUS = 0.5;
const COST_PER_PIXEL = 0.0006;
/** Fleets keep apart: a province loses up to this much value within this distance of where another is bound. */
const CROWDING = { penalty: 0.7, pixels: 800 };

/** What a province is worth to the navy, and to one fleet of it. */
export class SeaValues {
  /** The value of a province to any fleet, for the length of this pass. */
  computeBaseInfluenceMap(this: NavalUnitsAi): (province: Province) => number {
    this.precomputeFriendlyTroopsFactors();
    const { visibleProvincesSet } = this.country;
    return (province) => {
      if (!isWater(province)) return 0;
      const isSeen = visibleProvincesSet.has(province);
      const action = isSeen ? this.getTroopsInWaterFactor(province) + this.getBattleInWaterFactor(province) : 0;
      const patrol = this.patrolInfluenceMap.get(province.id) ?? 0;
      return action * this.escortAndCombatInfluenceWeight + patrol * this.patrolInfluenceWeight;
    };
  }

  precomputeFriendlyTroopsFactors(this: NavalUnitsAi): void {
    const convoys = this.friendlyTroopsInWaterMap;
    convoys.clear();
    for (const unit of this.country.unitSet) {
      const isConvoy = unit.targetProvince && (unit.category === LAND || isLandingCraft(unit));
      const sea = isConvoy && findSeaToGuard(unit, this.tickFrequency);
      if (sea) convoys.set(sea, (convoys.get(sea) ?? 0) + 1);
    }
  }

  /** Enemy convoys are prey, own ones want an escort, and enemy forces attract only a navy that outnumbers them. */
  getTroopsInWaterFactor(this: NavalUnitsAi, sea: Province): number {
    const raiders = countEnemies(this, sea, AIR | WATER);
    let value = 4 * countEnemies(this, sea, LAND);
    if (raiders > 0) {
      const odds = this.totalNavalUnits.length / raiders;
      const stake = detMat.min(detMat.pow(1.5, odds), raiders / 2);
      value += odds > 1 ? stake : -stake;
    }
    const convoys = this.friendlyTroopsInWaterMap.get(sea);
    if (!convoys) return value;
    return detMat.max(value + 2 * convoys, LEAST_ESCORT_VALUE) + (raiders > 0 ? 4 * convoys : 0);
  }

  getBattleInWaterFactor(this: NavalUnitsAi, sea: Province): number {
    if (sea.battleSet.size === 0) return 0;
    const battles = countOf(sea.battleSet, ({ attackingCountrySet, defendingCountrySet }) =>
      [...attackingCountrySet, ...defendingCountrySet].some((party) => this.country.isAtWarWith(party)),
    );
    return VALUE_PER_BATTLE * battles;
  }

  getPortProvincesStayFactor(this: NavalUnitsAi, province: Province): number {
    const { country } = this;
    const level = isLand(province) && province.buildings.port;
    if (!level || !isFriendOf(country, province.ownerCountry)) return 0;
    const isHome = province.ownerCountry === country && province.isCoreOf(country);
    return 1 + 0.25 * level + (isHome ? 0.25 : 0);
  }

  /** What this fleet makes of a base value: ports call it the louder the more it is damaged, and far is dear. */
  computeFleetIndividualisedInfluenceMap(this: NavalUnitsAi, fleet: Fleet, freeFleets: readonly Fleet[]) {
    const [leader] = fleet;
    const destination = destinationOf(leader);
    const homesickness = 1 + detMat.pow(10 * (1 - meanOf(fleet, (ship) => ship.strengthFraction)), 2);
    const taken = freeFleets
      .filter((other) => other !== fleet)
      .map(([ship]) => destinationOf(ship) ?? ship.currentProvince);
    return (province: Province, baseInfluence: number): number => {
      let influence = baseInfluence + this.getPortProvincesStayFactor(province) * homesickness;
      if (province === destination && hasPort(province)) influence += KEEP_COURSE_FOR_PORT_BONUS;
      influence -= COST_PER_PIXEL * distanceBetween(leader.currentProvince, province);
      for (const station of taken) {
        const gap = distanceBetween(province, station);
        if (gap < CROWDING.pixels) influence -= CROWDING.penalty * (1 - gap / CROWDING.pixels);
      }
      return influence;
    };
  }
}

function countEnemies({ gameProcessor, country }: NavalUnitsAi, sea: Province, categoryMask: number): number {
  return sea.unitSet.size > 0 ? gameProcessor.getEnemyUnitListInProvince(country, sea, categoryMask).length : 0;
}

/** Where a convoy will be by the time an escort can be: its first sea, or the next one if it is about to cross. */
function findSeaToGuard(unit: Unit, passTicks: number): Province | undefined {
  const { currentProvince, targetProvince, targetPath, waterMovementSpeed } = unit;
  if (!targetProvince || !targetPath?.length) return undefined;
  if (isLand(currentProvince)) return targetPath.find(isWater);

  const leg = unit.getTravelProgressToComplete();
  const convoyTicks = waterMovementSpeed > 0 ? (leg - unit.travelProgress) / waterMovementSpeed : 0;
  const escortTicks = leg / gameConfig.baseUnitWaterMovementSpeed;
  const isTimeToSail = detMat.abs(escortTicks - convoyTicks) <= detMat.abs(passTicks + escortTicks - convoyTicks);
  return isTimeToSail && isWater(targetProvince) && !unit.navalBattle ? targetProvince : currentProvince;
}
