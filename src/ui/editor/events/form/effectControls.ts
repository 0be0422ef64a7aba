/*
 * Supplies an effect's row with option lists and with setters that keep its numbers in bounds. The
 * setters write straight into the effect passed as a prop, so the owner's record changes without
 * an event being emitted. The highest level is computed from the effect's building type, and both
 * the level and the building type setters rely on it.
 */
import { defineComponent, type PropType } from 'vue';
import { clamp } from '@/app/clamp';
import { buildItemName, findCasusBelliName } from '@/app/formatting/names';
import { getChangeableResourceNames, getResourceLabel } from '@/rules/events/changeableResources';
import { gameConfig } from '@/simulation/config/gameConfig';
import { contentLimits } from '@/simulation/content/contentLimits';
import { findBuildingItem, getBuildingItems, getMaxLevel } from '@/simulation/provinces/buildings';
import type { GameSelectOption } from '../../../widgets/controls/GameSelect.vue';
import type { EditorEffect } from '../EditorEvent';
import { ideologyOptions } from '../wording';

/**
 * Rounds first and clamps afterwards, so 0 gives 1 and 2.6 gives 3 when the most is 3. An empty
 * box arrives as undefined and counts as 1.
 */
const countUpTo = (most: number, typed = 1) => clamp(Math.round(typed), 1, most);

/** What the choosers of an effect's row offer, and the bounds of its number boxes. */
export const effectControls = defineComponent({
  props: {
    effect: { type: Object as PropType<EditorEffect>, required: true },
  },
  computed: {
    scenarioLimits: () => contentLimits,
    ideologyOptions,
    casusBelliOptions(): GameSelectOption[] {
      // The value is the position in the full list, taken before unbuildable types are skipped, so
      // it still points at the right type when stored as casusBelliIndex.
      return gameConfig.casusBelliTypes.flatMap(({ cannotBuild, name }, value) =>
        cannotBuild ? [] : { value, label: findCasusBelliName(value) ?? name },
      );
    },
    /** Goods are not offered, but an effect that has them shows them. */
    resourceOptions(): GameSelectOption[] {
      const names = [...getChangeableResourceNames(), ...(this.effect.resource === 'goods' ? ['goods'] : [])];
      return names.map((value) => ({ value, label: getResourceLabel(this.$strings, value) }));
    },
    buildingOptions(): GameSelectOption[] {
      return getBuildingItems().map((item) => ({ value: item.value, label: buildItemName(item) }));
    },
    maxLevel(): number {
      const item = findBuildingItem(this.effect.buildingType);
      return item ? getMaxLevel(item) : 1;
    },
  },
  methods: {
    // The box holds percent and the effect a fraction: 12.5 becomes 0.125, 150 becomes 1 and an
    // empty box 0.
    setPercent(typed = 0) {
      this.effect.amount = clamp(typed, 0, 100) / 100;
    },
    setLevel(typed: number | undefined) {
      this.effect.level = countUpTo(this.maxLevel, typed);
    },
    setBuildingType(buildingType: string) {
      // The type must be set before the level, because maxLevel is computed from it. A level of 15
      // drops to 3 when the new building allows 3.
      this.effect.buildingType = buildingType;
      this.setLevel(this.effect.level);
    },
    setUnitCount(typed: number | undefined) {
      this.effect.unitCount = countUpTo(contentLimits.EVENT_ADD_UNITS_MAX, typed);
    },
  },
});
