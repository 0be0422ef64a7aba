/*
 * Adds founding and deleting to the country and event tabs it mixes in. A new record is sent over
 * the bus without an id, and the answer brings the country that is then listed, selected and
 * scrolled to. Deletion first looks for events that name the country and refuses if there are
 * some; otherwise it asks, or acts at once with Ctrl. The selection is dropped before the record
 * leaves its list, since deselecting still looks it up there.
 */
import { defineComponent } from 'vue';
import type { EditorCountryData } from '@/app/snapshots/editor';
import { playEffect } from '@/app/sound/sound';
import { fillText } from '@/localisation/placeholders';
import { hsvToRgbHex } from '../../widgets/colors/hsvColor';
import { elementRef } from '../../widgets/layout/elementRef';
import { DESTRUCTIVE_COLOR } from '../../widgets/overlays/messageBox';
import type { EditorEvent } from '../events/EditorEvent';
import { eventsTab } from '../events/eventsTab';
import { allEffects } from '../events/triggers';
import { removeRelationsOf } from '../relations/relationKinds';
import { localizedCountryName } from '../selectableCountries';
import { sortedByText } from '../sortedByText';
import { countriesTab } from './countriesTab';

const NEW_COUNTRY = { population: 10, economy: 10, militaryIndustry: 10 };

const DELETION_TEXTS = {
  country: {
    refusal: 'editorCannotDeleteCountryTitle',
    title: 'scenarioEditorDeleteCountryTitle',
    question: 'scenarioEditorDeleteCountryMessage',
  },
  formable: {
    refusal: 'editorCannotDeleteFormableTitle',
    title: 'scenarioEditorDeleteFormable',
    question: 'scenarioEditorDeleteFormableMessage',
  },
} as const;

/** Muted, so that names and icons can be read on it. */
function randomLandColor(): number {
  // The upper end is excluded: hue runs from 0 to 359, saturation from 20 to 59 and value from 30
  // to 69.
  const from = (least: number, range: number) => least + Math.floor(range * Math.random());
  return hsvToRgbHex({ h: from(0, 360), s: from(20, 40), v: from(30, 40) });
}

function doesEventReferencesCountry(event: EditorEvent, countryId: number): boolean {
  const effects = allEffects(event);
  // Gathers the ids from the event itself, its conditions and its effects. Fields left out give
  // undefined, which never equals a number, so they need no filtering. A new field that holds a
  // country id has to be added here, or deletion would leave events pointing to a country that is
  // gone.
  return [
    event.targetCountryId,
    ...(event.targetCountryIds ?? []),
    ...[...(event.conditions ?? []), ...effects].flatMap((row) => [row.countryId, row.targetCountryId]),
    ...effects.map((effect) => effect.rebelCountryId),
  ].includes(countryId);
}

/** The lists of countries and of formable nations: founding and deleting. */
export const countryLists = defineComponent({
  mixins: [countriesTab, eventsTab],
  computed: {
    sortedCountries(): EditorCountryData[] {
      return sortedByText(this.countries, localizedCountryName);
    },
    sortedFormables(): EditorCountryData[] {
      return sortedByText(this.formableCountries, localizedCountryName);
    },
  },
  methods: {
    doesEventReferencesCountry,
    async scrollToCountry(countryId: number) {
      // The row of a country just added exists only after Vue has rendered the list.
      await this.$nextTick();
      const list = elementRef(this, 'rightPanelContent');
      const row = list?.querySelector(`[data-country-id="${countryId}"]`);
      // Both offsets have to count from the same ancestor: a row at 740 in a list at 100 scrolls
      // to 640.
      if (list && row instanceof HTMLElement) list.scrollTop = row.offsetTop - list.offsetTop;
    },
    createNewCountry() {
      playEffect('clickButton');
      const record = { name: '', landColor: randomLandColor(), ...NEW_COUNTRY };
      this.$globalEvents.$emit('editor-create-country', record, (country) => {
        this.countries.push(country);
        this.selectCountry(country);
        this.scrollToCountry(country.id);
      });
    },
    createNewFormable() {
      playEffect('clickButton');
      const record = { name: '', landColor: randomLandColor(), provincesIdList: [] };
      this.$globalEvents.$emit('editor-create-formable-country', record, (country) => {
        const formable = { ...country, provincesIdList: [], coreProvinceIdList: [] };
        // It has to be listed before it is selected, because selectCountry finds formables through
        // this list; otherwise its territory would not be activated.
        this.formableCountries.push(formable);
        this.selectCountry(formable);
        this.scrollToCountry(formable.id);
      });
    },

    getEventsReferencingCountry(countryId: number): EditorEvent[] {
      const changed = this.findChangedEvent();
      // The form's unsaved version counts too, and goes last. It is added to a new array so that
      // the list of events stays untouched.
      const events = changed ? [...this.events, changed] : this.events;
      const referencing = events.filter((event) => doesEventReferencesCountry(event, countryId));
      // Both versions of the event in the form may name it.
      return [...new Map(referencing.map((event) => [event.id, event])).values()];
    },
    onDeleteCountryClick(click: MouseEvent, country: EditorCountryData) {
      this.askToDelete('country', click, country, () => this.confirmDeleteCountry(country));
    },
    onDeleteFormableClick(click: MouseEvent, formable: EditorCountryData) {
      this.askToDelete('formable', click, formable, () => this.confirmDeleteFormable(formable));
    },
    /** Ctrl skips the question, but never the refusal. */
    askToDelete(kind: keyof typeof DELETION_TEXTS, click: MouseEvent, country: EditorCountryData, action: () => void) {
      playEffect('clickButtonClose');
      const strings = this.$strings;
      const { refusal, title, question } = DELETION_TEXTS[kind];
      // Looked up at the click, before the Ctrl key is considered; one label per event goes into
      // the refusal.
      const lines = this.getEventsReferencingCountry(country.id).map(this.eventLabel);
      if (lines.length > 0) {
        const reason = fillText(strings.editorCannotDeleteReferencedMessage, country.name);
        this.showRefusal(strings[refusal], [reason, '', ...lines].join('\n'));
      } else if (click.ctrlKey) {
        action();
      } else {
        const yes = { text: strings.confirmYes, color: DESTRUCTIVE_COLOR, action };
        this.askToConfirm(strings[title], fillText(strings[question], country.name), yes);
      }
    },
    confirmDeleteCountry({ id: countryId }: EditorCountryData) {
      // Ends painting for this country before it disappears from the list and the map is told to
      // delete it.
      if (this.selectedCountry?.id === countryId) this.deselectCountry();
      this.countries = this.countries.filter(({ id }) => id !== countryId);
      removeRelationsOf(this, countryId);
      this.$globalEvents.$emit('editor-delete-country', { countryId });
    },
    confirmDeleteFormable({ id: countryId }: EditorCountryData) {
      // Must precede the filter: once the formable is off the list, deselecting would no longer
      // find it and its territory would stay active on the map.
      if (this.selectedCountry?.id === countryId) this.deselectCountry();
      this.formableCountries = this.formableCountries.filter(({ id }) => id !== countryId);
      this.$globalEvents.$emit('editor-delete-formable-country', { countryId });
    },
  },
});
