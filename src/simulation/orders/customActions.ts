// Action types that mods add. Ids follow the order of registration, so peers must load the same mods in the same order.

import type { GameProcessor } from '../GameProcessor';
import type { ActionFields } from './actions';

const FIRST_CUSTOM_TYPE = 128;
const LAST_CUSTOM_TYPE = 255;

export const reservedActionFieldNames = ['__type', 'type', 'countryTakingActionId'];

type CustomActionHandler = (game: GameProcessor, action: { type: number }) => void;

const customActions = new Map<number, { schema: ActionFields; handler: CustomActionHandler }>();

export const hasRoomForCustomActionType = () => FIRST_CUSTOM_TYPE + customActions.size <= LAST_CUSTOM_TYPE;

export const buildCustomActionSchema = (fields: ActionFields): ActionFields => ({
  countryTakingActionId: 'uint16',
  ...fields,
});

export function registerCustomActionType(schema: ActionFields, handler: CustomActionHandler): number {
  const type = FIRST_CUSTOM_TYPE + customActions.size;
  customActions.set(type, { schema, handler });
  return type;
}

export const getCustomActionSchema = (type: number) => customActions.get(type)?.schema;

export function processCustomAction(game: GameProcessor, action: { type: number }): void {
  customActions.get(action.type)?.handler(game, action);
}
