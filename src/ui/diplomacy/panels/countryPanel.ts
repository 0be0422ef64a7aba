import { defineComponent, type PropType } from 'vue';
import { findCasusBelliName } from '@/app/formatting/names';
import type { FullCountryUiData } from '@/app/snapshots/CountryUiData';

/** A panel that acts towards the country in the diplomacy window. Its `country` is renewed as ticks pass. */
export const countryPanel = defineComponent({
  props: { country: { type: Object as PropType<FullCountryUiData>, required: true } },
  emits: ['close'],
});

export function casusBelliName(index: number): string {
  return findCasusBelliName(index) ?? `Unknown (${index})`;
}
