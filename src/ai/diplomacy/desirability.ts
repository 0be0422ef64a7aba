// What each treaty, embargo or call to arms is worth to the country that would propose or accept it. Above 0 it is wanted.

import type { GlobalAi } from '@/simulation/analysis/GlobalAi';
import { getWorstWarMomentum } from '@/simulation/analysis/wars';
import { gameConfig } from '@/simulation/config/gameConfig';
import type { Country } from '@/simulation/countries/Country';
import { countOf, sumOf } from '@/simulation/foundations/collections';
import { ideologies } from '@/simulation/kinds';
import { detMat } from '@/simulation/maths/detMat';
import { monthsToTicks, yearsToTicks } from '@/simulation/maths/time';
import type { War } from '@/simulation/wars/War';
import { type Factors, fade, getPowerRatio, isAlliedToEnemyOf, sumFactors } from './relations';

const { abs, clamp, max, min } = detMat;

/** Map pixels. */
const FAR_AWAY = 3000;
/**
 * Negative values make a country hold on to its wars. Ideologies not listed count as 0 where this
 * is read.
 */
const PEACE_BY_IDEOLOGY: Record<number, number> = { [ideologies.Fascist]: -0.15, [ideologies.Communist]: -0.08 };

/**
 * The terms are kept by name next to their sum, so they can be shown one by one or have their
 * signs turned.
 */
export interface Desirability {
  score: number;
  factors: Factors;
}

export const rated = (factors: Factors): Desirability => ({ score: sumFactors(factors), factors });
const powerOf = (country: Country) => country.stats.countryPowerScore;

/**
 * Grows evenly up to `FAR_AWAY` and stays level beyond it. At 1500 pixels and weight 1 it is -0.2,
 * and it never falls below -0.4 times the weight.
 */
export function computeDistancePenalty(distance: number, weight = 1): number {
  return -0.4 * min(distance / FAR_AWAY, 1) * weight;
}

/** A peaceable country keeps out of other people's affairs. */
export function computeNeutralityPenalty(country: Country, weight: number): number {
  // With a threshold of 0.5, an aggressiveness of 0.3 and a weight of 0.5, this is -0.1. At or
  // above the threshold nothing is taken off.
  return -max(0, gameConfig.neutralityAggressivenessThreshold - country.aiAggressiveness) * weight;
}

export function evaluateAllianceDesirability(
  own: Country,
  other: Country,
  relations: number,
  distance: number,
  tick?: number,
): Desirability {
  const factors: Factors = {
    base: -0.25,
    relationsFactor: relations,
    strengthFactor: rateStrengthAsAlly(getPowerRatio(other, own)),
    commonEnemiesFactor: rateCommonEnemies(own, other),
    neutralityFactor: computeNeutralityPenalty(own, 0.5),
    distanceFactor: computeDistancePenalty(distance),
  };
  // Puppets and the puppet master are taken out of the count, as those ties are not alliances of
  // choice. Six allies, two of them puppets, leave 4 and cost 0.12; the cap of 0.5 is reached at
  // 17.
  const chosenAllies =
    own.countriesAlliedWithSet.size - own.puppetCountriesSet.size - (own.puppetMasterCountry ? 1 : 0);
  if (chosenAllies > 0) factors.existingCommitmentsFactor = -min(0.5, 0.03 * chosenAllies);
  // Without a `tick` there is no way to date the break, so no grudge is counted.
  const grudge = remember(-0.5, own.diplomaticActionHistory.get(other.id)?.allianceBroken, tick, monthsToTicks(12));
  if (grudge) factors.recentAllianceBreakFactor = grudge;
  return rated(factors);
}

/** What still counts of something that may never have happened. */
export function remember(weight: number, then: number | undefined, now: number | undefined, spanTicks: number): number {
  // Compared with undefined and not tested for truth, because tick 0 is a valid moment.
  return then === undefined || now === undefined ? 0 : fade(weight, now - then, spanTicks);
}

function rateStrengthAsAlly(ratio: number): number {
  // An ally twice as strong adds 0.05, and one three times as strong or more adds the full 0.1.
  if (ratio >= 1) return 0.1 * min(1, (ratio - 1) / 2);
  // At half the strength this is -0.025. A ratio of 0 is caught first, so it is not divided by.
  return ratio > 0 ? -0.05 * min(1, (1 / ratio - 1) / 2) : -0.05;
}

function rateCommonEnemies(own: Country, other: Country): number {
  if (!other.isAtWar) return 0;
  // Measured against the weaker of the two partners, and at least 1 so that the division below
  // holds.
  const weakerPower = max(1, min(powerOf(own), powerOf(other)));
  const danger = sumOf(other.countriesAtWarWithSet, (enemy) => {
    if (enemy === own) return 0;
    // An enemy with half the weaker partner's power or less poses no menace. One with 250 against
    // 100 gives 2: that is worth 0.2 if the own country fights it too, else 0.06 times the
    // hostility towards it.
    const menace = powerOf(enemy) / weakerPower - 0.5;
    return own.isAtWarWith(enemy)
      ? clamp(0.1 * menace, 0, 0.5)
      : clamp(0.03 * menace, 0, 0.15) * getHostilityWeight(own, enemy);
  });
  return min(0.45, danger);
}

/** From 0 to 1, by the relations of the country's last diplomacy step. */
function getHostilityWeight(own: Country, other: Country): number {
  // Reads stored relations instead of computing them, so a country without an actor or without an
  // entry counts as not hostile. A total of -0.1 gives 0.2, and -0.5 or worse gives 1.
  const relations = own.gameProcessor.AI_ACTORS.get(own.id)?.diplomacyAi.countryRelationsMap.get(other.id);
  return relations ? clamp(-relations.totalRelationsValue / 0.5, 0, 1) : 0;
}

export function evaluateNonAggressionPactDesirability(
  own: Country,
  other: Country,
  relations: number,
  distance: number,
): Desirability {
  // The double weight lets distance cost up to 0.8, more than in the other ratings.
  const factors: Factors = {
    base: -0.3,
    relationsFactor: relations,
    distanceFactor: computeDistancePenalty(distance, 2),
  };
  const threat = getPowerRatio(other, own);
  // A neighbour twice as strong adds 0.15; from three times the strength on it stays at 0.3.
  if (threat > 1) factors.threatSecurityFactor = clamp(0.15 * (threat - 1), 0, 0.3);
  // Aggressiveness counts in favour here, unlike in the peace rating.
  factors.neutralityFactor = 0.25 * own.aiAggressiveness;
  const pacts = own.nonAggressionPactMap.size;
  if (pacts > 0) factors.existingCommitmentsFactor = -min(1, 0.1 * pacts);
  if (own.ideology === ideologies.Democratic) factors.ideologyFactor = -0.2;
  return rated(factors);
}

export function evaluatePeaceDesirability(
  own: Country,
  other: Country,
  maxProvincesCount: number,
  tick: number,
  globalAi: GlobalAi,
): Desirability {
  const war = own.gameProcessor.diplomacyProcessor.getWarBetween(own, other);
  // With no war between the two there is nothing to weigh, so the result is an empty set of terms
  // with score 0.
  if (!war) return rated({});
  const lostCores = countOf(own.coreProvinceSet, ({ ownerCountry }) => ownerCountry === other);
  // Allies that are puppets are not counted as comrades.
  const comrades = countOf(own.countriesAlliedWithSet, (ally) => !ally.puppetMasterCountry && ally.isAtWarWith(other));
  // Having 6 provinces left of a peak of 8 adds 0.1. The war length term starts at -0.3, passes 0
  // after four years and has no upper limit, so it stands at 0.3 after eight. The odds are taken
  // against all current enemies together, not just the one that is offered peace.
  return rated({
    provinceLossFactor: 0.4 * max(0, 1 - own.provinceSet.size / maxProvincesCount),
    enemyHoldsCoresFactor: -min(0.8, 0.1 * lostCores),
    devastationFactor: globalAi.getCountryAverageDevastation(own.id),
    warLengthFactor: -0.3 * (1 - (tick - war.warStartTick) / yearsToTicks(4)),
    alliesAtWarFactor: -0.1 * min(comrades, 3),
    aggressivenessFactor: -0.5 * own.aiAggressiveness,
    relativeStrengthFactor: rateOdds(powerOf(own) / max(1, sumOf(own.countriesAtWarWithSet, powerOf))),
    multipleWarsFactor: min(0.2, 0.1 * (own.warMap.size - 1)),
    stalemateFactor: 0.15 * (1 - abs(war.warMomentum)),
    ideologyFactor: PEACE_BY_IDEOLOGY[own.ideology] ?? 0,
    recentWarDeclarationFactor: rateFreshAttacks(own, war, tick),
  });
}

function rateOdds(strength: number): number {
  // Between 0.6 and 1.4 the odds have no say. At 0.3 the wish for peace rises by 0.25, and from
  // 2.0 on it drops by the full 0.5.
  if (strength < 0.6) return 0.5 * (1 - strength / 0.6);
  return strength > 1.4 ? -0.5 * min(1, (strength - 1.4) / 0.6) : 0;
}

/** A country that has just been attacked from behind by a serious enemy wants its hands free. */
function rateFreshAttacks(own: Country, ratedWar: War, tick: number): number {
  let alarm = 0;
  for (const war of own.warMap.values()) {
    // The rated war is skipped because only the other wars can make its end useful.
    if (war === ratedWar || !war.isOnDefendingSide(own)) continue;
    if (war.attackingCountry.provinceSet.size < own.provinceSet.size / 2) continue;
    // Takes the strongest alarm instead of a sum, so several attacks count no more than the
    // freshest one. After three months it is 0.1, after six nothing.
    alarm = max(alarm, 0.2 * (1 - min(1, (tick - war.warStartTick) / monthsToTicks(6))));
  }
  return alarm;
}

export function evaluateVolunteerAcceptanceDesirability(own: Country, relations: number): Desirability {
  const factors: Factors = { relationsFactor: relations, base: 0.25 };
  // A negative momentum turns into a bonus: at -1 it adds 0.3.
  if (own.isAtWar) factors.warMomentumFactor = -0.3 * getWorstWarMomentum(own);
  return rated(factors);
}

export function evaluateEmbargoHostility(
  own: Country,
  other: Country,
  relations: number,
  distance: number,
  tick?: number,
): Desirability {
  // Here a high score means hostility, so the relations enter with their sign turned. Ending an
  // embargo is rated by negating these very terms.
  const factors: Factors = {
    base: -0.3,
    relationsFactor: -relations,
    distanceFactor: computeDistancePenalty(distance, 0.5),
    neutralityFactor: computeNeutralityPenalty(own, 0.5),
  };
  if (isAlliedToEnemyOf(own, other)) factors.alliedToEnemiesFactor = 0.2;
  const bitterness = remember(0.5, own.diplomaticActionHistory.get(other.id)?.peaceSigned, tick, yearsToTicks(2));
  if (bitterness) factors.recentlyAtWarFactor = bitterness;
  return rated(factors);
}

export function evaluateGuaranteeDesirability(
  own: Country,
  other: Country,
  relations: number,
  distance: number,
): Desirability {
  // The size term is 0 at one and a half times the other's provinces and reaches its cap of 0.25
  // at four times.
  return rated({
    base: -0.25,
    relationsFactor: relations,
    distanceFactor: computeDistancePenalty(distance),
    sizeFactor: clamp(0.1 * (own.provinceSet.size / max(1, other.provinceSet.size) - 1.5), 0, 0.25),
    supplyFactor: max(-0.2, 0.2 * (own.stats.supplyOverall - 0.5)),
    neutralityFactor: computeNeutralityPenalty(own, 0.5),
  });
}

/** Relations and distance are those to the country that calls for help. */
const evaluateDefendCallDesirability =
  (reluctance: number) =>
  (own: Country, attacker: Country | null | undefined, relations: number, distance: number): Desirability =>
    rated({
      baseReluctanceFactor: reluctance,
      relationsFactor: relations,
      supplyFactor: max(-0.2, 0.3 * (own.stats.supplyOverall - 0.3)),
      warExhaustionFactor: -0.6 * own.militaryPressureScore,
      ...(attacker && { strengthDiffFactor: clamp(0.2 * (getPowerRatio(own, attacker) - 1), -0.3, 0.3) }),
      distanceFactor: computeDistancePenalty(distance),
    });

/**
 * Both calls share one formula and differ only in the starting term. Twice the attacker's power
 * adds 0.2; without a known attacker that term is left out.
 */
export const evaluateDefendAllyDesirability = evaluateDefendCallDesirability(0.25);
export const evaluateDefendGuaranteeDesirability = evaluateDefendCallDesirability(0.2);
