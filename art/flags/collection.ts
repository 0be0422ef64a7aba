import { readFileSync } from 'node:fs';
import { packageFile } from '../drawing/packages';
import { move, type Svg } from '../drawing/svg';

export const COLLECTION_WIDTH = 640;
export const COLLECTION_HEIGHT = 480;

/** The collection's codes for the flags that we do not name after its English names. */
const CODES: Record<string, string> = {
  arab_league: 'arab',
  asean: 'asean',
  bonaire: 'bq',
  british_virgin_islands: 'vg',
  brunei: 'bn',
  cape_verde: 'cv',
  cefta: 'cefta',
  cocos_islands: 'cc',
  czechoslovakia: 'cz',
  dr_congo: 'cd',
  european_union: 'eu',
  great_britain: 'gb',
  heard_island: 'hm',
  ivory_coast: 'ci',
  micronesia: 'fm',
  palestine: 'ps',
  republic_of_congo: 'cg',
  saint_helena_and_dependencies: 'sh',
  south_georgia: 'gs',
  turkey: 'tr',
  uae: 'ae',
  us_outlying_islands: 'um',
  us_virgin_islands: 'vi',
  usa: 'us',
  vatican_city: 'va',
};

const read = (file: string) => readFileSync(packageFile(`flag-icons/${file}`), 'utf8');
const countries: { code: string; name: string }[] = JSON.parse(read('country.json'));

const withUnderscores = (name: string) =>
  name
    .normalize('NFD')
    .replace(/\p{M}/gu, '')
    .toLowerCase()
    .replace(/[^a-z]+/g, '_');

export function codeOf(name: string): string | undefined {
  return CODES[name] ?? countries.find((country) => withUnderscores(country.name) === name)?.code;
}

/** A flag of the collection, 640 by 480. */
export function drawingOf(code: string): Svg {
  return read(`flags/4x3/${code}.svg`).replace(/^<svg[^>]*>|<\/svg>\s*$/g, '');
}

/** What is left of a flag without the first paths, which paint its field; the flag's middle is the origin. */
export function figureOf(code: string, fieldPaths: number): Svg {
  let seen = 0;
  const figure = drawingOf(code).replace(/<defs>.*?<\/defs>|<path[^>]*\/>/gs, (tag) =>
    tag.startsWith('<path') && seen++ < fieldPaths ? '' : tag,
  );
  return move(-COLLECTION_WIDTH / 2, -COLLECTION_HEIGHT / 2, figure);
}
