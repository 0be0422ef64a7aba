/*
 * Routes diplomatic actions to the methods that carry them out, and holds the sorted rows of the
 * diplomacy menu and of the status display. The methods themselves come from classes such as
 * `Wars` and `Pacts`, which `include` joins to the processor when the module loads. They take the
 * processor as `this`, so a method of one class can call those of another. An action enters
 * through `processAction`, is looked up by its type and reaches one handler at most. Handlers and
 * rows can still be added after construction.
 */
import { include } from '@/simulation/foundations/include';
import type { GameProcessor } from '@/simulation/GameProcessor';
import { type ActionName, type ActionOf, actionTypes, type GameAction } from '@/simulation/orders/actions';
import { Alliances } from './alliances';
import type { DiplomacyMenuEntry } from './DiplomacyMenuEntry';
import { Embargoes } from './embargoes';
import { Guarantees } from './guarantees';
import { History } from './history';
import { createMenuEntries } from './menuEntries';
import { Pacts } from './pacts';
import { Proposals } from './proposals';
import { Puppets } from './puppets';
import { type DiplomacyStatusDisplay, statusDisplays } from './statusDisplays';
import { Transfers } from './transfers';
import { Volunteers } from './volunteers';
import { Wars } from './wars';

/**
 * `process` returns nothing, so its caller cannot learn from it whether the order was carried out
 * or refused.
 */
export interface DiplomacyActionHandler<Action extends GameAction = GameAction> {
  actionTypeId: Action['type'];
  process(action: Action): void;
}

/**
 * Merges with the class of the same name below, which is how the compiler learns of the joined
 * methods. A class named here must also be passed to `include`, or calls to its methods compile
 * but fail at run time.
 */
export interface DiplomacyProcessor
  extends History,
    Proposals,
    Wars,
    Alliances,
    Pacts,
    Guarantees,
    Embargoes,
    Puppets,
    Volunteers,
    Transfers {}

/**
 * `Name` links the id to the shape of the action, so `process` receives the right action type and
 * the id keeps the precise type that `DiplomaticAction` is derived from.
 */
const handler = <Name extends ActionName>(name: Name, process: (action: ActionOf<Name>) => void) => ({
  actionTypeId: actionTypes[name],
  process,
});

/**
 * Each arrow looks up its method only when an action arrives, so building this list in the
 * constructor calls none of them.
 */
const handlersOf = (diplomacy: DiplomacyProcessor) => [
  handler('DECLARE_WAR', (action) => diplomacy.processDeclareWar(action)),
  handler('OFFER_PEACE', (action) => diplomacy.processOfferPeace(action)),
  handler('OFFER_ALLIANCE', (action) => diplomacy.processOfferAlliance(action)),
  handler('EXIT_ALLIANCE', (action) => diplomacy.processExitAlliance(action)),
  handler('OFFER_NON_AGGRESSION_PACT', (action) => diplomacy.processOfferNonAggressionPact(action)),
  handler('EXIT_NON_AGGRESSION_PACT', (action) => diplomacy.processExitNonAggressionPact(action)),
  handler('GUARANTEE', (action) => diplomacy.processGuarantee(action)),
  handler('STOP_GUARANTEE', (action) => diplomacy.processStopGuarantee(action)),
  handler('DECLARE_EMBARGO', (action) => diplomacy.processDeclareEmbargo(action)),
  handler('OFFER_END_EMBARGO', (action) => diplomacy.processOfferEndEmbargo(action)),
  handler('SEND_VOLUNTEERS', (action) => diplomacy.processSendVolunteers(action)),
  handler('REMOVE_VOLUNTEERS', (action) => diplomacy.processRemoveVolunteers(action)),
  handler('TRANSFER_PROVINCES', (action) => diplomacy.processTransferProvinces(action)),
  handler('RELEASE_PUPPET', (action) => diplomacy.processReleasePuppet(action)),
  handler('ESTABLISH_FORMABLE_PUPPET', (action) => diplomacy.processEstablishFormablePuppet(action)),
  handler('CREATE_CUSTOM_PUPPET', (action) => diplomacy.processCreateCustomPuppet(action)),
  handler('SEND_RESOURCES', (action) => diplomacy.processSendResources(action)),
  handler('DIPLOMATIC_PROPOSAL_RESPONSE', (action) => diplomacy.processDiplomaticProposalResponse(action)),
];

/**
 * Derived from the list above, so a handler added there widens what `processAction` narrows to
 * without an edit here.
 */
type DiplomaticAction = Extract<GameAction, { type: ReturnType<typeof handlersOf>[number]['actionTypeId'] }>;

/**
 * The dealings between countries. It keeps no state of the game: every relation lies in the two countries concerned.
 * A handler that refuses an order says nothing and undoes nothing, so the order of its checks is part of the rule.
 */
export class DiplomacyProcessor {
  private readonly _handlers = new Map<number, DiplomacyActionHandler>();
  private readonly _menuEntries: DiplomacyMenuEntry[] = [];
  private readonly _statusDisplays: DiplomacyStatusDisplay[] = [];

  constructor(readonly gameProcessor: GameProcessor) {
    // The built-in handlers go in first, so one registered later for the same action type takes
    // the place of the built-in one.
    for (const handler of handlersOf(this)) this._handlers.set(handler.actionTypeId, handler);
    for (const entry of createMenuEntries()) this.registerMenuEntry(entry);
    for (const display of statusDisplays) this.registerStatusDisplay(display);
  }

  /** Replaces any earlier handler of the same action type. */
  registerHandler<Action extends GameAction>(handler: DiplomacyActionHandler<Action>): void {
    this._handlers.set(handler.actionTypeId, handler);
  }

  /** False when the action is none of diplomacy's business. */
  processAction(action: GameAction): action is DiplomaticAction {
    // True means that a handler exists, not that the order succeeded: an action that its handler
    // refuses still counts as dealt with.
    const handler = this._handlers.get(action.type);
    handler?.process(action);
    return handler !== undefined;
  }

  registerMenuEntry(entry: DiplomacyMenuEntry): void {
    insertInOrder(this._menuEntries, entry);
  }

  registerStatusDisplay(display: DiplomacyStatusDisplay): void {
    insertInOrder(this._statusDisplays, display);
  }

  /**
   * Returns the live array, not a copy, so rows registered later show up in it and a change by the
   * caller would alter the menu.
   */
  getMenuEntries(): DiplomacyMenuEntry[] {
    return this._menuEntries;
  }

  getStatusDisplays(): DiplomacyStatusDisplay[] {
    return this._statusDisplays;
  }
}

include(
  DiplomacyProcessor,
  History,
  Proposals,
  Wars,
  Alliances,
  Pacts,
  Guarantees,
  Embargoes,
  Puppets,
  Volunteers,
  Transfers,
);

/**
 * The sort is stable, so rows of equal `order` stay in the order of their registration. With rows
 * at 30 and 39, a new one at 35 lands between them.
 */
function insertInOrder<Row extends { order: number }>(rows: Row[], row: Row): void {
  rows.push(row);
  rows.sort((a, b) => a.order - b.order);
}
