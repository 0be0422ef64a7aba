// What speaks for and against a war on one country. Each factor is about 1, and the score is their product.

import { getNonAggressionPactDecayProgress, getPeaceTimeoutProgress } from '@/rules/diplomacy/terms';
import { RANKED_POWER_COUNT } from '@/simulation/analysis/GlobalAi';
import { gameConfig } from '@/simulation/config/gameConfig';
import type { Country } from '@/simulation/countries/Country';
import { countOf, someOf, sumOf } from '@/simulation/foundations/collections';
import { type Ideology, ideologies } from '@/simulation/kinds';
import { detMat } from '@/simulation/maths/detMat';
import { monthsToTicks } from '@/simulation/maths/time';
import { getOpeningRamp } from '../AiDirector';
import type { Surroundings } from './surroundings';

const { max, min, pow } = detMat;

/** From this many times the target's strength, a country hardly asks whether it is ready. */
const OVERWHELMING_ODDS = 3;
/** The distance factor falls from `near` to `far` over this many map pixels. */
const REACH = { near: 0.8, far: 0.25, pixels: 800 };
const BY_TARGETS_WARS = [0.9, 1, 1.1, 1.2];
const BY_COMMON_ENEMIES = [1, 0.8, 0.65, 0.55];
const BY_SHARED_ALLIES = [1, 1 - 0.15, 1 - 0.15 - 0.1, 1 - 0.15 - 0.1 - 0.1, 1 - 0.15 - 0.1 - 0.1 - 0.05];
/** The factor for a target that has declared hardly any wars, and for one that has declared seven. */
const BY_WARMONGERING: Record<Ideology, [number, number]> = {
  [ideologies.Democratic]: [0.5, 1.75],
  [ideologies.Authoritarian]: [0.8, 1.4],
  [ideologies.Communist]: [1, 1.2],
  [ideologies.Fascist]: [1, 1.2],
};

/** The last step holds for all higher counts. */
const byCount = (steps: number[], count: number) => steps[Math.min(count, steps.length - 1)]!;
const tickOf = (country: Country) => country.gameProcessor.gameTickCounter;

export type WarFactors = ReturnType<typeof computeWarFactors>;

export type WarFooting = ReturnType<typeof rateWarFooting>;

/** The factors that are the same against every target. */
export function rateWarFooting(own: Country) {
  return {
    readiness: rateReadiness(own),
    rest: rateRestSinceLastAttack(own),
    gameAge: getOpeningRamp(own.gameProcessor, tickOf(own)),
  };
}

/** In the order of multiplication. */
export function computeWarFactors(own: Country, target: Country, around: Surroundings, footing: WarFooting) {
  const { globalAi, aiDirector } = own.gameProcessor;
  const distance = globalAi.getCountryDistance(own.id, target.id);
  const isNextDoor = distance === 0;
  const isNextToAlly = !isNextDoor && around.allyNeighbours.has(target);
  const isOverseas = !isNextDoor && !isNextToAlly;
  const odds = own.stats.countryPowerScore / max(1, estimateDefence(own, target));
  const embolden = (value: number) => (odds > OVERWHELMING_ODDS ? (value + 1) / 2 : value);
  const warDifficulty = embolden(
    max(0.3, 1 - own.militaryPressureScore * gameConfig.aiWarDifficultyPressureMultiplier),
  );
  const attacksProtege = someOf(own.countriesGuaranteeingSet, (protege) => target.isAtWarWith(protege));
  const sharedAllies = countOf(own.countriesAlliedWithSet, (ally) => ally.isAlliedWith(target));
  const commonEnemies = countOf(own.countriesAtWarWithSet, (enemy) => enemy.isAtWarWith(target));
  const { terrainFactor, buildingWorth } = rateLand(target);

  return {
    aggressiveness: own.aiAggressiveness * aiDirector.aggressivenessMultiplier,
    distance: isNextDoor ? 1 : rateDistance(own, target, distance, isOverseas),
    navalSuperiority: isOverseas ? rateNavy(own, target) : 1,
    countrySize: max(min(0.75 * odds, 1.5), 0.5),
    readiness: embolden(footing.readiness),
    currentWarDifficulty: isNextDoor && isWayAroundFront(own, target) ? max(warDifficulty, 0.75) : warDifficulty,
    enemyCountryNumberOfWars: byCount(BY_TARGETS_WARS, target.warMap.size),
    enemyCountryWouldConnectSeperateCountryBlobsFactor: around.blobConnectors.has(target) ? 1.4 : 1,
    enemyWouldConnectToAllyFactor: around.allyConnectors.has(target) ? 1.5 : 1,
    recentWarFactor: footing.rest,
    gameStartFactor: footing.gameAge,
    enemyDeclaredWarsFactor: rateWarmongering(own, target),
    ideologyDifferenceFactor: target.ideology === own.ideology ? 0.95 : 1.2,
    terrainFactor,
    buildingWorth,
    biggestThreat: target === around.biggestThreat ? rateChanceAgainstThreat(target) : 1,
    allyAtWar: rateAllysWar(own, target) ?? (isNextToAlly ? 0.25 : 1),
    randomRelationsWithCountryFactor: (1 - (own.countryRelationsTickerMap.get(target.id) ?? 0)) / 4 + 0.75,
    enemyAttackingGuaranteedCountry: attacksProtege ? 1.25 : 1,
    enemyIsAllyOfAlly: byCount(BY_SHARED_ALLIES, sharedAllies),
    borderQuality: isNextDoor ? rateBorder(own, target) : 1,
    commonEnemy: byCount(BY_COMMON_ENEMIES, commonEnemies),
    isAllyFactor: own.isAlliedWith(target) ? 0.85 : 1,
    hasCasusBelli: own.holdsCasusBelliAgainst(target) ? 2 : 1,
    nonAggressionPact: ratePact(own, target),
    peaceTimeout: ratePeaceAge(own, target),
    humanTarget: target.isHuman ? gameConfig.difficultyModifiers.aiWarTargetHumanScore : 1,
  };
}

/** As of the last world analysis. */
const doesCountryBorderCountry = (a: Country, b: Country) =>
  b.gameProcessor.globalAi.getCountryNeighbourIdSet(b.id).has(a.id);

/** The target's power, and a share of that of everybody who may come to its help. */
function estimateDefence(own: Country, target: Country): number {
  let power = target.stats.countryPowerScore;
  const addHelpers = (helpers: Set<Country>, shareNextDoor: number) => {
    for (const helper of helpers) {
      if (own.isAtWarWith(helper)) continue;
      power += helper.stats.countryPowerScore * (doesCountryBorderCountry(helper, target) ? shareNextDoor : 0.1);
    }
  };
  addHelpers(target.countriesAlliedWithSet, 0.3);
  addHelpers(target.countriesGuaranteeingThisCountrySet, 0.2);
  return power;
}

/** Between great powers, distance is little protection. */
function rateDistance(own: Country, target: Country, distance: number, isOverseas: boolean): number {
  const { globalAi } = own.gameProcessor;
  const { near, far, pixels } = REACH;
  const value = max(far, near + ((far - near) / pixels) * min(distance, pixels)) * (isOverseas ? 0.6 : 1);
  const rank = globalAi.getCountryPowerRank(own.id);
  return rank >= 0 && globalAi.isSignificantPower(target.id)
    ? value + (1 - value) * (1 - rank / RANKED_POWER_COUNT)
    : value;
}

function rateNavy(own: Country, target: Country): number {
  const ratio = own.stats.countryNavalPowerScore / max(1, target.stats.countryNavalPowerScore);
  return max(gameConfig.aiOverseasNavalInferiorityFloor, min(1, pow(ratio, 0.5)));
}

function rateReadiness({ manpower, provinceSet, unitSet, stats }: Country): number {
  const men = min(manpower / max(1, 2000 * provinceSet.size), 1);
  const army = min(0.5 + (unitSet.size / max(1, provinceSet.size)) * 0.5, 1);
  const money = min(pow(stats.moneyGain, 0.6), 1);
  const supplies = min(pow(stats.supplyOverall, 0.8), 1);
  return men * army * ((money + supplies) / 2);
}

/** A small neighbour through whose land an enemy can be outflanked. */
function isWayAroundFront(own: Country, target: Country): boolean {
  if (target.provinceSet.size >= own.provinceSet.size / 4 || !own.holdsCasusBelliAgainst(target)) return false;
  return someOf(
    own.countriesAtWarWithSet,
    (enemy) => doesCountryBorderCountry(target, enemy) && doesCountryBorderCountry(own, enemy),
  );
}

function rateRestSinceLastAttack(own: Country): number {
  let lastAttackTick = 0;
  for (const war of own.warMap.values()) {
    if (war.isOnAttackingSide(own) && !war.isDefendingAlly) lastAttackTick = Math.max(lastAttackTick, war.warStartTick);
  }
  const enemyProvinces = sumOf(own.countriesAtWarWithSet, ({ provinceSet }) => provinceSet.size);
  const restTicks = monthsToTicks(5) * (enemyProvinces === 0 ? 0.6 : 1);
  return pow(min((tickOf(own) - lastAttackTick) / restTicks, 1), 2);
}

function rateWarmongering(own: Country, { declaredWarsCount }: Country): number {
  const [low, high] = BY_WARMONGERING[own.ideology];
  return declaredWarsCount === 0 ? 1 : low + (high - low) * min(1, declaredWarsCount / 7);
}

/** How hard the land is to take, and what it is worth. */
function rateLand({ provinceSet }: Country) {
  let mountains = 0;
  let forts = 0;
  let factories = 0;
  for (const { isMountains, buildings } of provinceSet) {
    if (isMountains) mountains++;
    forts += buildings.fort ?? 0;
    factories += buildings.suppliesFactory ?? 0;
  }
  return {
    terrainFactor: 1 - ((mountains + 0.2 * forts) / provinceSet.size) * 0.5,
    buildingWorth: provinceSet.size <= 2 ? 1 : min(0.75 + min(factories / 30, 1), 1.25),
  };
}

/** The most dangerous neighbour is left alone until he is busy. */
function rateChanceAgainstThreat({ warMap }: Country): number {
  return warMap.size === 0 ? 0.8 : min(0.9 + 0.1 * warMap.size, 2);
}

/** The longer an ally fights the target alone, the harder it is to stand by. Null when none does. */
function rateAllysWar(own: Country, target: Country): number | null {
  for (const ally of own.countriesAlliedWithSet) {
    const war = ally.isAtWarWith(target) && own.gameProcessor.diplomacyProcessor.getWarBetween(ally, target);
    if (war) return 1 + (2.2 - 1) * min((tickOf(own) - war.warStartTick) / monthsToTicks(12), 1);
  }
  return null;
}

/** A single crossing is bad, and so is a border that is all straits. */
function rateBorder(own: Country, target: Country): number {
  let crossings = 0;
  let overWater = 0;
  for (const { connectingProvinces, waterLinkMap } of own.provinceSet) {
    for (const next of connectingProvinces) {
      if (next.ownerCountry !== target) continue;
      crossings++;
      if (waterLinkMap.has(next)) overWater++;
    }
  }
  return (crossings === 1 ? 0.9 : 1) * (crossings > 0 && overWater === crossings ? 0.9 : 1);
}

/** A fresh pact protects; an old one has lulled the victim. */
function ratePact(own: Country, target: Country): number {
  const signedTick = own.nonAggressionPactMap.get(target.id);
  if (signedTick === undefined) return 1;
  const { nonAggressionPactWarScoreModifier: fresh, nonAggressionPactWarScoreModifierMax: old } = gameConfig;
  return fresh + (old - fresh) * getNonAggressionPactDecayProgress(tickOf(own) - signedTick);
}

function ratePeaceAge(own: Country, target: Country): number {
  const peaceTick = own.gameProcessor.diplomacyProcessor.getPeaceSignedTick(own, target);
  if (peaceTick === null) return 1;
  const progress = getPeaceTimeoutProgress(tickOf(own) - peaceTick);
  return progress * (0.2 + 0.8 * progress);
}
