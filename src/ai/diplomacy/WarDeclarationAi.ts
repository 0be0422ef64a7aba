/*
 * Ranks the countries that a computer player could attack next. What the own country's
 * surroundings and war footing say is worked out once for each ranking and shared by its
 * candidates. Each candidate is first tested for reach; only a reachable one gets its war factors
 * multiplied into a score, then bonuses and, if configured, noise.
 */
import { gameConfig } from '@/simulation/config/gameConfig';
import type { Country } from '@/simulation/countries/Country';
import { highestFirst } from '@/simulation/foundations/ordering';
import type { AiActor } from '../AiActor';
import { type Surroundings, surveySurroundings } from './surroundings';
import { computeWarFactors, rateWarFooting, type WarFactors, type WarFooting } from './warFactors';

/**
 * The full width of the spread, centred on 0: a draw between 0 and 1 moves the score by at most
 * 0.05 either way.
 */
const NOISE = 0.1;
/** Added to the product, so that a pretext or an ally's war counts even when everything else says no. */
const CAUSE_BONUS = 0.15;

export interface WarCandidate {
  country: { id: number; name: string };
  score: number;
  scoreData: WarFactors | { unreachable: true };
}

/** Rates every other country as the target of the next war. It keeps no state. */
export class WarDeclarationAi {
  constructor(readonly aiActor: AiActor) {}

  /** Best first. One draw for each country that can be reached. */
  getPotentialWarTargetList(): WarCandidate[] {
    const { country: own, gameProcessor, neighbourSet } = this.aiActor;
    const surroundings = surveySurroundings(own, neighbourSet);
    const footing = rateWarFooting(own);
    // The order of the countries decides which target gets which random draw, so a change to this
    // order or to the filter shifts the later draws too.
    const candidates = [...gameProcessor.COUNTRIES]
      .filter((target) => target !== own && !own.isAtWarWith(target) && target.provinceSet.size > 0)
      .map((target) => this.calculateWarDeclarationScore(target, surroundings, footing));
    const ranking = highestFirst(candidates, ({ score }) => score);
    if (gameConfig.aiDebugWarDeclarations && own.isWatchedByPlayer) console.log(`[War][${own.name}]`, ranking);
    return ranking;
  }

  calculateWarDeclarationScore(target: Country, surroundings: Surroundings, footing: WarFooting): WarCandidate {
    const country = { id: target.id, name: target.name };
    if (!this.canReach(target, surroundings)) return { country, score: 0, scoreData: { unreachable: true } };
    const factors = computeWarFactors(this.aiActor.country, target, surroundings, footing);
    // In a product a single factor of 0 wipes out the others, which is why the bonuses are added
    // afterwards. A product of 0.4 with a casus belli and an `allyAtWar` of 1.5 gives 0.4 + 0.15 +
    // 0.075 = 0.625.
    let score = Object.values(factors).reduce((product, factor) => product * factor, 1);
    if (factors.hasCasusBelli > 1) score += CAUSE_BONUS;
    if (factors.allyAtWar > 1) score += CAUSE_BONUS * (factors.allyAtWar - 1);
    if (gameConfig.enableRandomnessForAiDiplomacy) score += NOISE * (this.aiActor.gameProcessor.aiRandom.quick() - 0.5);
    return { country, score, scoreData: factors };
  }

  private canReach(target: Country, { allyNeighbours }: Surroundings): boolean {
    const { country: own, gameProcessor } = this.aiActor;
    return (
      gameProcessor.globalAi.getCountryDistance(own.id, target.id) === 0 ||
      allyNeighbours.has(target) ||
      (own.portProvinceSet.size > 0 && target.portProvinceSet.size > 0)
    );
  }
}
