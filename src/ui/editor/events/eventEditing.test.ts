// @vitest-environment happy-dom
import { describe, expect, it } from 'vitest';
import { readBuiltInScenario } from '@/simulation/testing/builtInWorld';
import { beginEachInGame, textsOf, wordsOf } from '../../testing/screen';
import type { EditorEffect, EditorEvent } from './EditorEvent';
import { type EventDesk, openEventDesk, opened, saved } from './testing/eventDesk';

beginEachInGame();

/**
 * Triggers point at an event by its name, not by its id. This is why the tests below care about
 * renaming, about missing names and about events that trigger themselves.
 */
const trigger = (eventName: string): EditorEffect => ({ type: 'triggerEvent', eventName });
/**
 * Takes any object on purpose, so that incomplete dates and impossible ones such as month 13 can
 * be passed without a type error.
 */
const dated = (date: object) => [{ type: 'dateAtLeast', date }];
/**
 * Gives one entry per card in list order: the first class that contains "active" or "hidden", or
 * an empty string for a card with neither. Tests can so compare the look of the whole list at
 * once.
 */
const marksOf = ({ screen }: EventDesk) =>
  screen.findAll('.event_card').map((card) => card.classes().find((name) => /active|hidden/.test(name)) ?? '');

describe('the form', () => {
  it('keeps each event of 1936 as it is when it is opened and updated untouched', async () => {
    const stored = opened(readBuiltInScenario('1936').events);
    const desk = openEventDesk(stored);
    // Guards the loop below, which would pass without checking anything if the scenario yielded no
    // events.
    expect(stored).toHaveLength(46);
    for (const [index, event] of stored.entries()) {
      await desk.open(index);
      await desk.last('.event_submit_row > :first-child').trigger('click');
      // A new object in this place proves that the update went through. Had the form refused it,
      // the old object would still be there, and the comparison at the end would succeed without
      // having tested anything.
      expect(desk.events.value[index], event.name).not.toBe(event);
    }
    // A switch that is off is left out.
    expect(saved(desk.events.value).map((event) => ({ triggeredOnly: false, ...event }))).toEqual(saved(stored));
  });

  // Each row lays one fault over an event that is otherwise acceptable. Some rows also switch the
  // broadcast off, because choices need an event that is aimed at a country.
  it.each<[string, Partial<EditorEvent>]>([
    ['a blank name', { name: ' ' }],
    ['neither an audience nor an effect', { broadcast: false }],
    ['a condition without its country', { conditions: [{ type: 'countryIsAtWarWith', countryId: 1 }] }],
    ['an unknown condition', { conditions: [{ type: 'fullMoon' }] }],
    ['the month 1.5', { conditions: dated({ year: 1938, month: 1.5 }) }],
    ['the month 13', { conditions: dated({ year: 1938, month: 13 }) }],
    ['half a year', { conditions: dated({ year: 1938.5, month: 1 }) }],
    ['no provinces to gain', { effects: [{ type: 'gainProvinces', countryId: 1, provinceIds: [] }] }],
    ['nameless rebels', { effects: [{ type: 'startCivilWar', countryId: 1, ideology: 3, displayName: ' ' }] }],
    ['a choice without words', { broadcast: false, targetCountryId: 1, choices: [{}] }],
    [
      'an unfinished choice',
      { broadcast: false, targetCountryId: 1, choices: [{ label: 'Go', effects: [trigger('')] }] },
    ],
  ])('refuses an event with %s', async (_fault, fields) => {
    // `fields` is spread last so that a row can replace the name or the broadcast of this sound
    // base.
    const stored = [{ id: 1, name: 'story', broadcast: true, ...fields }];
    const desk = openEventDesk(stored);
    await desk.open(0);
    await desk.press('Update Event');
    // Compares identity, not content: a refused update must leave the very same array in place,
    // and even an equal copy would count as a write.
    expect(desk.events.value).toBe(stored);
  });

  it('numbers a new event after the highest, refuses a name that is taken, and writes only what applies', async () => {
    // The highest id stands first on purpose. The new event must get 8, whereas counting on from
    // the last entry would give 4 and from the length 3.
    const desk = openEventDesk([
      { id: 7, name: 'old' },
      { id: 3, name: 'older' },
    ]);
    await desk.type('.event_name_input', 'old');
    await desk.choose('.event_targets', 'Borea');
    // Two further country rows are added but only the last is filled. The saved ids are [2, 1], so
    // the row left empty in between is dropped.
    await desk.press('+ Country');
    await desk.press('+ Country');
    await desk.last('.country_pick_map_button').trigger('click');
    // Plays the part of the map, which answers the pick that the button has just begun.
    desk.form.handleCountryPicked(1);
    await desk.press('Add Event');
    expect(desk.last('.event_form_error').text()).toBe('An event named "old" already exists.');
    // An event for several countries is a mere notification, so the form offers neither choices
    // nor effects for it.
    expect(desk.last('.event_form').text()).not.toMatch(/\+ (Choice|Effect)/);

    await desk.type('.event_name_input', 'notice');
    await desk.press('Add Event');
    const texts = { title: '', description: '', conditions: [], effects: [] };
    // The strict comparison also fails on keys that are present but undefined. Settings that do
    // not apply, such as `broadcast` or `choices`, must therefore be missing altogether.
    expect(desk.events.value[2]).toStrictEqual({
      id: 8,
      name: 'notice',
      targetCountryId: 2,
      targetCountryIds: [2, 1],
      ...texts,
    });
    expect(wordsOf(desk.last('.event_card_targets'))).toBe('→ Borea, Alba · notification');
    // After adding, the form is empty again and ready for the next new event.
    expect(desk.form.eventForm.name).toBe('');
  });

  it('neither judges nor saves what it hides, and shows the effects of a broadcast', async () => {
    const choices = [{ label: 'Go', aiWeight: 1, effects: [trigger('on')] }];
    // The event is aimed at one country and has choices, so its own effects are hidden. The
    // trigger without a name among them is unfinished and would block the update if it were
    // judged.
    const desk = openEventDesk([{ id: 1, name: 'story', targetCountryId: 1, choices, effects: [trigger('')] }]);
    await desk.open(0);
    await desk.press('Update Event');
    // The hidden effect is left out of the stored event, but the form still holds it, as the next
    // steps show.
    expect(desk.events.value[0]).toMatchObject({ choices, effects: [] });

    // Turning the broadcast on swaps the two: the event's own effects appear and the choices are
    // hidden. The unfinished trigger now counts and blocks the update until it is removed.
    await desk.screen.get('.editor_check input').setValue(true);
    expect(desk.form.canAddEvent).toBe(false);
    await desk.last('.event_own_effects .trash_button').trigger('click');
    await desk.press('Update Event');
    expect(desk.events.value[0]).toMatchObject({ broadcast: true, effects: [] });
    // The choices were complete, yet they must not be written while they are hidden, not even as
    // an empty key.
    expect(desk.events.value[0]).not.toHaveProperty('choices');
  });

  it('carries a new name into every trigger, its own too, and leaves the old list alone', async () => {
    // Builds the same list for any name, so the expected result of the rename is simply the list
    // built with the new name. The trigger for "ask" must survive it unchanged.
    const story = (name: string): EditorEvent[] => [
      { id: 1, name: 'ask', targetCountryId: 1, choices: [{ label: 'Yes', effects: [trigger(name), trigger('ask')] }] },
      { id: 2, name, conditions: [], effects: [trigger(name)] },
    ];
    const stored = story('war');
    const desk = openEventDesk(stored);
    await desk.open(1);
    await desk.type('.event_name_input', 'peace');
    await desk.press('Update Event');
    // The form stays on the event after an update. A second one, now from "peace" to "peace", must
    // change nothing further.
    await desk.press('Update Event');
    expect(desk.events.value).toEqual(story('peace'));
    // Compared with a freshly built list, which would expose a rename written into the old events
    // instead of into copies.
    expect(stored).toEqual(story('war'));
  });

  it('turns a compared number into text for "=", and drops it for "is set"', async () => {
    const conditions = [{ type: 'checkVariable', variableName: 'n', operator: 'lessThan' as const, value: 5 }];
    const desk = openEventDesk([{ id: 1, name: 'count', broadcast: true, conditions }]);
    await desk.open(0);
    // The order matters. "is set" first removes the 5 from the stored condition, and "=" then has
    // to bring it back as text, so the form must have kept it although the stored event had lost
    // it.
    for (const [operator, value] of [
      ['is set', undefined],
      ['=', '5'],
    ] as const) {
      await desk.choose('.event_operator_select', operator);
      await desk.press('Update Event');
      expect(desk.events.value[0]?.conditions?.[0]?.value).toBe(value);
    }
  });

  it("shows the next event's number in a box that was left as it had been found", async () => {
    // The count doubles as the id, so the number expected in the box also tells which event it
    // belongs to.
    const counting = (count: number) => ({ id: count, conditions: [{ type: 'countryProvinceCountAtLeast', count }] });
    const desk = openEventDesk([counting(5), counting(8)]);
    await desk.open(0);
    // A browser reports no change when the typist has put the old text back.
    for (const event of ['input', 'blur']) await desk.last('.number_input').trigger(event);
    // Both events show the same kind of condition. The box must take over the 8 even though its
    // own text was touched but never altered.
    await desk.open(1);
    expect(desk.last('.number_input').element).toHaveProperty('value', '8');
  });

  it('cleans a name under the caret, but not while it is being composed', async () => {
    const desk = openEventDesk();
    const input = desk.screen.get<HTMLInputElement>('.event_name_input').element;
    // The caret at 4 stands right after the "!". Cleaning removes the space and the "!", both in
    // front of the caret, so it has to move back by two and end at 2.
    input.value = 'ü b!_戦';
    input.setSelectionRange(4, 4);
    input.dispatchEvent(new InputEvent('input', { isComposing: true }));
    // Adding a condition makes the form draw itself again. The text being composed must survive
    // that, although the name held by the form is still empty.
    await desk.press('+ Condition');
    expect([input.value, desk.form.eventForm.name]).toEqual(['ü b!_戦', '']);
    input.setSelectionRange(4, 4);
    // The end of the composition is the moment for cleaning: the text, the stored name and the
    // caret are all put right together.
    input.dispatchEvent(new Event('compositionend'));
    expect([input.value, desk.form.eventForm.name, input.selectionStart]).toEqual(['üb_戦', 'üb_戦', 2]);
  });

  it('offers only landless countries as rebels, and all others by name after one that is missing', async () => {
    // Country 99 does not exist, so the picker has to show an entry for something that it cannot
    // name.
    const desk = openEventDesk([{ id: 1, effects: [{ type: 'startCustomCivilWar', countryId: 99 }] }]);
    await desk.open(0);
    expect((await desk.optionsOf('.event_rebel_pick')).map(wordsOf)).toEqual(['Exiles']);
    const all = await desk.optionsOf('.event_row .country_pick:first-child');
    // "Unknown" heads the list because it stands for the missing country that is currently chosen;
    // the real countries follow in alphabetical order.
    expect(all.map(wordsOf)).toEqual(['Unknown', 'Alba', 'Borea', 'Exiles', 'Unionformable']);
  });
});

describe('the list', () => {
  // Event a triggers itself and b, b triggers c, d and a name that does not exist, and c triggers
  // b in return. It is a function so that each test starts from new objects.
  const chain = (): EditorEvent[] => [
    { id: 1, name: 'a', effects: [trigger('a'), trigger('b')] },
    { id: 2, name: 'b', choices: [{ label: 'On', effects: [trigger('nowhere'), trigger('c'), trigger('d')] }] },
    { id: 3, name: 'c', effects: [trigger('b')] },
    { id: 4, name: 'd' },
  ];

  it('says what starts each event, and dims all but the direct links of the edited one', async () => {
    const desk = openEventDesk(chain());
    // Event a is triggered by itself alone, which does not count as a start. Event b is triggered
    // by a and by c, yet its card names only #1a.
    expect(desk.screen.findAll('.event_card_start').map(wordsOf)).toEqual(['⤷ Chain only', '⤷ #1a', '⤷ #2b', '⤷ #2b']);
    // The trigger to "nowhere" gets no link, since there is no event to lead to.
    expect(textsOf(desk.screen, '.event_card_choice .event_card_link')).toEqual(['→ #3c', '→ #4d']);
    expect(marksOf(desk)).toEqual(['', '', '', '']);
    await desk.open(3);
    // Only b triggers d, so b stays bright while a and c are dimmed.
    expect(marksOf(desk)).toEqual(['semi_hidden', '', 'semi_hidden', 'event_card_active']);
    await desk.open(0);
    // Event c can be reached from a, but only by way of b. Two steps are not a direct link, so it
    // is dimmed.
    expect(marksOf(desk)).toEqual(['event_card_active', '', 'semi_hidden', 'semi_hidden']);
  });

  it('stays on the edited event when one before it is removed, and lets go of it when it is', async () => {
    const desk = openEventDesk(chain());
    await desk.open(3);
    // Removes a, the first card. The edited event moves from index 3 to 2, and the form has to
    // follow it there instead of pointing past the end of the list.
    await desk.screen.get('.event_card .trash_button').trigger('click');
    expect([desk.form.eventForm.name, marksOf(desk)]).toEqual(['d', ['', 'semi_hidden', 'event_card_active']]);
    // Now the edited event itself goes. The form is emptied, and with nothing being edited no card
    // is marked or dimmed.
    await desk.last('.event_card .trash_button').trigger('click');
    expect([desk.form.eventForm.name, marksOf(desk)]).toEqual(['', ['', '']]);
  });
});

describe('a broken event', () => {
  const MARKUP = '<b>bold</b>';
  // Each entry is laid over an otherwise sound event. The effect type "constructor" is chosen
  // because every plain object inherits a member of that name, which a careless lookup would take
  // for a known type.
  const broken: Record<string, object> = {
    'unknown types': { conditions: [{ type: 'fullMoon', phase: 2 }], effects: [{ type: 'constructor', height: 3 }] },
    'no name': { name: undefined, effects: [trigger('sound')] },
    'no date': { conditions: [{ type: 'dateAtLeast' }] },
    'no fields at all': {
      conditions: ['checkVariable', 'countryProvinceCountAtLeast', 'countryHasIdeology'].map((type) => ({ type })),
      effects: ['addCasusBelli', 'setAiAggressiveness', 'setVariable', 'changeIdeology'].map((type) => ({ type })),
    },
    'missing countries and provinces': {
      targetCountryId: 99,
      conditions: [{ type: 'countryOwnsProvince', countryId: 98, provinceId: 97 }],
      effects: [{ type: 'gainProvinces', countryId: 96, provinceIds: [95] }],
    },
    'triggers to nowhere and in a ring': { effects: [trigger('nowhere'), trigger('sound'), trigger('broken')] },
    'markup in every text': {
      name: MARKUP,
      title: MARKUP,
      description: MARKUP,
      targetCountryId: 1,
      conditions: [{ type: 'checkVariable', variableName: MARKUP, operator: 'equals', value: MARKUP }],
      choices: [
        { label: MARKUP, effects: [{ type: MARKUP }, { type: 'setVariable', variableName: MARKUP, value: MARKUP }] },
      ],
    },
  };

  it.each(Object.entries(broken))('with %s is listed, opens and is saved as it was', async (_fault, fields) => {
    // The sound event triggers the broken one, so the entry that triggers "sound" and "broken"
    // closes a ring across two events as well as one within itself.
    const document = [
      { id: 1, name: 'sound', conditions: [], effects: [trigger('broken')] },
      { id: 2, name: 'broken', conditions: [], effects: [], ...fields },
    ];
    const desk = openEventDesk(opened(document));
    await desk.open(1);
    expect(marksOf(desk)[1]).toBe('event_card_active');
    // None of the gaps may reach the screen as a word of the language. "scenarioEditor" is how the
    // text keys begin, so it would betray a key shown in place of its text.
    expect(desk.screen.text()).not.toMatch(/undefined|null|NaN|scenarioEditor/);
    // A real bold element would mean that the text of an event had been inserted as HTML.
    expect(desk.screen.find('b').exists()).toBe(false);
    // Opening alone must not repair or complete anything: what is saved equals the document, gaps
    // included.
    expect(saved(desk.events.value)).toEqual(document);
  });

  it('without a name and a date can be updated once they are filled in', async () => {
    const desk = openEventDesk(opened([{ broadcast: true, conditions: [{ type: 'dateAtLeast' }] }]));
    await desk.open(0);
    await desk.type('.event_name_input', 'mended');
    // The update has to stay blocked before each part is typed, which shows that all three are
    // required. The number 9 is valid as a year, a month and a day.
    for (const part of ['Year', 'Month', 'Day']) {
      expect(desk.form.canAddEvent).toBe(false);
      await desk.type(`[aria-label=${part}]`, 9);
    }
    await desk.press('Update Event');
    expect(desk.events.value[0]).toMatchObject({ name: 'mended', conditions: dated({ year: 9, month: 9, day: 9 }) });
  });
});
