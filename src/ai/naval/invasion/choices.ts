/*
 * Makes the decisions behind an invasion: the enemy, the piece of land, the size of the force, the
 * port of departure and the sea to land from. Enemies are rated by a product of factors that has
 * to pass a threshold of 1, with a little noise to settle close calls. The later choices build on
 * the earlier ones: troops are counted against the chosen land, the port is the one nearest to it,
 * and the beach is picked only once landing craft are reserved. Lots are drawn from the game's own
 * AI random source.
 */
import type { Blob } from '@/simulation/analysis/blobs';
import { gameConfig } from '@/simulation/config/gameConfig';
import type { Country } from '@/simulation/countries/Country';
import { countOf, someOf, sumOf } from '@/simulation/foundations/collections';
import { findHighest } from '@/simulation/foundations/ordering';
import { unitCategories } from '@/simulation/kinds';
import { detMat } from '@/simulation/maths/detMat';
import { pickRandom, pickWeighted } from '@/simulation/maths/random';
import { monthsToTicks } from '@/simulation/maths/time';
import { hasPort, isLand } from '@/simulation/movement/terrain';
import type { Province } from '@/simulation/provinces/Province';
import { isItemUnlocked } from '../../ownUnits';
import type { NavalInvasionAi } from './NavalInvasionAi';

const SMALLEST_INVADER_PROVINCE_COUNT = 15;
/**
 * This is the full width of the noise, so a score moves by at most 0.05 either way.
 */
const SCORE_NOISE = 0.1;
/**
 * Between these two distances the rating falls in a straight line from 1 to 0.7.
 */
const NEAR_PIXELS = 300;
const FAR_PIXELS = 6000;
const SMALLEST_FORCE = 4;

/** Whom to invade, where, from where and with how many. */
export class InvasionChoices {
  /** The enemy most worth a landing, if any is worth one. */
  evaluateShouldDoNavalInvasion(this: NavalInvasionAi): Country | undefined {
    const { country } = this;
    const { countriesAtWarWithSet, isAtWar, portProvinceSet, provinceSet, stats } = country;
    if (!isAtWar || portProvinceSet.size === 0) return undefined;
    if (provinceSet.size < SMALLEST_INVADER_PROVINCE_COUNT || !isItemUnlocked(country, 'landingCraft'))
      return undefined;

    const troopCount = this.ai.troopsAi.countAvailableLandUnits(country);
    // With 6 troops of a target of 9 the factor is about 0.67, and surplus troops do not raise it
    // above 1. A target of 0 gives 0, which no noise can lift to the threshold.
    const landTroopsCountFactor = detMat.min(1, stats.targetLandTroops > 0 ? troopCount / stats.targetLandTroops : 0);
    // A pressure of 0.2 leaves 0.7, and from about 0.53 upwards the floor of 0.2 holds.
    const militaryPressureFactor = detMat.max(0.2, 1 - 1.5 * country.militaryPressureScore);
    const noise = () =>
      gameConfig.enableRandomnessForAiNavalInvasions ? SCORE_NOISE * (this.gameProcessor.aiRandom.quick() - 0.5) : 0;
    // The last argument is the score to beat. Where all factors are 1 the noise decides, while a
    // navy factor of 1.5 still wins with a troop factor of 0.7, since that makes 1.05.
    return findHighest(
      [...countriesAtWarWithSet].filter((enemy) => isWithinNavalRange(country, enemy.provinceSet)),
      (enemy) => rateEnemy(this, enemy) * landTroopsCountFactor * militaryPressureFactor + noise(),
      1,
    );
  }

  /** By lot, which favours heartlands and long coasts. */
  getHighestStrategicValueBlob(this: NavalInvasionAi, enemy: Country): Blob | null {
    const { globalAi, aiRandom } = this.gameProcessor;
    const coastLength = (blob: Blob) => globalAi.blobToCoastalProvinceMap.get(blob)?.size ?? 0;
    // A blob with 3 core provinces and 5 coastal ones weighs 2 * 3 + 5 = 11, one with 4 coastal
    // and no core provinces weighs 4. Candidates need a coast, so no weight is 0.
    const weightOf = (blob: Blob) => 2 * countOf(blob, (each) => enemy.coreProvinceSet.has(each)) + coastLength(blob);
    const blobs = globalAi.countryBlobsMap.get(enemy) ?? [];
    const candidates = blobs.filter((blob) => coastLength(blob) > 0 && isWithinNavalRange(this.country, blob));
    // A single candidate is taken without a draw, and none gives null.
    return candidates.length > 1 ? pickWeighted(candidates, weightOf, aiRandom.quick) : (candidates[0] ?? null);
  }

  calculateInvasionTroopsCount(this: NavalInvasionAi, enemy: Country, blob: Blob): number {
    const defenders = countOf(
      enemy.unitSet,
      (unit) => unit.category === unitCategories.LAND && blob.has(unit.currentProvince),
    );
    // Three defenders and a modifier of 1 give 3.6, then 5.4, rounded up to 6 troops. An
    // undefended blob still gets the minimum of 4.
    const expected = 1.2 * defenders * this.ai.troopsAi.getCountryUnitEstimationRandomModifier(enemy);
    return detMat.max(detMat.ceil(1.5 * expected), SMALLEST_FORCE);
  }

  /** In the part of the country that has a port and the most troops, the port nearest to the target. */
  getStartingPort(this: NavalInvasionAi, target: Blob): Province | null {
    const { troopsAi } = this.ai;
    const portsIn = (blob: Blob) => [...blob].filter((province) => this.country.portProvinceSet.has(province));
    const troops = troopsAi.calculateTroopsToCurrentBlobMap();
    // Blobs without a port are dropped before troops are compared, or the largest army might stand
    // where it cannot embark.
    const blobsWithPorts = troopsAi.ownBlobs.filter((blob) => portsIn(blob).length > 0);
    const base = findHighest(blobsWithPorts, (blob) => troops.get(blob)?.length ?? 0);
    if (!base) return null;

    // The target point is the mean of the province centres. The target must not be empty, which
    // holds for blobs chosen by their coast.
    const x = sumOf(target, ({ centerPos }) => centerPos.x) / target.size;
    const y = sumOf(target, ({ centerPos }) => centerPos.y) / target.size;
    // The distance is negated because the search looks for the highest value.
    const nearness = ({ centerPos }: Province) =>
      -this.gameProcessor.calculateDistanceWithWrapAround(centerPos.x, centerPos.y, x, y);
    return findHighest(portsIn(base), nearness) ?? null;
  }

  /** The sea off the beach. A port is preferred, and so is a coast that is no dead end. */
  chooseProvincesToInvade(this: NavalInvasionAi, target: Blob): Province | null {
    const range = this.country.provincesWithinNavalRangeSet;
    const coast = [...target].filter(({ portWaterProvince }) => portWaterProvince && range.has(portWaterProvince));
    // One craft stands for all of them when reach is tested. The craft must therefore be reserved
    // before this call, or the answer is null however good the coast.
    const [craft] = this.reservedLandingCrafts;
    if (coast.length === 0 || !craft) return null;

    // An ally's port can bring a distant sea into range and leave a gap on the way there.
    const roads = this.navalInvasionPrepStats.startingPortProvince?.portWaterProvince;
    const isReachable = this.ai.navalUnitsAi.getReachableProvincesForFleet([craft], roads);
    const open = coast.filter(({ portWaterProvince }) => portWaterProvince && isReachable(portWaterProvince));
    // The wishes apply in turn, and each only if some beach meets it. Of 4 open beaches with 2
    // ports, the ports remain, and of these the ones with at least two land neighbours, if there
    // are any.
    const beaches = prefer(
      prefer(open, hasPort),
      ({ connectingProvinces }) => countOf(connectingProvinces, isLand) > 1,
    );
    return pickRandom(beaches, this.gameProcessor.aiRandom.quick)?.portWaterProvince ?? null;
  }
}

/**
 * A wish that nobody meets is ignored, so a list with entries never becomes empty here.
 */
function prefer(provinces: Province[], isBetter: (province: Province) => boolean): Province[] {
  return provinces.some(isBetter) ? provinces.filter(isBetter) : provinces;
}

function isWithinNavalRange(country: Country, provinces: Iterable<Province>): boolean {
  return someOf(provinces, (province) => country.provincesWithinNavalRangeSet.has(province));
}

/** Only a stronger navy lifts this above 1. */
function rateEnemy(planner: NavalInvasionAi, enemy: Country): number {
  const { country, navalInvasionTimeoutTicks: timeout } = planner;
  const { gameTickCounter, globalAi } = planner.gameProcessor;
  // Without a recorded failure the default is one timeout before tick 0, so even at the start of a
  // game the full timeout has passed.
  const ticksSinceFailure = gameTickCounter - (planner.lastNavalInvasionTickMap.get(enemy.id) ?? -timeout);
  // The divisor is at least 1, so an enemy without a navy does not cause a division by zero.
  const navalOdds = country.stats.countryNavalPowerScore / detMat.max(1, enemy.stats.countryNavalPowerScore);
  const frontWidth = measureLandFront(country, enemy);
  const remoteness = (globalAi.getCountryDistance(country.id, enemy.id) - NEAR_PIXELS) / (FAR_PIXELS - NEAR_PIXELS);

  // Squaring keeps the wish low for long: halfway through the timeout the factor is only 0.25.
  const timeoutFactor = detMat.pow(detMat.min(ticksSinceFailure / timeout, 1), 2);
  // Odds of 1 to 4 give 0.5, and the floor of 0.25 is reached at 1 to 16.
  const navalPowerFactor = detMat.clamp(detMat.pow(navalOdds, 0.5), 0.25, 1.5);
  // Two enemy provinces on the front give 0.6, and four or more give the floor of 0.3.
  const directBorderWidthFactor = detMat.max(0.3, 1 - 0.2 * frontWidth);
  // At 3150 pixels the remoteness is (3150 - 300) / 5700 = 0.5 and the factor 0.85.
  const distanceFactor = remoteness <= 0 ? 1 : detMat.max(0.7, 1 - remoteness * 0.3);
  const warDurationFactor = frontWidth > 0 ? getWarDurationFactor(country, enemy) : 1;
  return timeoutFactor * navalPowerFactor * directBorderWidthFactor * distanceFactor * warDurationFactor;
}

/** The enemy's provinces that the country, or an ally in the same war, can attack over land. */
function measureLandFront(country: Country, enemy: Country): number {
  // An ally's land counts only if that ally is also at war with this enemy, and land without an
  // owner does not count.
  const isBase = ({ ownerCountry: owner }: Province) =>
    owner !== null &&
    owner !== enemy &&
    (owner === country || (country.isAlliedWith(owner) && owner.isAtWarWith(enemy)));
  return countOf(enemy.provinceSet, ({ connectingProvinces }) => connectingProvinces.some(isBase));
}

/** Where there is a land front, it gets its chance first. */
function getWarDurationFactor(country: Country, enemy: Country): number {
  const { gameProcessor } = country;
  const war = gameProcessor.diplomacyProcessor.getWarBetween(country, enemy);
  if (!war) return 1;
  // The factor starts at 0.6, reaches 0.8 after six months and stays at 1 from twelve months on.
  return detMat.min(1, 0.6 + ((gameProcessor.gameTickCounter - war.warStartTick) / monthsToTicks(12)) * 0.4);
}
