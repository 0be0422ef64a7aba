// The door through which a document enters the library.
import { checkScenario } from '@/rules/checkScenario';
import { contentLimits } from '@/simulation/content/contentLimits';
import { isRecord } from '@/simulation/foundations/values';
import type { ScenarioCountry } from '@/simulation/scenario/MapConfiguration';
import { refuse } from '../requests';

/**
 * Made only after every check in readSubmission has passed. The parts differ in how far they are
 * checked: the summary's fields one by one, the content by checkSettings and checkScenario.
 */
export interface Submission {
  scenarioId: string;
  /** What a list shows of it. */
  summary: { displayName: string; startingYear: number; shortDescription: string; longDescription: string };
  /** The rest of what its author decides, as he sent it. */
  content: Record<string, unknown>;
}

/**
 * Takes hex digits in either case and looks at neither version nor variant. The id is passed on as
 * it was sent.
 */
const UUID = /^[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}$/i;

/**
 * In practice this limits texts only, since a number or boolean prints in fewer characters.
 */
const MAX_SETTING_LENGTH = 50;
/**
 * Each value is the `typeof` name that checkSettings compares with. A key added here is both
 * checked and kept, because CONTENT_KEYS starts with these.
 */
const SETTINGS = {
  startingMonth: 'number',
  startingDay: 'number',
  defaultAiAggressiveness: 'number',
  gameStartCooldownMonths: 'number',
  enableRandomCivilWars: 'boolean',
  gameVersion: 'string',
  authoringLanguage: 'string',
};
/**
 * Whatever is not named here is dropped from the content without a refusal.
 */
const CONTENT_KEYS = [
  ...Object.keys(SETTINGS),
  'countries',
  'buildings',
  'wars',
  'alliances',
  'nonAggressionPacts',
  'guarantees',
  'embargoes',
  'puppets',
  'events',
  'formableCountries',
];

/** The text that it was parsed from must have passed `checkOutline`. */
export function readSubmission(source: unknown): Submission {
  if (!isRecord(source)) return refuse(400, 'The request holds no scenario.');
  const { scenarioId } = source;
  if (typeof scenarioId !== 'string' || !UUID.test(scenarioId)) {
    return refuse(400, 'The scenario has no valid id. Save it as a new scenario and publish that.');
  }
  const summary = readSummary(source);
  checkSettings(source);
  // A missing or empty province list counts as no land; one province in one country is enough.
  const hasLand = startingCountriesOf(source).some(({ provincesIdList }) => provincesIdList?.length);
  if (!hasLand) return refuse(400, 'The scenario needs a country with land.');
  // A listed key that the source lacks is still set, to undefined, which JSON.stringify leaves
  // out.
  return { scenarioId, summary, content: Object.fromEntries(CONTENT_KEYS.map((key) => [key, source[key]])) };
}

function readSummary(source: Record<string, unknown>): Submission['summary'] {
  // Defaults replace undefined only: a missing long description becomes '', but null is refused as
  // not being a text.
  const { displayName = '', startingYear, shortDescription = '', longDescription = '' } = source;
  // JSON can yield Infinity, as from 1e999, hence the second test. Negative years and fractions
  // pass.
  if (typeof startingYear !== 'number' || !Number.isFinite(startingYear)) {
    return refuse(400, 'The scenario needs a starting year.');
  }
  return {
    displayName: requiredText('name', displayName, contentLimits.DISPLAY_NAME_MAX),
    startingYear,
    shortDescription: requiredText('short description', shortDescription, contentLimits.SHORT_DESCRIPTION_MAX),
    longDescription: limitedText('long description', longDescription, contentLimits.LONG_DESCRIPTION_MAX),
  };
}

function checkSettings(source: Record<string, unknown>): void {
  for (const [key, type] of Object.entries(SETTINGS)) {
    // Missing and null settings are treated alike, and both pass.
    const value = source[key] ?? null;
    const isSound = value === null || (typeof value === type && String(value).length <= MAX_SETTING_LENGTH);
    if (!isSound) refuse(400, `The scenario's setting "${key}" is unsound.`);
  }
}

function limitedText(what: string, value: unknown, maxLength: number): string {
  // Length counts UTF-16 units, so an emoji may take two or more. Exactly maxLength still passes.
  if (typeof value === 'string' && value.length <= maxLength) return value;
  return refuse(400, `The scenario's ${what} must be a text of at most ${maxLength} characters.`);
}

function requiredText(what: string, value: unknown, maxLength: number): string {
  const text = limitedText(what, value, maxLength);
  // Trimming only tests for blank text; the text keeps its outer spaces.
  return text.trim() ? text : refuse(400, `The scenario needs a ${what}.`);
}

/** No world is built for this: the relay shares the thread. */
function startingCountriesOf(source: unknown): ScenarioCountry[] {
  try {
    return checkScenario(source).countries;
  } catch (error) {
    return refuse(400, error instanceof Error ? error.message : String(error));
  }
}
