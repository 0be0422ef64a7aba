import type { ArmyEvents } from './events/armies';
import type { CompanyEvents } from './events/company';
import type { DiplomacyEvents } from './events/diplomacy';
import type { EditorEvents } from './events/editor';
import type { GameFrameEvents } from './events/gameFrame';
import type { GovernmentEvents } from './events/government';
import type { MapInputEvents } from './events/mapInput';
import type { MenuEvents } from './events/menus';
import type { MilitaryEvents } from './events/military';
import type { TooltipEvents } from './events/tooltips';
import type { TutorialEvents } from './events/tutorial';

/** Every event of the bus with the list of its arguments. The tables lie in `events/`, one for each subject. */
export interface BusEvents
  extends MenuEvents,
    ArmyEvents,
    CompanyEvents,
    DiplomacyEvents,
    EditorEvents,
    MilitaryEvents,
    MapInputEvents,
    GovernmentEvents,
    TooltipEvents,
    TutorialEvents,
    GameFrameEvents {}

export type BusEventName = keyof BusEvents;
export type BusHandler<Name extends BusEventName> = (...args: BusEvents[Name]) => void;
export type BusHandlers = { [Name in BusEventName]?: BusHandler<Name> };

interface Subscription<Name extends BusEventName> {
  handler: BusHandler<Name>;
  once: boolean;
}

/** Synchronous: when `$emit` returns, every handler has run and has filled in whatever request it was handed. */
export class EventBus {
  // Lists are replaced, never changed, so that handlers may subscribe and unsubscribe during an emit.
  private readonly subscriptions: { [Name in BusEventName]?: readonly Subscription<Name>[] } = Object.create(null);

  $on<Name extends BusEventName>(event: Name, handler: BusHandler<Name>): void {
    this.replace(event, [...this.listOf(event), { handler, once: false }]);
  }

  $once<Name extends BusEventName>(event: Name, handler: BusHandler<Name>): void {
    this.replace(event, [...this.listOf(event), { handler, once: true }]);
  }

  /** Without a handler it removes everybody's. */
  $off<Name extends BusEventName>(event: Name, handler?: BusHandler<Name>): void {
    this.replace(event, handler ? this.listOf(event).filter((entry) => entry.handler !== handler) : []);
  }

  $emit<Name extends BusEventName>(event: Name, ...args: BusEvents[Name]): void {
    for (const subscription of this.listOf(event)) {
      if (subscription.once)
        this.replace(
          event,
          this.listOf(event).filter((entry) => entry !== subscription),
        );
      subscription.handler(...args);
    }
  }

  /** Subscribes a table of handlers and returns the function that takes them off again. */
  $onEach(handlers: BusHandlers): () => void {
    const events = Object.keys(handlers).filter((event): event is BusEventName => event in handlers);
    const undos = events.map((event) => this.subscribe(event, handlers));
    return () => {
      for (const undo of undos) undo();
    };
  }

  private subscribe<Name extends BusEventName>(event: Name, handlers: BusHandlers): () => void {
    const handler: BusHandler<Name> | undefined = handlers[event];
    if (!handler) return () => {};
    this.$on(event, handler);
    return () => this.$off(event, handler);
  }

  private listOf<Name extends BusEventName>(event: Name): readonly Subscription<Name>[] {
    return this.subscriptions[event] ?? [];
  }

  private replace<Name extends BusEventName>(event: Name, list: readonly Subscription<Name>[]): void {
    const table: { [Key in Name]?: readonly Subscription<Key>[] } = this.subscriptions;
    table[event] = list;
  }
}

export const globalEvents = new EventBus();
