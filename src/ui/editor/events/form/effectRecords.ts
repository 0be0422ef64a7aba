// An effect while it is being written.
import { provinceLabel } from '@/app/formatting/names';
import { DEFAULT_SUPPORT_PERCENT } from '@/rules/events/domesticEffects';
import type { EffectField } from '@/rules/events/effects';
import { createFlagData } from '@/simulation/countries/FlagData';
import { ideologies } from '@/simulation/kinds';
import { findCountry, type SelectableCountry } from '../../selectableCountries';
import type { EditorEffect } from '../EditorEvent';
import { effectFields, findEffectType } from '../effectTypes';

export type EffectCountryField = 'countryId' | 'targetCountryId' | 'rebelCountryId';

const DEFAULT_FLAG_COLOR = 0xcb001e;

/** What a field holds in a new effect, and whether the effect is incomplete while the field is blank. */
const FIELDS: { [Field in EffectField]: { initial?: () => EditorEffect[Field]; isRequired?: true } } = {
  countryId: { isRequired: true },
  targetCountryId: { isRequired: true },
  rebelCountryId: { isRequired: true },
  provinceId: {},
  provinceIds: { initial: () => [], isRequired: true },
  casusBelliIndex: { initial: () => 0 },
  variableName: { initial: () => '', isRequired: true },
  value: { initial: () => '' },
  eventName: { initial: () => '', isRequired: true },
  amount: { initial: () => 0 },
  resource: { initial: () => 'money', isRequired: true },
  ideology: { initial: () => ideologies.Democratic, isRequired: true },
  supportPercentage: { initial: () => DEFAULT_SUPPORT_PERCENT },
  displayName: { initial: () => '', isRequired: true },
  flagData: { initial: () => createFlagData({ firstColor: DEFAULT_FLAG_COLOR }) },
  buildingType: { initial: () => 'suppliesFactory', isRequired: true },
  level: { initial: () => 1 },
  unitCount: { initial: () => 1 },
};

/**
 * The initial values are functions, so each effect gets its own list and flag. Fields without one,
 * such as the countries, stay absent and are therefore blank. The defaults of the type are spread
 * last and win over the general initial values.
 */
export function newEffect(type = 'addCasusBelli'): EditorEffect {
  const fields = effectFields(type).map((field) => [field, FIELDS[field].initial?.()]);
  const filled = Object.fromEntries(fields.filter(([, value]) => value !== undefined));
  return { type, ...filled, ...findEffectType(type)?.defaults };
}

/** A copy with the names of its provinces. What the stored effect lacks stays absent. */
export function loadEffect(stored: EditorEffect): EditorEffect {
  // The copy is shallow: the province list and the flag are still those of the stored effect. Code
  // that edits them must replace them whole, as updateProvinceSelection and applyEditedFlag do,
  // and not change them in place.
  const effect = { ...stored };
  if (stored.provinceIds) effect.provinceNames = stored.provinceIds.map(provinceLabel);
  if (stored.provinceId !== undefined) effect.provinceName = provinceLabel(stored.provinceId);
  return effect;
}

/**
 * Text of spaces alone is blank, and so is an empty list. The number 0 is not, so a country or
 * amount of 0 counts as given.
 */
function isBlank(value: EditorEffect[EffectField]): boolean {
  if (typeof value === 'string') return value.trim() === '';
  return Array.isArray(value) ? value.length === 0 : value === undefined;
}

/**
 * Only the required fields of the effect's own type are judged. Gaining provinces with an empty
 * list is incomplete, while a missing amount does not hold an effect back.
 */
export function isEffectComplete(effect: EditorEffect): boolean {
  return !effectFields(effect.type).some((field) => FIELDS[field].isRequired && isBlank(effect[field]));
}

/** A new government or rebels begin with the flag of their country. */
export function setEffectCountry(
  effect: EditorEffect,
  field: EffectCountryField,
  countryId: number,
  countries: readonly SelectableCountry[],
): void {
  // The country is written for any of the three fields, but only countryId, on a type that has a
  // flag, goes on to the flag below.
  effect[field] = countryId;
  if (field !== 'countryId' || !effectFields(effect.type).includes('flagData')) return;
  const flag = findCountry(countries, countryId)?.flagData;
  // A copy keeps later changes away from the country's own flag. When the country has no flag, the
  // effect keeps the one it had.
  if (flag) effect.flagData = { ...flag };
}
