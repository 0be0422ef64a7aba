/*
 * Carries a country from peace to a declaration of war, one diplomacy step at a time. Each call of
 * advanceInvasion picks a target if there is none, then obtains a casus belli, then runs down a
 * countdown, and at last declares. Progress lives in fields of the DiplomacyAi, which
 * setInvasionTarget resets together, so a new target never inherits the countdown or troop tick of
 * the old one. Returning undefined leaves the step to other initiatives, while NO_ACTION uses it
 * up.
 */
import { calculateCasusBelliCost } from '@/rules/diplomacy/terms';
import { gameConfig } from '@/simulation/config/gameConfig';
import type { Country } from '@/simulation/countries/Country';
import type { CasusBelliQueueItem } from '@/simulation/countries/holdings';
import { findHighest } from '@/simulation/foundations/ordering';
import { detMat } from '@/simulation/maths/detMat';
import { monthsToTicks } from '@/simulation/maths/time';
import { actionTypes } from '@/simulation/orders/actions';
import type { DiplomacyAi } from './DiplomacyAi';
import { hashRandom } from './hashRandom';
import { type DeferredAction, NO_ACTION } from './initiatives';
import type { WarCandidate } from './WarDeclarationAi';

/** Once the casus belli is there, a target stays worth a war down to this share of the threshold. */
const DECLARATION_SHARE = 0.6;
/** Taken off the countdown on each diplomacy step, on top of the usual 1. */
const HASTE = { troopsReady: 200, betrayal: 5 };

/** The way to the next war: a target, a casus belli, a countdown, the declaration. */
export class RoadToWar {
  setInvasionTarget(this: DiplomacyAi, countryId: number | null): void {
    this.nextInvasionTargetCountryId = countryId;
    this.invasionPrepTicksLeft = this.getNewInvasionPrepTimeTicks();
    this.wantsToCreateCasusBelli = false;
    this.invasionTroopsReadyTick = null;
  }

  resetInvasion(this: DiplomacyAi): void {
    this.setInvasionTarget(null);
  }

  getNewInvasionPrepTimeTicks(this: DiplomacyAi): number {
    const steps = gameConfig.aiInvasionPrepTicks;
    // Gives between half and one and a half times the configured ticks: for 100, a draw of 0 gives
    // 50 and a draw of 0.5 gives 100. The draw depends only on seed, country and tick, so asking
    // twice in one tick gives the same answer.
    return detMat.floor(
      0.5 * steps + hashRandom(this.gameProcessor.randomSeed, 'invasionPrep', this.country.id, this.tick) * steps,
    );
  }

  /** Nothing, when the step is left free for another initiative. */
  advanceInvasion(this: DiplomacyAi, candidates: WarCandidate[]): DeferredAction | undefined {
    if (this.nextInvasionTargetCountryId === null) {
      // Only the first candidate is looked at, so the list must come with the best one in front.
      const [best] = candidates;
      // Written as a negated comparison so that a score of NaN is turned down as well.
      if (!best || !(best.score >= this.scoreThresholdForInvasion)) return undefined;
      this.setInvasionTarget(best.country.id);
    }
    const target = this.gameProcessor.COUNTRIES.get(this.nextInvasionTargetCountryId);
    if (!target || this.isInvasionTargetExpired()) {
      this.resetInvasion();
      return NO_ACTION;
    }
    const casusBelliIndex = this.getExistingCasusBelliAgainst(target);
    // The countdown stands still until a casus belli is at hand.
    if (casusBelliIndex === null) return this.seekCasusBelli(target);

    this.countDownAgainst(target);
    // A target that has dropped out of the candidates is not attacked, but it stays the target and
    // its countdown goes on. With a threshold of 1, a score of 0.6 is enough here, though 1 was
    // needed to be chosen.
    const score = candidates.find(({ country }) => country.id === target.id)?.score ?? -Infinity;
    if (this.invasionPrepTicksLeft > 0 || !(score >= DECLARATION_SHARE * this.scoreThresholdForInvasion))
      return undefined;
    return this.declareWarOnNextTarget(casusBelliIndex);
  }

  declareWarOnNextTarget(this: DiplomacyAi, casusBelliIndex = -1): DeferredAction {
    // Has to be read before the reset, which clears the id.
    const target = this.gameProcessor.COUNTRIES.get(this.nextInvasionTargetCountryId);
    this.resetInvasion();
    const declaration = target && { type: actionTypes.DECLARE_WAR, targetCountryId: target.id, casusBelliIndex };
    return this.createQueuedAction(declaration) ?? NO_ACTION;
  }

  /** Its index. */
  getExistingCasusBelliAgainst(this: DiplomacyAi, target: Country): number | null {
    return this.country.casusBelliMap.get(target.id)?.[0]?.casusBelliIndex ?? null;
  }

  getCasusBelliInProgressAgainst(this: DiplomacyAi, target: Country): CasusBelliQueueItem | null {
    return [...this.country.casusBelliQueue.values()].find((item) => item.targetCountryId === target.id) ?? null;
  }

  /** An army is not kept waiting at the border for ever. */
  isInvasionTargetExpired(this: DiplomacyAi): boolean {
    // Null until the troops first report ready, so a target cannot expire before that.
    const readyTick = this.invasionTroopsReadyTick;
    return readyTick !== null && this.tick - readyTick > monthsToTicks(gameConfig.aiInvasionAbandonMonths);
  }

  countDownAgainst(this: DiplomacyAi, target: Country): void {
    this.wantsToCreateCasusBelli = false;
    this.invasionPrepTicksLeft--;
    if (this.aiActor.troopsAi.troopsReadyForNextInvasion) {
      this.invasionPrepTicksLeft -= HASTE.troopsReady;
      // Keeps the first ready tick, as later steps must not restart the wait that
      // isInvasionTargetExpired measures. A ready army takes 201 off per step in all, or 206
      // against an ally.
      this.invasionTroopsReadyTick ??= this.tick;
    }
    if (this.country.isAlliedWith(target)) this.invasionPrepTicksLeft -= HASTE.betrayal;
  }

  seekCasusBelli(this: DiplomacyAi, target: Country): DeferredAction | undefined {
    this.invasionTroopsReadyTick = null;
    // Stays true while nothing is in the queue, so a country that cannot pay yet tries again on
    // its next step. Once one is being made, it only waits.
    this.wantsToCreateCasusBelli = !this.getCasusBelliInProgressAgainst(target);
    return this.wantsToCreateCasusBelli ? this.createFastestCasusBelliAgainst(target) : undefined;
  }

  /** Of those that the country can pay for. */
  createFastestCasusBelliAgainst(this: DiplomacyAi, target: Country): DeferredAction | undefined {
    const { country } = this;
    const { buildProcessor, globalAi } = this.gameProcessor;
    // Build times are negated so that the shortest wins: 30 and 50 become -30 and -50, and the
    // first is taken. Those that cost more than the country's money are ruled out.
    const casusBelliIndex = findHighest(buildProcessor.getAvailableCasusBelliForCountry(country, target), (index) => {
      const { cost, timeToBuild } = calculateCasusBelliCost(country, globalAi.worldTension, index);
      return cost <= country.money ? -timeToBuild : -Infinity;
    });
    // Tested against undefined because an index of 0 would be a valid choice.
    if (casusBelliIndex === undefined) return undefined;
    return this.createQueuedAction({
      type: actionTypes.CREATE_CASUS_BELLI,
      targetCountryId: target.id,
      casusBelliIndex,
    });
  }
}
