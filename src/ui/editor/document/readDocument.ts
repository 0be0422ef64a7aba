// A stored scenario becomes the editor's state. It may be a stranger's, so it is trusted no more than by the loader;
// but what an author could mend is kept, where the loader would drop it.
import { clamp } from '@/app/clamp';
import { changeTimeOf, isDraft } from '@/app/storage/scenarioStorage';
import { findText, type StringTable } from '@/localisation/StringTable';
import {
  choiceFieldReaders,
  conditionFieldReaders,
  effectFieldReaders,
  eventFieldReaders,
} from '@/rules/events/readEvent';
import { contentLimits } from '@/simulation/content/contentLimits';
import { isRecord } from '@/simulation/foundations/values';
import type { ScenarioSettings } from '@/simulation/scenario/MapConfiguration';
import {
  cutText,
  type FieldReaders,
  listOf,
  type Reader,
  readNumber,
  readSwitch,
  readText,
  readWholeNumber,
  recordOf,
} from '@/simulation/scenario/readers';
import { readScenario, type SoundScenario } from '@/simulation/scenario/readScenario';
import { gameVersion } from '@/simulation/version';
import type { EditorChoice, EditorCondition, EditorEffect, EditorEvent } from '../events/EditorEvent';
import type { RelationLists } from '../relations/relationKinds';
import { daysInMonth, MAX_COOLDOWN_MONTHS, MAX_YEAR } from '../settings/ranges';

export interface EditorSettings extends Required<ScenarioSettings> {
  /** Null until the scenario is first saved or published. */
  scenarioId: string | null;
  authorId: string | null;
  publishedAt: number | null;
  authoringLanguage: string | null;
  /** When the stored copy that is being worked on got its content; 0 without one. */
  savedAt: number;
}

/** All but countries, land and buildings, which come from the map. */
export interface OpenedDocument extends RelationLists {
  scenarioSettings: EditorSettings;
  events: EditorEvent[];
}

/** Throws when the loader would not read the document at all. */
export function readDocument(source: unknown, strings: StringTable, languageId: string): OpenedDocument {
  const scenario = readScenario(source);
  const {
    wars = [],
    alliances = [],
    nonAggressionPacts = [],
    guarantees = [],
    embargoes = [],
    puppets = [],
  } = scenario;
  return {
    scenarioSettings: readSettings(scenario, readOrigin(source) ?? {}, languageId),
    wars,
    alliances,
    nonAggressionPacts,
    guarantees,
    embargoes,
    puppets,
    events: numberEvents(listOf(readEvent)(scenario.events) ?? []).map((event) => withLiteralTexts(event, strings)),
  };
}

type Origin = Partial<
  Pick<EditorSettings, 'scenarioId' | 'authorId' | 'publishedAt' | 'authoringLanguage' | 'savedAt'> & {
    downloadedAt: number;
  }
>;

const readOrigin = recordOf<Origin>({
  scenarioId: readText,
  authorId: readText,
  publishedAt: readNumber,
  savedAt: readNumber,
  downloadedAt: readNumber,
  authoringLanguage: readText,
});

function readSettings(scenario: SoundScenario, origin: Origin, languageId: string): EditorSettings {
  // Work on a built-in scenario makes a new one.
  const { scenarioId, authorId, publishedAt }: Origin = scenario.isUserScenario === false ? {} : origin;
  const whole = (value: number, least: number, most: number) => clamp(Math.trunc(value), least, most);
  const startingYear = whole(scenario.startingYear ?? 1936, 1, MAX_YEAR);
  const startingMonth = whole(scenario.startingMonth ?? 1, 1, 12);
  return {
    scenarioId: scenarioId || null,
    authorId: (!isDraft(origin) && authorId) || null,
    publishedAt: publishedAt || null,
    displayName: scenario.displayName ?? '',
    author: scenario.author ?? '',
    startingYear,
    startingMonth,
    startingDay: whole(scenario.startingDay ?? 1, 1, daysInMonth(startingYear, startingMonth)),
    shortDescription: scenario.shortDescription ?? '',
    longDescription: scenario.longDescription ?? '',
    defaultAiAggressiveness: scenario.defaultAiAggressiveness ?? 0.5,
    gameStartCooldownMonths: whole(scenario.gameStartCooldownMonths ?? 48, 0, MAX_COOLDOWN_MONTHS),
    enableRandomCivilWars: scenario.enableRandomCivilWars ?? false,
    gameVersion,
    scenarioVersion: scenario.scenarioVersion ?? 1,
    isUserScenario: true,
    authoringLanguage: origin.authoringLanguage || languageId,
    savedAt: changeTimeOf(origin),
  };
}

/** Known fields are sound or absent. Unknown ones may be a newer game's, and stay as they are. */
function keepingUnknown<T extends object>(readers: FieldReaders<T>): Reader<T> {
  const readKnown = recordOf(readers);
  return (value) => {
    const known = readKnown(value);
    if (!known || !isRecord(value)) return undefined;
    return { ...Object.fromEntries(Object.entries(value).filter(([key]) => !Object.hasOwn(readers, key))), ...known };
  };
}

/** What is not even a record stays as a blank row: without it, an event that the game refuses would come to life. */
const rowsOf = <Row>(read: Reader<Partial<Row>>) => listOf<Partial<Row>>((value) => read(value) ?? {});

const readConditions = rowsOf(
  keepingUnknown<EditorCondition>({
    type: readText,
    ...conditionFieldReaders,
    date: recordOf<NonNullable<EditorCondition['date']>>({ year: readNumber, month: readNumber, day: readNumber }),
  }),
);

const readEffects = rowsOf(
  keepingUnknown<EditorEffect>({
    type: readText,
    ...effectFieldReaders,
    provinceName: readText,
    provinceNames: listOf(readText),
  }),
);

type UnnumberedEvent = Partial<EditorEvent>;

const readEvent = keepingUnknown<UnnumberedEvent>({
  id: readWholeNumber,
  ...eventFieldReaders,
  conditions: (value) => readConditions(value) ?? [],
  effects: (value) => readEffects(value) ?? [],
  choices: listOf(
    keepingUnknown<EditorChoice>({ ...choiceFieldReaders, effects: readEffects, joinsRebels: readSwitch }),
  ),
});

/** An event without a number, or with one that an earlier event has, gets the next that is free. */
function numberEvents(events: UnnumberedEvent[]): EditorEvent[] {
  const unclaimed = new Set(events.map(({ id }) => id));
  const taken = new Set(unclaimed);
  let nextId = 1;
  return events.map(({ id, ...event }) => {
    if (id !== undefined && id > 0 && unclaimed.delete(id)) return { id, ...event };
    while (taken.has(nextId)) nextId++;
    return { id: nextId++, ...event };
  });
}

/** The keys go when the scenario is saved, so their texts move into the event now. */
function withLiteralTexts(event: EditorEvent, strings: StringTable): EditorEvent {
  const literal = (key: string | undefined, text: string | undefined, limit: number) =>
    cutText(findText(strings, key) ?? text ?? '', limit);
  const title = literal(event.titleKey, event.title, contentLimits.EVENT_TITLE_MAX);
  const description = literal(event.descriptionKey, event.description, contentLimits.EVENT_DESCRIPTION_MAX);
  const choices = event.choices?.map((choice) => {
    const label = literal(choice.labelKey, choice.label, contentLimits.EVENT_CHOICE_TEXT_MAX);
    return { ...choice, ...(label && { label }) };
  });
  return { ...event, ...(title && { title }), ...(description && { description }), ...(choices && { choices }) };
}
