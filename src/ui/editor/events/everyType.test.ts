// @vitest-environment happy-dom
// Every condition and effect, from the form's controls to the game's reader and onto the card.
import { expect, it } from 'vitest';
import { readEvent } from '@/rules/events/readEvent';
import type { EventConditionType, EventEffectType } from '@/simulation/scenario/MapConfiguration';
import { beginEachInGame, wordsOf } from '../../testing/screen';
import { ALBA_FLAG, type EventDesk, openEventDesk, saved } from './testing/eventDesk';

beginEachInGame();

/** What the author does in a row, and the fields that come of it. */
type Entry = [enter: (desk: EventDesk) => unknown, fields: object];
/**
 * The label is the option picked in the type list and onCard the whole text the card must show.
 * The entries are carried out from left to right, and their fields together make up the record
 * expected back.
 */
type Case = [label: string, onCard: string, ...entries: Entry[]];

/**
 * Picks an option by its visible label. The fields are what that pick must leave in the saved
 * record, so an empty object means that the step alone proves nothing yet.
 */
const chosen = (selector: string, label: string, fields: object): Entry => [
  (desk) => desk.choose(selector, label),
  fields,
];
const typed = (selector: string, text: string | number, fields: object): Entry => [
  (desk) => desk.type(selector, text),
  fields,
];

const alba = chosen('.event_row .country_pick:first-child', 'Alba', { countryId: 1 });
/**
 * The first and last pickers of a row fill different fields: Alba as the first gives countryId 1,
 * Borea as the last gives targetCountryId 2.
 */
const borea = chosen('.event_row .country_pick:last-child', 'Borea', { targetCountryId: 2 });
const fascist = chosen('.event_ideology_select', 'Fascist', { ideology: 4 });
/**
 * The typed text and the stored name differ on purpose: the space and the exclamation mark must be
 * gone, so "at war!" comes back as "atwar".
 */
const variable = typed('.event_row [spellcheck]', 'at war!', { variableName: 'atwar' });
const number = (text: number, fields: object) => typed('.event_row .number_input', text, fields);
const support = typed('[type=range]', 30, { supportPercentage: 30 });
/**
 * Nothing is done here, because setEffectCountry copies the country's flag when countryId is set
 * on an effect that has flagData. The expectation therefore holds only in a case that also picks
 * Alba.
 */
const ownFlag: Entry = [() => {}, { flagData: ALBA_FLAG }];
const harbour: Entry = [
  async ({ last, form }) => {
    // The click must come first and be awaited: handleProvincePicked ignores its answer unless the
    // eventPickingCountry prop already asks for a provinceId.
    await last('.event_province_button').trigger('click');
    form.handleProvincePicked(5, 'Harbour');
  },
  { provinceId: 5 },
];
const provinces: Entry = [
  async ({ press, form }) => {
    // Pressing the button makes the form remember which effect is being filled; without that,
    // updateProvinceSelection returns at once. The count in the label is 0 because a new effect
    // starts with an empty list. Province 7 has no name, so the card must show "#7".
    await press('Select provinces on map (0)');
    form.updateProvinceSelection([
      { provinceId: 5, provinceName: 'Harbour' },
      { provinceId: 7, provinceName: null },
    ]);
  },
  { provinceIds: [5, 7] },
];
/**
 * For types whose card reads as first country, phrase, second country: pair('Make Peace', 'makes
 * peace with') expects "Alba makes peace with Borea", countryId 1 and targetCountryId 2.
 */
const pair = (label: string, phrase: string): Case => [label, `Alba ${phrase} Borea`, alba, borea];

/**
 * The Record type makes the type check fail when a condition type has no case. Some values sit on
 * a boundary: 31 February is accepted because the day is only checked against 1 to 31, and a
 * province count of 0 is complete. The date is expected whole at its last step, since the fields
 * are merged shallowly. The operator is chosen before the value, which must come back as the
 * number 5.
 */
const conditions: Record<EventConditionType, Case> = {
  dateAtLeast: [
    'Date at least',
    'Date after 44-2-31',
    typed('[aria-label=Year]', 44, {}),
    typed('[aria-label=Month]', 2, {}),
    typed('[aria-label=Day]', 31, { date: { year: 44, month: 2, day: 31 } }),
  ],
  countryExists: ['Country exists', 'Alba exists', alba],
  countryDoesNotExist: ['Country does not exist', 'Alba does not exist', alba],
  countryIsAtWarWith: ['Country at war with', 'Alba Borea', alba, borea],
  countryIsNotAtWarWith: ['Country not at war with', 'Alba Borea', alba, borea],
  countryIsAtWar: ['Country is at war', 'Alba at war', alba],
  countryIsNotAtWar: ['Country is not at war', 'Alba at peace', alba],
  countryHasNoAllies: ['Country has no allies', 'Alba has no allies', alba],
  countryIsAlliedWith: pair('Country is allied with', 'allied with'),
  countryIsPuppet: ['Country is a puppet', 'Alba is a puppet', alba],
  countryHasIdeology: ['Country has ideology', 'Alba is Fascist', alba, fascist],
  countryOwnsProvince: ['Country owns province', 'Alba owns province Harbour', alba, harbour],
  countryDoesNotOwnProvince: ['Country does not own province', 'Alba does not own province Harbour', alba, harbour],
  countryProvinceCountAtLeast: ['Country province count at least', 'Alba ≥ 0 provinces', alba, number(0, { count: 0 })],
  checkVariable: [
    'Check variable',
    'atwar ≥ 5',
    variable,
    chosen('.event_operator_select', '≥', { operator: 'greaterOrEqual' }),
    typed('.event_value_input', 5, { value: 5 }),
  ],
};

/**
 * Several cases type numbers that must change on the way. Devastation of 12.5 is stored as 12.5 /
 * 100 = 0.125 and shown as 13%, while 150 is cut to 100 and stored as 1. For addBuilding, level 15
 * is typed while City is chosen, and changing to Port must bring it down to 3. 250 units become
 * 100. The name "{2} $&" must reach the card literally, although it looks like a placeholder and a
 * replacement pattern.
 */
const effects: Record<EventEffectType, Case> = {
  addCasusBelli: [
    'Add Casus Belli',
    'Alba gets Independence justification on Borea',
    alba,
    borea,
    chosen('.event_casus_belli_select', 'Independence', { casusBelliIndex: 1 }),
  ],
  triggerEvent: [
    'Trigger Event',
    'Triggers: #1sequel',
    chosen('.event_trigger_select', '#1sequel', { eventName: 'sequel' }),
  ],
  setVariable: ['Set Variable', 'atwar = 5', variable, typed('.event_value_input', 5, { value: '5' })],
  annexCountry: pair('Annex Country', 'annexes'),
  annexCountryWithCores: pair('Annex Country and gain cores', 'annexes (+ cores)'),
  annexCountryWithCoresAndMilitary: pair('Annex Country with cores and military', 'annexes (+ cores, military)'),
  addGuarantee: pair('Guarantee Independence', 'guarantees'),
  removeAlliance: pair('Remove Alliance', 'breaks alliance with'),
  removeGuarantee: pair('Remove Guarantee', 'revokes guarantee of'),
  addDevastationToCountry: ['Add Devastation', 'Alba suffers 13% devastation', alba, number(12.5, { amount: 0.125 })],
  removeDevastationFromCountry: [
    'Remove Devastation',
    'Alba recovers 100% devastation',
    alba,
    number(150, { amount: 1 }),
  ],
  setAiAggressiveness: [
    'Set AI Aggressiveness',
    'Alba has its AI aggressiveness set to 1.20',
    alba,
    typed('[type=range]', 1.2, { amount: 1.2 }),
  ],
  startCivilWar: [
    'Start Simple Civil War',
    'Alba civil war: Fascist "{2} $&" (30%)',
    alba,
    fascist,
    support,
    ownFlag,
    typed('.event_row [type=text]', '{2} $&', { displayName: '{2} $&' }),
  ],
  startCustomCivilWar: [
    'Start Custom Civil War',
    'Alba civil war: Fascist "Exiles" (30%)',
    alba,
    fascist,
    support,
    chosen('.event_rebel_pick', 'Exiles', { rebelCountryId: 3 }),
  ],
  declareWar: pair('Declare War', 'declares war on'),
  makePeace: pair('Make Peace', 'makes peace with'),
  formAlliance: pair('Form Alliance', 'allies with'),
  addNonAggressionPact: pair('Sign Non-Aggression Pact', 'signs non-aggression pact with'),
  addEmbargo: pair('Add Embargo', 'embargoes'),
  removeEmbargo: pair('Remove Embargo', 'lifts embargo on'),
  setNextInvasionTarget: pair('Set Next Invasion Target', 'targets for invasion'),
  resetRelationsWithCountry: pair('Reset Relations & Treaties', 'resets relations and treaties with'),
  makePuppet: pair('Make Puppet', 'makes a puppet of'),
  transferPuppet: pair('Transfer Puppet', 'takes over the puppet'),
  releasePuppet: ['Release Puppet', 'Alba is released from its overlord', alba],
  changeIdeology: ['Change Ideology', 'Alba becomes Fascist', alba, fascist, ownFlag],
  addResources: [
    'Add Resources',
    'Alba gains +1000 Science',
    alba,
    chosen('.event_resource_select', 'Science', { resource: 'science' }),
    number(1000, { amount: 1000 }),
  ],
  gainProvinces: ['Gain Provinces', 'Alba gains Harbour, #7', alba, provinces],
  gainProvincesAndCores: ['Gain Provinces (with cores)', 'Alba gains Harbour, #7 (with cores)', alba, provinces],
  addBuilding: [
    'Add Building',
    'Alba adds 3x Port to Harbour',
    alba,
    chosen('.event_building_select', 'City', {}),
    number(15, {}),
    chosen('.event_building_select', 'Port', { buildingType: 'port', level: 3 }),
    harbour,
  ],
  addUnits: ['Add Units', 'Alba gains 100 units', alba, number(250, { unitCount: 100 })],
};

/** Writes a broadcast with one such row, and gives it as the game reads it from the saved scenario. */
async function write(addButton: string, [label, , ...entries]: Case) {
  // The stored event gives the trigger list something to offer, "#1sequel", and pushes the event
  // written here to index 1.
  const desk = openEventDesk([{ id: 1, name: 'sequel' }]);
  await desk.type('.event_name_input', 'story');
  // Broadcasting gives the event an audience, without which isEventComplete would refuse one that
  // has a condition but no effects. It also keeps the event's own effects allowed.
  await desk.screen.get('[type=checkbox]').setValue(true);
  await desk.press(addButton);
  // The type comes before the entries, because they look for controls that belong to the chosen
  // type.
  await desk.choose('.event_type_select', label);
  // Each step is awaited before the next begins, since later steps may depend on earlier ones, as
  // the building, level and building again of addBuilding do.
  for (const [enter] of entries) await enter(desk);
  await desk.press('Add Event');
  // Index 1 skips the sequel. The event goes through the document writer and then the game's
  // reader, so a field lost or refused by either shows up in the comparison. When two entries name
  // the same field, the later one wins.
  return {
    desk,
    event: readEvent(saved(desk.events.value)[1]),
    fields: Object.assign({}, ...entries.map(([, fields]) => fields)),
  };
}

it.each(Object.entries(conditions))('writes the condition %s', async (type, entered) => {
  const { desk, event, fields } = await write('+ Condition', entered);
  // The list must hold exactly one record, and a defined field that no entry announced fails the
  // test too. toEqual overlooks only properties that are undefined.
  expect(event?.conditions).toEqual([{ type, ...fields }]);
  expect(wordsOf(desk.last('.event_badge'))).toBe(entered[1]);
});

it.each(Object.entries(effects))('writes the effect %s', async (type, entered) => {
  const { desk, event, fields } = await write('+ Effect', entered);
  expect(event?.effects).toEqual([{ type, ...fields }]);
  expect(wordsOf(desk.last('.event_card_effect'))).toBe(`→ ${entered[1]}`);
});
