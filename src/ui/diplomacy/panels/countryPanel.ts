import { defineComponent, type PropType } from 'vue';
import type { FullCountryUiData } from '@/app/snapshots/CountryUiData';
import { gameConfig } from '@/simulation/config/gameConfig';
import { builtText } from '../../hud/formats';

/** A panel that acts towards the country in the diplomacy window. Its `country` is renewed as ticks pass. */
export const countryPanel = defineComponent({
  props: { country: { type: Object as PropType<FullCountryUiData>, required: true } },
  emits: ['close'],
});

export function casusBelliName(index: number): string {
  const row = gameConfig.casusBelliTypes[index];
  return row ? (builtText(`casusBelli_${row.type}`) ?? row.name) : `Unknown (${index})`;
}
