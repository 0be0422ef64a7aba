/*
 * Edits one selected record in place and reports most changes on the bus with the country's id.
 * The same selection serves countries and formable nations; a lookup by id in the list of
 * formables tells them apart and decides whether territory is activated on the map. Painting
 * depends on the selection, so deselecting first ends painting, then deactivates the formable, and
 * only then clears the record.
 */
import { defineComponent } from 'vue';
import { closeOnEscape } from '@/app/components/componentHooks';
import {
  type EditorCountryData,
  type EditorFormableData,
  editorPaintBrushes,
  type PaintBrush,
} from '@/app/snapshots/editor';
import { playEffect } from '@/app/sound/sound';
import type { FlagData } from '@/simulation/countries/FlagData';
import { type HsvColor, hexToHsv, hsvToRgbHex } from '../../widgets/colors/hsvColor';
import { editorState, type RightTab } from '../editorState';
import { commitField, MAX_POPULATION_MILLIONS } from '../settings/ranges';

const LEAST_POPULATION_MILLIONS = 0.1;

export type NameField = 'name' | 'baseName' | 'adjName';

interface CountriesTabState {
  /** The very record of its list, a country's or a formable nation's. */
  selectedCountry: EditorCountryData | null;
  countryColorHsv: HsvColor;
  showFlagCreator: boolean;
  paintMode: boolean;
  /** Phones choose it in the paint bar; a mouse has keys and buttons for it. */
  paintBrush: PaintBrush;
}

/** The selected country or formable nation: its details, and painting it on the map. */
export const countriesTab = defineComponent({
  mixins: [editorState],
  data: (): CountriesTabState => ({
    selectedCountry: null,
    countryColorHsv: { h: 0, s: 0, v: 0 },
    showFlagCreator: false,
    paintMode: false,
    paintBrush: editorPaintBrushes.OWNERSHIP_CORE,
  }),
  computed: {
    /** It lies over the real world on the map. */
    selectedFormable(): EditorFormableData | undefined {
      // With nothing selected the id is undefined and no formable matches. The lookup goes by id
      // alone, so a country sharing an id with a formable would be taken for it.
      return this.formableCountries.find(({ id }) => id === this.selectedCountry?.id);
    },
    isSelectedFormable(): boolean {
      return this.selectedFormable !== undefined;
    },
  },
  watch: {
    rightPanelTab: {
      flush: 'sync',
      // Only leaving the formables tab drops the selection; a country stays selected while other
      // tabs are visited.
      handler(_tab: RightTab, previous: RightTab) {
        if (previous === 'formables') this.deselectCountry();
      },
    },
  },
  created() {
    closeOnEscape('editor-paint', () => this.paintMode, this.exitPaintMode);
  },
  methods: {
    selectCountry(country: EditorCountryData) {
      playEffect('clickButtonCountry');
      // The former selection must be closed while selectedCountry still points to it, or its
      // formable could not be found and deactivated.
      this.deselectCountry();
      this.activeTab = 'country';
      this.selectedCountry = country;
      this.countryColorHsv = hexToHsv(country.landColor);
      this.activateFormableIfNeeded();
    },
    deselectCountry() {
      if (this.paintMode) this.exitPaintMode();
      this.deactivateCurrentFormable();
      this.selectedCountry = null;
    },
    activateFormableIfNeeded() {
      if (!this.selectedFormable) return;
      const { id: countryId, provincesIdList, coreProvinceIdList } = this.selectedFormable;
      this.$globalEvents.$emit('editor-activate-formable', { countryId, provincesIdList, coreProvinceIdList });
    },
    deactivateCurrentFormable() {
      const formable = this.selectedFormable;
      if (!formable) return;
      // The answer carries the territory, which is merged into the formable held in this local
      // constant. The selection cannot be used for that, since deselectCountry clears it right
      // after the event.
      this.$globalEvents.$emit('editor-deactivate-formable', { countryId: formable.id }, (territory) =>
        Object.assign(formable, territory),
      );
    },

    // Sends the value found in the record, so the form has to write the field before calling this.
    onNameChanged(field: NameField) {
      const country = this.selectedCountry;
      if (!country) return;
      this.$globalEvents.$emit('editor-update-country-name', { countryId: country.id, [field]: country[field] });
    },
    onCountryNameChanged() {
      this.onNameChanged('name');
    },
    onBaseNameChanged() {
      this.onNameChanged('baseName');
    },
    onAdjNameChanged() {
      this.onNameChanged('adjName');
    },
    onCountryColorChanged(color: HsvColor) {
      const country = this.selectedCountry;
      if (!country) return;
      // The picked HSV is kept beside the RGB colour, because RGB cannot hold the hue of a grey or
      // black: at v 0 every hue gives the same black.
      this.countryColorHsv = color;
      country.landColor = hsvToRgbHex(color);
      this.$globalEvents.$emit('editor-update-country-color', { countryId: country.id, landColor: country.landColor });
    },
    onFlagSaved(flagData: FlagData) {
      if (!this.selectedCountry) return;
      this.selectedCountry.flagData = { ...flagData };
      this.$globalEvents.$emit('editor-update-country-flag', { countryId: this.selectedCountry.id, flagData });
    },
    onPopulationChange(event: Event) {
      if (!this.selectedCountry) return;
      // Changes the record only; unlike the name, colour and flag, no event is sent.
      this.selectedCountry.population = commitField(event, LEAST_POPULATION_MILLIONS, MAX_POPULATION_MILLIONS, false);
    },
    toggleCountryDefaultAggressiveness() {
      const country = this.selectedCountry;
      if (!country) return;
      // Null stands for following the scenario's default. With a default of 40, null becomes 40,
      // and the next toggle returns to null, dropping any value set meanwhile.
      country.aiAggressiveness =
        country.aiAggressiveness === null ? this.scenarioSettings.defaultAiAggressiveness : null;
    },

    onPaint() {
      if (!this.selectedCountry) return;
      this.paintMode = true;
      // Each start of painting returns to this brush, whatever was chosen last time; the event
      // names only the country.
      this.paintBrush = editorPaintBrushes.OWNERSHIP_CORE;
      this.$globalEvents.$emit('editor-enter-paint-mode', { countryId: this.selectedCountry.id });
    },
    exitPaintMode() {
      this.paintMode = false;
      this.$globalEvents.$emit('editor-exit-paint-mode');
    },
    selectPaintBrush(brush: PaintBrush) {
      this.paintBrush = brush;
      this.$globalEvents.$emit('editor-set-paint-brush', brush);
    },
  },
});
