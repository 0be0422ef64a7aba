/*
 * Turns choices made in the buildings list into bus events, and holds what that list shows.
 * Opening the tab requests the provinces, whose answer arrives as a separate event, and starts
 * placing the first building type. From then on either a type is selected or delete mode is on,
 * never both. Leaving the tab or unmounting ends whichever is active.
 */
import { defineComponent, markRaw } from 'vue';
import { listenOnBus } from '@/app/components/componentHooks';
import { buildItemName } from '@/app/formatting/names';
import type { ProvinceBuildings } from '@/app/snapshots/editor';
import { playEffect } from '@/app/sound/sound';
import { getBuildingItems } from '@/simulation/provinces/buildings';
import { editorState, type RightTab } from '../editorState';
import { localizedCountryName } from '../selectableCountries';
import { sortedByText } from '../sortedByText';

export interface BuildingType {
  value: string;
  name: string;
}

interface BuildingsTabState {
  /** A copy to show: the buildings are the map's. */
  provincesWithBuildings: ProvinceBuildings[];
  selectedBuildingType: string | null;
  buildDeleteMode: boolean;
}

/** Clicks on the map place or remove buildings for as long as their list is open. */
export const buildingsTab = defineComponent({
  mixins: [editorState],
  data: (): BuildingsTabState => ({ provincesWithBuildings: [], selectedBuildingType: null, buildDeleteMode: false }),
  computed: {
    buildingTypes: (): BuildingType[] =>
      getBuildingItems().map((item) => ({ value: item.value, name: buildItemName(item) })),
  },
  watch: {
    rightPanelTab: {
      flush: 'sync',
      // Being synchronous, this runs inside the assignment of the tab, so the exit event is out
      // before the code that switched tabs goes on.
      handler(tab: RightTab, previous: RightTab) {
        if (previous === 'buildings') this.exitBuildMode();
        if (tab !== 'buildings') return;
        this.$globalEvents.$emit('editor-request-buildings-data');
        // With no building types at all, the tab opens without a build mode.
        const [first] = this.buildingTypes;
        if (first) this.enterBuildMode(first.value);
      },
    },
  },
  created() {
    listenOnBus({
      'editor-buildings-data': (provinces) => {
        const ownerName = ({ ownerCountryId }: ProvinceBuildings) =>
          localizedCountryName(this.getCountryById(ownerCountryId));
        // Sorted by the owner's name, not the province's. markRaw keeps Vue from observing the
        // provinces, so the view follows only when the whole list is replaced.
        this.provincesWithBuildings = markRaw(sortedByText(provinces, ownerName));
      },
    });
  },
  // Unmounting does not change the tab, so the watcher would not end the mode.
  beforeUnmount() {
    this.exitBuildMode();
  },
  methods: {
    enterBuildMode(buildingType: string) {
      this.selectedBuildingType = buildingType;
      this.buildDeleteMode = false;
      this.$globalEvents.$emit('editor-enter-build-mode', { buildingType });
    },
    exitBuildMode() {
      this.selectedBuildingType = null;
      this.buildDeleteMode = false;
      this.$globalEvents.$emit('editor-exit-build-mode');
    },
    selectBuildingType(buildingType: string) {
      playEffect('clickButton');
      this.enterBuildMode(buildingType);
    },
    selectBuildDeleteMode() {
      playEffect('clickButton');
      this.selectedBuildingType = null;
      this.buildDeleteMode = true;
      this.$globalEvents.$emit('editor-enter-build-delete-mode');
    },
    // The list here stays as it is until new buildings data arrives.
    removeBuilding(provinceId: number, buildingType: string) {
      playEffect('clickButtonClose');
      this.$globalEvents.$emit('editor-remove-building', { provinceId, buildingType });
    },
    centerOnProvince(provinceId: number) {
      this.$globalEvents.$emit('camera-move-to-province', provinceId);
    },
  },
});
