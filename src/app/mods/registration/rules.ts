// New resources, orders and choices for the computer players.
import { Action } from '@/ai/economy/Action';
import { addEconomyAiAction, type EconomyActionClass } from '@/ai/economy/EconomyAi';
import { isStockpileField } from '@/rules/economy/costs';
import { actionTypesToSchemaMap, buildCustomActionSchema } from '@/server/protocol/networkSchemas';
import { gameConfig } from '@/simulation/config/gameConfig';
import type { SimpleGainableResource } from '@/simulation/config/resources';
import { isRecord } from '@/simulation/foundations/values';
import {
  hasRoomForCustomActionType,
  registerCustomActionType,
  reservedActionFieldNames,
} from '@/simulation/orders/customActions';
import { modResourceRegistry } from '@/simulation/registries';
import { errorText } from '../../formatting/errorText';
import { queueResourceIcon } from '../modTextures';
import { Checks, type Definition, fieldsOf, givenFields, isName, isSubclass } from './Checks';

/**
 * Runs every check before the first change, so that a refusal leaves the configuration, the
 * registry and the icon queue as they were. The returned object is the very one in the
 * configuration's list.
 */
export function registerResource(definition: unknown): SimpleGainableResource {
  // The written-out type is needed: TypeScript takes a call as never returning, and narrows the
  // values after it, only when the variable has an explicit type.
  const check: Checks = new Checks('registerResource', 'resources');
  const given = fieldsOf(definition);
  // The icon and the starting amount are taken out here, so they do not end up as fields of the
  // resource. They go to the icon queue and the registry instead.
  const { resourceName, icon: _icon, startingAmount: _startingAmount, ...copied } = given;
  const resources = gameConfig.simpleGainableResources;
  if (!isName(resourceName)) check.refuse('resourceName must be the id of the new resource');
  if (isStockpileField(resourceName) || resources.some((known) => known.resourceName === resourceName)) {
    check.refuse(`"${resourceName}" already exists`);
  }
  const startingAmount = check.number(given, 'startingAmount', 0);
  const gains = {
    baseCountryGain: check.number(given, 'baseCountryGain', 0),
    baseProvinceGain: check.number(given, 'baseProvinceGain', 0),
    factoryGain: check.number(given, 'factoryGain', 0),
  };
  const iconUrl = check.iconUrl(given);

  // The order of the spreads decides who wins. The mod's own fields may replace factoryBuilding
  // and rounded, but the checked gains come last and replace the raw values in copied.
  const resource = { resourceName, factoryBuilding: null, rounded: false, ...givenFields(copied), ...gains };
  resources.push(resource);
  modResourceRegistry.registerModResource(resourceName, startingAmount);
  queueResourceIcon(resourceName, iconUrl);
  return resource;
}

export function registerEconomyAiAction(ActionClass: unknown, weight: unknown): void {
  const check: Checks = new Checks('registerEconomyAiAction', 'AI actions');
  if (!isEconomyActionClass(ActionClass)) {
    check.refuse('the action must be a class that extends Kestrova.classes.Action');
  }
  // The weight is wrapped in an object because the check reads a named field. It runs before the
  // action is added.
  addEconomyAiAction(ActionClass, check.number({ weight }, 'weight'));
}

const isEconomyActionClass = (value: unknown): value is EconomyActionClass => isSubclass(value, Action);

/** Returns the new type's id. */
export function registerActionType(definition: unknown): number {
  const check: Checks = new Checks('registerActionType', 'action types');
  const { processAction, schema } = fieldsOf(definition);
  // A missing or null schema means an action without fields of its own.
  const fields = schema ?? {};
  if (typeof processAction !== 'function') check.refuse('processAction must be a function');
  if (!isRecord(fields)) {
    check.refuse('schema must be an object of field names and their types, like { amount: "uint16" }');
  }
  // Only own fields count, so a name inherited from Object's prototype is no clash. With { type:
  // 'uint8' } the message names "type".
  const reserved = reservedActionFieldNames.find((name) => Object.hasOwn(fields, name));
  if (reserved) check.refuse(`the game sets "${reserved}" itself`);
  if (!hasRoomForCustomActionType()) check.refuse('there is no room for more action types');
  // Built before the type is registered, so that a faulty schema does not use up one of the
  // limited ids.
  const wireForm = checkSchema(check, fields);

  // processAction was taken out of the definition and is called as a plain function, so it cannot
  // reach the definition through "this".
  const type = registerCustomActionType((game, action) => processAction(game, action));
  actionTypesToSchemaMap.set(type, wireForm);
  return type;
}

/**
 * Turns an error of the schema builder into a refusal that names the mod's call: { size: 8 } ends
 * as 'Unknown field type "8"' behind the usual prefix.
 */
function checkSchema(check: Checks, fields: Definition) {
  try {
    return buildCustomActionSchema(fields);
  } catch (error) {
    return check.refuse(`the schema is not valid: ${errorText(error)}`);
  }
}
