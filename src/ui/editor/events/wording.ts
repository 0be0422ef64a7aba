// Words and choices that conditions and effects share.
import { ideologyName } from '@/app/formatting/names';
import { store } from '@/app/store/store';
import { fillText } from '@/localisation/placeholders';
import type { TextKey } from '@/localisation/StringTable';
import { ideologies } from '@/simulation/kinds';
import type { GameSelectOption } from '../../widgets/controls/GameSelect.vue';

/**
 * The string table is read on each call, so a text kept in a constant does not follow a later
 * change of the table.
 */
export const say = (key: TextKey, ...values: (string | number)[]) =>
  fillText(store.state.localizedStrings[key], ...values);

/**
 * An empty or missing name falls back to the text for an unknown country.
 */
export const ideologyLabel = (ideology: number | undefined) =>
  ideologyName(ideology) || say('scenarioEditorUnknownCountry');

export function ideologyOptions(): GameSelectOption[] {
  return Object.values(ideologies).map((value) => ({ value, label: ideologyLabel(value) }));
}
