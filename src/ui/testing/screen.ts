// For tests of components; they need the happy-dom environment.
import { enableAutoUnmount } from '@vue/test-utils';
import { afterEach, onTestFinished } from 'vitest';
import { type BusEventName, type BusEvents, globalEvents } from '@/app/bus';
import { appGlobals } from '@/app/globals';

enableAutoUnmount(afterEach);

/** Options for `mount`: in the page, with the application's services. */
export const inApp = () => ({ attachTo: document.body, global: { plugins: [appGlobals] } });

/** A list that fills with the first argument of a bus event, until the test ends. */
export function heard<Name extends BusEventName>(event: Name): BusEvents[Name][0][] {
  const payloads: BusEvents[Name][0][] = [];
  const note = (...args: BusEvents[Name]) => payloads.push(args[0]);
  globalEvents.$on(event, note);
  onTestFinished(() => globalEvents.$off(event, note));
  return payloads;
}

/** What a reader sees: runs of white space count as one blank. */
export const wordsOf = (part: { text(): string }) => part.text().replace(/\s+/g, ' ');

export function pressEscape(): void {
  document.body.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', code: 'Escape', bubbles: true }));
}
