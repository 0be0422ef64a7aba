/*
 * Turns the proposals that await the player's answer into cards. displayDiplomaticChoiceProposal
 * checks that the player may answer, looks up the countries, fills in the texts and emits
 * 'diplomatic-proposal-offered'. restorePendingPopups sends the country's stored proposals down
 * the same path and passes its stored story events to displayStoryEvent.
 */
import { listProvinceNames } from '@/app/formatting/names';
import { fillText } from '@/localisation/placeholders';
import type { TextKey } from '@/localisation/StringTable';
import { canAnswerProposal } from '@/rules/diplomacy/terms';
import { gameConfig } from '@/simulation/config/gameConfig';
import type { DiplomaticProposal } from '@/simulation/countries/holdings';
import { actionTypes, type ProposalType } from '@/simulation/orders/actions';
import type { UiController } from './UiController';

type CardTexts = readonly [title: TextKey, message: TextKey];

const PROPOSAL_TEXTS: Record<ProposalType, CardTexts> = {
  [actionTypes.OFFER_ALLIANCE]: ['choiceAllianceOffer', 'choiceMsgAllianceOffer'],
  [actionTypes.OFFER_NON_AGGRESSION_PACT]: ['choiceNonAggressionPactOffer', 'choiceMsgNonAggressionPactOffer'],
  [actionTypes.OFFER_PEACE]: ['choicePeaceOffer', 'choiceMsgPeaceOffer'],
  [actionTypes.OFFER_END_EMBARGO]: ['choiceEndEmbargoOffer', 'choiceMsgEndEmbargoOffer'],
  [actionTypes.DEFEND_ALLY]: ['choiceAllyUnderAttack', 'choiceMsgAllyWarDeclared'],
  [actionTypes.DEFEND_GUARANTEED_COUNTRY]: ['choiceGuaranteedUnderAttack', 'choiceMsgGuaranteedWarDeclared'],
  [actionTypes.SEND_VOLUNTEERS]: ['choiceVolunteerOffer', 'choiceMsgVolunteerOffer'],
  [actionTypes.TRANSFER_PROVINCES]: ['choiceProvinceTransferOffer', 'choiceMsgProvinceTransferOffer'],
};
/** For the proposals of mods. */
const GENERAL_TEXTS: CardTexts = ['notifDiplomaticProposal', 'choiceMsgDiplomaticProposal'];

const textsOf = ({ type }: DiplomaticProposal) => PROPOSAL_TEXTS[type] ?? GENERAL_TEXTS;

/** Cards for the offers and the calls to arms that the own country has to answer. */
export class ProposalCards {
  /** Whether a question to this country is the player's to answer. */
  isPlayerAddressed(this: UiController, countryId: number): boolean {
    return countryId === this.game.ownCountryId && !gameConfig.aiControlsPlayerCountry;
  }

  /**
   * Gives up quietly when the player is not addressed, when canAnswerProposal refuses or when a
   * country in question is gone. The stored proposal itself is left as it is.
   */
  displayDiplomaticChoiceProposal(this: UiController, proposal: DiplomaticProposal, silent = false): void {
    const { ownCountry, gameProcessor } = this.game;
    if (!ownCountry || !this.isPlayerAddressed(proposal.targetCountryId)) return;
    if (!canAnswerProposal(ownCountry, proposal.type)) return;
    const { COUNTRIES } = gameProcessor;
    const proposer = COUNTRIES.get(proposal.countryTakingActionId);
    // Set for calls to arms, where a third country is the attacker; undefined for other offers.
    const attackerId = proposal.countryAttackingAllyId ?? proposal.countryAttackingGuaranteedCountryId;
    const attacker = COUNTRIES.get(attackerId);
    // A missing attacker matters just when the proposal names one. A peace offer without an
    // attackerId passes, while a call to arms against a country that has left COUNTRIES gives no
    // card.
    if (!proposer || (attackerId !== undefined && !attacker)) return;

    const country = this.getFullCountryUiData(proposer);
    // The texts count on this order: in a call to arms the attacker is first and the proposer
    // second, while in other offers the proposer is first and there is no second.
    this.game.$globalEvents.$emit('diplomatic-proposal-offered', {
      country,
      textCountry1: attacker ? this.getFullCountryUiData(attacker) : country,
      textCountry2: attacker ? country : null,
      action: proposal,
      title: this.getChoiceProposalTitle(proposal),
      message: this.getChoiceProposalMessage(proposal),
      silent,
      startTick: proposal.tickReceived,
    });
  }

  getChoiceProposalTitle(this: UiController, proposal: DiplomaticProposal): string {
    return this.strings[textsOf(proposal)[0]];
  }

  /**
   * A transfer fills its text with province names, while other proposals pass their divisionCount.
   */
  getChoiceProposalMessage(this: UiController, proposal: DiplomaticProposal): string {
    const detail =
      proposal.type === actionTypes.TRANSFER_PROVINCES
        ? this._provinceNameList(proposal.provinceIds ?? [], gameConfig.transferProvincesMaxNamesShown)
        : proposal.divisionCount;
    return fillText(this.strings[textsOf(proposal)[1]], detail);
  }

  /** Names at most `max` provinces and counts the rest; 0 names all. */
  _provinceNameList(this: UiController, ids: readonly number[], max = 0): string {
    // With 5 ids and a max of 3, three names are passed along with the full count of 5, from which
    // the 2 left over can be told. A province that is unknown or has no name appears as its id.
    const named = max > 0 ? ids.slice(0, max) : ids;
    const names = named.map((id) => this.game.gameProcessor.PROVINCES.get(id)?.name || String(id));
    return listProvinceNames(names, ids.length);
  }

  /** Cards are not saved: what a loaded or joined country has still to answer is offered anew. */
  restorePendingPopups(this: UiController): void {
    const { ownCountry } = this.game;
    if (!ownCountry) return;
    // The same checks apply as for a new proposal, so those that can no longer be answered do not
    // come back.
    for (const proposal of ownCountry.diplomaticProposalsMap.values()) {
      this.displayDiplomaticChoiceProposal(proposal, true);
    }
    for (const storyEventId of ownCountry.storyEventsMap.keys()) {
      this.displayStoryEvent({ storyEventId, targetCountryId: ownCountry.id, silent: true });
    }
  }
}
