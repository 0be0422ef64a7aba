// A condition while it is being written.
import { provinceLabel } from '@/app/formatting/names';
import { type ConditionField, isConditionType } from '@/rules/events/conditions';
import { type Ideology, ideologies } from '@/simulation/kinds';
import type { VariableOperator, VariableValue } from '@/simulation/scenario/MapConfiguration';
import { conditionFields, OPERATORS } from '../conditionTypes';
import type { EditorCondition } from '../EditorEvent';

/** It has every field, whatever its type. A number whose box is empty is absent. */
export interface ConditionFormEntry {
  conditionType: string;
  countryA: number | null;
  countryB: number | null;
  variableName: string;
  operator: VariableOperator;
  /**
   * Either a number or a text, and the difference counts: setOperator turns a number into text
   * when the operator compares texts.
   */
  value: VariableValue;
  ideology: Ideology;
  provinceId: number | null;
  provinceName: string;
  count?: number;
  date: NonNullable<EditorCondition['date']>;
}

/**
 * Each call builds its own date object, so two new rows never share one.
 */
export function newConditionEntry(conditionType = 'countryExists'): ConditionFormEntry {
  return {
    conditionType,
    countryA: null,
    countryB: null,
    variableName: '',
    operator: 'equals',
    value: '',
    ideology: ideologies.Democratic,
    provinceId: null,
    provinceName: '',
    count: 1,
    date: { year: 1938, month: 1, day: 1 },
  };
}

/**
 * A stored condition without a date gets an empty one, not the 1938 default, so it counts as
 * incomplete until the author fills it in. A day of 0 or none becomes 1: year 1940, month 5, day 0
 * loads as 1 May 1940. The date is copied, so typing leaves the stored condition alone.
 */
export function loadCondition(stored: EditorCondition): ConditionFormEntry {
  const blank = newConditionEntry(stored.type);
  return {
    ...blank,
    countryA: stored.countryId ?? null,
    countryB: stored.targetCountryId ?? null,
    variableName: stored.variableName ?? blank.variableName,
    operator: stored.operator ?? blank.operator,
    value: stored.value === undefined ? blank.value : stored.value,
    ideology: stored.ideology ?? blank.ideology,
    provinceId: stored.provinceId ?? null,
    provinceName: provinceLabel(stored.provinceId),
    count: stored.count ?? blank.count,
    date: stored.date ? { ...stored.date, day: stored.date.day || 1 } : {},
  };
}

/** Effects set variables to texts, and the number 5 never equals the text "5". */
export function setOperator(entry: ConditionFormEntry, operator: VariableOperator): void {
  // Choosing the same operator again leaves a loaded value as it is. Changing to one that compares
  // texts turns 5 into "5"; nothing here turns a text back into a number.
  if (operator === entry.operator) return;
  entry.operator = operator;
  if (OPERATORS[operator].operand === 'text' && typeof entry.value === 'number') entry.value = String(entry.value);
}

/** The game drops an event whose year or month is not whole. */
function isSoundDate({ year = 0, month = 0, day = 0 }: ConditionFormEntry['date']): boolean {
  // Missing parts default to 0, which fails the checks below, so a partly filled date is not
  // sound. The day is not compared with the length of the month: 31 February passes.
  const isWhole = Number.isSafeInteger(year) && Number.isInteger(month);
  return isWhole && year !== 0 && month >= 1 && month <= 12 && day >= 1 && day <= 31;
}

interface FieldRow<Field extends ConditionField> {
  /**
   * Undefined means that the field is left out of the stored condition.
   */
  write(entry: ConditionFormEntry): EditorCondition[Field];
  /**
   * A field without this check always counts as filled.
   */
  isFilled?(entry: ConditionFormEntry): boolean;
}

/**
 * Only null means that nothing was picked, so an id of 0 still counts.
 */
const idIn = (key: 'countryA' | 'countryB' | 'provinceId') => ({
  write: (entry: ConditionFormEntry) => entry[key] ?? undefined,
  isFilled: (entry: ConditionFormEntry) => entry[key] !== null,
});

/**
 * The mapped type demands a row for each condition field. The value is left out when the operator
 * takes no operand, whatever the box still holds.
 */
const FIELDS: { [Field in ConditionField]: FieldRow<Field> } = {
  countryId: idIn('countryA'),
  targetCountryId: idIn('countryB'),
  provinceId: idIn('provinceId'),
  ideology: { write: ({ ideology }) => ideology },
  count: { write: ({ count }) => count, isFilled: ({ count }) => count !== undefined && count >= 0 },
  date: { write: ({ date }) => ({ ...date }), isFilled: ({ date }) => isSoundDate(date) },
  variableName: {
    write: ({ variableName }) => variableName,
    isFilled: ({ variableName }) => variableName.trim() !== '',
  },
  operator: { write: ({ operator }) => operator },
  value: { write: ({ operator, value }) => (OPERATORS[operator].operand ? value : undefined) },
};

export function isConditionComplete(entry: ConditionFormEntry): boolean {
  // An unknown type is never complete, and the check comes before its fields are looked up.
  const type = entry.conditionType;
  return isConditionType(type) && conditionFields(type).every((field) => FIELDS[field].isFilled?.(entry) ?? true);
}

/**
 * Only the fields of the current type are written, so what remains in the entry from another type
 * is dropped. The filter removes undefined alone: a count of 0 or an empty text is kept.
 */
export function buildConditionData(entry: ConditionFormEntry): EditorCondition {
  const fields = conditionFields(entry.conditionType).map((field) => [field, FIELDS[field].write(entry)]);
  return { type: entry.conditionType, ...Object.fromEntries(fields.filter(([, value]) => value !== undefined)) };
}
