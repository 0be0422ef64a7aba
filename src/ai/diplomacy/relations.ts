// How much one country likes another.

import { GIFT_MEMORY_MONTHS } from '@/rules/diplomacy/transfers';
import { RANKED_POWER_COUNT } from '@/simulation/analysis/GlobalAi';
import type { Country } from '@/simulation/countries/Country';
import { type Ideology, ideologies } from '@/simulation/kinds';
import { detMat } from '@/simulation/maths/detMat';
import { monthsToTicks } from '@/simulation/maths/time';

const { clamp, max, min, pow } = detMat;
const { Democratic, Authoritarian, Communist, Fascist } = ideologies;

/** What the row thinks of the column. */
const IDEOLOGY_SCORES: Record<Ideology, Record<Ideology, number>> = {
  [Democratic]: { [Democratic]: 0.15, [Authoritarian]: 0.05, [Communist]: -0.1, [Fascist]: -0.2 },
  [Authoritarian]: { [Democratic]: 0.1, [Authoritarian]: 0.1, [Communist]: 0.1, [Fascist]: 0.1 },
  [Communist]: { [Democratic]: -0.05, [Authoritarian]: 0, [Communist]: 0.15, [Fascist]: -0.05 },
  [Fascist]: { [Democratic]: -0.25, [Authoritarian]: 0, [Communist]: -0.3, [Fascist]: 0.15 },
};
const GIFT_WORTH_OF_FULL_GRATITUDE = 10_000;

/** Named terms of a score. They are summed in this order, and the diplomacy window lists them by these names. */
export type Factors = Record<string, number>;

/** `totalRelationsValue` is the sum of the other terms, held between -1 and 1; positive is friendly. */
export type CountryRelations = ReturnType<typeof computeCountryRelations>;

interface Circumstances {
  /** Without it, gifts are not counted. */
  gameTickCounter?: number;
  relationsTicker?: number;
  worldTension?: number;
  distance?: number;
  powerRank?: number;
}

export function sumFactors(factors: Factors): number {
  let sum = 0;
  for (const name in factors) sum += factors[name]!;
  return sum;
}

export function areIdeologiesCompatible(a: Ideology, b: Ideology): boolean {
  return a === b || a === Authoritarian || b === Authoritarian;
}

export const getPowerRatio = (country: Country, to: Country) =>
  country.stats.countryPowerScore / max(1, to.stats.countryPowerScore);

/** How far a country has grown beyond the cores it started with. */
function computeAggressivenessScore(country: Country): number {
  return 0.0065 * max(0, country.provinceSet.size - country.startingCoreProvinceIdSet.size);
}

export function isAlliedToEnemyOf(own: Country, other: Country): boolean {
  return overlap(own.countriesAtWarWithSet, other.countriesAlliedWithSet);
}

// Hot: these two are asked of every pair of countries, and most of the sets are empty.

function overlap(some: Set<Country>, others: Set<Country>): boolean {
  if (some.size === 0 || others.size === 0) return false;
  for (const country of some) if (others.has(country)) return true;
  return false;
}

function hasSovereignAllyAmong(own: Country, countries: Set<Country>): boolean {
  if (countries.size === 0 || own.countriesAlliedWithSet.size === 0) return false;
  for (const country of countries) if (!country.puppetMasterCountry && own.isAlliedWith(country)) return true;
  return false;
}

export function computeCountryRelations(own: Country, other: Country, circumstances: Circumstances = {}) {
  const { gameTickCounter, relationsTicker = 0, worldTension = 0, distance = 0, powerRank = -1 } = circumstances;
  const isAlly = own.isAlliedWith(other);
  const isEnemy = own.isAtWarWith(other);
  const sharesEnemy = overlap(own.countriesAtWarWithSet, other.countriesAtWarWithSet);

  const relations = {
    ideologyScore: IDEOLOGY_SCORES[own.ideology][other.ideology],
    aggressivenessScore: rateExpansion(own, other, distance, powerRank),
    allianceBonus: isAlly ? 0.25 : 0,
    warPenalty: isEnemy ? -0.5 : 0,
    embargoingPenalty: own.countriesEmbargoingSet.has(other) ? -0.1 : 0,
    atWarWithAllyPenalty: !isEnemy && hasSovereignAllyAmong(own, other.countriesAtWarWithSet) ? -0.35 : 0,
    alliedToAlliesBonus: !isAlly && hasSovereignAllyAmong(own, other.countriesAlliedWithSet) ? 0.15 : 0,
    alliedToEnemiesPenalty: !isEnemy && isAlliedToEnemyOf(own, other) ? -0.3 : 0,
    atWarWithSameEnemyBonus: !isAlly && !isEnemy && sharesEnemy ? 0.2 : 0,
    resourceGiftBonus: gameTickCounter === undefined ? 0 : rateGifts(own, other, gameTickCounter),
    randomRelationTicker: clamp(0.3 * relationsTicker, -0.3, 0.3),
    worldTensionEffect: 0,
    totalRelationsValue: 0,
  };
  // Tension strengthens friendship and hostility alike.
  const calmSum = sumFactors(relations);
  if (worldTension > 0) relations.worldTensionEffect = calmSum * worldTension * 0.3;
  relations.totalRelationsValue = clamp(calmSum + relations.worldTensionEffect, -1, 1);
  return relations;
}

/** The relations as they stand in the country's world right now. */
export function computeCurrentRelations(own: Country, other: Country): CountryRelations {
  const { globalAi, gameTickCounter } = own.gameProcessor;
  return computeCountryRelations(own, other, {
    gameTickCounter,
    relationsTicker: own.countryRelationsTickerMap.get(other.id),
    worldTension: globalAi.worldTension,
    distance: globalAi.getCountryDistance(own.id, other.id),
    powerRank: globalAi.getCountryPowerRank(own.id),
  });
}

/** A conqueror is feared the more, the nearer and stronger he is. To a great power nothing is far away. */
function rateExpansion(own: Country, other: Country, distance: number, powerRank: number): number {
  let mistrust = areIdeologiesCompatible(own.ideology, other.ideology) ? 0.5 : 1;
  if (own.isAlliedWith(other)) mistrust *= 0.7;
  const growth = pow(min(computeAggressivenessScore(other) * mistrust, 1), 1.3);
  let nearness = 1 - min(distance / 4500, 0.9);
  if (powerRank >= 0) nearness += 0.7 * (1 - powerRank / RANKED_POWER_COUNT) * (1 - nearness);
  return -0.5 * growth * nearness * min(1, getPowerRatio(other, own));
}

function rateGifts(own: Country, giver: Country, tick: number): number {
  const gifts = own.diplomaticActionHistory.get(giver.id)?.resourcesSent;
  if (!gifts) return 0;
  let worth = 0;
  for (const [giftTick, amount] of gifts) worth += fade(amount, tick - giftTick, monthsToTicks(GIFT_MEMORY_MONTHS));
  return min(0.5, (worth / GIFT_WORTH_OF_FULL_GRATITUDE) * 0.5);
}

/** What is left of a memory that fades evenly. */
export function fade(weight: number, ageTicks: number, spanTicks: number): number {
  return ageTicks < spanTicks ? weight * (1 - ageTicks / spanTicks) : 0;
}
