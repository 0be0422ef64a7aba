import { globalEvents } from '@/app/bus/bus';
import { getEnglishStrings } from '@/localisation/languages';
import type { GameSession } from '@/server/session';
import { DIFFICULTY } from '@/simulation/kinds';
import type { ScenarioCountry } from '@/simulation/scenario/MapConfiguration';
import { builtInEntry, loadBuiltInScenarios } from '../scenarios/scenarioList';
import { sessionOfScenario } from '../session/sessions';

/**
 * For whoever changes the map: the development server's address `?scenario=modern&country=germany` opens that game at
 * once. The country goes by its key or its id; without one it is chosen as usual.
 */
export async function openAddressedGame(play: (session: GameSession) => void): Promise<void> {
  const address = new URLSearchParams(location.search);
  const scenarios = address.has('scenario') ? await loadBuiltInScenarios() : [];
  const choice = scenarios.find(({ id }) => id.endsWith(address.get('scenario') ?? ''));
  if (!choice) return;
  const wanted = address.get('country');
  const isWanted = ({ id, nameKey }: ScenarioCountry) => wanted === nameKey || wanted === String(id);
  const countryId = choice.scenario.countries.find(isWanted)?.id;
  if (countryId !== undefined) {
    globalEvents.$once('selectable-countries-data', () =>
      queueMicrotask(() => globalEvents.$emit('button-country-selected', countryId)),
    );
  }
  play(sessionOfScenario({ ...builtInEntry(choice, getEnglishStrings()), difficulty: DIFFICULTY.NORMAL }, true));
}
