// Actions and ticks on the wire.

import { contentLimits } from '@/simulation/content/contentLimits';
import { isFlagAssetName } from '@/simulation/countries/FlagData';
import { isRecord } from '@/simulation/foundations/values';
import { actionTable, type GameAction } from '@/simulation/orders/actions';
import type { ServerTick } from './messages';
import { buildSchema, type Schema } from './schemaCodec';

const MAX_LIST_LENGTH = 4096;
const FLAG_ASSET_FIELDS = new Set(['flagUnderIconName', 'flagIconName', 'flagOverIconName', 'flagHistoricalFlagName']);

export const schemaMessage = buildSchema<{ message: Uint8Array; messageCode: number }>({
  message: 'buffer',
  messageCode: 'uint8',
});

export const gameActionMessage = buildSchema<{
  actionsThisTick: Uint8Array[];
  gameHash: number;
  gameTickCounter: number;
}>({
  actionsThisTick: ['buffer'],
  gameHash: 'uint32',
  gameTickCounter: 'uint32',
});

type ActionSchema = Schema<{ __type: number }>;

const actionSchema = (fields: Record<string, unknown>): ActionSchema => buildSchema({ __type: 'uint8', ...fields });

export const actionTypesToSchemaMap = new Map<number, ActionSchema>(
  Object.values(actionTable).map(([type, fields]) => [type, actionSchema(fields)]),
);

/** For an action type of a mod. Throws when a field's type is unknown. */
export function buildCustomActionSchema(fields: Record<string, unknown>): ActionSchema {
  return actionSchema({ countryTakingActionId: 'uint16', ...fields });
}

function schemaOf(type: number): ActionSchema {
  const schema = actionTypesToSchemaMap.get(type);
  if (!schema) throw new Error(`No schema found for action type ${type}`);
  return schema;
}

function encodeAction(action: { type: number }): Uint8Array {
  return schemaOf(action.type).encode({ moveFlags: 0, ...action, __type: action.type });
}

function decodeAction(bytes: Uint8Array): GameAction {
  const { __type, ...fields } = schemaOf(bytes[0] ?? 0).decode(bytes);
  return { type: __type, ...fields } as GameAction;
}

export function encodeSharedTickData({ actionsThisTick, gameHash, gameTickCounter }: ServerTick): Uint8Array {
  // A game that is paused before its first tick stands at -1, which travels as the highest unsigned number.
  return gameActionMessage.encode({
    actionsThisTick: actionsThisTick.map(encodeAction),
    gameHash: gameHash >>> 0,
    gameTickCounter: gameTickCounter >>> 0,
  });
}

/** Throws when the bytes are no tick. An action that cannot be read is logged and left out. */
export function decodeTick(bytes: Uint8Array): ServerTick {
  const { actionsThisTick, gameHash, gameTickCounter } = gameActionMessage.decode(bytes);
  const actions = actionsThisTick.flatMap((action) => {
    try {
      return [decodeAction(action)];
    } catch (error) {
      console.error(error instanceof Error ? error.message : error);
      return [];
    }
  });
  return { actionsThisTick: actions, gameHash, gameTickCounter: gameTickCounter | 0 };
}

function isWithinLimits([name, value]: [string, unknown]): boolean {
  if (Array.isArray(value)) return value.length <= MAX_LIST_LENGTH;
  if (typeof value !== 'string') return true;
  if (!FLAG_ASSET_FIELDS.has(name)) return value.length <= contentLimits.COUNTRY_NAME_MAX;
  return isFlagAssetName(value);
}

/**
 * An order as every participant will decode it, or null when it is no lawful order. The host applies this too,
 * so that nothing reaches his world that does not reach the others'.
 */
export function normalizeAction(action: unknown): GameAction | null {
  if (!isRecord(action) || typeof action.type !== 'number') return null;
  if (!Object.entries(action).every(isWithinLimits)) return null;
  try {
    return decodeAction(encodeAction({ ...action, type: action.type }));
  } catch {
    return null;
  }
}
