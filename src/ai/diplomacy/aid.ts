// What it is worth to a country to help another in its war, with volunteers or with gifts. Above 0 it is wanted.

import { findNewestWar, getWorstWarMomentum } from '@/simulation/analysis/wars';
import type { Country } from '@/simulation/countries/Country';
import { countOf, someOf } from '@/simulation/foundations/collections';
import { detMat } from '@/simulation/maths/detMat';
import { yearsToTicks } from '@/simulation/maths/time';
import { facesEnemyOf } from '@/simulation/wars/allegiance';
import { computeDistancePenalty, computeNeutralityPenalty, type Desirability, rated } from './desirability';
import { areIdeologiesCompatible, type Factors } from './relations';

/**
 * Taken from `detMat` in place of `Math`, as in the other ratings.
 */
const { clamp, max, min } = detMat;

/**
 * Enemies whose ideology suits the own country are left out, so a war against them gives no reason
 * to help.
 */
const countHatedEnemiesOf = (own: Country, other: Country) =>
  countOf(other.countriesAtWarWithSet, ({ ideology }) => !areIdeologiesCompatible(own.ideology, ideology));

/**
 * Shared by sending and keeping volunteers, so both are judged on the same scale. Equal sizes add
 * 0.05, while 10 provinces against 40 give 0.1 * (0.25 - 0.5) = -0.025. A war of one's own costs
 * 0.5.
 */
function computeVolunteerTargetFactors(own: Country, other: Country, relations: number, distance: number): Factors {
  const [ours, theirs] = [own.provinceSet.size, other.provinceSet.size];
  return {
    base: -0.125,
    relationsFactor: 0.5 * relations,
    aggressivenessFactor: min(0.2, 0.3 * (own.aiAggressiveness - 0.3)),
    distanceFactor: computeDistancePenalty(distance),
    neutralityFactor: computeNeutralityPenalty(own, 0.25),
    fightingEnemiesFactor: min(0.3, 0.1 * countHatedEnemiesOf(own, other)),
    sizeFactor: 0.1 * (min(ours, theirs) / max(ours, theirs) - 0.5),
    ...(own.isAtWar && { ownWarFactor: -0.5 }),
  };
}

export function evaluateSendVolunteersTarget(
  own: Country,
  other: Country,
  relations: number,
  distance: number,
): Desirability | null {
  // An agreement in either direction rules out a new one, and so does a war between the two. Null
  // means that the question does not arise, which differs from a low score.
  const hasAgreement = own.volunteersSentMap.has(other.id) || own.volunteersReceivedMap.has(other.id);
  if (!other.isAtWar || hasAgreement || own.isAtWarWith(other)) return null;
  return rated(computeVolunteerTargetFactors(own, other, relations, distance));
}

/** The worth of keeping the volunteers there. */
export function evaluateRevokeVolunteersTarget(
  own: Country,
  other: Country,
  relations: number,
  distance: number,
): Desirability | null {
  if (!own.volunteersSentMap.has(other.id)) return null;
  // Once the other country is at peace, the lone factor of -1 replaces the usual terms, whatever
  // the relations.
  return rated(other.isAtWar ? computeVolunteerTargetFactors(own, other, relations, distance) : { noWarFactor: -1 });
}

/** Whether it has a front to hold is not asked here: that is dear, and matters only for a gift that is worth it. */
export function evaluateSendResourcesTarget(
  own: Country,
  other: Country,
  relations: number,
  distance: number,
  tick: number,
  lastGiftTick: number,
  giftTimeoutTicks: number,
): Desirability | null {
  const war = findNewestWar(other);
  if (!war) return null;
  const size = own.provinceSet.size;
  // The larger of land held and core land, so a country that has lost most of its provinces still
  // counts at its former size. With 10 own provinces against 5 held and 20 core ones, the size
  // term is -0.1 * (1 - 10 / 20) = -0.05.
  const theirSize = max(other.provinceSet.size, other.coreProvinceSet.size);
  // A gift made half a timeout ago still costs 0.5, and the cost is gone after the full timeout. A
  // war one year old adds 0.1 and one of two years nothing. A single hated enemy already reaches
  // the cap of 0.2.
  return rated({
    base: -0.125,
    timeoutFactor: min(0, (tick - lastGiftTick) / giftTimeoutTicks - 1),
    relationsFactor: 0.5 * relations,
    fightingEnemiesFactor: min(0.2, 0.2 * countHatedEnemiesOf(own, other)),
    sizeFactor: size >= theirSize ? 0.05 : -0.1 * (1 - size / theirSize),
    recentWarFactor: max(0, 0.2 * (1 - (tick - war.warStartTick) / yearsToTicks(2))),
    warMomentumFactor: -clamp(0.5 * getWorstWarMomentum(other), -0.3, 0.3),
    neutralityFactor: computeNeutralityPenalty(own, 0.25),
    distanceFactor: computeDistancePenalty(distance, 0.75),
    ownWarFactor: own.isAtWar ? -0.2 : 0,
    resourcesFactor: clamp(1.5 * (own.stats.supplyAmount / 2 + own.stats.moneyAmount / 2 - 0.3), -0.3, 0.3),
  });
}

/**
 * Walks the province set, so the cost grows with the size of the country.
 */
export function hasFront(country: Country): boolean {
  return someOf(country.provinceSet, (province) => facesEnemyOf(country, province));
}
