import { defineComponent, markRaw, type PropType } from 'vue';
import { listenOnBus } from '@/app/components/componentHooks';
import { isTouchDevice } from '@/app/device/device';
import { stripMobileKeyHint } from '@/app/keys/keyBindings';
import type { EditorCountryData, EditorFormableData } from '@/app/snapshots/editor';
import { playEffect } from '@/app/sound/sound';
import { store } from '@/app/store/store';
import { contentLimits } from '@/simulation/content/contentLimits';
import type { ScenarioListEntry } from '../menus/scenarios/scenarioList';
import { messageBox } from '../widgets/overlays/messageBox';
import { type OpenedDocument, readDocument } from './document/readDocument';
import { ideologyLabel } from './events/wording';
import { findCountry, localizedCountryName, type SelectableCountry } from './selectableCountries';

const REFUSAL_COLOR = 'rgba(255, 200, 80, 0.95)';

/** Each list of the right panel with its companion in the left one, from the top. */
export const TABS = {
  countries: { label: 'scenarioEditorTabCountries', left: 'country', leftLabel: 'scenarioEditorTabCountry' },
  buildings: { label: 'scenarioEditorTabBuildings', left: 'build', leftLabel: 'scenarioEditorTabBuild' },
  diplomacy: { label: 'scenarioEditorTabDiplomacy', left: 'diplomacy', leftLabel: 'scenarioEditorTabDiplomacy' },
  formables: { label: 'scenarioEditorFormablesTab', left: 'country', leftLabel: 'scenarioEditorTabCountry' },
  events: { label: 'scenarioEditorTabEvents', left: 'events', leftLabel: 'scenarioEditorTabEvents' },
} as const;

export type RightTab = keyof typeof TABS;
export type LeftTab = 'scenario' | (typeof TABS)[RightTab]['left'];

interface EditorState extends OpenedDocument {
  activeTab: LeftTab;
  rightPanelTab: RightTab;
  /** In the order of the document, then of founding. Their land is the map's. */
  countries: EditorCountryData[];
  /** The lists of provinces are out of date for the one that is shown on the map. */
  formableCountries: EditorFormableData[];
}

function open(document: unknown): OpenedDocument {
  const opened = readDocument(document, store.state.localizedStrings, store.state.languageId);
  // An event is replaced as a whole when it is edited, and there may be a thousand.
  return { ...opened, events: markRaw(opened.events) };
}

/** What all subjects of the editor's screen share: the scenario, the two rows of tabs and the message box. */
export const editorState = defineComponent({
  mixins: [messageBox],
  props: {
    /** Its document is read once, when the screen opens. */
    scenario: { type: Object as PropType<Pick<ScenarioListEntry, 'mapConfiguration'> | null>, default: null },
  },
  data: (): EditorState => ({
    ...open({}),
    activeTab: 'scenario',
    rightPanelTab: 'countries',
    countries: [],
    formableCountries: [],
  }),
  computed: {
    scenarioLimits: () => contentLimits,
    isMobile: () => isTouchDevice(),
    eventSelectableCountries(): SelectableCountry[] {
      return [...this.countries, ...this.formableCountries.map((formable) => ({ ...formable, isFormable: true }))];
    },
  },
  watch: {
    // At once, here and in the subjects: whoever switches the list may go on to select in it.
    rightPanelTab: {
      flush: 'sync',
      handler(tab: RightTab, previous: RightTab) {
        if (TABS[tab].left !== 'country') this.activeTab = TABS[tab].left;
        else if (previous !== 'countries') this.activeTab = 'scenario';
      },
    },
  },
  created() {
    // Not in `data`, which runs again for every subject that mixes this in.
    if (this.scenario) Object.assign(this.$data, open(this.scenario.mapConfiguration));
    listenOnBus({
      'editor-countries-loaded': (countries) => {
        this.countries = countries;
      },
      'editor-formables-loaded': (formables) => {
        this.formableCountries = formables;
      },
    });
  },
  methods: {
    localizedCountryName,
    withoutKeyHintOnMobile: stripMobileKeyHint,
    ideologyLabel,
    countryName(countryId: number): string {
      return localizedCountryName(findCountry(this.countries, countryId));
    },
    getCountryById(countryId: number | null): SelectableCountry {
      return findCountry(this.countries, countryId) ?? { id: countryId ?? 0, name: '?' };
    },
    switchTab(tab: LeftTab) {
      playEffect('clickButtonKeystroke');
      this.activeTab = tab;
      if (tab === 'build') this.$globalEvents.$emit('editor-request-buildings-data');
    },
    switchRightTab(tab: RightTab) {
      playEffect('clickButtonKeystroke');
      this.rightPanelTab = tab;
    },
    showRefusal(title: string, message: string) {
      this.showNotification(title, message, [{ text: this.$strings.confirmOkButton }]);
      this.notification.messageColor = REFUSAL_COLOR;
    },
  },
});
