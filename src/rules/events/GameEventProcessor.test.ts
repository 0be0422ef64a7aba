/*
 * Checks the scenario's event script: its conditions, the reading of faulty definitions, firing
 * once, the choice of targets, and questions that a country answers. Most events here have effects
 * that do nothing but set a variable, so the variables present afterwards tell which effects ran
 * and in what order. Notifications are collected in the same way. The tests step the game by
 * ticks, because the script runs only at intervals.
 */
import { afterEach, describe, expect, it, vi } from 'vitest';
import { ideologies } from '@/simulation/kinds';
import { actionTypes } from '@/simulation/orders/actions';
import type { EventCondition, EventDefinition, EventEffect } from '@/simulation/scenario/MapConfiguration';
import { createTestScenario, testCountryIds } from '@/simulation/testing/testMap';
import { createTestWorld, present, runTicks } from '@/simulation/testing/testWorld';

afterEach(() => vi.restoreAllMocks());

const { A, B, C, D } = testCountryIds;
/**
 * Added to the scenario with just an id and a name; the tests rely on it not being a living
 * country.
 */
const FALLEN = 105;
/**
 * Holds from the first tick. It is needed because an event with no conditions never fires by
 * itself.
 */
const conditions: EventCondition[] = [{ type: 'countryExists', countryId: A }];
const mark = (variableName: string): EventEffect[] => [{ type: 'setVariable', variableName }];

function script(...events: EventDefinition[]) {
  const countries = [...createTestScenario().countries, { id: FALLEN, name: 'Fallen' }];
  const world = createTestWorld({ countries, events });
  const told: number[] = [];
  world.game.events.on('onStoryNotification', ({ targetCountryId }) => told.push(targetCountryId));
  // A map keeps its keys in the order of insertion, so this shows the order in which effects ran.
  return { ...world, told, marks: () => [...world.game.gameEventProcessor.variables.keys()] };
}

describe('conditions', () => {
  it('take the year 44 for a year long past', () => {
    // JavaScript's Date constructor takes the years 0 to 99 as 1900 to 1999. Read that way, 44
    // would become 1944, which could still lie ahead in the game.
    const { game, marks } = script({
      conditions: [{ type: 'dateAtLeast', date: { year: 44, month: 3 } }],
      effects: mark('ides'),
    });
    runTicks(game, 1);
    expect(marks()).toEqual(['ides']);
  });

  it('follow a country into the nation that it has proclaimed', () => {
    const exists = (countryId: number) => ({
      conditions: [{ type: 'countryExists' as const, countryId }],
      effects: mark(`${countryId}`),
    });
    const { game, marks } = script(exists(300), exists(A));
    // Once A has become 300, a condition on 300 holds and one on A no longer does.
    game.formedFormableCountryIdMap.set(300, A);
    runTicks(game, 1);
    expect(marks()).toEqual(['300']);
  });
});

describe('the script', () => {
  it('drops a faulty event with one warning and keeps the others', () => {
    const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
    const events = createTestWorld().game.gameEventProcessor;
    // Reading stops at the first fault: event "a" has an unknown condition and an unknown effect
    // but brings one warning. The name "toString" is chosen because every plain object inherits
    // it, so a careless lookup in the table of conditions would find something.
    events.loadEvents([
      { name: 'a', conditions: [{ type: 'toString' }], effects: [{ type: 'explode' }] },
      { conditions: [{ type: 'dateAtLeast', date: [] }] },
      { name: 'c', conditions: [{ type: 'dateAtLeast', date: { year: 1936.5, month: 1 } }] },
      { name: 'd', conditions: [{ type: 'checkVariable', variableName: '' }] },
      { name: 'e', effects: [{ type: 'explode' }] },
      { name: 'f', choices: [{}, { effects: [null] }] },
      { name: 'sound', conditions: 'none' },
    ]);
    // Conditions that are not a list are read as an empty list, which does not make the event
    // faulty.
    expect(events.registeredEvents).toEqual([{ name: 'sound', conditions: [] }]);
    expect(warn.mock.calls.map(([line]) => line.replace('[EventProcessor] ', ''))).toEqual([
      'Unknown condition type "toString" in event "a"',
      'dateAtLeast missing "date" object in event "unnamed"',
      'dateAtLeast "date.year" and "date.month" must be safe integers in event "c"',
      'checkVariable missing "variableName" in event "d"',
      'Unknown effect type "explode" in event "e"',
      'Unknown effect type "undefined" in choice of event "f"',
    ]);
  });

  it('fires each event once, nameless ones too, and an earlier one only at the next run', () => {
    const afterFirst: EventCondition[] = [{ type: 'checkVariable', variableName: 'first', operator: 'isSet' }];
    // The order of the list matters. The first event is tested before "first" is set and has to
    // wait for the next run; the third is tested after it and fires in the same run.
    const { game, marks, told } = script(
      { conditions: afterFirst, effects: mark('earlier') },
      { conditions, effects: mark('first'), targetCountryId: A },
      { conditions: afterFirst, effects: mark('later') },
      { conditions, triggeredOnly: true, effects: mark('never') },
    );
    // These 100 ticks contain one run of the script; the next tick brings the second.
    runTicks(game, 100);
    expect(marks()).toEqual(['first', 'later']);
    runTicks(game, 1);
    expect([marks(), told]).toEqual([['first', 'later', 'earlier'], [A]]);
  });

  const choices = [{ effects: mark('chosen') }];

  // Each row gives whether the event's own effects ran, which countries were notified and which
  // were left with a question to answer.
  it.each<[string, EventDefinition, { ran: boolean; told: number[]; asked: number[] }]>([
    ['without a target tells nobody and ignores choices', { choices }, { ran: true, told: [], asked: [] }],
    ['tells each living target once', { targetCountryIds: [C, FALLEN, B, C] }, { ran: true, told: [C, B], asked: [] }],
    ['does nothing when its targets are gone', { targetCountryId: FALLEN }, { ran: false, told: [], asked: [] }],
    [
      'only asks its first living target',
      { targetCountryIds: [FALLEN, C, B], choices },
      { ran: false, told: [], asked: [C] },
    ],
    [
      'for everybody ignores choices',
      { broadcast: true, targetCountryId: C, choices },
      { ran: true, told: [A, B, C, D], asked: [] },
    ],
    ['for computers is lost on a player', { aiOnly: true, targetCountryId: A }, { ran: false, told: [], asked: [] }],
    ['for computers reaches a computer', { aiOnly: true, targetCountryId: B }, { ran: true, told: [B], asked: [] }],
  ])('an event %s', (_what, definition, expected) => {
    const { game, a, marks, told } = script({ name: 'e', conditions, effects: mark('own'), ...definition });
    a.isHuman = true;
    runTicks(game, 1);
    const asked = [...game.COUNTRIES].filter((country) => country.storyEventsMap.size > 0).map(({ id }) => id);
    expect({ ran: marks().includes('own'), told, asked }).toEqual(expected);
    // The event is used up in every row, even where it did nothing or only asked.
    expect(game.gameEventProcessor.firedOnceEvents.has('e')).toBe(true);
  });
});

describe('a question', () => {
  const question = {
    conditions,
    targetCountryId: A,
    effects: mark('own'),
    choices: [{ effects: mark('yes') }, { effects: mark('no') }],
  };
  // The id 1 belongs to the first question asked in a new world.
  const answer = (countryTakingActionId: number, choiceIndex: number) => ({
    type: actionTypes.STORY_EVENT_RESPONSE,
    countryTakingActionId,
    storyEventId: 1,
    choiceIndex,
  });

  // All answers arrive in one tick. In the first row B answers a question put to A and is ignored,
  // then A's first answer counts and its second comes too late. In the other row, 2 lies outside
  // the choices 0 and 1, yet the question is gone afterwards.
  it.each([
    ['runs the chosen effects, once', [answer(B, 0), answer(A, 1), answer(A, 0)], ['no']],
    ['is used up by an answer that names no choice', [answer(A, 2), answer(A, 0)], []],
  ])('%s', (_what, answers, expected) => {
    const { game, marks } = script(question);
    runTicks(game, 1);
    runTicks(game, 1, answers);
    expect(marks()).toEqual(expected);
  });

  it('answers itself with the first choice when time runs out', () => {
    const { game, marks } = script(question);
    runTicks(game, 1100);
    // Still empty: the event's own effects do not run when it asks a question, and time is checked
    // only when the script runs.
    expect(marks()).toEqual([]);
    runTicks(game, 1);
    expect(marks()).toEqual(['yes']);
  });

  it.each([
    [0, [true, false]],
    [1, [false, true]],
  ])('lets a player pick his side in a civil war (choice %d)', (choice, humanSides) => {
    const { game, a } = script({
      conditions,
      effects: [{ type: 'startCivilWar', countryId: A, ideology: ideologies.Fascist }],
    });
    a.isHuman = true;
    runTicks(game, 1);
    // The event has neither choices nor a target; the effect itself puts the question to the
    // player. The rebels' name is settled at this point and must be the one they bear later.
    const promisedName = a.storyEventsMap.get(1)?.civilWar?.rebelTemplateIndex;
    // The war waits for the answer.
    expect(game.WARS.getCount()).toBe(0);

    runTicks(game, 1, [answer(A, choice)]);

    const rebels = present([...a.countriesAtWarWithSet][0]);
    // Choice 0 leaves the player with the old country, choice 1 hands him the rebels.
    expect([a.isHuman, rebels.isHuman]).toEqual(humanSides);
    expect(rebels.nameTemplateIndex).toBe(present(promisedName));
  });
});
