// When two worlds should be one and are not: a text to compare them by, and where they first part.

import { idsOf, isRecord } from '../foundations/values';
import type { GameProcessor } from '../GameProcessor';
import { readFormableProgress, readIdCounters, readSettings, recordsById } from './fullState';

const MAX_QUOTED_LENGTH = 200;

/** Everything about a world on which all participants must agree, as JSON text. */
export function getDebugCompareGameState(game: GameProcessor): string {
  const capitulated = [...game.CAPITULATED_COUNTRIES.values()];
  const { eventDefinitions: _fixed, ...eventProgress } = game.gameEventProcessor.serialize();
  return JSON.stringify({
    units: recordsById(game.UNITS),
    countries: recordsById(game.COUNTRIES),
    capitulatedCountries: recordsById(capitulated),
    provinces: recordsById(game.PROVINCES),
    wars: recordsById(game.WARS),
    battles: recordsById(game.BATTLES),
    countryTechDerivedModifiers: Object.fromEntries(
      Array.from(game.COUNTRIES, (country) => [country.id, country.getTechDerivedModifiers()]),
    ),
    unitsIdList: idsOf(game.UNITS),
    countriesIdList: idsOf(game.COUNTRIES),
    capitulatedCountriesIdList: idsOf(capitulated),
    provincesIdList: idsOf(game.PROVINCES),
    warsIdList: idsOf(game.WARS),
    battlesIdList: idsOf(game.BATTLES),
    gameTickCounter: game.gameTickCounter,
    gameId: game.gameId,
    gameEventProcessor: eventProgress,
    gameProcessorState: {
      ...readIdCounters(game),
      ...readSettings(game),
      globalIncome: game.resourcesProcessor.globalIncome,
      buySellMarketPressure: game.resourcesProcessor.buySellMarketPressure,
      ...readFormableProgress(game),
      randomCivilWars: game.randomCivilWarsProcessor.serialize(),
    },
    aiActors: recordsById(game.AI_ACTORS),
    globalAi: game.globalAi.serialize(),
    aiDirector: game.aiDirector.serialize(),
  });
}

/** The first field in which two worlds differ, such as "units.12.morale: 80 against 81"; null when there is none. */
export function findWorldDifference(a: GameProcessor, b: GameProcessor): string | null {
  const [textA, textB] = [getDebugCompareGameState(a), getDebugCompareGameState(b)];
  return textA === textB ? null : findFirstDifference(JSON.parse(textA), JSON.parse(textB));
}

/** Compares JSON values. The order of keys counts, as it does for the state hash. */
export function findFirstDifference(a: unknown, b: unknown, path: string[] = []): string | null {
  if (a === b) return null;
  const where = path.join('.');
  if (!(Array.isArray(a) && Array.isArray(b)) && !(isRecord(a) && isRecord(b))) {
    return `${where}: ${quote(a)} against ${quote(b)}`;
  }
  const [fieldsA, fieldsB] = [new Map(Object.entries(a)), new Map(Object.entries(b))];
  for (const key of new Set([...fieldsA.keys(), ...fieldsB.keys()])) {
    const difference = findFirstDifference(fieldsA.get(key), fieldsB.get(key), [...path, key]);
    if (difference) return difference;
  }
  const [keysA, keysB] = [Object.keys(a).join(), Object.keys(b).join()];
  return keysA === keysB ? null : `${where}: keys in the order ${keysA} against ${keysB}`;
}

function quote(value: unknown): string {
  return JSON.stringify(value)?.slice(0, MAX_QUOTED_LENGTH) ?? 'nothing';
}
