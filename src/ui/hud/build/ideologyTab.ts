import { defineComponent } from 'vue';
import { listenOnBus } from '@/app/components/componentHooks';
import { playEffect } from '@/app/sound/sound';
import { createFlagData, type FlagData } from '@/simulation/countries/FlagData';
import type { Ideology } from '@/simulation/kinds';

interface IdeologyTabState {
  selectedIdeology: Ideology | null;
  /** The share of the neighbours' provinces that are under the selected ideology. */
  previewNeighborPressure: number;
}

/** The build menu's choice of an ideology, and the orders of a reform. */
export const ideologyTab = defineComponent({
  data: (): IdeologyTabState => ({ selectedIdeology: null, previewNeighborPressure: 0 }),
  computed: {
    /** The flag that the country will fly when the reform is over. */
    reformFlag(): FlagData {
      const { ideologyReform, flagData } = this.$store.state.ownCountryData;
      return createFlagData(ideologyReform?.pendingFlagData ?? flagData);
    },
  },
  watch: {
    '$store.state.ownCountryData.ideology'() {
      this.selectedIdeology = null;
    },
  },
  created() {
    listenOnBus({
      'ideology-neighbor-pressure-result': (share) => {
        this.previewNeighborPressure = share;
      },
    });
  },
  methods: {
    onSelectIdeology(ideology: Ideology) {
      playEffect('clickButton');
      this.previewNeighborPressure = 0;
      this.selectedIdeology = ideology === this.selectedIdeology ? null : ideology;
      if (this.selectedIdeology) this.$globalEvents.$emit('request-ideology-neighbor-pressure', ideology);
    },
    onBeginReform() {
      if (this.selectedIdeology) this.$globalEvents.$emit('begin-ideology-reform', this.selectedIdeology);
    },
    onStartCivilWar() {
      this.$globalEvents.$emit('start-civil-war');
    },
    openReformFlagCreator() {
      playEffect('clickButton');
      const { landColor = 0 } = this.$store.state.ownCountryData;
      this.$globalEvents.$emit('open-ideology-reform-flag-creator', { flagData: { ...this.reformFlag }, landColor });
    },
  },
});
