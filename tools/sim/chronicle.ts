/*
 * Turns game events into dated lines on the console. The listeners are attached once and stay for
 * the whole run, so whatever happened before that call leaves no line. The reviews of the great
 * powers come through a callback, which also asks a running tally of finished builds for its share
 * and so empties it for that country.
 */
import { getEnglishStrings } from '@/localisation/languages';
import type { Country } from '@/simulation/countries/Country';
import { getLocalizedCountryName } from '@/simulation/countries/countryNaming';
import { groupBy } from '@/simulation/foundations/collections';
import { highestFirst } from '@/simulation/foundations/ordering';
import type { GameProcessor } from '@/simulation/GameProcessor';
import { getDateMsFromTick } from '@/simulation/maths/time';
import { reviewGreatPowers } from './greatPowers';

/**
 * Keeps the states and the builds in one column. A longer name is not cut and pushes its own line
 * to the right.
 */
const NAME_WIDTH = 24;

/**
 * The ISO text is in UTC, so the date does not depend on the machine's time zone; its first ten
 * characters are year, month and day.
 */
export const dateOf = (game: GameProcessor) =>
  getDateMsFromTick(game.gameTickCounter, game.startDateMs).toISOString().slice(0, 10);

/** As the player reads it: the two sides of a civil war share their plain name. */
const nameOf = (country: Country) => getLocalizedCountryName(country, getEnglishStrings());

/** Prints the turns of history as they happen, and once a year how the great powers stand. */
export function keepChronicle(game: GameProcessor): void {
  const write = (line: string) => console.log(`${dateOf(game)}  ${line}`);
  const { events } = game;
  events.on('onAddWar', ({ attackingCountry, defendingCountry }) =>
    write(`war: ${nameOf(attackingCountry)} against ${nameOf(defendingCountry)}`),
  );
  events.on('onSignPeace', ({ country1, country2 }) => write(`peace: ${nameOf(country1)} and ${nameOf(country2)}`));
  events.on('onAddAlliance', ({ countryProposing, countryResponding, isSilent }) => {
    if (!isSilent) write(`alliance: ${nameOf(countryProposing)} and ${nameOf(countryResponding)}`);
  });
  events.on('onCivilWarStarted', ({ originalCountry }) => write(`civil war: ${nameOf(originalCountry)}`));
  events.on('onDestroyCountry', (country) => write(`fallen: ${nameOf(country)}`));
  events.on('onCountryRestored', (country) => write(`restored: ${nameOf(country)}`));
  events.on('onAtomicBombDropped', ({ ownerCountry, currentProvince }) =>
    write(`atomic bomb: ${nameOf(ownerCountry)} on ${currentProvince.name}`),
  );
  // Counting starts here, before the first review. A capitulated country is not reported, so its
  // builds pile up until it is reported again.
  const takeBuilt = countBuilt(game);
  reviewGreatPowers(game, (country, state) => {
    write(`power: ${nameOf(country).padEnd(NAME_WIDTH)} ${state}`);
    const built = takeBuilt(country);
    if (built) write(`built: ${nameOf(country).padEnd(NAME_WIDTH)} ${built}`);
  });
}

/** Answers with what a country has finished since it was last asked for, most first. */
function countBuilt(game: GameProcessor): (country: Country) => string {
  const built = new Map<number, string[]>();
  game.events.on('onBuildFinished', ({ countryId, value }) =>
    built.set(countryId, [...(built.get(countryId) ?? []), value]),
  );
  return ({ id }) => {
    // A list of a, b, a ends as "a 2, b 1".
    const counts = [...groupBy(built.get(id) ?? [], (value) => value)].map(([value, all]) => ({
      value,
      count: all.length,
    }));
    // Without this the next review would count the same builds again. An empty answer makes the
    // caller leave out the line.
    built.delete(id);
    return highestFirst(counts, ({ count }) => count)
      .map(({ value, count }) => `${value} ${count}`)
      .join(', ');
  };
}
