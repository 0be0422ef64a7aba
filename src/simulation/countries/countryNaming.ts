// A country's name in the player's language. The world stores keys and a template index; each client makes the text.

import { type Ideology, ideologies } from '../kinds';
import { detMat } from '../maths/detMat';

/** A language's texts by key. */
export type NameTable = Readonly<Record<string, string | undefined>>;

/** Whatever has a country's names: a country, a formable nation, or a snapshot of either. */
export interface NamedCountry {
  name: string;
  nameKey?: string | null;
  nameOverrideKey?: string | null;
  baseName?: string | null;
  adjName?: string | null;
  nameTemplateIndex?: number | null;
  /** Named after the country that it rose against, so that the two can be told apart. */
  isRebel?: boolean;
  ideology?: number | null;
}

export const IDEOLOGY_SUFFIX: Readonly<Record<Ideology, string> & Record<number, string>> = {
  [ideologies.Democratic]: 'democratic',
  [ideologies.Authoritarian]: 'authoritarian',
  [ideologies.Communist]: 'communist',
  [ideologies.Fascist]: 'fascist',
};

export const IDEOLOGY_TEMPLATES: Readonly<Record<number, readonly string[]>> = {
  [ideologies.Authoritarian]: ['base_name', 'state', 'empire'],
  [ideologies.Communist]: ['peoples_republic', 'socialist_republic', 'workers_state'],
  [ideologies.Fascist]: ['base_name', 'greater', 'nationalist', 'order'],
};

/** Draws only for an ideology that has templates. */
export function selectTemplateIndex(ideology: number, random: () => number): number | null {
  const templates = IDEOLOGY_TEMPLATES[ideology];
  return templates ? detMat.floor(random() * templates.length) : null;
}

/** The name of a nation under an ideology, such as "People's Republic of France"; null without a base name. */
export function generateCountryName(
  nameKey: string | null | undefined,
  ideology: number,
  random: (() => number) | null | undefined,
  strings: NameTable,
  baseName?: string | null,
  adjName?: string | null,
  templateIndex?: number | null,
): string | null {
  const ideologyName = countryText(strings, nameKey, IDEOLOGY_SUFFIX[ideology]);
  if (ideologyName) return ideologyName;
  const name = baseName || countryText(strings, nameKey, 'name');
  if (!name) return null;
  const templates = IDEOLOGY_TEMPLATES[ideology];
  if (!templates) return name;

  const adjective = adjName || countryText(strings, nameKey, 'adj') || name;
  const index = templateIndex ?? (random && selectTemplateIndex(ideology, random)) ?? 0;
  return fillTemplate(strings, templates[index], name, adjective);
}

function fillTemplate(strings: NameTable, template: string | undefined, name: string, adjective: string): string {
  // Replaced through functions, or a "$&" in a player's name would be read as a pattern.
  const text = textOf(strings, `template_${template}`);
  return text?.replace('{NAME}', () => name).replace('{ADJ}', () => adjective) ?? name;
}

export function getLocalizedCountryName(country: NamedCountry | null | undefined, strings: NameTable): string {
  if (!country) return '';
  const { nameKey, nameOverrideKey, nameTemplateIndex } = country;
  if (country.isRebel) return nameRebels(country, strings);
  if (!nameKey) return country.name;
  const ideology = country.ideology ?? 0;
  const baseName = countryText(strings, nameKey, 'name');
  const ideologyName = countryText(strings, nameKey, IDEOLOGY_SUFFIX[ideology]);
  if (nameTemplateIndex == null) {
    return (nameOverrideKey && textOf(strings, nameOverrideKey)) || (ideologyName ?? baseName ?? country.name);
  }
  const adjective = countryText(strings, nameKey, 'adj') ?? country.adjName;
  return (
    ideologyName ??
    generateCountryName(null, ideology, null, strings, baseName ?? country.baseName, adjective, nameTemplateIndex) ??
    country.name
  );
}

/** By the template of their ideology, with or without a key; never by a name that their opponent bears. */
function nameRebels(country: NamedCountry, strings: NameTable): string {
  const { nameKey, ideology, nameTemplateIndex } = country;
  const plainName = countryText(strings, nameKey, 'name') ?? (country.baseName || country.name);
  const adjective = countryText(strings, nameKey, 'adj') ?? (country.adjName || plainName);
  const name = generateCountryName(nameKey, ideology ?? 0, null, strings, plainName, adjective, nameTemplateIndex);
  // A country without a key keeps its name under every ideology, so that may be any template's.
  const isTaken = name === plainName || (!nameKey && name === country.name);
  return name && !isTaken ? name : fillTemplate(strings, 'rebels', plainName, adjective);
}

export function getLocalizedCountryBaseName(
  country: NamedCountry | null | undefined,
  strings?: NameTable | null,
): string | null {
  if (!country) return null;
  return country.baseName || (strings && countryText(strings, country.nameKey, 'name')) || country.name || null;
}

export function getLocalizedCountryAdjName(
  country: NamedCountry | null | undefined,
  strings?: NameTable | null,
): string | null {
  if (!country) return null;
  return country.adjName || (strings && countryText(strings, country.nameKey, 'adj')) || null;
}

function countryText(strings: NameTable, nameKey: string | null | undefined, suffix: string | undefined) {
  return nameKey && suffix ? textOf(strings, `country_${nameKey}_${suffix}`) : undefined;
}

/** An entry that is empty or only repeats its key is no text; nor is "constructor", should a scenario ask for it. */
function textOf(strings: NameTable, key: string): string | undefined {
  const text = strings[key];
  return typeof text === 'string' && text !== '' && text !== key ? text : undefined;
}
