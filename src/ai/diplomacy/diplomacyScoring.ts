// The one rating of an offer, for the computer player that answers it and for the window that shows the odds.

import { gameConfig } from '@/simulation/config/gameConfig';
import type { Country } from '@/simulation/countries/Country';
import type { GameProcessor } from '@/simulation/GameProcessor';
import { monthsToTicks } from '@/simulation/maths/time';
import { actionTypes } from '@/simulation/orders/actions';
import {
  computeDistancePenalty,
  type Desirability,
  evaluateAllianceDesirability,
  evaluateDefendAllyDesirability,
  evaluateDefendGuaranteeDesirability,
  evaluateEmbargoHostility,
  evaluateGuaranteeDesirability,
  evaluateNonAggressionPactDesirability,
  evaluatePeaceDesirability,
  evaluateVolunteerAcceptanceDesirability,
  rated,
  remember,
} from './desirability';
import { type CountryRelations, computeCurrentRelations, type Factors } from './relations';

/** Within this of the threshold, an answer is a matter of chance. */
const DOUBT = 0.1;

/**
 * By action type. A country proposes less readily than it accepts (`proposalBase`), and ends what it has only when
 * the proposal score has sunk `hysteresis` below 0.
 */
const DIPLOMACY_CONFIG: Record<number, { proposalBase: number; hysteresis?: number }> = {
  [actionTypes.OFFER_ALLIANCE]: { proposalBase: -0.2, hysteresis: 0.75 },
  [actionTypes.OFFER_NON_AGGRESSION_PACT]: { proposalBase: -0.4, hysteresis: 0.7 },
  [actionTypes.OFFER_PEACE]: { proposalBase: -0.2 },
  [actionTypes.SEND_VOLUNTEERS]: { proposalBase: -0.15, hysteresis: 0.3 },
  [actionTypes.DECLARE_EMBARGO]: { proposalBase: -0.3, hysteresis: 0.4 },
  [actionTypes.GUARANTEE]: { proposalBase: -0.5 },
  [actionTypes.SEND_RESOURCES]: { proposalBase: -0.55 },
};

export const getProposalBase = (type: number) => DIPLOMACY_CONFIG[type]?.proposalBase ?? 0;
export const getHysteresis = (type: number) => DIPLOMACY_CONFIG[type]?.hysteresis ?? 0;

/** The sum, with or without its terms. */
export type KnownRelations = Partial<CountryRelations> & Pick<CountryRelations, 'totalRelationsValue'>;

export interface DiplomaticContext {
  /** For a call to arms: against whom. */
  attackerCountry?: Country | null;
}

export interface DiplomaticEvaluation extends Desirability {
  /** From 0 up, the country would make the offer itself. */
  proposalScore: number;
  proposalBase: number;
  /** The terms of the relations that are not 0. */
  relationsBreakdown: Factors;
  acceptanceChance: number;
  hysteresis: number;
  threshold: number;
}

function calculateAcceptanceChance(score: number, threshold: number): number {
  if (score <= threshold - DOUBT) return 0;
  return score >= threshold + DOUBT ? 1 : (score - (threshold - DOUBT)) / (2 * DOUBT);
}

/** From the point of view of `own`; null for a type that is not rated. It changes nothing and draws nothing. */
export function evaluateDiplomaticAction(
  own: Country,
  other: Country,
  type: number,
  game: GameProcessor,
  context?: DiplomaticContext | null,
  relations: KnownRelations = computeCurrentRelations(own, other),
): DiplomaticEvaluation | null {
  const { totalRelationsValue, ...terms } = relations;
  const desirability = evaluateDesirability(own, other, type, totalRelationsValue, context?.attackerCountry);
  if (!desirability) return null;
  const proposalBase = computeProposalBase(own, other, type, game);
  return {
    score: desirability.score,
    proposalScore: desirability.score + proposalBase,
    factors: desirability.factors,
    proposalBase,
    relationsBreakdown: Object.fromEntries(Object.entries(terms).filter(([, value]) => value !== 0)),
    acceptanceChance: calculateAcceptanceChance(desirability.score, 0),
    hysteresis: getHysteresis(type),
    threshold: 0,
  };
}

/** The `proposalScore` alone: all that is needed of the many acts that a country weighs on every diplomacy step. */
export function computeProposalScore(own: Country, other: Country, type: number, relations: number): number {
  const score = evaluateDesirability(own, other, type, relations)?.score ?? -Infinity;
  return score + computeProposalBase(own, other, type, own.gameProcessor);
}

function evaluateDesirability(
  own: Country,
  other: Country,
  type: number,
  relations: number,
  attacker?: Country | null,
): Desirability | null {
  const { globalAi, gameTickCounter: tick } = own.gameProcessor;
  const distance = globalAi.getCountryDistance(own.id, other.id);
  switch (type) {
    case actionTypes.OFFER_ALLIANCE:
      return evaluateAllianceDesirability(own, other, relations, distance, tick);
    case actionTypes.OFFER_NON_AGGRESSION_PACT:
      return evaluateNonAggressionPactDesirability(own, other, relations, distance);
    case actionTypes.OFFER_PEACE:
      return evaluatePeaceDesirability(own, other, own.maxProvincesCount, tick, globalAi);
    case actionTypes.SEND_VOLUNTEERS:
      return evaluateVolunteerAcceptanceDesirability(own, relations);
    case actionTypes.DECLARE_EMBARGO:
      return evaluateEmbargoHostility(own, other, relations, distance, tick);
    case actionTypes.OFFER_END_EMBARGO:
      return opposite(evaluateEmbargoHostility(own, other, relations, distance, tick));
    case actionTypes.GUARANTEE:
      return evaluateGuaranteeDesirability(own, other, relations, distance);
    case actionTypes.DEFEND_ALLY:
      return evaluateDefendAllyDesirability(own, attacker, relations, distance);
    case actionTypes.DEFEND_GUARANTEED_COUNTRY:
      return evaluateDefendGuaranteeDesirability(own, attacker, relations, distance);
    default:
      return null;
  }
}

/** Whatever speaks for an act speaks against undoing it. */
function opposite({ factors }: Desirability): Desirability {
  return rated(Object.fromEntries(Object.entries(factors).map(([name, value]) => [name, -value])));
}

function computeProposalBase(own: Country, other: Country, type: number, game: GameProcessor): number {
  const isCourting = type === actionTypes.OFFER_ALLIANCE && !own.isAlliedWith(other);
  return getProposalBase(type) + (isCourting ? computeAllianceOfferAdjustment(own, other, game) : 0);
}

/** Small countries court their neighbours only, and nobody asks again soon after a refusal. */
function computeAllianceOfferAdjustment(own: Country, other: Country, game: GameProcessor): number {
  const { globalAi, gameTickCounter } = game;
  const distancePenalty = computeDistancePenalty(globalAi.getCountryDistance(own.id, other.id));
  const shyness = globalAi.isSignificantPower(own.id) ? 0 : gameConfig.aiMinorAllianceOfferDistanceMultiplier - 1;
  const hurtPride = remember(
    -gameConfig.aiRejectedAllianceOfferPenalty,
    own.diplomaticActionHistory.get(other.id)?.allianceOfferRejected,
    gameTickCounter,
    monthsToTicks(gameConfig.aiRejectedAllianceOfferMonths),
  );
  return distancePenalty * shyness + hurtPride;
}
