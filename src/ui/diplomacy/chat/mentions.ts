// Mentions of countries in the chat: how they are suggested, and how a line that holds them is shown and cut.
import type { ChatCountryEntry } from '@/app/snapshots/players';
import { MENTION, mentionIds } from '@/server/protocol/mentions';
import { numberToHexString } from '@/simulation/maths/colorUtils';

const maxAtSuggestionCount = 6;

export interface Mention {
  id: number;
  name: string;
  color: string;
}

/** A group has an icon, a country its entry. */
export type MentionSuggestion = Mention & { icon?: string; country?: ChatCountryEntry };

export type ChatMessagePart = { type: 'text'; text: string } | ({ type: 'mention' } & Mention);

const GROUPS: MentionSuggestion[] = [
  { id: mentionIds.ALLIES, name: 'allies', color: 'rgba(69, 120, 184, 1)', icon: '🤝' },
  { id: mentionIds.ENEMIES, name: 'enemies', color: 'rgba(186, 68, 68, 1)', icon: '⚔' },
];

export function mentionOf({ id, name, aiName, landColor }: ChatCountryEntry): Mention {
  return { id, name: name || aiName || '', color: numberToHexString(landColor) };
}

/** "Kingdom of Italy" is both "koi" and "ki". */
function getNameInitials(name: string): string[] {
  const letters = name.split(/[\s-]+/).flatMap((word) => word[0] ?? []);
  if (letters.length < 2) return [];
  const capitals = letters.filter((letter) => letter === letter.toUpperCase());
  return [letters.join(''), capitals.join('')];
}

/** Lower is better; -1 is no match. */
function getMentionMatchRank({ name, aiName, playerName }: ChatCountryEntry, query: string): number {
  const names = [name, aiName ?? ''];
  return [names, names.flatMap(getNameInitials), [playerName ?? '']].findIndex((texts) =>
    texts.some((text) => text.toLowerCase().startsWith(query)),
  );
}

/** Only countries that a player leads can hear anything. The query is in lower case. */
export function suggestMentions(query: string, countries: ChatCountryEntry[]): MentionSuggestion[] {
  const matches = countries
    .map((country) => ({ country, matchRank: country.playerName ? getMentionMatchRank(country, query) : -1 }))
    .filter(({ matchRank }) => matchRank >= 0)
    .sort((a, b) => a.matchRank - b.matchRank)
    .map(({ country }) => ({ ...mentionOf(country), country }));
  return [...GROUPS.filter(({ name }) => name.startsWith(query)), ...matches].slice(0, maxAtSuggestionCount);
}

/** Plain text at the even places, and the digits of a mention between them. */
const splitAtMentions = (text: string) => text.split(MENTION);

/** A number that names nobody stays plain text. */
export function parseMessageParts(text: string, countries: ChatCountryEntry[]): ChatMessagePart[] {
  return splitAtMentions(text).map((piece, index) => {
    if (index % 2 === 0) return { type: 'text', text: piece };
    const country = countries.find(({ id }) => id === Number(piece));
    const mention = GROUPS.find(({ id }) => id === Number(piece)) ?? (country && mentionOf(country));
    return mention ? { type: 'mention', ...mention } : { type: 'text', text: `@${piece}` };
  });
}

/** Shortens the words and spares the mentions: half of one would be another country, and none would be everybody. */
export function cutMessage(text: string, maxLength: number): string {
  const pieces = splitAtMentions(text).map((piece, index) => (index % 2 === 0 ? piece : `@${piece}`));
  const excess = () => pieces.join('').length - maxLength;
  for (let index = pieces.length - 1; index >= 0 && excess() > 0; index -= 2) {
    pieces[index] = pieces[index]?.slice(0, -excess()) ?? '';
  }
  while (excess() > 0) pieces.pop();
  return pieces.join('');
}
