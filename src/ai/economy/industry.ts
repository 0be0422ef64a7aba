// The buildings that raise production.

import { findNewestWar, getWorstWarMomentum } from '@/simulation/analysis/wars';
import { gameConfig } from '@/simulation/config/gameConfig';
import type { Country } from '@/simulation/countries/Country';
import { sumOf } from '@/simulation/foundations/collections';
import { detMat } from '@/simulation/maths/detMat';
import { monthsToTicks, yearsToTicks } from '@/simulation/maths/time';
import type { AiActor } from '../AiActor';
import { Action } from './Action';

const { max, min, pow } = detMat;

const MIN_PROVINCES_FOR_REACTOR = 20;
/** Net income, in hundredths. */
const INCOME = { poor: 150, modest: 300 };

/**
 * Subclasses differ only in the factors they add; the order itself is the same for all of them.
 * The labs and the reactor also count their own queued buildings by name, so the string given to
 * super must match the one used in those counts.
 */
abstract class BuildIndustry extends Action {
  constructor(
    description: string,
    ai: AiActor,
    private readonly building: string,
  ) {
    super(description, ai);
  }

  override execute(): boolean {
    return this.queueBuildOrder(this.building);
  }

  /**
   * The floor is applied after the damping, so a busy or small construction sector lowers the
   * factor without ever bringing it to 0. With a constructionAmount of 0.25 the root is 0.5; if
   * construction is also below 300, the default damping makes that 0.15, which the floor lifts to
   * 0.25.
   */
  protected addConstructionFactor({ needed = 300, damping = 0.3, floor = 0.25 }): void {
    const { country } = this;
    this.addFactor('Construction Availability', () =>
      max((country.construction < needed ? damping : 1) * pow(country.stats.constructionAmount, 0.5), floor),
    );
  }

  /**
   * Both limits are inclusive: a net income of 150 still takes the poor value, 151 to 300 the
   * modest one, and anything above leaves the factor at 1.
   */
  protected addMoneyLossFactor(when: { poor: number; modest: number }): void {
    this.addFactor('Very high money loss', () => {
      if (this.country.netIncome <= INCOME.poor) return when.poor;
      return this.country.netIncome <= INCOME.modest ? when.modest : 1;
    });
  }
}

export class BuildGoodsFactory extends BuildIndustry {
  constructor(ai: AiActor) {
    super('Build Goods Factory', ai, 'goodsFactory');
    const { country, gameProcessor } = ai;
    // Slides from 1 at tick 0 to 0.9 after one year and 0.8 after two, then stays there because of
    // the min.
    this.addFactor('Game Start Boost', () => 1 - 0.2 * min(gameProcessor.gameTickCounter / yearsToTicks(2), 1));
    // A moneyGain of 0 gives 1.3, 0.5 gives about 0.89 and 1 gives 0.3, so a country that earns
    // well still keeps some interest.
    this.addFactor('Inverse Money Gain', () => 1.3 - pow(country.stats.moneyGain, 1.3));
    // The poorest are keener than the merely modest: this factory is their way out.
    this.addMoneyLossFactor({ poor: 0.6, modest: 0.3 });
    this.addConstructionFactor({ needed: 300 });
    this.addFactor('World Access', () => pow(country.marketAccess, 1));
  }
}

export class BuildMilitaryFactories extends BuildIndustry {
  constructor(ai: AiActor) {
    super('Build Military Factories', ai, 'suppliesFactory');
    const { country } = ai;
    // The comparisons are strict, so a gain of exactly 0.1 already gives 0.75 and exactly 0.3
    // gives 1.
    this.addFactor('Money gain', () => {
      if (country.stats.moneyGain < 0.1) return 0.2;
      return country.stats.moneyGain < 0.3 ? 0.75 : 1;
    });
    this.addFactor('Inverse Supply gain', () => 1 - pow(country.stats.supplyGain, 2.5));
    // The floor takes over from a supplyAmount of about 0.83, so full stores alone do not rule the
    // factory out. The supply gain factor above has no such floor and reaches 0 at a gain of 1.
    this.addFactor('Inverse Supply count', () => max(1 - pow(country.stats.supplyAmount, 1.5), 0.25));
    this.addConstructionFactor({ needed: 300, damping: 0.5 });
  }
}

export class BuildResearchLabs extends BuildIndustry {
  constructor(ai: AiActor) {
    super('Build Research Labs', ai, 'researchLab');
    this.addFactor('Money Gain', () => this.country.stats.moneyGain);
    this.addFactor('Labs for country size', () => this.rateNeedForLabs());
    this.addConstructionFactor({ needed: 400 });
  }

  /** 1 up to the country's target, 0 at twice as many. */
  private rateNeedForLabs(): number {
    const { provinceSet } = this.country;
    const target = provinceSet.size * gameConfig.aiResearchLabLevelsPerProvince;
    // Without provinces, or with a setting of 0, there is nothing to divide by, so the need counts
    // as full.
    if (target <= 0) return 1;
    const labs =
      this.getQueuedBuildingCount('researchLab') + sumOf(provinceSet, ({ buildings }) => buildings.researchLab ?? 0);
    // Queued labs count like finished levels, so orders already placed lower the need at once. For
    // a target of 10, 8 labs give 1, 15 give 0.5 and 20 or more give 0.
    return max(1 - (max(labs / target, 1) - 1), 0);
  }
}

export class BuildConstructionFactories extends BuildIndustry {
  constructor(ai: AiActor) {
    super('Build Construction Factories', ai, 'constructionFactory');
    const { country } = ai;
    // Can exceed 1: with nothing in stock and construction below 300 it reaches 1.5.
    this.addFactor(
      'Construction Amount left',
      () => (1 - pow(country.stats.constructionAmount, 1.5)) * (country.construction < 300 ? 1.5 : 1),
    );
    this.addFactor(
      'Construction Gain',
      () => max(1 - pow(country.stats.constructionGain, 1), 0.5) * (country.stats.moneyAmount >= 1 ? 1.2 : 1),
    );
    this.addFactor(
      'Money Health',
      () => pow(country.stats.moneyOverall, 0.8) * (country.stats.moneyGain < 0.3 ? 0.5 : 1),
    );
    this.addFactor('Recent war started (focus on defending)', () => rateCalmSinceLastWar(country));
    // Only a negative momentum matters: -0.4 gives 0.6, -1 or worse gives 0, and zero or better
    // leaves 1.
    this.addFactor('Losing war momentum', () => max(0, 1 - max(0, -getWorstWarMomentum(country))));
  }
}

/**
 * Starts at 0.2 on the tick the newest war begins and climbs evenly to 1 over four months, so two
 * months in it is 0.6.
 */
function rateCalmSinceLastWar(country: Country): number {
  const war = findNewestWar(country);
  if (!war) return 1;
  return 0.2 + 0.8 * min((country.gameProcessor.gameTickCounter - war.warStartTick) / monthsToTicks(4), 1);
}

/** Cities buy goods at home: worth most to a country that depends on exports and is cut off from them. */
export class BuildCities extends BuildIndustry {
  constructor(ai: AiActor) {
    super('Build Cities', ai, 'city');
    const { country } = ai;
    this.addConstructionFactor({ needed: 500 });
    // The poorest are held back hardest here, the reverse of the order used for goods factories.
    this.addMoneyLossFactor({ poor: 0.4, modest: 0.7 });
    // Market access of 0.5 or more always gives about 0.66; only below that does the factor climb,
    // up to 1 for a country with no access at all.
    this.addFactor('Low World Access', () => pow(max(1 - country.marketAccess, 0.5), 0.6));
    // Nothing sold gives 0, which also avoids dividing by zero. Otherwise an export share of 0.7
    // or more gives 1, and a country that sells only at home still gets about 0.49.
    this.addFactor('Foreign Trade Dependency', () => {
      const sold = country.goodsInternalConsumption + country.goodsExternalConsumption;
      return sold <= 0 ? 0 : pow(min(country.goodsExternalConsumption / sold + 0.3, 1), 0.6);
    });
  }
}

export class BuildNuclearReactor extends BuildIndustry {
  constructor(ai: AiActor) {
    super('Build Nuclear Reactor', ai, 'nuclearPlant');
    const { country } = ai;
    this.condition(() => country.provinceSet.size >= MIN_PROVINCES_FOR_REACTOR && this.isUnlocked('nuclearPlant'));
    this.addFactor('Money income', () => pow(country.stats.moneyGain, 0.8));
    // Halves with each reactor per ten provinces, queued ones included: with 30 provinces, 3
    // reactors give 0.5 and 6 give 0.25.
    this.addFactor('Reactor saturation', () => {
      const reactors = country.getNuclearReactorCount() + this.getQueuedBuildingCount('nuclearPlant');
      return pow(0.5, (10 * reactors) / country.provinceSet.size);
    });
    this.addConstructionFactor({ needed: 1000, floor: 0.2 });
  }
}
