/*
 * Adds to `BuildProcessor` the buying, preparing and expiry of grounds for war. A purchase is
 * checked against the grounds that apply at that moment, paid at once and put in the country's
 * `casusBelliQueue`. The periodic update counts it down and moves it to `casusBelliMap`, where it
 * is held by target until its end tick. War with the target cancels the preparation, and the price
 * is not returned.
 */
import { gameConfig } from '@/simulation/config/gameConfig';
import type { Country } from '@/simulation/countries/Country';
import type { CasusBelliQueueItem } from '@/simulation/countries/holdings';
import { CASUS_BELLI_NEVER_ENDS } from '@/simulation/countries/holdings';
import { someOf } from '@/simulation/foundations/collections';
import type { GameProcessor } from '@/simulation/GameProcessor';
import { monthsToTicks } from '@/simulation/maths/time';
import type { ActionOf } from '@/simulation/orders/actions';
import { calculateCasusBelliCost } from '../diplomacy/terms';
import type { BuildProcessor } from './BuildProcessor';
import { PROGRESS_INTERVAL_TICKS } from './pace';

/** War justifications: bought, prepared for a time, then valid until a declaration uses them or they lapse. */
export class Justifications {
  /**
   * The `this` parameter gives access to the processor's game and methods, although the class
   * itself has no fields. An order that fails a check is dropped silently.
   */
  processCreateCasusBelliAction(this: BuildProcessor, action: ActionOf<'CREATE_CASUS_BELLI'>): void {
    const game = this.gameProcessor;
    const { casusBelliIndex } = action;
    const country = game.COUNTRIES.get(action.countryTakingActionId);
    const targetCountry = game.COUNTRIES.get(action.targetCountryId);
    // One preparation per target at a time; others may run against different targets.
    if (!country || !targetCountry || country === targetCountry || country.isJustifyingAgainst(targetCountry)) return;
    // Also rejects an index that matches no type, since the list holds valid positions only.
    if (!this.getAvailableCasusBelliForCountry(country, targetCountry).includes(casusBelliIndex)) return;
    // Price and time are fixed at the purchase, so a later change in world tension does not affect
    // an item in the queue.
    const { cost, timeToBuild } = calculateCasusBelliCost(country, game.globalAi.worldTension, casusBelliIndex);
    if (country.money < cost) return;

    country.subtractMoney(cost);
    const item: CasusBelliQueueItem = {
      id: game.takeId('nextCasusBelliId'),
      casusBelliIndex,
      targetCountryId: targetCountry.id,
      timeToBuild,
      totalTimeToBuild: timeToBuild,
      countryId: country.id,
    };
    country.casusBelliQueue.set(item.id, item);
    game.events.emit('onCasusBelliStarted', { country, item, targetCountry });
  }

  /** Indexes into `casusBelliTypes`, without those that the country already holds against the target. */
  getAvailableCasusBelliForCountry(
    this: BuildProcessor,
    country: Country | null | undefined,
    target: Country,
  ): number[] {
    if (!country) return [];
    // The keys must equal the `type` values in the config, by which their indexes are found. A
    // ground whose type the config lacks gives -1 and is filtered out.
    const grounds = {
      conquest: this.canCreateConquestCasusBelli(country, target),
      independence: this.canCreateIndependenceCasusBelli(country, target),
      retakeCore: this.canCreateRetakeCoreCasusBelli(country, target),
    };
    const held = country.casusBelliMap.get(target.id) ?? [];
    return Object.entries(grounds)
      .filter(([, applies]) => applies)
      .map(([type]) => gameConfig.casusBelliTypes.findIndex((row) => row.type === type))
      .filter((index) => index >= 0 && !held.some(({ casusBelliIndex }) => casusBelliIndex === index));
  }

  /**
   * A puppet cannot claim conquest; against its own master it has independence instead.
   */
  canCreateConquestCasusBelli(country: Country, target: Country): boolean {
    return !country.isAtWarWith(target) && !country.puppetMasterCountry;
  }

  canCreateIndependenceCasusBelli(country: Country, target: Country): boolean {
    return !country.isAtWarWith(target) && country.isPuppetOf(target);
  }

  canCreateRetakeCoreCasusBelli(country: Country, target: Country): boolean {
    if (country.isAtWarWith(target) || country.puppetMasterCountry) return false;
    // One core province in the target's hands is enough.
    return someOf(country.coreProvinceSet, (core) => core.ownerCountry === target);
  }

  updateCasusBelliProgress(this: BuildProcessor): void {
    const game = this.gameProcessor;
    if (game.gameTickCounter % PROGRESS_INTERVAL_TICKS !== 0) return;
    for (const country of game.COUNTRIES) {
      // Expiry comes before progress, so a justification that becomes ready in this step is held
      // at least until the next one, even if its validity is zero.
      if (country.casusBelliMap.size > 0) expireJustifications(game, country);
      for (const item of country.casusBelliQueue.values()) advanceJustification(game, country, item);
    }
  }
}

function expireJustifications(game: GameProcessor, country: Country): void {
  for (const [targetId, held] of country.casusBelliMap) {
    // Goes backwards, because `splice` shifts the later entries down and a forward loop would skip
    // the one after each removal.
    for (let index = held.length - 1; index >= 0; index--) {
      const item = held[index]!;
      // The marker needs its own test, as its value of -1 lies below any tick and would count as
      // lapsed. Otherwise the end tick itself is already too late: an end of 100 lapses at tick
      // 100, one of 101 at the next step, 102.
      if (item.endTick === CASUS_BELLI_NEVER_ENDS || item.endTick > game.gameTickCounter) continue;
      held.splice(index, 1);
      game.events.emit('onCasusBelliExpired', { country, item, targetCountry: game.COUNTRIES.get(targetId) });
    }
    // No empty list stays behind, so the size of the map tells whether the country holds anything.
    if (held.length === 0) country.casusBelliMap.delete(targetId);
  }
}

function advanceJustification(game: GameProcessor, country: Country, item: CasusBelliQueueItem): void {
  // Takes off the ticks between two steps, so the time is in real ticks and no build speed
  // applies: 10 ticks take five steps.
  item.timeToBuild -= PROGRESS_INTERVAL_TICKS;
  const targetCountry = game.COUNTRIES.get(item.targetCountryId);
  // Tested before completion, so a war that breaks out in time cancels even an item whose last
  // step this is.
  if (!targetCountry || country.isAtWarWith(targetCountry)) {
    country.casusBelliQueue.delete(item.id);
    game.events.emit('onCasusBelliCancelled', { country, item });
    return;
  }
  if (item.timeToBuild > 0) return;

  country.casusBelliQueue.delete(item.id);
  const { casusBelliIndex } = item;
  // Validity starts when the preparation ends: ready at 2998 and valid for 74,057 ticks, it ends
  // at 77,055 and is removed at the next even tick, 77,056. A type without a duration gets zero
  // ticks.
  const endTick =
    game.gameTickCounter + monthsToTicks(gameConfig.casusBelliTypes[casusBelliIndex]?.validForMonths ?? 0);
  country.addCasusBelli(targetCountry, { casusBelliIndex, endTick });
  game.events.emit('onCasusBelliFinished', { country, item, targetCountry });
}
