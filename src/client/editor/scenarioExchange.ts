// A scenario's way into the editor's world, and the way of its land and buildings out again.
import type { EditorCountryData, EditorExportData } from '@/app/snapshots/editor';
import type { Country } from '@/simulation/countries/Country';
import { getLocalizedCountryName } from '@/simulation/countries/countryNaming';
import { idsOf } from '@/simulation/foundations/values';
import type { ScenarioCountry, StartingBuilding } from '@/simulation/scenario/MapConfiguration';
import { readScenario } from '@/simulation/scenario/readScenario';
import type { ClientGame } from '../game/ClientGame';
import { territoryOf } from './provinceState';

/**
 * Requests are answered through the callback that comes with the event. A country counts as
 * landless when it owns no province, and formable nations are not reported as such, though they
 * own nothing while hidden.
 */
export function subscribeToScenarioExchange(game: ClientGame): void {
  game.$globalEvents.$onEach({
    'editor-load-map-configuration': (document) => loadScenario(game, document),
    'editor-request-export-data': (answer) => answer(exportWorld(game)),
    'editor-request-landless-country-ids': (answer) =>
      answer(idsOf(realCountries(game).filter(({ provinceSet }) => provinceSet.size === 0))),
  });
}

function loadScenario(game: ClientGame, document: unknown): void {
  const { gameProcessor, $globalEvents } = game;
  // The world has to be loaded first, for the lists below read its countries. Keyed by id, each
  // entry of the document can be found again for its country.
  const entries = new Map(gameProcessor.loadMapConfiguration(document, true).map((entry) => [entry.id, entry]));
  const countries = realCountries(game).map((country) => describe(game, country, entries.get(country.id)));
  const formables = (readScenario(document).formableCountries ?? []).map((entry) => {
    const { provincesIdList = [], coreProvinceIdList = [] } = entry;
    // A formable nation enters the world without land or cores, so that it takes nothing from the
    // real countries. Its lists travel only in the editor data, in the shape that activateFormable
    // takes them.
    const country = gameProcessor.addNewCountry({ ...entry, provincesIdList: [], coreProvinceIdList: [] });
    // From here on realCountries passes this nation over, and so do the export and the landless
    // list.
    game.editorFormableCountryIds.add(country.id);
    return { ...describe(game, country, entry), provincesIdList, coreProvinceIdList };
  });
  game.countryController.redrawProvinces();
  $globalEvents.$emit('editor-countries-loaded', countries);
  $globalEvents.$emit('editor-formables-loaded', formables);
}

/** A saved scenario has no keys into the string tables, so the name that the author reads becomes the name. */
function describe({ $store }: ClientGame, country: Country, entry?: ScenarioCountry): EditorCountryData {
  const strings = $store.state.localizedStrings;
  // The name and the empty key stand after the spread, so they replace whatever toEditorData
  // returned for them.
  return { ...country.toEditorData(entry, strings), name: getLocalizedCountryName(country, strings), nameKey: null };
}

function realCountries({ gameProcessor, editorFormableCountryIds }: ClientGame): Country[] {
  return [...gameProcessor.COUNTRIES].filter(({ id }) => !editorFormableCountryIds.has(id));
}

function exportWorld(game: ClientGame): EditorExportData | null {
  const { COUNTRIES, PROVINCES } = game.gameProcessor;
  // A world without countries is answered with null rather than with an empty export.
  if (COUNTRIES.getCount() === 0) return null;
  const buildings: Record<string, StartingBuilding[]> = {};
  for (const province of PROVINCES) {
    for (const [value, level] of Object.entries(province.buildings)) {
      // A building type may remain on a province at level 0, and that is not worth exporting.
      if (level < 1) continue;
      // The list is made at the first building found, so a type that stands nowhere has no entry.
      // Two provinces with the same type end up in one list, each with its own level.
      buildings[value] ??= [];
      buildings[value].push({ provinceId: province.id, level });
    }
  }
  return {
    countryProvinces: realCountries(game).map((country) => ({ id: country.id, ...territoryOf(country) })),
    buildings,
  };
}
