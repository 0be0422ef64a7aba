/*
 * Applies a batch of player orders one after another, each passing from the ownership filter to
 * the first system that takes it. Diplomacy is offered every order that gets through. What it does
 * not claim goes by type to a method of the game or one of its processors, and what no case names
 * falls through to the handlers that mods registered. Orders run in the order given, and each sees
 * the changes made by those before it.
 */
import type { GameProcessor } from '../GameProcessor';
import { type ActionOf, actionTypes, type GameAction, type Notice } from './actions';
import { processCustomAction } from './customActions';

/** Hands each order to its rule. Nothing is checked here: every handler refuses for itself, and silently. */
export class Dispatch {
  processActions(this: GameProcessor, actions: readonly GameAction[]): void {
    // Taken before any order runs, because an order may itself change `_isHuman`. Countries that
    // are not human at this point stay out of the set, so their orders are never held back below.
    // Orders without a country are filtered out here too.
    const played = new Set(actions.map((action) => findCommander(this, action)).filter((country) => country?._isHuman));
    for (const action of actions) {
      // A player who changes sides in a civil war no longer commands the country that he has left.
      const country = findCommander(this, action);
      // Looked up afresh for each order. If a country is human at the start and the first of its
      // two orders ends that, the second is dropped.
      const isAbandoned = played.has(country) && !country?._isHuman;
      // The order that sets who is human must still get through for a country already left, or it
      // could not be handled within the same batch.
      if (!isAbandoned || action.type === actionTypes.SET_COUNTRY_HUMAN) dispatch(this, action);
    }
  }
}

/**
 * Some orders carry no country at all, hence the `in` test; they yield undefined, as does an id
 * that names no country.
 */
const findCommander = ({ COUNTRIES }: GameProcessor, action: GameAction) =>
  'countryTakingActionId' in action ? COUNTRIES.get(action.countryTakingActionId) : undefined;

function dispatch(game: GameProcessor, action: GameAction): unknown {
  // A truthy result means that diplomacy has dealt with the order, and nothing further down may
  // see it.
  if (game.diplomacyProcessor.processAction(action)) return;
  const { buildProcessor, techProcessor, resourcesProcessor } = game;
  switch (action.type) {
    case actionTypes.UNIT_MOVE:
      return game.processUnitMoveAction(action);
    case actionTypes.UNIT_MOVE_APPEND_PATH:
      // Three order types share one method, and only these two flags tell them apart: append to
      // the path here, support an attack below, neither for a plain move.
      return game.processUnitMoveAction(action, true, false);
    case actionTypes.UNIT_SUPPORT_ATTACK:
      return game.processUnitMoveAction(action, false, true);
    case actionTypes.UNIT_HALT:
      return game.processUnitHaltAction(action);
    case actionTypes.UNIT_DISBAND:
      return game.processUnitDisbandAction(action);

    case actionTypes.NEW_BUILD_ORDER:
      return buildProcessor.processBuildAction(action);
    case actionTypes.CANCEL_BUILD_ORDER:
      return buildProcessor.processBuildingCancelAction(action);
    case actionTypes.DEMOLISH_BUILDING:
      return buildProcessor.processDemolishBuildingAction(action);
    case actionTypes.CREATE_CASUS_BELLI:
      return buildProcessor.processCreateCasusBelliAction(action);
    case actionTypes.SELECT_TECH:
      return techProcessor.processSelectTechAction(action);
    case actionTypes.REROLL_TECH:
      return techProcessor.processRerollTech(action);

    case actionTypes.PRINT_MONEY:
      return resourcesProcessor.processPrintMoney(action);
    case actionTypes.TAKE_LOAN:
      return resourcesProcessor.processTakeLoan(action);
    case actionTypes.SET_MOBILISATION_SPEED:
      return resourcesProcessor.processSetMobilisationSpeed(action);
    case actionTypes.BUY_CONSTRUCTION_SUPPLIES:
      return resourcesProcessor.buyConstructionSupplies(action);
    case actionTypes.BUY_MILITARY_SUPPLIES:
      return resourcesProcessor.buyMilitarySupplies(action);
    case actionTypes.SELL_CONSTRUCTION_SUPPLIES:
      return resourcesProcessor.sellConstructionSupplies(action);
    case actionTypes.SELL_MILITARY_SUPPLIES:
      return resourcesProcessor.sellMilitarySupplies(action);

    case actionTypes.STORY_EVENT_RESPONSE:
      return game.gameEventProcessor.processStoryEventResponse(
        action.countryTakingActionId,
        action.storyEventId,
        action.choiceIndex,
      );
    case actionTypes.FORM_NATION:
      return game.processFormNation(action);
    case actionTypes.BEGIN_IDEOLOGY_REFORM:
      return game.processBeginIdeologyReform(action);
    case actionTypes.START_CIVIL_WAR:
      return game.processStartCivilWarIdeologyReform(action);
    case actionTypes.SET_IDEOLOGY_REFORM_FLAG:
      return game.processSetIdeologyReformFlag(action);

    case actionTypes.SET_GAME_SPEED:
      return game.setGameSpeed(action.gameSpeed);
    case actionTypes.SET_COUNTRY_HUMAN:
      return game.processSetCountryHuman(action);
    default:
      // Notices and mods' orders. A type error here names, by its id, an order that no rule handles.
      return processCustomAction(game, action satisfies ActionOf<Notice>);
  }
}
