// The screens never touch the world. What they ask for on the bus becomes an order, which the rules then judge.

import type { BusEventName, BusHandler, BusHandlers } from '@/app/bus/bus';
import type { DiplomacyRequests } from '@/app/bus/events/diplomacy';
import type { GovernmentRequests } from '@/app/bus/events/government';
import type { MilitaryRequests } from '@/app/bus/events/military';
import { GIFT_KINDS } from '@/rules/diplomacy/transfers';
import { gameConfig } from '@/simulation/config/gameConfig';
import type { FlagData } from '@/simulation/countries/FlagData';
import { actionTypes, type GameOrder, NO_CASUS_BELLI } from '@/simulation/orders/actions';
import type { ClientGame } from '../game/ClientGame';

/**
 * Handlers build an order and hand it to this function, so they need not know how it reaches the
 * server.
 */
type Send = (order: GameOrder) => void;

/** Requests that name a country and nothing else. */
const ORDERS_AT_A_COUNTRY = [
  ['offer-peace', actionTypes.OFFER_PEACE],
  ['offer-alliance', actionTypes.OFFER_ALLIANCE],
  ['break-alliance', actionTypes.EXIT_ALLIANCE],
  ['guarantee', actionTypes.GUARANTEE],
  ['stop-guarantee', actionTypes.STOP_GUARANTEE],
  ['declare-embargo', actionTypes.DECLARE_EMBARGO],
  ['end-embargo', actionTypes.OFFER_END_EMBARGO],
  ['offer-non-aggression-pact', actionTypes.OFFER_NON_AGGRESSION_PACT],
  ['break-non-aggression-pact', actionTypes.EXIT_NON_AGGRESSION_PACT],
  ['release-puppet', actionTypes.RELEASE_PUPPET],
  ['remove-volunteers', actionTypes.REMOVE_VOLUNTEERS],
] as const satisfies [BusEventName, number][];

/**
 * Requests whose order consists of its type alone; a value sent along with the event is dropped.
 * The `as const` keeps the event names as literals, which the type Listed below is made from.
 */
const PLAIN_ORDERS = [
  ['click-reroll-tech', actionTypes.REROLL_TECH],
  ['print-money-click', actionTypes.PRINT_MONEY],
  ['take-loan-click', actionTypes.TAKE_LOAN],
  ['buy-construction-supplies-click', actionTypes.BUY_CONSTRUCTION_SUPPLIES],
  ['buy-military-supplies-click', actionTypes.BUY_MILITARY_SUPPLIES],
  ['sell-construction-supplies-click', actionTypes.SELL_CONSTRUCTION_SUPPLIES],
  ['sell-military-supplies-click', actionTypes.SELL_MILITARY_SUPPLIES],
  ['start-civil-war', actionTypes.START_CIVIL_WAR],
] as const satisfies [BusEventName, number][];

/**
 * The event names in the first column of both tables. A row added to a table thereby frees the
 * handler objects below from naming that event.
 */
type Listed = (typeof ORDERS_AT_A_COUNTRY | typeof PLAIN_ORDERS)[number][0];
/** The compiler asks for a handler of each request that the lists above leave out. */
type RequestHandlers<Requests> = { [Name in Exclude<keyof Requests & BusEventName, Listed>]: BusHandler<Name> };

/**
 * The code of a resource is its position in GIFT_KINDS, so reordering that list changes what the
 * number in an order means.
 */
const RESOURCE_CODES = new Map<string, number>(GIFT_KINDS.map(({ resourceName }, code) => [resourceName, code]));
/** Just past the zoom at which province names appear. */
const PROVINCE_ZOOM_MARGIN = 0.1;

/**
 * Connects the bus to the network. The two tables are subscribed row by row, the other requests
 * through handler objects that close over the game and `send`.
 */
export function subscribeToInterfaceRequests(game: ClientGame): void {
  const bus = game.$globalEvents;
  const send: Send = (order) => game.networkCommunicator.sendGameActionOrder(order);
  for (const [event, type] of ORDERS_AT_A_COUNTRY) bus.$on(event, (targetCountryId) => send({ type, targetCountryId }));
  for (const [event, type] of PLAIN_ORDERS) bus.$on(event, () => send({ type }));
  // The three objects are merged into one, so a name that stood in two of them would keep just the
  // later handler.
  bus.$onEach({ ...diplomacyRequests(game, send), ...governmentRequests(game, send), ...sessionRequests(game, send) });
}

/**
 * Requests that need more than a country id. A war declared without a casus belli carries
 * NO_CASUS_BELLI, and the `??` lets index 0 through as a real choice. Province ids are copied, so
 * the order does not share its array with the screen.
 */
function diplomacyRequests(game: ClientGame, send: Send): RequestHandlers<DiplomacyRequests> {
  return {
    'declare-war': ({ targetCountryId, casusBelliIndex }) =>
      send({ type: actionTypes.DECLARE_WAR, targetCountryId, casusBelliIndex: casusBelliIndex ?? NO_CASUS_BELLI }),
    'create-casus-belli': ({ targetCountryId, casusBelliIndex }) =>
      send({ type: actionTypes.CREATE_CASUS_BELLI, targetCountryId, casusBelliIndex }),
    'send-volunteers': ({ targetCountryId, divisionCount }) =>
      send({ type: actionTypes.SEND_VOLUNTEERS, targetCountryId, divisionCount }),
    'send-resources': ({ targetCountryId, resourceType: name, amount }) =>
      send({ type: actionTypes.SEND_RESOURCES, targetCountryId, resourceType: RESOURCE_CODES.get(name) ?? 0, amount }),
    'transfer-provinces': ({ targetCountryId, provinceIds }) =>
      send({ type: actionTypes.TRANSFER_PROVINCES, targetCountryId, provinceIds: [...provinceIds] }),
    'diplomatic-proposal-response': ({ action, isAccepted }) => {
      // Answers just those proposals that are addressed to the player's own country. The answer
      // travels as a number, 1 for yes and 0 for no.
      if (action.targetCountryId !== game.ownCountryId) return;
      send({ type: actionTypes.DIPLOMATIC_PROPOSAL_RESPONSE, proposalId: action.id, isAccepted: isAccepted ? 1 : 0 });
    },
    'story-event-response': ({ storyEventId, choiceIndex }) =>
      send({ type: actionTypes.STORY_EVENT_RESPONSE, storyEventId, choiceIndex }),
  };
}

/**
 * Covers the government and the military requests together; the return type makes the compiler
 * report one that is left out.
 */
function governmentRequests(game: ClientGame, send: Send): RequestHandlers<GovernmentRequests & MilitaryRequests> {
  // Without the null check, a player who has no country would seem to own every province whose
  // owner is null. An unknown id gives undefined, which equals no country. Ownership is read at
  // the moment of the call, not when the handlers are made.
  const isOwn = (provinceId: number) =>
    game.ownCountry !== null && game.gameProcessor.PROVINCES.get(provinceId)?.ownerCountry === game.ownCountry;
  // Most handlers here rename the value they get into the field of the order. The puppet order is
  // also filtered: if provinces 4, 7 and 9 were chosen and 7 has since changed hands, 4 and 9 are
  // sent.
  return {
    'stop-building-item': (targetItemId) => send({ type: actionTypes.CANCEL_BUILD_ORDER, targetItemId }),
    'click-select-tech': (tech) => send({ type: actionTypes.SELECT_TECH, techId: tech.id }),
    'set-mobilisation-speed': (mobilisationSpeedIndex) =>
      send({ type: actionTypes.SET_MOBILISATION_SPEED, mobilisationSpeedIndex }),
    'begin-ideology-reform': (targetIdeology) => send({ type: actionTypes.BEGIN_IDEOLOGY_REFORM, targetIdeology }),
    'set-ideology-reform-flag': (flag) => send({ type: actionTypes.SET_IDEOLOGY_REFORM_FLAG, ...flagFields(flag) }),
    'form-nation': (formableId) => send({ type: actionTypes.FORM_NATION, formableId }),
    'establish-formable-puppet': (formableId) => send({ type: actionTypes.ESTABLISH_FORMABLE_PUPPET, formableId }),
    'create-custom-puppet': ({ name, baseName = '', adjName = '', landColor, flagData, provinceIds }) =>
      send({
        type: actionTypes.CREATE_CUSTOM_PUPPET,
        name,
        baseName,
        adjName,
        landColor,
        ...flagFields(flagData),
        // The rules refuse the whole puppet for a province that was lost while the player designed it.
        provinceIds: provinceIds.filter(isOwn),
      }),
    'unit-control-disband': (unitIds) => {
      // An empty list of units would be an order without effect, so none is sent.
      if (unitIds.length > 0) send({ type: actionTypes.UNIT_DISBAND, unitsIdList: [...unitIds] });
    },
  };
}

/**
 * Requests about the session and the view, several of which are settled on this client without an
 * order. The return type is the loose BusHandlers, so the compiler does not report an event that
 * is forgotten here.
 */
function sessionRequests(game: ClientGame, send: Send): BusHandlers {
  return {
    'click-game-speed-change': (gameSpeed) => {
      // Any one of the three locks is enough to drop the request. They are checked with each
      // request, because a lock can come and go during a game.
      const isLocked =
        game.isScenarioEditor || game.inputManager.isSpeedLocked() || game.$store.state.tutorialSpeedLocked;
      if (!isLocked) send({ type: actionTypes.SET_GAME_SPEED, gameSpeed });
    },
    'button-country-selected': (countryId) => game.networkCommunicator.sendSelectCountry(countryId),
    'button-spectate-selected': () => game.enterSpectatorMode(),
    'spectator-enter-pick-mode': () => {
      // Just sets the mode. pickSpectatedCountry clears it once a click hits a country.
      game.spectatorPickMode = true;
    },
    'camera-move-to-province': (provinceId) => {
      // For an unknown province, or one without a centre, the camera stays where it is.
      const centre = game.gameProcessor.PROVINCES.get(provinceId)?.centerPos;
      if (!centre) return;
      game.camera.setPosition(centre.x, centre.y);
      game.camera.zoomTowards(gameConfig.zoomProvinceNameVisibilityThreshold + PROVINCE_ZOOM_MARGIN);
    },
    'request-ideology-neighbor-pressure': (ideology) => {
      // Answered from this client's own world, with the result sent back as a second event.
      // Without a country there is no reply at all, so the asker must not depend on one.
      if (!game.ownCountry) return;
      const share = game.gameProcessor.resourcesProcessor.getNeighborIdeologyPressure(game.ownCountry, ideology);
      game.$globalEvents.$emit('ideology-neighbor-pressure-result', share);
    },
  };
}

/**
 * Spreads a flag into the flat fields that orders carry. Whatever the flag leaves out becomes 0
 * for a colour and an empty string for a name, so `{ firstColor: 3 }` gives 3 and three zeros.
 * Called without a flag, it still returns the full set of fields.
 */
function flagFields(flag: Partial<FlagData> = {}) {
  return {
    flagFirstColor: flag.firstColor ?? 0,
    flagSecondColor: flag.secondColor ?? 0,
    flagThirdColor: flag.thirdColor ?? 0,
    flagFourthColor: flag.fourthColor ?? 0,
    flagUnderIconName: flag.underIconName ?? '',
    flagIconName: flag.iconName ?? '',
    flagOverIconName: flag.overIconName ?? '',
    flagHistoricalFlagName: flag.historicalFlagName ?? '',
  };
}
