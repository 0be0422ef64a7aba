import { readScenario } from '@/simulation/scenario/readScenario';
import { checkCountriesSize, checkScriptSize, checkWarSize } from '@/simulation/scenario/worldSize';
import { readEvent } from './events/readEvent';

/** Throws what the loader would throw at this document, in a game or in the editor, and needs no world to tell. */
export function checkScenario(source: unknown): void {
  const scenario = readScenario(source);
  checkCountriesSize(scenario.countries);
  checkWarSize(scenario);
  checkScriptSize(Array.isArray(scenario.events) ? scenario.events.flatMap((event) => readEvent(event) ?? []) : []);
}
