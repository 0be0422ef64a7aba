// The actions that build units. Every draw counts, so each asks for the price before it draws a province.
import { gameConfig } from '@/simulation/config/gameConfig';
import type { Country } from '@/simulation/countries/Country';
import { countUnits } from '@/simulation/countries/countryStats';
import { sumOf } from '@/simulation/foundations/collections';
import { unitCategories } from '@/simulation/kinds';
import { detMat } from '@/simulation/maths/detMat';
import type { AiActor } from '../AiActor';
import { Action } from './Action';

const { clamp, max, min, pow } = detMat;
const { LAND, WATER } = unitCategories;

const MAX_SHIPS_PER_PROVINCE = 1.8;

/**
 * All or nothing: a reserve exactly at the minimum already counts as enough.
 */
const rateManpowerReserve = ({ manpower }: Country) => (manpower < gameConfig.aiMinManpowerToBuildTroops ? 0 : 1);

export class BuildTroops extends Action {
  constructor(ai: AiActor) {
    super('Build Troops', ai);
    const { country } = ai;
    this.condition(() => country.provinceSet.size > 0);
    this.addFactor('Manpower reserve', () => rateManpowerReserve(country));
    // Stays at 1 until the target is reached and falls to 0 at twice the target: 15 units for a
    // target of 10 give 0.5. A target of 0 or less would break the division, so it counts as full
    // need.
    this.addFactor('Country to troops size', () => {
      const { targetLandTroops } = country.stats;
      return targetLandTroops <= 0 ? 1 : clamp(2 - countUnits(country, LAND) / targetLandTroops, 0, 1);
    });
    // Jumps at 0.05: a gain of 0.04 gives 0.02, while 0.05 already gives the floor of 0.25, which
    // holds up to 0.0625.
    this.addFactor('Money Income', () => {
      const { moneyGain } = country.stats;
      return moneyGain < 0.05 ? 0.5 * moneyGain : max(pow(moneyGain, 0.5), 0.25);
    });
    this.addFactor('Supply count', () => pow(country.stats.supplyOverall, 0.6));
    this.addFactor('Is at war', () => (country.isAtWar ? 1 : 0.7));
    // Never below 1, so all it does is raise the boost of the other five.
    this.addFactor('Aggresive neighbours Modifier', () =>
      min(1 + sumOf(ai.neighbourSet, ({ declaredWarsCount }) => declaredWarsCount) / 6, 1.5),
    );
  }

  override execute(): boolean {
    const { ai } = this;
    const type = ai.getWeightedRandomFromList(this.getAffordableUnitWeights(ai.getUnitSelectionList()));
    // Stands between the two draws on purpose of the order: moved below getRandomItem, it would
    // spend a province draw even when the unit is too dear.
    if (!type || !this.canAfford(this.findItem(type))) return false;
    // Land units still in training are handed to the prediction, so that it can reckon with them
    // when it names the next blob.
    const inTraining = this.countQueued((item) => item.type === 'unit' && item.category === LAND);
    const blob = ai.troopsAi.predictNextTroopBlob(inTraining);
    // A missing or empty blob falls back to any province of the country, which the condition on
    // provinceSet requires to exist.
    return this.queueBuildOrderAt(type, this.getRandomItem(blob?.size ? blob : this.country.provinceSet)?.id);
  }
}

export class BuildNavalUnits extends Action {
  constructor(ai: AiActor) {
    super('Build Naval Units', ai);
    const { country, gameProcessor } = ai;
    this.condition(() => country.provinceSet.size > 0 && country.portProvinceSet.size > 0);
    this.addFactor('Manpower reserve', () => rateManpowerReserve(country));
    // Ten provinces allow 18 ships: none gives 1, 9 give about 0.59, and 18 or more give 0.
    this.addFactor('Country to ships size', () =>
      pow(1 - min(countUnits(country, WATER) / (MAX_SHIPS_PER_PROVINCE * country.provinceSet.size), 1), 0.75),
    );
    this.addFactor('Money gain', () => pow(country.stats.moneyGain, 0.7));
    this.addFactor('Supply count', () => pow(country.stats.supplyAmount, 1.2));
    // Multiplies a share by a count, so a country needs both a quarter of its land on the coast
    // and ten coastal provinces for the full 1. With 5 of 40 provinces coastal it gets 0.5 * 0.5 =
    // 0.25.
    this.addFactor('Has a lot of coastal provinces', () => {
      const coastal = gameProcessor.globalAi.getCountryCoastalProvinceCount(country.id);
      return min((4 * coastal) / country.provinceSet.size, 1) * min(coastal / 10, 1);
    });
  }

  override execute(): boolean {
    const type = this.pickShipType();
    if (!type || !this.canAfford(this.findItem(type))) return false;
    return this.queueBuildOrderAt(type, this.getRandomItem(this.country.portProvinceSet)?.id);
  }

  private pickShipType(): string | undefined {
    const weights = this.getAffordableUnitWeights(this.ai.weightedNavalUnitSelectionList);
    // The loop below ends only when it draws an unlocked type, so there must be at least one with
    // a weight above 0. Without this check it could run forever.
    if (!Object.entries(weights).some(([type, weight]) => weight > 0 && this.isUnlocked(type))) return undefined;
    let type: string | undefined;
    // A locked type is drawn again rather than taken out of the weights, so the number of draws
    // varies. The type starts undefined, which isUnlocked has to turn down for the first draw to
    // happen.
    while (!this.isUnlocked(type)) type = this.ai.getWeightedRandomFromList(weights);
    return type;
  }
}

/** Only on the request of the invasion planner. */
export class BuildLandingCraft extends Action {
  constructor(ai: AiActor) {
    super('Build Landing Craft', ai);
    const { country } = ai;
    this.condition(() => country.portProvinceSet.size > 0 && this.isUnlocked('landingCraft'));
    // The added 0.35 keeps an invasion possible for a country without any gain; a gain of 1 gives
    // 1.35.
    this.addFactor('Money gain', () => pow(country.stats.moneyGain, 0.75) + 0.35);
    this.addFactor('Requested Landing Craft Count', () => (this.isShortOfCraft() ? 1 : 0));
  }

  /**
   * Craft on order count as present: with 5 needed, 3 in hand and 2 queued, no more are asked for.
   * A requirement of 0 means that nothing was requested.
   */
  private isShortOfCraft(): boolean {
    const { navalInvasionAi } = this.ai;
    const needed = navalInvasionAi.navalInvasionPrepStats.minimumLandingCraftRequiredCount;
    return (
      needed > 0 && navalInvasionAi.calculateLandingCraftCount() + this.getQueuedBuildingCount('landingCraft') < needed
    );
  }

  override execute(): boolean {
    if (!this.canAfford(this.findItem('landingCraft'))) return false;
    // Drawn even when the planner has named a starting port, so the number of draws does not
    // depend on its plans.
    const anyPort = this.getRandomItem(this.country.portProvinceSet);
    const port = this.ai.navalInvasionAi.navalInvasionPrepStats.startingPortProvince ?? anyPort;
    return this.queueBuildOrderAt('landingCraft', port?.id);
  }
}

export class BuildAtomicBomb extends Action {
  constructor(ai: AiActor) {
    super('Build Atomic Bomb', ai);
    const { country } = ai;
    this.condition(() => country.airportProvinceSet.size > 0 && this.isUnlocked('atomicBomb'));
    this.addFactor('Money income', () => pow(country.stats.moneyGain, 0.7));
    this.addFactor('Nuclear fuel', () => (country.nuclearFuel >= 1 ? 1 : 0.2));
    this.addFactor('Supply count', () => country.stats.supplyOverall);
    // Halves each time the bombs, queued ones included, grow by a quarter of the province count:
    // with 20 provinces, 5 bombs give 0.5 and 10 give 0.25.
    this.addFactor('Bombs in Arsenal Factor', () => {
      const bombs = country.getAtomicBombCount() + this.getQueuedBuildingCount('atomicBomb');
      return pow(0.5, (4 * bombs) / country.provinceSet.size);
    });
  }

  override execute(): boolean {
    const airports = this.country.airportProvinceSet;
    // Checks for airports once more, since the order needs one to draw from, and does so before
    // the draw.
    if (airports.size === 0 || !this.canAfford(this.findItem('atomicBomb'))) return false;
    return this.queueBuildOrderAt('atomicBomb', this.getRandomItem(airports)?.id);
  }
}
