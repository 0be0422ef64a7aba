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

export interface DiplomacyActionHandler<Action extends GameAction = GameAction> {
  actionTypeId: Action['type'];
  process(action: Action): void;
}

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
 * The dealings between countries. It keeps no state of the game: every relation lies in the two countries concerned.
 * A handler that refuses an order says nothing and undoes nothing, so the order of its checks is part of the rule.
 */
export class DiplomacyProcessor {
  private readonly _handlers = new Map<number, DiplomacyActionHandler>();
  private readonly _menuEntries: DiplomacyMenuEntry[] = [];
  private readonly _statusDisplays: DiplomacyStatusDisplay[] = [];

  constructor(readonly gameProcessor: GameProcessor) {
    this.handle('DECLARE_WAR', (action) => this.processDeclareWar(action));
    this.handle('OFFER_PEACE', (action) => this.processOfferPeace(action));
    this.handle('OFFER_ALLIANCE', (action) => this.processOfferAlliance(action));
    this.handle('EXIT_ALLIANCE', (action) => this.processExitAlliance(action));
    this.handle('OFFER_NON_AGGRESSION_PACT', (action) => this.processOfferNonAggressionPact(action));
    this.handle('EXIT_NON_AGGRESSION_PACT', (action) => this.processExitNonAggressionPact(action));
    this.handle('GUARANTEE', (action) => this.processGuarantee(action));
    this.handle('STOP_GUARANTEE', (action) => this.processStopGuarantee(action));
    this.handle('DECLARE_EMBARGO', (action) => this.processDeclareEmbargo(action));
    this.handle('OFFER_END_EMBARGO', (action) => this.processOfferEndEmbargo(action));
    this.handle('SEND_VOLUNTEERS', (action) => this.processSendVolunteers(action));
    this.handle('REMOVE_VOLUNTEERS', (action) => this.processRemoveVolunteers(action));
    this.handle('TRANSFER_PROVINCES', (action) => this.processTransferProvinces(action));
    this.handle('RELEASE_PUPPET', (action) => this.processReleasePuppet(action));
    this.handle('ESTABLISH_FORMABLE_PUPPET', (action) => this.processEstablishFormablePuppet(action));
    this.handle('CREATE_CUSTOM_PUPPET', (action) => this.processCreateCustomPuppet(action));
    this.handle('SEND_RESOURCES', (action) => this.processSendResources(action));
    this.handle('DIPLOMATIC_PROPOSAL_RESPONSE', (action) => this.processDiplomaticProposalResponse(action));
    for (const entry of createMenuEntries()) this.registerMenuEntry(entry);
    for (const display of statusDisplays) this.registerStatusDisplay(display);
  }

  /** Replaces any earlier handler of the same action type. */
  registerHandler<Action extends GameAction>(handler: DiplomacyActionHandler<Action>): void {
    this._handlers.set(handler.actionTypeId, handler);
  }

  /** False when the action is none of diplomacy's business. */
  processAction(action: GameAction): boolean {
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

  getMenuEntries(): DiplomacyMenuEntry[] {
    return this._menuEntries;
  }

  getStatusDisplays(): DiplomacyStatusDisplay[] {
    return this._statusDisplays;
  }

  private handle<Name extends ActionName>(name: Name, process: (action: ActionOf<Name>) => void): void {
    this._handlers.set(actionTypes[name], { actionTypeId: actionTypes[name], process });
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

function insertInOrder<Row extends { order: number }>(rows: Row[], row: Row): void {
  rows.push(row);
  rows.sort((a, b) => a.order - b.order);
}
