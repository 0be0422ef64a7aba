import { gameConfig } from '@/simulation/config/gameConfig';
import type { Country } from '@/simulation/countries/Country';
import { include } from '@/simulation/foundations/include';
import { detMat } from '@/simulation/maths/detMat';
import { monthsToTicks } from '@/simulation/maths/time';
import type { GameOrder } from '@/simulation/orders/actions';
import { modPresence } from '@/simulation/registries';
import { getEnemyIn } from '@/simulation/wars/allegiance';
import type { War } from '@/simulation/wars/War';
import type { AiActor } from '../AiActor';
import { Planner } from '../Planner';
import { Answers } from './answers';
import type { KnownRelations } from './diplomacyScoring';
import { type DeferredAction, Initiatives, NO_ACTION } from './initiatives';
import { computeCurrentRelations } from './relations';
import { RoadToWar } from './roadToWar';
import { WarDeclarationAi } from './WarDeclarationAi';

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

export interface DiplomacyAi extends RoadToWar, Initiatives, Answers {}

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
  /** By country id. Not saved: every step refreshes it before any decision reads it, and so does loading. */
  readonly countryRelationsMap = new Map<number, KnownRelations>();

  constructor(aiActor: AiActor, saved?: Partial<DiplomacyAiRecord> | null) {
    super(aiActor);
    const draw = aiActor.constructionRng.quick;
    this.minDiplomacyResponseTicks = saved?.minDiplomacyResponseTicks ?? 30 + 20 * draw();
    this.diplomaticActionTimeoutTicks =
      saved?.diplomaticActionTimeoutTicks ?? detMat.floor(monthsToTicks(9) * (0.5 * draw() + 0.75));
    this.sendResourcesTimeoutTicks =
      saved?.sendResourcesTimeoutTicks ?? detMat.floor(monthsToTicks(4) + draw() * monthsToTicks(3));

    this.proposalResponseTimes = new Map(saved?.proposalResponseTimesArray);
    this.lastDiplomaticActionMap = new Map(saved?.lastDiplomaticActionMapArray);
    this.nextInvasionTargetCountryId = saved?.nextInvasionTargetCountryId ?? null;
    this.invasionPrepTicksLeft = saved?.invasionPrepTicksLeft ?? this.getNewInvasionPrepTimeTicks();
    this.wantsToCreateCasusBelli = saved?.wantsToCreateCasusBelli ?? false;
    this.invasionTroopsReadyTick = saved?.invasionTroopsReadyTick ?? null;
    this.tickLastSentResources = saved?.tickLastSentResources ?? -monthsToTicks(4);
    this.tickLastOfferedAllyCoreProvinces =
      saved?.tickLastOfferedAllyCoreProvinces ?? -gameConfig.aiAllyCoreTransferTimeoutTicks;
    this.warDeclarationAi = new WarDeclarationAi(aiActor);
    this.gameProcessor.events.on('onAddWar', this.onAddWar);
  }

  destroy(): void {
    this.gameProcessor.events.off('onAddWar', this.onAddWar);
  }

  get tick(): number {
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
      const relations = computeCurrentRelations(this.country, other);
      const { totalRelationsValue } = relations;
      // Written over in place: a new record for every pair of countries would keep the garbage collector busy.
      const known = this.countryRelationsMap.get(other.id);
      // Only a mod asks for the terms.
      if (modPresence.isAnyEnabled) this.countryRelationsMap.set(other.id, relations);
      else if (known) known.totalRelationsValue = totalRelationsValue;
      else this.countryRelationsMap.set(other.id, { totalRelationsValue });
    }
  }

  getRelationsValue(other: Country): number {
    return this.countryRelationsMap.get(other.id)?.totalRelationsValue ?? 0;
  }

  getDistance(other: Country): number {
    return this.gameProcessor.globalAi.getCountryDistance(this.country.id, other.id);
  }

  createQueuedAction(order: GameOrder | undefined): DeferredAction | undefined {
    return order && { execute: () => this.order(order) };
  }

  private readonly onAddWar = (war: War): void => {
    const isOurs = war.isOnAttackingSide(this.country) || war.isOnDefendingSide(this.country);
    if (isOurs && getEnemyIn(war, this.country).id === this.nextInvasionTargetCountryId) this.resetInvasion();
  };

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

include(DiplomacyAi, RoadToWar, Initiatives, Answers);
