/*
 * Keeps diplomatic offers and calls to arms with the receiving country until an answer settles
 * them. A proposal is filed in the receiver's `diplomaticProposalsMap`, and the answer names it by
 * id. The entry for its type in `proposalKinds` then decides whether the deal still stands and
 * which outcome runs, mostly by calling back into the `DiplomacyProcessor`. Expiry takes the same
 * path as a refusal, so an ignored call to arms costs as much as a declined one.
 */
import { gameConfig } from '@/simulation/config/gameConfig';
import type { Country } from '@/simulation/countries/Country';
import type { DiplomaticProposal } from '@/simulation/countries/holdings';
import type { GameProcessor } from '@/simulation/GameProcessor';
import { type ActionOf, actionTypes, type ProposalType } from '@/simulation/orders/actions';
import { canEndAlliance } from './alliances';
import type { DiplomacyProcessor } from './DiplomacyProcessor';
import { canMakePact } from './pacts';
import type { Parties } from './parties';
import { canAnswerProposal } from './terms';
import { canLendVolunteers } from './volunteers';
import { canBeCalledAgainst } from './wars';

/**
 * Expiry is checked only on ticks divisible by 10, so a proposal can outlive its lifetime by up to
 * 10 ticks.
 */
const EXPIRY_INTERVAL_TICKS = 10;

type ProposalTerms = Pick<
  DiplomaticProposal,
  'countryAttackingAllyId' | 'countryAttackingGuaranteedCountryId' | 'divisionCount' | 'provinceIds'
>;
/**
 * Only the truthiness of `isAccepted` counts: 0 and `false` both refuse. Expiry passes `false`.
 */
type Answer = Omit<ActionOf<'DIPLOMATIC_PROPOSAL_RESPONSE'>, 'type' | 'isAccepted'> & { isAccepted: number | false };
type Outcome = (diplomacy: DiplomacyProcessor, responder: Country, proposer: Country, terms: ProposalTerms) => void;

interface ProposalKind {
  /** Whether there is still something to agree on. If not, the proposal lapses, whatever the answer. */
  stands(responder: Country, proposer: Country, terms: ProposalTerms): boolean;
  /**
   * Both outcomes run only after `stands` has passed and the proposal has left the responder's
   * map.
   */
  accepted: Outcome;
  refused?: Outcome;
}

function findAggressor({ COUNTRIES }: GameProcessor, terms: ProposalTerms): Country | undefined {
  // The ally's attacker takes precedence. The second id is read only if the first is null or
  // undefined.
  return COUNTRIES.get(terms.countryAttackingAllyId ?? terms.countryAttackingGuaranteedCountryId);
}

/**
 * The defender must still be fighting the aggressor. If that war has ended in the meantime, the
 * call lapses and the helper pays nothing for having refused it.
 */
function isHelpWanted(helper: Country, defender: Country, terms: ProposalTerms): boolean {
  const aggressor = findAggressor(helper.gameProcessor, terms);
  return aggressor !== undefined && defender.isAtWarWith(aggressor) && canBeCalledAgainst(helper, aggressor);
}

/**
 * The helper enters as the attacker of the aggressor, although it comes to defend. The aggressor
 * is looked up afresh because an outcome gets only the terms, not what `stands` found.
 */
const joinWar: Outcome = (diplomacy, helper, _, terms) => {
  const aggressor = findAggressor(diplomacy.gameProcessor, terms);
  if (!aggressor) return;
  diplomacy.addNewWar({ attackingCountryId: helper.id, defendingCountryId: aggressor.id, isDefendingAlly: true });
};

/** What becomes of an answer, by the type of the proposal. Most refusals do nothing. */
const proposalKinds: Record<ProposalType, ProposalKind> = {
  [actionTypes.OFFER_ALLIANCE]: {
    // If two countries have made each other the same offer, accepting one makes the other lapse,
    // as they are allied by then.
    stands: (responder, proposer) => !responder.isAtWarWith(proposer) && !responder.isAlliedWith(proposer),
    accepted: (diplomacy, responder, proposer) => diplomacy.addNewAlliance(responder, proposer),
    refused: (diplomacy, responder, proposer) =>
      diplomacy.recordDiplomaticEvent(proposer, responder.id, 'allianceOfferRejected'),
  },
  [actionTypes.OFFER_NON_AGGRESSION_PACT]: {
    stands: canMakePact,
    accepted: (diplomacy, responder, proposer) => diplomacy.addNonAggressionPact(responder, proposer),
  },
  [actionTypes.OFFER_PEACE]: {
    stands: (responder, proposer) => responder.isAtWarWith(proposer),
    accepted: (diplomacy, responder, proposer) => diplomacy.signPeace(proposer, responder),
  },
  [actionTypes.OFFER_END_EMBARGO]: {
    // The embargo in question is the responder's own against the proposer, so accepting lifts it
    // on the responder's side.
    stands: (responder, proposer) => !responder.isAtWarWith(proposer) && responder.countriesEmbargoingSet.has(proposer),
    accepted: (diplomacy, responder, proposer) => diplomacy.removeEmbargo(responder, proposer),
  },
  [actionTypes.SEND_VOLUNTEERS]: {
    // The roles turn round here: the proposer lends the divisions and the responder receives them.
    stands: (responder, proposer) => canLendVolunteers(proposer, responder),
    accepted: (diplomacy, responder, proposer, { divisionCount = 0 }) =>
      diplomacy.addVolunteerAgreement(proposer, responder, divisionCount),
  },
  [actionTypes.TRANSFER_PROVINCES]: {
    // One province that may still go is enough to keep the offer standing, even if the others
    // named have since become untransferable.
    stands: (responder, proposer, { provinceIds = [] }) =>
      proposer.gameProcessor.diplomacyProcessor.findTransferableProvinces(proposer, responder, provinceIds).length > 0,
    accepted: (diplomacy, responder, proposer, { provinceIds = [] }) =>
      diplomacy.transferProvinces(proposer, responder, provinceIds),
  },
  [actionTypes.DEFEND_ALLY]: {
    stands: (ally, defender, terms) => ally.isAlliedWith(defender) && isHelpWanted(ally, defender, terms),
    accepted: joinWar,
    // Refusing an ally's call ends the alliance wherever `canEndAlliance` permits it. Leaving the
    // call to expire does the same.
    refused: (diplomacy, responder, proposer) => {
      if (canEndAlliance(responder, proposer)) diplomacy.removeAlliance(responder, proposer);
    },
  },
  [actionTypes.DEFEND_GUARANTEED_COUNTRY]: {
    // There is no `refused` here, so declining leaves the guarantee as it was.
    stands: (guarantor, defender, terms) =>
      guarantor.countriesGuaranteeingSet.has(defender) && isHelpWanted(guarantor, defender, terms),
    accepted: joinWar,
  },
};

/** Offers and calls to arms: they wait with the receiving country until it answers or they lapse. */
export class Proposals {
  fileProposal(
    this: DiplomacyProcessor,
    type: ProposalType,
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
    // The proposal is stored before the event goes out, so a listener can already find it by its
    // id.
    receiver.diplomaticProposalsMap.set(proposal.id, proposal);
    game.events.emit('onDiplomaticProposalOffered', proposal);
  }

  /** Files the offer unless its cooldown is running, and starts that cooldown whatever the answer will be. */
  makeOffer(this: DiplomacyProcessor, type: ProposalType, { actor, target }: Parties, terms?: ProposalTerms): void {
    if (this.canPerformDiplomaticAction(actor, type, target)) this.fileProposal(type, actor, target, terms);
  }

  /**
   * The proposal is sought in the responder's own map, so a country can answer only what was
   * addressed to it. An unknown id, or a second answer to the same proposal, does nothing.
   */
  processDiplomaticProposalResponse(this: DiplomacyProcessor, answer: Answer): void {
    const game = this.gameProcessor;
    const responder = game.COUNTRIES.get(answer.countryTakingActionId);
    const proposal = responder?.diplomaticProposalsMap.get(answer.proposalId);
    if (!responder || !proposal) return;
    const { type } = proposal;
    // This comes before the deletion, so an answer that a puppet may not give leaves the proposal
    // in place.
    if (!canAnswerProposal(responder, type)) return;
    // Deleted before any outcome runs, so it cannot be answered twice. A proposal that no longer
    // stands is used up as well.
    responder.diplomaticProposalsMap.delete(proposal.id);

    const proposer = game.COUNTRIES.get(proposal.countryTakingActionId);
    // A mod can file proposals of its own types.
    const kind: ProposalKind | undefined = proposalKinds[type];
    // The comparison with `false` matters: for a type without an entry the result is undefined, so
    // no outcome runs but the event below is still emitted.
    if (!proposer || kind?.stands(responder, proposer, proposal) === false) return;
    const { isAccepted } = answer;
    kind?.[isAccepted ? 'accepted' : 'refused']?.(this, responder, proposer, proposal);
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
        // With a lifetime of 100 ticks, a proposal received at tick 5 is kept at tick 100, since
        // 105 is not yet past, and lapses at tick 110.
        if (tickReceived + lifeTicks >= game.gameTickCounter) continue;
        // This deletes the entry being visited, which a Map iterator tolerates, so the loop needs
        // no copy.
        this.processDiplomaticProposalResponse({
          countryTakingActionId: country.id,
          proposalId: id,
          isAccepted: false,
        });
      }
    }
  }
}
