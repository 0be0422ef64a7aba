import { gameConfig } from '@/simulation/config/gameConfig';
import type { Country } from '@/simulation/countries/Country';
import type { DiplomaticProposal, StoryEvent } from '@/simulation/countries/holdings';
import { actionTypes } from '@/simulation/orders/actions';
import { sumOf } from '@/simulation/utilFuncs/collections';
import { findByIds } from '@/simulation/utilFuncs/values';
import { findNeighbourCountries } from '../analysis/blobs';
import { findHighest } from '../ordering';
import type { DiplomacyAi } from './DiplomacyAi';
import { evaluateDiplomaticAction } from './diplomacyScoring';
import { hashRandom } from './hashRandom';

const STORY_READING_TICKS = 60;
const MOST_HESITATION_TICKS = { proposal: 100, story: 20 };

/** What a computer player says to an offer or a story event, once it has thought long enough. */
export class Answers {
  updateDiplomaticProposals(this: DiplomacyAi): void {
    const { country } = this;
    const { COUNTRIES, randomSeed } = this.gameProcessor;
    for (const proposal of country.diplomaticProposalsMap.values()) {
      const hesitation =
        MOST_HESITATION_TICKS.proposal * hashRandom(randomSeed, 'proposalDelay', proposal.id, country.id);
      if (!this.hasPondered(proposal.id, 0, hesitation)) continue;
      const proposer = COUNTRIES.get(proposal.countryTakingActionId);
      if (!proposer) continue;
      const isAccepted = Number(_shouldAccept(country, proposer, proposal));
      this.order({ type: actionTypes.DIPLOMATIC_PROPOSAL_RESPONSE, proposalId: proposal.id, isAccepted });
    }
    this.updateStoryEvents();
  }

  updateStoryEvents(this: DiplomacyAi): void {
    const { country } = this;
    for (const story of country.storyEventsMap.values()) {
      const hesitation =
        MOST_HESITATION_TICKS.story * hashRandom(this.gameProcessor.randomSeed, 'storyDelay', story.id, country.id);
      if (!this.hasPondered(`story_${story.id}`, STORY_READING_TICKS, hesitation) || story.choices.length === 0)
        continue;
      const choiceIndex = chooseInStoryEvent(country, story);
      this.order({ type: actionTypes.STORY_EVENT_RESPONSE, storyEventId: story.id, choiceIndex });
    }
  }

  /** Starts the clock on a question that is new, and is true once, when its time has come. */
  hasPondered(this: DiplomacyAi, key: number | string, readingTicks: number, hesitationTicks: number): boolean {
    const dueTick =
      this.proposalResponseTimes.get(key) ??
      this.tick + this.minDiplomacyResponseTicks + readingTicks + hesitationTicks;
    if (dueTick > this.tick) this.proposalResponseTimes.set(key, dueTick);
    else this.proposalResponseTimes.delete(key);
    return dueTick <= this.tick;
  }
}

export function _shouldAccept(own: Country, proposer: Country, proposal: DiplomaticProposal): boolean {
  const { type, id, provinceIds } = proposal;
  if (type === actionTypes.TRANSFER_PROVINCES) return _shouldAcceptProvinceTransfer(own, proposer, provinceIds);
  if (own.puppetMasterCountry) return false;

  const game = own.gameProcessor;
  const attackerId = proposal.countryAttackingAllyId ?? proposal.countryAttackingGuaranteedCountryId;
  const evaluation = evaluateDiplomaticAction(own, proposer, type, game, {
    attackerCountry: game.COUNTRIES.get(attackerId),
  });
  if (evaluation) return hashRandom(game.randomSeed, 'proposal', id, own.id) < evaluation.acceptanceChance;
  console.error(`Unknown diplomatic proposal type ${type}`);
  return false;
}

/** Land is welcome when it touches the country's own and opens no new front. */
function _shouldAcceptProvinceTransfer(own: Country, giver: Country, provinceIds: number[] | undefined): boolean {
  if (!provinceIds) return false;
  if (own.isPuppetOf(giver)) return true;
  const offered = new Set(
    findByIds(own.gameProcessor.PROVINCES, provinceIds).filter(({ ownerCountry }) => ownerCountry === giver),
  );
  const ownersAround = [...offered]
    .flatMap(({ connectingProvinces }) => connectingProvinces)
    .flatMap((province) => (offered.has(province) ? [] : (province.ownerCountry ?? [])));
  const neighbours = findNeighbourCountries(own);
  return ownersAround.includes(own) && !ownersAround.some((owner) => own.isAtWarWith(owner) && !neighbours.has(owner));
}

/** The index of the choice. */
export function chooseInStoryEvent(own: Country, { id, choices }: Pick<StoryEvent, 'id' | 'choices'>): number {
  const options = choices.map(({ aiWeight }, index) => ({ index, weight: aiWeight ?? 1 }));
  if (gameConfig.forceHistoricalStoryEventChoices) return findHighest(options, ({ weight }) => weight)?.index ?? 0;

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
