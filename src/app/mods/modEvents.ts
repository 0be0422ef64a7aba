// What mods hear: every event of the world under its own name, and the hooks below.
import type { GameSession } from '@/server/session';
import type { Country } from '@/simulation/countries/Country';
import type { SimulationEvents } from '@/simulation/events';
import { logModFailure } from '@/simulation/foundations/modFailures';
import type { GameProcessor } from '@/simulation/GameProcessor';
import type { EventBus } from '../bus/bus';
import type { ArmyAssignments } from '../snapshots/armies';
import type { SaveMetadata } from '../storage/SaveMetadata';

/**
 * Hook names with their payloads. An undefined payload means that the hook is dispatched with the
 * name alone.
 */
export interface ClientHooks {
  onModsLoaded: undefined;
  onClientGameStartLoading: GameSession;
  onClientGameLoaded: undefined;
  onClientSaveLoaded: undefined;
  onClientGameWorldReady: undefined;
  onClientGameStarted: undefined;
  onClientCountrySelected: Country;
  /** The frame's duration in ms. */
  onClientFrame: number;
  onClientGameSaved: { metadata: SaveMetadata; isAutosave: boolean };
  onClientGameOver: Country;
  onClientArmiesChanged: ArmyAssignments;
  onClientReturnToMenu: undefined;
}

/** The little that this layer knows of the client game. */
export interface ModdedGame {
  gameProcessor: GameProcessor;
  $globalEvents: EventBus;
  getLocalServerGame(): object | null;
}

/** Lists are replaced, never changed, so that a dispatch keeps the handlers it started with. */
const handlersByName = new Map<unknown, readonly CallableFunction[]>();
/**
 * Null until the first game is attached; after that it holds the latest one.
 */
let currentClientGame: ModdedGame | null = null;

/**
 * Any text is accepted as a name, and one that is never dispatched just stays silent. Adding the
 * same function twice makes it run twice per dispatch.
 */
export function on(eventName: unknown, handler: unknown): void {
  if (typeof eventName !== 'string' || typeof handler !== 'function') {
    throw new TypeError('Kestrova.on(eventName, handler) needs an event name and a function');
  }
  handlersByName.set(eventName, [...(handlersByName.get(eventName) ?? []), handler]);
}

/**
 * Removes the first matching entry only, so a function added twice needs two calls. One that was
 * not added is ignored.
 */
export function off(eventName: unknown, handler: CallableFunction): void {
  const handlers = handlersByName.get(eventName) ?? [];
  const index = handlers.indexOf(handler);
  if (index >= 0) handlersByName.set(eventName, handlers.toSpliced(index, 1));
}

/**
 * The conditional tuple makes the compiler demand a payload for hooks that have one and forbid it
 * for the others.
 */
export function dispatchModEvent<Name extends keyof ClientHooks>(
  eventName: Name,
  ...payload: ClientHooks[Name] extends undefined ? [] : [ClientHooks[Name]]
): void;
/**
 * World events come through this form, as the wildcard listener set in attachClientGame.
 */
export function dispatchModEvent(eventName: keyof SimulationEvents, payload: unknown): void;
export function dispatchModEvent(eventName: string, payload?: unknown): void {
  const handlers = handlersByName.get(eventName);
  if (!handlers) return;
  // A handler added during this loop is first called at the next dispatch, and one removed during
  // it still gets its turn.
  for (const handler of handlers) {
    // The try stands inside the loop so that one handler's exception stops neither the handlers
    // after it nor the code that dispatched.
    try {
      handler(payload);
    } catch (error) {
      logModFailure(`A "${eventName}" handler`, error);
    }
  }
}

export function attachClientGame(clientGame: ModdedGame): void {
  currentClientGame = clientGame;
  clientGame.gameProcessor.events.on('*', dispatchModEvent);
}

export const getAttachedClientGame = () => currentClientGame;
