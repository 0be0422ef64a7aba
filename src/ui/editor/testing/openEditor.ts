// The editor's screen over a real client that draws nothing. Tests that use it need the happy-dom environment.
import { flushPromises, mount } from '@vue/test-utils';
import { onTestFinished, vi } from 'vitest';
import { globalEvents } from '@/app/bus/bus';
import { createLoadedClient } from '@/client/testing/testClient';
import { createTestMap, createTestScenario } from '@/simulation/testing/testMap';
import { present } from '@/simulation/testing/testWorld';
import { inApp } from '../../testing/screen';
import type { ScenarioContent } from '../document/writeContent';
import ScenarioEditorUI from '../ScenarioEditorUI.vue';

/** The four test countries with all that saving requires, and whatever a document may hold besides. */
export function completeScenario(changes: object = {}) {
  const scenario = createTestScenario({ shortDescription: 'Four neighbours' });
  const countries = scenario.countries.map((country) => ({ ...country, adjName: `${country.name}n` }));
  return { ...scenario, countries, ...changes };
}

export async function openEditor(mapConfiguration = completeScenario(), map = createTestMap()) {
  const subscribe = vi.spyOn(globalEvents, '$on');
  const client = createLoadedClient({ isScenarioEditor: true, mapConfiguration: undefined }, map, globalEvents);
  const subscriptions = [...subscribe.mock.calls];
  subscribe.mockRestore();
  const screen = mount(ScenarioEditorUI, { ...inApp(), props: { scenario: { mapConfiguration } } });
  /** For a test that opens a second editor: the page has one bus. */
  const close = () => {
    if (screen.exists()) screen.unmount();
    for (const subscription of subscriptions) globalEvents.$off(...subscription);
  };
  onTestFinished(close);
  globalEvents.$emit('editor-load-map-configuration', mapConfiguration);
  await flushPromises();
  return {
    ...client,
    screen,
    editor: screen.vm,
    close,
    /** As it would be saved, but with its keys into the string tables. */
    async written() {
      const content = await new Promise<ScenarioContent | null>(screen.vm.getMapConfiguration);
      return { ...screen.vm.scenarioSettings, ...present(content) };
    },
  };
}
