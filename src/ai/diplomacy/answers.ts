/*
 * Decides when and how a computer player answers its pending proposals and story events. The
 * methods run on a `DiplomacyAi`, which supplies the tick, the response timers and the way to give
 * orders. An update goes through the proposals, then the stories; each question waits on its own
 * timer, and when that runs out it is judged and answered with an order. Delays and rolls are
 * hashed from the game's seed and the ids instead of being drawn from the running generator.
 */
import { findNeighbourCountries } from '@/simulation/analysis/blobs';
import { gameConfig } from '@/simulation/config/gameConfig';
import type { Country } from '@/simulation/countries/Country';
import type { DiplomaticProposal, StoryEvent } from '@/simulation/countries/holdings';
import { sumOf } from '@/simulation/foundations/collections';
import { findHighest } from '@/simulation/foundations/ordering';
import { findByIds } from '@/simulation/foundations/values';
import { actionTypes } from '@/simulation/orders/actions';
import type { DiplomacyAi } from './DiplomacyAi';
import { evaluateDiplomaticAction } from './diplomacyScoring';
import { hashRandom } from './hashRandom';

const STORY_READING_TICKS = 60;
const MOST_HESITATION_TICKS = { proposal: 100, story: 20 };

/** What a computer player says to an offer or a story event, once it has thought long enough. */
export class Answers {
  updateDiplomaticProposals(this: DiplomacyAi): void {
    const { country } = this;
    const { randomSeed } = this.gameProcessor;
    for (const proposal of country.diplomaticProposalsMap.values()) {
      // Worked out anew on each update, but only the first value matters, since the due tick is
      // then stored. The label differs from that of the acceptance roll, so the length of the wait
      // does not give away the answer.
      const hesitation =
        MOST_HESITATION_TICKS.proposal * hashRandom(randomSeed, 'proposalDelay', proposal.id, country.id);
      if (this.hasPondered(proposal.id, 0, hesitation)) this.considerDiplomaticProposal(proposal);
    }
    this.updateStoryEvents();
  }

  considerDiplomaticProposal(this: DiplomacyAi, proposal: DiplomaticProposal): void {
    const { COUNTRIES } = this.gameProcessor;
    const { type, id } = proposal;
    const proposer = COUNTRIES.get(proposal.countryTakingActionId);
    if (!proposer) return;
    // Stays undefined for offers that are no call to arms; only the two defend ratings read it.
    const attackerCountry = COUNTRIES.get(
      proposal.countryAttackingAllyId ?? proposal.countryAttackingGuaranteedCountryId,
    );
    // Land is judged apart from the rest because a puppet may take it, while it refuses every
    // other kind of proposal.
    const isAccepted =
      type === actionTypes.TRANSFER_PROVINCES
        ? this._shouldAcceptProvinceTransfer(proposer, proposal)
        : !this.country.puppetMasterCountry && this._shouldAccept(proposer, type, { attackerCountry }, id);
    this.order({ type: actionTypes.DIPLOMATIC_PROPOSAL_RESPONSE, proposalId: id, isAccepted: isAccepted ? 1 : 0 });
  }

  _shouldAccept(
    this: DiplomacyAi,
    proposer: Country,
    type: number,
    context: { attackerCountry?: Country },
    proposalId: number,
  ): boolean {
    const { country, gameProcessor: game } = this;
    // A score of 0.05 gives a chance of 0.75, so a hash below 0.75 accepts. With a chance of 0 the
    // strict comparison can't succeed.
    const evaluation = evaluateDiplomaticAction(country, proposer, type, game, context);
    if (evaluation)
      return hashRandom(game.randomSeed, 'proposal', proposalId, country.id) < evaluation.acceptanceChance;
    console.error(`Unknown diplomatic proposal type ${type}`);
    return false;
  }

  /** Land is welcome when it touches the country's own and opens no new front. */
  _shouldAcceptProvinceTransfer(this: DiplomacyAi, giver: Country, { provinceIds }: DiplomaticProposal): boolean {
    const own = this.country;
    if (!provinceIds) return false;
    if (own.isPuppetOf(giver)) return true;
    // Provinces that have changed hands since the offer are dropped. If none are left, no owners
    // are found around them and the offer is refused.
    const offered = new Set(
      findByIds(own.gameProcessor.PROVINCES, provinceIds).filter(({ ownerCountry }) => ownerCountry === giver),
    );
    // Looks only at provinces outside the offer. The empty array makes `flatMap` skip offered and
    // ownerless ones.
    const ownersAround = [...offered]
      .flatMap(({ connectingProvinces }) => connectingProvinces)
      .flatMap((province) => (offered.has(province) ? [] : (province.ownerCountry ?? [])));
    // An enemy that already borders the country is no obstacle, as that front exists anyway.
    const neighbours = findNeighbourCountries(own);
    return (
      ownersAround.includes(own) && !ownersAround.some((owner) => own.isAtWarWith(owner) && !neighbours.has(owner))
    );
  }

  updateStoryEvents(this: DiplomacyAi): void {
    const { country } = this;
    for (const story of country.storyEventsMap.values()) {
      const hesitation =
        MOST_HESITATION_TICKS.story * hashRandom(this.gameProcessor.randomSeed, 'storyDelay', story.id, country.id);
      // The prefix keeps story ids apart from the bare proposal ids in the same timer map.
      if (this.hasPondered(`story_${story.id}`, STORY_READING_TICKS, hesitation)) this.respondToStoryEvent(story);
    }
  }

  respondToStoryEvent(this: DiplomacyAi, story: StoryEvent): void {
    if (story.choices.length === 0) return;
    const choiceIndex = chooseInStoryEvent(this.country, story);
    this.order({ type: actionTypes.STORY_EVENT_RESPONSE, storyEventId: story.id, choiceIndex });
  }

  /** Starts the clock on a question that is new, and is true once, when its time has come. */
  hasPondered(this: DiplomacyAi, key: number | string, readingTicks: number, hesitationTicks: number): boolean {
    // At tick 1000, with a minimum of 50, 60 for reading and 12.5 of hesitation, the due tick is
    // 1122.5, so the answer comes at 1123. The timer is deleted then, and asking again with the
    // same key would start a new wait.
    const dueTick =
      this.proposalResponseTimes.get(key) ??
      this.tick + this.minDiplomacyResponseTicks + readingTicks + hesitationTicks;
    if (dueTick > this.tick) this.proposalResponseTimes.set(key, dueTick);
    else this.proposalResponseTimes.delete(key);
    return dueTick <= this.tick;
  }
}

/** The index of the choice. */
export function chooseInStoryEvent(own: Country, { id, choices }: Pick<StoryEvent, 'id' | 'choices'>): number {
  const options = choices.map(({ aiWeight }, index) => ({ index, weight: aiWeight ?? 1 }));
  if (gameConfig.forceHistoricalStoryEventChoices) return findHighest(options, ({ weight }) => weight)?.index ?? 0;

  // Walks down the weights until the hashed share is used up. With weights 3, 0 and 1 and a hash
  // of 0.8, `rest` goes from 3.2 to 0.2, skips the second choice and ends at the third. If
  // rounding leaves a remainder, the last choice with a positive weight stands; without one it is
  // index 0.
  let rest = hashRandom(own.gameProcessor.randomSeed, 'story', id, own.id) * sumOf(options, ({ weight }) => weight);
  let pick = 0;
  for (const { index, weight } of options) {
    if (weight <= 0) continue;
    pick = index;
    rest -= weight;
    if (rest <= 0) break;
  }
  return pick;
}
