// What a country does of its own accord when it is not starting a war.

import { getCooldownKey } from '@/rules/diplomacy/history';
import {
  getMaxTransferProvinceCount,
  getMaxVolunteerDivisions,
  getProvinceTransferDevastation,
} from '@/rules/diplomacy/terms';
import { gameConfig } from '@/simulation/config/gameConfig';
import type { Country } from '@/simulation/countries/Country';
import { calculateAverageDevastation, countUnits } from '@/simulation/countries/countryStats';
import { findHighest, findHighestThenLowestId } from '@/simulation/foundations/ordering';
import { findByIds } from '@/simulation/foundations/values';
import { unitCategories } from '@/simulation/kinds';
import { detMat } from '@/simulation/maths/detMat';
import { actionTypes, type GameOrder } from '@/simulation/orders/actions';
import {
  evaluateRevokeVolunteersTarget,
  evaluateSendResourcesTarget,
  evaluateSendVolunteersTarget,
  hasFront,
} from './aid';
import type { DiplomacyAi } from './DiplomacyAi';
import {
  computeProposalScore,
  type DiplomaticEvaluation,
  evaluateDiplomaticAction,
  getHysteresis,
  getProposalBase,
} from './diplomacyScoring';

const { floor, max, min } = detMat;
const { DECLARE_EMBARGO, OFFER_ALLIANCE, SEND_RESOURCES, SEND_VOLUNTEERS } = actionTypes;

/** A gift is this many resource ticks' gain, and is made only from `least` up. Money is in hundredths. */
const GIFTS = {
  money: { resourceType: 0, gains: 20, least: 3000 },
  supplies: { resourceType: 1, gains: 50, least: 500 },
};
/**
 * A receiver with this many supplies or more is sent money, even if the giver has supplies to
 * spare.
 */
const WELL_SUPPLIED = 1500;

/** A country that its own diplomacy lays waste beyond this loses its income, and may never recover. */
const BEARABLE_DEVASTATION = 0.15;

/** An initiative that is chosen now and ordered later, behind the answers of the same step. */
export interface DeferredAction {
  execute(): void;
}

/**
 * Ordering it changes nothing, but unlike undefined it counts as an action, so a caller can use it
 * to fill a step on purpose.
 */
export const NO_ACTION: DeferredAction = { execute() {} };

export type OrderAtCountry = Extract<GameOrder, { targetCountryId: number }>;

/** The orders that need nothing but their target. */
type Approach = (typeof actionTypes)[
  | 'OFFER_PEACE'
  | 'EXIT_ALLIANCE'
  | 'DECLARE_EMBARGO'
  | 'OFFER_ALLIANCE'
  | 'OFFER_NON_AGGRESSION_PACT'
  | 'GUARANTEE'
  | 'OFFER_END_EMBARGO'];

/**
 * Every method takes a DiplomacyAi as `this` and keeps its memory there: ticks of the last gift
 * and land transfer, and the cooldown map. The class has no fields of its own.
 */
export class Initiatives {
  /** Only the most deserving country with a front is considered. */
  evaluateAndSendResources(this: DiplomacyAi): DeferredAction | undefined {
    const { country: own, gameProcessor } = this;
    const receiver = findHighest(this.getOtherCountries(), (other) => {
      const worth = evaluateSendResourcesTarget(
        own,
        other,
        this.getRelationsValue(other),
        this.getDistance(other),
        gameProcessor.gameTickCounter,
        this.tickLastSentResources,
        this.sendResourcesTimeoutTicks,
      );
      // The proposal base only decides who qualifies. It is the same for every country, so leaving
      // it out of the returned score does not change the ranking. -Infinity marks a country that
      // must not be picked.
      return worth && worth.score + getProposalBase(SEND_RESOURCES) >= 0 && hasFront(other) ? worth.score : -Infinity;
    });
    return receiver && this.sendResourcesToTarget(receiver);
  }

  sendResourcesToTarget(this: DiplomacyAi, receiver: Country): DeferredAction | undefined {
    const gift = planGift(this.country, receiver);
    // The timeout starts when a gift is planned, not when it is ordered. A country with too little
    // to give leaves the old tick in place and may try again on the next step.
    if (gift) this.tickLastSentResources = this.tick;
    return this.createQueuedAction(gift);
  }

  evaluateAllyCoreProvincesTransfer(this: DiplomacyAi): DeferredAction | undefined {
    const { country } = this;
    if (country.countriesAlliedWithSet.size === 0) return undefined;
    if (this.tick - this.tickLastOfferedAllyCoreProvinces < gameConfig.aiAllyCoreTransferTimeoutTicks) return undefined;
    if (this.gameProcessor.diplomacyProcessor.getProvinceTransferCooldownRemainingTicks(country) > 0) return undefined;
    // Set before the plan is known, so a search that finds nothing to return also waits out the
    // full timeout. This keeps the walk over all provinces rare.
    this.tickLastOfferedAllyCoreProvinces = this.tick;
    return this.createQueuedAction(planCoreReturn(country));
  }

  /** The list is worked out only as far as its first entry, unless a mod has wrapped it. */
  chooseApproach(this: DiplomacyAi): DeferredAction | undefined {
    const isWrapped = this.getDiplomaticActionList !== Initiatives.prototype.getDiplomaticActionList;
    // Destructuring takes one value from the generator and then closes it, so the countries after
    // the first hit are never scored. A wrapped list has to be built in full, since the wrapper
    // may reorder or filter it.
    const [first] = isWrapped ? this.getDiplomaticActionList() : listApproaches(this);
    return first;
  }

  /** Everything that the country would like to propose or end, most urgent first. */
  getDiplomaticActionList(this: DiplomacyAi): DeferredAction[] {
    return [...listApproaches(this)];
  }

  _evaluateAction(this: DiplomacyAi, other: Country, type: number): DiplomaticEvaluation | null {
    const relations = this.countryRelationsMap.get(other.id);
    return evaluateDiplomaticAction(this.country, other, type, this.gameProcessor, null, relations);
  }

  /** Hot: the whole evaluation is made only for a mod that has wrapped it. */
  getProposalScore(this: DiplomacyAi, other: Country, type: number): number {
    const isWrapped = this._evaluateAction !== Initiatives.prototype._evaluateAction;
    if (isWrapped) return this._evaluateAction(other, type)?.proposalScore ?? -Infinity;
    return computeProposalScore(this.country, other, type, this.getRelationsValue(other));
  }

  _shouldPropose(this: DiplomacyAi, other: Country, type: number): boolean {
    // Zero is enough to propose. Ending something takes a score below minus the hysteresis, so
    // between the two marks a country neither proposes nor withdraws, and small swings do not make
    // it flip back and forth.
    return this.getProposalScore(other, type) >= 0;
  }

  evaluateRevokeVolunteersTarget(this: DiplomacyAi): OrderAtCountry | undefined {
    const receivers = findByIds(this.gameProcessor.COUNTRIES, this.country.volunteersSentMap.keys());
    const worst = findHighest(receivers, (other) => {
      const worth = evaluateRevokeVolunteersTarget(
        this.country,
        other,
        this.getRelationsValue(other),
        this.getDistance(other),
      );
      // A missing evaluation becomes Infinity here and so never leads to a recall. When sending,
      // the default is -Infinity for the same reason: without a rating, nothing happens.
      const score = (worth?.score ?? Infinity) + getProposalBase(SEND_VOLUNTEERS);
      // The sign is turned so that the highest value is the worst receiver. With a hysteresis of
      // 0.1, scores of -0.3 and -0.2 become 0.3 and 0.2 and the first is recalled, while -0.05 is
      // left alone.
      return score < -getHysteresis(SEND_VOLUNTEERS) ? -score : -Infinity;
    });
    return worst && { type: actionTypes.REMOVE_VOLUNTEERS, targetCountryId: worst.id };
  }

  evaluateSendVolunteersTarget(this: DiplomacyAi): OrderAtCountry | undefined {
    const own = this.country;
    if (own.isAtWar) return undefined;
    const divisionCount = getMaxVolunteerDivisions(countUnits(own, unitCategories.LAND));
    // The number of divisions depends only on the country's own land units, so it is settled once,
    // before any receiver is rated.
    if (divisionCount < 1) return undefined;
    const best = findHighest(this.getOtherCountries(), (other) => {
      const worth = evaluateSendVolunteersTarget(own, other, this.getRelationsValue(other), this.getDistance(other));
      const score = (worth?.score ?? -Infinity) + getProposalBase(SEND_VOLUNTEERS);
      return score >= 0 ? score : -Infinity;
    });
    return best && { type: SEND_VOLUNTEERS, targetCountryId: best.id, divisionCount };
  }

  _createTrackedAction(this: DiplomacyAi, type: Approach, targetCountryId: number): DeferredAction {
    return track(this, { type, targetCountryId });
  }

  isDiplomaticActionOnCooldown(this: DiplomacyAi, type: number, targetCountryId: number): boolean {
    const lastTick = this.lastDiplomaticActionMap.get(getCooldownKey(type, targetCountryId)) ?? -Infinity;
    // A pair without an entry gives an infinite age, which is never below the timeout, so a first
    // approach is always free. Each type has its own cooldown against each country.
    return this.tick - lastTick < this.diplomaticActionTimeoutTicks;
  }

  recordDiplomaticAction(this: DiplomacyAi, type: number, targetCountryId: number): void {
    this.lastDiplomaticActionMap.set(getCooldownKey(type, targetCountryId), this.tick);
  }
}

/**
 * The order of yields is the order of urgency, because chooseApproach takes the first. Approaches
 * to other countries come before any recall of volunteers, and new volunteers come last.
 */
function* listApproaches(ai: DiplomacyAi): Generator<DeferredAction> {
  for (const other of ai.getOtherCountries()) {
    // Puppets are passed over as partners for all approaches, including peace. The volunteer
    // choices further down do not go through this check.
    if (other.puppetMasterCountry) continue;
    for (const type of listApproachesTo(other, ai)) {
      if (!ai.isDiplomaticActionOnCooldown(type, other.id)) yield ai._createTrackedAction(type, other.id);
    }
  }
  // Unlike the offer below, a recall is not held back by the cooldown check.
  const recall = ai.createQueuedAction(ai.evaluateRevokeVolunteersTarget());
  if (recall) yield recall;
  const offer = ai.evaluateSendVolunteersTarget();
  if (offer && !ai.isDiplomaticActionOnCooldown(offer.type, offer.targetCountryId)) yield track(ai, offer);
}

/** Its cooldown begins when it is ordered. */
function track(ai: DiplomacyAi, order: OrderAtCountry): DeferredAction {
  return {
    execute() {
      ai.order(order);
      ai.recordDiplomaticAction(order.type, order.targetCountryId);
    },
  };
}

/**
 * One country can yield several approaches. If the first is on cooldown, listApproaches moves on
 * to the next, so the order here is also the order of fallback.
 */
function* listApproachesTo(other: Country, ai: DiplomacyAi): Generator<Approach> {
  const own = ai.country;
  const wants = (type: number) => ai._shouldPropose(other, type);
  const regrets = (type: number) => ai.getProposalScore(other, type) < -getHysteresis(type);
  const hasEmbargo = own.countriesEmbargoingSet.has(other);

  if (own.isAtWarWith(other)) {
    const { diplomacyProcessor } = ai.gameProcessor;
    if (wants(actionTypes.OFFER_PEACE) && canBear(own, diplomacyProcessor.getPriceOfPeace(own, other)))
      yield actionTypes.OFFER_PEACE;
    // Between enemies peace is the only subject; embargoes, pacts and alliances are not even
    // scored.
    return;
  }
  if (own.isAlliedWith(other)) {
    // A puppet cannot walk out on its own master, however bad relations are.
    const mayLeave = !own.isPuppetOf(other) && regrets(OFFER_ALLIANCE);
    if (mayLeave && canBear(own, gameConfig.breakAllianceDevastationPenalty)) yield actionTypes.EXIT_ALLIANCE;
  } else {
    const { OFFER_NON_AGGRESSION_PACT: PACT, GUARANTEE } = actionTypes;
    if (!hasEmbargo && wants(DECLARE_EMBARGO)) yield DECLARE_EMBARGO;
    if (wants(OFFER_ALLIANCE)) yield OFFER_ALLIANCE;
    if (!own.isNonAggressionPactWith(other) && wants(PACT)) yield PACT;
    if (!own.countriesGuaranteeingSet.has(other) && wants(GUARANTEE)) yield GUARANTEE;
  }
  // Outside the branches above, so an embargo can be lifted from an ally too. It cannot meet the
  // declaration in one pass, since that needs hasEmbargo to be false.
  if (hasEmbargo && regrets(DECLARE_EMBARGO)) yield actionTypes.OFFER_END_EMBARGO;
}

function canBear(own: Country, devastation: number): boolean {
  // An action that costs no devastation passes even in a country already past the limit. Otherwise
  // the sum counts: an average of 0.1 bears 0.04 more, but not 0.06.
  return devastation <= 0 || calculateAverageDevastation(own) + devastation <= BEARABLE_DEVASTATION;
}

/** Supplies when the receiver lacks them, else money. */
function planGift(own: Country, receiver: Country): OrderAtCountry | undefined {
  const spareOf = (resource: keyof typeof GIFTS) => {
    const gain = own.previousResourceGainLoss[resource].totalWithoutReinforcement;
    // A loss counts as zero, and the gift never exceeds the stock. A supplies gain of 12 gives
    // 600, but a stock of 550 cuts it to 550, which still passes the least of 500.
    return floor(min(max(0, GIFTS[resource].gains * gain), own[resource]));
  };
  const gift = { type: SEND_RESOURCES, targetCountryId: receiver.id };
  const [supplies, money] = [spareOf('supplies'), spareOf('money')];
  if (receiver.supplies < WELL_SUPPLIED && supplies >= GIFTS.supplies.least) {
    return { ...gift, resourceType: GIFTS.supplies.resourceType, amount: supplies };
  }
  if (money < GIFTS.money.least) return undefined;
  // The order takes whole units while the stock is in hundredths, so 3,450 is sent as 34.
  return { ...gift, resourceType: GIFTS.money.resourceType, amount: floor(money / 100) };
}

/** Hands liberated land back to the ally who has most of it to claim. */
function planCoreReturn(own: Country): OrderAtCountry | undefined {
  const claims = [...own.countriesAlliedWithSet]
    .filter((ally) => !own.isAtWarWith(ally))
    .map(({ id }): { id: number; provinceIds: number[] } => ({ id, provinceIds: [] }));
  // The map holds the same objects as the list, so provinces pushed through it show up in
  // `claims`.
  const claimsById = new Map(claims.map((claim) => [claim.id, claim]));
  for (const { id, coreCountryIdSet } of own.provinceSet) {
    // Land that is the country's own core is never offered. Where several allies have a core, only
    // the first one found gets the province, so no province stands in two claims.
    if (!coreCountryIdSet.has(own.id)) findByIds(claimsById, coreCountryIdSet)[0]?.provinceIds.push(id);
  }
  // Zero claims turn into -Infinity, so an ally with nothing to claim cannot win.
  const largest = findHighestThenLowestId(claims, ({ provinceIds }) => provinceIds.length || -Infinity);
  // Compared before the list is shortened: if every province is claimed by this ally, nothing is
  // handed over.
  if (!largest || largest.provinceIds.length === own.provinceSet.size) return undefined;
  // Each position is tested with the devastation of handing over that many provinces in total. If
  // two are bearable and three are not, the third is dropped.
  const provinceIds = largest.provinceIds
    .slice(0, getMaxTransferProvinceCount(own))
    .filter((_, index) => canBear(own, getProvinceTransferDevastation(index + 1)));
  if (provinceIds.length === 0) return undefined;
  return { type: actionTypes.TRANSFER_PROVINCES, targetCountryId: largest.id, provinceIds };
}
