/*
 * Shows the player cards for what other countries do to the own country, for answers to its offers
 * and for its war justifications. followNotifications subscribes to the simulation's events, and
 * the handlers drop those whose addressee is not the own country. Most deeds take the path through
 * displayFloatingNotification and showCardFrom, which picks the wording by action type and emits
 * 'diplomatic-notification'. Wars, war justifications and gifts of resources have handlers of
 * their own, because they add sounds, other texts or a chat line.
 */
import { findCasusBelliName } from '@/app/formatting/names';
import type { DiplomaticNotification } from '@/app/snapshots/news';
import { playEffect } from '@/app/sound/sound';
import { fillText } from '@/localisation/placeholders';
import type { TextKey } from '@/localisation/StringTable';
import { gameConfig } from '@/simulation/config/gameConfig';
import type { Country } from '@/simulation/countries/Country';
import type { SimulationEvents } from '@/simulation/events';
import { type ActionType, actionTypes, type ProposalType } from '@/simulation/orders/actions';
import type { War } from '@/simulation/wars/War';
import { watchWorld } from '../game/watchWorld';
import type { UiController } from './UiController';

type Wording = [title: TextKey, message: TextKey];

type Wordings = [accepted: Wording, declined: Wording];

/** One wording for a deed, and two for the answer to a proposal. */
const WORDINGS: Record<ProposalType, Wordings> & Partial<Record<ActionType, Wordings | [Wording]>> = {
  [actionTypes.OFFER_ALLIANCE]: [
    ['notifAllianceAccepted', 'notifMsgAllianceAccepted'],
    ['notifAllianceDeclined', 'notifMsgAllianceDeclined'],
  ],
  [actionTypes.OFFER_NON_AGGRESSION_PACT]: [
    ['notifNonAggressionPactAccepted', 'notifMsgNonAggressionPactAccepted'],
    ['notifNonAggressionPactDeclined', 'notifMsgNonAggressionPactDeclined'],
  ],
  [actionTypes.OFFER_PEACE]: [
    ['notifPeaceAccepted', 'notifMsgPeaceAccepted'],
    ['notifPeaceDeclined', 'notifMsgPeaceDeclined'],
  ],
  [actionTypes.DEFEND_ALLY]: [
    ['notifAllyHelps', 'notifMsgAllyJoinsWar'],
    ['notifAllyHelpDeclined', 'notifMsgAllyDeclinedHelp'],
  ],
  [actionTypes.DEFEND_GUARANTEED_COUNTRY]: [
    ['notifGuarantorHelps', 'notifMsgGuarantorDefends'],
    ['notifGuarantorHelpDeclined', 'notifMsgGuarantorDeclined'],
  ],
  [actionTypes.OFFER_END_EMBARGO]: [
    ['notifEmbargoEnded', 'notifMsgEmbargoEnded'],
    ['notifEmbargoEndDeclined', 'notifMsgEmbargoEndDeclined'],
  ],
  [actionTypes.SEND_VOLUNTEERS]: [
    ['notifVolunteersAccepted', 'notifMsgVolunteersAccepted'],
    ['notifVolunteersDeclined', 'notifMsgVolunteersDeclined'],
  ],
  [actionTypes.TRANSFER_PROVINCES]: [
    ['notifProvinceTransferAccepted', 'notifMsgProvinceTransferAccepted'],
    ['notifProvinceTransferDeclined', 'notifMsgProvinceTransferDeclined'],
  ],
  [actionTypes.DECLARE_WAR]: [['notifWarDeclaration', 'notifMsgWarDeclared']],
  [actionTypes.EXIT_ALLIANCE]: [['notifAllianceBroken', 'notifMsgAllianceBroken']],
  [actionTypes.EXIT_NON_AGGRESSION_PACT]: [['notifNonAggressionPactBroken', 'notifMsgNonAggressionPactBroken']],
  [actionTypes.DECLARE_EMBARGO]: [['notifEmbargoImposed', 'notifMsgEmbargoImposed']],
  [actionTypes.GUARANTEE]: [['notifGuaranteeOffered', 'notifMsgGuaranteeing']],
  [actionTypes.STOP_GUARANTEE]: [['notifGuaranteeEnded', 'notifMsgGuaranteeEnded']],
  [actionTypes.SEND_RESOURCES]: [['notifResourcesReceived', 'notifMsgResourcesSent']],
};

/**
 * Stands in for action types that have no entry in WORDINGS, so that their card still has a title
 * and a message.
 */
const UNKNOWN_WORDING: Wording = ['notifDiplomaticProposal', 'notifMsgUnknown'];

const RESOURCE_NAMES: Record<string, TextKey> = {
  money: 'moneyResourceName',
  supplies: 'militarySuppliesResourceName',
  construction: 'constructionMaterialsResourceName',
};

/**
 * The defaults run from left to right: a missing first wording becomes the unknown one, and a
 * missing second becomes the first. DECLARE_WAR has one wording and gets it whatever isAccepted
 * is. OFFER_PEACE has two, and anything but true picks the declined one, so a caller that reports
 * an answer must pass isAccepted.
 */
function wordingOf(type: ActionType, isAccepted?: boolean): Wording {
  const [accepted = UNKNOWN_WORDING, declined = accepted] = WORDINGS[type] ?? [];
  return isAccepted ? accepted : declined;
}

interface Cause {
  country: Country;
  /** Missing when it has capitulated meanwhile. */
  targetCountry: Country | undefined;
  item: { casusBelliIndex: number };
}

/** The cards that tell the player what was done to the own country, and how its offers were answered. */
export class Notifications {
  followNotifications(this: UiController): void {
    const events = watchWorld(this.game.gameProcessor);
    // Gives a treaty event the shape of a diplomatic proposal, so that it can share the path of
    // the answered ones. It passes no isAccepted, which suits these types because each has a
    // single wording. The first country is the one that acted; the second is the one that gets the
    // card.
    const announce = (type: ActionType, actor: Country, target: Country, isSilent: boolean) => {
      const proposal = { type, countryTakingActionId: actor.id, targetCountryId: target.id };
      if (!isSilent) this.displayFloatingNotification({ proposal });
    };
    const { GUARANTEE, STOP_GUARANTEE, DECLARE_EMBARGO, EXIT_ALLIANCE, EXIT_NON_AGGRESSION_PACT } = actionTypes;
    // A missing answer becomes false and so reads as declined. For deeds with a single wording
    // this makes no difference to the text.
    events.on('diplomaticActionTaken', ({ proposal, isAccepted }) =>
      this.displayFloatingNotification({ proposal, isAccepted: Boolean(isAccepted) }),
    );
    events.on('onAddWar', (war) => this.announceWar(war));
    events.on('onAddGuarantee', (e) => announce(GUARANTEE, e.country, e.otherCountry, e.isSilent));
    events.on('onRemoveGuarantee', (e) => announce(STOP_GUARANTEE, e.country, e.otherCountry, e.isSilent));
    events.on('onAddEmbargo', (e) => announce(DECLARE_EMBARGO, e.country, e.otherCountry, e.isSilent));
    events.on('onRemoveAlliance', (e) => announce(EXIT_ALLIANCE, e.country1, e.country2, e.isSilent));
    events.on('onRemoveNonAggressionPact', (e) =>
      announce(EXIT_NON_AGGRESSION_PACT, e.country1, e.country2, e.isSilent),
    );
    events.on('onResourcesSent', (gift) => this.displayResourcesSentNotification(gift));
    // One event can concern the player from either side: as the target, who is warned, or as the
    // holder, who learns that the cause is ready. Both calls are made, and the check of the
    // addressee drops the one that does not apply.
    events.on('onCasusBelliFinished', (cause) => {
      this.announceCasusBelli(cause, cause.targetCountry, actionTypes.CREATE_CASUS_BELLI, 'AgainstYou');
      this.announceCasusBelli(cause, cause.country, actionTypes.CASUS_BELLI_COMPLETED, 'Completed');
    });
    events.on('onCasusBelliExpired', (cause) =>
      this.announceCasusBelli(cause, cause.country, actionTypes.CASUS_BELLI_EXPIRED, 'Expired'),
    );
  }

  /**
   * Shows a card just when the own country is the target. An actor that is no longer in COUNTRIES
   * gives no card, as there would be no country to show on it.
   */
  displayFloatingNotification(
    this: UiController,
    { proposal, isAccepted }: { proposal: SimulationEvents['diplomaticActionTaken']['proposal']; isAccepted?: boolean },
  ): void {
    const actor = this.game.gameProcessor.COUNTRIES.get(proposal.countryTakingActionId);
    if (!actor || proposal.targetCountryId !== this.game.ownCountryId) return;
    this.showCardFrom(actor, proposal, { actionType: proposal.type, isAccepted });
  }

  getNotificationTitle(this: UiController, proposal: { type: ActionType }, isAccepted?: boolean): string {
    return this.strings[wordingOf(proposal.type, isAccepted)[0]];
  }

  getNotificationMessage(this: UiController, proposal: { type: ActionType }, isAccepted?: boolean): string {
    return this.strings[wordingOf(proposal.type, isAccepted)[1]];
  }

  /**
   * Resources outside the table, such as those a mod might add, get a general name instead of an
   * empty one.
   */
  getResourceDisplayName(this: UiController, resourceName: string): string {
    return this.strings[RESOURCE_NAMES[resourceName] ?? 'defaultResourceName'];
  }

  /**
   * The wording depends on `deed` and on details.isAccepted. The details are spread last, so a
   * title, message or country given there would replace the one worked out here.
   */
  showCardFrom(
    this: UiController,
    actor: Country,
    deed: { type: ActionType },
    details: Partial<DiplomaticNotification>,
  ): void {
    const country = this.getFullCountryUiData(actor);
    const title = this.getNotificationTitle(deed, details.isAccepted);
    const message = this.getNotificationMessage(deed, details.isAccepted);
    this.game.$globalEvents.$emit('diplomatic-notification', {
      country,
      textCountry1: country,
      title,
      message,
      ...details,
    });
  }

  announceWar(this: UiController, { attackingCountry, defendingCountry, isCivilWar, isCountryRestored }: War): void {
    const { ownCountryId } = this.game;
    // The attacker gets a sound but no card, since the player chose this war. A war that restores
    // a country makes no sound for either side, yet its defender still gets the card.
    if (attackingCountry.id === ownCountryId && !isCountryRestored) playEffect('cinematicImpact');
    if (defendingCountry.id !== ownCountryId) return;
    if (!isCountryRestored) playEffect('onWarDeclared');
    // A player who has just gone over to the rebels still has the government's id here: it is now the enemy.
    const enemy = isCivilWar && !defendingCountry._isHuman ? defendingCountry : attackingCountry;
    this.showCardFrom(enemy, { type: actionTypes.DECLARE_WAR }, { actionType: actionTypes.DECLARE_WAR });
  }

  /**
   * Builds its own card instead of using showCardFrom, because the message needs the name of the
   * war justification filled in. The occasion is part of the string keys: 'Expired' leads to
   * notifCasusBelliExpired and notifCasusBelliExpiredMsg, so a new occasion needs both strings.
   */
  announceCasusBelli(
    this: UiController,
    { country, targetCountry, item }: Cause,
    addressee: Country,
    actionType: ActionType,
    occasion: 'AgainstYou' | 'Completed' | 'Expired',
  ): void {
    const typeName = findCasusBelliName(item.casusBelliIndex);
    // No card is made when the type has no name or the target is gone, as the text could not be
    // completed.
    if (!typeName || !targetCountry || addressee.id !== this.game.ownCountryId) return;
    const holder = this.getFullCountryUiData(country);
    // The card names the other party: the holder is told of the target as textCountry2, and the
    // target is told of the holder as textCountry1.
    this.game.$globalEvents.$emit('diplomatic-notification', {
      country: holder,
      ...(addressee === country ? { textCountry2: this.getCountryUiData(targetCountry) } : { textCountry1: holder }),
      title: this.strings[`notifCasusBelli${occasion}`],
      message: fillText(this.strings[`notifCasusBelli${occasion}Msg`], typeName),
      actionType,
    });
  }

  /**
   * Two separate outputs: a card when the own country receives the gift, and a chat line about any
   * gift, whoever sends or receives it.
   */
  displayResourcesSentNotification(this: UiController, gift: SimulationEvents['onResourcesSent']): void {
    const { senderCountry, receiverCountry, resourceName, amount } = gift;
    if (receiverCountry.id === this.game.ownCountryId) {
      this.showCardFrom(senderCountry, { type: actionTypes.SEND_RESOURCES }, { resourceName, resourceAmount: amount });
    }
    // This setting governs the chat line alone, so the return has to stay below the card.
    if (!gameConfig.isResourceTransferVisibleInChat) return;
    const resource = this.getResourceDisplayName(resourceName);
    const sender = this.getCountryUiData(senderCountry);
    const text = fillText(this.strings.chatSentResourcesTo, resource, this.localizedCountryName(receiverCountry));
    this.game.$globalEvents.$emit('chat-message', { text, type: 'system', username: sender.name, country: sender });
  }
}
