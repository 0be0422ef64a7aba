import { readScenario, type SoundScenario } from '@/simulation/scenario/readScenario';
import { checkCountriesSize, checkScriptSize, checkWarSize } from '@/simulation/scenario/worldSize';
import { readEvent } from './events/readEvent';

/** The library checks strangers' documents, which must not write its log. */
const readQuietly = (event: unknown) => readEvent(event, () => {});

/** Throws what the loader would throw at this document, in a game or in the editor, and needs no world to tell. */
export function checkScenario(source: unknown): SoundScenario {
  const scenario = readScenario(source);
  checkCountriesSize(scenario.countries);
  checkWarSize(scenario);
  checkScriptSize(Array.isArray(scenario.events) ? scenario.events.flatMap((event) => readQuietly(event) ?? []) : []);
  return scenario;
}
