/*
 * Keeps the build menu's units and buildings in step with the store and mixes in the economy
 * lists, so that one component answers for all prices and tooltips. New buildable items, another
 * locale or a tech unlock rebuild the lists. A cost event merely books one refresh for the next
 * frame, which updates the economy entries and sends the hovered item to the tooltip again.
 */
import { defineComponent } from 'vue';
import { listenOnBus } from '@/app/components/componentHooks';
import { buildItemName, textOrDefault } from '@/app/formatting/names';
import { mapModes } from '@/app/mapModes';
import type { BuildMenuItem, EconomyActionItem } from '@/app/snapshots/buildMenu';
import { playEffect } from '@/app/sound/sound';
import type { BuildableItem } from '@/simulation/config/buildableItems';
import { canAffordItem } from './buildCosts';
import { economyTab } from './economyTab';

type ListedItem = BuildMenuItem | EconomyActionItem;

interface ItemListsState {
  units: BuildMenuItem[];
  buildings: BuildMenuItem[];
  /** The item whose tooltip the menu has asked for and not hidden yet. */
  showingTooltipItem: ListedItem | null;
  costRefreshFrame: number;
}

/** The build menu's units and buildings, and the prices and tooltips of all that it lists. */
export const itemLists = defineComponent({
  mixins: [economyTab],
  data: (): ItemListsState => ({ units: [], buildings: [], showingTooltipItem: null, costRefreshFrame: 0 }),
  created() {
    const rebuild = () => this.updateBuildableItems(this.$store.state.buildableItems);
    // The getter returns a new array on each run, so Vue sees a change whenever either source
    // changes. The locale is watched because the names are resolved while rebuilding; `immediate`
    // does the first fill.
    this.$watch(() => [this.$store.state.buildableItems, this.$store.state.locale], rebuild, { immediate: true });
    listenOnBus({ 'force-update-tech-unlocks': rebuild, 'force-update-building-cost': this.requestCostRefresh });
  },
  beforeUnmount() {
    // A frame still pending would otherwise run `refreshCosts` on an unmounted component.
    cancelAnimationFrame(this.costRefreshFrame);
  },
  methods: {
    canAffordItem,
    updateBuildableItems(rows: readonly BuildableItem[]) {
      // Only an explicit `false` hides a row; one without `isTechUnlocked` is listed.
      const listOf = (type: BuildableItem['type']): BuildMenuItem[] =>
        rows
          .filter((row) => row.type === type && row.isTechUnlocked !== false)
          .map((row) => ({ ...row, name: buildItemName(row) }));
      this.units = listOf('unit');
      this.buildings = [
        ...listOf('building'),
        { type: 'demolish', value: 'demolish', name: textOrDefault('demolishBuildings') },
      ];
      this.updateEconomicItems();
    },
    /** Many ticks may fall into one frame. */
    requestCostRefresh() {
      // 0 means that no frame is pending. Any other handle stops `||=` from booking a second one.
      this.costRefreshFrame ||= requestAnimationFrame(this.refreshCosts);
    },
    refreshCosts() {
      // Without this reset no later request would ever book a frame.
      this.costRefreshFrame = 0;
      const listed = [...this.units, ...this.buildings, ...Object.values(this.updateEconomicItems()).flat()];
      // Matched by `value`, because a rebuild replaces the unit and building records.
      const hovered = listed.find((item) => item.value === this.showingTooltipItem?.value);
      if (hovered) this.$globalEvents.$emit('update-build-tooltip', hovered);
    },
    selectBuildItem(item: BuildMenuItem, playsSound = true) {
      if (playsSound) playEffect('clickButton');
      this.$store.commit('selectedBuildItemValue', item.value);
      // A diplomacy window opened beside the menu has taken the map.
      this.$store.commit('mapMode', mapModes.UNIT_BUILD);
    },
    onItemMouseEnter({ currentTarget }: MouseEvent, item: ListedItem) {
      if (!(currentTarget instanceof Element)) return;
      this.showingTooltipItem = item;
      this.$globalEvents.$emit('show-build-tooltip', { item, buttonElement: currentTarget });
    },
    onItemMouseLeave() {
      this.showingTooltipItem = null;
      this.$globalEvents.$emit('hide-build-tooltip');
    },
  },
});
