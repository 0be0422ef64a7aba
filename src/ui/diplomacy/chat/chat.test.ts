// @vitest-environment happy-dom
import { mount } from '@vue/test-utils';
import { expect, it } from 'vitest';
import type { ChatCountryEntry } from '@/app/snapshots/players';
import { inApp } from '../../testing/screen';
import ChatLine from './ChatLine.vue';
import { caretIn, checkForMentionTrigger, insertMention, insertText, serializeInput } from './editableLine';
import { cutMessage, parseMessageParts, suggestMentions } from './mentions';

const country = (id: number, name: string, playerName: string | null) =>
  ({ id, name, aiName: null, playerName, landColor: 0xff, flagData: {} }) as ChatCountryEntry;

const countries = [
  country(10, 'Spain', 'gerald'),
  country(11, 'Greater Eastern Republic', 'Ann'),
  country(108, 'Germany', 'Bob'),
  country(109, 'Georgia', null),
  country(110, 'Kingdom of Italy', 'Cyd'),
];

// For "ge" Germany ranks 0 by name, Greater Eastern Republic 1 by its initials "ger", and Spain 2
// by its player gerald; Georgia has no player and is left out. The empty query fits both groups
// and the four led countries, which is just the limit of six.
it.each([
  ['ge', [108, 11, 10]],
  ['al', [2]],
  ['koi', [110]],
  ['', [2, 3, 10, 11, 108, 110]],
])('"@%s" suggests by name, then initials, then player, and only who can listen', (query, ids) => {
  expect(suggestMentions(query, countries).map(({ id }) => id)).toEqual(ids);
});

// Number('0108') is 108, so Germany would show if the leading zero were let through as part of an
// id.
it('shows as mentions just what the server takes for them', () => {
  const parts = parseMessageParts('@3 and @108, not @999 or @0108', countries);
  const shown = parts.map((part) => (part.type === 'text' ? part.text : `<${part.name}>`));
  expect(shown.join('')).toBe('<enemies> and <Germany>, not @999 or @0108');
});

it.each([
  ['fits @108', 9, 'fits @108'],
  ['secret @108', 10, 'secret@108'],
  ['@108 the long plan', 8, '@108 the'],
  ['@108 @110', 7, '@108'],
])('cuts "%s" to %i without changing whom it is for', (text, length, cut) => {
  expect(cutMessage(text, length)).toBe(cut);
});

it('turns what follows an "@" into a chip, which no digit can join', () => {
  const input = document.body.appendChild(document.createElement('div'));
  insertText(caretIn(input), 'mail@sp');
  expect(checkForMentionTrigger(input)).toBeNull();
  input.replaceChildren();
  insertText(caretIn(input), 'hello @Sp');
  const trigger = checkForMentionTrigger(input);
  expect(trigger?.query).toBe('sp');
  if (trigger) insertMention(trigger.range, { id: 10, name: 'Spain', color: 'red' });
  expect(serializeInput(input)).toBe('hello @10 ');

  input.querySelector('.mention-tag')?.after('8 tanks');
  expect(serializeInput(input)).toBe('hello @10 8 tanks ');
});

it.each([
  [0x800000, '#cd0000'],
  ['#800000', '#cd0000'],
  ['teal', 'teal'],
  [null, ''],
])('writes the name of a speaker whose colour is %s in "%s"', (usernameColor, shown) => {
  const message = { type: 'player', text: '', username: 'Ann', usernameColor } as const;
  const line = mount(ChatLine, { ...inApp(), props: { message, parts: [] } });
  expect(line.get('span').element.style.color).toBe(shown);
});
