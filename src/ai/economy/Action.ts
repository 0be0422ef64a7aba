/*
 * Scores one possible use of a country's money and turns it into a build order. A subclass
 * registers factors and perhaps a condition, and evaluate() multiplies the boosted factors into a
 * score. EconomyAi scales that score by weight and fatigue, ranks the actions and calls execute()
 * on the best. The build helpers form a chain from item value to province to order, and hand the
 * order to the AiActor. Factors and condition may keep state between calls, so evaluating an
 * action more often than once per economy step can change its later scores.
 */
import { canAfford, canAffordResourceCosts } from '@/rules/economy/costs';
import type { BuildableItem } from '@/simulation/config/buildableItems';
import { gameConfig } from '@/simulation/config/gameConfig';
import { contentLimits } from '@/simulation/content/contentLimits';
import type { Country } from '@/simulation/countries/Country';
import type { BuildQueueItem } from '@/simulation/countries/holdings';
import { countOf, someOf } from '@/simulation/foundations/collections';
import { findHighest } from '@/simulation/foundations/ordering';
import type { GameProcessor } from '@/simulation/GameProcessor';
import { detMat } from '@/simulation/maths/detMat';
import { pickRandom } from '@/simulation/maths/random';
import { type ActionOf, actionTypes } from '@/simulation/orders/actions';
import { getBuildingTotalLevelInProvince } from '@/simulation/provinces/buildings';
import type { Province } from '@/simulation/provinces/Province';
import type { AiActor } from '../AiActor';
import { isItemUnlocked } from '../ownUnits';
import type { UnitWeights } from '../unitBuildStrategy';

export interface Factor {
  description: string;
  /** Read as 0 to 1. */
  callback: () => number;
}

export interface EvaluatedFactor {
  name: string;
  /** In per cent. */
  value: number;
}

/** One thing that a computer player can do with its money, scored by the product of its factors. Mods extend it. */
export class Action {
  readonly country: Country;
  readonly gameProcessor: GameProcessor;
  readonly factors: Factor[] = [];
  /** Filled only while `gameConfig.aiDebug` is on. */
  evaluatedFactors: EvaluatedFactor[] = [];
  /**
   * EconomyAi overwrites this right after construction, so a weight set in a subclass constructor
   * does not last there.
   */
  weight = 1;
  private _condition = () => true;

  /** @param description is also the key of the action's fatigue and saved state. */
  constructor(
    readonly description: string,
    readonly ai: AiActor,
  ) {
    this.country = ai.country;
    this.gameProcessor = ai.gameProcessor;
  }

  /** True when it gave an order. */
  execute(): boolean {
    // False tells EconomyAi.executeBest that nothing was ordered, so the action does not tire.
    return false;
  }

  serialize(): object | null {
    // Null keeps the action out of the saved record, and restore() is then not called for it on
    // loading.
    return null;
  }

  restore(_record: object): void {}

  addFactor(description: string, callback: () => number): void {
    if (!description) throw new Error('UtilityAi#Action#score: Missing description');
    if (!callback) throw new Error('UtilityAi#Action#score: Missing callback');
    // Each added factor also strengthens the boost of those already present, because
    // evaluateFactor divides by the length of this list.
    this.factors.push({ description, callback });
  }

  condition(callback: () => boolean): void {
    if (!callback) throw new Error('UtilityAi#Action#condition: Missing callback');
    // A second call replaces the first condition; the two are not combined.
    this._condition = callback;
  }

  /** From 0 to 1, or minus infinity when the condition fails. */
  evaluate(): number {
    const { aiDebug } = gameConfig;
    // Cleared before the condition is tested, so a failed condition leaves an empty list and not
    // the figures of the step before.
    if (aiDebug) this.evaluatedFactors = [];
    if (!this._condition()) return -Infinity;
    // Without factors the product would be a perfect 1, so an action that has none scores 0
    // instead.
    let score = this.factors.length > 0 ? 1 : 0;
    // A product of 0 is no reason to stop: some factors keep books as they are read.
    for (const factor of this.factors) {
      const value = this.evaluateFactor(factor);
      // Records the value after the boost: 0.5 among four factors shows as 69.
      if (aiDebug) this.evaluatedFactors.push({ name: factor.description, value: detMat.round(100 * value) });
      score *= value;
    }
    return score;
  }

  /** A product shrinks with every factor, so each is boosted the more, the more of them there are. */
  evaluateFactor(factor: Factor): number {
    // NaN becomes 0 here; left alone it would spread through the whole product and spoil the
    // ranking.
    const value = detMat.clamp(Number(factor.callback()) || 0, 0, 1);
    // 0 and 1 stay as they are and a lone factor is unchanged. With four factors, 0.5 becomes 0.5
    // + 0.5 * 0.75 * 0.5 = 0.6875.
    return value + (1 - value) * (1 - 1 / this.factors.length) * value;
  }

  normalize(value: number, low: number, high: number): number {
    // Has a floor but no ceiling; evaluateFactor cuts off what exceeds 1. A low above high turns
    // the scale round: 2 between 10 and 0 gives 0.8. The two bounds must differ.
    return detMat.max((value - low) / (high - low), 0);
  }

  getRandomItem<T>(items: Iterable<T>): T | undefined {
    return pickRandom([...items], this.gameProcessor.aiRandom.quick);
  }

  findItem(value: string | undefined): BuildableItem | undefined {
    return this.country.findBuildableItem(value);
  }

  isUnlocked(value: string | undefined): boolean {
    return isItemUnlocked(this.country, value);
  }

  getMaxBuildingLevel(value: string, fallback: number = contentLimits.BUILDING_LEVEL_MAX): number {
    const item = this.findItem(value);
    // The fallback also serves for unknown items, for units and for a building whose own maximum
    // is unset or 0.
    return (item?.type === 'building' && item.maxBuildingLevel) || fallback;
  }

  canAfford(item: BuildableItem | null | undefined): boolean {
    return item ? canAfford(this.country, item) : false;
  }

  /** Looks only at costs in the resources of mods: money can be saved up, those may never come. */
  getAffordableUnitWeights(weights: UnitWeights): UnitWeights {
    const isAffordable = (type: string) => canAffordResourceCosts(this.country, this.findItem(type)?.resourceCosts);
    return Object.fromEntries(Object.entries(weights).filter(([type]) => isAffordable(type)));
  }

  /**
   * The default applies to undefined alone. An explicit null means that there is no place, and
   * gives no order. Affordability is left to the callers.
   */
  newBuildOrder(value: string, provinceId = this.getNextBuildingProvinceId(value)): ActionOf<'NEW_BUILD_ORDER'> | null {
    if (provinceId === null) return null;
    return {
      type: actionTypes.NEW_BUILD_ORDER,
      targetProvinceId: provinceId,
      countryTakingActionId: this.country.id,
      itemIndex: this.country.buildableItems.findIndex((item) => item.value === value),
    };
  }

  queueBuildOrder(value: string): boolean {
    // The price comes first because the search for a province can end in a random draw, which an
    // unaffordable item should not use up.
    return this.canAfford(this.findItem(value)) && this.queueBuildOrderAt(value, this.getNextBuildingProvinceId(value));
  }

  queueBuildOrderAt(value: string, provinceId: number | null | undefined): boolean {
    // Undefined is turned into null so that a missing province cancels the order; passed on as
    // undefined, it would make newBuildOrder pick a province itself.
    const order = this.newBuildOrder(value, provinceId ?? null);
    if (!order || !this.canAfford(this.findItem(value))) return false;
    this.ai.order(order);
    return true;
  }

  hasRoomFor(value: string, province: Province): boolean {
    return (
      this.gameProcessor.buildProcessor.canPlaceBuildingInProvince(province, value, this.country) &&
      getBuildingTotalLevelInProvince(province, value) < this.getMaxBuildingLevel(value)
    );
  }

  getProvincesWithRoomFor(value: string): Province[] {
    return [...this.country.provinceSet].filter((province) => this.hasRoomFor(value, province));
  }

  hasProvinceWithRoomFor(value: string): boolean {
    return someOf(this.country.provinceSet, (province) => this.hasRoomFor(value, province));
  }

  countQueued(matches: (item: BuildQueueItem) => boolean): number {
    return countOf(this.country.buildItemQueue.values(), matches);
  }

  getQueuedBuildingCount(value: string, provinceId?: number | null): number {
    return this.countQueued(
      (item) => item.value === value && (provinceId == null || item.targetProvinceId === provinceId),
    );
  }

  getQueuedBuildingCountInProvince(provinceId: number): number {
    return this.countQueued((item) => item.type === 'building' && item.targetProvinceId === provinceId);
  }

  /** Industry gathers where it already stands, as long as the land there is unharmed. */
  getNextBuildingProvinceId(value: string): number | null {
    const maxLevel = this.getMaxBuildingLevel(value);
    const best = findHighest(this.country.provinceSet, ({ id, buildings, devastation }) => {
      // Queued levels count as built, so repeated orders cannot pile up beyond the maximum while
      // the first ones wait.
      const level = (buildings[value] ?? 0) + this.getQueuedBuildingCount(value, id);
      // Level brings up to 0.4 and intact land up to 0.6, which is gone at a devastation of 0.5.
      // With a maximum of 20, level 10 at devastation 0.2 gets 0.2 + 0.36 = 0.56, less than the
      // 0.64 of level 2 on unharmed land.
      return level >= maxLevel ? -Infinity : (0.4 * level) / maxLevel + 0.6 * detMat.max(0, 1 - 2 * devastation);
    });
    return best?.id ?? this.getRandomSafestProvinceId();
  }

  getRandomSafestProvinceId(): number | null {
    const { country } = this;
    if (country.provinceSet.size === 0) return null;
    // Interior means off the coast with every neighbour in the country's own hands. When no
    // province qualifies, the draw is made among all of the country's provinces.
    const interior = [...country.provinceSet].filter(
      ({ isCoastalProvince, connectingProvinces }) =>
        !isCoastalProvince && connectingProvinces.every(({ ownerCountry }) => ownerCountry === country),
    );
    return this.getRandomItem(interior.length > 0 ? interior : country.provinceSet)?.id ?? null;
  }
}
