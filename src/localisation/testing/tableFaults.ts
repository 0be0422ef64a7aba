// What a translation must keep of the English text. Each rule is a name and what it finds wrong.

import { contentLimits } from '@/simulation/content/contentLimits';
import type { LanguageId } from '../languageList';
import english from '../texts/en.json';

type Texts = Readonly<Record<string, string | undefined>>;

/** What is known of a language beside its table. */
export interface Agreements {
  /** Texts that the rest of the table follows, and that are not to be reworded. */
  settled: Texts;
  /** Names, signs and shared words. Any other text that equals the English one was forgotten. */
  sameAsEnglish: readonly string[];
}

/**
 * What each rule is given: source is the English text, text the translated one, and table the
 * whole translation, for rules that compare a text with other keys.
 */
interface Translation {
  id: LanguageId;
  key: string;
  source: string;
  text: string;
  table: Texts;
}

const ENGLISH: Texts = english;

/**
 * Matches a hint only at the very end of a text, and captures the name between the brackets.
 */
const KEY_HINT = / \[([^\]]+)\]$/;
/**
 * A language that is not listed for a key keeps the English name, so Polish still says "Del".
 */
const KEY_NAMES: Record<string, Partial<Record<LanguageId, string>>> = {
  Del: { es: 'Supr', de: 'Entf', fr: 'Suppr' },
  Space: {
    es: 'Espacio',
    de: 'Leertaste',
    fr: 'Espace',
    pl: 'Spacja',
    pt: 'Espaço',
    tr: 'Boşluk',
    lt: 'Tarpas',
    uk: 'Пробіл',
    zh: '空格',
  },
};
const BUTTONS_IN_BRACKETS = ['touchSelectButton', 'armyReservesLabel', 'armyNewButton', 'armyAssignButton'];
const QUOTED_LABELS = ['diplomacyDeclareWar', 'touchControlsDragToSelect', 'touchSelectButtonPositionLabel'];
const UNTRANSLATED = [
  '/votekick @',
  'main.js',
  'mod.json',
  'workshopId',
  'war_declared',
  'war_started',
  'Steam',
  'Discord',
  'Kestrova',
  '📰',
];

/**
 * Joins the matches in the order of the text, so a changed order counts as a difference.
 */
const allOf = (pattern: RegExp, text: string) => (text.match(pattern) ?? []).join('|');
/**
 * Sorting lets a translation move its placeholders: "{1} {0}" and "{0} {1}" both give "{0}|{1}". A
 * lost or doubled one still shows.
 */
const sortedOf = (pattern: RegExp, text: string) => (text.match(pattern) ?? []).sort().join('|');

const isCardMessage = ({ key, source }: Translation) => source.startsWith(' ') && !key.startsWith('scenarioEditor');
const isNewsOfTwo = ({ key, source }: Translation) => key.startsWith('news') && source.endsWith(' ');
const isCallToArms = ({ source }: Translation) => source.startsWith(' ') && source.endsWith(' ');

/**
 * A leading blank must be kept or absent just as in English, with exceptions. Turkish card
 * messages begin with a comma, Japanese ones drop the blank, and Chinese drops it everywhere but
 * in card messages.
 */
function beginsRightly(translation: Translation): boolean {
  const { id, source, text } = translation;
  if (id === 'tr' && isCardMessage(translation)) return text.startsWith(', ');
  const joinsWithoutBlank = id === 'zh' ? !isCardMessage(translation) : id === 'ja' && isCardMessage(translation);
  return text.startsWith(' ') === (source.startsWith(' ') && !joinsWithoutBlank);
}

/**
 * The special endings come first, as they replace the blank rule: a colon in Chinese, a colon and
 * a blank in Turkish news. A Chinese call to arms falls through and keeps its blank.
 */
function endsRightly(translation: Translation): boolean {
  const { id, source, text } = translation;
  if (id === 'zh' && source.endsWith(' ') && !isCallToArms(translation)) return text.endsWith(':');
  if (id === 'tr' && isNewsOfTwo(translation)) return text.endsWith(': ');
  return text.endsWith(' ') === (source.endsWith(' ') && !(id === 'ja' && isNewsOfTwo(translation)));
}

function keepsPlaceholders(translation: Translation): boolean {
  const { id, key, source, text } = translation;
  // Templates may choose either form, so one of the two is enough whatever the English text uses.
  if (key.startsWith('template_')) return /\{(NAME|ADJ)\}/.test(text);
  const expected = id === 'ja' && isNewsOfTwo(translation) ? '{0}' : sortedOf(/\{[^}]*\}/g, source);
  return sortedOf(/\{[^}]*\}/g, text) === expected;
}

/**
 * A source without a hint passes at once. Otherwise "[Del]" must become "[Entf]" in German.
 */
function keepsKeyHint({ id, source, text }: Translation): boolean {
  const name = KEY_HINT.exec(source)?.[1];
  return !name || KEY_HINT.exec(text)?.[1] === (KEY_NAMES[name]?.[id] ?? name);
}

/**
 * If an English tutorial text quotes a label, the translation must contain the label from its own
 * table, so rewording a button also means rewording the tutorial. Case is ignored by the rules of
 * the language, which matters for the Turkish i.
 */
function namesButtonsAsLabelled({ id, key, source, text, table }: Translation): boolean {
  if (!key.startsWith('tutorial_')) return true;
  const lower = (words: string) => words.toLocaleLowerCase(id);
  const keeps = (label: string, before = '', after = '') =>
    !source.includes(before + ENGLISH[label] + after) || lower(text).includes(lower(before + table[label] + after));
  return BUTTONS_IN_BRACKETS.every((label) => keeps(label, '[', ']')) && QUOTED_LABELS.every((label) => keeps(label));
}

/**
 * An event key that ends in neither "_desc" nor "_title" is measured as a choice.
 */
function fitsEvent({ key, text }: Translation): boolean {
  if (!key.startsWith('event_')) return true;
  if (key.endsWith('_desc')) return text.length <= contentLimits.EVENT_DESCRIPTION_MAX;
  return text.length <= (key.endsWith('_title') ? contentLimits.EVENT_TITLE_MAX : contentLimits.EVENT_CHOICE_TEXT_MAX);
}

/**
 * Each function returns true when the rule is kept, and its name here is what the fault line
 * prints.
 */
const RULES: Record<string, (translation: Translation) => boolean> = {
  'placeholders and icons': keepsPlaceholders,
  'line breaks': ({ source, text }) => allOf(/\n+(- )?/g, text) === allOf(/\n+(- )?/g, source),
  'how it begins': beginsRightly,
  'how it ends': endsRightly,
  'leading sign': ({ source, text }) => text.startsWith(allOf(/^[+-]/, source)),
  'key hint': keepsKeyHint,
  'buttons that the tutorial names': namesButtonsAsLabelled,
  "the events' limits": fitsEvent,
  'words that stay': ({ source, text }) => UNTRANSLATED.every((word) => !source.includes(word) || text.includes(word)),
  'wording for touch': ({ key, text, table }) => !key.endsWith('Touch') || text !== table[key.replace(/Touch$/, '')],
};

/** A line for every fault, naming the key and the rule. */
export function findTableFaults(id: LanguageId, table: Texts, { settled, sameAsEnglish }: Agreements): string[] {
  const unknown = Object.keys(table).filter((key) => !(key in english));
  const faults = Object.entries(english).flatMap(([key, source]) => {
    const text = table[key];
    // A missing text gets one line and skips the rules, which need a string to work on.
    if (!text || text === key) return `${key}: missing`;
    const broken = Object.keys(RULES).filter((rule) => !RULES[rule]?.({ id, key, source, text, table }));
    // Without a settled text the translation is compared with itself, so nothing is reported.
    if (text !== (settled[key] ?? text)) broken.push('settled text');
    // Faulty both ways: a text that equals the English but is not listed, and a listed one that
    // has since been translated.
    if ((text === source) !== sameAsEnglish.includes(key)) broken.push('list of the texts that equal the English');
    return broken.map((rule) => `${key}: ${rule}`);
  });
  return [...unknown.map((key) => `${key}: unknown`), ...faults];
}
