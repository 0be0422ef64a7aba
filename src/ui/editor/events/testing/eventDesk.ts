// For tests: the event form beside the list, with an author's hand on their controls.
import { DOMWrapper, flushPromises, mount } from '@vue/test-utils';
import { h, shallowRef } from 'vue';
import { store } from '@/app/store/store';
import { createFlagData } from '@/simulation/countries/FlagData';
import { inApp, onBus, press, wordsOf } from '../../../testing/screen';
import { readDocument } from '../../document/readDocument';
import { writeContent } from '../../document/writeContent';
import type { SelectableCountry } from '../../selectableCountries';
import type { EditorEvent, EventPickRequest } from '../EditorEvent';
import ScenarioEditorEventForm from '../form/ScenarioEditorEventForm.vue';
import ScenarioEditorEventList from '../list/ScenarioEditorEventList.vue';

export const ALBA_FLAG = createFlagData({ firstColor: 0x112233 });

/** Exiles and Union own no land. */
const COUNTRIES: SelectableCountry[] = [
  { id: 2, name: 'Borea' },
  { id: 1, name: 'Alba', flagData: ALBA_FLAG },
  { id: 3, name: 'Exiles' },
  { id: 4, name: 'Union', isFormable: true },
];

/**
 * Runs the given events through the real document reader, in a document without countries. They
 * are typed as unknown, so a test can pass raw data.
 */
const openDocument = (events: unknown) => readDocument({ countries: [], events }, store.state.localizedStrings, 'en');

export const opened = (events: unknown) => openDocument(events).events;

/**
 * Gives the events as the document writer stores them. The rest of the content comes from reading
 * an empty document, so only the events vary.
 */
export function saved(events: EditorEvent[]): EditorEvent[] {
  const content = { ...openDocument([]), countries: [], formableCountries: [], events };
  return writeContent(content, { countryProvinces: [], buildings: {} }).events;
}

/**
 * Mounts the form and the list side by side and plays the screen that owns them. A new list from
 * the form goes into the shared ref and back down to both, and clicks on the list call the form's
 * methods.
 */
export function openEventDesk(stored: EditorEvent[] = []) {
  store.commit('provinceCityLabels', { 5: { name: 'Harbour' } });
  onBus('editor-request-landless-country-ids', (answer) => answer([3, 4]));
  // Being shallow, the ref notices only a new array, so a change made inside the old one would not
  // be rendered by itself.
  const events = shallowRef(stored);
  const editingIndex = shallowRef(-1);
  // Hands the form's request straight back as its prop, as picking expects. It is not cleared
  // after an answer, so it stays until the next request replaces it.
  const pick = shallowRef<EventPickRequest | null>(null);
  const render = () => [
    h(ScenarioEditorEventForm, {
      events: events.value,
      countries: COUNTRIES,
      eventPickingCountry: pick.value,
      'onUpdate:events': (list) => (events.value = list),
      onEditingIndexChanged: (index) => (editingIndex.value = index),
      onStartEventPick: (request) => (pick.value = request),
    }),
    h(ScenarioEditorEventList, {
      events: events.value,
      countries: COUNTRIES,
      editingEventIndex: editingIndex.value,
      // The form constant is assigned further down, which works because this handler runs only
      // after mounting.
      onLoadEvent: (index) => form.loadEventForEditing(index),
      onRemoveEvent: (index) => form.removeEvent(index),
    }),
  ];
  const screen = mount({ render: () => h('div', render()) }, inApp());
  const form = screen.getComponent(ScenarioEditorEventForm).vm;

  /** The last match: the row that was added last. */
  function last(selector: string) {
    // Throws when nothing matches, with the text on screen in the message, so a test stops at the
    // missing control.
    const found = screen.findAll(selector).at(-1);
    if (!found) throw new Error(`There is no ${selector} in: ${screen.text()}`);
    return found;
  }

  async function optionsOf(selector: string) {
    // The selector may name the select itself or an element around it.
    const select = last(`.game_select:is(${selector}), ${selector} .game_select`);
    for (const event of ['pointerdown', 'mousedown']) await select.trigger(event);
    // Searched from the body and not from the mounted screen, so the options are found wherever
    // the open list is placed.
    return new DOMWrapper(document.body).findAll('.game_select_option');
  }

  return {
    screen,
    form,
    events,
    last,
    optionsOf,
    press: (text: string) => press(screen, text),
    async choose(selector: string, label: string) {
      // The whole label must match, not just a part of it.
      const option = (await optionsOf(selector)).find((candidate) => wordsOf(candidate) === label);
      if (!option) throw new Error(`${selector} does not offer "${label}"`);
      await option.trigger('mouseup');
    },
    type: (selector: string, text: string | number) => last(selector).setValue(text),
    async open(index: number) {
      // An index without a card clicks nothing and raises no error.
      await screen.findAll('.event_card')[index]?.trigger('click');
      await flushPromises();
    },
  };
}

export type EventDesk = ReturnType<typeof openEventDesk>;
