import { getCooldownKey } from '@/rules/diplomacy/history';
import { actionTypes, type GameOrder } from '@/simulation/actions';
import { gameConfig } from '@/simulation/config/gameConfig';
import type { Country } from '@/simulation/countries/Country';
import { detMat } from '@/simulation/detMat';
import { calculateCasusBelliCost } from '@/simulation/utilFuncs/diplomacy';
import { monthsToTicks } from '@/simulation/utilFuncs/time';
import { getEnemyIn } from '@/simulation/wars/allegiance';
import type { War } from '@/simulation/wars/War';
import type { AiActor } from '../AiActor';
import { findHighest } from '../ordering';
import { Planner } from '../Planner';
import { chooseInStoryEvent, shouldAcceptProposal } from './answers';
import { hashRandom } from './hashRandom';
import {
  listApproaches,
  type OrderAtCountry,
  planCoreReturn,
  planGift,
  planVolunteerOffer,
  planVolunteerRecall,
} from './initiatives';
import { type CountryRelations, computeCurrentRelations } from './relations';
import { type WarCandidate, WarDeclarationAi } from './WarDeclarationAi';

/** Once the casus belli is there, a target stays worth a war down to this share of the threshold. */
const DECLARATION_SHARE = 0.6;
/** Taken off the countdown on each diplomacy step, on top of the usual 1. */
const HASTE = { troopsReady: 200, betrayal: 5 };

/** The order of the keys is part of the state hash. */
export interface DiplomacyAiRecord {
  minDiplomacyResponseTicks: number;
  diplomaticActionTimeoutTicks: number;
  nextInvasionTargetCountryId: number | null;
  invasionPrepTicksLeft: number;
  wantsToCreateCasusBelli: boolean;
  invasionTroopsReadyTick: number | null;
  tickLastSentResources: number;
  tickLastOfferedAllyCoreProvinces: number;
  sendResourcesTimeoutTicks: number;
  lastDiplomaticActionMapArray: [key: string, tick: number][];
  proposalResponseTimesArray: [key: number | string, tick: number][];
}

/** An initiative that is chosen now and ordered later, behind the answers of the same step. */
export interface DeferredAction {
  execute(): void;
}

const NO_ACTION: DeferredAction = { execute() {} };

/** The foreign policy of one country: at most one initiative on each diplomacy step, and the answers it owes. */
export class DiplomacyAi extends Planner<DiplomacyAiRecord> {
  /** The fixed part of the delay before an answer. */
  readonly minDiplomacyResponseTicks: number;
  /** By proposal id, or "story_" and the id of a story event: the tick from which the answer is due. */
  readonly proposalResponseTimes: Map<number | string, number>;
  /** How long it waits before it tries the same thing on the same country again. */
  readonly diplomaticActionTimeoutTicks: number;
  readonly lastDiplomaticActionMap: Map<string, number>;

  nextInvasionTargetCountryId: number | null;
  /** Counts diplomacy steps, not ticks, and only those on which a casus belli is held. */
  invasionPrepTicksLeft: number;
  /** Makes the economy planner save money. */
  wantsToCreateCasusBelli: boolean;
  invasionTroopsReadyTick: number | null;

  tickLastSentResources: number;
  tickLastOfferedAllyCoreProvinces: number;
  readonly sendResourcesTimeoutTicks: number;

  readonly warDeclarationAi: WarDeclarationAi;
  scoreThresholdForInvasion = 1;
  /** By country id. Not saved: every step refreshes it before any decision reads it. */
  readonly countryRelationsMap = new Map<number, CountryRelations>();

  constructor(aiActor: AiActor, saved: Partial<DiplomacyAiRecord> = {}) {
    super(aiActor);
    const draw = aiActor.constructionRng.quick;
    this.minDiplomacyResponseTicks = saved.minDiplomacyResponseTicks ?? 30 + 20 * draw();
    this.diplomaticActionTimeoutTicks =
      saved.diplomaticActionTimeoutTicks ?? detMat.floor(monthsToTicks(9) * (0.5 * draw() + 0.75));
    this.sendResourcesTimeoutTicks =
      saved.sendResourcesTimeoutTicks ?? detMat.floor(monthsToTicks(4) + draw() * monthsToTicks(3));

    this.proposalResponseTimes = new Map(saved.proposalResponseTimesArray);
    this.lastDiplomaticActionMap = new Map(saved.lastDiplomaticActionMapArray);
    this.nextInvasionTargetCountryId = saved.nextInvasionTargetCountryId ?? null;
    this.invasionPrepTicksLeft = saved.invasionPrepTicksLeft ?? this.getNewInvasionPrepTimeTicks();
    this.wantsToCreateCasusBelli = saved.wantsToCreateCasusBelli ?? false;
    this.invasionTroopsReadyTick = saved.invasionTroopsReadyTick ?? null;
    this.tickLastSentResources = saved.tickLastSentResources ?? -monthsToTicks(4);
    this.tickLastOfferedAllyCoreProvinces =
      saved.tickLastOfferedAllyCoreProvinces ?? -gameConfig.aiAllyCoreTransferTimeoutTicks;
    this.warDeclarationAi = new WarDeclarationAi(aiActor);
    this.gameProcessor.events.on('onAddWar', this.onAddWar);
  }

  destroy(): void {
    this.gameProcessor.events.off('onAddWar', this.onAddWar);
  }

  private get tick(): number {
    return this.gameProcessor.gameTickCounter;
  }

  onTick(): DeferredAction {
    this.updateCountryRelationsMap();
    return (
      this.advanceInvasion(this.warDeclarationAi.getPotentialWarTargetList()) ??
      this.evaluateAndSendResources() ??
      this.evaluateAllyCoreProvincesTransfer() ??
      this.chooseApproach() ??
      NO_ACTION
    );
  }

  getOtherCountries(): Country[] {
    return [...this.gameProcessor.COUNTRIES].filter((other) => other !== this.country);
  }

  updateCountryRelationsMap(): void {
    for (const other of this.getOtherCountries()) {
      this.countryRelationsMap.set(other.id, computeCurrentRelations(this.country, other));
    }
  }

  getRelationsValue(other: Country): number {
    return this.countryRelationsMap.get(other.id)?.totalRelationsValue ?? 0;
  }

  getDistance(other: Country): number {
    return this.gameProcessor.globalAi.getCountryDistance(this.country.id, other.id);
  }

  private defer(order: GameOrder | undefined): DeferredAction | undefined {
    return order && { execute: () => this.order(order) };
  }

  // The road to war: a target, a casus belli, a countdown, the declaration.

  setInvasionTarget(countryId: number | null): void {
    this.nextInvasionTargetCountryId = countryId;
    this.invasionPrepTicksLeft = this.getNewInvasionPrepTimeTicks();
    this.wantsToCreateCasusBelli = false;
    this.invasionTroopsReadyTick = null;
  }

  resetInvasion(): void {
    this.setInvasionTarget(null);
  }

  private getNewInvasionPrepTimeTicks(): number {
    const steps = gameConfig.aiInvasionPrepTicks;
    return detMat.floor(
      0.5 * steps + hashRandom(this.gameProcessor.randomSeed, 'invasionPrep', this.country.id, this.tick) * steps,
    );
  }

  private readonly onAddWar = (war: War): void => {
    const isOurs = war.isOnAttackingSide(this.country) || war.isOnDefendingSide(this.country);
    if (isOurs && getEnemyIn(war, this.country).id === this.nextInvasionTargetCountryId) this.resetInvasion();
  };

  /** Nothing, when the step is left free for another initiative. */
  private advanceInvasion(candidates: WarCandidate[]): DeferredAction | undefined {
    if (this.nextInvasionTargetCountryId === null) {
      const [best] = candidates;
      if (!best || !(best.score >= this.scoreThresholdForInvasion)) return undefined;
      this.setInvasionTarget(best.country.id);
    }
    const target = this.gameProcessor.COUNTRIES.get(this.nextInvasionTargetCountryId);
    if (!target || this.isInvasionTargetExpired()) {
      this.resetInvasion();
      return NO_ACTION;
    }
    const casusBelli = this.country.casusBelliMap.get(target.id)?.[0];
    if (!casusBelli) return this.seekCasusBelli(target);

    this.countDownAgainst(target);
    const score = candidates.find(({ country }) => country.id === target.id)?.score ?? -Infinity;
    if (this.invasionPrepTicksLeft > 0 || !(score >= DECLARATION_SHARE * this.scoreThresholdForInvasion))
      return undefined;
    this.resetInvasion();
    const { casusBelliIndex } = casusBelli;
    return this.defer({ type: actionTypes.DECLARE_WAR, targetCountryId: target.id, casusBelliIndex });
  }

  /** An army is not kept waiting at the border for ever. */
  private isInvasionTargetExpired(): boolean {
    const readyTick = this.invasionTroopsReadyTick;
    return readyTick !== null && this.tick - readyTick > monthsToTicks(gameConfig.aiInvasionAbandonMonths);
  }

  private countDownAgainst(target: Country): void {
    this.wantsToCreateCasusBelli = false;
    this.invasionPrepTicksLeft--;
    if (this.aiActor.troopsAi.troopsReadyForNextInvasion) {
      this.invasionPrepTicksLeft -= HASTE.troopsReady;
      this.invasionTroopsReadyTick ??= this.tick;
    }
    if (this.country.isAlliedWith(target)) this.invasionPrepTicksLeft -= HASTE.betrayal;
  }

  /** Orders the fastest one that the country can pay for, unless one is in the making. */
  private seekCasusBelli(target: Country): DeferredAction | undefined {
    const { country } = this;
    const { buildProcessor, globalAi } = this.gameProcessor;
    this.invasionTroopsReadyTick = null;
    this.wantsToCreateCasusBelli = !country.isJustifyingAgainst(target);
    if (!this.wantsToCreateCasusBelli) return undefined;

    const casusBelliIndex = findHighest(buildProcessor.getAvailableCasusBelliForCountry(country, target), (index) => {
      const { cost, timeToBuild } = calculateCasusBelliCost(country, globalAi.worldTension, index);
      return cost <= country.money ? -timeToBuild : -Infinity;
    });
    if (casusBelliIndex === undefined) return undefined;
    return this.defer({ type: actionTypes.CREATE_CASUS_BELLI, targetCountryId: target.id, casusBelliIndex });
  }

  // Peaceful initiatives

  private evaluateAndSendResources(): DeferredAction | undefined {
    const gift = planGift(this);
    if (gift) this.tickLastSentResources = this.tick;
    return this.defer(gift);
  }

  private evaluateAllyCoreProvincesTransfer(): DeferredAction | undefined {
    const { country } = this;
    if (country.countriesAlliedWithSet.size === 0) return undefined;
    if (this.tick - this.tickLastOfferedAllyCoreProvinces < gameConfig.aiAllyCoreTransferTimeoutTicks) return undefined;
    if (this.gameProcessor.diplomacyProcessor.getProvinceTransferCooldownRemainingTicks(country) > 0) return undefined;
    this.tickLastOfferedAllyCoreProvinces = this.tick;
    return this.defer(planCoreReturn(country));
  }

  private chooseApproach(): DeferredAction | undefined {
    for (const order of listApproaches(this)) {
      const action = this.deferUnlessTriedLately(order);
      if (action) return action;
    }
    return this.defer(planVolunteerRecall(this)) ?? this.deferUnlessTriedLately(planVolunteerOffer(this));
  }

  private deferUnlessTriedLately(order: OrderAtCountry | undefined): DeferredAction | undefined {
    if (!order) return undefined;
    const key = getCooldownKey(order.type, order.targetCountryId);
    const lastTick = this.lastDiplomaticActionMap.get(key) ?? -Infinity;
    if (this.tick - lastTick < this.diplomaticActionTimeoutTicks) return undefined;
    return {
      execute: () => {
        this.order(order);
        this.lastDiplomaticActionMap.set(key, this.tick);
      },
    };
  }

  // Answers

  updateDiplomaticProposals(): void {
    const { country } = this;
    const { COUNTRIES, randomSeed } = this.gameProcessor;
    for (const proposal of country.diplomaticProposalsMap.values()) {
      if (!this.hasPondered(proposal.id, 0, 100 * hashRandom(randomSeed, 'proposalDelay', proposal.id, country.id)))
        continue;
      const proposer = COUNTRIES.get(proposal.countryTakingActionId);
      if (!proposer) continue;
      const isAccepted = Number(shouldAcceptProposal(country, proposer, proposal));
      this.order({ type: actionTypes.DIPLOMATIC_PROPOSAL_RESPONSE, proposalId: proposal.id, isAccepted });
    }
    this.updateStoryEvents();
  }

  private updateStoryEvents(): void {
    const { country } = this;
    for (const story of country.storyEventsMap.values()) {
      const hesitation = 20 * hashRandom(this.gameProcessor.randomSeed, 'storyDelay', story.id, country.id);
      if (!this.hasPondered(`story_${story.id}`, 60, hesitation) || story.choices.length === 0) continue;
      const choiceIndex = chooseInStoryEvent(country, story);
      this.order({ type: actionTypes.STORY_EVENT_RESPONSE, storyEventId: story.id, choiceIndex });
    }
  }

  /** Starts the clock on a question that is new, and is true once, when its time has come. */
  private hasPondered(key: number | string, readingTicks: number, hesitationTicks: number): boolean {
    const dueTick =
      this.proposalResponseTimes.get(key) ??
      this.tick + this.minDiplomacyResponseTicks + readingTicks + hesitationTicks;
    if (dueTick > this.tick) this.proposalResponseTimes.set(key, dueTick);
    else this.proposalResponseTimes.delete(key);
    return dueTick <= this.tick;
  }

  serialize(): DiplomacyAiRecord {
    return {
      minDiplomacyResponseTicks: this.minDiplomacyResponseTicks,
      diplomaticActionTimeoutTicks: this.diplomaticActionTimeoutTicks,
      nextInvasionTargetCountryId: this.nextInvasionTargetCountryId,
      invasionPrepTicksLeft: this.invasionPrepTicksLeft,
      wantsToCreateCasusBelli: this.wantsToCreateCasusBelli,
      invasionTroopsReadyTick: this.invasionTroopsReadyTick,
      tickLastSentResources: this.tickLastSentResources,
      tickLastOfferedAllyCoreProvinces: this.tickLastOfferedAllyCoreProvinces,
      sendResourcesTimeoutTicks: this.sendResourcesTimeoutTicks,
      lastDiplomaticActionMapArray: [...this.lastDiplomaticActionMap],
      proposalResponseTimesArray: [...this.proposalResponseTimes],
    };
  }
}
