// Cooldowns, penalties and limits of diplomacy, shared by the rules, the computer players and the interface.

import { gameConfig } from '@/simulation/config/gameConfig';
import type { Country } from '@/simulation/countries/Country';
import { getIdeologyModifier } from '@/simulation/countries/ideologyModifiers';
import { sumOf } from '@/simulation/foundations/collections';
import { detMat } from '@/simulation/maths/detMat';
import { monthsToTicks, yearsToTicks } from '@/simulation/maths/time';
import { actionTypes } from '@/simulation/orders/actions';
import type { Province } from '@/simulation/provinces/Province';
import { withPuppets } from '@/simulation/wars/allegiance';

/** World tension never makes a justification cheaper or quicker than this share of its base. */
const CASUS_BELLI_FLOOR = 0.25;

/** The key in `lastDiplomaticActionTimes` of the last transfer of provinces to anybody. */
export const transferProvincesCooldownKey = `${actionTypes.TRANSFER_PROVINCES}_any`;

export function getDiplomaticActionTimeoutTicks(actionType: number): number {
  return actionType === actionTypes.TRANSFER_PROVINCES
    ? gameConfig.transferProvincesActionTimeoutTicks
    : gameConfig.diplomacyActionTimeoutTicks;
}

/** A puppet decides on nothing but land that it is offered. */
export function canAnswerProposal(country: Country, proposalType: number): boolean {
  return !country.puppetMasterCountry || proposalType === actionTypes.TRANSFER_PROVINCES;
}

export function getProvinceTransferCooldownRemainingTicks(
  lastTimes: ReadonlyMap<string, number> | null | undefined,
  tick: number,
): number {
  const lastTick = lastTimes?.get(transferProvincesCooldownKey);
  if (lastTick === undefined) return 0;
  return detMat.max(0, monthsToTicks(gameConfig.transferProvincesCooldownMonths) - (tick - lastTick));
}

export function getMaxVolunteerDivisions(landUnitCount: number): number {
  const share = detMat.floor(landUnitCount * gameConfig.volunteerMaxDivisionFraction);
  return detMat.min(share, gameConfig.volunteerMaxDivisions);
}

export function getMaxTransferProvinceCount(country: Country): number {
  const share = detMat.floor(country.provinceSet.size * gameConfig.transferProvincesMaxFraction);
  return detMat.min(gameConfig.transferProvincesMaxCount, detMat.max(1, share));
}

export function getProvinceTransferDevastation(count: number): number {
  return count * gameConfig.transferProvincesDevastationPerProvince;
}

/** A country neither gives away its homeland nor hides an enemy's core with somebody who is not in that war. */
export function canTransferProvinceTo(province: Province, giver: Country, receiver: Country): boolean {
  if (province.isCoreOf(giver) && !province.isCoreOf(receiver)) return false;
  return [...giver.countriesAtWarWithSet].every((enemy) => !province.isCoreOf(enemy) || receiver.isAtWarWith(enemy));
}

/** How much of a span of years has passed, from 0 to 1. */
function progressOver(years: number, ticks: number): number {
  const span = yearsToTicks(years);
  return span <= 0 ? 1 : detMat.clamp(ticks / span, 0, 1);
}

export function getNonAggressionPactDecayProgress(ticksSincePact: number): number {
  return progressOver(gameConfig.nonAggressionPactDecayYears, ticksSincePact);
}

export function getNonAggressionPactDevastationPenalty(ticksSincePact: number): number {
  return gameConfig.nonAggressionPactDevastationPenalty * (1 - getNonAggressionPactDecayProgress(ticksSincePact));
}

export function getEarlyPeaceDevastationPenalty(warAgeTicks: number): number {
  return gameConfig.earlyPeaceDevastationPenalty * (1 - progressOver(gameConfig.earlyPeaceDecayYears, warAgeTicks));
}

export function getPeaceTimeoutProgress(ticksSincePeace: number): number {
  return progressOver(gameConfig.peaceTimeoutYears, ticksSincePeace);
}

export function getPeaceTimeoutDevastationPenalty(peaceTick: number | null | undefined, tick: number): number {
  if (peaceTick == null) return 0;
  return gameConfig.peaceTimeoutDevastationPenalty * (1 - getPeaceTimeoutProgress(tick - peaceTick));
}

/** Money and ticks that a justification takes. */
export function calculateCasusBelliCost(
  country: { grossIncome?: number; ideology?: number },
  worldTension: number | null | undefined,
  index: number,
): { cost: number; timeToBuild: number } {
  const type = gameConfig.casusBelliTypes[index];
  if (!type) return { cost: 0, timeToBuild: 0 };
  const { baseCost = 0, baseTimeToBuild = 0 } = type;
  const calm = 1 - (worldTension ?? 0) * gameConfig.casusBelliWorldTensionReduction;
  const ideologyFactor = getIdeologyModifier(country.ideology, 'casusBelliCostModifier');
  const adjust = (amount: number, base: number) =>
    detMat.round(detMat.max(amount * calm, CASUS_BELLI_FLOOR * base) * ideologyFactor);
  return {
    cost: adjust(baseCost + (country.grossIncome ?? 0) * gameConfig.casusBelliIncomeMultiplier, baseCost),
    timeToBuild: adjust(baseTimeToBuild, baseTimeToBuild),
  };
}

/** Takes a country, or a snapshot's counts. The provinces of puppets count too. */
export function getMaxPuppetCount(source: Country | { provinceCount?: number; puppetProvinceCount?: number }): number {
  const provinces =
    'provinceSet' in source
      ? sumOf(withPuppets(source), (country) => country.provinceSet.size)
      : (source.provinceCount ?? 0) + (source.puppetProvinceCount ?? 0);
  return detMat.round(provinces / gameConfig.puppetLimitProvinceDivisor);
}
