// The door through which every scenario document comes: what is sound in it passes, as a copy.
import { contentLimits } from '../content/contentLimits';
import { isRecord } from '../foundations/values';
import type {
  CountryPair,
  DirectedRelation,
  MapConfiguration,
  ScenarioCountry,
  StartingBuilding,
  StartingPuppet,
  StartingWar,
} from './MapConfiguration';
import {
  listOf,
  MAX_AMOUNT,
  numberWithin,
  type Reader,
  readFlag,
  readIdeology,
  readNumber,
  readSwitch,
  readText,
  readWholeNumber,
  recordOf,
  textUpTo,
} from './readers';

/** The events stay unread: the event processor validates them, as it does those of a saved game. */
export type SoundScenario = Omit<MapConfiguration, 'events'> & { events?: unknown };

/** Orders name countries in 16 bits, and those founded during the game need ids too. */
const MAX_COUNTRY_ID = 60_000;
/**
 * A larger figure is brought down to this one, not refused. At the most, `populate` starts from
 * 100,000 × 500,000 = 5e10 people.
 */
const MAX_POPULATION_MILLIONS = 100_000;
/** Factories and armies are placed one by one in proportion to these; the strongest real countries are under 100. */
const MAX_ECONOMY = 1000;
/**
 * A cap for one country; the sum has its own limit. 21 countries with 500 units and 500 points of
 * military industry each pass here, and the load is still refused for the total of 21,000.
 */
const MAX_STARTING_LAND_UNITS = 500;
const MAX_AGGRESSIVENESS = 100;
const MAX_COOLDOWN_MONTHS = 1200;

/**
 * The keys are field names of the raw document, since `refuseLongLists` looks each one up there; a
 * key that matches no field would switch its limit off without an error. `buildings` is absent
 * because it is an object of lists, not a list.
 */
const LIST_LIMITS = {
  countries: contentLimits.COUNTRIES_MAX,
  formableCountries: contentLimits.FORMABLE_COUNTRIES_MAX,
  alliances: contentLimits.ALLIANCES_MAX,
  nonAggressionPacts: contentLimits.NON_AGGRESSION_PACTS_MAX,
  guarantees: contentLimits.GUARANTEES_MAX,
  embargoes: contentLimits.EMBARGOES_MAX,
  puppets: contentLimits.PUPPETS_MAX,
  wars: contentLimits.WARS_MAX,
  events: contentLimits.EVENTS_MAX,
};

const readIds = listOf(readWholeNumber);
const readCountryName = textUpTo(contentLimits.COUNTRY_NAME_MAX);
const readAmount = numberWithin(0, MAX_AMOUNT);

/**
 * An absent, malformed, zero or negative id leaves the entry without one, and `addNewCountry` then
 * draws a fresh id. An id above the maximum stops the whole load, since clamping would give 61,000
 * and 70,000 the same id.
 */
const readCountryId: Reader<number> = (value) => {
  const id = readWholeNumber(value) ?? 0;
  if (id > MAX_COUNTRY_ID) refuseScenario(`the country id ${id} is above ${MAX_COUNTRY_ID}`);
  return id > 0 ? id : undefined;
};

const readCountry = recordOf<ScenarioCountry>({
  id: readCountryId,
  // `recordOf` is given no required fields here, so this fallback is what keeps `name` a string
  // for a nameless entry.
  name: (value) => readCountryName(value) ?? '',
  nameKey: readText,
  nameOverrideKey: readText,
  baseName: readCountryName,
  adjName: readCountryName,
  nameTemplateIndex: readWholeNumber,
  landColor: (value) => readText(value) ?? readWholeNumber(value),
  ideology: readIdeology,
  flagData: readFlag,
  population: numberWithin(0, MAX_POPULATION_MILLIONS),
  economy: numberWithin(0, MAX_ECONOMY),
  militaryIndustry: numberWithin(0, MAX_ECONOMY),
  aiAggressiveness: numberWithin(0, MAX_AGGRESSIVENESS),
  provincesIdList: readIds,
  coreProvinceIdList: readIds,
  startingLandUnits: numberWithin(0, MAX_STARTING_LAND_UNITS),
  money: readAmount,
  supplies: readAmount,
  construction: readAmount,
  techsUnlockedIdList: readIds,
});

/**
 * The level may still be negative, fractional or huge; `addBuildings` rounds and caps it, because
 * the maximum depends on the building.
 */
const readLevels = listOf(
  recordOf<StartingBuilding>({ provinceId: readWholeNumber, level: readNumber }, ['provinceId', 'level']),
);

/**
 * Building names are not checked here: an unknown one passes with its list and is skipped in
 * `addBuildings`. A value that is no list becomes an empty one.
 */
const readBuildings: Reader<Record<string, StartingBuilding[]>> = (value) =>
  isRecord(value)
    ? Object.fromEntries(Object.entries(value).map(([building, levels]) => [building, readLevels(levels) ?? []]))
    : undefined;

/**
 * An entry lacking either id is dropped. Whether the ids belong to two different living countries
 * is settled by `findPair`, once the countries exist.
 */
const readPairs = listOf(
  recordOf<CountryPair>({ country1: readWholeNumber, country2: readWholeNumber }, ['country1', 'country2']),
);

const readDirectedRelations = listOf(
  recordOf<DirectedRelation>({ countryTakingActionId: readWholeNumber, targetCountryId: readWholeNumber }, [
    'countryTakingActionId',
    'targetCountryId',
  ]),
);

const readPuppet = recordOf<StartingPuppet>({ masterCountryId: readWholeNumber, puppetCountryId: readWholeNumber }, [
  'masterCountryId',
  'puppetCountryId',
]);

const readWar = recordOf<StartingWar>(
  {
    attackingCountryId: readWholeNumber,
    defendingCountryId: readWholeNumber,
    attackingCountryName: readText,
    defendingCountryName: readText,
  },
  ['attackingCountryId', 'defendingCountryId'],
);

/**
 * Nothing is required, so `{}` yields a scenario with an empty country list, and the result is
 * undefined just for a source that is no record.
 */
const readDocument = recordOf<SoundScenario>({
  displayName: textUpTo(contentLimits.DISPLAY_NAME_MAX),
  author: textUpTo(contentLimits.AUTHOR_NAME_MAX),
  shortDescription: textUpTo(contentLimits.SHORT_DESCRIPTION_MAX),
  longDescription: textUpTo(contentLimits.LONG_DESCRIPTION_MAX),
  startingYear: readNumber,
  startingMonth: readNumber,
  startingDay: readNumber,
  defaultAiAggressiveness: numberWithin(0, MAX_AGGRESSIVENESS),
  gameStartCooldownMonths: numberWithin(0, MAX_COOLDOWN_MONTHS),
  enableRandomCivilWars: readSwitch,
  gameVersion: readText,
  scenarioVersion: readWholeNumber,
  isUserScenario: readSwitch,
  countries: (value) => listOf(readCountry)(value) ?? [],
  formableCountries: listOf(readCountry),
  buildings: readBuildings,
  alliances: readPairs,
  nonAggressionPacts: readPairs,
  guarantees: readDirectedRelations,
  embargoes: readDirectedRelations,
  puppets: listOf(readPuppet),
  wars: listOf(readWar),
  // Handed on by reference, unlike the lists around it, so code that takes the events must not
  // change them if the document is to stay as it was.
  events: (value) => value,
});

/** Throws, with a message for the player, when the document is no scenario or too large to be played. */
export function readScenario(source: unknown): SoundScenario {
  // Raw lengths are counted before a reader runs, so unsound entries count too, and an overlong
  // list is refused before it is copied.
  if (isRecord(source)) refuseLongLists(source);
  return readDocument(source) ?? refuseScenario('it is not a scenario document');
}

function refuseLongLists(source: Record<string, unknown>): void {
  for (const [field, limit] of Object.entries(LIST_LIMITS)) {
    const list = source[field];
    if (Array.isArray(list)) refuseAbove(limit, list.length, field);
  }
}

export function refuseAbove(limit: number, count: number, what: string): void {
  if (count > limit) refuseScenario(`it has ${count} ${what}, and ${limit} is the limit`);
}

export function refuseScenario(reason: string): never {
  throw new Error(`This scenario cannot be loaded: ${reason}.`);
}
