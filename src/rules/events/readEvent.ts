// The door for event definitions, from a scenario or a saved game. A fault of structure drops the event, with a
// warning for its author; an unsound value only drops that field, and what needs it then does nothing.

import { contentLimits } from '@/simulation/content/contentLimits';
import { isRecord } from '@/simulation/foundations/values';
import {
  type EventChoice,
  type EventCondition,
  type EventDefinition,
  type EventEffect,
  VARIABLE_OPERATORS,
  type VariableValue,
} from '@/simulation/scenario/MapConfiguration';
import {
  type FieldReaders,
  listOf,
  MAX_AMOUNT,
  numberWithin,
  oneOf,
  type Reader,
  readFlag,
  readIdeology,
  readNumber,
  readSwitch,
  readText,
  readWholeNumber,
  recordOf,
  textUpTo,
} from '@/simulation/scenario/readers';
import { isConditionType } from './conditions';
import { isEffectType } from './effects';

/**
 * Null and booleans are values in their own right and are kept. Anything else is tried as text,
 * then as a number, and the field is dropped if neither reader takes it.
 */
const readValue: Reader<VariableValue> = (value) =>
  value === null || typeof value === 'boolean' ? value : (readText(value) ?? readNumber(value));

/**
 * Year and month are required, the day is not: an unsound day is lost without costing the whole
 * date.
 */
const readDate = recordOf<NonNullable<EventCondition['date']>>(
  { year: readWholeNumber, month: readWholeNumber, day: readNumber },
  ['year', 'month'],
);

// The plain fields have tables of their own, because the editor reads them too and is more forgiving about the rest.

export const conditionFieldReaders: FieldReaders<Omit<EventCondition, 'type' | 'date' | '_tickThreshold'>> = {
  countryId: readWholeNumber,
  targetCountryId: readWholeNumber,
  provinceId: readWholeNumber,
  ideology: readIdeology,
  count: readNumber,
  variableName: readText,
  operator: oneOf(VARIABLE_OPERATORS),
  value: readValue,
};

/**
 * The type is missing here because readEffect checks it against the effect table. An amount may be
 * negative, with the same bound on both sides.
 */
export const effectFieldReaders: FieldReaders<Omit<EventEffect, 'type'>> = {
  countryId: readWholeNumber,
  targetCountryId: readWholeNumber,
  rebelCountryId: readWholeNumber,
  provinceId: readWholeNumber,
  provinceIds: listOf(readWholeNumber),
  casusBelliIndex: readWholeNumber,
  variableName: readText,
  value: readValue,
  eventName: readText,
  amount: numberWithin(-MAX_AMOUNT, MAX_AMOUNT),
  resource: readText,
  ideology: readIdeology,
  supportPercentage: readNumber,
  displayName: textUpTo(contentLimits.COUNTRY_NAME_MAX),
  flagData: readFlag,
  buildingType: readText,
  level: readNumber,
  unitCount: readNumber,
};

export const choiceFieldReaders = {
  label: textUpTo(contentLimits.EVENT_CHOICE_TEXT_MAX),
  labelKey: readText,
  aiWeight: readNumber,
};

export const eventFieldReaders: FieldReaders<Omit<EventDefinition, 'conditions' | 'effects' | 'choices'>> = {
  // Events know each other by their whole names.
  name: readText,
  title: textUpTo(contentLimits.EVENT_TITLE_MAX),
  description: textUpTo(contentLimits.EVENT_DESCRIPTION_MAX),
  titleKey: readText,
  descriptionKey: readText,
  triggeredOnly: readSwitch,
  broadcast: readSwitch,
  aiOnly: readSwitch,
  targetCountryId: readWholeNumber,
  targetCountryIds: listOf(readWholeNumber),
};

/**
 * The date has a reader of its own because it is a nested object. _tickThreshold is left out of
 * the type, as it is not something a source may supply.
 */
const readCondition = recordOf<Omit<EventCondition, '_tickThreshold'>>(
  { type: (type) => (isConditionType(type) ? type : undefined), ...conditionFieldReaders, date: readDate },
  ['type'],
);

const readEffect = recordOf<EventEffect>(
  { type: (type) => (isEffectType(type) ? type : undefined), ...effectFieldReaders },
  ['type'],
);

/**
 * joinsRebels is left out, so a choice from a scenario does not pick a side in a civil war; the
 * built-in side question sets it in code.
 */
const readChoice = recordOf<Omit<EventChoice, 'joinsRebels'>>({ ...choiceFieldReaders, effects: listOf(readEffect) });

const readDefinition = recordOf<EventDefinition>({
  ...eventFieldReaders,
  // A missing or malformed list becomes an empty one, so later code can count on an array here.
  // Effects and choices get no such default and may be undefined.
  conditions: (value) => listOf(readCondition)(value) ?? [],
  effects: listOf(readEffect),
  choices: listOf(readChoice),
});

/** A sound copy of the definition, or nothing. */
export function readEvent(source: unknown, warn = console.warn): EventDefinition | undefined {
  // Taking one item from the generator also ends it, so an event gets at most one warning and the
  // checks after the first fault never run.
  const [fault] = findFaults(source);
  // Something that is not an object shows no faults either, because the helpers below find no
  // entries in it; what comes of it is then up to readDefinition.
  if (!fault) return readDefinition(source);
  // The fault texts end in "in" or "in choice of" so that they run on into this sentence, as in:
  // Unknown effect type "foo" in choice of event "Coup".
  warn(`[EventProcessor] ${fault} event "${readText(fieldOf(source, 'name')) || 'unnamed'}"`);
  return undefined;
}

/**
 * Conditions come first, then the event's own effects, then those of its choices. The order
 * decides which fault the author hears about.
 */
function* findFaults(definition: unknown): Generator<string> {
  for (const condition of entriesOf(definition, 'conditions')) yield* findConditionFaults(condition);
  yield* findUnknownEffects(definition, 'in');
  for (const choice of entriesOf(definition, 'choices')) yield* findUnknownEffects(choice, 'in choice of');
}

/**
 * A condition that is not an object has an undefined type and is therefore reported as unknown.
 */
function* findConditionFaults(condition: unknown): Generator<string> {
  const type = fieldOf(condition, 'type');
  if (!isConditionType(type)) yield `Unknown condition type "${readText(type)}" in`;
  if (type === 'dateAtLeast') {
    const date = fieldOf(condition, 'date');
    if (!isRecord(date)) yield 'dateAtLeast missing "date" object in';
    // A date that is no object would fail this test too, but the clearer message above is yielded
    // first and is the one that readEvent uses.
    if (!readDate(date)) yield 'dateAtLeast "date.year" and "date.month" must be safe integers in';
  }
  if (type === 'checkVariable' && !readText(fieldOf(condition, 'variableName'))) {
    yield 'checkVariable missing "variableName" in';
  }
}

/**
 * The holder is the event itself or one of its choices, since both keep their effects under the
 * same key; the wording passed in tells the author which.
 */
function* findUnknownEffects(holder: unknown, where: string): Generator<string> {
  for (const effect of entriesOf(holder, 'effects')) {
    const type = fieldOf(effect, 'type');
    if (!isEffectType(type)) yield `Unknown effect type "${readText(type)}" ${where}`;
  }
}

/**
 * Accepts any input, null and plain values included, so the checks can run on raw data without
 * testing its shape first.
 */
function fieldOf(holder: unknown, key: string): unknown {
  return isRecord(holder) ? holder[key] : undefined;
}

/**
 * A value that is not an array counts as an empty list. It is no fault of structure and does not
 * drop the event.
 */
function entriesOf(holder: unknown, key: string): unknown[] {
  const list = fieldOf(holder, key);
  return Array.isArray(list) ? list : [];
}
