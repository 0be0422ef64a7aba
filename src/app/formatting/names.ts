// What the things of the rules are called in the current language.

import { findTextOrDefault, type KeyWithDefault } from '@/localisation/englishDefaults';
import { fillText } from '@/localisation/placeholders';
import { gameConfig } from '@/simulation/config/gameConfig';
import { ideologies } from '@/simulation/kinds';
import { store } from '../store/store';
import { numFormat } from './numFormat';

/** The text of a key that is put together at run time. */
export const builtText = (key: string) => findTextOrDefault(store.state.localizedStrings, key);

export const textOrDefault = (key: KeyWithDefault) => builtText(key) ?? '';

export function buildItemName(item: { value: string; name: string }): string {
  return builtText(`buildItem_${item.value}`) ?? item.name;
}

export function ideologyName(ideology: number | undefined): string {
  const key = Object.entries(ideologies).find(([, id]) => id === ideology)?.[0];
  return builtText(`ideology${key}`) ?? '';
}

/** A province without a name goes by its number. */
export function provinceLabel(provinceId: number | undefined): string {
  if (provinceId === undefined) return '';
  return store.state.provinceCityLabels[provinceId]?.name || `#${provinceId}`;
}

export const PROVINCE_SEPARATOR = ', ';

/** The names of the first of `count` provinces, and how many more there are. */
export function listProvinceNames(names: readonly string[], count: number): string {
  const unnamedCount = count - names.length;
  const more = fillText(store.state.localizedStrings.transferProvincesMoreProvinces, numFormat(unnamedCount));
  return (unnamedCount > 0 ? [...names, more] : names).join(PROVINCE_SEPARATOR);
}

/** Nothing when the rules have no war justification of that index. */
export function findCasusBelliName(index: number): string | undefined {
  const row = gameConfig.casusBelliTypes[index];
  return row && (builtText(`casusBelli_${row.type}`) ?? row.name);
}
