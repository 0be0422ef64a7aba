// How the editor offers and words each type of condition. Which fields a type has is said by the rules' own table.
import type { DiplomacyIcon } from '@/app/assets/iconNames';
import { provinceLabel } from '@/app/formatting/names';
import type { TextKey } from '@/localisation/StringTable';
import { CONDITIONS, type ConditionField, isConditionType } from '@/rules/events/conditions';
import type { EventConditionType, VariableOperator } from '@/simulation/scenario/MapConfiguration';
import type { EditorCondition } from './EditorEvent';
import { ideologyLabel, say } from './wording';

/**
 * A row has either a symbol with an operand or a label alone: isSet and isNotSet compare with
 * nothing, so they name no operand.
 */
interface OperatorRow {
  /** The same in every language; an operator without one has a `label`. */
  symbol?: string;
  label?: TextKey;
  /** What the variable is compared with. */
  operand?: 'text' | 'number';
}

/** In the order of their chooser. */
export const OPERATORS: Record<VariableOperator, OperatorRow> = {
  equals: { symbol: '=', operand: 'text' },
  notEquals: { symbol: '≠', operand: 'text' },
  greaterThan: { symbol: '>', operand: 'number' },
  greaterOrEqual: { symbol: '≥', operand: 'number' },
  lessThan: { symbol: '<', operand: 'number' },
  lessOrEqual: { symbol: '≤', operand: 'number' },
  isSet: { label: 'scenarioEditorOpIsSet' },
  isNotSet: { label: 'scenarioEditorOpIsNotSet' },
};

/**
 * The label wins when there is one, and is put into words at each call. A row with neither gives
 * an empty string.
 */
export const operatorLabel = ({ symbol = '', label }: OperatorRow) => (label ? say(label) : symbol);

interface ConditionTypeRow {
  label: TextKey;
  /** A card's badge reads: the country, the icon, the phrase, the target. */
  icon?: DiplomacyIcon;
  /**
   * Gets the whole condition, whose fields are optional, so a phrase has to cope with undefined.
   * Rows without a phrase, such as countryIsAtWarWith, leave the wording to the icon.
   */
  phrase?(condition: EditorCondition): string;
}

/**
 * Without a year or a month the phrase is empty. A missing day, or day 0, is left out: 1936 and 5
 * end the phrase with 1936-5, and day 3 makes it 1936-5-3, with no padding zeros.
 */
function datePhrase({ date }: EditorCondition): string {
  if (date?.year === undefined || date.month === undefined) return '';
  return `${say('scenarioEditorDateAfter')} ${date.year}-${date.month}${date.day ? `-${date.day}` : ''}`;
}

/**
 * join writes undefined as nothing, so parts may be missing: x, greaterThan and 5 give "x > 5",
 * while x with isSet and no value ends in a space that trim removes.
 */
function variablePhrase({ variableName, operator, value }: EditorCondition): string {
  return [variableName, operator && operatorLabel(OPERATORS[operator]), value].join(' ').trim();
}

/** In the order of their chooser. */
export const CONDITION_TYPES: Record<EventConditionType, ConditionTypeRow> = {
  dateAtLeast: { label: 'scenarioEditorCondDateAtLeast', phrase: datePhrase },
  countryExists: { label: 'scenarioEditorCondCountryExists', phrase: () => say('scenarioEditorExists') },
  countryDoesNotExist: {
    label: 'scenarioEditorCondCountryDoesNotExist',
    // A function and not a ready string, so that say runs when the badge is worded, not when this
    // module loads.
    phrase: () => say('scenarioEditorDoesNotExist'),
  },
  countryIsAtWarWith: { label: 'scenarioEditorCondCountryAtWarWith', icon: 'atwar' },
  countryIsNotAtWarWith: { label: 'scenarioEditorCondCountryNotAtWarWith', icon: 'peace' },
  countryIsAtWar: {
    label: 'scenarioEditorCondCountryIsAtWar',
    icon: 'atwar',
    phrase: () => say('scenarioEditorAtWar'),
  },
  countryIsNotAtWar: {
    label: 'scenarioEditorCondCountryIsNotAtWar',
    icon: 'peace',
    phrase: () => say('scenarioEditorAtPeace'),
  },
  countryHasNoAllies: { label: 'scenarioEditorCondCountryHasNoAllies', phrase: () => say('scenarioEditorHasNoAllies') },
  countryIsAlliedWith: {
    label: 'scenarioEditorCondCountryIsAlliedWith',
    phrase: () => say('scenarioEditorAlliedWith'),
  },
  countryIsPuppet: { label: 'scenarioEditorCondCountryIsPuppet', phrase: () => say('scenarioEditorIsPuppet') },
  countryHasIdeology: {
    label: 'scenarioEditorCondCountryHasIdeology',
    phrase: ({ ideology }) => `${say('scenarioEditorCondIs')} ${ideologyLabel(ideology)}`,
  },
  countryOwnsProvince: {
    label: 'scenarioEditorCondCountryOwnsProvince',
    phrase: ({ provinceId }) => `${say('scenarioEditorOwnsProvince')} ${provinceLabel(provinceId)}`,
  },
  countryDoesNotOwnProvince: {
    label: 'scenarioEditorCondCountryDoesNotOwnProvince',
    phrase: ({ provinceId }) => `${say('scenarioEditorDoesNotOwnProvince')} ${provinceLabel(provinceId)}`,
  },
  countryProvinceCountAtLeast: {
    label: 'scenarioEditorCondCountryProvinceCount',
    // A count of 10 reads "≥ 10" before the wording; a missing count leaves a gap where the word
    // undefined would otherwise stand.
    phrase: ({ count }) => `≥ ${count ?? ''} ${say('scenarioEditorHasProvinces')}`,
  },
  checkVariable: { label: 'scenarioEditorCondCheckVariable', phrase: variablePhrase },
};

/** Nothing for a type that the game does not know. */
export function findConditionType(type: string | undefined): ConditionTypeRow | undefined {
  // The type can be any string, since the editor keeps unknown ones from a stored scenario. It has
  // to be checked before the lookup, because plain indexing would also find inherited names such
  // as toString.
  return isConditionType(type) ? CONDITION_TYPES[type] : undefined;
}

/**
 * An unknown type yields an empty list, not undefined, so a caller can loop over the result
 * without a check.
 */
export function conditionFields(type: string | undefined): readonly ConditionField[] {
  return isConditionType(type) ? CONDITIONS[type].fields : [];
}
