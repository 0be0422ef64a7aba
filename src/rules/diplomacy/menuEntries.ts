/*
 * Describes the buttons of the diplomacy menu as data: for each entry its place, when it shows,
 * which of two variants applies and when that variant is disabled. Small predicates over the
 * player's own relations are combined into these conditions, and three builders, each resting on
 * the one before, turn a label and colour into a full variant. `opens` leads to a panel,
 * `confirms` to the generic confirmation, and `offers` adds an evaluation to that confirmation.
 * Disabling a button only guides the player; the processing methods make their own checks when the
 * order arrives.
 */
import { gameConfig } from '@/simulation/config/gameConfig';
import { type ActionType, actionTypes } from '@/simulation/orders/actions';
import type {
  DiplomacyConfirmEvent,
  DiplomacyMenuEntry,
  DiplomacyMenuVariant,
  DiplomacyPanelConfig,
  DiplomacyPanelId,
  MenuPredicate,
  OwnRelationList,
} from './DiplomacyMenuEntry';

const WAR_RED = 'rgb(168, 18, 18)';
const HOSTILE_BROWN = '#442321';
const TRUCE_GREY = 'rgb(163, 163, 163)';
const ALLIANCE_BLUE = 'rgb(0, 95, 115)';
const TREATY_BLUE = 'rgb(15, 65, 77)';
const AID_SLATE = '#2C3539';

/**
 * The list is read from the store on every call, so one predicate built at load time serves any
 * store and follows its changes.
 */
const inList =
  (name: OwnRelationList): MenuPredicate =>
  (store, id) =>
    store.state[name].includes(id);
/**
 * Stops at the first test that holds. It hands on only the store and the id, so a condition that
 * needs the viewed country's own data, like the one for volunteers, has to be written out in full.
 */
const anyOf =
  (...tests: MenuPredicate[]): MenuPredicate =>
  (store, id) =>
    tests.some((test) => test(store, id));

const isEnemy = inList('countriesAtWarWithIdList');
const isAlly = inList('countriesAlliedWithIdList');
const isOurPuppet = inList('puppetCountryIdList');
/**
 * Hides the alliance and pact entries for a puppet of ours, whose alliance lasts as long as the
 * bond; releasing it has an entry of its own.
 */
const isNotOurPuppet: MenuPredicate = (store, id) => !isOurPuppet(store, id);
/**
 * False while there is no data on our own country, since undefined equals no id.
 */
const isOurselves: MenuPredicate = (store, id) => store.state.ownCountryData?.id === id;
/**
 * Compared with null rather than tested for truth, so that a master with id 0 would still count.
 * The viewed country plays no part.
 */
const weArePuppet: MenuPredicate = (store) => store.state.puppetMasterCountryId !== null;
/** The only country that a puppet may turn on is its master. */
const isBarredByMaster: MenuPredicate = (store, id) =>
  weArePuppet(store, id) && store.state.puppetMasterCountryId !== id;

/**
 * What differs from button to button. A colour may be left out here, and `opens` then fills in
 * null.
 */
type Look = Pick<DiplomacyMenuVariant, 'labelKey' | 'isDisabled'> & { buttonColor?: string };

/** A button that opens a panel of its own. Given an action, it waits for that action's cooldown. */
function opens(panelId: DiplomacyPanelId, actionTypeId: ActionType | null, look: Look): DiplomacyMenuVariant {
  // `look` is spread last, so its colour replaces the null default. A null action means no
  // cooldown: `sendResources` passes null and is never held back by one, while `declareWar` passes
  // its action and is.
  return { actionTypeId, hasCooldown: actionTypeId !== null, panelId, buttonColor: null, ...look };
}

/** A button that only asks for confirmation. The confirm button takes its colour. */
function confirms(
  confirmEvent: DiplomacyConfirmEvent,
  actionTypeId: ActionType | null,
  look: Look,
  config: DiplomacyPanelConfig = {},
): DiplomacyMenuVariant {
  const { buttonColor } = look;
  // A coloured button passes its colour on and sets the evaluation to null, but `config` is spread
  // last and can override both. Offering peace thus ends up with the OFFER_PEACE evaluation, the
  // grey colour and `earlyPeace`. Breaking an alliance has no colour, so its config stays as
  // given, with the penalty alone.
  const panelConfig = buttonColor ? { evaluationActionType: null, buttonColor, ...config } : config;
  // The fields of `opens` come first and the confirmation's are added to them, so colour, cooldown
  // and disabling work as they do for any other button.
  return { ...opens('generic', actionTypeId, look), confirmEvent, panelConfig };
}

/** A confirmation that also shows how likely a computer player is to accept. */
function offers(
  confirmEvent: DiplomacyConfirmEvent,
  actionTypeId: ActionType,
  look: Look,
  config?: DiplomacyPanelConfig,
): DiplomacyMenuVariant {
  // The same action type serves twice, for the cooldown of the button and for the evaluation in
  // the panel. An `evaluationActionType` in `config` would win over it.
  return confirms(confirmEvent, actionTypeId, look, { evaluationActionType: actionTypeId, ...config });
}

/** Made for each game, so that the penalty shown is the one that mods have configured by then. */
export const createMenuEntries = (): DiplomacyMenuEntry[] => [
  {
    id: 'war',
    order: 10,
    isToggled: isEnemy,
    primary: opens('declareWar', actionTypes.DECLARE_WAR, {
      labelKey: 'diplomacyDeclareWar',
      buttonColor: WAR_RED,
      isDisabled: isBarredByMaster,
    }),
    toggled: offers(
      'offer-peace',
      actionTypes.OFFER_PEACE,
      { labelKey: 'diplomacyOfferPeace', buttonColor: TRUCE_GREY, isDisabled: weArePuppet },
      { devastationType: 'earlyPeace' },
    ),
  },
  {
    id: 'casusBelli',
    order: 20,
    primary: opens('casusBelli', null, {
      labelKey: 'diplomacyCreateWarJustification',
      buttonColor: HOSTILE_BROWN,
      isDisabled: anyOf(isEnemy, isBarredByMaster),
    }),
  },
  {
    id: 'embargo',
    order: 30,
    isToggled: inList('countriesEmbargoingIdList'),
    primary: confirms('declare-embargo', actionTypes.DECLARE_EMBARGO, {
      labelKey: 'diplomacyDeclareEmbargo',
      buttonColor: HOSTILE_BROWN,
      isDisabled: anyOf(isAlly, weArePuppet, isOurPuppet),
    }),
    toggled: offers('end-embargo', actionTypes.OFFER_END_EMBARGO, {
      labelKey: 'diplomacyOfferEndEmbargo',
      buttonColor: TRUCE_GREY,
      isDisabled: anyOf(isEnemy, weArePuppet),
    }),
  },
  {
    id: 'releasePuppet',
    order: 39,
    shouldShow: isOurPuppet,
    primary: confirms('release-puppet', null, { labelKey: 'diplomacyReleasePuppet' }),
  },
  {
    id: 'alliance',
    order: 40,
    shouldShow: isNotOurPuppet,
    isToggled: isAlly,
    primary: offers('offer-alliance', actionTypes.OFFER_ALLIANCE, {
      labelKey: 'diplomacyOfferAlliance',
      buttonColor: ALLIANCE_BLUE,
      isDisabled: anyOf(isEnemy, weArePuppet),
    }),
    toggled: confirms(
      'break-alliance',
      actionTypes.EXIT_ALLIANCE,
      { labelKey: 'diplomacyBreakAlliance', isDisabled: weArePuppet },
      { devastationPenalty: gameConfig.breakAllianceDevastationPenalty },
    ),
  },
  {
    id: 'nonAggressionPact',
    order: 45,
    shouldShow: isNotOurPuppet,
    isToggled: inList('countriesNonAggressionPactWithIdList'),
    primary: offers('offer-non-aggression-pact', actionTypes.OFFER_NON_AGGRESSION_PACT, {
      labelKey: 'diplomacyOfferNonAggressionPact',
      buttonColor: TREATY_BLUE,
      isDisabled: anyOf(isEnemy, isAlly, weArePuppet),
    }),
    toggled: confirms(
      'break-non-aggression-pact',
      actionTypes.EXIT_NON_AGGRESSION_PACT,
      { labelKey: 'diplomacyBreakNonAggressionPact', isDisabled: weArePuppet },
      { devastationType: 'nonAggressionPact' },
    ),
  },
  {
    id: 'guarantee',
    order: 50,
    isToggled: inList('countriesGuaranteeingIdList'),
    primary: confirms('guarantee', actionTypes.GUARANTEE, {
      labelKey: 'diplomacyGuaranteeIndependence',
      buttonColor: TREATY_BLUE,
      isDisabled: anyOf(isEnemy, isAlly, weArePuppet),
    }),
    toggled: confirms('stop-guarantee', actionTypes.STOP_GUARANTEE, {
      labelKey: 'diplomacyStopGuaranteeing',
      isDisabled: weArePuppet,
    }),
  },
  {
    id: 'sendResources',
    order: 60,
    primary: opens('sendResources', null, { labelKey: 'diplomacySendResources', isDisabled: weArePuppet }),
  },
  {
    id: 'volunteers',
    order: 70,
    isToggled: anyOf(inList('countriesSendingVolunteersToIdList'), inList('countriesReceivingVolunteersFromIdList')),
    primary: opens('sendVolunteers', actionTypes.SEND_VOLUNTEERS, {
      labelKey: 'diplomacySendVolunteers',
      buttonColor: AID_SLATE,
      // Volunteers need a war to join, so a viewed country with no list of wars, or an empty one,
      // disables the button. Being a puppet does not, unlike with most other entries.
      isDisabled: (store, id, viewed) =>
        !viewed.countriesAtWarWith?.length || isOurselves(store, id) || isEnemy(store, id),
    }),
    toggled: {
      ...confirms('remove-volunteers', actionTypes.REMOVE_VOLUNTEERS, { labelKey: 'diplomacyRevokeVolunteers' }),
      hasCooldown: false,
    },
  },
  {
    id: 'transferProvinces',
    order: 80,
    primary: opens('transferProvinces', actionTypes.TRANSFER_PROVINCES, {
      labelKey: 'diplomacyTransferProvinces',
      buttonColor: AID_SLATE,
      isDisabled: anyOf(isOurselves, isEnemy, weArePuppet),
    }),
  },
];
