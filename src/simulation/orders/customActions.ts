// Action types that mods add. Ids follow the order of registration, so peers must load the same mods in the same order.

import { logModFailure } from '../foundations/modFailures';
import type { GameProcessor } from '../GameProcessor';

const FIRST_CUSTOM_TYPE = 128;
const LAST_CUSTOM_TYPE = 255;

export const reservedActionFieldNames = ['__type', 'type', 'countryTakingActionId'];

type CustomActionHandler = (game: GameProcessor, action: { type: number }) => void;

const handlers = new Map<number, CustomActionHandler>();

export const hasRoomForCustomActionType = () => FIRST_CUSTOM_TYPE + handlers.size <= LAST_CUSTOM_TYPE;

export function registerCustomActionType(handler: CustomActionHandler): number {
  const type = FIRST_CUSTOM_TYPE + handlers.size;
  handlers.set(type, handler);
  return type;
}

export function processCustomAction(game: GameProcessor, action: { type: number }): void {
  try {
    handlers.get(action.type)?.(game, action);
  } catch (error) {
    logModFailure(`The processAction of action type ${action.type}`, error);
  }
}
