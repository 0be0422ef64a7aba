/*
 * Leads from an empty editor page to a loaded scenario. When the loading bars go, the choice of
 * scenario opens; picking an entry fetches the editor's code, checks the document, sets the
 * component and then sends the document over the event bus. An error on that path goes out as
 * `game-start-failed`, and going back emits `return-to-main-menu`.
 */
import { type Component, defineComponent, markRaw } from 'vue';
import { listenOnBus } from '@/app/components/componentHooks';
import { playEffect } from '@/app/sound/sound';
import type { ScenarioListEntry } from '../scenarios/scenarioList';

interface EditorEntryState {
  /** This page runs the scenario editor. */
  isEditorMode: boolean;
  showEditorScenarioSelect: boolean;
  isEditorScenarioLoading: boolean;
  editorScenario: ScenarioListEntry | null;
  editorComponent: Component | null;
}

/** Only an author pays for the editor's code. */
export const fetchEditor = () =>
  Promise.all([import('../../editor/ScenarioEditorUI.vue'), import('@/rules/checkScenario')]);

/**
 * An animation frame callback runs before the paint; the timeout inside it lets the browser draw
 * first.
 */
const afterNextPaint = () => new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));

/** The way into the scenario editor: an empty world first, then the choice of the scenario that fills it. */
export const editorEntry = defineComponent({
  data: (): EditorEntryState => ({
    isEditorMode: false,
    showEditorScenarioSelect: false,
    isEditorScenarioLoading: false,
    editorScenario: null,
    editorComponent: null,
  }),
  created() {
    listenOnBus({
      'hide-fullscreen-loading-bars': () => {
        // The event may come again after a choice; a set `editorScenario` keeps the dialog from
        // reopening.
        this.showEditorScenarioSelect = this.isEditorMode && !this.editorScenario;
      },
    });
  },
  methods: {
    async onEditorScenarioSelected(entry: ScenarioListEntry) {
      if (this.isEditorScenarioLoading) return;
      playEffect('clickButtonKeystroke');
      this.isEditorScenarioLoading = true;
      try {
        // Waiting for the paint lets the loading state show before the check occupies the thread.
        const [[screen, { checkScenario }]] = await Promise.all([fetchEditor(), afterNextPaint()]);
        // Runs before the state changes, so a document that makes it throw never becomes
        // `editorScenario`.
        checkScenario(entry.mapConfiguration);
        this.editorScenario = entry;
        this.editorComponent = markRaw(screen.default);
        this.showEditorScenarioSelect = false;
        // Gives Vue time to render the new component, so that it can be listening when the event
        // is sent.
        await this.$nextTick();
        this.$globalEvents.$emit('editor-load-map-configuration', entry.mapConfiguration);
      } catch (error) {
        this.editorComponent = null;
        this.$globalEvents.$emit('game-start-failed', error);
      }
      this.isEditorScenarioLoading = false;
    },
    onEditorBack() {
      this.showEditorScenarioSelect = false;
      this.$globalEvents.$emit('return-to-main-menu');
    },
  },
});
