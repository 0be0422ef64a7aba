/*
 * Connects the event form with the map, the flag editor and the list of events. The form asks for
 * a pick or a selection, this component remembers what is awaited, and the answer from the map is
 * passed on to the form through its ref. The `field` of the waiting pick decides whether a click
 * on a province or on a country answers it. Unsaved changes live in the form alone, so it is asked
 * for them before another event is loaded.
 */
import { defineComponent, markRaw } from 'vue';
import { closeOnEscape, listenOnBus } from '@/app/components/componentHooks';
import type { NamedProvince } from '@/app/snapshots/editor';
import { playEffect } from '@/app/sound/sound';
import { fillText } from '@/localisation/placeholders';
import type { FlagData } from '@/simulation/countries/FlagData';
import { DESTRUCTIVE_COLOR } from '../../widgets/overlays/messageBox';
import { editorState } from '../editorState';
import type { EditorEvent, EventPickRequest } from './EditorEvent';
import type ScenarioEditorEventForm from './form/ScenarioEditorEventForm.vue';

type EventForm = InstanceType<typeof ScenarioEditorEventForm>;

/**
 * Refs are untyped and may be undefined, which the first test rules out. The form is recognised by
 * the name of one of its methods, so renaming `loadEventForEditing` there means changing this
 * string too.
 */
const isEventForm = (ref: unknown): ref is EventForm => ref instanceof Object && 'loadEventForEditing' in ref;

interface EventsTabState {
  /** Of the event that is open in the form; -1 for none. */
  eventEditingIndex: number;
  /**
   * The pick that waits for a click on the map, or null. There is room for one, so a new request
   * replaces the old.
   */
  eventPickingCountry: EventPickRequest | null;
  provinceSelectionActive: boolean;
  provinceSelectionCount: number;
  showEventFlagCreator: boolean;
  eventFlagEditCountry: { flagData: Partial<FlagData> };
}

/** Gives the event form what it cannot do itself: picks and selections on the map, and the flag editor. */
export const eventsTab = defineComponent({
  mixins: [editorState],
  data: (): EventsTabState => ({
    eventEditingIndex: -1,
    eventPickingCountry: null,
    provinceSelectionActive: false,
    provinceSelectionCount: 0,
    showEventFlagCreator: false,
    eventFlagEditCountry: { flagData: {} },
  }),
  computed: {
    // Chooses the wording for touch or mouse and adds the running count, as in "... (3)".
    provinceSelectionHint(): string {
      const hint = this.$strings[`scenarioEditorClickProvincesToSelect${this.isMobile ? 'Touch' : ''}`];
      return `${hint} (${this.provinceSelectionCount})`;
    },
  },
  created() {
    // The conditions are passed as functions so that they are evaluated when the key is pressed,
    // not once at creation.
    closeOnEscape('event-pick', () => this.eventPickingCountry !== null, this.cancelEventPick);
    closeOnEscape('province-selection', () => this.provinceSelectionActive, this.finishProvinceSelection);
    listenOnBus({
      'canvas-map-editor-select-province': this.answerEventProvincePick,
      'editor-province-selection-changed': (selection) => {
        this.provinceSelectionCount = selection.length;
        this.findEventForm()?.updateProvinceSelection(selection);
      },
    });
  },
  beforeUnmount() {
    // If the editor closes during a selection, the map has to be told, or it would remain in its
    // selection mode.
    if (this.provinceSelectionActive) this.$globalEvents.$emit('editor-exit-province-selection');
  },
  methods: {
    findEventForm(): EventForm | undefined {
      const form = this.$refs.eventForm;
      return isEventForm(form) ? form : undefined;
    },
    /** The event in the form, if the author has changed it since it was stored. */
    findChangedEvent(): EditorEvent | undefined {
      // Undefined stands for "nothing to lose": either there is no form or its event is unchanged.
      // The event is built only when there is a change to report.
      const form = this.findEventForm();
      return form?.isChanged ? form.buildEvent() : undefined;
    },
    eventLabel({ id, name }: EditorEvent): string {
      return `#${id} ${name || this.$strings.editorUnnamedEvent}`;
    },
    setEvents(events: EditorEvent[]) {
      // Marked raw, the list is not made reactive in depth. Vue therefore notices a new array but
      // no change inside the old one, so callers must pass a new list.
      this.events = markRaw(events);
    },
    onEventListLoad(index: number) {
      this.activeTab = 'events';
      const changed = this.findChangedEvent();
      // Looks the form up when it runs, since with a question in between that may be much later
      // than the click.
      const load = () => this.findEventForm()?.loadEventForEditing(index);
      if (!changed) load();
      else if (index !== this.eventEditingIndex) this.askToDiscard(changed, load);
    },
    askToDiscard(event: EditorEvent, action: () => void) {
      const { scenarioEditorUnsavedEventTitle: title, scenarioEditorDiscardEventMessage: question } = this.$strings;
      const yes = { text: this.$strings.confirmYes, color: DESTRUCTIVE_COLOR, action };
      this.askToConfirm(title, fillText(question, this.eventLabel(event)), yes);
    },
    /** Through the form, which has to let go of its event or follow it up the list. */
    onEventListRemove(index: number) {
      this.activeTab = 'events';
      // Does not touch the list or the index here, because the form may hold the removed event or
      // one behind it. Removing index 0 while 3 is edited leaves the edited event at 2.
      this.findEventForm()?.removeEvent(index);
    },

    onEventStartPick(pick: EventPickRequest) {
      this.eventPickingCountry = pick;
    },
    cancelEventPick() {
      playEffect('clickButtonClose');
      this.eventPickingCountry = null;
    },
    answerEventProvincePick({ provinceId, provinceName }: NamedProvince) {
      // Ignores the click unless a province is awaited. The pick is left in place, so the author
      // can still answer it properly.
      if (this.eventPickingCountry?.field !== 'provinceId') return;
      this.findEventForm()?.handleProvincePicked(provinceId, provinceName);
      this.eventPickingCountry = null;
    },
    answerEventCountryPick(countryId: number) {
      // The mirror image of the check above: a click on a country cannot answer a request for a
      // province.
      if (this.eventPickingCountry?.field === 'provinceId') return;
      this.findEventForm()?.handleCountryPicked(countryId);
      this.eventPickingCountry = null;
    },

    onEventStartProvinceSelection({ provinceIds }: { provinceIds: number[] }) {
      this.provinceSelectionActive = true;
      // Starts the hint at the number of provinces already chosen, as the map reports a count only
      // once the selection changes.
      this.provinceSelectionCount = provinceIds.length;
      this.$globalEvents.$emit('editor-enter-province-selection', { provinceIds });
    },
    finishProvinceSelection() {
      // Makes a second call harmless: without it the sound would play and the map would be told to
      // leave a mode that it is no longer in.
      if (!this.provinceSelectionActive) return;
      playEffect('clickButton');
      this.$globalEvents.$emit('editor-exit-province-selection');
      this.provinceSelectionActive = false;
      this.findEventForm()?.clearProvinceSelection();
    },

    onEventStartFlagEdit({ flagData }: { flagData?: Partial<FlagData> }) {
      // Copies the flag, so replacing one of its top fields in the flag editor does not reach the
      // form before it is saved. An event without a flag starts from an empty object.
      this.eventFlagEditCountry = { flagData: { ...flagData } };
      this.showEventFlagCreator = true;
    },
    onEventFlagSaved(flagData: FlagData) {
      this.findEventForm()?.applyEditedFlag(flagData);
      this.showEventFlagCreator = false;
    },
  },
});
