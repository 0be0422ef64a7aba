import { defineComponent } from 'vue';
import { errorText } from '@/app/formatting/errorText';
import type { EditorCountryData } from '@/app/snapshots/editor';
import { fillText } from '@/localisation/placeholders';
import { checkScenario } from '@/rules/checkScenario';
import { CONFIRMING_COLOR } from '../../widgets/overlays/messageBox';
import { countryLists } from '../countries/countryLists';
import { isBlank, settingsTab } from '../settings/settingsTab';
import { cleanEffect, type ScenarioContent, writeContent } from './writeContent';

/** Calls back at once: with null when the world has no countries. */
export type ContentSource = (callback: (content: ScenarioContent | null) => void) => void;

const lacksAName = ({ name, baseName, adjName }: EditorCountryData) => [name, baseName, adjName].some(isBlank);

/** The document as it leaves the editor, and the gate that it has to pass first. */
export const saving = defineComponent({
  mixins: [settingsTab, countryLists],
  methods: {
    cleanEffect,
    getMapConfiguration(callback: Parameters<ContentSource>[0]) {
      // The map is asked about the real world, not the one under a formable nation.
      this.deactivateCurrentFormable();
      this.$globalEvents.$emit('editor-request-export-data', (exported) => {
        this.activateFormableIfNeeded();
        callback(exported && writeContent(this, exported));
      });
    },
    /** Whether saving or publishing may go on. If not, the author has been shown why. */
    validateRequiredFields(): boolean {
      if (this.markBlankSettings()) return this.checkCountryNames() && this.checkLimits();
      this.activeTab = 'scenario';
      this.$nextTick(() => document.querySelector('.scenario_input_invalid')?.scrollIntoView({ block: 'center' }));
      return false;
    },
    /** Goes on once the scenario has the event that is being written, or its author leaves it out. */
    takeInChangedEvent(goOn: () => void) {
      const changed = this.findChangedEvent();
      if (!changed || this.findEventForm()?.submitEvent()) return goOn();
      const { scenarioEditorUnsavedEventTitle: title, scenarioEditorUnfinishedEventMessage: question } = this.$strings;
      const yes = { text: this.$strings.confirmYes, color: CONFIRMING_COLOR, action: goOn };
      this.askToConfirm(title, fillText(question, this.eventLabel(changed)), yes);
    },
    checkCountryNames(): boolean {
      const incomplete = [...this.countries, ...this.formableCountries].find(lacksAName);
      if (!incomplete) return true;
      this.showFailure(this.$strings.scenarioEditorCannotSaveTitle, this.$strings.editorCountryMissingFieldsError);
      this.rightPanelTab = this.countries.includes(incomplete) ? 'countries' : 'formables';
      this.selectCountry(incomplete);
      this.scrollToCountry(incomplete.id);
      return false;
    },
    /** A scenario that the loader refuses could never be opened again. */
    checkLimits(): boolean {
      try {
        this.getMapConfiguration((content) => checkScenario({ ...this.scenarioSettings, ...content }));
        return true;
      } catch (error) {
        this.showFailure(this.$strings.scenarioEditorCannotSaveTitle, errorText(error));
        return false;
      }
    },
  },
});
