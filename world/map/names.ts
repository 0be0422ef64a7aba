import { addTo, bestOf } from '../lists';
import type { City } from '../sources/cities';
import { parseList, parsePlace, parsePlaces, readTable } from '../tables';
import type { Atlas, LandTract, Tract } from './Atlas';
import { distance } from './geometry';
import { centreOf, describePlace } from './outlines';
import { type Point, project } from './projection';
import { WATERS } from './regions';

export interface Place {
  name: string;
  position: Point;
}

/** A capital or a regional seat is better known than a suburb of its size; a city's district names nothing. */
const FAME_BY_KIND: Record<string, number> = { PPLC: 12, PPLA: 2, PPLA2: 1.5, PPLX: 0 };
const FAME_OF_THE_FAMOUS = 450_000;
const LONGEST_HANDY_NAME = 14;
const PLAIN_NAME = /^[A-Z][A-Za-z' .-]+$/;
const LETTERS_WITHOUT_BASE: Record<string, string> = {
  ł: 'l',
  Ł: 'L',
  ø: 'o',
  Ø: 'O',
  ı: 'i',
  ß: 'ss',
  đ: 'd',
  Đ: 'D',
  Ð: 'D',
  ð: 'd',
  æ: 'ae',
  ə: 'a',
  ħ: 'h',
};

/** A town across the border can fall into a province by a pixel, so its country must fit too. */
export function groupCities(atlas: Atlas, cities: City[]): Map<LandTract, City[]> {
  const citiesOf = new Map<LandTract, City[]>();
  for (const city of cities) {
    const tract = atlas.landNear(city.position);
    if (tract?.region.cityCodes.has(city.countryCode)) addTo(citiesOf, tract, city);
  }
  return citiesOf;
}

/** Names each passable province for its best-known place. Of two towns of one name, the lesser gives way. */
export function nameLand(atlas: Atlas, passable: LandTract[], citiesOf: Map<LandTract, City[]>): Map<Tract, Place> {
  const nameless = new Set(passable);
  const places = new Map<Tract, Place>();
  const taken = new Set<string>();
  for (const { name, position, tract } of [...chosenPlaces(atlas), ...citiesByFame(citiesOf)]) {
    if (taken.has(name) || !nameless.delete(tract)) continue;
    places.set(tract, { name, position });
    taken.add(name);
  }
  if (nameless.size === 0) return places;
  throw new Error(`places.tsv needs names for ${[...nameless].map(centreOf).map(describePlace).join(', ')}`);
}

function chosenPlaces(atlas: Atlas) {
  return readTable('places', ['name', 'place']).map(({ name, place }) => ({
    name,
    position: project(parsePlace(place)),
    tract: atlas.landAt(parsePlace(place)),
  }));
}

const readRenamed = () =>
  new Map(readTable('renamed', ['listed', 'known']).map(({ listed, known }) => [listed, known]));
const readFamous = () =>
  new Map(readTable('famous', ['country', 'names']).map(({ country, names }) => [country, parseList(names)]));

/** A slip in the tables would otherwise be passed over in silence. */
export function checkTownNames(cities: City[]): void {
  const renamed = readRenamed();
  const listed = new Set(cities.map((city) => plainLetters(city.name)));
  const known = new Set(
    cities.map(({ name, countryCode }) => `${renamed.get(plainLetters(name)) ?? plainLetters(name)}, ${countryCode}`),
  );
  const famous = [...readFamous()].flatMap(([country, names]) => names.map((name) => `${name}, ${country}`));
  const unknown = [
    ...[...renamed.keys()].filter((name) => !listed.has(name)),
    ...famous.filter((name) => !known.has(name)),
  ];
  if (unknown.length > 0) throw new Error(`The city list lacks ${unknown.join('; ')} of renamed.tsv or famous.tsv`);
}

function citiesByFame(citiesOf: Map<LandTract, City[]>) {
  const [renamed, famous] = [readRenamed(), readFamous()];
  const candidates = [...citiesOf].flatMap(([tract, cities]) =>
    cities.map((city) => {
      const name = renamed.get(plainLetters(city.name)) ?? plainLetters(city.name);
      const bonus = famous.get(city.countryCode)?.includes(name) ? FAME_OF_THE_FAMOUS : 0;
      return { name, position: city.position, tract, fame: fameOf(city, name) + bonus };
    }),
  );
  return candidates.filter(({ name, fame }) => fame > 0 && PLAIN_NAME.test(name)).sort((a, b) => b.fame - a.fame);
}

export function nameWaters(atlas: Atlas): Map<Tract, Place> {
  const seas = readTable('seas', ['name', 'places']).flatMap(({ name, places }) =>
    parsePlaces(places).map((place) => ({ name, position: project(place) })),
  );
  const canals = { [WATERS.suez]: 'Suez Canal', [WATERS.panama]: 'Panama Canal' };
  const places = new Map<Tract, Place>();
  for (const tract of atlas.tracts) {
    if (tract.region || tract.regionLabel === WATERS.lake) continue;
    const position = centreOf(tract);
    const name = canals[tract.regionLabel] ?? bestOf(seas, (sea) => -distance(sea.position, position))?.name;
    if (name) places.set(tract, { name, position });
  }
  return places;
}

function fameOf({ population, kind }: City, name: string): number {
  return (population + 500) * (FAME_BY_KIND[kind] ?? 1) * (name.length > LONGEST_HANDY_NAME ? 0.2 : 1);
}

/** The map's font has no accents. */
function plainLetters(name: string): string {
  return name
    .normalize('NFD')
    .replace(/\p{Mark}|[’‘ʻʼ`]| \(.*/gu, '')
    .replace(/\P{ASCII}/gu, (letter) => LETTERS_WITHOUT_BASE[letter] ?? letter);
}
