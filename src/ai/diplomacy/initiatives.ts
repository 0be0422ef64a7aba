// What a country does of its own accord when it is not starting a war.

import type { Country } from '@/simulation/countries/Country';
import { unitCategories } from '@/simulation/kinds';
import { detMat } from '@/simulation/maths/detMat';
import { actionTypes, type GameOrder } from '@/simulation/orders/actions';
import { countUnits } from '@/simulation/utilFuncs/countryStats';
import { getMaxTransferProvinceCount, getMaxVolunteerDivisions } from '@/simulation/utilFuncs/diplomacy';
import { findByIds } from '@/simulation/utilFuncs/values';
import { findHighest, findHighestThenLowestId } from '../ordering';
import {
  evaluateRevokeVolunteersTarget,
  evaluateSendResourcesTarget,
  evaluateSendVolunteersTarget,
  hasFront,
} from './aid';
import type { DiplomacyAi } from './DiplomacyAi';
import { computeProposalScore, getHysteresis, getProposalBase } from './diplomacyScoring';

const { floor, max, min } = detMat;
const { DECLARE_EMBARGO, OFFER_ALLIANCE, SEND_RESOURCES, SEND_VOLUNTEERS } = actionTypes;

/** A gift is this many resource ticks' gain, and is made only from `least` up. Money is in hundredths. */
const GIFTS = {
  money: { resourceType: 0, gains: 20, least: 3000 },
  supplies: { resourceType: 1, gains: 50, least: 500 },
};
const WELL_SUPPLIED = 1500;

/** An initiative that is chosen now and ordered later, behind the answers of the same step. */
export interface DeferredAction {
  execute(): void;
}

export const NO_ACTION: DeferredAction = { execute() {} };

export type OrderAtCountry = Extract<GameOrder, { targetCountryId: number }>;

/** Everything that the country would like to propose or end, most urgent first. Worked out only as far as it is read. */
export function* getDiplomaticActionList(ai: DiplomacyAi): Generator<OrderAtCountry> {
  for (const other of ai.getOtherCountries()) {
    if (other.puppetMasterCountry) continue;
    for (const type of listApproachesTo(other, ai)) yield { type, targetCountryId: other.id };
  }
}

function* listApproachesTo(other: Country, ai: DiplomacyAi) {
  const own = ai.country;
  const scoreOf = (type: number) => computeProposalScore(own, other, type, ai.getRelationsValue(other));
  const wants = (type: number) => scoreOf(type) >= 0;
  const regrets = (type: number) => scoreOf(type) < -getHysteresis(type);
  const hasEmbargo = own.countriesEmbargoingSet.has(other);

  if (own.isAtWarWith(other)) {
    if (wants(actionTypes.OFFER_PEACE)) yield actionTypes.OFFER_PEACE;
    return;
  }
  if (own.isAlliedWith(other)) {
    if (!own.isPuppetOf(other) && regrets(OFFER_ALLIANCE)) yield actionTypes.EXIT_ALLIANCE;
  } else {
    const { OFFER_NON_AGGRESSION_PACT: PACT, GUARANTEE } = actionTypes;
    if (!hasEmbargo && wants(DECLARE_EMBARGO)) yield DECLARE_EMBARGO;
    if (wants(OFFER_ALLIANCE)) yield OFFER_ALLIANCE;
    if (!own.isNonAggressionPactWith(other) && wants(PACT)) yield PACT;
    if (!own.countriesGuaranteeingSet.has(other) && wants(GUARANTEE)) yield GUARANTEE;
  }
  if (hasEmbargo && regrets(DECLARE_EMBARGO)) yield actionTypes.OFFER_END_EMBARGO;
}

export function planVolunteerRecall(ai: DiplomacyAi): OrderAtCountry | undefined {
  const receivers = findByIds(ai.gameProcessor.COUNTRIES, ai.country.volunteersSentMap.keys());
  const worst = findHighest(receivers, (other) => {
    const worth = evaluateRevokeVolunteersTarget(ai.country, other, ai.getRelationsValue(other), ai.getDistance(other));
    const score = (worth?.score ?? Infinity) + getProposalBase(SEND_VOLUNTEERS);
    return score < -getHysteresis(SEND_VOLUNTEERS) ? -score : -Infinity;
  });
  return worst && { type: actionTypes.REMOVE_VOLUNTEERS, targetCountryId: worst.id };
}

export function planVolunteerOffer(ai: DiplomacyAi): OrderAtCountry | undefined {
  const own = ai.country;
  if (own.isAtWar) return undefined;
  const divisionCount = getMaxVolunteerDivisions(countUnits(own, unitCategories.LAND));
  if (divisionCount < 1) return undefined;
  const best = findHighest(ai.getOtherCountries(), (other) => {
    const worth = evaluateSendVolunteersTarget(own, other, ai.getRelationsValue(other), ai.getDistance(other));
    const score = (worth?.score ?? -Infinity) + getProposalBase(SEND_VOLUNTEERS);
    return score >= 0 ? score : -Infinity;
  });
  return best && { type: SEND_VOLUNTEERS, targetCountryId: best.id, divisionCount };
}

/** Only the most deserving country with a front is considered: supplies when it lacks them, else money. */
export function planGift(ai: DiplomacyAi): OrderAtCountry | undefined {
  const { country: own, gameProcessor } = ai;
  const receiver = findHighest(ai.getOtherCountries(), (other) => {
    const worth = evaluateSendResourcesTarget(
      own,
      other,
      ai.getRelationsValue(other),
      ai.getDistance(other),
      gameProcessor.gameTickCounter,
      ai.tickLastSentResources,
      ai.sendResourcesTimeoutTicks,
    );
    return worth && worth.score + getProposalBase(SEND_RESOURCES) >= 0 && hasFront(other) ? worth.score : -Infinity;
  });
  if (!receiver) return undefined;

  const spareOf = (resource: keyof typeof GIFTS) => {
    const gain = own.previousResourceGainLoss[resource].totalWithoutReinforcement;
    return floor(min(max(0, GIFTS[resource].gains * gain), own[resource]));
  };
  const gift = { type: SEND_RESOURCES, targetCountryId: receiver.id };
  const [supplies, money] = [spareOf('supplies'), spareOf('money')];
  if (receiver.supplies < WELL_SUPPLIED && supplies >= GIFTS.supplies.least) {
    return { ...gift, resourceType: GIFTS.supplies.resourceType, amount: supplies };
  }
  if (money < GIFTS.money.least) return undefined;
  return { ...gift, resourceType: GIFTS.money.resourceType, amount: floor(money / 100) };
}

/** Hands liberated land back to the ally who has most of it to claim. */
export function planCoreReturn(own: Country): OrderAtCountry | undefined {
  const claims = [...own.countriesAlliedWithSet]
    .filter((ally) => !own.isAtWarWith(ally))
    .map(({ id }): { id: number; provinceIds: number[] } => ({ id, provinceIds: [] }));
  const claimsById = new Map(claims.map((claim) => [claim.id, claim]));
  for (const { id, coreCountryIdSet } of own.provinceSet) {
    if (!coreCountryIdSet.has(own.id)) findByIds(claimsById, coreCountryIdSet)[0]?.provinceIds.push(id);
  }
  const largest = findHighestThenLowestId(claims, ({ provinceIds }) => provinceIds.length || -Infinity);
  if (!largest || largest.provinceIds.length === own.provinceSet.size) return undefined;
  const provinceIds = largest.provinceIds.slice(0, getMaxTransferProvinceCount(own));
  return { type: actionTypes.TRANSFER_PROVINCES, targetCountryId: largest.id, provinceIds };
}
