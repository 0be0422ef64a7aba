/*
 * Turns a technology into what a card shows of it: a category, a name and a list of effect lines.
 * `formatEffects` goes through the technology's effects and picks the shape of each line by the
 * type of its value: a string unlocks an item, an object gives factors by target, a number stands
 * alone. Wording is looked up by key and falls back to a title made from the key itself, so an
 * effect without a text still gets a readable line.
 */
import { buildItemIconUrl } from '@/app/assets/iconUrls';
import { formatChange } from '@/app/formatting/formats';
import { buildItemName, builtText } from '@/app/formatting/names';
import { numFormat } from '@/app/formatting/numFormat';
import { gameConfig } from '@/simulation/config/gameConfig';
import type { FactorsByItem, Technology } from '@/simulation/countries/Technology';
import { capitalizeFirstLetter } from '@/simulation/foundations/values';

export type TechEffectLine =
  | { type: 'unlockUnit'; icons: string[]; text: string }
  | { type: 'modifier' | 'simple'; icons: string[]; text: string; highlightedNumber: string; isNegative: boolean };

const LESS_IS_BETTER = new Set(['cost', 'buildTime', 'navalInvasionDamageMultiplier']);

/** Each category's ids end below the figure. */
const CATEGORY_RANGES: [endId: number, category: string][] = [
  [100, 'default'],
  [600, 'land'],
  [700, 'air'],
  [800, 'naval'],
  [900, 'building'],
  [1100, 'science'],
  [1200, 'byEffects'],
];

export function getTechCategory(tech: Technology & { category?: string }): string {
  // The first row whose end is above the id wins, so the rows must stay in ascending order: 99
  // gives default, 100 gives land, and 1200 or more falls through to default.
  const category = tech.category ?? CATEGORY_RANGES.find(([endId]) => tech.id < endId)?.[1] ?? 'default';
  if (category !== 'byEffects') return category;
  const kinds = Object.keys(tech.effects).join(' ');
  // Naval is tested before air, so a technology with both kinds of effect counts as naval.
  if (/water|naval/.test(kinds)) return 'naval';
  return /air|strat/.test(kinds) ? 'air' : 'land';
}

export function getLocalizedTechName({ nameKey, numeral }: Technology): string {
  const name = builtText(`techName_${nameKey}`) ?? formatToTitleCase(nameKey);
  return numeral ? `${name} ${numeral}` : name;
}

function formatToTitleCase(camelCase: string): string {
  // The second pass splits a run of capitals from the word after it: "AAGun" becomes "AA Gun",
  // which the first pass leaves whole.
  return capitalizeFirstLetter(camelCase.replace(/([a-z])([A-Z])/g, '$1 $2').replace(/([A-Z])([A-Z][a-z])/g, '$1 $2'));
}

function factorLine(kind: string, factor: number) {
  return {
    text: builtText(`techEffect_${kind}`) ?? formatToTitleCase(kind),
    highlightedNumber: formatChange(factor - 1),
    isNegative: factor < 1 !== LESS_IS_BETTER.has(kind),
  };
}

/** Targets with the same factor share a line, and those with the same picture an icon. */
function modifierLines(kind: string, factors: FactorsByItem): TechEffectLine[] {
  return [...new Set(Object.values(factors))].map((factor) => {
    // With factors of 1.1, 1.1 and 1.2 there are two lines, the first for two targets.
    const targets = Object.keys(factors).filter((target) => factors[target] === factor);
    return { type: 'modifier', icons: [...new Set(targets.map(buildItemIconUrl))], ...factorLine(kind, factor) };
  });
}

function unlockLines(value: string): TechEffectLine[] {
  const item = gameConfig.buildableItems.find((row) => row.value === value);
  // An item missing from the config gives an empty list, which `flatMap` drops.
  return item ? [{ type: 'unlockUnit', icons: [buildItemIconUrl(value)], text: buildItemName(item) }] : [];
}

export function formatEffects(tech: Technology): TechEffectLine[] {
  const effects: [string, string | number | FactorsByItem][] = Object.entries(tech.effects);
  return effects.flatMap(([kind, value]): TechEffectLine[] => {
    if (typeof value === 'string') return unlockLines(value);
    if (typeof value === 'object') return modifierLines(kind, value);
    // Spread last, this replaces the percentage-style number of `factorLine`; when the flag is
    // unset the spread adds nothing.
    const count = tech.numberFormatRaw && { highlightedNumber: `+${numFormat(value)}` };
    return [{ type: 'simple', icons: [], ...factorLine(kind, value), ...count }];
  });
}
