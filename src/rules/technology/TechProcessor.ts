/*
 * Runs research for the countries. Every second tick a country without an open offer pays science
 * for one, drawn by weight from the technologies whose prerequisites it has. Selecting from the
 * offer applies the effects, raises the next price and tries at once to open another offer; a
 * reroll replaces the offer for money. The open offer, the unlocked ids and both prices are kept
 * on the country, while the Technology objects are shared by all countries and must not be changed
 * here.
 */
import { gameConfig } from '@/simulation/config/gameConfig';
import type { Country } from '@/simulation/countries/Country';
import type { Technology } from '@/simulation/countries/Technology';
import type { GameProcessor } from '@/simulation/GameProcessor';
import { type UnitCategory, unitCategories } from '@/simulation/kinds';
import { detMat } from '@/simulation/maths/detMat';
import { pickWeighted } from '@/simulation/maths/random';
import type { ActionOf } from '@/simulation/orders/actions';
import { applyTechEffects } from './techEffects';
import { getPrerequisiteIds, techTree } from './techTree';

const OFFER_INTERVAL_TICKS = 2;
const SCIENCE_NEED_GROWTH_PER_TECH = 1.03;

/** Research by offers: science buys a random choice of technologies, of which the country picks one. */
export class TechProcessor {
  /**
   * getBuildableNameValuesSet hands out these same sets, so callers must only read them.
   */
  readonly landUnitsSet = this.buildUnitSet(unitCategories.LAND);
  readonly waterUnitsSet = this.buildUnitSet(unitCategories.WATER);
  readonly airUnitsSet = this.buildUnitSet(unitCategories.AIR);

  constructor(readonly gameProcessor: GameProcessor) {}

  getTech(id: number): Technology | undefined {
    return techTree.get(id);
  }

  updateTechnologies(): void {
    if (this.gameProcessor.gameTickCounter % OFFER_INTERVAL_TICKS !== 0) return;
    for (const country of this.gameProcessor.COUNTRIES) this.updateCountryTechnology(country);
  }

  /** Science is spent when the offer opens, not when a technology is picked. */
  updateCountryTechnology(country: Country): void {
    // An open offer blocks a second charge, however much science has piled up.
    if (country.rolledTechsForSelection.length > 0) return;
    const scienceNeeded = country.getActualScienceNeededForNewTech();
    if (country.science < scienceNeeded) return;
    country.science -= scienceNeeded;
    this.rollTechsForNewSelection(country);
  }

  rollTechsForNewSelection(country: Country): void {
    const isUnlocked = (id: number) => country.techsUnlockedIdSet.has(id);
    // Candidates keep the order of the tree, which the weighted draw depends on. A technology
    // without prerequisites passes at once, because every is true for an empty list.
    const candidates = [...techTree.values()].filter(
      (tech) => !isUnlocked(tech.id) && getPrerequisiteIds(tech).every(isUnlocked),
    );
    country.rolledTechsForSelection = this.weightedRandomTechSelection(candidates, country.researchSlots);
    if (country.rolledTechsForSelection.length > 0) this.gameProcessor.events.emit('onCountryNewTechSelect', country);
  }

  /** Draws `count` different candidates, favouring low tiers. Draws nothing when there is no choice to make. */
  weightedRandomTechSelection(candidates: Technology[], count: number): Technology[] {
    // The copy keeps the splice below from emptying the caller's array.
    const remaining = [...candidates];
    if (remaining.length <= count) return remaining;
    const drawn: Technology[] = [];
    while (drawn.length < count) {
      // Each pick leaves the list before the next draw, so nothing is offered twice and the
      // remaining weights share the whole chance.
      const tech = pickWeighted(remaining, getRarityWeight, this.gameProcessor.random.quick);
      drawn.push(...remaining.splice(remaining.indexOf(tech), 1));
    }
    return drawn;
  }

  processSelectTechAction(action: ActionOf<'SELECT_TECH'>): void {
    const country = this.gameProcessor.COUNTRIES.get(action.countryTakingActionId);
    // Looking only in the open offer rejects ids that the country was not offered, even if they
    // exist in the tree.
    const tech = country?.rolledTechsForSelection.find(({ id }) => id === action.techId);
    if (!country || !tech || country.techsUnlockedIdSet.has(tech.id)) return;
    this.applyTechToCountry(country, tech);
    // The offer must be cleared before updateCountryTechnology below, which returns early while
    // one is open.
    country.rolledTechsForSelection = [];
    this.gameProcessor.events.emit('onCountryTechDoneSelecting', country);
    this.updateCountryTechnology(country);
  }

  processRerollTech(action: ActionOf<'REROLL_TECH'>): void {
    const country = this.gameProcessor.COUNTRIES.get(action.countryTakingActionId);
    if (!country || country.rolledTechsForSelection.length === 0) return;
    const cost = detMat.round(country.techRerollCost);
    if (country.money < cost) return;
    country.subtractMoney(cost);
    // The stored price stays unrounded and only the charge is rounded: 1080, 1188, then 1306.8,
    // charged as 1307.
    country.techRerollCost *= gameConfig.techRerollCostIncreaseMultiplier;
    this.rollTechsForNewSelection(country);
  }

  applyTechToCountry(country: Country, tech: Technology | undefined): void {
    if (!tech) return;
    country.techsUnlockedIdSet.add(tech.id);
    applyTechEffects(tech.effects, country, this);
    // The rise compounds with each technology and is rounded every time: 102,000, 105,060,
    // 108,212.
    country.scienceNeededForNewTech = detMat.round(SCIENCE_NEED_GROWTH_PER_TECH * country.scienceNeededForNewTech);
    country.economyConfigVersion += 1;
  }

  /** The build item values that an effect's key stands for: a whole group of unit types, or the one item named. */
  getBuildableNameValuesSet(key: string): Set<string> {
    if (key === 'landUnits') return this.landUnitsSet;
    if (key === 'waterUnits') return this.waterUnitsSet;
    if (key === 'airUnits') return this.airUnitsSet;
    return new Set([key]);
  }

  /**
   * Each unit gets a copy of its own, so later changes to the country's table reach standing units
   * only through another call. Types without an entry keep the values they have.
   */
  refreshCountryUnitAttackModifiers(country: Country): void {
    for (const unit of country.unitSet) {
      const combatValues = country.unitAttackModifiers[unit.type];
      if (combatValues) unit.attackModifiers = { ...combatValues };
    }
  }

  /** The unit types of one category, or all of them. */
  buildUnitSet(category?: UnitCategory): Set<string> {
    const items = gameConfig.buildableItems.filter(
      (item) => item.type === 'unit' && (category === undefined || item.category === category),
    );
    return new Set(items.map((item) => item.value));
  }
}

/**
 * Tiers start at 1, which gives weight 1; with a multiplier of 0.75, tier 3 weighs 0.5625.
 */
function getRarityWeight({ tier }: Technology): number {
  return detMat.pow(gameConfig.techTierRarityMultiplier, tier - 1);
}
