import type { Files } from './drawing/output';
import { PACKAGES } from './licences';

export interface Group {
  name: string;
  /** The files and folders it is made from: when none of them has changed, it is not made again. */
  sources: string[];
  /** Loaded late, so that finding nothing to do costs no time. */
  load(): Promise<{ files(): Files }>;
}

/** A new version of a package can look or sound different. */
const versionsOf = (...packages: string[]) => packages.map((name) => `node_modules/${name}/package.json`);

const DRAWING = [
  'art/drawing',
  ...versionsOf('@iconify-json/game-icons', 'opentype.js', 'potpack', 'sharp'),
  ...versionsOf('@fontsource/bebas-neue', '@fontsource/im-fell-english', '@fontsource/oswald'),
];
const FLAGS = ['art/flags', 'src/app/assets/flagImages.ts', ...versionsOf('flag-icons'), ...DRAWING];
const CHANCE = [
  'src/simulation/maths/detMat.ts',
  'src/simulation/maths/random.ts',
  'src/simulation/foundations/collections.ts',
  ...versionsOf('seedrandom'),
];
const WORLD = ['assets/world/world.json', 'assets/world/builtInScenario1936.json', 'src/simulation/kinds.ts'];

export const groups: Group[] = [
  {
    name: 'licences',
    sources: ['art/licences.ts', 'art/drawing/packages.ts', ...versionsOf(...PACKAGES, 'seedrandom')],
    load: () => import('./licences'),
  },
  { name: 'screens', sources: ['art/screens', ...DRAWING], load: () => import('./screens/files') },
  { name: 'signs', sources: ['art/signs', ...versionsOf('opentype.js')], load: () => import('./signs/files') },
  { name: 'capitals', sources: ['art/capitals', ...DRAWING], load: () => import('./capitals/files') },
  { name: 'flags', sources: FLAGS, load: () => import('./flags/files') },
  { name: 'sprites', sources: ['art/sprites', ...FLAGS], load: () => import('./sprites/files') },
  {
    name: 'sounds',
    sources: ['art/sounds', ...CHANCE, ...versionsOf('wasm-media-encoders')],
    load: () => import('./sounds/files'),
  },
  { name: 'screenshots', sources: ['art/screenshots', ...DRAWING], load: () => import('./screenshots/files') },
  { name: 'map', sources: ['art/map', ...WORLD, ...CHANCE, ...DRAWING], load: () => import('./map/files') },
];
