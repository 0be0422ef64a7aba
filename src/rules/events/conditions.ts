// What an event can ask about the world, one row for each type of condition.
import type { Country } from '@/simulation/countries/Country';
import type { GameProcessor } from '@/simulation/GameProcessor';
import type {
  EventCondition,
  EventConditionType,
  VariableOperator,
  VariableValue,
} from '@/simulation/scenario/MapConfiguration';
import type { GameEventProcessor } from './GameEventProcessor';
import { resolveEventCountry } from './references';

/**
 * The type picks the row and the tick threshold is not for authors to fill in: dateAtLeast lists
 * "date" as its field but compares _tickThreshold.
 */
export type ConditionField = Exclude<keyof EventCondition, 'type' | '_tickThreshold'>;

export interface ConditionRow {
  /** What an author fills in. */
  fields: readonly ConditionField[];
  holds(game: GameProcessor, events: GameEventProcessor, condition: EventCondition): boolean;
}

// A condition about a country or province that is missing is false, even when it is worded as a negative.

function aboutCountry(
  test: (country: Country, condition: EventCondition) => boolean,
  ...fields: ConditionField[]
): ConditionRow {
  return {
    fields: ['countryId', ...fields],
    // Resolves the country before the test runs, so a test can rely on a living object and a
    // missing country ends in false.
    holds(game, _events, condition) {
      const country = resolveEventCountry(game, condition.countryId);
      return country !== undefined && test(country, condition);
    },
  };
}

function aboutPair(test: (country: Country, target: Country) => boolean): ConditionRow {
  // Builds on aboutCountry, so both countries must resolve. With a missing target even "is not at
  // war with" is false, because the test isn't reached.
  return aboutCountry((country, { targetCountryId }) => {
    const target = resolveEventCountry(country.gameProcessor, targetCountryId);
    return target !== undefined && test(country, target);
  }, 'targetCountryId');
}

function aboutOwnership(shouldOwn: boolean): ConditionRow {
  return aboutCountry((country, { provinceId }) => {
    const province = country.gameProcessor.PROVINCES.get(provinceId);
    // Comparing the answer with shouldOwn lets one test serve both wordings. The check for
    // undefined stays outside that comparison, or an unknown province would count as "not owned".
    return province !== undefined && (province.ownerCountry === country) === shouldOwn;
  }, 'provinceId');
}

type Comparison = (stored: VariableValue | undefined, value: VariableValue | undefined) => boolean;

/** The editor writes every value as text, so "10" must come out greater than "9". */
function numerically(test: (stored: number, value: number) => boolean): Comparison {
  // An unset variable becomes NaN and fails the comparison, whichever way it points. Text with
  // spaces still works: " 10 " is read as 10.
  return (stored, value) => [stored, value].map(Number).every(Number.isFinite) && test(Number(stored), Number(value));
}

/**
 * Equality is strict while the four order operators convert to numbers: with "10" stored, equals
 * 10 is false but greaterOrEqual 10 is true.
 */
const COMPARISONS: Record<VariableOperator, Comparison> = {
  equals: (stored, value) => stored === value,
  notEquals: (stored, value) => stored !== value,
  isSet: (stored) => stored !== undefined,
  isNotSet: (stored) => stored === undefined,
  greaterThan: numerically((stored, value) => stored > value),
  greaterOrEqual: numerically((stored, value) => stored >= value),
  lessThan: numerically((stored, value) => stored < value),
  lessOrEqual: numerically((stored, value) => stored <= value),
};

export const CONDITIONS: Record<EventConditionType, ConditionRow> = {
  dateAtLeast: {
    fields: ['date'],
    // Without a threshold the default of Infinity keeps the condition false, whatever the tick.
    holds: (game, _events, { _tickThreshold = Infinity }) => game.gameTickCounter >= _tickThreshold,
  },
  countryExists: aboutCountry(() => true),
  countryDoesNotExist: {
    fields: ['countryId'],
    // Written out in full because aboutCountry answers false for a missing country, which is the
    // very case that must be true here.
    holds: (game, _events, { countryId }) => !resolveEventCountry(game, countryId),
  },
  countryIsAtWarWith: aboutPair((country, target) => country.isAtWarWith(target)),
  countryIsNotAtWarWith: aboutPair((country, target) => !country.isAtWarWith(target)),
  countryIsAtWar: aboutCountry((country) => country.isAtWar),
  countryIsNotAtWar: aboutCountry((country) => !country.isAtWar),
  countryHasNoAllies: aboutCountry(
    (country) => country.countriesAlliedWithSet.size === 0 && country.countriesGuaranteeingThisCountrySet.size === 0,
  ),
  countryIsAlliedWith: aboutPair((country, target) => country.isAlliedWith(target)),
  countryHasIdeology: aboutCountry((country, { ideology }) => country.ideology === ideology, 'ideology'),
  countryOwnsProvince: aboutOwnership(true),
  countryDoesNotOwnProvince: aboutOwnership(false),
  countryProvinceCountAtLeast: aboutCountry(
    (country, { count = Infinity }) => country.provinceSet.size >= count,
    'count',
  ),
  countryIsPuppet: aboutCountry((country) => country.puppetMasterCountry !== null),
  checkVariable: {
    fields: ['variableName', 'operator', 'value'],
    // A condition without an operator is false. The operator check must come first, since there
    // would be no comparison to look up.
    holds: (_game, events, { variableName = '', operator, value }) =>
      operator !== undefined && COMPARISONS[operator](events.variables.get(variableName), value),
  },
};

/**
 * Looks at own keys alone, so inherited names such as "toString" are not taken for condition
 * types.
 */
export function isConditionType(type: unknown): type is EventConditionType {
  return typeof type === 'string' && Object.hasOwn(CONDITIONS, type);
}
