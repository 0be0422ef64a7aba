/*
 * Moves gifts from one country to another. Resources change hands as soon as the order is
 * processed, and the receiver remembers the goodwill. Provinces take two passes: the order only
 * makes an offer of those that qualify, and when the offer is carried out the same filter runs
 * again, because owners, wars or the cooldown may have changed in between. A finished transfer
 * costs the giver devastation and starts the cooldown that the filter checks.
 */
import type { Country } from '@/simulation/countries/Country';
import { idsOf } from '@/simulation/foundations/values';
import { detMat } from '@/simulation/maths/detMat';
import { monthsToTicks } from '@/simulation/maths/time';
import { type ActionOf, actionTypes } from '@/simulation/orders/actions';
import type { Province } from '@/simulation/provinces/Province';
import { devastateCountry } from '../devastation';
import type { DiplomacyProcessor } from './DiplomacyProcessor';
import { findOwnedProvinces, findParties, findSovereignParties } from './parties';
import {
  canTransferProvinceTo,
  getMaxTransferProvinceCount,
  getProvinceTransferCooldownRemainingTicks,
  getProvinceTransferDevastation,
  transferProvincesCooldownKey,
} from './terms';

export const GIFT_MEMORY_MONTHS = 6;

/** By an order's `resourceType`: the stock given, how many of its units make one of the order's, and the goodwill earned. */
export const GIFT_KINDS = [
  { resourceName: 'money', scale: 100, goodwill: 3 },
  { resourceName: 'supplies', scale: 1, goodwill: 1 },
  { resourceName: 'construction', scale: 1, goodwill: 0.5 },
] as const;

/** Giving things away: resources at once, provinces with the receiver's consent. */
export class Transfers {
  processSendResources(this: DiplomacyProcessor, action: ActionOf<'SEND_RESOURCES'>): void {
    const parties = findSovereignParties(this.gameProcessor, action);
    // `resourceType` is a position in the table, so reordering the table changes what existing
    // orders mean. A position outside it yields undefined and the order is dropped.
    const kind = GIFT_KINDS[action.resourceType];
    // The negated comparison also drops NaN. A negative amount would take stock from the receiver.
    if (!parties || !kind || !(action.amount > 0)) return;
    const { actor, target } = parties;
    const { resourceName } = kind;
    // An order for 5 of money moves 500 from the stock and earns 15 goodwill; 5 of construction
    // moves 5 and earns 2.5.
    const amount = action.amount * kind.scale;
    if (actor[resourceName] < amount) return;

    actor[resourceName] -= amount;
    target[resourceName] += amount;
    const goodwill = action.amount * kind.goodwill;
    this.recordDiplomaticListEvent(target, actor.id, 'resourcesSent', goodwill, monthsToTicks(GIFT_MEMORY_MONTHS));
    this.gameProcessor.events.emit('onResourcesSent', {
      senderCountry: actor,
      receiverCountry: target,
      resourceName,
      amount,
    });
  }

  processTransferProvinces(this: DiplomacyProcessor, action: ActionOf<'TRANSFER_PROVINCES'>): void {
    const parties = findParties(this.gameProcessor, action);
    if (!parties) return;
    // The offer may name fewer provinces than the order did, and none at all makes no offer.
    const provinceIds = idsOf(this.findTransferableProvinces(parties.actor, parties.target, action.provinceIds));
    if (provinceIds.length > 0) this.makeOffer(actionTypes.TRANSFER_PROVINCES, parties, { provinceIds });
  }

  /** Carries out an accepted offer, as far as it still holds. */
  transferProvinces(this: DiplomacyProcessor, giver: Country, receiver: Country, provinceIds: number[]): void {
    const game = this.gameProcessor;
    const provinces = this.findTransferableProvinces(giver, receiver, provinceIds);
    if (provinces.length === 0) return;
    game.events.emit('onBatchOwnershipChangeStart');
    for (const province of provinces) game.changeProvinceOwner(province, receiver);
    game.events.emit('onBatchOwnershipChangeEnd');
    // Priced by the provinces that really moved, not by those offered.
    devastateCountry(giver, getProvinceTransferDevastation(provinces.length));
    this.startCooldown(giver, transferProvincesCooldownKey);
  }

  /** Those of the named provinces that may change hands now. The giver always keeps one. */
  findTransferableProvinces(
    this: DiplomacyProcessor,
    giver: Country,
    receiver: Country,
    provinceIds: number[],
  ): Province[] {
    if (giver === receiver || giver.puppetMasterCountry || giver.isAtWarWith(receiver)) return [];
    if (this.getProvinceTransferCooldownRemainingTicks(giver) > 0) return [];
    // With 3 provinces at most 2 may go, and with a single one the limit is 0.
    const limit = detMat.min(getMaxTransferProvinceCount(giver), giver.provinceSet.size - 1);
    // The set folds repeated ids. The cut comes after the filter, so provinces that fail it use up
    // none of the limit.
    return findOwnedProvinces(giver, new Set(provinceIds))
      .filter((province) => canTransferProvinceTo(province, giver, receiver))
      .slice(0, limit);
  }

  /**
   * The call inside goes to the function imported from `./terms`, not back to this method.
   */
  getProvinceTransferCooldownRemainingTicks(this: DiplomacyProcessor, country: Country): number {
    return getProvinceTransferCooldownRemainingTicks(
      country.lastDiplomaticActionTimes,
      this.gameProcessor.gameTickCounter,
    );
  }
}
