// For tests of components; they need the happy-dom environment.
import { enableAutoUnmount, flushPromises, mount, type VueWrapper } from '@vue/test-utils';
import { afterEach, beforeEach, onTestFinished } from 'vitest';
import { type Component, h } from 'vue';
import { type BusEventName, type BusEvents, type BusHandler, globalEvents } from '@/app/bus/bus';
import { appGlobals } from '@/app/components/globals';
import type { CountryUiData } from '@/app/snapshots/CountryUiData';
import { store } from '@/app/store/store';
import { createInitialState } from '@/app/store/storeState';
import { createFlagData } from '@/simulation/countries/FlagData';
import { createTestScenario } from '@/simulation/testing/testMap';

enableAutoUnmount(afterEach);

/** Options for `mount`: in the page, with the application's services. */
export const inApp = () => ({ attachTo: document.body, global: { plugins: [appGlobals] } });

/** A list that fills with the first argument of a bus event, until the test ends. */
export function heard<Name extends BusEventName>(event: Name): BusEvents[Name][0][] {
  const payloads: BusEvents[Name][0][] = [];
  onBus(event, (...args) => payloads.push(args[0]));
  return payloads;
}

/** What a reader sees: runs of white space count as one blank. */
export const wordsOf = (part: { text(): string }) => part.text().replace(/\s+/g, ' ');

export function pressEscape(): void {
  document.body.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', code: 'Escape', bubbles: true }));
}

/** Every test of the file begins in a running single-player game, with nothing on the screen. */
export function beginEachInGame(): void {
  beforeEach(() => {
    localStorage.clear();
    Object.assign(store.state, createInitialState(), { gameState: 'game_started' });
    store.commit('gameSession', { isSingleplayer: true, mapConfiguration: createTestScenario() });
  });
}

export function show(...components: Component[]): VueWrapper {
  const render = () =>
    h(
      'div',
      components.map((component) => h(component)),
    );
  return mount({ render }, inApp());
}

/** Emits, and lets the screen follow. */
export async function tell<Name extends BusEventName>(event: Name, ...args: BusEvents[Name]): Promise<void> {
  globalEvents.$emit(event, ...args);
  await flushPromises();
}

/** Listens until the test is over. */
export function onBus<Name extends BusEventName>(event: Name, handler: BusHandler<Name>): void {
  globalEvents.$on(event, handler);
  onTestFinished(() => globalEvents.$off(event, handler));
}

/** Acts on the innermost button that holds this text. */
export async function press(screen: VueWrapper, text: string, how: 'click' | 'contextmenu' = 'click'): Promise<void> {
  const button = screen.findAll('button, [role="button"]').findLast((candidate) => candidate.text().includes(text));
  if (!button) throw new Error(`There is no button "${text}" in: ${screen.text()}`);
  await button.trigger(how);
  await flushPromises();
}

export const textsOf = (screen: VueWrapper, selector: string) => screen.findAll(selector).map((found) => found.text());

export function countryNamed(name: string, id: number): CountryUiData {
  return { id, name, playerName: null, landColor: 0x336699, flagData: createFlagData() };
}
