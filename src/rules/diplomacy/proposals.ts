import { gameConfig } from '@/simulation/config/gameConfig';
import type { Country } from '@/simulation/countries/Country';
import type { DiplomaticProposal } from '@/simulation/countries/holdings';
import { type ActionOf, type ActionType, actionTypes } from '@/simulation/orders/actions';
import type { DiplomacyProcessor } from './DiplomacyProcessor';
import type { Parties } from './parties';

const EXPIRY_INTERVAL_TICKS = 10;

type ProposalTerms = Pick<
  DiplomaticProposal,
  'countryAttackingAllyId' | 'countryAttackingGuaranteedCountryId' | 'divisionCount' | 'provinceIds'
>;
type Answer = Omit<ActionOf<'DIPLOMATIC_PROPOSAL_RESPONSE'>, 'type' | 'isAccepted'> & { isAccepted: number | false };
type Outcome = (diplomacy: DiplomacyProcessor, responder: Country, proposer: Country, terms: ProposalTerms) => void;

function answerCallToArms(diplomacy: DiplomacyProcessor, defender: Country, aggressorId: number | undefined): void {
  if (aggressorId === undefined) return;
  diplomacy.addNewWar({ attackingCountryId: defender.id, defendingCountryId: aggressorId, isDefendingAlly: true });
}

/** What an answer does, by the type of the proposal. Most refusals do nothing. */
const outcomes: Partial<Record<ActionType, { accepted: Outcome; refused?: Outcome }>> = {
  [actionTypes.OFFER_ALLIANCE]: {
    accepted: (diplomacy, responder, proposer) => diplomacy.addNewAlliance(responder, proposer),
    refused: (diplomacy, responder, proposer) =>
      diplomacy.recordDiplomaticEvent(proposer, responder.id, 'allianceOfferRejected'),
  },
  [actionTypes.OFFER_NON_AGGRESSION_PACT]: {
    accepted: (diplomacy, responder, proposer) => diplomacy.addNonAggressionPact(responder, proposer),
  },
  [actionTypes.OFFER_PEACE]: {
    accepted: (diplomacy, responder, proposer) => diplomacy.signPeace(proposer, responder),
  },
  [actionTypes.OFFER_END_EMBARGO]: {
    accepted(diplomacy, responder, proposer) {
      if (!responder.isAtWarWith(proposer)) diplomacy.removeEmbargo(responder, proposer);
    },
  },
  [actionTypes.SEND_VOLUNTEERS]: {
    accepted: (diplomacy, responder, proposer, { divisionCount = 0 }) =>
      diplomacy.addVolunteerAgreement(proposer, responder, divisionCount),
  },
  [actionTypes.TRANSFER_PROVINCES]: {
    accepted: (diplomacy, responder, proposer, { provinceIds = [] }) =>
      diplomacy.transferProvinces(proposer, responder, provinceIds),
  },
  [actionTypes.DEFEND_ALLY]: {
    accepted: (diplomacy, responder, _, terms) => answerCallToArms(diplomacy, responder, terms.countryAttackingAllyId),
    refused: (diplomacy, responder, proposer) => diplomacy.removeAlliance(responder, proposer),
  },
  [actionTypes.DEFEND_GUARANTEED_COUNTRY]: {
    accepted: (diplomacy, responder, _, terms) =>
      answerCallToArms(diplomacy, responder, terms.countryAttackingGuaranteedCountryId),
  },
};

/** Offers and calls to arms: they wait with the receiving country until it answers or they lapse. */
export class Proposals {
  fileProposal(
    this: DiplomacyProcessor,
    type: DiplomaticProposal['type'],
    proposer: Country,
    receiver: Country,
    terms?: ProposalTerms,
  ): void {
    const game = this.gameProcessor;
    const proposal: DiplomaticProposal = {
      id: game.takeId('nextDiplomaticProposalId'),
      type,
      countryTakingActionId: proposer.id,
      targetCountryId: receiver.id,
      tickReceived: game.gameTickCounter,
      ...terms,
    };
    receiver.diplomaticProposalsMap.set(proposal.id, proposal);
    game.events.emit('onDiplomaticProposalOffered', proposal);
  }

  /** Files the offer unless its cooldown is running, and starts that cooldown whatever the answer will be. */
  makeOffer(
    this: DiplomacyProcessor,
    type: DiplomaticProposal['type'],
    { actor, target }: Parties,
    terms?: ProposalTerms,
  ): void {
    if (this.canPerformDiplomaticAction(actor, type, target)) this.fileProposal(type, actor, target, terms);
  }

  processDiplomaticProposalResponse(this: DiplomacyProcessor, answer: Answer): void {
    const game = this.gameProcessor;
    const responder = game.COUNTRIES.get(answer.countryTakingActionId);
    const proposal = responder?.diplomaticProposalsMap.get(answer.proposalId);
    if (!responder || !proposal) return;
    const { type } = proposal;
    if (responder.puppetMasterCountry && type !== actionTypes.TRANSFER_PROVINCES) return;
    responder.diplomaticProposalsMap.delete(proposal.id);

    const proposer = game.COUNTRIES.get(proposal.countryTakingActionId);
    const { isAccepted } = answer;
    if (!proposer || (isAccepted && type === actionTypes.OFFER_PEACE && !responder.isAtWarWith(proposer))) return;
    outcomes[type]?.[isAccepted ? 'accepted' : 'refused']?.(this, responder, proposer, proposal);
    game.events.emit('diplomaticActionTaken', {
      proposal: { countryTakingActionId: responder.id, targetCountryId: proposer.id, type },
      isAccepted,
    });
  }

  /** A proposal that lapses is refused, with all that a refusal brings. The margin lets a late answer arrive. */
  updateDiplomaticProposals(this: DiplomacyProcessor): void {
    const game = this.gameProcessor;
    if (game.gameTickCounter % EXPIRY_INTERVAL_TICKS !== 0) return;
    const lifeTicks = gameConfig.diplomaticProposalDurationTicks + gameConfig.diplomaticProposalDurationMarginTicks;
    for (const country of game.COUNTRIES) {
      for (const { id, tickReceived } of country.diplomaticProposalsMap.values()) {
        if (tickReceived + lifeTicks >= game.gameTickCounter) continue;
        this.processDiplomaticProposalResponse({
          countryTakingActionId: country.id,
          proposalId: id,
          isAccepted: false,
        });
      }
    }
  }
}
