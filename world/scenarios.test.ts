/*
 * Checks the built-in scenarios against the built-in map, first as data and then in play. The
 * first group runs for both scenarios and looks for broken references, bad colours and stranded
 * fleets. The others concern 1936 alone: fixed ids and names, incomes, events and the course of
 * the scripted history. Most checks gather the offenders in a list and expect it to be empty, so
 * that a failure names them.
 */
import { describe, expect, it } from 'vitest';
import { flagConstructorIcon, historicalFlags } from '@/app/assets/flagImages';
import { findCountryProvinceBlobs, findHomeBlob } from '@/client/countries/labelPlacement';
import english from '@/localisation/texts/en.json';
import type { Country } from '@/simulation/countries/Country';
import { highestFirst } from '@/simulation/foundations/ordering';
import type { GameProcessor } from '@/simulation/GameProcessor';
import { unitCategories } from '@/simulation/kinds';
import { hasPort } from '@/simulation/movement/terrain';
import type { Province } from '@/simulation/provinces/Province';
import type { MapConfiguration } from '@/simulation/scenario/MapConfiguration';
import { readBuiltInMap, readBuiltInScenario } from '@/simulation/testing/builtInWorld';
import { createEmptyWorld, present } from '@/simulation/testing/testWorld';
import { readScenario, startWorld } from '../tools/worlds';
import { bestOf } from './lists';
import { contrast, contrastWithName, contrastWithSea } from './scenarios/colours';
import { idOf } from './scenarios/countryTables';

/**
 * Gives a fresh world each time, so a test that changes owners or wars leaves the others alone.
 */
function load(scenario: MapConfiguration): GameProcessor {
  const game = createEmptyWorld(readBuiltInMap());
  game.loadMapConfiguration(scenario);
  return game;
}

/** The values of all fields whose names match, at any depth. */
function valuesOf(document: unknown, field: RegExp): unknown[] {
  if (typeof document !== 'object' || document === null) return [];
  // A matching field is taken whole and not searched further, and a list is spread into its items.
  // For /provinces?Id/i, { a: { provinceId: 5 }, provincesIdList: [7, 8] } gives 5, 7 and 8. Null
  // and undefined are dropped.
  return Object.entries(document).flatMap(([key, value]) => (field.test(key) ? value : valuesOf(value, field)) ?? []);
}

/**
 * Keeps duplicates and order, and returns what is missing from `known`.
 */
const unknownAmong = (values: unknown[], known: Iterable<unknown>) => {
  const set = new Set(known);
  return values.filter((value) => !set.has(value));
};

describe.each(['1936', 'modern'] as const)('the %s scenario', (name) => {
  const scenario = readBuiltInScenario(name);
  // Shared by the tests of this scenario, which only read it. The fleet test starts a world of its
  // own.
  const game = load(scenario);
  const land = [...game.PROVINCES].filter((province) => province.isOwnable && !province.isImpassable);
  const landIds = land.map((province) => province.id);
  // Formable countries own nothing at the start, but need ids, names, cores and colours like the
  // rest.
  const nations = [...scenario.countries, ...(scenario.formableCountries ?? [])];

  it('gives every passable land province exactly one owner', () => {
    // Both lists are sorted as text, in the same way. A province with two owners would appear
    // twice on the left and one without an owner not at all, so either makes them differ.
    expect(valuesOf(scenario.countries, /^provincesIdList$/).toSorted()).toEqual(landIds.toSorted());
  });

  it('names only provinces, countries, events, flags and texts that exist', () => {
    const countryIds = scenario.countries.map((country) => country.id);
    const nameKeys = nations.map((nation) => `country_${nation.nameKey}_name`);
    const textKeys = [...nameKeys, ...valuesOf(scenario, /^(title|description|label|nameOverride)Key$/)];
    // Ids must be unique across existing and formable countries together.
    expect(new Set(nations.map((nation) => nation.id)).size).toBe(nations.length);
    // The pattern is not anchored, so it finds single ids as well as lists such as
    // `coreProvinceIdList`. Each must be passable land.
    expect(unknownAmong(valuesOf(scenario, /provinces?Id/i), landIds)).toEqual([]);
    // Matches names such as `attackingCountryId`, and also `country1` and `country2`. Formable
    // countries do not count as known here.
    expect(unknownAmong(valuesOf(scenario, /country(\w*Id|[12])$/i), countryIds)).toEqual([]);
    // An event may be called from anywhere in the scenario, but has to be defined among its
    // events.
    expect(unknownAmong(valuesOf(scenario, /^eventName$/), valuesOf(scenario.events, /^name$/))).toEqual([]);
    expect(unknownAmong(valuesOf(scenario, /(Flag|Icon)Name$/), [...historicalFlags, ...flagConstructorIcon])).toEqual(
      [],
    );
    expect(unknownAmong(textKeys, Object.keys(english))).toEqual([]);
  });

  it('leaves no nation without a core, and no port inland', () => {
    // An empty list of cores fails as well as a missing one.
    expect(nations.filter((nation) => !nation.coreProvinceIdList?.length)).toEqual([]);
    expect(
      land.filter((province) => province.buildings.port && !province.isCoastalProvince).map(({ name }) => name),
    ).toEqual([]);
  });

  it('colours countries unlike their neighbours, the sea and their names, in fog and in war too', () => {
    const colours = new Map(scenario.countries.map((country) => [country.id, String(country.landColor)]));
    const colourOf = (id: number) => present(colours.get(id));
    // Comparing ids takes each pair from one side only and skips borders within a country.
    // Neighbours without an owner, such as the sea, drop out.
    const alike = land.flatMap(({ ownerCountry: owner, connectingProvinces }) =>
      connectingProvinces.flatMap(({ ownerCountry: other }) =>
        owner && other && owner.id < other.id && contrast(colourOf(owner.id), colourOf(other.id)) < 5
          ? `${owner.name} and ${other.name}`
          : [],
      ),
    );
    // Two countries meet along many provinces, so the set names each pair once.
    expect([...new Set(alike)]).toEqual([]);
    // Either fault is enough: too close to the sea's colour, or too close to that of the name
    // written on it.
    const isFaint = (colour: string) => contrastWithSea(colour) < 6.3 || contrastWithName(colour) < 10.5;
    expect(nations.filter(({ landColor }) => isFaint(String(landColor))).map((nation) => nation.name)).toEqual([]);
  });

  it('starts the fleets where they can sail home from, and the sea powers with the largest', () => {
    const world = startWorld(readScenario(name), 'a');
    const shipsOf = (country: Country) => [...country.unitSet].filter((unit) => unit.category === unitCategories.WATER);
    // The base is drawn from the ports among the cores, so each of them must do.
    const stranding = [...world.COUNTRIES].flatMap((country) => {
      // One ship stands for the whole fleet when paths are sought.
      const [ship] = shipsOf(country);
      // Only ports within the country's home blob count as home.
      const home = findHomeBlob(country, findCountryProvinceBlobs(country))?.filter(hasPort) ?? [];
      // A base that is itself a home port passes without a path.
      const leadsHome = (base: Province) =>
        home.some((port) => port === base || world.pathfinder.findPath(present(ship), base, port).length > 0);
      const bases = [...country.portProvinceSet].filter((port) => port.isCoreOf(country));
      // Countries without ships, or without a port at home, have nothing to strand and are passed
      // over.
      return ship && home.length > 0 ? bases.filter((base) => !leadsHome(base)).map((base) => base.name) : [];
    });
    expect(stranding).toEqual([]);

    const seaPowers = { '1936': ['uk', 'usa', 'japan'], modern: ['usa'] }[name];
    const ranking = highestFirst(world.COUNTRIES, (country) => shipsOf(country).length);
    // The order counts: in 1936 the uk must lead, with the usa second and japan third.
    expect(ranking.slice(0, seaPowers.length).map((country) => country.nameKey)).toEqual(seaPowers);
  });
});

describe('the world of 1936', () => {
  it('holds the France of the tutorial, and the names that choose unit models', () => {
    const game = load(readBuiltInScenario('1936'));
    const [france, belgium] = [present(game.COUNTRIES.get(108)), present(game.COUNTRIES.get(102))];
    // These ids are fixed, so a redrawn map that numbers its provinces otherwise fails here.
    const cores = [16405074, 2814364, 15642397, 14671631, 1613963, 11212747].map((id) =>
      present(game.PROVINCES.get(id)),
    );
    expect([france.name, belgium.name]).toEqual(['France', 'Belgium']);
    expect(cores.every((core) => core.ownerCountry === france && france.coreProvinceSet.has(core))).toBe(true);
    // Filtering keeps the order, so this holds only if the last two of the six touch Belgium and
    // the first four do not.
    expect(cores.filter((core) => core.connectingProvinces.some((next) => next.ownerCountry === belgium))).toEqual(
      cores.slice(4),
    );
    const names = [
      'Netherlands',
      'German Reich',
      'United Kingdom',
      'United States of America',
      'Soviet Union',
      'Italy',
      'Japan',
    ];
    // The full names must match to the letter; further countries do no harm.
    expect(
      unknownAmong(
        names,
        [...game.COUNTRIES].map((country) => country.name),
      ),
    ).toEqual([]);
  });

  it('starts every great power with an income to spare for a war', () => {
    const game = startWorld(readScenario('1936'), 'a');
    // One tick is played before the incomes are read.
    game.onTick([]);
    const isStretched = (key: string) => {
      const { netIncome, grossIncome } = present(game.COUNTRIES.get(idOf(key)));
      // Of a gross income of 100, at least 20 must be left.
      return netIncome < 0.2 * grossIncome;
    };
    expect(['germany', 'italy', 'japan', 'france', 'uk', 'usa', 'russia'].filter(isStretched)).toEqual([]);
  });

  it('has 46 events that load, can each be reached, and use every event text', () => {
    const { events = [] } = readBuiltInScenario('1936');
    // These do not start by themselves, so some other event has to call them by name.
    const waiting = events.filter((event) => event.triggeredOnly).map((event) => event.name);
    const texts = Object.keys(english).filter((key) => key.startsWith('event_'));
    // Counts what the game registered, not what the file lists, so an event that is lost in
    // loading shows up.
    expect(load(readBuiltInScenario('1936')).gameEventProcessor.registeredEvents).toHaveLength(46);
    expect(unknownAmong(waiting, valuesOf(events, /^eventName$/))).toEqual([]);
    // Works in the other direction from the scenario check above: a text that no event refers to
    // fails.
    expect(unknownAmong(texts, valuesOf(events, /Key$/))).toEqual([]);
  });
});

/** Runs nothing but the script. Everybody takes his likeliest choice, unless `choices` has one for the event. */
function followScript(choices: Record<string, number> = {}) {
  // The game's own tick is never called, so no army moves and no battle is fought. Whatever the
  // script expects of the fighting has to be set by hand between two runs.
  const game = load(readBuiltInScenario('1936'));
  const script = game.gameEventProcessor;
  const country = (key: string) => present(game.resolveCountry(idOf(key)));
  const province = (name: string) => present([...game.PROVINCES].find((other) => other.name === name));
  const runUntil = (year: number, month: number) => {
    // Goes in steps of 100 ticks and stops short of the date: for a date at tick 250 it plays 0,
    // 100 and 200. The next call takes up at the counter, which is the last tick played.
    for (let tick = Math.max(0, game.gameTickCounter); tick < script._dateToTick(year, month); tick += 100) {
      game.gameTickCounter = tick;
      script.processTick(tick);
      // The countries are copied first, since an answer may add or remove one during the walk.
      for (const { id, storyEventsMap } of [...game.COUNTRIES]) {
        for (const story of storyEventsMap.values()) {
          // A choice without a weight counts as 1.
          const likeliest = bestOf(story.choices.keys(), (index) => story.choices[index]?.aiWeight ?? 1);
          // A forced choice of 0 is kept, because only a missing entry falls back to the
          // likeliest.
          script.processStoryEventResponse(id, story.id, choices[story.eventName ?? ''] ?? present(likeliest));
        }
      }
    }
  };
  const ownersOf = (...names: string[]) => names.map((name) => province(name).ownerCountry?.nameKey);
  const enemiesOf = (key: string) => [...country(key).countriesAtWarWithSet].map((enemy) => enemy.nameKey);
  return { game, country, province, runUntil, ownersOf, enemiesOf };
}

describe('the road to the world war', () => {
  it('follows history when nobody interferes', () => {
    const { game, country, province, runUntil, ownersOf, enemiesOf } = followScript();
    runUntil(1938, 11);
    expect(enemiesOf('china')).toContain('japan');
    // By this date the border land around Liberec has changed hands, but Prague has not.
    expect(ownersOf('Vienna', 'Liberec', 'Prague')).toEqual(['germany', 'germany', 'czechoslovakia']);

    runUntil(1939, 10);
    expect(ownersOf('Prague', 'Bratislava', 'Tirana', 'Danzig')).toEqual(['germany', 'slovakia', 'italy', 'germany']);
    // An exact match: no other country may be at war with Germany yet.
    expect(enemiesOf('germany')).toEqual(['poland']);
    expect(country('poland').isAlliedWith(country('uk'))).toBe(true);

    // Stands in for the campaign in Poland, and the next line for the war with France, as neither
    // comes about without armies or players.
    game.changeProvinceOwner(province('Warsaw'), country('germany'));
    game.diplomacyProcessor.addNewWar({ attackingCountryId: idOf('france'), defendingCountryId: idOf('germany') });
    runUntil(1942, 1);
    expect(ownersOf('Lviv')).toEqual(['russia']);
    // Further enemies are allowed here, unlike in 1939.
    expect(enemiesOf('germany')).toEqual(expect.arrayContaining(['belgium', 'yugoslavia', 'russia', 'usa']));
    expect(enemiesOf('italy')).toEqual(expect.arrayContaining(['france', 'greece']));
    expect(enemiesOf('usa')).toContain('japan');
    // Else what the Raj frees goes to Britain, which ruins itself handing it back.
    expect(['china', 'france'].map((key) => country('british_raj').isAlliedWith(country(key)))).toEqual([true, true]);
  });

  it('spares Czechoslovakia when Britain stands firm', () => {
    // Choices count from 0, so this takes the second answer to that event. All others stay at
    // their likeliest.
    const { country, runUntil, ownersOf } = followScript({ munich_uk_response: 1 });
    runUntil(1939, 6);
    // June 1939 lies past the point where the other test has lost Liberec.
    expect(ownersOf('Liberec', 'Prague')).toEqual(['czechoslovakia', 'czechoslovakia']);
    expect(country('france').isAlliedWith(country('czechoslovakia'))).toBe(true);
  });
});
